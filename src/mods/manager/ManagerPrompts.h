#pragma once
#include "mods/manager/TypedEntry.h"

namespace kirvane {

class Game;

// How the manager tells and asks: a notice in the footer, a box over the page, or what the player types.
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

  explicit ManagerPrompts(Game& game) : game_(game) {}

  void notify(std::string text);
  const std::string& notice() const { return notice_; }  // empty without one
  void tick();
  bool refusedInSafeMode();  // and says so

  void tell(Lines lines) { ask(std::move(lines), nullptr); }
  void ask(Lines lines, std::function<void()> onYes);
  void askWarily(Lines lines, std::function<void()> onYes);  // the cursor begins on NO
  void askName(const std::string& title, int longest, const std::string& standard, TypedName::Done done);
  void askNumber(int start, int most, TypedNumber::Done done);
  const std::optional<Overlay>& overlay() const { return overlay_; }
  bool asks() const { return overlay_ || entry_; }
  void answer(Button button);
  void draw() const;

  void confirmSound() const;

 private:
  void answerBox(Button button);
  void drawBox() const;
  int linesInView() const;

  Game& game_;
  std::string notice_;
  int noticeTimer_ = 0;
  std::optional<Overlay> overlay_;
  std::unique_ptr<TypedEntry> entry_;
};

}  // namespace kirvane
