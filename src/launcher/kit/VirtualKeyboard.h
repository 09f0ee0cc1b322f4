#pragma once
#include <functional>
#include <string>

namespace kirvane::kit {

class Kit;

// Typing for those who have only a pad. While it is active its owner shields all else, offers it every key, text and
// button first, and draws it last.
class VirtualKeyboard {
 public:
  struct Request {
    std::string text, title;
    std::function<void(const std::string& text, bool confirmed)> onDone;
  };
  explicit VirtualKeyboard(Kit& kit) : kit_(kit) {}

  void open(Request request);
  bool active() const { return active_; }
  void draw();
  // True when it took the input.
  bool textinput(std::string_view text);
  bool keypressed(std::string_view key);
  bool gamepadpressed(std::string_view action);

 private:
  void finish(bool confirmed);

  Kit& kit_;
  Request request_;
  bool active_ = false, shifted_ = false;
};

}  // namespace kirvane::kit
