#pragma once
#include <string>

namespace kirvane {

// The public form in which players report a fault. Nothing about them is added to its address.
class IssueReport {
 public:
  enum class Outcome { opened, copied, unavailable };
  struct Attempt {
    Outcome outcome;
    std::string address;
    std::string message;  // for the player; none when it has opened, or when the build names no form
  };

  static std::string build();  // its address
  static Attempt open();       // in the browser, or else onto the clipboard
};

}  // namespace kirvane
