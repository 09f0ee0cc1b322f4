#include "mods/manager/ManagerPrompts.h"

#include <algorithm>

#include "audio/Sound.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/ListPage.h"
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

// What an entry leads to may ask anew.
void ManagerPrompts::answer(Button button) {
  if (auto entry = std::exchange(entry_, nullptr); !entry)
    answerBox(button);
  else if (!entry->take(button))
    entry_ = std::move(entry);
}

void ManagerPrompts::answerBox(Button button) {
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

void ManagerPrompts::draw() const {
  if (entry_) entry_->draw();
  if (overlay_) drawBox();
}

void ManagerPrompts::drawBox() const {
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

void ManagerPrompts::askName(const std::string& title, int longest, const std::string& standard, TypedName::Done done) {
  entry_ = std::make_unique<TypedName>(game_, title, longest, standard, std::move(done));
}

void ManagerPrompts::askNumber(int start, int most, TypedNumber::Done done) {
  entry_ = std::make_unique<TypedNumber>(game_, start, std::max(1, most), std::move(done));
}

}  // namespace kirvane
