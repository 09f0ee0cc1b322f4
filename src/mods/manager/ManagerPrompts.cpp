#include "mods/manager/ManagerPrompts.h"

#include <algorithm>

#include "audio/Sound.h"
#include "base/BoundTo.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "input/Input.h"
#include "render/font/Font.h"
#include "ui/NamingScreen.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/ListPage.h"
#include "ui/widgets/QuantityBox.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

using Lines = ManagerPrompts::Lines;
constexpr int MOST_LINES = 8;  // of a box as high as the page

Lines answersOf(const ManagerPrompts::Overlay& overlay) {
  if (!overlay.onYes) return {Strings::get("A:OK")};
  return {" " + Strings::get("YES"), " " + Strings::get("NO")};
}

}  // namespace

void ManagerPrompts::notify(std::string text) {
  notice_ = std::move(text);
  noticeTimer_ = NOTICE_STEPS;
}

void ManagerPrompts::tick() {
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
  for (const std::string& line : lines)
    std::ranges::move(wrapToColumns(line, ListPage::COLUMNS), back_inserter(wrapped));
  overlay_ = {std::move(lines), std::move(onYes), std::move(wrapped)};
}

void ManagerPrompts::askWarily(Lines lines, std::function<void()> onYes) {
  ask(std::move(lines), std::move(onYes));
  overlay_->yes = false;
}

int ManagerPrompts::linesInView() const {
  return std::min(overlay_->wrapped.size(), MOST_LINES - answersOf(*overlay_).size());
}

void ManagerPrompts::answer(Button button) {
  Overlay& box = *overlay_;
  const bool upOrDown = button == Button::up || button == Button::down;
  if (button == Button::a || button == Button::b) {
    const bool confirms = box.onYes && button == Button::a;
    const std::function<void()> chosen = confirms && box.yes ? box.onYes : nullptr;
    if (confirms) confirmSound();
    overlay_.reset();
    if (chosen) chosen();
  } else if (upOrDown && box.onYes) {
    box.yes = !box.yes;
  } else if (upOrDown || button == Button::left || button == Button::right) {
    const int step = button == Button::up || button == Button::left ? -1 : 1;
    box.scroll = std::clamp<int>(box.scroll + step, 0, box.wrapped.size() - linesInView());
  }
}

void ManagerPrompts::drawOverlay() const {
  if (!overlay_) return;
  const int count = linesInView();
  const auto first = overlay_->wrapped.begin() + overlay_->scroll;
  Lines shown(first, first + count);
  std::ranges::move(answersOf(*overlay_), back_inserter(shown));
  ListPage::drawFooter(shown);
  const TileBox box = ListPage::footerBox(shown);
  if (overlay_->scroll + count < std::ssize(overlay_->wrapped))
    Font::drawCode(Theme::moreArrow, box.x(box.tw - 2), box.y(2 * count));
  if (overlay_->onYes) Font::drawCode(Theme::cursor, box.x(1), box.y(2 * count + (overlay_->yes ? 1 : 3)));
}

Function ManagerPrompts::callback(std::function<void(const Value&)> run) {
  return boundTo(owner_.face(), [this, run = std::move(run)](const Values& given) {
    Game* game = Object::of(given[0]) ? objectOf<Game>(Table(given[0]).get("game"_n)) : nullptr;
    if (!game || !(game->input().takeOwnPress(Button::a) || game->input().takeOwnPress(Button::start))) return Values{};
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
  game_.stack().push(NamingScreen::make(game_, options).face());
}

void ManagerPrompts::askQuantity(double start, double most, std::function<void(double)> done) {
  const Function onDone = callback([done = std::move(done)](const Value& count) {
    if (count.truthy()) done(count.number());
  });
  game_.stack().push(
      QuantityBox::make(game_, Table::make({{"max"_n, most}, {"start"_n, start}, {"onDone"_n, onDone}})).face());
}

}  // namespace kirvane
