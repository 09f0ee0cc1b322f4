/*
 * Runs and draws the page on which a text is spelled key by key. The glyphs, the case and the
 * cursor live in the page's face table, so an update or a draw asks afresh for the keys and fits
 * the stored cursor to them. An update obeys at most one button: it moves the cursor, adds a glyph
 * or runs a command, and END hands the joined text to `confirm`. A derived page must call `begin`
 * first, as it sets up the length and the glyphs.
 */
#include "ui/gen2/naming/Keyboard.h"

#include "base/Tables.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Mail.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/TileSheet.h"
#include "ui/gen2/talk/Backdrop.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane::gen2 {

namespace {

constexpr Name GRID_HOOK = "ui.naming.grid"_n;
constexpr int KEYS_PER_COMMAND = 3, COMMAND_COUNT = 3;
constexpr TileBox HEADER_AREA{1, 1, 18, 4}, KEY_AREA{1, 6, 18, 9}, COMMAND_AREA{1, 16, 18, 1};
constexpr double COMMAND_COLUMNS[] = {2.375, 9.875, 15.375};

// Rows are split by characters and not by bytes, since a sign such as ♂ takes several bytes.
Table ownKeys(bool lower) {
  static constexpr const char* ROWS[2][5] = {{"ABCDEFGHI", "JKLMNOPQR", "STUVWXYZ ", "123456789", "0-?!.,/♂♀"},
                                             {"abcdefghi", "jklmnopqr", "stuvwxyz ", "é'“”…():;", "&%+=×*¥·_"}};
  Table page = Table::make();
  for (const char* row : ROWS[lower]) {
    Table cells = Table::make();
    for (const std::string& key : Mail::characters(row)) cells.append(key);
    page.append(cells);
  }
  page.append(Table::list({lower ? "UPPER" : "lower"}));
  return page;
}

// In tiles. A mod's page of another shape is spread over the same area.
Point placeOfKey(const LetterPage& page, LetterPage::Spot spot) {
  if (spot.row == page.caseRow()) return {COMMAND_COLUMNS[spot.column - 1], double{COMMAND_AREA.ty}};
  const int line = spot.row - 1 - (spot.row > page.caseRow());
  // Nine keys stand 120 / 8 = 15 pixels apart and sixteen 120 / 15 = 8, so a longer row still ends
  // inside the area. The `max` keeps a row of one key from dividing by zero.
  const int across = std::min(15, 120 / std::max(1, page.columns(spot.row) - 1));
  const int down = std::min(14, 56 / std::max(1, page.rows() - 2));
  return {(KEY_AREA.x(1) + 3 + across * (spot.column - 1)) / 8.0, (KEY_AREA.y(0) + 4 + down * line) / 8.0};
}

}  // namespace

void Keyboard::begin(int maxLen, std::string_view text) {
  with(face(), {{"maxLen"_n, maxLen}, {"glyphs"_n, Table::make()}, {"lower"_n, false}});
  for (const std::string& glyph : Mail::characters(Mail::trim(text, maxLen))) glyphs().append(glyph);
  moveTo({});
}

// The built-in pages are made once. A hook gets a fresh table of the keys, and when its answer
// makes no page, the built-in one stands in.
LetterPage Keyboard::keys() const {
  static const LetterPage OWN[] = {*LetterPage::of(ownKeys(false)), *LetterPage::of(ownKeys(true))};
  const bool lower = is("lower"_n);
  if (!Runtime::wantsHook(GRID_HOOK)) return OWN[lower];
  const Table context =
      Table::make({{"lower"_n, lower}, {"title"_n, get("title"_n)}, {"maxLen"_n, maxLen()}, {"game"_n, get("game"_n)}});
  return LetterPage::of(Runtime::call(GRID_HOOK, Runtime::unchanged, {ownKeys(lower), context})[0])
      .value_or(OWN[lower]);
}

// In the row of the case, the column is a Command.
LetterPage::Spot Keyboard::cursor(const LetterPage& page) const {
  const LetterPage::Spot stored{rowNumber(get("row"_n), 1), rowNumber(get("col"_n), 1)};
  const LetterPage::Spot spot = page.nearest(stored);
  // The built-in case row has one cell but three commands, so there the stored column is held to 1
  // to 3 and not to the cells.
  return spot.row == page.caseRow() ? LetterPage::Spot{spot.row, std::clamp(stored.column, 1, COMMAND_COUNT)} : spot;
}

void Keyboard::moveTo(LetterPage::Spot spot) {
  with(face(), {{"row"_n, spot.row}, {"col"_n, spot.column}});
}

void Keyboard::moveDown(const LetterPage& page, int way) {
  auto [row, column] = cursor(page);
  // A command leads to the first of its three columns of keys: 3 becomes (3 - 1) * 3 + 1 = 7. The
  // other way, columns 7 to 9 become 3. If the new row is shorter, `cursor` fits the column later.
  if (row == page.caseRow()) column = (column - 1) * KEYS_PER_COMMAND + 1;
  row = wrapped(row + way, page.rows());
  moveTo({row, row == page.caseRow() ? (column - 1) / KEYS_PER_COMMAND + 1 : column});
}

void Keyboard::update(double) {
  clock_++;
  const LetterPage page = keys();
  const auto [row, column] = cursor(page);
  // Opposite buttons pressed together cancel to 0, and the next test gets its turn. START only
  // goes to END; it takes A to confirm.
  if (const int way = pressed(Button::down) - pressed(Button::up))
    moveDown(page, way);
  else if (const int side = pressed(Button::right) - pressed(Button::left))
    moveTo({row, wrapped(column + side, row == page.caseRow() ? COMMAND_COUNT : page.columns(row))});
  else if (pressed(Button::a))
    pressKey(page);
  else if (pressed(Button::b))
    run(DELETE);
  else if (pressed(Button::select))
    run(CASE);
  else if (pressed(Button::start))
    moveTo({page.caseRow(), END});
}

void Keyboard::pressKey(const LetterPage& page) {
  const LetterPage::Spot spot = cursor(page);
  if (spot.row == page.caseRow()) return run(spot.column);
  const auto key = page.text(spot);
  if (key == "ED") return run(END);  // on a page that was made for the first generation
  // A full text takes no more keys. The glyph that fills it sends the cursor to END, so that a
  // further A confirms.
  if (!key || glyphs().length() >= maxLen()) return;
  beep();
  glyphs().append(*key);
  if (glyphs().length() == maxLen()) moveTo({page.caseRow(), END});
}

void Keyboard::run(int command) {
  if (command == CASE) set("lower"_n, !is("lower"_n));
  if (command == DELETE && glyphs().length() > 0) glyphs().remove(glyphs().length());
  if (command != END) return;
  std::string text;
  for (const Value& glyph : ListOf<Value>(glyphs())) text += labelText(glyph);
  beep();
  // For an empty or all-blank text the search gives `npos`, and `npos + 1` is 0, so everything is
  // erased and `confirm` gets an empty string.
  confirm(text.erase(text.find_last_not_of(' ') + 1));
}

void Keyboard::drawEntry(int first, int count, double tx, double ty) const {
  constexpr int BLINK = 24;
  const Table art = game().data().table("gen2MenuGfx"_n);
  const int typed = glyphs().length();
  // Filled places show their glyph. The next free one blinks, 24 updates on and 24 off, and those
  // after it show a steady line.
  for (int place = first; place < first + count; place++, tx++) {
    if (place <= typed) {
      Chrome::print(labelText(glyphs().get(place)), tx, ty);
    } else if (place > typed + 1 || clock_ / BLINK % 2 == 0) {
      const Chrome::Colors ink(Chrome::DEFAULT_BOX_PALETTE);
      TileSheet(art.get(place == typed + 1 ? "underLine"_n : "middleLine"_n)).drawWhole(tx, ty);
    }
  }
}

void Keyboard::drawKeys() const {
  const LetterPage page = keys();
  const auto print = [&](LetterPage::Spot spot, const std::string& text) {
    const Point place = placeOfKey(page, spot);
    Chrome::print(text, place.x, place.y);
  };
  for (int row = 1; row <= page.rows(); row++)
    for (int column = 1; row != page.caseRow() && column <= page.columns(row); column++)
      print({row, column}, *page.text({row, column}));
  print({page.caseRow(), CASE}, is("lower"_n) ? Strings::get("UPPER") : Strings::get("lower"));
  print({page.caseRow(), DELETE}, Strings::get("DEL"));
  print({page.caseRow(), END}, Strings::get("END"));

  const Point place = placeOfKey(page, cursor(page));
  const TileSheet arrow(game().data().table("gen2MenuGfx"_n).get("cursor"_n));
  if (!arrow) return Chrome::cursor(place.x - 1, place.y);
  const Chrome::Colors colored(colors());
  arrow.drawWhole(place.x - 0.875, place.y - 0.5);
}

void Keyboard::draw() {
  const ShadePalette palette = colors();
  Chrome::fill(Chrome::SCREEN.pixels(), palette, 1);
  {
    const Chrome::Colors colored(palette);
    TileSheet(game().data().table("gen2MenuGfx"_n).get("border"_n)).fill(0, Chrome::SCREEN);
  }
  for (const TileBox& area : {HEADER_AREA, KEY_AREA, COMMAND_AREA}) {
    const Rect inside = area.pixels();
    Backdrop::drawWindow({inside.x, inside.y - 2, inside.width, inside.height + 4});
  }
  drawHeader();
  drawKeys();
}

}  // namespace kirvane::gen2
