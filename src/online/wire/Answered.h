#pragma once
#include <algorithm>
#include <deque>
#include <string>

namespace kirvane::online {

// The last operations that were answered: a request that was repeated is answered twice, and a notice may come late.
class Answered {
 public:
  void add(const std::string& operationId, const std::string& type = "") {
    constexpr size_t REMEMBERED = 64;
    all_.push_back({operationId, type});
    if (all_.size() > REMEMBERED) all_.pop_front();
  }
  // By an answer of that type, or by any.
  bool has(const std::string& operationId, const std::string& type = "") const {
    return std::ranges::any_of(all_, [&](const Answer& answer) {
      return answer.operationId == operationId && (type.empty() || answer.type == type);
    });
  }
  void forget(const std::string& operationId) {
    std::erase_if(all_, [&](const Answer& answer) { return answer.operationId == operationId; });
  }
  void clear() { all_.clear(); }

 private:
  struct Answer {
    std::string operationId, type;
  };
  std::deque<Answer> all_;
};

}  // namespace kirvane::online
