// How the manager's pages look.
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "host/graphics/Graphics.h"
#include "mods/manager/ManagerState.h"
#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Marquee.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

constexpr TileBox SHEET{0, 0, TileBox::COLUMNS, TileBox::ROWS};
constexpr int MARGIN = 2, RIGHT_BORDER = TileBox::COLUMNS - 1, HEADING_ROW = 2, FIRST_ROW = 3, FOOTER_ROW = 15;
// The columns from the margin up to, but not including, the right border.
constexpr int LINE_COLUMNS = RIGHT_BORDER - MARGIN;

// Cuts the text before the right border, so callers may pass any length. Text that starts at
// column 4 has two columns fewer than text at the margin.
void writeAt(int column, int row, std::string_view text) {
  drawWithMarks(cutToColumns(text, RIGHT_BORDER - column), SHEET.x(column), SHEET.y(row));
}

void markAt(int column, int row, int code) {
  Font::drawCode(code, SHEET.x(column), SHEET.y(row));
}

// Gives at most one reason, tested in the same order as in glyph(), but a staged switch is added
// to it here instead of hiding it. A mod that failed at the boot and was then turned off reads
// "DISABLED ! (STAGED)".
std::string statusLine(const ListedMod& mod) {
  std::string line = mod.enabled ? "ENABLED" : "DISABLED";
  if (mod.otherGame())
    line += " (NOT THIS GAME)";
  else if (mod.state == ModState::blockedDependency)
    line += " ?";
  else if (!mod.failure.empty())
    line += " !";
  return mod.staged() ? line + " (STAGED)" : line;
}

}  // namespace

void ManagerState::draw() {
  if (place_.page == Page::options)
    optionsPage_.draw(game());
  else
    drawPage();
  // Drawn after either kind of page, so that a box lies on top of it.
  prompts_.drawOverlay();
  Graphics::setColor(WHITE);
}

void ManagerState::drawPage() const {
  SHEET.draw();
  writeAt(
      MARGIN, 1,
      Runtime::safeMode ? Marquee::scroll("SAFE MODE - ALL MODS OFF", LINE_COLUMNS, ID) : Strings::get("MOD MANAGER"));
  // Draws a whole scrolling page with its own footer. Its callers return at once, so the shared
  // footer at the end is left to the apply and detail pages.
  const auto window = [this](const char* heading, std::vector<std::string> footer) {
    writeAt(MARGIN, HEADING_ROW, heading);
    drawWindow();
    drawFooter(std::move(footer));
  };
  if (place_.page == Page::permissions) return window("PERMISSIONS", {"DECLARED BY AUTHOR,", "NOT ENFORCED"});
  if (place_.page == Page::errors) return window("ERRORS", {"UP/DOWN:SCROLL B:BACK"});
  if (place_.page == Page::list) {
    if (tab_ == Tab::mods) return window("[MODS] PROF ERRS", {"A:OPEN SEL:TOGGLE", "START:APPLY B:EXIT"});
    if (tab_ == Tab::profiles) return window("MODS [PROF] ERRS", {"A:APPLY SEL:RENAME", "START:DELETE"});
    return window("MODS PROF [ERRS]", {"UP/DOWN:SCROLL"});
  }
  if (place_.page == Page::apply)
    drawPending();
  else if (const ListedMod* mod = mods_.find(currentMod_))
    drawDetail(*mod);
  drawFooter({"A:CHOOSE B:BACK"});
}

void ManagerState::drawWindow() const {
  // Rows count from 1 here, as the cursor does, and scroll is the number hidden above. With 20
  // rows and a scroll of 5, rows 6 to 16 fill screen rows 3 to 13, and the arrow goes on row 14.
  const int last = std::min<int>(rows_.size(), place_.scroll + WINDOW_ROWS);
  for (int index = place_.scroll + 1, row = FIRST_ROW; index <= last; index++, row++) {
    const ManagerRow& shown = rows_[index - 1];
    // A heading starts in the column of the glyphs, and has neither a glyph nor a cursor.
    writeAt(MARGIN, row, shown.header ? shown.label : shown.glyph);
    if (shown.header) continue;
    writeAt(4, row, shown.label);
    if (index == place_.cursor) markAt(1, row, Theme::cursor);
  }
  if (last < std::ssize(rows_)) markAt(18, FIRST_ROW + WINDOW_ROWS, Theme::moreArrow);
}

// The room depends on the page: four rows from row 11 on the detail page, or the three choices
// from row 12 on the apply page. Both end on row 14, just above the footer.
void ManagerState::drawChoices(int firstRow) const {
  const int last = std::min<int>(rows_.size(), place_.scroll + rowsInView());
  for (int index = place_.scroll + 1, row = firstRow; index <= last; index++, row++) {
    writeAt(4, row, rows_[index - 1].label);
    if (index == place_.cursor) markAt(3, row, Theme::cursor);
  }
  if (last < std::ssize(rows_)) markAt(1, FOOTER_ROW - 1, Theme::moreArrow);  // a label may reach the right border
}

void ManagerState::drawDetail(const ListedMod& mod) const {
  // Only the first 14 columns' worth of the name is shown, which leaves room for the version
  // behind it.
  writeAt(MARGIN, HEADING_ROW, wrapToColumns(mod.name(), 14)[0] + " " + mod.manifest.version);
  writeAt(MARGIN, 3, statusLine(mod));
  writeAt(MARGIN, 4, mod.manifest.category + " / " + mod.manifest.profile);
  const int last = std::min<int>(description_.size(), descriptionScroll_ + DESCRIPTION_LINES);
  // Five description lines fill rows 6 to 10, and the arrow stands to the right of the last one.
  for (int line = descriptionScroll_, row = 6; line < last; line++) writeAt(MARGIN, row++, description_[line]);
  if (last < std::ssize(description_)) markAt(MARGIN + TEXT_COLUMNS, 10, Theme::moreArrow);
  drawChoices(11);
}

void ManagerState::drawPending() const {
  constexpr size_t MOST_LISTED = 7;
  writeAt(MARGIN, HEADING_ROW, "PENDING CHANGES");
  const auto staged = mods_.staged();
  // Seven names fill rows 3 to 9 and stay clear of the choices at row 12. An eighth staged mod is
  // not listed, but is staged all the same.
  for (size_t at = 0; at < std::min(staged.size(), MOST_LISTED); at++)
    writeAt(MARGIN, FIRST_ROW + at, (staged[at]->enabled ? "ON " : "OFF ") + staged[at]->name());
  if (staged.empty()) writeAt(MARGIN, FIRST_ROW, Runtime::safeMode ? "SAFE MODE" : Strings::get("NO CHANGES"));
  drawChoices(12);
}

// Several of these texts are longer than a line: one alone takes both rows, and a pair takes the margin as well.
void ManagerState::drawFooter(std::vector<std::string> lines) const {
  // A notice takes the place of the page's own help until it runs out.
  if (!prompts_.notice().empty()) lines = {prompts_.notice()};
  if (lines.size() == 1) lines = wrapToColumns(lines[0], LINE_COLUMNS);
  // A line that changes when cut is too long. One such line moves both to the left, which keeps
  // them aligned.
  const bool wide =
      std::ranges::any_of(lines, [](const std::string& line) { return cutToColumns(line, LINE_COLUMNS) != line; });
  for (size_t at = 0; at < std::min<size_t>(lines.size(), 2); at++)
    writeAt(wide ? MARGIN - 1 : MARGIN, FOOTER_ROW + at, lines[at]);
}

}  // namespace kirvane
