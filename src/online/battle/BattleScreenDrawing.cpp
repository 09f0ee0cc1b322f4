// What a server's battle draws besides the engine's own picture: its menu and notices, and the layout in words that
// stands in where the dataset lacks what the server names.
#include <algorithm>

#include "base/text/Ascii.h"
#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "online/battle/AuthoritativeBattleState.h"
#include "online/wire/PlainText.h"
#include "render/font/Font.h"
#include "ui/widgets/Theme.h"

namespace kirvane::online {

namespace {

using Mode = CommandMenu::Mode;

constexpr int GLYPH = 8, FIRST_ROW = 100, ROW_PITCH = 10, LABEL_INDENT = 12, MENU_X = 8, WIDE_MENU_X = 168;
constexpr int ONLY_LINE = 112;
constexpr size_t NOTICE_BYTES = 18;

struct Notice {
  std::string text, button;  // the text may have two lines
  int y = ONLY_LINE;         // of a text that has one
};

Notice noticeOf(const BattleBoundary& shown, Mode mode, bool pending) {
  if (mode == Mode::spectating) return {shown.hostName + " VS " + shown.guestName, Strings::get("B: LEAVE")};
  if (pending) return {Strings::get("WAITING FOR SERVER"), ""};
  if (mode == Mode::rejected) return {Strings::get("COMMAND REJECTED"), Strings::get("A: BACK"), 104};
  if (mode != Mode::complete) return {};
  const std::string last = shown.messages.empty() ? "" : shown.messages.back();
  return {last.empty() ? Strings::get("BATTLE %s", upperCase(shown.result.value_or("DONE"))) : last,
          Strings::get("A: CONTINUE"), 104};
}

std::string labelOf(const CommandMenu::Row& row) {
  return boxText(row.label, CommandMenu::LABEL_BYTES);
}

// In the wide layout a text has one long line, since its lower window has no room for two above the button.
void drawNotice(const Notice& notice, bool isWide) {
  constexpr int FIRST_LINE = 104, SECOND_LINE = 114, BUTTON_LINE = 128;
  constexpr size_t WIDE_BYTES = 2 * NOTICE_BYTES;
  const size_t end = std::min(notice.text.find_first_of("\n\v\f"), notice.text.size());
  if (isWide || end == notice.text.size()) {
    Font::draw(boxText(notice.text, isWide ? WIDE_BYTES : NOTICE_BYTES), GLYPH, isWide ? ONLY_LINE : notice.y);
  } else {
    const size_t next = std::min(notice.text.find_first_of("\n\v\f", end + 1), notice.text.size());
    Font::draw(boxText(notice.text.substr(0, end), NOTICE_BYTES), GLYPH, FIRST_LINE);
    Font::draw(boxText(notice.text.substr(end + 1, next - end - 1), NOTICE_BYTES), GLYPH, SECOND_LINE);
  }
  Font::draw(notice.button, GLYPH, BUTTON_LINE);
}

}  // namespace

void AuthoritativeBattleState::draw() {
  if (!view_.isBeyondUs()) return BattleState::draw();
  constexpr TileBox FIGHTERS{0, 0, 20, 10}, ANSWERS{0, 10, 20, 8};
  const Graphics::Scope scope;
  FIGHTERS.draw();
  ANSWERS.draw();
  drawWireMon(message_->enemy, 8);
  drawWireMon(message_->player, 44);
  drawMenu(MENU_X);
}

void AuthoritativeBattleState::drawWireMon(const std::optional<BattleMon>& mon, double y) const {
  if (!mon) return;
  Font::draw(boxText(mon->name ? *mon->name : mon->speciesKey.value_or("?"), 12), 8, y);
  Font::draw(formatText("L%d", mon->level), 104, y);
  Font::draw(formatText("HP %d/%d", mon->hp, mon->maxHp), 8, y + 12);
}

void AuthoritativeBattleState::drawOnlineMenu(const TileBox& list) const {
  const Graphics::Scope scope;
  if (!menu_.rows().empty() && !pending_) list.draw();
  if (list.x(0) == 0) return drawMenu(MENU_X);
  // Whole numbers of HP stay on the screen: a list with long rows stands further to the left.
  const int end = list.x(list.tw) - GLYPH / 2;
  int left = WIDE_MENU_X;
  for (const CommandMenu::Row& row : menu_.rows())
    left = std::min(left, end - LABEL_INDENT - GLYPH * static_cast<int>(labelOf(row).size()));
  drawMenu(left);
}

void AuthoritativeBattleState::drawMenu(int left) const {
  if (!message_) return;
  const Notice notice = noticeOf(*message_, menu_.mode(), pending_);
  if (!notice.text.empty()) return drawNotice(notice, left > MENU_X);
  const auto [first, end] = menu_.visibleRows();
  for (int row = first; row < end; row++) {
    const int y = FIRST_ROW + ROW_PITCH * (row - first);
    Font::draw(labelOf(menu_.rows()[row]), left + LABEL_INDENT, y);
    if (row == menu_.index()) Font::drawCode(Theme::cursor, left, y);
  }
  if (menu_.mode() != Mode::evolution) return;
  Font::draw(Strings::get("A: ACCEPT"), left + LABEL_INDENT, FIRST_ROW + 2 * ROW_PITCH);
  Font::draw(Strings::get("B: CANCEL"), left + LABEL_INDENT, FIRST_ROW + 3 * ROW_PITCH);
}

bool AuthoritativeBattleState::vrPointerEnabled() const {
  return course().phase() == BattlePhase::ONLINE_MENU && !pending_ && !menu_.rows().empty();
}

bool AuthoritativeBattleState::onVRPointer(double, double y) {
  if (!vrPointerEnabled()) return false;
  const auto [first, end] = menu_.visibleRows();
  for (int row = end; row-- > first;) {  // where two bands meet, the upper one has it
    const int line = FIRST_ROW + ROW_PITCH * (row - first);
    if (y >= line - 2 && y < line + 9) menu_.index(row);
  }
  return true;
}

}  // namespace kirvane::online
