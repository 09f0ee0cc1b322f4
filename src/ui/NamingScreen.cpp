/*
 * Lets the player spell a name from a grid of cells, or pick a preset from a menu laid over it.
 * The cursor, the case and the glyphs typed so far live in the face, where mods can see them, and
 * the grid is asked for anew whenever it is needed. update() moves the cursor and hands the chosen
 * cell to pick(), which types a glyph, switches case or confirms. Both the grid and the menu end
 * in finish().
 */
#include "ui/NamingScreen.h"

#include "base/Tables.h"
#include "base/text/Utf8Edit.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "host/graphics/Graphics.h"
#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/Theme.h"
#include "ui/widgets/VRPointerHooks.h"

namespace kirvane {

namespace {

constexpr Name HOOK = "ui.naming.grid"_n;
constexpr int MAX_LEN = 7;

// In pixels: row 1, column 1 lies at 16, 48. onVRPointer has bounds of its own that must move
// along with this.
Point placeOf(LetterPage::Spot spot) {
  return {16.0 * spot.column, 32 + 16.0 * spot.row};
}

}  // namespace

const ObjectClass& NamingScreen::type() {
  static thread_local const ObjectClass shown({{"confirm"_n, method(&NamingScreen::confirm)},
                                               {"jumpToEnd"_n, method(&NamingScreen::jumpToEnd)},
                                               {"grid"_n, method(&NamingScreen::grid)},
                                               {"onVRPointer"_n, method(&NamingScreen::onVRPointer)},
                                               {"sgbPalettes"_n, method(&NamingScreen::zonesForMods)}},
                                              &Screen::type());
  return shown;
}

// The defaults come after the copied options and fill in a missing title or length. The cursor
// starts at row 1, column 1.
NamingScreen::NamingScreen(Game& game, const Table& options) : Widget(game, type()) {
  copy(options, {"presets"_n, "introBox"_n, "default"_n, "onDone"_n, "byText"_n});
  with(face(), {{"title"_n, options.get("title"_n).text(Strings::get("YOUR NAME?"))},
                {"maxLen"_n, options.get("maxLen"_n).integer(MAX_LEN)},
                {"glyphs"_n, Table::make()},
                {"lower"_n, false}});
  moveTo({});
  showGrid();
}

void NamingScreen::enter(const Values&) {
  if (presets().length() > 0) offerPresets();
}

void NamingScreen::offerPresets() {
  // While the menu is up this screen draws nothing and is not opaque.
  with(face(), {{"choosing"_n, true}, {"isOpaque"_n, false}});
  Table items = Table::list({MenuItem::make(Strings::get("NEW NAME"), boundTo(*this, &NamingScreen::showGrid))});
  for (const Value& preset : ListOf<Value>(presets())) {
    const auto take = [name = labelText(preset)](const Values& given) {
      objectOf<NamingScreen>(given[0])->finish(name, false);
      return Values{};
    };
    items.append(MenuItem::make(labelText(preset), boundTo(face(), take)));
  }

  // The menu cannot be cancelled, so it ends in a preset or in the grid.
  Table options = Table::make({{"cancelable"_n, false}});
  if (is("introBox"_n))
    TileBox{0, 0, 11, 12}.writeTo(with(options, {{"itemY"_n, 2}, {"title"_n, Strings::get("NAME")}}));
  else
    TileBox{4, 0, 12, 2 * items.length() + 2}.writeTo(options);
  // The last number of the smaller box grows with the list: three presets and NEW NAME are four
  // items, which makes 10.
  game().stack().push(Held<Menu>::make(game(), items, options));
}

void NamingScreen::showGrid() {
  with(face(), {{"choosing"_n, false}, {"isOpaque"_n, true}});
}

// The hook gets newly made tables, so a mod may edit them in place. An empty answer counts as
// none.
Table NamingScreen::grid() const {
  const LetterPage& plain = LetterPage::builtIn(is("lower"_n));
  if (!Runtime::wantsHook(HOOK)) return plain.record();
  const Table context = Table::make(
      {{"lower"_n, is("lower"_n)}, {"title"_n, get("title"_n)}, {"maxLen"_n, maxLen()}, {"game"_n, get("game"_n)}});
  const Table answer(Runtime::call(HOOK, Runtime::unchanged, {plain.record(), context})[0]);
  return answer.length() > 0 ? answer : plain.record();
}

// A mod's own `grid` goes first, then the hook, then the built-in page, which also steps in when
// either gives no usable list. As update() and draw() both ask, a hook runs often and should be
// quick.
LetterPage NamingScreen::page() const {
  const LetterPage& plain = LetterPage::builtIn(is("lower"_n));
  if (const auto grid = byMod<Table>("grid"_n)) return LetterPage::of(*grid).value_or(plain);
  return Runtime::wantsHook(HOOK) ? LetterPage::of(grid()).value_or(plain) : plain;
}

void NamingScreen::moveTo(LetterPage::Spot spot) {
  with(face(), {{"row"_n, spot.row}, {"col"_n, spot.column}});
}

void NamingScreen::jumpToEnd() {
  if (byMod("jumpToEnd"_n)) return;
  moveTo(page().end());
}

void NamingScreen::update(double) {
  const LetterPage shown = page();
  // The two cases of a mod's pages may differ in shape.
  moveTo(shown.nearest(cursor()));
  const auto [row, column] = cursor();

  if (pressed(Button::start)) {
    confirm();
  } else if (pressed(Button::select)) {
    flipCase();
  } else if (pressed(Button::up)) {
    // The column is trimmed to the new row: down from row 5, column 9 of a built-in page leads to
    // row 6, column 1, and the 9 is forgotten. Up from the first row goes to the case row, which
    // on a mod's page need not be the last.
    moveTo(shown.nearest({row == 1 ? shown.caseRow() : row - 1, column}));
  } else if (pressed(Button::down)) {
    moveTo(shown.nearest({wrapped(row + 1, shown.rows()), column}));
  } else if (row != shown.caseRow() && (pressed(Button::left) || pressed(Button::right))) {
    moveTo({row, wrapped(column + (pressed(Button::left) ? -1 : 1), shown.columns(row))});
  } else if (pressed(Button::a)) {
    pick(shown);
  } else if (pressed(Button::b) && glyphs().length() > 0) {
    glyphs().remove(glyphs().length());
  }
}

void NamingScreen::pick(const LetterPage& page) {
  // These two cells must be tested before the glyph is read, or their labels would be typed into
  // the name.
  if (cursor() == page.end()) return confirm();
  if (cursor().row == page.caseRow()) return flipCase();
  const std::optional<std::string> glyph = page.text(cursor());
  if (!glyph || !fits(*glyph)) return;
  beep();
  face().ensure("glyphs"_n).append(*glyph);
  // Asks whether one more plain letter has room. If not, the cursor goes to the confirming cell,
  // so that the next press of A ends the naming.
  if (!fits("A")) jumpToEnd();
}

// By text, the name fits if capping it changes nothing. With four letters typed and a limit of 7,
// "<KR>" would make 8 characters and is refused; counted by glyphs, it is merely the fifth.
bool NamingScreen::fits(const std::string& glyph) const {
  const std::string name = typed() + glyph;
  return is("byText"_n) ? utf8Cap(name, maxLen()) == name : glyphs().length() < maxLen();
}

std::string NamingScreen::typed() const {
  std::string name;
  for (const Value& glyph : ListOf<Value>(glyphs())) name += labelText(glyph);
  return name;
}

void NamingScreen::confirm() {
  if (byMod("confirm"_n)) return;
  std::string name = typed();
  // A name left blank becomes the first preset, or the default if there are none. It still counts
  // as coming from the grid.
  if (name.empty()) name = labelText(presets().length() > 0 ? presets().get(1) : get("default"_n));
  beep();
  finish(name, true);
}

void NamingScreen::finish(const std::string& name, bool typed) {
  // Leaves first, so that a screen pushed by `onDone` is not in the way.
  leave();
  call(get("onDone"_n), {name, typed});
}

void NamingScreen::draw() {
  if (is("choosing"_n)) return;
  const LetterPage shown = page();
  drawBlankPage();
  Font::draw(labelText(get("title"_n)), 8, 8);
  // Places not yet filled show a dash. No more than a screen's width of them is drawn, however
  // long the name may be.
  for (int i = 0; i < maxLen() && i < TileBox::COLUMNS; i++)
    Font::draw(glyphs().get(i + 1).text("-"), 56 + TileBox::SIDE * i, 24);

  for (int row = 1; row <= shown.rows(); row++)
    for (int column = 1; column <= shown.columns(row); column++) {
      const Point place = placeOf({row, column});
      // Translated only when drawn, because the page finds its special cells by their source text.
      Font::draw(Strings::get(*shown.text({row, column})), place.x, place.y);
    }
  const Point place = placeOf(shown.nearest(cursor()));
  Font::drawCode(Theme::cursor, place.x - TileBox::SIDE, place.y);
  Graphics::setColor(WHITE);
}

bool NamingScreen::onVRPointer(double x, double y) {
  constexpr int FIRST_ROW_TOP = 40, FIRST_COLUMN_LEFT = 8, CELL_SIDE = 16;
  const LetterPage shown = page();
  const int row = rowUnderPointer(y, FIRST_ROW_TOP, CELL_SIDE);
  // Row 1 reaches from y 40 to 56, around glyphs drawn at 48. A pointer above or below the grid
  // moves nothing, while one beside it takes the nearest column.
  if (row >= 1 && row <= shown.rows()) moveTo(shown.nearest({row, rowUnderPointer(x, FIRST_COLUMN_LEFT, CELL_SIDE)}));
  return true;
}

}  // namespace kirvane
