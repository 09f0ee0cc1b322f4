/*
 * Turns a song's label into the sources it sounds from. open looks up the definition and prefers a
 * chip program to a file. The cue's tempo and start reach a chip song through asCued, while
 * openFiles takes neither. Failures come back in the Result, except that of a loop file, which is
 * logged and passed over.
 */
#include "audio/SongSources.h"

#include <array>

#include "audio/AudioData.h"
#include "audio/ChipAudio.h"
#include "base/Logger.h"
#include "base/Merge.h"
#include "core/GameVersion.h"
#include "host/Files.h"

namespace kirvane {
namespace {

// The second beginning of the rival's theme is in no table of a cartridge. So a definition lists it as `rivalStart`, or
// is the program at this place, whose beginnings are known.
constexpr const char* RIVAL_THEME = "Music_MeetTulm";
constexpr int RIVAL_BANK = 2, RIVAL_ADDRESS = 0x429A;
constexpr std::array<int, 3> RIVAL_STARTS = {0x71A2, 0x721D, 0x72B5}, THIRD_EDITION_STARTS = {0x7075, 0x70F0, 0x7188};

// A `chip` program gets no second beginning, and a list in the definition goes before the built-in
// addresses. Those are numbered from 1: the first entry is number 1 at 0x71A2, or at 0x7075 when
// isCorsel holds.
Table rivalStart(const Table& song) {
  if (song.get("chip"_n).truthy()) return {};
  if (Table listed = song.table("rivalStart"_n); !listed.absent()) return listed;
  if (song.get("bank"_n).integer() != RIVAL_BANK || song.get("address"_n).integer() != RIVAL_ADDRESS) return {};
  Table starts = Table::make();
  for (int address : GameVersion::isCorsel() ? THIRD_EDITION_STARTS : RIVAL_STARTS)
    starts.append(Table::make({{"number"_n, starts.length() + 1}, {"address"_n, address}}));
  return starts;
}

// The stored definition never changes.
Table asCued(const Table& stored, const std::string& label, const MusicCue& cue) {
  // A shallow copy is enough for setting top-level fields, but the tables inside are still shared
  // and must not be changed here.
  Table song = Merge::shallowCopy(stored);
  if (cue.tempo) song.set("tempo"_n, *cue.tempo);
  if (cue.start == "rival" && label == RIVAL_THEME) song.set("startChannels"_n, rivalStart(stored));
  return song;
}

Result<std::unique_ptr<SoundStream>> stream(const Value& path) {
  Result<std::string> file = Files::game().read(path.text());
  if (!file) return file.failure();
  return SoundStream::open(std::move(*file));
}

// Only the last part is given `loop`: with a body, the first file plays once, and without one,
// also when the body failed to open, the first file itself repeats.
Result<SongSources> openFiles(const Table& song, bool loop) {
  auto first = stream(song.get("file"_n));
  if (!first) return first.failure();
  SongSources sources{std::move(*first)};
  if (const Value path = song.get("loopFile"_n); path.truthy()) {
    if (auto body = stream(path))
      sources.body = std::move(*body);
    else
      Logger::warn("audio: playing without the loop file %q: %s", path, body.message());
  }
  (sources.body ? sources.body : sources.sounding)->setLooping(loop);
  return sources;
}

}  // namespace

Result<SongSources> SongSources::open(const Table& data, const std::string& label, bool loop, const MusicCue& cue) {
  const Table song(AudioData(data).definition(AudioData::Kind::song, label));
  if (song.get("chip"_n).truthy() || (song.get("bank"_n).truthy() && song.get("address"_n).truthy())) {
    const auto source = ChipAudio::playMusic(data, asCued(song, label, cue), loop);
    if (!source) return source.failure();
    return SongSources{.sounding = *source, .chip = true};
  }
  if (song.get("file"_n).truthy()) return openFiles(song, loop);
  return Failure{"no chip program and no file"};
}

}  // namespace kirvane
