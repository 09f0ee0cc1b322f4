#pragma once
#include <condition_variable>
#include <memory>
#include <mutex>
#include <vector>

#include "host/Thread.h"
#include "host/sound/SoundData.h"

namespace kirvane {

class Playback;

// The device behind SoundOutput and the playbacks that sound on it. A thread of its own keeps streams filled, takes
// back voices that have ended, and moves everything to another device when this one goes.
class Mixer {
 public:
  static Mixer& shared();
  [[nodiscard]] std::unique_lock<std::mutex> lock() { return std::unique_lock(mutex_); }

  // These take the lock themselves.
  bool open(bool byHand);
  bool reopen();
  void close();

  // For these, whoever calls holds it.
  bool works() const { return device_ != nullptr; }
  bool byHand() const { return byHand_; }
  bool connected() const;
  SoundData mix(int frames);  // of a device that is no sound card
  void stopAll();
  void enter(Playback* playback) { sounding_.push_back(playback); }
  void leave(Playback* playback) { std::erase(sounding_, playback); }

 private:
  class Device;
  Mixer();
  void keep();
  void settleAll();
  void moveTo(std::unique_ptr<Device> device);

  std::mutex mutex_;
  std::unique_ptr<Device> device_;
  bool byHand_ = false;
  std::vector<Playback*> sounding_;

  std::unique_ptr<Thread> keeper_;
  std::condition_variable closing_;
  bool keeping_ = false;
  bool hadCard_ = false;  // only then is one looked for again and again
};

}  // namespace kirvane
