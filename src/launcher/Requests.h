#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/Result.h"

// What the launcher's subjects put before the player, and the view shows.
namespace kirvane::launcher {

// It runs a frame after its control was drawn, or later: it holds ids, never references into lists or positions.
using Action = std::function<void()>;

// How the last operation of its kind has ended. Without a text there is nothing to tell.
struct Notice {
  bool ok = false;
  std::string text;
  std::string folder = {};  // of the machine, where an export lies
  static Notice of(const Result<void>& outcome, std::string success = "") {
    return outcome ? Notice{true, std::move(success)} : Notice{false, outcome.message()};
  }
};

struct Confirmation {
  std::string title;
  std::vector<std::string> lines;
  std::string yesLabel;
  Action onYes;
};

struct LongText {
  std::string key, title, body;
};

// A wait that blocks the whole launcher.
struct Busy {
  std::string title, detail;
  Action cancel;
  std::optional<double> progress;
};

}  // namespace kirvane::launcher
