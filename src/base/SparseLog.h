#pragma once
#include "base/text/Format.h"

namespace kirvane {

// Lines of the log that may come back in every frame: told of the first time, the tenth, the hundredth and so on, with
// the count. One is known again by the place in a mod's code that it names, or else by its words. Main thread only.
struct SparseLog {
  template <class... T>
  static void error(std::string_view text, const T&... given) {
    tell(true, formatText(text, given...));
  }
  template <class... T>
  static void warn(std::string_view text, const T&... given) {
    tell(false, formatText(text, given...));
  }
  static void forget();  // a new session is told of everything anew

 private:
  static void tell(bool isError, const std::string& line);
};

}  // namespace kirvane
