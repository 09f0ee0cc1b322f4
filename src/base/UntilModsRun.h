#pragma once
#include <optional>

namespace kirvane {

unsigned modRuns();  // another number than before if mod code may have run

// An answer that only mod code can change, for questions that come several times in each step. It is found anew once
// mod code may have run.
template <class Answer>
class UntilModsRun {
 public:
  template <class Find>
  const Answer& get(Find find) {
    if (const unsigned now = modRuns(); !answer_ || foundAt_ != now) {
      answer_ = find();
      foundAt_ = now;
    }
    return *answer_;
  }

 private:
  std::optional<Answer> answer_;
  unsigned foundAt_ = 0;
};

}  // namespace kirvane
