#pragma once
#include <memory>
#include <optional>

#include "base/Result.h"
#include "base/Value.h"

namespace kirvane {

class SoundQueue;

namespace chip {
class ChipSynth;
}

// Streams one chip song at a time to the sound output. A worker thread renders it, or the main thread a little at a
// time where there is none. Main thread only; the game asks Music, not this.
class ChipAudio {
 public:
  // When it fails, the song before goes on. The source starts by itself once there is something in it.
  static Result<std::shared_ptr<SoundQueue>> playMusic(const Table& data, const Table& song, bool allowLoops);
  static void stopMusic();
  static void update();              // each tick: moves what has been rendered into the source
  static void ensureMusicPlaying();  // starts a source again that has run dry
  static void holdMusic(bool held);  // no song starts while a fanfare sounds
  static bool awaitingFirstBuffer();

  // The synthesizer of the main thread, which renders effects and cries.
  static chip::ChipSynth& synth();
  static void setStereo(bool enabled);  // of songs; heard at once

  // While the system has taken the sound output away, nothing is rendered and no effect starts.
  static void setSuspended(bool suspended);
  static bool isSuspended();

  // The first song does this by itself, unless the output is mixed by hand: then nothing may depend on a thread's pace.
  static bool startWorker();
  static void invalidate();  // stops; the next song reads the program file again
  static void shutdown();    // before the process ends: stops, and waits for the worker
};

}  // namespace kirvane
