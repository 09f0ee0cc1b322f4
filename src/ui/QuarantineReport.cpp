#include "ui/QuarantineReport.h"

#include <algorithm>

#include "base/Tables.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "kirvane/Save.h"
#include "render/font/Font.h"
#include "save/LoadReport.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/ListPage.h"
#include "ui/widgets/Theme.h"
#include "ui/widgets/VRPointerHooks.h"

namespace kirvane {

namespace {

using Lines = std::vector<std::string>;

constexpr int ROW_COLUMNS = QuarantineReport::COLUMNS - 1;

Lines wordWrapped(const std::string& text) {
  return text.empty() ? Lines{} : wrapToColumns(text, QuarantineReport::COLUMNS);
}

std::string told(const Table& row, const Name& field) {
  return row.get(field).truthy() ? row.get(field).shown() : "?";
}

// What the game knows no longer has only an id.
std::string readable(std::string name) {
  std::ranges::replace(name, '_', ' ');
  return name;
}

// Only what the town map shows has a name.
std::string place(const Data& data, const std::string& map) {
  return readable(data.field().table("townMap"_n).table("locations"_n).table(Value(map)).get("name"_n).text(map));
}

std::string lostMonster(const Data& data, const Table& row) {
  return Strings::get("%s (%s)", readable(data.speciesName(told(row, "species"_n))), told(row, "from"_n));
}

std::string restoredMonster(const Data& data, const Table& row) {
  return Strings::get("%s to box %d", readable(data.speciesName(told(row, "species"_n))), row.get("box"_n).integer());
}

std::string countedItem(const Data& data, const Table& row) {
  return Strings::get("%s x%d", readable(data.itemName(told(row, "id"_n))), row.get("count"_n).integer(1));
}

std::string moveOf(const Data& data, const Table& row) {
  const std::string id = told(row, "move"_n);
  return Strings::get("%s (%s)", readable(data.moves().table(Value(id)).get("name"_n).text(id)),
                      readable(data.speciesName(told(row, "species"_n))));
}

std::string countedPart(const Data&, const Table& row) {
  return Strings::get("%s x%d", told(row, "what"_n), row.get("count"_n).integer(1));
}

std::string resetPlace(const Data& data, const Table& row) {
  const std::string lost = place(data, told(row, "id"_n));
  if (!row.get("to"_n).truthy()) return Strings::get("%s (%s)", lost, told(row, "field"_n));
  const std::string now = place(data, told(row, "to"_n)), joined = lost + ">" + now;
  return cutToColumns(joined, ROW_COLUMNS) == joined ? joined : lost + "> " + now;
}

struct Listing {
  LoadReport::Rows rows;
  std::string (*describe)(const Data& data, const Table&);
};

Lines section(const Data& data, const char* header, std::initializer_list<Listing> listings) {
  Lines lines;
  for (const Listing& listing : listings)
    for (const Table& row : listing.rows)
      for (const std::string& line : wrapToColumns(listing.describe(data, row), ROW_COLUMNS))
        lines.push_back(" " + line);
  if (!lines.empty()) lines.insert(lines.begin(), header);
  return lines;
}

Table linesOf(const Data& data, const LoadReport& report, const Table& meta) {
  Table lines = Table::make();
  const auto add = [&](const Lines& block) {
    if (!block.empty() && lines.length() > 0) lines.append("");
    for (const std::string& line : block) lines.append(line);
  };
  if (const auto copy = report.recovered())
    add(wordWrapped(formatText("Save recovered from the .%s backup copy", *copy)));
  add(section(data, "Moved to LOST box:", {{report.lostMons(), lostMonster}}));
  add(section(data, "Items removed:", {{report.lostItems(), countedItem}}));
  add(section(data, "Moves laid aside:", {{report.lostMoves(), moveOf}}));
  add(section(data, "Damaged, left out:", {{report.leftOut(), countedPart}}));
  add(section(data, "Location reset:", {{report.remappedMaps(), resetPlace}}));
  add(section(data, "Restored:",
              {{report.restoredMons(), restoredMonster},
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
                {"lines"_n, linesOf(Data(game.data()), LoadReport(report), Save(game.save()).stamp())},
                {"offset"_n, 0},
                {"isOpaque"_n, true}});
}

int QuarantineReport::maxOffset() const {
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
  constexpr TileBox PAGE = ListPage::FRAME;
  ListPage::drawFrame(Strings::get("LOAD REPORT"));
  for (int row = 0; row < VISIBLE; row++)
    drawWithMarks(lines().get(offset() + row + 1).text(), PAGE.x(1), ListPage::rowY(row));
  if (offset() < maxOffset()) Font::drawCode(Theme::moreArrow, PAGE.x(18), PAGE.y(16));
  VRScrollbar::draw(scrollMetrics());
  Font::draw(Strings::get("A:CONTINUE"), PAGE.x(1), PAGE.y(16));
  Graphics::setColor(WHITE);
}

ScrollMetrics QuarantineReport::scrollMetrics() const {
  return {offset(), lines().length(), VISIBLE};
}

}  // namespace kirvane
