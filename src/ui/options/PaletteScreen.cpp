#include "ui/options/PaletteScreen.h"

#include <algorithm>
#include <cmath>

#include "base/Fields.h"
#include "base/PlainFunction.h"
#include "base/Record.h"
#include "core/Strings.h"
#include "render/Font.h"
#include "render/Palette.h"
#include "render/Shades.h"
#include "ui/options/PaletteChoice.h"
#include "ui/options/PaletteNames.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

using Tile = PaletteScreen::Tile;

constexpr int LINE = 20;  // characters

// Counted from 1; 0 when it is not among them.
int positionOf(const std::vector<Tile>& tiles, const std::string& id) {
  const auto found = std::ranges::find(tiles, id, &Tile::id);
  return found == tiles.end() ? 0 : static_cast<int>(found - tiles.begin()) + 1;
}

// One pixel wide, this many pixels outside the rectangle.
void frame(const Rect& rect, double outside, const Color& color) {
  const double by = outside - 0.5;
  Graphics::setColor(color);
  Graphics::outline(Rect{rect.x - by, rect.y - by, rect.width + 2 * by, rect.height + 2 * by});
}

void drawSwatch(const Rect& tile, const std::optional<ShadePalette>& swatch) {
  if (!swatch) return frame(tile, 0, {0.5, 0.5, 0.5, 1});
  for (int band = 0; band < 4; band++)
    Graphics::fill({tile.x + std::floor(band * tile.width / 4), tile.y, std::ceil(tile.width / 4), tile.height},
                   drawColor((*swatch)[band]));
}

void drawBack(bool selected) {
  if (selected) Graphics::fill({0, 0, 10, 9}, BLACK);
  for (double column = 0; column < 4; column++)
    Graphics::fill({2 + column, 4 - column, 1, 1 + 2 * column}, selected ? WHITE : BLACK);
  Graphics::setColor(BLACK);
}

// What mods may use in pickers of their own.
Table withFunctions(Table methods) {
  const auto sanitize = [](const Value& text) { return paletteNames::sanitize(labelText(text)); };
  const auto wrap = [](const std::string& text, int width, int lineCount) {
    Table lines = Table::make();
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
  [[maybe_unused]] static thread_local const Table completed = withFunctions(shown.methods());
  return shown;
}

PaletteScreen::PaletteScreen(Game& game, const Table& choice) : Widget(game, type()) {
  with(face(), {{"opts"_n, choice.absent() ? livePaletteChoice(game) : choice}, {"isOpaque"_n, true}});
  buildRoot();
  enterFromSelection();
  publish();
}

Values PaletteScreen::access(const Name& accessor, const Values& arguments) const {
  return call(Table(get("opts"_n)).get(accessor), arguments);
}

void PaletteScreen::buildRoot() {
  const Table choice(get("opts"_n));
  if (choice.get("palette"_n).truthy()) {
    for (const PaletteCategory& category : Palette::categories()) {
      Row row{category.name, "", {}, paletteNames::sanitize(category.name)};
      for (const CatalogueItem& item : category.palettes)
        row.tiles.push_back({item.id, paletteNames::sanitize(item.name), item.pack});
      if (!row.tiles.empty()) rows_.push_back(std::move(row));
    }
    Row& tints = rows_.emplace_back(Strings::source("MONOCHROME"), "", std::vector<Tile>(), Strings::get("MONOCHROME"));
    for (const MonoColour& tint : Palette::MONO_COLOURS)
      tints.tiles.push_back({Palette::monoId(tint.color), std::string(tint.label), ""});
  }
  for (const Table& mode : ListOf<Table>(choice.get("modes"_n)))
    rows_.push_back({mode.get(1).text(), mode.get(2).text(), {}, ""});
  list_.count = static_cast<int>(rows_.size());
}

void PaletteScreen::enterFromSelection() {
  const std::string stored = access("get"_n)[0].text();
  for (int position = 1; position <= list_.count; position++) {
    if (!positionOf(rows_[position - 1].tiles, stored)) continue;
    list_.moveTo(position);
    return openFolder();
  }
}

void PaletteScreen::openFolder() {
  const std::vector<Tile>& tiles = currentRow().tiles;
  grid_ = PickerCursor{.isGrid = true, .count = static_cast<int>(tiles.size())};
  grid_->moveTo(std::max(1, positionOf(tiles, access("get"_n)[0].text())));
}

void PaletteScreen::publish() {
  const char* view = !grid_ ? "root" : currentRow().tiles[0].pack.empty() ? "mono" : "tiles";
  with(face(), {{"view"_n, view}, {"index"_n, cursor().index}, {"scroll"_n, cursor().scroll}});
}

void PaletteScreen::update(double) {
  if (pressed(Button::b)) {
    back();
  } else {
    static constexpr Button IN_GRID[] = {Button::left, Button::right, Button::up, Button::down};
    static constexpr Button IN_LIST[] = {Button::left, Button::up, Button::down, Button::right};
    for (const Button direction : grid_ ? IN_GRID : IN_LIST) {
      if (!pressed(direction)) continue;
      (grid_ ? *grid_ : list_).move(direction);
      break;
    }
    if (pressed(Button::a)) activate();
  }
  publish();
}

void PaletteScreen::activate() {
  if (!cursor().onItem()) return back();
  const Row& row = currentRow();
  if (grid_) {
    access("set"_n, {row.tiles[grid_->index - 1].id});
  } else if (row.tiles.empty()) {
    access("set"_n, {""});
    access("setMode"_n, {row.mode});
  } else {
    return openFolder();
  }
  changed();
}

void PaletteScreen::changed() {
  beep();
  access("onChange"_n);
}

void PaletteScreen::back() {
  if (grid_) return grid_.reset();
  beep();
  leave();
}

void PaletteScreen::draw() {
  drawBlankPage();
  drawBack(cursor().index == PickerCursor::BACK);
  Font::draw(grid_ ? currentRow().title : Strings::get("COLOUR"), 12, 0);
  grid_ ? drawGrid() : drawList();
  if (cursor().onCancel()) {
    Font::draw(Strings::get("CANCEL"), 16, 136);
    Font::drawCode(Theme::cursor, 8, 136);
  }
  Graphics::setColor(WHITE);
}

void PaletteScreen::drawList() const {
  const std::string mode = access("getMode"_n)[0].text();
  for (int slot = 0; slot < list_.visible() && list_.scroll + slot < list_.count; slot++) {
    const Row& row = rows_[list_.scroll + slot];
    const double y = 16 + 8 * slot;
    Font::draw(Strings::get(row.label), 16, y);
    if (list_.index == list_.scroll + slot + 1) Font::drawCode(Theme::cursor, 8, y);
    if (!row.tiles.empty())
      Font::drawCode(Theme::cursor, 144, y);
    else if (row.mode == mode)
      Graphics::fill({146, y + 2, 4, 4}, BLACK);
  }
}

void PaletteScreen::drawGrid() const {
  const std::vector<Tile>& tiles = currentRow().tiles;
  const int stored = positionOf(tiles, access("get"_n)[0].text());
  for (int slot = 0; slot < grid_->visible() && grid_->scroll + slot < grid_->count; slot++) {
    const int position = grid_->scroll + slot + 1;
    const Rect tile{2.0 + 32 * (slot % PickerCursor::COLUMNS), 14.0 + 24 * (slot / PickerCursor::COLUMNS), 28, 20};
    drawSwatch(tile, Palette::swatch(tiles[position - 1].id));
    if (position == grid_->index) {
      frame(tile, 2, BLACK);
      frame(tile, 1, WHITE);
    }
    if (position == stored) {
      Graphics::fill({tile.x + 23, tile.y + 15, 4, 4}, BLACK);
      Graphics::fill({tile.x + 24, tile.y + 16, 2, 2}, WHITE);
    }
  }
  Graphics::setColor(BLACK);
  drawFooter();
}

void PaletteScreen::drawFooter() const {
  constexpr int PER_PAGE = PickerCursor::PER_PAGE, PAGE_NUMBER = 5;  // characters
  const int pages = (grid_->count + PER_PAGE - 1) / PER_PAGE, indent = pages > 1 ? PAGE_NUMBER : 0;
  if (pages > 1) Font::draw(formatText("%d/%d", grid_->scroll / PER_PAGE + 1, pages), 0, 128);
  if (!grid_->onItem()) return;

  const Tile& tile = currentRow().tiles[grid_->index - 1];
  double y = 110;
  for (const std::string& line : paletteNames::wrap(tile.name, LINE, 2)) Font::draw(line, 0, std::exchange(y, y + 8));
  Font::draw(paletteNames::packLabel(tile.pack, LINE - indent), 8 * indent, 128);
}

}  // namespace kirvane
