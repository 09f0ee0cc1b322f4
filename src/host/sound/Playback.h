#pragma once
#include <deque>
#include <memory>

#include "host/sound/SoundData.h"

namespace kirvane {

// What lies behind a SoundSource: the pieces still to be heard, how they shall sound, and a voice of the mixer for as
// long as they do. The pieces stay in our own memory, so the voice can be given up at any moment and another one taken,
// on another device too. Whoever calls holds the mixer's lock.
class Playback {
 public:
  struct Manner {
    double volume = 1;
    double pitch = 1;
    double highGain = 1;
    bool looping = false;
    bool secondTake = false;  // of the pieces that have one
  };

  virtual ~Playback() = default;
  bool play();
  void pause();
  void stop();
  virtual void rewind();
  bool playing();
  double position();
  virtual double duration() const { return 0; }

  const Manner& manner() const { return manner_; }
  void setManner(const Manner& manner);

  // Catches up with the voice: forgets what has sounded, hands it what is new, and gives it back at the end.
  void settle();

 protected:
  virtual void prepareStart() {}  // fills the empty list of pieces for a play from the start
  virtual void refill() {}
  virtual bool loopsInVoice() const { return false; }
  void add(std::shared_ptr<const SoundData> data, double startsAt, SoundData secondTake = {});
  int pieceCount() const { return static_cast<int>(pieces_.size()); }

 private:
  struct Piece {
    std::shared_ptr<const SoundData> data;
    double startsAt;       // seconds into the sound
    SoundData secondTake;  // empty where there is none
    unsigned buffer = 0;   // its copy in the voice
  };
  bool takeVoice();
  void releaseVoice();
  void upload(Piece& piece) const;
  void applyManner() const;

  Manner manner_;
  std::deque<Piece> pieces_;
  int heard_ = 0;  // frames of the first piece
  unsigned voice_ = 0;
};

}  // namespace kirvane
