#pragma once
#include <memory>

#include "base/ModCode.h"

namespace kirvane {

// What a run waits for. It lies on that run's own stack, so an answer counts once, and none counts after the run has
// gone on or was given up.
class AwaitedAnswer {
 public:
  explicit AwaitedAnswer(std::function<void(const Values&)> then) : state_(std::make_shared<State>()) {
    state_->then = std::move(then);
  }
  AwaitedAnswer(const AwaitedAnswer&) = delete;

  const std::optional<Values>& answer() const { return state_->answer; }
  void give(const Values& answer) const { giveTo(state_, answer); }
  // For whoever does the work.
  Function callback() const {
    return ModCode::ours([state = std::weak_ptr(state_)](const Values& given) {
      giveTo(state.lock(), given);
      return Values{};
    });
  }

 private:
  struct State {
    std::optional<Values> answer;
    std::function<void(const Values&)> then;
  };
  // Holds the state, which the run lets go as it goes on.
  static void giveTo(std::shared_ptr<State> state, const Values& answer) {
    if (!state || state->answer) return;
    state->answer = answer;
    state->then(answer);
  }
  std::shared_ptr<State> state_;
};

}  // namespace kirvane
