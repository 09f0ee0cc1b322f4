/*
 * Plays short synthetic songs through Music and checks what comes out by pitch, loudness and the
 * events announced. The songs sound at different pitches, so hertz() tells which one is playing
 * and, for town, how far it has got. Tests move time on with listen(), which lets them count
 * positions and fades in frames of a sixtieth of a second. The threaded tests near the end have a
 * worker make the buffers, and one of them starves that worker of memory through the replaced
 * operator new.
 */
#include <dlfcn.h>
#include <pthread.h>

#include <atomic>
#include <thread>

#include "Listening.h"
#include "audio/MusicWorker.h"
#include "support/TestGame.h"

namespace {

// Set by the main thread and read by the worker inside operator new, hence atomic. It has to be
// false again before another test uses a worker.
std::atomic<bool> workerOutOfMemory;

// Knows the worker by its thread name. This runs inside operator new, so it must not allocate: the
// name goes into a stack buffer and is compared as a string_view. A Linux thread name takes 16
// bytes at most, closing zero included.
bool onTheWorker() {
  char name[16] = "";
  pthread_getname_np(pthread_self(), name, sizeof name);
  return std::string_view(name) == "chip music";
}

}  // namespace

// Only a lack of memory can end the worker. Every other request goes on to the sanitizer's own operator.
void* operator new(size_t bytes) {
  // _Znwm is the mangled name of operator new(size_t) on 64-bit platforms. RTLD_NEXT finds the
  // definition that comes after this one; a plain call to new here would recurse.
  static const auto usual = reinterpret_cast<void* (*)(size_t)>(dlsym(RTLD_NEXT, "_Znwm"));
  // The flag comes first, so the thread's name is looked up only while it is set. Failure must be
  // thrown, because callers of operator new do not check for null.
  if (workerOutOfMemory && onTheWorker()) throw std::bad_alloc();
  return usual(bytes);
}

namespace kirvane {
namespace {

using namespace hearing;
using testing::ElementsAre;

// 512 Hz for 32 frames, then 1024 Hz for ever.
const std::string RISING = "2F F0 00 07 2F F0 00 07 2F F0 80 07 FE 00 08 40";

class Songs : public Listening {
 protected:
  // The loop addresses in these programs count from 4000, where chipOf puts the first program, so
  // a looping program has to come first in its song. The fallback tests rely on the gaps: LATER
  // names a song that is not defined, and battle has neither a gym song nor a wildWin.
  Songs() {
    define("songs", "town", chipOf({{5, RISING}}));
    define("songs", "cave", chipOf({{5, "2F F0 00 06 FE 00 00 40"}}));    // 256 Hz
    define("songs", "fight", chipOf({{5, "2F F0 C0 07 FE 00 00 40"}}));   // 2048 Hz
    define("songs", "jingle", chipOf({{5, "2F F0 00 04 FE 00 00 40"}}));  // 128 Hz
    put("fanfare.wav", sine(400, 1).wav());
    define("sfx", "Level_Up", "fanfare.wav");
    audio.set("mapSongs"_n, literal("{TOWN = 'town', CAVE = 'cave', LATER = 'unwritten'}"));
    audio.set("battle"_n, literal("{wild = 'fight', gymWin = 'jingle'}"));
  }
};

// After 40 frames town is past its 32 frames of 512 Hz, so 1024 Hz proves that it was not
// restarted, and 512 Hz that the new tempo did restart it. The cue's tempo must not end up in the
// shared definition, where later plays would find it.
TEST_F(Songs, AskingForTheCurrentOneRestartsNothingUnlessItsTempoDiffers) {
  const auto started = record("music.started");
  Music::play(data, "town");
  listen(40);
  Music::play(data, "town");
  Music::play(data, "unknown");
  EXPECT_EQ(hertz(), 1024);
  Music::play(data, "town", true, MusicCue::from(literal("{tempo = 100, reason = 'script'}")));
  EXPECT_EQ(hertz(), 512);
  EXPECT_TRUE(audio.table("songs"_n).table("town"_n).get("tempo"_n).absent());
  EXPECT_THAT(*started, ElementsAre(payload("{song = 'town', chip = true, reason = 'direct'}"),
                                    payload("{song = 'town', previous = 'town', chip = true, reason = 'script'}")));
}

TEST_F(Songs, ABadOneIsReportedOnceAndTheOneBeforeGoesOn) {
  define("songs", "bad", literal("{chip = {blob = 5}}"));
  audio.set("_owners"_n, literal("{songs = {bad = 'modA'}}"));
  Music::play(data, "cave");
  Music::play(data, "bad");
  // The definition is good from here on, but the failure is remembered: the song stays refused,
  // without a second report, until reload() forgets it.
  define("songs", "bad", chipOf({{5, RISING}}));
  Music::play(data, "bad");
  EXPECT_EQ(hertz(), 256);
  EXPECT_EQ(timesLogged("audio: bad song def \"bad\" (mod modA): blob must be a string"), 1);
  EXPECT_EQ(errors.length(), 1);
  Music::reload();
  Music::play(data, "bad");
  EXPECT_EQ(hertz(), 512);
}

// The volume goes down in sevenths, and 30 frames into the fade it stands at 4/7. A request made
// meanwhile replaces the song to come but keeps the pace of the running fade, so its own fade of 1
// does not hurry it. Town never began, which is why only cave is reported as stopped.
TEST_F(Songs, AFadeStepsDownAndThenPlaysTheLastOneAskedFor) {
  const auto stopped = record("music.stopped");
  Music::playMap(data, "CAVE", false, false, Music::MAP_FADE);
  const double full = loudness(heard());
  Music::playMap(data, "TOWN", false, false, Music::MAP_FADE);
  listen(30);
  EXPECT_NEAR(loudness(heard()) / full, 4. / 7, 0.02);
  Music::play(data, "fight", true, {.fade = 1});
  listen(33);
  EXPECT_EQ(Music::current(), "cave");
  listen(1);
  EXPECT_EQ(hertz(), 2048);
  EXPECT_THAT(*stopped, ElementsAre(payload("{song = 'cave'}")));
}

// The song that is fading is still the current one. Asking for it again brings back its full level
// if another was to follow, but leaves a plain fadeOut() to run to silence.
TEST_F(Songs, TurningBackCallsOffAFadeTowardsAnotherButNotAFadeOut) {
  Music::play(data, "cave");
  const double full = loudness(heard());
  Music::play(data, "town", true, {.fade = 2});
  listen(10);
  Music::play(data, "cave");
  EXPECT_NEAR(loudness(heard()), full, 0.005);
  Music::fadeOut(0);
  Music::play(data, "cave");
  listen(7);
  EXPECT_EQ(Music::current(), "");
}

// Unlike play() in the test before, playMap() during a fade-out is a fresh request: the song must
// be at full level well after the old fade would have gone on.
TEST_F(Songs, AMapWhoseSongIsFadingOutHasItAnew) {
  Music::playMap(data, "CAVE");
  const double full = loudness(heard());
  Music::fadeOut(4);
  listen(20);
  Music::playMap(data, "CAVE");
  listen(40);
  EXPECT_NEAR(loudness(heard()), full, 0.005);
}

// Town has played only 12 frames when the one-second fanfare begins. Had it run on underneath, it
// would be past frame 32 afterwards and sound 1024 Hz; 512 Hz shows that it was held.
TEST_F(Songs, AFanfarePausesTheSongAndHoldsBackTheNext) {
  Music::play(data, "town");
  listen(12);
  Sound::play(data, "Level_Up");
  EXPECT_EQ(hertz(), 400);
  listen(56);
  EXPECT_EQ(hertz(), 512);
  listen(16);
  EXPECT_EQ(hertz(), 1024);

  Sound::play(data, "Level_Up");
  Music::play(data, "cave");
  EXPECT_EQ(hertz(), 400);
  listen(56);
  EXPECT_EQ(hertz(), 256);
}

// The jingle has only 16 frames to play, yet it is still unfinished after 66, because the fanfare
// holds it back. Town had played 40 frames before, so 512 Hz at the end means that the map's song
// starts over and does not resume.
TEST_F(Songs, AJingleGivesWayToTheMapsSongButNotUnderAFanfare) {
  Music::playMap(data, "TOWN");
  listen(40);
  EXPECT_FALSE(Music::playOnce(data, "unknown"));
  ASSERT_TRUE(Music::playOnce(data, "jingle"));
  EXPECT_EQ(hertz(), 128);
  Sound::play(data, "Level_Up");
  listen(66);
  EXPECT_TRUE(Music::oneShotPlaying());
  listen(16);
  EXPECT_FALSE(Music::oneShotPlaying());
  EXPECT_EQ(hertz(), 512);
}

// Callers wait in a loop on oneShotPlaying(), so it must turn false when another song replaces the
// jingle. For the same reason playOnce() must refuse the song that is already current, and
// whatever is asked for without an output.
TEST_F(Songs, NobodyWaitsForAJingleThatCannotEnd) {
  Music::playOnce(data, "jingle");
  Music::play(data, "cave");
  EXPECT_FALSE(Music::oneShotPlaying());
  EXPECT_FALSE(Music::playOnce(data, "cave"));
  SoundOutput::close();
  EXPECT_FALSE(Music::playOnce(data, "jingle"));
}

// The three maps fail in different ways: no entry, an entry without a definition, and a definition
// whose file is missing. With no gym song the battle falls back on the wild one, and a missing
// wildWin leaves it playing. After the battle there is silence, since the last map has no song to
// restore.
TEST_F(Songs, AMapWithoutOneKeepsTheLastMapsButNoBattles) {
  define("songs", "bad", literal("{file = 'gone.ogg'}"));
  define("mapSongs", "BROKEN", "bad");
  for (const char* map : {"NOWHERE", "LATER", "BROKEN"}) {
    Music::playMap(data, "CAVE");
    Music::playMap(data, map);
    Music::restoreMap(data);
    EXPECT_EQ(Music::current(), "cave");
    Music::playBattle(data, "gym");
    EXPECT_FALSE(Music::playVictory(data, "wild"));
    EXPECT_EQ(hertz(), 2048);
    EXPECT_TRUE(Music::playVictory(data, "gym"));
    Music::restoreMap(data);
    EXPECT_EQ(peak(heard()), 0);
  }
}

// In the first row both are on and the bike wins over surfing. CAVE is not among the outdoor
// songs, so the bike changes its song only in generation 2.
TEST_F(Songs, RidingReplacesOutdoorSongsAndInTheSecondGenerationAll) {
  audio.set("outdoorSongs"_n, literal("{town = true}"));
  audio.set("special"_n, literal("{bike = 'fight', surf = 'jingle'}"));
  for (const auto& [generation, map, bike, surf, song] :
       {std::tuple(1, "TOWN", true, true, "fight"), std::tuple(1, "TOWN", false, true, "jingle"),
        std::tuple(1, "CAVE", true, false, "cave"), std::tuple(2, "CAVE", true, false, "fight")}) {
    audio.set("generation"_n, generation);
    Music::playMap(data, map, bike, surf);
    EXPECT_EQ(Music::current(), song);
  }
  // An empty definition makes the bike's song unplayable, and the surf song is taken instead.
  define("songs", "fight", {});
  Music::setSurfing(data, true);
  EXPECT_EQ(Music::current(), "jingle");
}

// The intro lasts 12 frames, so 60 frames later the loop file must be sounding. Where the loop
// file is missing, the intro repeats itself: it still sounds after five times its length.
TEST_F(Songs, AFileOpensAndAnotherLoopsAndBothStartOverOnANewDevice) {
  put("intro.wav", sine(400, 0.2).wav());
  put("body.wav", sine(800, 0.2).wav());
  define("songs", "files", literal("{file = 'intro.wav', loopFile = 'body.wav'}"));
  define("songs", "half", literal("{file = 'intro.wav', loopFile = 'gone.wav'}"));
  Music::play(data, "cave");
  Music::play(data, "files");
  EXPECT_EQ(hertz(), 400);
  listen(60);
  EXPECT_EQ(hertz(), 800);
  Sound::play(data, "Level_Up");
  listen(70);
  EXPECT_EQ(hertz(), 800) << "and not the cave's with it";
  Music::onDeviceReset();
  EXPECT_EQ(hertz(), 400);
  Music::play(data, "half");
  listen(60);
  EXPECT_EQ(hertz(), 400);
}

// The program plays on the left only, so hearing it on the right at first shows that the default
// is mono. Level 2 of 7 then gives 2/7 of the full loudness.
TEST_F(Songs, OptionsReachTheOneThatSounds) {
  define("songs", "left", chipOf({{1, "EF 10 D8 0F F0 D2 1F FC 06 40"}}, 2));
  Music::play(data, "left");
  const double full = loudness(heard(), RIGHT);
  EXPECT_NEAR(full, 0.25 * 0.7, 0.01);
  Music::applyOptions(literal("{musicVol = 2, sound = 'STEREO'}"));
  listen(6);
  EXPECT_NEAR(loudness(heard(), LEFT) / full, 2. / 7, 0.01);
  EXPECT_LT(loudness(heard(), RIGHT), 0.001);
  Music::setFilterLevel(3);
  EXPECT_LT(loudness(heard(), LEFT) / full, 1. / 7);
}

TEST_F(Songs, AnotherChoiceOfSoundLosesNoneOfIt) {
  define("songs", "tune", chipOf({{1, "EF 10 D8 0F F0 D4 13 53 83 C3 FC 06 40"}}, 2));  // a note a second, on the left
  const auto choose = [](const char* sound) { Music::applyOptions(Table::make({{"sound"_n, sound}})); };
  // Records 200 frames after a change of the sound option in mid-song. stop() is needed because
  // play() would let the same song run on from where it was. The one frame in between is left out
  // of the comparison.
  const auto secondPart = [&](const char* before, const char* after) {
    Music::stop();
    choose(before);
    Music::play(data, "tune");
    listen(100);
    choose(after);
    listen(1);
    return listen(200);
  };
  for (const auto& [before, after] : {std::pair("MONO", "STEREO"), {"STEREO", "MONO"}}) {
    // The second recording never changes its option, so equal samples mean that the change neither
    // skipped nor repeated a part of the song.
    const SoundData changed = secondPart(before, after), unchanged = secondPart(after, after);
    EXPECT_TRUE(std::ranges::equal(changed.samples(), unchanged.samples())) << after;
    EXPECT_GT(loudness(changed, LEFT), 0.1);
    // Both sides have to be strings here, as comparing two const char* would compare addresses.
    EXPECT_EQ(loudness(changed, RIGHT) > 0.1, after == std::string("MONO"));
  }
}

// Effects are refused during the suspension, while the song is kept and comes back at its normal
// level, 0.25 * 0.7. It must also recover once the output has run dry.
TEST_F(Songs, ASuspendedOutputComesBackWithTheSong) {
  Music::play(data, "cave");
  ChipAudio::setSuspended(true);
  EXPECT_FALSE(Sound::play(data, "Level_Up"));
  listen(60);
  EXPECT_EQ(peak(heard()), 0);
  SoundOutput::reopen();
  ChipAudio::setSuspended(false);
  Music::onDeviceReset();
  EXPECT_NEAR(loudness(heard()), 0.25 * 0.7, 0.01);
  // A stall of the main thread, longer than all that is queued.
  SoundOutput::mix(7 * SoundData::RATE);
  EXPECT_EQ(hertz(), 256);
}

// A song name returned by the hook replaces the choice, false means silence, and next() keeps the
// usual one.
TEST_F(Songs, ModsChooseAndSilenceThemAndSetTheirVolume) {
  hooks->wrap("music.select", mod(R"(function(next, song, cue)
    if cue.reason == "battle" and cue.battleKind == "gym" and cue.trainerId == "BOSS" then return "cave" end
    return cue.reason ~= "once" and next()
  end)"));
  Music::playBattle(data, "gym", "BOSS");
  EXPECT_FALSE(Music::playOnce(data, "jingle"));
  EXPECT_EQ(hertz(), 256);

  // The hook keeps this same table, so the loop can change its answer without wrapping again. A
  // volume above 1 is taken as it is, a negative one becomes 0, and one that is no number leaves
  // the usual 0.7.
  const Table wish = Table::make();
  hooks->wrap(
      "music.volume",
      mod("function(wish) return function(_, _, now) return now.song == 'cave' and wish[1] end end")({wish})[0]);
  for (const auto& [answer, volume] : {std::pair<Value, double>(3, 3), {-1, 0}, {"loud", 0.7}}) {
    Table(wish).set(1, answer);
    EXPECT_NEAR(loudness(heard()) / 0.25, volume, 0.05);
  }
}

// The volume goes from 1 / (4 + 0) to 1 / (4 + 4), which halves it.
TEST_F(Songs, AModsVolumeFollowsThePlayer) {
  TestGame game;
  game.lua("game.overworld = {map = {id = 'CAVE'}, player = {cellX = 4, cellY = 0}}");
  game.hooks->wrap("music.volume", mod("function(_, _, at) return at.mapId == 'CAVE' and 1 / (at.x + at.y) end"));
  Music::follow(&game);
  Music::play(data, "cave");
  const double before = loudness(heard());
  game.lua("game.overworld.player.cellY = 4");
  EXPECT_NEAR(loudness(heard()) / before, 0.5, 0.02);
  // Music was given a pointer to the local game, so it has to let go before the game is destroyed.
  Music::follow(nullptr);
}

class ThreadedSongs : public Songs {
 protected:
  ThreadedSongs() { EXPECT_TRUE(ChipAudio::startWorker()); }
  // Drives Music::update by hand until the worker's first buffer has come in, and yields so that
  // the worker gets to run.
  void awaitFirstBuffer() {
    for (; ChipAudio::awaitingFirstBuffer(); std::this_thread::yield()) Music::update(data);
  }
};

// Odd rounds wait until fight has its first buffer; even rounds replace it while the worker may
// still be busy with it, so a late buffer of fight would show up as 2048 Hz.
TEST_F(ThreadedSongs, OnlyTheLastOneAskedForIsHeard) {
  for (int round = 0; round < 20; round++) {
    Music::play(data, "fight");
    if (round % 2) awaitFirstBuffer();
    Music::play(data, "cave");
    awaitFirstBuffer();
    ASSERT_EQ(hertz(), 256);
  }
}

// One jingle ends normally, one is stuck and one reads outside its bank. If oneShotPlaying()
// stayed true for one of them, this test would never finish.
TEST_F(ThreadedSongs, AJingleIsOverWhateverBecomesOfIt) {
  define("songs", "stuck", chipOf({{1, "D0 F0 00 FE 00 02 40"}}));
  define("songs", "astray", chipOf({{1, "FD 00 70"}}));
  for (const char* jingle : {"jingle", "stuck", "astray"}) {
    for (const char* sound : {"MONO", "STEREO"}) {
      ASSERT_TRUE(Music::playOnce(data, jingle));
      Music::applyOptions(Table::make({{"sound"_n, sound}}));
      while (Music::oneShotPlaying()) listen(1);
    }
  }
  EXPECT_GE(timesLogged("chip audio: audio read outside bank 00:7000"), 1);
}

TEST_F(ThreadedSongs, WhenTheWorkerDiesNobodyWaitsForItAndTheMainThreadTakesOver) {
  Music::playMap(data, "CAVE");
  workerOutOfMemory = true;
  // It lives for as long as it has room to say that a song has failed, and no other takes its place.
  for (int songs = 0; ChipAudio::startWorker(); songs++) {
    // Bounds the loop in case the worker survives its lack of memory.
    ASSERT_LT(songs, 50);
    ASSERT_TRUE(Music::playOnce(data, "jingle"));
    while (Music::oneShotPlaying()) listen(1);
  }
  workerOutOfMemory = false;
  EXPECT_THAT(Logger::history().back(), testing::EndsWith("chip audio worker died: std::bad_alloc"));
  Music::play(data, "fight");
  EXPECT_EQ(hertz(), 2048);
}

// Waits for exactly this count, so ask only for a number at which the worker stops by itself.
void awaitMessages(const MusicWorker& worker, size_t count) {
  while (worker.waiting() != count) std::this_thread::yield();
}

// The second round shows that the worker fills up again after a buffer has been taken.
TEST_F(Songs, TheWorkerStaysAFewBuffersAhead) {
  MusicWorker worker;
  worker.play(ChipAudio::synth().newEngine(data, chipOf({{5, RISING}})), {}, 1);
  for (int taken = 0; taken < 2; taken++) {
    awaitMessages(worker, MusicWorker::LOOKAHEAD);
    EXPECT_NEAR(pitch(worker.take()->buffer->mono), 512, 8);
  }
}

}  // namespace
}  // namespace kirvane
