/*
 * Shows the region's map with a cursor that steps through a list of places. The constructor fills
 * `places` once, by the option that is set, and puts `index` on the player's own spot if the list
 * has it. After that `update` changes only `index` and `blink`, and the drawing methods work
 * everything out from these two and the dataset. Places are map ids; `location` turns one into its
 * record and `middleOf` that record into pixels. An id may have no location, so the cursor and the
 * plate check for that.
 */
#include "ui/field/travel/TownMap.h"

#include <algorithm>

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "kirvane/Save.h"
#include "render/PictureCache.h"
#include "render/SpriteRenderer.h"
#include "render/font/Font.h"
#include "ui/field/party/PartyIcons.h"
#include "ui/field/travel/FlyMenu.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/Sheet.h"
#include "ui/widgets/TilePlan.h"

namespace kirvane {

namespace {

// The blink cycle has to be a multiple of twice each period given to `blinks`. The periods 10, 15
// and 30 need 20, 30 and 60 frames, which all divide 240, so nothing jumps when the counter wraps.
constexpr int FIGURE = 16, PLATE_ROWS = 3, BLINK_CYCLE = 240;

bool livesIn(const Table& encounters, const Value& species) {
  for (const Name& habitat : {"grass"_n, "water"_n})
    for (const Table& slot : recordsOf(encounters.table(habitat).table("slots"_n)))
      if (slot.get("species"_n).is(species)) return true;
  return false;
}

std::vector<std::string> nestsOf(const Table& data, const Value& species) {
  std::vector<std::string> maps;
  for (const auto& [id, encounters] : data.table("encounters"_n).entries())
    if (livesIn(Table(encounters), species)) maps.push_back(id.text());
  // This is the order the cursor takes through the nests, whatever order the table gives its
  // entries in.
  std::ranges::sort(maps);
  return maps;
}

}  // namespace

TownMap::TownMap(Game& game, const Table& options) : Page(game) {
  copy(options, {"nestSpecies"_n, "fly"_n, "onFly"_n});
  set("places"_n, listPlaces());
  with(face(), {{"index"_n, 1}, {"blink"_n, 0}});
  const Table here = location(playersMap());
  // Going backwards lets the first match win when several places share a spot. Pixels are compared
  // and not ids, so a map also matches another one drawn on the same square. Without a match the
  // index stays 1.
  for (int position = places().length(); position >= 1 && !here.absent(); position--)
    if (const Table place = location(places().at(position)); !place.absent() && middleOf(place) == middleOf(here))
      set("index"_n, position);
}

Table TownMap::record() const {
  return Data(game().data()).field().table("townMap"_n);
}

Point TownMap::middleOf(const Table& location) const {
  // The half moves from a square's corner to its middle: on a grid of 8, x = 2 gives floor(2.5 *
  // 8) = 20.
  const double grid = record().get("gridPixelSize"_n).finite(TileBox::SIDE);
  return {std::floor((location.get("x"_n).finite() + 0.5) * grid),
          std::floor((location.get("y"_n).finite() + 0.5) * grid)};
}

// Indoors it is the place outside, unless the map has one of its own.
Value TownMap::playersMap() const {
  const Value loaded = game().face().table("overworld"_n).table("map"_n).get("id"_n);
  return location(loaded).absent() ? Save(game().save()).lastOutdoor().get("id"_n) : loaded;
}

// One can fly to a town that the map doesn't show, too.
Table TownMap::listPlaces() const {
  Table ids = Table::make();
  const auto addIfShown = [&](const Value& id) {
    if (!location(id).absent()) ids.append(id);
  };
  if (is("fly"_n))
    for (const std::string& id : FlyMenu::destinations(game())) ids.append(id);
  else if (is("nestSpecies"_n))
    for (const std::string& id : nestsOf(game().data(), get("nestSpecies"_n))) addIfShown(id);
  else
    for (const Value& id : ListOf<Value>(record().get("cursorOrder"_n))) addIfShown(id);
  return ids;
}

int TownMap::index() const {
  return rowNumber(get("index"_n), 1);
}

// False for the first `period` frames and true for the next: with 10, frames 0 to 9 are false and
// 10 to 19 true.
bool TownMap::blinks(int period) const {
  return rowNumber(get("blink"_n), 0) / period % 2 != 0;
}

void TownMap::update(double) {
  set("blink"_n, (rowNumber(get("blink"_n), 0) + 1) % BLINK_CYCLE);
  // Up or right gives 1, down or left gives -1, and opposite directions pressed together cancel
  // out to 0.
  const int step = (pressed(Button::up) || pressed(Button::right)) - (pressed(Button::down) || pressed(Button::left));
  if (step != 0 && places().length() > 1) {
    // Starting the blink again at 0 makes the plain cursor visible at once on its new place, as it
    // is hidden only in the second half of its period.
    with(face(), {{"index"_n, wrapped(index() + step, places().length())}, {"blink"_n, 0}});
    Sound::play(game().data(), "Tink");
  } else if (pressedAOrB()) {
    beep();
    leave();
    // The callback comes last, after the map has left. B wins over A when both are pressed, and an
    // empty list has no town to fly to, so then the map just closes.
    const Value town = places().at(index());
    if (is("fly"_n) && !pressed(Button::b) && !town.absent()) call(get("onFly"_n), {town});
  }
}

std::optional<PaletteZones> TownMap::sgbPalettes(Game& game) {
  return PaletteFX::wholeNamed(game.data(), "TOWNMAP");
}

void TownMap::draw() {
  drawBlankPage();
  TilePlan(record().get("background"_n)).draw();
  if (is("nestSpecies"_n))
    drawNests();
  else if (const Table here = location(playersMap()); !here.absent())
    drawFigure("walk"_n, middleOf(here), false);
  drawCursor();
  drawPlate();
  Graphics::setColor(WHITE);
}

// `middle` is the centre of the figure, so the corner lies half a figure up and left. A sheet no
// taller than one figure has no walking frame and keeps standing. Without a picture nothing is
// drawn.
void TownMap::drawFigure(const Name& role, Point middle, bool walking) const {
  static PictureCache figures;
  const Table data = game().data();
  const std::string path =
      Data(data).sprites().table(FieldDefaults::fieldValue(data, "playerSprites"_n, role)).get("image"_n).text();
  const Image sheet = figures.tryGet(path, [&] {
    return SpriteRenderer::obpImage(path, {PaletteFX::OBP0_SHADES, "townmap"});
  });
  if (!sheet) return;
  const double top = FIGURE * PartyIcons::frameFor({}, walking && sheet.height() > FIGURE, sheet.height());
  Graphics::setColor(WHITE);
  Graphics::draw(sheet, {0, top, FIGURE, FIGURE}, {middle.x - FIGURE / 2, middle.y - FIGURE / 2});
}

void TownMap::drawNests() const {
  const Sheet own(record().table("nest"_n).get("path"_n).text());
  const Monster dweller(Table::make({{"species"_n, get("nestSpecies"_n)}}));
  Graphics::setColor(WHITE);
  for (const Value& id : places()) {
    const Point middle = middleOf(location(id));
    // The dataset's own nest picture is centred by its real size. Otherwise the species' party
    // icon stands there and changes its frame every 15 frames.
    if (own)
      own.draw({middle.x - own.image().width() / 2, middle.y - own.image().height() / 2});
    else
      PartyIcons::draw(game().data(), dweller, {middle.x - FIGURE / 2, middle.y - FIGURE / 2}, blinks(15));
  }
}

void TownMap::drawCursor() const {
  const Table place = location(places().at(index()));
  if (place.absent()) return;
  const Point middle = middleOf(place);
  if (is("fly"_n))
    drawFigure("fly"_n, middle, blinks(10));
  else if (!blinks(30))
    Sheet("assets/generated/townmap/cursor.png").draw({middle.x - FIGURE / 2, middle.y - FIGURE / 2});
}

// It makes way for a cursor that would stand beneath it.
void TownMap::drawPlate() const {
  const Value id = places().at(index());
  const Table place = location(id);
  TileBox plate{0, TileBox::ROWS - PLATE_ROWS, TileBox::COLUMNS, PLATE_ROWS};
  // With 18 rows the plate starts at row 15; a cursor whose middle is below that edge sends it to
  // row 0.
  if (!place.absent() && middleOf(place).y > plate.y(0)) plate.ty = 0;
  plate.draw();

  // A town without a location has no name here, so its id is shown. The longer "To ..." is used
  // only if it fits into the plate without its two border columns.
  std::string name = place.get("name"_n).text(id.text());
  if (id.absent())
    name = is("nestSpecies"_n) ? Strings::get("AREA UNKNOWN") : Strings::get("Nothing here.");
  else if (const std::string flight = Strings::get("To %s", name);
           is("fly"_n) && Font::width(flight) <= plate.x(plate.tw - 2))
    name = flight;
  Font::draw(name, std::floor((plate.pixels().width - Font::width(name)) / 2), plate.y(1));
}

}  // namespace kirvane
