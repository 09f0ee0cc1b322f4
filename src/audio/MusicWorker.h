#pragma once
#include "audio/chip/Engine.h"
#include "host/Channel.h"
#include "host/Thread.h"

namespace kirvane {

// The thread that renders music a little ahead of the game. Nothing is shared with it: it is told through one channel
// and answers through another, and what it rendered before it was told is known by its song's number.
class MusicWorker {
 public:
  static constexpr int BUFFER_FRAMES = 8192;
  static constexpr size_t LOOKAHEAD = 8;  // messages that may wait before it pauses

  struct Message {
    int song = 0;
    std::optional<chip::Takes> buffer;  // none after the last one: the song has ended, or failed
    std::string failure;
  };

  MusicWorker();  // raises when the machine has no thread left
  ~MusicWorker();

  void play(chip::Engine engine, const chip::Mix& mix, int song);
  void stop();

  std::optional<Message> take() { return messages_.pop(); }
  size_t waiting() const { return messages_.count(); }
  std::optional<std::string> failure() const { return thread_.failure(); }  // of the thread as a whole

 private:
  struct Play {
    chip::Engine engine;
    chip::Mix mix;
    int song;
  };
  struct Stop {};
  struct Quit {};
  using Command = std::variant<Play, Stop, Quit>;

  // These belong to the thread.
  void run();
  void obey(Command& command);
  void renderBuffer();
  std::optional<Play> playing_;

  Channel<Command> commands_;
  Channel<Message> messages_;
  Thread thread_;  // last: it starts when all else is there, and ends first
};

}  // namespace kirvane
