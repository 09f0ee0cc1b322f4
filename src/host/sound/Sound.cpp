/*
 * Gives the game its sound sources, each of which passes its calls on to a Playback while it holds
 * the mixer's lock. The three kinds of playback differ in where their pieces come from: a clip
 * adds its whole sound at once, a stream decodes a few pieces ahead, and a queue takes what its
 * owner pushes. Playback asks for pieces through prepareStart and refill, and settings reach it as
 * a whole Manner. SoundOutput hands the calls for the output as a whole to the shared mixer.
 */
#include "host/sound/Sound.h"

#include "host/sound/AudioFile.h"
#include "host/sound/Mixer.h"
#include "host/sound/Playback.h"

namespace kirvane {
namespace {

// The caller keeps the result in a variable, since the lock lasts only as long as that does.
auto lockMixer() {
  return Mixer::shared().lock();
}

// The list of pieces shares whole_ with this object, so a new start copies no samples.
class ClipPlayback : public Playback {
 public:
  explicit ClipPlayback(SoundData data) : whole_(std::make_shared<SoundData>(std::move(data))) {}
  double duration() const override { return whole_->seconds(); }

 private:
  void prepareStart() override { add(whole_, 0); }
  bool loopsInVoice() const override { return true; }

  std::shared_ptr<const SoundData> whole_;
};

class StreamPlayback : public Playback {
 public:
  StreamPlayback(std::unique_ptr<const std::string> bytes, AudioFile file)
      : bytes_(std::move(bytes)), file_(std::move(file)) {}
  double duration() const override { return file_.seconds(); }

 private:
  // At 44100 frames a second this is about 1.1 seconds of sound ahead, and settle must come round
  // again within that time or the voice runs dry.
  static constexpr int PIECES = 6, PIECE_FRAMES = 8192;

  void prepareStart() override {
    file_.rewind();
    read_ = 0;
  }
  void refill() override {
    while (pieceCount() < PIECES) {
      auto piece = std::make_shared<const SoundData>(file_.read(PIECE_FRAMES));
      if (piece->frames() > 0) {
        // The piece gets the old value of read_ as its start, and read_ moves on by its length: at
        // 44100 the first starts at 0, the second at about 0.186.
        add(piece, std::exchange(read_, read_ + piece->seconds()));
        continue;
      }
      // An empty read is the end of the file. A looping stream starts over and keeps filling, so
      // its end and its beginning are queued without a gap. If nothing has been read since the
      // last start, the file yields no sound at all, and going on would never end.
      if (!manner().looping || read_ == 0) return;
      prepareStart();
    }
  }

  // The file was opened on this very string, so it is held by pointer and keeps its address when
  // the pointer moves. It stands before file_ so that it is destroyed after it.
  std::unique_ptr<const std::string> bytes_;
  AudioFile file_;
  double read_ = 0;  // seconds
};

class QueuePlayback : public Playback {
 public:
  explicit QueuePlayback(int slots) : slots_(slots) {}
  // The inherited one would stop the queue and drop its pieces, which can't be made again from
  // here.
  void rewind() override {}
  int freeSlots() {
    // Pieces that have sounded leave the list only here, so without this a full queue would seem
    // to stay full. The piece that is sounding still fills its slot.
    settle();
    return slots_ - pieceCount();
  }
  bool push(SoundData piece, SoundData secondTake) {
    if (freeSlots() <= 0) return false;
    // The count runs on through a stop, so positions go on from all that was ever pushed.
    const double startsAt = std::exchange(pushed_, pushed_ + piece.seconds());
    add(std::make_shared<SoundData>(std::move(piece)), startsAt, std::move(secondTake));
    return true;
  }

 private:
  int slots_;
  double pushed_ = 0;  // seconds
};

// Copies the whole manner, changes one field and hands it back, so that setManner can compare old
// and new. One lock spans all of it, or a change from another thread could be lost in between.
template <class T>
void change(Playback& playback, T Playback::Manner::*setting, T value) {
  const auto held = lockMixer();
  Playback::Manner manner = playback.manner();
  manner.*setting = value;
  playback.setManner(manner);
}

}  // namespace

SoundSource::SoundSource(std::unique_ptr<Playback> playback) : playback_(std::move(playback)) {}

SoundSource::~SoundSource() {
  // The destructor of Playback doesn't give its voice back, so this must happen while it still
  // exists.
  stop();
}

bool SoundSource::play() {
  const auto held = lockMixer();
  return playback_->play();
}

void SoundSource::pause() {
  const auto held = lockMixer();
  playback_->pause();
}

void SoundSource::stop() {
  const auto held = lockMixer();
  playback_->stop();
}

void SoundSource::rewind() {
  const auto held = lockMixer();
  playback_->rewind();
}

bool SoundSource::playing() const {
  const auto held = lockMixer();
  return playback_->playing();
}

void SoundSource::setVolume(double volume) {
  change(*playback_, &Playback::Manner::volume, volume);
}

void SoundSource::setPitch(double rate) {
  change(*playback_, &Playback::Manner::pitch, rate);
}

void SoundSource::setLooping(bool looping) {
  change(*playback_, &Playback::Manner::looping, looping);
}

void SoundSource::setLowPass(double highGain) {
  change(*playback_, &Playback::Manner::highGain, highGain);
}

double SoundSource::position() const {
  const auto held = lockMixer();
  return playback_->position();
}

double SoundSource::duration() const {
  return playback_->duration();
}

SoundClip::SoundClip(SoundData data) : SoundSource(std::make_unique<ClipPlayback>(std::move(data))) {}

Result<std::unique_ptr<SoundStream>> SoundStream::open(std::string file) {
  // The string goes to its final place on the heap before the file is opened on it; after that
  // only the pointer moves.
  auto bytes = std::make_unique<const std::string>(std::move(file));
  auto opened = AudioFile::open(*bytes);
  if (!opened) return opened.failure();
  // The inherited constructor is protected, out of reach for make_unique.
  return std::unique_ptr<SoundStream>(new SoundStream(std::make_unique<StreamPlayback>(std::move(bytes), *opened)));
}

SoundQueue::SoundQueue(int slots) : SoundSource(std::make_unique<QueuePlayback>(slots)) {}

int SoundQueue::freeSlots() const {
  const auto held = lockMixer();
  // The cast holds because the constructor puts a QueuePlayback there.
  return static_cast<QueuePlayback&>(*playback_).freeSlots();
}

bool SoundQueue::push(SoundData piece, SoundData secondTake) {
  const auto held = lockMixer();
  return static_cast<QueuePlayback&>(*playback_).push(std::move(piece), std::move(secondTake));
}

void SoundQueue::hearSecondTake(bool second) {
  change(*playback_, &Playback::Manner::secondTake, second);
}

bool SoundOutput::open() {
  return Mixer::shared().open(false);
}

bool SoundOutput::openByHand() {
  return Mixer::shared().open(true);
}

SoundData SoundOutput::mix(int frames) {
  const auto held = lockMixer();
  // The silence is as long as the mix would have been, in stereo at the standard rate.
  return Mixer::shared().byHand() ? Mixer::shared().mix(frames) : SoundData(frames);
}

void SoundOutput::close() {
  Mixer::shared().close();
}

bool SoundOutput::works() {
  const auto held = lockMixer();
  return Mixer::shared().works();
}

bool SoundOutput::byHand() {
  const auto held = lockMixer();
  return Mixer::shared().byHand();
}

void SoundOutput::stopAll() {
  const auto held = lockMixer();
  Mixer::shared().stopAll();
}

bool SoundOutput::reopen() {
  return Mixer::shared().reopen();
}

}  // namespace kirvane
