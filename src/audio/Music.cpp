/*
 * Keeps one current song and decides whether a request lets it go on, fades over from it or
 * replaces it. Requests for maps, battles and jingles all pass through play, which ends in
 * carryOn, fadeInto or switchTo; only the last opens new sources. update has to run every tick: it
 * steps a fade, resumes after a fanfare, goes from a song's first source to its body and returns
 * to the map's song after a jingle. All of them work on one shared state.
 */
#include "audio/Music.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>

#include "audio/AudioData.h"
#include "audio/ChipAudio.h"
#include "audio/SongSources.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "hooks/Runtime.h"
#include "save/Setting.h"

namespace kirvane {
namespace {

constexpr double VOLUME = 0.7;
constexpr int LEVELS = 7;
// By filter level: 0 leaves the high tones as they are, and each further level multiplies their
// gain by 0.4.
constexpr std::array<double, 4> FILTER_HIGH_GAIN = {1, 0.4, 0.16, 0.064};
constexpr auto SONG = AudioData::Kind::song;

struct Request {
  Table data;
  std::string song;
  bool loop = true;
  MusicCue cue;
};

struct Fade {
  int ticksPerLevel;
  double from;
  // Played when the fade reaches zero; without it the fade ends in silence.
  std::optional<Request> pending;
  int ticks = 0;
};

struct State {
  Request current;  // its song is empty while there is none
  SongSources sources;
  bool ofMap = false;  // it was asked for as a map's
  std::optional<Fade> fade;
  // A song that plays once is on, and the map's song is due when it ends.
  bool pendingRestore = false;
  // Songs that would not open. They are not tried again until reload, so each is reported once.
  std::set<std::string> failed;

  std::string mapSong;
  bool onBike = false, surfing = false;

  std::shared_ptr<SoundSource> fanfare;
  bool fanfareResume = false;

  double volumeScale = 1;
  int filterLevel = 0;
  const Game* game = nullptr;
} state;

Table mapContext() {
  return Table::make(
      {{"mapSong"_n, orAbsent(state.mapSong)}, {"onBike"_n, state.onBike}, {"surfing"_n, state.surfing}});
}

std::string selected(const std::string& song, const MusicCue& cue) {
  // A request that has waited for a fade was already put to the hook and must not be changed a
  // second time.
  if (cue.selected || !Runtime::wantsHook("music.select"_n)) return song;
  Table context = mapContext();
  context.set("reason"_n, cue.reason.empty() ? "direct" : cue.reason);
  context.set("mapId"_n, orAbsent(cue.mapId));
  context.set("kind"_n, orAbsent(cue.kind));
  context.set("battleKind"_n, orAbsent(cue.kind));
  context.set("trainerId"_n, orAbsent(cue.trainerId));
  return Runtime::call("music.select"_n, Runtime::unchanged, {song, context})[0].text();
}

Table volumeContext() {
  Table context = mapContext();
  context.set("song"_n, orAbsent(state.current.song));
  context.set("fading"_n, state.fade.has_value());
  context.set("optionScale"_n, state.volumeScale);
  const Table game = state.game ? state.game->face() : Table();
  const Table overworld = game.table(game.get("overworld"_n).absent() ? "world"_n : "overworld"_n);
  if (const Table player = overworld.table("player"_n); !player.absent()) {
    context.set("x"_n, player.get("cellX"_n));
    context.set("y"_n, player.get("cellY"_n));
    context.set("mapId"_n, overworld.table("map"_n).get("id"_n));
    context.set("tod"_n, overworld.get("tod"_n));
  }
  return context;
}

// Takes a copy, so the sources stay alive whatever the hook does to the state. An answer that is
// not a number, or is NaN, leaves the computed volume.
void applyVolume(SongSources sources) {
  if (!sources.sounding) return;
  double volume = VOLUME * state.volumeScale;
  if (Runtime::wantsHook("music.volume"_n)) {
    const auto wished = Runtime::call("music.volume"_n, Runtime::unchanged, {volume, volumeContext()})[0].numeric();
    if (wished && !std::isnan(*wished)) volume = *wished;
  }
  sources.each([&](SoundSource& source) { source.setVolume(volume); });
}

void applyFilter(const SongSources& sources) {
  sources.each([](SoundSource& source) { source.setLowPass(FILTER_HIGH_GAIN[state.filterLevel]); });
}

// Asking has an effect: the first call after the fanfare's end forgets it and lets chip songs
// start again.
bool fanfareActive() {
  if (!state.fanfare) return false;
  if (state.fanfare->playing()) return true;
  state.fanfare.reset();
  ChipAudio::holdMusic(false);
  return false;
}

bool canStart(const AudioData& audio, const std::string& song) {
  return audio.has(SONG, song) && !state.failed.contains(song);
}

void perform(const Request& request) {
  Music::play(request.data, request.song, request.loop, request.cue);
}

// Needs cue.fade and a sounding source, both checked by play; with nothing sounding, fadeOut would
// leave no fade to hold the request. A fade already under way keeps its pace and its level, and
// only what follows it is replaced.
void fadeInto(Request request) {
  const int ticksPerLevel = *std::exchange(request.cue.fade, std::nullopt);
  request.cue.selected = true;
  if (!state.fade) Music::fadeOut(ticksPerLevel);
  state.fade->pending = std::move(request);
}

void stepFade() {
  Fade& fade = *state.fade;
  if (++fade.ticks % fade.ticksPerLevel != 0) return;
  // With 4 ticks per level, tick 4 brings level 6 and so six sevenths of the volume, and tick 28
  // brings level 0.
  const int level = LEVELS - fade.ticks / fade.ticksPerLevel;
  if (level > 0) return state.sources.each([&](SoundSource& source) { source.setVolume(fade.from * level / LEVELS); });
  // Taken out first, because stop destroys the fade that holds it.
  const std::optional<Request> pending = std::move(fade.pending);
  Music::stop();
  if (pending) perform(*pending);
}

void switchTo(const Request& request) {
  // Opened before anything else changes, so the old song goes on when this fails.
  const Result<SongSources> opened = SongSources::open(request.data, request.song, request.loop, request.cue);
  if (!opened) {
    state.failed.insert(request.song);
    return AudioData(request.data).reportBad(SONG, request.song, request.song, opened.message());
  }
  state.sources.each([](SoundSource& source) { source.stop(); });
  // ChipAudio has room for one song, so for a chip song this would stop the one just opened.
  if (!opened->chip) ChipAudio::stopMusic();
  // Cleared before the volume is set, so the hook is told that no fade is running.
  state.fade.reset();
  applyVolume(*opened);
  applyFilter(*opened);
  state.fanfareResume = fanfareActive();
  // Under a fanfare the song is only made ready, and update plays it afterwards. The source of a
  // chip song may still be empty here; ChipAudio starts it later.
  if (!state.fanfareResume) opened->sounding->play();

  state.sources = *opened;
  state.ofMap = request.cue.reason == "map";
  // Whoever waits for the jingle that this song cut short would otherwise wait for the end of a song without one.
  if (request.loop) state.pendingRestore = false;
  // The state is complete before the event goes out, since a listener may ask for the current song
  // or play another.
  const std::string previous = std::exchange(state.current, request).song;
  if (!Runtime::wants("music.started"_n)) return;
  Runtime::emit("music.started"_n,
                Table::make({{"song"_n, request.song},
                             {"previous"_n, orAbsent(previous)},
                             {"chip"_n, opened->chip},
                             {"reason"_n, request.cue.reason.empty() ? "direct" : request.cue.reason}}));
}

// The song that sounds is asked for again: a fade towards another is called off.
void carryOn(const MusicCue& cue) {
  // Once a map has asked for the song it stays the map's, even if something else asks for it
  // later. A fade with nothing to follow is not called off here.
  state.ofMap = state.ofMap || cue.reason == "map";
  if (state.fade && state.fade->pending) Music::cancelFade();
}

// The bike is looked at before surfing. A role without an existing song is passed over, and in the
// end the map's own song remains.
std::string effectiveMapSong(const AudioData& audio) {
  if (state.mapSong.empty() || !audio.yieldsToRiding(state.mapSong)) return state.mapSong;
  for (const auto& [riding, role] : {std::pair(state.onBike, "bike"), std::pair(state.surfing, "surf")})
    if (riding && audio.has(SONG, audio.sceneSong(role))) return audio.sceneSong(role);
  return state.mapSong;
}

std::optional<int> wholeNumber(const Value& value) {
  return value.kind() == Kind::number ? std::optional(value.integer()) : std::nullopt;
}

const ActsOnSettings MUSIC{{.keys = {"musicVol"_n, "musicFilter"_n, "sound"_n}, .apply = Music::applyOptions}};

}  // namespace

MusicCue MusicCue::from(const Table& record) {
  return {.reason = record.get("reason"_n).text(),
          .mapId = record.get("mapId"_n).text(),
          .kind = record.get("kind"_n).text(),
          .trainerId = record.get("trainerId"_n).text(),
          .tempo = wholeNumber(record.get("tempo"_n)),
          .start = record.get("start"_n).text(),
          .fade = wholeNumber(record.get("fade"_n)),
          .selected = record.get("selected"_n).truthy()};
}

void Music::play(const Table& data, const std::string& song, bool loop, const MusicCue& cue) {
  if (song.empty() || !SoundOutput::works()) return;
  const Request request{data, selected(song, cue), loop, cue};
  if (request.song.empty()) return;
  const Request& now = state.current;
  // A map's that is fading out would be gone soon, and nobody would ask again.
  const bool endsSoon = cue.reason == "map" && state.fade && !state.fade->pending;
  // The loop flag is not compared: a song that loops goes on looping even when it is asked for
  // once.
  if (request.song == now.song && cue.tempo == now.cue.tempo && cue.start == now.cue.start && !endsSoon)
    return carryOn(cue);
  // An unknown or failed song leaves the present one alone.
  if (!canStart(AudioData(data), request.song)) return;
  if (cue.fade && state.sources.sounding) return fadeInto(request);
  switchTo(request);
}

void Music::stop() {
  // The state lets go of its sources, its fade and its song before the event, so a listener that
  // starts a new song does not have it cleared afterwards.
  std::exchange(state.sources, {}).each([](SoundSource& source) { source.stop(); });
  ChipAudio::stopMusic();
  state.fade.reset();
  state.pendingRestore = state.ofMap = false;
  const std::string song = std::exchange(state.current, {}).song;
  if (!song.empty() && Runtime::wants("music.stopped"_n))
    Runtime::emit("music.stopped"_n, Table::make({{"song"_n, song}}));
}

void Music::fadeOut(int ticksPerLevel) {
  if (!state.sources.sounding) return stop();
  // At least 1, because stepFade divides by it. A fade under way is replaced together with the
  // request it holds.
  state.fade = Fade{std::max(ticksPerLevel, 1), VOLUME * state.volumeScale};
}

void Music::cancelFade() {
  state.fade.reset();
  applyVolume(state.sources);
}

void Music::reload() {
  // Gives songs that failed another chance.
  state.failed.clear();
  stop();
}

void Music::playMap(const Table& data, const std::string& mapId, bool onBike, bool surfing, std::optional<int> fade,
                    const std::string& song) {
  const AudioData audio(data);
  state.mapSong = song.empty() ? audio.mapSong(mapId) : song;
  state.onBike = onBike;
  state.surfing = surfing;
  play(data, effectiveMapSong(audio), true, {.reason = "map", .mapId = mapId, .fade = fade});
}

void Music::setSurfing(const Table& data, bool surfing) {
  state.surfing = surfing;
  play(data, effectiveMapSong(AudioData(data)), true, {.reason = "map"});
}

void Music::restoreMap(const Table& data) {
  const AudioData audio(data);
  const std::string song = effectiveMapSong(audio);
  // Without a name to match, play cannot mistake the request for a song that is already on and
  // merely carry it on.
  const std::string before = std::exchange(state.current.song, "");
  state.pendingRestore = false;
  play(data, song, true, {.reason = "map"});
  // A song that failed to open just now is in the failed set, so canStart is false for it.
  if (!state.current.song.empty() || canStart(audio, song)) return;
  // This map has no song that plays. That of the map before may go on here, but no battle's.
  state.current.song = before;
  // The name is put back before this, so that music.stopped can tell which song ended.
  if (!state.ofMap) stop();
}

void Music::setMapSong(const std::string& song) {
  state.mapSong = song;
}

void Music::playBattle(const Table& data, const std::string& kind, const std::string& trainerId,
                       const std::string& song) {
  const AudioData audio(data);
  // Without any battle songs the present music goes on.
  if (!audio.hasBattleSongs()) return;
  std::string theme = song.empty() ? audio.battleSong(kind) : song;
  // A song given by the caller comes first, then that of the kind, then the wild one.
  if (theme.empty()) theme = audio.battleSong("wild");
  play(data, theme, true, {.reason = "battle", .kind = kind, .trainerId = trainerId});
}

// The kind "wild" looks for the song "wildWin". True means that there is such a song, not that it
// has started.
bool Music::playVictory(const Table& data, const std::string& kind, const std::string& trainerId) {
  const AudioData audio(data);
  const std::string theme = audio.battleSong(kind + "Win");
  if (!audio.has(SONG, theme)) return false;
  play(data, theme, true, {.reason = "victory", .kind = kind, .trainerId = trainerId});
  return true;
}

bool Music::playOnce(const Table& data, const std::string& song) {
  if (!AudioData(data).has(SONG, song)) return false;
  play(data, song, false, {.reason = "once"});
  // Fails when the hook chose another song or this one did not open. It also fails when the song
  // was already on as a loop: that would not end, and the map's song would wait in vain.
  if (state.current.song != song || state.current.loop) return false;
  return state.pendingRestore = true;
}

bool Music::oneShotPlaying() {
  return state.pendingRestore;
}

std::string Music::current() {
  return state.current.song;
}

std::string Music::mapSong() {
  return state.mapSong;
}

std::string Music::special(const Table& data, const std::string& role) {
  return AudioData(data).sceneSong(role);
}

void Music::duckForFanfare(std::shared_ptr<SoundSource> fanfare) {
  if (!fanfare) return;
  state.fanfare = std::move(fanfare);
  ChipAudio::holdMusic(true);
  // A song that is not sounding is neither paused nor resumed later. A chip song still waiting for
  // its first buffer is held back by ChipAudio and starts when the hold ends.
  if (!state.sources.sounding || state.sources.stopped()) return;
  state.sources.sounding->pause();
  state.fanfareResume = true;
}

void Music::setVolumeLevel(int level) {
  // Level 7 is full volume and level 3 is three sevenths; levels outside 0 to 7 are clamped.
  state.volumeScale = std::clamp(level, 0, LEVELS) / static_cast<double>(LEVELS);
  applyVolume(state.sources);
}

void Music::setFilterLevel(int level) {
  state.filterLevel = std::clamp<int>(level, 0, FILTER_HIGH_GAIN.size() - 1);
  applyFilter(state.sources);
}

void Music::setPitch(double pitch) {
  // The pitch is not remembered, so it holds for the present sources only.
  state.sources.each([&](SoundSource& source) { source.setPitch(pitch); });
}

void Music::applyOptions(const Table& options) {
  // A missing option means full volume and no filter, and any sound setting but "STEREO" means
  // mono.
  setVolumeLevel(options.get("musicVol"_n).integer(LEVELS));
  setFilterLevel(options.get("musicFilter"_n).integer(0));
  ChipAudio::setStereo(options.get("sound"_n).text() == "STEREO");
}

void Music::follow(const Game* game) {
  state.game = game;
}

void Music::onDeviceReset() {
  if (!SoundOutput::works() || state.sources.chip) return;
  Request again = state.current;
  // Keeps what shapes the song, but drops the fade and bypasses the hook, so the same song comes
  // back at once.
  again.cue = {.reason = "devicereset", .tempo = again.cue.tempo, .start = again.cue.start, .selected = true};
  const bool ofMap = state.ofMap;
  // Otherwise play would find the song already current and open nothing.
  state.current.song.clear();
  perform(again);
  // switchTo derives this from the reason, which is no longer "map".
  state.ofMap = ofMap;
}

void Music::update(const Table& data) {
  if (state.sources.chip) ChipAudio::update();
  // Asked every tick, because the answer may depend on where the player is. A fade sets the volume
  // itself.
  if (!state.fade && Runtime::wantsHook("music.volume"_n)) applyVolume(state.sources);
  if (state.fade) return stepFade();
  // A paused source reads as stopped, so nothing below may look at it under a fanfare.
  if (fanfareActive()) return;
  SongSources& sources = state.sources;
  if (std::exchange(state.fanfareResume, false) && sources.sounding) sources.sounding->play();
  if (sources.chip) ChipAudio::ensureMusicPlaying();
  // The first source has ended. Moving the body out leaves it empty, so this happens once per
  // song.
  if (sources.body && sources.stopped()) {
    sources.sounding = std::move(sources.body);
    sources.sounding->play();
  }
  // A chip song whose first buffer has yet to come reads as stopped too, and must not count as
  // over.
  if (state.pendingRestore && sources.stopped() && !ChipAudio::awaitingFirstBuffer()) restoreMap(data);
}

}  // namespace kirvane
