/*
 * Shows a short notice, puts a box over the page, or pushes a separate screen that reports back
 * through a callback. The owner has to drive the first two: tick wears the notice down, and answer
 * takes the buttons while a box is open. There is room for one box, so a new ask replaces the one
 * before. Answers from pushed screens run the caller's function first and then answered_, which
 * lets the owner bring its page up to date.
 */
#include "mods/manager/ManagerPrompts.h"

#include <algorithm>

#include "audio/Sound.h"
#include "base/BoundTo.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "render/font/Font.h"
#include "ui/Screens.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/QuantityBox.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

constexpr int OVERLAY_COLUMNS = 14, OVERLAY_TALLEST = TileBox::ROWS - 1;

// Two borders and the "A:OK" row make three. A question needs YES and NO instead and has a spare
// row below them, which makes five.
int rowsAroundLines(const ManagerPrompts::Overlay& overlay) {
  return overlay.onYes ? 5 : 3;
}

}  // namespace

void ManagerPrompts::notify(std::string text) {
  notice_ = std::move(text);
  noticeTimer_ = NOTICE_STEPS;
}

void ManagerPrompts::tick() {
  // The first test keeps the timer from going below zero. A notice is cleared on the 90th tick
  // after it was set, and a newer one starts the count again.
  if (noticeTimer_ > 0 && --noticeTimer_ == 0) notice_.clear();
}

bool ManagerPrompts::refusedInSafeMode() {
  if (Runtime::safeMode) notify("SAFE MODE ACTIVE");
  return Runtime::safeMode;
}

void ManagerPrompts::confirmSound() const {
  Sound::play(game_.data(), "Press_AB");
}

void ManagerPrompts::ask(Lines lines, std::function<void()> onYes) {
  Lines wrapped;
  // Each line is wrapped by itself, so it always starts on a new row of the box.
  for (const std::string& line : lines) std::ranges::move(wrapToColumns(line, OVERLAY_COLUMNS), back_inserter(wrapped));
  overlay_ = {std::move(lines), std::move(onYes), std::move(wrapped)};
}

void ManagerPrompts::askWarily(Lines lines, std::function<void()> onYes) {
  ask(std::move(lines), std::move(onYes));
  // Must follow ask, which creates the box with the cursor on YES.
  overlay_->yes = false;
}

int ManagerPrompts::linesInView() const {
  return std::min<int>(overlay_->wrapped.size(), OVERLAY_TALLEST - rowsAroundLines(*overlay_));
}

// Needs an open box. B closes a question just as NO does, and runs nothing.
void ManagerPrompts::answer(Button button) {
  Overlay& box = *overlay_;
  const bool upOrDown = button == Button::up || button == Button::down;
  if (button == Button::a || button == Button::b) {
    const bool confirms = box.onYes && button == Button::a;
    // Copied out because the reset below destroys the box together with its function. The box is
    // closed before the function runs, so that a new box opened by it is not wiped.
    const std::function<void()> chosen = confirms && box.yes ? box.onYes : nullptr;
    if (confirms) confirmSound();
    overlay_.reset();
    if (chosen) chosen();
  } else if (upOrDown && box.onYes) {
    // Up and down choose between YES and NO here, which leaves left and right to scroll a long
    // question. In a box that only tells, all four scroll.
    box.yes = !box.yes;
  } else if (upOrDown || button == Button::left || button == Button::right) {
    const int step = button == Button::up || button == Button::left ? -1 : 1;
    // Stops with the last line in view: 12 lines with 9 in view scroll by 3 at most.
    box.scroll = std::clamp<int>(box.scroll + step, 0, box.wrapped.size() - linesInView());
  }
}

void ManagerPrompts::drawOverlay() const {
  if (!overlay_) return;
  const int count = linesInView(), height = std::max(6, count + rowsAroundLines(*overlay_));
  // Centred, but never above row 1. The tallest box has ROWS - 1 rows, so from there it just
  // reaches the bottom.
  const TileBox box{2, std::max(1, (TileBox::ROWS - height) / 2), OVERLAY_COLUMNS + 2, height};
  box.draw();
  for (int row = 0; row < count; row++)
    drawWithMarks(overlay_->wrapped[overlay_->scroll + row], box.x(1), box.y(row + 1));
  if (overlay_->scroll + count < std::ssize(overlay_->wrapped))
    Font::drawCode(Theme::moreArrow, box.x(OVERLAY_COLUMNS), box.y(count + 1));
  Font::draw(Strings::get(overlay_->onYes ? "YES" : "A:OK"), box.x(3), box.y(count + 1));
  if (!overlay_->onYes) return;
  Font::draw(Strings::get("NO"), box.x(3), box.y(count + 2));
  Font::drawCode(Theme::cursor, box.x(2), box.y(count + (overlay_->yes ? 1 : 2)));
}

Function ManagerPrompts::callback(std::function<void(const Value&)> run) {
  return boundTo(owner_.face(), [this, run = std::move(run)](const Values& given) {
    // Has to come before any use of `this`, a bare pointer that does not keep the prompts alive.
    // When the owner or its game is gone, the answer is dropped.
    if (!Object::of(given[0]) || !objectOf<Game>(Table(given[0]).get("game"_n))) return Values{};
    run(given[1]);
    answered_();
    return Values{};
  });
}

void ManagerPrompts::askName(const std::string& title, int longest, const Value& given,
                             std::function<void(std::string)> done) {
  const Table options =
      Table::make({{"title"_n, title},
                   {"maxLen"_n, longest},
                   {"default"_n, given},
                   {"onDone"_n, callback([done = std::move(done)](const Value& name) { done(name.text()); })}});
  Screens::push(game_, "NamingScreen", {options});
}

void ManagerPrompts::askQuantity(double start, double most, std::function<void(double)> done) {
  const Function onDone = callback([done = std::move(done)](const Value& count) {
    // An answer without a count skips `done`, yet answered_ still runs afterwards.
    if (count.truthy()) done(count.number());
  });
  game_.stack().push(
      Held<QuantityBox>::make(game_, Table::make({{"max"_n, most}, {"start"_n, start}, {"onDone"_n, onDone}})).face());
}

}  // namespace kirvane
