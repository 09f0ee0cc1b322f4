#pragma once
#include <functional>

#include "base/Object.h"
#include "input/Button.h"

namespace kirvane {

class Game;

// How the manager tells and asks: a notice in the footer, a box over the page, or a screen of its own on top.
class ManagerPrompts {
 public:
  static constexpr int NOTICE_STEPS = 90;
  using Lines = std::vector<std::string>;
  struct Overlay {
    Lines lines;
    std::function<void()> onYes;  // none in a box that only tells
    Lines wrapped;
    bool yes = true;
    int scroll = 0;
  };

  // `answered` runs after a screen on top has given its answer. An answer that outlives the owner is dropped.
  ManagerPrompts(Game& game, Object& owner, std::function<void()> answered)
      : game_(game), owner_(owner), answered_(std::move(answered)) {}

  void notify(std::string text);
  const std::string& notice() const { return notice_; }  // empty without one
  void tick();
  bool refusedInSafeMode();  // and says so

  void tell(Lines lines) { ask(std::move(lines), nullptr); }
  void ask(Lines lines, std::function<void()> onYes);
  void askWarily(Lines lines, std::function<void()> onYes);  // the cursor begins on NO
  const std::optional<Overlay>& overlay() const { return overlay_; }
  void answer(Button button);
  void drawOverlay() const;

  void askName(const std::string& title, int longest, const Value& given, std::function<void(std::string)> done);
  void askQuantity(double start, double most, std::function<void(double)> done);  // not called after B
  void confirmSound() const;

 private:
  Function callback(std::function<void(const Value&)> run);
  int linesInView() const;

  Game& game_;
  Object& owner_;
  std::function<void()> answered_;
  std::string notice_;
  int noticeTimer_ = 0;
  std::optional<Overlay> overlay_;
};

}  // namespace kirvane
