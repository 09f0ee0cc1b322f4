#include "audio/MusicWorker.h"

namespace kirvane {
namespace {

constexpr std::chrono::milliseconds WHEN_FULL(5), WHEN_IDLE(50);

}  // namespace

MusicWorker::MusicWorker() : thread_("chip music", [this] { run(); }) {}

MusicWorker::~MusicWorker() {
  commands_.push(Quit{});
}

void MusicWorker::play(chip::Engine engine, const chip::Mix& mix, Tag tag) {
  setMix(mix, tag.stereoEpoch);
  commands_.push(Play{std::move(engine), tag.generation});
}

void MusicWorker::stop() {
  messages_.clear();
  commands_.push(Stop{});
}

void MusicWorker::setMix(const chip::Mix& mix, int stereoEpoch) {
  commands_.push(SetMix{mix, stereoEpoch});
}

// Every command that waits is obeyed before anything more is rendered.
void MusicWorker::run() {
  for (;;) {
    const bool wanted = engine_ && waiting() < LOOKAHEAD;
    std::optional<Command> command = wanted ? commands_.pop() : commands_.pop(engine_ ? WHEN_FULL : WHEN_IDLE);
    if (command && std::holds_alternative<Quit>(*command)) return;
    if (command)
      obey(*command);
    else if (wanted)
      renderBuffer();
  }
}

void MusicWorker::obey(Command& command) {
  if (const auto* change = std::get_if<SetMix>(&command)) {
    mix_ = change->mix;
    if (std::exchange(tag_.stereoEpoch, change->stereoEpoch) == change->stereoEpoch) return;
    // The end of a song stays: somebody may be waiting for it.
    messages_.atomically(
        [](auto& all) { std::erase_if(all, [](const Message& one) { return one.buffer.has_value(); }); });
    return;
  }
  engine_.reset();
  messages_.clear();
  if (auto* song = std::get_if<Play>(&command)) {
    engine_ = std::move(song->engine);
    tag_.generation = song->generation;
  }
}

void MusicWorker::renderBuffer() {
  Message end{tag_};
  try {
    messages_.push({tag_, engine_->render(mix_, BUFFER_FRAMES)});
    if (!engine_->finished()) return;
  } catch (const std::exception& raised) {
    end.failure = raised.what();
  }
  engine_.reset();
  messages_.push(std::move(end));
}

}  // namespace kirvane
