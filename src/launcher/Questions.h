#pragma once
#include <deque>
#include <string>
#include <vector>

#include "launcher/Action.h"

namespace kirvane::launcher {

struct Question {
  std::string title;
  std::vector<std::string> lines;
  std::string yesLabel;
  Action onYes;
};

// The one question under way. Whatever else is asked meanwhile waits for its answer.
class Questions {
 public:
  void ask(Question question) { asked_.push_back(std::move(question)); }
  const Question* open() const { return asked_.empty() ? nullptr : &asked_.front(); }
  void answer(bool yes = false) {
    if (asked_.empty()) return;
    const Question answered = std::move(asked_.front());
    asked_.pop_front();
    if (yes && answered.onYes) answered.onYes();
  }

 private:
  std::deque<Question> asked_;
};

// A text to be read at leisure, in a dialog of its own.
struct LongText {
  std::string key, title, body;
};

}  // namespace kirvane::launcher
