#pragma once
#include <map>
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

// What there is to tell the player, each beside the control that it is about. All that one step of his leads to stands
// side by side there, until a later one has something to say in that place, if only an empty text.
class Notices {
 public:
  // The places, by name like the pages of lists. A panel's is called like its tab.
  static constexpr const char *ONLINE = "online", *CARTS = "carts", *CART_FILL = "cart-fill", *MODS = "mods",
                              *FIND = "find", *SKINS = "skins", *BUG = "bug", *SETTINGS = "settings", *SYNC = "sync";
  static std::string rom(const std::string& edition) { return "rom-" + edition; }
  static std::string slots(const std::string& scope) { return "slots-" + scope; }
  static std::string imports(const std::string& mod) { return "imports-" + mod; }

  void beginStep() { step_++; }
  void tell(const std::string& place, Notice notice) {
    Told& told = told_[place];
    if (std::exchange(told.step, step_) != step_) told.notices.clear();
    if (!notice.text.empty()) told.notices.push_back(std::move(notice));
  }
  void end(const std::string& place) { told_.erase(place); }
  const std::vector<Notice>& at(const std::string& place) const {
    static const std::vector<Notice> NONE;
    const auto found = told_.find(place);
    return found == told_.end() ? NONE : found->second.notices;
  }

 private:
  struct Told {
    std::vector<Notice> notices;
    int step = 0;
  };
  std::map<std::string, Told> told_;
  int step_ = 0;
};

}  // namespace kirvane::launcher
