/*
 * Turns the report of a loaded save into a page of text that scrolls. The constructor builds the
 * finished lines once, with notices wrapped and rows clipped to the page's columns, and keeps them
 * in the widget's face beside a scroll offset. From then on update moves the offset or leaves, and
 * draw shows the window of VISIBLE lines that follows it. A pointer scrolls through the same
 * offset by scrollMetrics and scrollTo.
 */
#include "ui/QuarantineReport.h"

#include <algorithm>

#include "base/Tables.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "kirvane/Save.h"
#include "render/font/Font.h"
#include "save/LoadReport.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Marquee.h"
#include "ui/widgets/Theme.h"
#include "ui/widgets/VRPointerHooks.h"

namespace kirvane {

namespace {

using Lines = std::vector<std::string>;

// Empty text gives no lines, so add in linesOf puts neither a row nor a blank separator for it.
Lines wordWrapped(const std::string& text) {
  return text.empty() ? Lines{} : wrapToColumns(text, QuarantineReport::COLUMNS);
}

// A field that is missing or false becomes "?", so a damaged row still gets its line.
std::string named(const Table& row, const Name& field) {
  return row.get(field).truthy() ? row.get(field).shown() : "?";
}

std::string lostMonster(const Table& row) {
  return Strings::get("%s (%s)", named(row, "species"_n), named(row, "from"_n));
}

std::string restoredMonster(const Table& row) {
  return Strings::get("%s to box %d", named(row, "species"_n), row.get("box"_n).integer());
}

// A row without a count stands for one piece and ends in "x1".
std::string countedItem(const Table& row) {
  return Strings::get("%s x%d", named(row, "id"_n), row.get("count"_n).integer(1));
}

std::string countedPart(const Table& row) {
  return Strings::get("%s x%d", named(row, "what"_n), row.get("count"_n).integer(1));
}

std::string moveOf(const Table& row) {
  return Strings::get("%s (%s)", named(row, "move"_n), named(row, "species"_n));
}

// With a destination the row reads "A>B", otherwise the field that was reset follows in brackets.
std::string resetPlace(const Table& row) {
  if (row.get("to"_n).truthy()) return named(row, "id"_n) + ">" + named(row, "to"_n);
  return Strings::get("%s (%s)", named(row, "id"_n), named(row, "field"_n));
}

// Pairs rows with the function that words them, so one section can hold rows of different kinds,
// as "Restored:" does.
struct Listing {
  LoadReport::Rows rows;
  std::string (*describe)(const Table&);
};

// The header goes in last and only above at least one row, so a section with nothing to tell
// vanishes whole. The leading space of a row counts towards the columns it is clipped to.
Lines section(const char* header, std::initializer_list<Listing> listings) {
  Lines lines;
  for (const Listing& listing : listings)
    for (const Table& row : listing.rows)
      lines.push_back(Marquee::clip(" " + listing.describe(row), QuarantineReport::COLUMNS));
  if (!lines.empty()) lines.insert(lines.begin(), header);
  return lines;
}

Table linesOf(const LoadReport& report, const Table& meta) {
  Table lines = Table::make();
  // The blank line goes in front of a block, and only when something stands above it, so the page
  // neither begins nor ends with a separator.
  const auto add = [&](const Lines& block) {
    if (!block.empty() && lines.length() > 0) lines.append("");
    for (const std::string& line : block) lines.append(line);
  };
  if (const auto copy = report.recovered())
    add(wordWrapped(formatText("Save recovered from the .%s backup copy", *copy)));
  add(section("Moved to LOST box:", {{report.lostMons(), lostMonster}}));
  add(section("Items removed:", {{report.lostItems(), countedItem}}));
  add(section("Moves laid aside:", {{report.lostMoves(), moveOf}}));
  add(section("Damaged, left out:", {{report.leftOut(), countedPart}}));
  add(section("Location reset:", {{report.remappedMaps(), resetPlace}}));
  add(section("Restored:", {{report.restoredMons(), restoredMonster},
                            {report.restoredItems(), countedItem},
                            {report.restoredMoves(), moveOf}}));
  add(wordWrapped(report.modsDiff().notice(meta).value_or("")));
  return lines;
}

}  // namespace

const ObjectClass& QuarantineReport::type() {
  static thread_local const ObjectClass shown({{"maxOffset"_n, method(&QuarantineReport::maxOffset)},
                                               {"onVRPointer"_n, [](Object&, const Values&) { return Values{true}; }}},
                                              &scrolledByPointer<QuarantineReport>());
  return shown;
}

QuarantineReport::QuarantineReport(Game& game, const Table& report) : Widget(game, type()) {
  with(face(), {{"report"_n, report.absent() ? Table::make() : report},
                {"lines"_n, linesOf(LoadReport(report), Save(game.save()).stamp())},
                {"offset"_n, 0},
                {"isOpaque"_n, true}});
}

int QuarantineReport::maxOffset() const {
  // A mod's answer replaces the sum below, for the scrolling and for the arrow alike. Otherwise 20
  // lines give 20 - 13 = 7, and 13 or fewer give 0, which leaves nothing to scroll.
  if (const auto answer = byMod<int>("maxOffset"_n)) return *answer;
  return std::max(0, lines().length() - VISIBLE);
}

void QuarantineReport::update(double) {
  if (pressed(Button::up))
    set("offset"_n, std::max(offset() - 1, 0));
  else if (pressed(Button::down))
    set("offset"_n, std::min(offset() + 1, maxOffset()));
  else if (pressedAOrB() || pressed(Button::start))
    leave();
}

void QuarantineReport::draw() {
  constexpr TileBox PAGE{0, 0, TileBox::COLUMNS, TileBox::ROWS};
  drawBlankPage();
  PAGE.draw();
  Font::draw(Strings::get("LOAD REPORT"), PAGE.x(1), PAGE.y(1));
  for (int row = 1; row <= VISIBLE; row++)
    drawWithMarks(lines().get(offset() + row).text(), PAGE.x(1), PAGE.y(row + 2));
  if (offset() < maxOffset()) Font::drawCode(Theme::moreArrow, PAGE.x(18), PAGE.y(16));
  VRScrollbar::draw(scrollMetrics());
  Font::draw(Strings::get("A:CONTINUE"), PAGE.x(1), PAGE.y(16));
  Graphics::setColor(WHITE);
}

ScrollMetrics QuarantineReport::scrollMetrics() const {
  return {offset(), lines().length(), VISIBLE};
}

}  // namespace kirvane
