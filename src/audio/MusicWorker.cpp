/*
 * Renders chip songs on a thread of its own, a buffer at a time, and pauses while enough messages
 * wait. play, stop and the destructor push commands, which run takes between buffers. renderBuffer
 * answers with numbered buffers, then with one message without a buffer when the song ends or
 * fails.
 */
#include "audio/MusicWorker.h"

namespace kirvane {
namespace {

constexpr std::chrono::milliseconds WHEN_FULL(5), WHEN_IDLE(50);

}  // namespace

MusicWorker::MusicWorker() : thread_("chip music", [this] { run(); }) {}

MusicWorker::~MusicWorker() {
  commands_.push(Quit{});
}

void MusicWorker::play(chip::Engine engine, const chip::Mix& mix, int song) {
  commands_.push(Play{std::move(engine), mix, song});
}

void MusicWorker::stop() {
  messages_.clear();
  commands_.push(Stop{});
}

// Every command that waits is obeyed before anything more is rendered.
void MusicWorker::run() {
  for (;;) {
    const bool wanted = playing_ && waiting() < LOOKAHEAD;
    std::optional<Command> command = wanted ? commands_.pop() : commands_.pop(playing_ ? WHEN_FULL : WHEN_IDLE);
    if (command && std::holds_alternative<Quit>(*command)) return;
    if (command)
      obey(*command);
    else if (wanted)
      renderBuffer();
  }
}

// Play and Stop alike clear the messages again, as a buffer may have been pushed after stop
// cleared them.
void MusicWorker::obey(Command& command) {
  playing_.reset();
  messages_.clear();
  if (auto* song = std::get_if<Play>(&command)) playing_ = std::move(*song);
}

void MusicWorker::renderBuffer() {
  Message end{playing_->song};
  try {
    messages_.push({playing_->song, playing_->engine.render(playing_->mix, BUFFER_FRAMES)});
    if (!playing_->engine.finished()) return;
  } catch (const std::exception& raised) {
    end.failure = raised.what();
  }
  playing_.reset();
  messages_.push(std::move(end));
}

}  // namespace kirvane
