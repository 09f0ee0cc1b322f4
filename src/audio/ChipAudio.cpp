/*
 * Streams a chip song piece by piece into a queue that serves as its sound source. playMusic
 * builds an engine and either gives it to a worker, whose messages takeFromWorker turns into
 * queued pieces, or keeps it in the song, where renderInto makes a few pieces per tick. update
 * drives both ways and starts the source as soon as it can, so it has to run every tick. One
 * static state holds the synthesizer, the song and the worker.
 */
#include "audio/ChipAudio.h"

#include "audio/MusicWorker.h"
#include "audio/chip/ChipSynth.h"
#include "base/Logger.h"
#include "core/Assets.h"
#include "host/Files.h"
#include "host/sound/Sound.h"

namespace kirvane {
namespace {

constexpr int QUEUE_SLOTS = 32;  // six seconds, to ride out a stall of the main thread
// Without a worker, no frame of the game renders more buffers than this.
constexpr int FILL_AT_START = 4, FILL_PER_TICK = 3;

struct Song {
  std::shared_ptr<SoundQueue> source = std::make_shared<SoundQueue>(QUEUE_SLOTS);
  std::optional<chip::Engine> engine;  // unless the worker has it
  bool started = false;
  bool finished = false;  // nothing more will come
};

struct ChipState {
  // registerCache must only keep the callback here: invalidate calls chipState, whose static is
  // still being built.
  ChipState() { Assets::registerCache({ChipAudio::invalidate}); }

  chip::ChipSynth synth{Files::game()};
  std::optional<Song> song;
  int songs = 0;  // so far
  bool stereo = false;
  bool held = false;
  bool suspended = false;
  std::unique_ptr<MusicWorker> worker;
  bool workerFailed = false;
};

ChipState& chipState() {
  static ChipState one;
  return one;
}

void giveUp(Song& song, const std::string& why) {
  Logger::warn("chip audio: %s", why);
  song.finished = true;
}

void push(Song& song, chip::Takes piece) {
  song.source->push(std::move(piece.mono), std::move(piece.stereo));
}

// Needs song.engine. Stops at the limit, at the song's end or when the queue is full, whichever
// comes first. A program that proves bad midway ends the song, but the pieces already queued stay.
void renderInto(Song& song, int most) try {
  for (; most > 0 && !song.finished && song.source->freeSlots() > 0; most--) {
    push(song, song.engine->render(chipState().synth.mix, MusicWorker::BUFFER_FRAMES));
    song.finished = song.engine->finished();
  }
} catch (const chip::BadProgram& bad) {
  giveUp(song, bad.what());
}

// The death of a worker is noticed here and nowhere else. workerFailed then makes startWorker
// decline, so later songs are rendered on the main thread.
bool workerAlive() {
  ChipState& now = chipState();
  if (const auto failure = now.worker ? now.worker->failure() : std::nullopt) {
    Logger::warn("chip audio worker died: %s", *failure);
    now.worker.reset();
    now.workerFailed = true;
  }
  return now.worker != nullptr;
}

void takeFromWorker(Song& song) {
  ChipState& now = chipState();
  while (workerAlive() && song.source->freeSlots() > 0) {
    std::optional<MusicWorker::Message> message = now.worker->take();
    if (!message) return;
    // Messages of a song that was replaced can still be in line. While song 3 plays, one numbered
    // 2 is skipped and takes no slot.
    if (message->song != now.songs) continue;
    if (!message->failure.empty())
      giveUp(song, message->failure);
    else if (!message->buffer)
      song.finished = true;
    else
      push(song, std::move(*message->buffer));
  }
}

// An empty source does not start.
void start(Song& song) {
  if (!chipState().held && song.source->play()) song.started = true;
}

void fillAndStart(Song& song) {
  if (song.engine && !chipState().suspended) renderInto(song, FILL_AT_START);
  start(song);
}

}  // namespace

Result<std::shared_ptr<SoundQueue>> ChipAudio::playMusic(const Table& data, const Table& song, bool allowLoops) try {
  ChipState& now = chipState();
  // Built before the old song stops, because a bad program throws here.
  chip::Engine engine = now.synth.newEngine(data, song, {.allowLoops = allowLoops});
  stopMusic();
  now.song = Song{};
  now.song->source->hearSecondTake(now.stereo);
  now.songs++;
  // workerAlive has to come first: it clears away a dead worker, after which startWorker sees
  // workerFailed and returns false.
  if (workerAlive() || (!SoundOutput::byHand() && startWorker())) {
    now.worker->play(std::move(engine), now.synth.mix, now.songs);
  } else {
    now.song->engine = std::move(engine);
    fillAndStart(*now.song);
  }
  return now.song->source;
} catch (const chip::BadProgram& bad) {
  return Failure{bad.what()};
}

void ChipAudio::stopMusic() {
  ChipState& now = chipState();
  if (!now.song) return;
  // The caller of playMusic shares the source, so dropping the song alone would not silence it.
  now.song->source->stop();
  now.song.reset();
  if (now.worker) now.worker->stop();
}

void ChipAudio::update() {
  if (!chipState().song || chipState().suspended) return;
  Song& song = *chipState().song;
  if (song.engine)
    renderInto(song, FILL_PER_TICK);
  else
    takeFromWorker(song);
  if (!song.started) start(song);
}

void ChipAudio::ensureMusicPlaying() {
  std::optional<Song>& song = chipState().song;
  if (song && song->started && !chipState().suspended && !chipState().held && !song->source->playing())
    fillAndStart(*song);
}

void ChipAudio::holdMusic(bool held) {
  // Only the change from held to free goes on. update then starts a song that has been waiting,
  // ensureMusicPlaying one that had started and stopped.
  if (std::exchange(chipState().held, held) == held || held) return;
  update();
  ensureMusicPlaying();
}

bool ChipAudio::awaitingFirstBuffer() {
  const std::optional<Song>& song = chipState().song;
  return song && !song->started && !song->finished && (song->engine || workerAlive());
}

chip::ChipSynth& ChipAudio::synth() {
  return chipState().synth;
}

void ChipAudio::setStereo(bool enabled) {
  chipState().stereo = enabled;
  // Each piece is queued in both takes, so switching needs no new rendering.
  if (chipState().song) chipState().song->source->hearSecondTake(enabled);
}

void ChipAudio::setSuspended(bool suspended) {
  chipState().suspended = suspended;
}

bool ChipAudio::isSuspended() {
  return chipState().suspended;
}

bool ChipAudio::startWorker() {
  ChipState& now = chipState();
  if (now.worker || now.workerFailed || !SoundOutput::works()) return now.worker != nullptr;
  try {
    now.worker = std::make_unique<MusicWorker>();
  } catch (const std::exception& raised) {
    Logger::warn("chip audio has no worker: %s", raised.what());
    now.workerFailed = true;
  }
  return !now.workerFailed;
}

void ChipAudio::invalidate() {
  stopMusic();
  chipState().synth.invalidateBanks();
}

void ChipAudio::shutdown() {
  stopMusic();
  chipState().worker.reset();
  // Lets a later song try for a worker again.
  chipState().workerFailed = false;
}

}  // namespace kirvane
