#pragma once
#include <deque>
#include <memory>

#include "kirvane/rules/Rng.h"

namespace kirvane {

// A battle's random source that gives what a test has laid out, and then the highest number that is asked for: no
// critical hit, full damage, no side effect. It notes what it was asked, since draws are behaviour.
class LoadedDice {
 public:
  Rng rng() const {
    return Rng(Function([state = state_](const Values& bounds) {
      state->asked += (state->asked.empty() ? "" : " ") + bounds[0].shown() + "-" + bounds[1].shown();
      if (state->next.empty()) return Values{bounds[1]};
      const int drawn = state->next.front();
      state->next.pop_front();
      return Values{drawn};
    }));
  }
  void load(const std::vector<int>& draws) { *state_ = {{draws.begin(), draws.end()}, ""}; }
  const std::string& asked() const { return state_->asked; }  // since the last load, such as "0-255 217-255"

 private:
  struct State {
    std::deque<int> next;
    std::string asked;
  };
  std::shared_ptr<State> state_ = std::make_shared<State>();
};

}  // namespace kirvane
