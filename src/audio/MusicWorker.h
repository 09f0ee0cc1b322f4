#pragma once
#include "audio/chip/Engine.h"
#include "host/Channel.h"
#include "host/Thread.h"

namespace kirvane {

// The thread that renders music a little ahead of the game. Nothing is shared with it: it is told through one channel
// and answers through another, and what it rendered before it was told is known by its tag.
class MusicWorker {
 public:
  static constexpr int BUFFER_FRAMES = 8192;
  static constexpr size_t LOOKAHEAD = 8;  // messages that may wait before it pauses

  struct Tag {
    int generation = 0;  // counts songs
    int stereoEpoch = 0;
  };
  struct Message {
    Tag tag;
    std::optional<SoundData> buffer;  // none after the last one: the song has ended, or failed
    std::string failure;
  };

  MusicWorker();  // raises when the machine has no thread left
  ~MusicWorker();

  void play(chip::Engine engine, const chip::Mix& mix, Tag tag);
  void stop();
  // A new epoch drops the buffers that wait.
  void setMix(const chip::Mix& mix, int stereoEpoch);

  std::optional<Message> take() { return messages_.pop(); }
  size_t waiting() const { return messages_.count(); }
  std::optional<std::string> failure() const { return thread_.failure(); }  // of the thread as a whole

 private:
  struct Play {
    chip::Engine engine;
    int generation;
  };
  struct Stop {};
  struct SetMix {
    chip::Mix mix;
    int stereoEpoch;
  };
  struct Quit {};
  using Command = std::variant<Play, Stop, SetMix, Quit>;

  // These belong to the thread.
  void run();
  void obey(Command& command);
  void renderBuffer();
  std::optional<chip::Engine> engine_;
  chip::Mix mix_;
  Tag tag_;

  Channel<Command> commands_;
  Channel<Message> messages_;
  Thread thread_;  // last: it starts when all else is there, and ends first
};

}  // namespace kirvane
