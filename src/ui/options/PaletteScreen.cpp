/*
 * Shows and steers the palette picker: a root list of folders and colour modes, with a grid of
 * swatches behind each folder. The state lives in the face, where openFolder saves the current
 * level on `stackTrail` and back restores it. The setting itself is reached through the functions
 * in `opts`, which come from livePaletteChoice or from the caller. Moves are made on a
 * PickerCursor that cursor() builds from the fields, and count only once keep() has stored it.
 */
#include "ui/options/PaletteScreen.h"

#include <algorithm>
#include <cmath>

#include "base/PlainFunction.h"
#include "base/Record.h"
#include "base/Tables.h"
#include "core/Strings.h"
#include "render/color/Shades.h"
#include "render/font/Font.h"
#include "ui/options/PaletteChoice.h"
#include "ui/options/PaletteNames.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

constexpr int LINE = 20;  // characters
constexpr const char *ROOT_VIEW = "root", *TILES_VIEW = "tiles", *MONO_VIEW = "mono";
// What makes up a level. A field that differs from level to level belongs here, or going back
// won't restore it.
constexpr Name LEVEL_FIELDS[] = {"view"_n, "group"_n, "index"_n, "scroll"_n};

// One pixel wide, this many pixels outside the rectangle.
void frame(const Rect& rect, double outside, const Color& color) {
  // The line runs through the middle of its pixels: for a tile at x 2 and `outside` 1 it lies at
  // 1.5, the centre of pixel 1.
  const double by = outside - 0.5;
  Graphics::setColor(color);
  Graphics::outline(Rect{rect.x - by, rect.y - by, rect.width + 2 * by, rect.height + 2 * by});
}

void drawSwatch(const Rect& tile, const std::optional<ShadePalette>& swatch) {
  // Without colours to show, a grey frame just inside the tile marks the place.
  if (!swatch) return frame(tile, 0, {0.5, 0.5, 0.5, 1});
  // Starts are rounded down and widths up, so an uneven width leaves no gaps: at 30 the bands
  // start at 0, 7, 15 and 22, each 8 wide.
  for (int band = 0; band < 4; band++)
    Graphics::fill({tile.x + std::floor(band * tile.width / 4), tile.y, std::ceil(tile.width / 4), tile.height},
                   drawColor((*swatch)[band]));
}

void drawBack(bool selected) {
  if (selected) Graphics::fill({0, 0, 10, 9}, BLACK);
  // An arrow pointing left, made of columns 1, 3, 5 and 7 pixels high.
  for (double column = 0; column < 4; column++)
    Graphics::fill({2 + column, 4 - column, 1, 1 + 2 * column}, selected ? WHITE : BLACK);
  Graphics::setColor(BLACK);
}

// What mods may use in pickers of their own.
Table withFunctions(Table methods) {
  const auto sanitize = [](const Value& text) { return paletteNames::sanitize(labelText(text)); };
  const auto wrap = [](const std::string& text, int width, int lineCount) {
    Table lines = Table::make();
    // Scripts can pass any number. A width of 0 would break the subtraction in wrap, and a
    // negative line count would turn into a huge unsigned one.
    for (const std::string& line : paletteNames::wrap(text, std::max(width, 1), std::max(lineCount, 0)))
      lines.append(line);
    return lines;
  };
  const auto packLabel = [](const std::string& name, int width) {
    return paletteNames::packLabel(name, std::max(width, 1));
  };
  const auto swatch = [](double x, double y, double width, double height, const Value& colors) {
    drawSwatch({x, y, width, height}, readPalette(colors));
  };
  // The plus turns a lambda into a function pointer, which works only while it captures nothing.
  return with(methods, {{"sanitize"_n, plainFunction(+sanitize)},
                        {"wrap"_n, plainFunction(+wrap)},
                        {"packLabel"_n, plainFunction(+packLabel)},
                        {"drawSwatch"_n, plainFunction(+swatch)},
                        {"drawBack"_n, plainFunction(drawBack)}});
}

}  // namespace

const ObjectClass& PaletteScreen::type() {
  static thread_local const ObjectClass shown({{"sgbPalettes"_n, method(&PaletteScreen::zonesForMods)}},
                                              &Screen::type());
  // Only the initialisation matters: it adds the functions to the class's methods once in each
  // thread, before the class is first handed out.
  [[maybe_unused]] static thread_local const Table completed = withFunctions(shown.methods());
  return shown;
}

// Of the first level: a folder, which opens a view, or a colour mode.
class PaletteScreen::Row : public Record {
 public:
  using Record::Record;
  static Table ofFolder(const Value& label, const char* view, const Table& group = {}) {
    return make({{"label"_n, label}, {"folder"_n, true}, {"view"_n, view}, {"group"_n, group}});
  }
  static Table ofMode(const Value& label, const Value& mode) { return make({{"label"_n, label}, {"mode"_n, mode}}); }
  std::string label() const { return get("label"_n).text(); }
  bool isFolder() const { return get("folder"_n).truthy(); }
  Value view() const { return get("view"_n); }
  Table group() const { return table("group"_n); }
  std::string mode() const { return get("mode"_n).text(); }
};

PaletteScreen::PaletteScreen(Game& game, const Table& choice) : Widget(game, type()) {
  // `opts` must be set before buildRoot, which reads the modes from it, and `rows` before
  // enterFromSelection, which walks them.
  with(face(), {{"opts"_n, choice.absent() ? livePaletteChoice(game, ColorSettings::FIRST) : choice},
                {"isOpaque"_n, true},
                {"view"_n, ROOT_VIEW},
                {"stackTrail"_n, Table::make()}});
  set("rows"_n, buildRoot());
  keep({});
  enterFromSelection();
}

Values PaletteScreen::access(const Name& accessor, const Values& arguments) const {
  return call(Table(get("opts"_n)).get(accessor), arguments);
}

Values PaletteScreen::askCatalogue(const Name& function, const Values& arguments) const {
  // Without a catalogue the answer is empty, and the root list is left with just the colour modes.
  return catalogue().absent() ? Values{} : call(catalogue().look(function), arguments);
}

PaletteScreen::View PaletteScreen::view() const {
  const std::string name = get("view"_n).text();
  // Any name but those of the two grids counts as the root.
  return name == TILES_VIEW ? View::tiles : name == MONO_VIEW ? View::mono : View::root;
}

Table PaletteScreen::items() const {
  if (view() == View::root) return Table(get("rows"_n));
  if (view() == View::tiles) return Table(get("group"_n)).table("palettes"_n);
  return catalogue().absent() ? Table() : Table(catalogue().look("MONO_COLOURS"_n));
}

PaletteScreen::Tile PaletteScreen::tileAt(int position) const {
  const Table item = items().table(position);
  // A monochrome entry is a list: its label, then three values from which the catalogue makes the
  // id. It has no pack. A palette is a record that carries its own id.
  if (view() == View::mono)
    return {askCatalogue("monoId"_n, {item.get(2), item.get(3), item.get(4)})[0].text(), item.get(1).text(), ""};
  return {item.get("id"_n).text(), paletteNames::sanitize(item.get("name"_n).text()), item.get("pack"_n).text()};
}

// Gives the place of the stored palette in the view shown now, counted from 1, or 0 if it isn't
// there. With nothing stored no tile is looked at, since one without an id would match.
int PaletteScreen::storedPosition() const {
  const std::string stored = access("get"_n)[0].text();
  for (int position = 1, count = stored.empty() ? 0 : items().length(); position <= count; position++)
    if (tileAt(position).id == stored) return position;
  return 0;
}

// The fields are clamped at each reading, as they may have been set from elsewhere or belong to a
// longer list. With 12 items, a stored index of 40 becomes 13, one past the last.
PickerCursor PaletteScreen::cursor() const {
  const int count = items().length();
  return {.isGrid = view() != View::root,
          .count = count,
          .index = std::clamp(get("index"_n).integer(1), PickerCursor::BACK, count + 1),
          .scroll = std::clamp(get("scroll"_n).integer(), 0, count)};
}

void PaletteScreen::keep(const PickerCursor& moved) {
  with(face(), {{"index"_n, moved.index}, {"scroll"_n, moved.scroll}});
}

// Folders must come before modes, because enterFromSelection stops at the first row that is no
// folder. A category without palettes gets no row.
Table PaletteScreen::buildRoot() const {
  Table rows = Table::make();
  for (const Table& category : ListOf<Table>(askCatalogue("categories"_n)[0]))
    if (category.table("palettes"_n).length() > 0)
      rows.append(Row::ofFolder(category.get("name"_n), TILES_VIEW, category));
  if (!catalogue().absent() && Table(catalogue().look("MONO_COLOURS"_n)).length() > 0)
    rows.append(Row::ofFolder(Strings::source("MONOCHROME"), MONO_VIEW));
  for (const Table& mode : ListOf<Table>(Table(get("opts"_n)).get("modes"_n)))
    rows.append(Row::ofMode(mode.get(1), mode.get(2)));
  return rows;
}

// Looks into each folder in turn, and stays in the one that has the stored choice.
void PaletteScreen::enterFromSelection() {
  const ListOf<Row> rows(get("rows"_n));
  for (PickerCursor onRoot = cursor(); onRoot.onItem() && rows.at(onRoot.index).isFolder(); onRoot.move(Button::down)) {
    // Stored before the folder opens, so that the level saved on the trail has the cursor on this
    // folder and B leads back to it.
    keep(onRoot);
    openFolder(rows.at(onRoot.index));
    if (storedPosition()) return;
    // The trail holds the level just saved, so this returns to the root and doesn't leave the
    // screen.
    back();
  }
  keep({});
}

void PaletteScreen::openFolder(const Row& folder) {
  // Saved before the fields are overwritten below.
  Table level = Table::make();
  for (const Name& field : LEVEL_FIELDS) level.set(field, get(field));
  face().ensure("stackTrail"_n).append(level);
  with(face(), {{"view"_n, folder.view()}, {"group"_n, folder.group()}, {"scroll"_n, 0}});
  // Only now does cursor() count the folder's tiles, since it reads the view and group just set.
  // The cursor goes to the stored choice, or to the first tile if that is elsewhere.
  PickerCursor inside = cursor();
  inside.moveTo(std::max(1, storedPosition()));
  keep(inside);
}

void PaletteScreen::update(double) {
  if (pressed(Button::b)) return back();
  // The order decides when several directions are pressed at once: only the first one found moves
  // the cursor.
  static constexpr Button IN_GRID[] = {Button::left, Button::right, Button::up, Button::down};
  static constexpr Button IN_LIST[] = {Button::left, Button::up, Button::down, Button::right};
  PickerCursor now = cursor();
  for (const Button direction : now.isGrid ? IN_GRID : IN_LIST) {
    if (!pressed(direction)) continue;
    now.move(direction);
    break;
  }
  now.moveTo(now.index);  // a mod may have put it out of sight
  keep(now);
  // Comes after keep, because activate reads the cursor from the fields again. A direction and A
  // pressed together thus choose the new place.
  if (pressed(Button::a)) activate();
}

void PaletteScreen::activate() {
  const PickerCursor now = cursor();
  // The back arrow and CANCEL are not items, so both end up here.
  if (!now.onItem()) return back();
  if (now.isGrid) {
    const std::string id = tileAt(now.index).id;
    // An empty id would clear the palette instead of choosing one.
    if (id.empty()) return;
    access("set"_n, {id});
  } else {
    const Row row(items().get(now.index));
    if (row.isFolder()) return openFolder(row);
    // The palette goes first, because clearing it may change the mode as well; the mode picked
    // here has to be written last to stand.
    access("set"_n, {""});
    access("setMode"_n, {row.mode()});
  }
  changed();
}

void PaletteScreen::changed() {
  beep();
  // Meant for a caller's own record: livePaletteChoice supplies no `onChange`, as its setters have
  // already made the choice take effect.
  access("onChange"_n);
}

void PaletteScreen::back() {
  // With a level on the trail this goes up one, cursor and scroll included; only from the root
  // does it leave the screen.
  if (Table trail(get("stackTrail"_n)); trail.length() > 0) {
    const Table level(trail.remove(trail.length()));
    for (const Name& field : LEVEL_FIELDS) set(field, level.get(field));
    return;
  }
  beep();
  leave();
}

std::string PaletteScreen::title() const {
  if (view() == View::tiles) return paletteNames::sanitize(Table(get("group"_n)).get("name"_n).text());
  return view() == View::mono ? Strings::get("MONOCHROME") : Strings::get("COLOUR");
}

void PaletteScreen::draw() {
  const PickerCursor now = cursor();
  drawBlankPage();
  drawBack(now.index == PickerCursor::BACK);
  Font::draw(title(), 12, 0);
  now.isGrid ? drawGrid() : drawList();
  if (now.onCancel()) {
    Font::draw(Strings::get("CANCEL"), 16, 136);
    Font::drawCode(Theme::cursor, 8, 136);
  }
  // Leaves white as the drawing colour, whatever the views have set.
  Graphics::setColor(WHITE);
}

void PaletteScreen::drawList() const {
  const std::string mode = access("getMode"_n)[0].text();
  const PickerCursor list = cursor();
  for (int slot = 0; slot < list.visible() && list.scroll + slot < list.count; slot++) {
    // The scroll is the number of rows skipped: with scroll 3, slot 0 shows row 4.
    const Row row(items().get(list.scroll + slot + 1));
    const double y = 16 + 8 * slot;
    Font::draw(Strings::get(row.label()), 16, y);
    if (list.index == list.scroll + slot + 1) Font::drawCode(Theme::cursor, 8, y);
    // A folder has the cursor's sign at its right edge, the stored mode a small square. The square
    // shows even while a palette is chosen, as only the mode is compared.
    if (row.isFolder())
      Font::drawCode(Theme::cursor, 144, y);
    else if (row.mode() == mode)
      Graphics::fill({146, y + 2, 4, 4}, BLACK);
  }
}

void PaletteScreen::drawGrid() const {
  const std::string stored = access("get"_n)[0].text();
  const PickerCursor grid = cursor();
  for (int slot = 0; slot < grid.visible() && grid.scroll + slot < grid.count; slot++) {
    const int position = grid.scroll + slot + 1;
    const std::string id = tileAt(position).id;
    // Tiles of 28 by 20 sit in cells of 32 by 24. The 4 pixels between them leave room for the
    // cursor's two frames, which reach 2 pixels out; in the first column the outer one lies on
    // pixel 0.
    const Rect tile{2.0 + 32 * (slot % PickerCursor::COLUMNS), 14.0 + 24 * (slot / PickerCursor::COLUMNS), 28, 20};
    drawSwatch(tile, readPalette(askCatalogue("swatch"_n, {id})[0]));
    if (position == grid.index) {
      frame(tile, 2, BLACK);
      frame(tile, 1, WHITE);
    }
    // Tiles without an id would otherwise all be marked while no palette is stored. The white
    // centre keeps the mark visible on a dark band.
    if (!id.empty() && id == stored) {
      Graphics::fill({tile.x + 23, tile.y + 15, 4, 4}, BLACK);
      Graphics::fill({tile.x + 24, tile.y + 16, 2, 2}, WHITE);
    }
  }
  Graphics::setColor(BLACK);
  drawFooter();
}

void PaletteScreen::drawFooter() const {
  constexpr int PER_PAGE = PickerCursor::PER_PAGE, PAGE_NUMBER = 5;  // characters
  const PickerCursor grid = cursor();
  // Rounded up, so one item more than a full page makes two pages. Room for the page number is
  // kept only when there is more than one.
  const int pages = (grid.count + PER_PAGE - 1) / PER_PAGE, indent = pages > 1 ? PAGE_NUMBER : 0;
  if (pages > 1) Font::draw(formatText("%d/%d", grid.scroll / PER_PAGE + 1, pages), 0, 128);
  if (!grid.onItem()) return;

  const Tile tile = tileAt(grid.index);
  double y = 110;
  // exchange gives each line the current y and moves it on, so two lines stand at 110 and 118.
  for (const std::string& line : paletteNames::wrap(tile.name, LINE, 2)) Font::draw(line, 0, std::exchange(y, y + 8));
  // Beside a page number the pack starts 40 pixels in and has 15 of the 20 characters left.
  Font::draw(paletteNames::packLabel(tile.pack, LINE - indent), 8 * indent, 128);
}

}  // namespace kirvane
