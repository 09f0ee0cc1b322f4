/*
 * Compiles one section of a sound source into a track for each channel it uses. The constructor
 * works out the pace, gives each channel's lines to a TrackWriter of its own and compares the
 * lengths that come back. Tracks hold pointers relative to their own start until placedAt is told
 * the final address.
 */
#include "sound/Score.h"

#include <algorithm>

#include "audio/chip/Program.h"
#include "sound/TrackWriter.h"

namespace kirvane::cartridge {
namespace {

const std::vector<std::string> CHANNELS = {"lead", "second", "bass", "drums"};
constexpr int SONG_SPEED = 12;

Pace paceOf(const Section& section, Score::Kind kind) {
  Pace pace;
  if (const Line* bar = section.find("bar")) pace.stepsPerBar = bar->number(1, 1);
  if (kind == Score::Kind::effect) {
    if (const Line* step = section.find("step")) pace.speed = step->number(1, 1, 15);
    return pace;
  }
  constexpr int TICKS_PER_MINUTE = chip::FRAME_TICKS * 60 * 60;
  const Line& tempo = section.line("tempo");
  pace.speed = SONG_SPEED;
  // The two numbers multiply to steps per minute: 120 and 4 make 480, so a step lasts 3600 / 480 =
  // 7.5 frames. The division rounds down.
  pace.tempo = TICKS_PER_MINUTE / (SONG_SPEED * tempo.number(1, 20, 400) * tempo.number(2, 1, 12));
  return pace;
}

}  // namespace

Bytes Track::placedAt(int address) const {
  Bytes placed = bytes;
  for (size_t at : pointers) {
    // Words lie low byte first: an offset of 0x0010 in a track placed at 0x4100 becomes 0x4110,
    // stored as 10 41.
    const int target = address + (bytes[at] | bytes[at + 1] << 8);
    placed[at] = target & 0xFF;
    placed[at + 1] = target >> 8;
  }
  return placed;
}

Score::Score(const Section& section, Kind given, const Instruments& instruments) : name(section.name()), kind(given) {
  section.allowOnly({"lead", "second", "bass", "drums", "phrase", "bar", kind == Kind::song ? "tempo" : "step"});
  const Pace pace = paceOf(section, kind);
  std::optional<TrackWriter::Length> agreed;
  for (int hardware = 1; hardware <= std::ssize(CHANNELS); hardware++) {
    const std::vector<Line> lines = section.all(CHANNELS[hardware - 1]);
    if (lines.empty()) continue;
    TrackWriter writer(section, instruments, pace, hardware);
    tracks.push_back(writer.write(lines));
    if (!agreed) agreed = writer.length();
    // Otherwise the channels drift apart, a little more with every round.
    if (kind == Kind::song && writer.length() != *agreed)
      lines.back().fail("this channel lasts " + writer.length().shown() + ", the first one " + agreed->shown());
  }
  if (tracks.empty()) section.heading.fail("[" + name + "] has no channel");
}

size_t Score::size() const {
  size_t all = 0;
  // The 3 is the header entry SoundWriter::put writes for each track, a byte and a word; the two
  // must change together.
  for (const Track& track : tracks) all += 3 + track.bytes.size();
  return all;
}

}  // namespace kirvane::cartridge
