#pragma once
#include <string>
#include <vector>

#include "base/Result.h"
#include "core/Strings.h"

namespace kirvane::launcher {

// How something has ended. Without a text there is nothing to tell.
struct Notice {
  bool ok = false;
  std::string text;
  std::string folder = {};  // of the machine, where an export lies
  static Notice of(const Result<void>& outcome, std::string success = "") {
    return outcome ? Notice{true, std::move(success)} : Notice{false, outcome.message()};
  }
  static Notice ofWrite(const Result<void>& written, std::string success = "") {
    return written ? Notice{true, std::move(success)}
                   : Notice{false, Strings::get("That could not be saved: %s", written.message())};
  }
};

// What there is to tell the player. It shows along the lower edge of whatever is being looked at, page or dialog, until
// the player does the next thing; all that one thing leads to stands side by side.
class Notices {
 public:
  void tell(Notice notice) {
    if (!notice.text.empty()) told_.push_back(std::move(notice));
  }
  void end() { told_.clear(); }
  const std::vector<Notice>& told() const { return told_; }

 private:
  std::vector<Notice> told_;
};

}  // namespace kirvane::launcher
