#pragma once
#include "launcher/kit/Kit.h"

namespace kirvane::kit {

// Signs that something is being waited for.
class Loader {
 public:
  struct Wait {
    std::string_view title, detail;
    std::optional<double> progress;
    bool cancellable = false;
  };
  // Over everything; what lies beneath is drawn `inertly`. True when it is cancelled in this frame.
  static bool overlay(Kit& kit, const Wait& wait);
  static void bar(Kit& kit, const Rect& rect, std::string_view text);  // where a control would stand
  static void dot(Kit& kit, double x, double y, double size);          // before a short text
};

}  // namespace kirvane::kit
