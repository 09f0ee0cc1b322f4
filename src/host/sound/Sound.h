#pragma once
#include <memory>
#include <string>

#include "host/sound/SoundData.h"

namespace kirvane {

class Playback;

// A sound that can be played; keep it for as long as it should be heard. The few voices of the machine are taken only
// while a source sounds, so there may be thousands. Without any sound output nothing is ever playing.
class SoundSource {
 public:
  virtual ~SoundSource();
  // Goes on from where it was paused, else from the start. False when it cannot sound.
  bool play();
  void pause();
  void stop();           // a queue drops what it holds
  void rewind();         // back to the start, sounding or not; a queue has no way back
  bool playing() const;  // false while it is paused

  void setVolume(double volume);     // 1 as it is, above 1 louder
  void setPitch(double rate);        // 2 plays twice as fast, an octave up
  void setLooping(bool looping);     // not for queues
  void setLowPass(double highGain);  // how much of the high tones is left; 1 takes the filter off

  double position() const;  // in seconds of the sound, whatever its pitch
  double duration() const;  // 0 for a queue

 protected:
  explicit SoundSource(std::unique_ptr<Playback> playback);
  std::unique_ptr<Playback> playback_;
};

// A sound that is kept whole, such as an effect.
class SoundClip : public SoundSource {
 public:
  explicit SoundClip(SoundData data);
};

// An audio file that is decoded while it plays, such as a song.
class SoundStream : public SoundSource {
 public:
  // Takes the bytes of a file such as SoundData::decode reads.
  static Result<std::unique_ptr<SoundStream>> open(std::string file);

 private:
  using SoundSource::SoundSource;
};

// A sound that its owner makes while it plays. It has a limited number of slots; each piece fills one until it has
// sounded. When all have, it stops, and goes on with the next `play` after a `push`.
class SoundQueue : public SoundSource {
 public:
  explicit SoundQueue(int slots);
  int freeSlots() const;
  // False when no slot is free; all pieces have one rate and as many channels. There may be a second take of the sound,
  // whose pieces are as long.
  bool push(SoundData piece, SoundData secondTake = {});
  void hearSecondTake(bool second);  // from where the sound is now
};

// The sound output as a whole. Until it is opened there is none.
struct SoundOutput {
  // The machine's own. Where there is no sound card, and while a lost one is away, sounds take their time unheard.
  static bool open();
  // An output in which time passes only through `mix`, for tests and for runs that must not depend on the clock.
  static bool openByHand();
  static SoundData mix(int frames);  // what is heard next; silence unless it was opened by hand
  static void close();

  static bool works();
  static bool byHand();
  static void stopAll();
  // For systems that take the output away for a while: opens it anew, and what was sounding goes on.
  static bool reopen();
};

}  // namespace kirvane
