#include "host/sound/Mixer.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/alc.h>
#include <AL/alext.h>
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>

#include "host/sound/Playback.h"

namespace kirvane {
namespace {

using Clock = std::chrono::steady_clock;
constexpr auto ROUND = std::chrono::milliseconds(20);
constexpr auto LOOK_FOR_CARD_EVERY = std::chrono::seconds(2);
constexpr int MIXED_AT_ONCE = 1024;  // frames; streams are refilled in between

// The system's sound libraries print a page of complaints when there is no card, which is no fault.
ALCdevice* openCardQuietly() {
  const int errors = dup(STDERR_FILENO), nowhere = ::open("/dev/null", O_WRONLY | O_CLOEXEC);
  if (errors >= 0 && nowhere >= 0) dup2(nowhere, STDERR_FILENO);
  ALCdevice* card = alcOpenDevice(nullptr);
  if (errors >= 0) dup2(errors, STDERR_FILENO);
  for (int descriptor : {errors, nowhere})
    if (descriptor >= 0) ::close(descriptor);
  return card;
}

int framesIn(Clock::duration time) {
  return static_cast<int>(std::min(std::chrono::duration<double>(time).count(), 1.) * SoundData::RATE);
}

}  // namespace

// A sound card, or a device that mixes into memory when it is asked to.
class Mixer::Device {
 public:
  static std::unique_ptr<Device> card() { return make(openCardQuietly(), nullptr); }
  static std::unique_ptr<Device> memory() {
    // clang-format off
    static constexpr ALCint FORMAT[] = {
        ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT,
        ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT,
        ALC_FREQUENCY, SoundData::RATE,
        ALC_OUTPUT_LIMITER_SOFT, ALC_FALSE,
        0};
    // clang-format on
    return make(alcLoopbackOpenDeviceSOFT(nullptr), FORMAT);
  }
  static std::unique_ptr<Device> best() {
    auto found = card();
    return found ? std::move(found) : memory();
  }

  ~Device() {
    if (alcGetCurrentContext() == context_) alcMakeContextCurrent(nullptr);
    if (context_) alcDestroyContext(context_);
    alcCloseDevice(device_);
  }

  bool isCard() const { return isCard_; }
  void use() const { alcMakeContextCurrent(context_); }
  bool connected() const {
    ALCint answer = ALC_TRUE;
    alcGetIntegerv(device_, ALC_CONNECTED, 1, &answer);
    return answer != ALC_FALSE;
  }
  void mix(std::span<int16_t> samples) const {
    std::array<float, MIXED_AT_ONCE * 2> levels;
    alcRenderSamplesSOFT(device_, levels.data(), static_cast<ALCsizei>(samples.size() / 2));
    std::transform(levels.begin(), levels.begin() + samples.size(), samples.begin(), SoundData::sample);
  }

 private:
  static std::unique_ptr<Device> make(ALCdevice* opened, const ALCint* format) {
    if (!opened) return nullptr;
    auto made = std::make_unique<Device>();
    made->device_ = opened;
    made->context_ = alcCreateContext(opened, format);
    made->isCard_ = format == nullptr;
    return made->context_ ? std::move(made) : nullptr;
  }

  ALCdevice* device_ = nullptr;
  ALCcontext* context_ = nullptr;
  bool isCard_ = false;
};

Mixer::Mixer() {
  std::atexit([] { shared().close(); });
}

// Never deleted: sources in static objects may go at any time while the process ends.
Mixer& Mixer::shared() {
  static Mixer& mixer = *new Mixer;
  return mixer;
}

bool Mixer::open(bool byHand) {
  close();
  const auto held = lock();
  moveTo(byHand ? Device::memory() : Device::best());
  byHand_ = byHand && works();
  keeping_ = !byHand && works();
  if (keeping_) keeper_ = std::make_unique<Thread>("sound output", [this] { keep(); });
  return works();
}

bool Mixer::reopen() {
  const auto held = lock();
  if (works()) moveTo(byHand_ ? Device::memory() : Device::best());
  return works();
}

void Mixer::close() {
  auto held = lock();
  keeping_ = false;
  held.unlock();
  closing_.notify_all();
  keeper_.reset();

  held.lock();
  stopAll();
  device_.reset();
  byHand_ = hadCard_ = false;
}

bool Mixer::connected() const {
  return device_ && device_->connected();
}

SoundData Mixer::mix(int frames) {
  SoundData heard(frames);
  for (int at = 0; at < frames && device_; at += MIXED_AT_ONCE) {
    device_->mix(heard.samples().subspan(at * 2, std::min(MIXED_AT_ONCE, frames - at) * 2));
    settleAll();
  }
  return heard;
}

void Mixer::stopAll() {
  while (!sounding_.empty()) sounding_.back()->stop();
}

void Mixer::settleAll() {
  for (Playback* playback : std::vector(sounding_)) playback->settle();
}

void Mixer::moveTo(std::unique_ptr<Device> device) {
  std::vector<Playback*> unfinished;
  for (Playback* playback : std::vector(sounding_)) {
    if (playback->playing()) unfinished.push_back(playback);
    playback->pause();
  }
  device_ = std::move(device);
  if (!device_) return;
  device_->use();
  hadCard_ = hadCard_ || device_->isCard();
  for (Playback* playback : unfinished) playback->play();
}

void Mixer::keep() {
  auto held = lock();
  Clock::time_point before = Clock::now(), lookedForCard = before;
  while (!closing_.wait_for(held, ROUND, [this] { return !keeping_; })) {
    const Clock::time_point now = Clock::now();
    const int frames = framesIn(now - std::exchange(before, now));
    if (!connected()) moveTo(Device::best());
    if (device_ && device_->isCard()) {
      settleAll();
      continue;
    }
    mix(frames);  // unheard, but whoever waits for a sound's end gets it in time
    if (!hadCard_ || now - lookedForCard < LOOK_FOR_CARD_EVERY) continue;
    lookedForCard = now;
    held.unlock();  // opening may take long, and the game goes on meanwhile
    auto card = Device::card();
    held.lock();
    if (card) moveTo(std::move(card));
  }
}

}  // namespace kirvane
