/*
 * Draws one frame of the overworld, either through a pipeline that a mod may supply or by itself:
 * ground, ship, people and name plates. draw() wraps drawWorldPass(), which drops stale pictures,
 * fixes the camera, collects the areas in view and lays their colours before anything is drawn.
 * The player's own map is the first area, and the ground and the colours both rely on that. Tile
 * renderers are kept by map id in grounds_ until the map, the assets or the colours change. A
 * release() that comes in the middle of drawing waits until the end.
 */
#include "world/WorldPicture.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "base/Logger.h"
#include "base/Tables.h"
#include "core/Assets.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "core/Game.h"
#include "core/OnlineSession.h"
#include "core/StateStack.h"
#include "display/Camera.h"
#include "display/OnlineNameplates.h"
#include "display/Pipelines.h"
#include "display/Renderer.h"
#include "hooks/ModTag.h"
#include "render/tiles/TileAnimation.h"
#include "world/field/Departure.h"
#include "world/online/ServersMap.h"

namespace kirvane {
namespace {

constexpr Color POISON_VEIL{0, 0, 0, 0.4f};
// Whoever stands at the edge of a map that is just out of sight still reaches into the view.
constexpr double FIGURE_REACH = 2 * Cell::PIXELS;

// On whole pixels, so that maps, people and the grass over them all move at once.
Point cameraOf(const Table& overworld, Size view) {
  const Entity player(overworld.get("player"_n));
  const Table pan = overworld.table("cameraPan"_n);
  Camera camera;
  camera.follow({player.px() + pan.get("ox"_n).number(), player.py() + pan.get("oy"_n).number()}, view);
  // Rounding down keeps the steps even across zero: -0.5 becomes -1, where cutting off the
  // fraction would give 0 and hold the picture still for two pixels.
  return {std::floor(camera.x), std::floor(camera.y)};
}

// Leaves the camera on the overworld's table for others to read. The table is made once and then
// updated in place, so whoever holds it sees the new values.
void showCamera(Table overworld, Point camera) {
  if (overworld.table("camera"_n).absent()) overworld.set("camera"_n, Table::make());
  Table shown = overworld.table("camera"_n);
  shown.set("x"_n, camera.x);
  shown.set("y"_n, camera.y);
}

Rect placeOnCanvas(const Area& area) {
  // An area's camera is relative to its own map, so the map's corner lies at minus the camera: a
  // camera at 40, 16 puts it at -40, -16.
  return {-area.camera.x, -area.camera.y, 1.0 * Cell::PIXELS * area.map.widthCells(),
          1.0 * Cell::PIXELS * area.map.heightCells()};
}

bool inView(const Area& area, Size view) {
  const Rect place = placeOnCanvas(area);
  return place.x < view.width + FIGURE_REACH && place.x + place.width > -FIGURE_REACH &&
         place.y < view.height + FIGURE_REACH && place.y + place.height > -FIGURE_REACH;
}

void drawGround(const std::vector<Area>& areas, Size view, double shake) {
  // A copy, so that the shake moves the player's map and its border but neither the neighbours nor
  // the caller's list.
  Area here = areas.front();
  here.camera.y += shake;
  // The border fill goes first because the neighbours have to cover it; the player's own map comes
  // last, over both.
  if (here.tiles) here.tiles->drawBorderFill(here.camera, view);
  for (const Area& neighbor : std::span(areas).subspan(1))
    if (neighbor.tiles) neighbor.tiles->drawMapOnly(neighbor.camera, view);
  if (here.tiles) here.tiles->draw(here.camera, view);
}

// Two hues meet in four strips of one cell each, two on either side of the edge.
constexpr int HUE_STEPS = 4;
constexpr double HUE_REACH = Cell::PIXELS * HUE_STEPS / 2;  // to each side of the edge

// A negative amount shrinks the rectangle. Nothing may be left of a small one, which layZone()
// then leaves out.
Rect grown(const Rect& rect, double by) {
  return {rect.x - by, rect.y - by, rect.width + 2 * by, rect.height + 2 * by};
}

ShadePalette mixed(const Area& from, const Area& to, int step) {
  // Neither end is reached, since the plain colours lie next to the strips: steps 0 to 3 give 0.2,
  // 0.4, 0.6 and 0.8. Red 100 against red 200 becomes 120, 140, 160 and 180. Both areas must have
  // colours.
  const double part = (step + 1.0) / (HUE_STEPS + 1);
  const auto mix = [&](uint8_t one, uint8_t other) {
    return static_cast<uint8_t>(std::lround(std::lerp(one, other, part)));
  };
  ShadePalette colors = *from.colors;
  for (size_t shade = 0; shade < colors.size(); shade++) {
    const Rgb& other = (*to.colors)[shade];
    colors[shade] = {mix(colors[shade].red, other.red), mix(colors[shade].green, other.green),
                     mix(colors[shade].blue, other.blue)};
  }
  return colors;
}

void layZone(PaletteZones& zones, const Rect& place, const std::optional<ShadePalette>& colors) {
  if (!place.empty()) zones.push_back({colors, place.x, place.y, place.width, place.height});
}

// Along the edge that they share, if the second lies to the right of the first or below it.
void layHuesBetween(PaletteZones& zones, const Area& one, const Area& other) {
  const Rect from = placeOnCanvas(one), to = placeOnCanvas(other);
  // Grown by two cells each, neighbours overlap in a band four cells across that also runs two
  // cells past both ends of their common edge. The strips cut those ends off: an edge of 5 cells
  // gives a band of 9 and strips of 5. Maps that touch at a corner have nothing left and get no
  // strips.
  const Rect band = intersection(grown(from, HUE_REACH), grown(to, HUE_REACH));
  for (int step = 0; step < HUE_STEPS; step++) {
    Rect strip = band;
    if (from.right() == to.x && band.height > 2 * HUE_REACH)
      strip = {band.x + step * Cell::PIXELS, band.y + HUE_REACH, Cell::PIXELS, band.height - 2 * HUE_REACH};
    else if (from.bottom() == to.y && band.width > 2 * HUE_REACH)
      strip = {band.x + HUE_REACH, band.y + step * Cell::PIXELS, band.width - 2 * HUE_REACH, Cell::PIXELS};
    else
      return;
    layZone(zones, strip, mixed(one, other, step));
  }
}

std::string ownPaletteName(const Table& data, const Value& mapId) {
  const Table def = Data(data).maps().table(mapId);
  const Table byMap(FieldDefaults::fieldValue(data, "palettes"_n, "byMap"_n));
  const Table byTileset(FieldDefaults::fieldValue(data, "palettes"_n, "byTileset"_n));
  // The map's own palette comes first, then the one listed for its id, then its tileset's; empty
  // if there is none.
  return def.get("palette"_n).text(byMap.get(mapId).text(byTileset.get(def.get("tileset"_n)).text()));
}

}  // namespace

std::string WorldPicture::paletteNameFor(const Table& data, const Table& overworld, const Map& map) {
  std::string name = ownPaletteName(data, map.id());
  // A room without a palette of its own takes that of the place outside it.
  if (name.empty() && !map.isOutside(data)) name = ownPaletteName(data, overworld.table("lastOutdoor"_n).get("id"_n));
  return name.empty() ? FieldDefaults::fieldValue(data, "palettes"_n, "default"_n).text() : name;
}

std::optional<PaletteZones> WorldPicture::interfaceZones(const Table& overworld) const {
  const Map map(overworld.get("map"_n));
  if (map.absent()) return std::nullopt;
  return PaletteFX::wholeNamed(game_.data(), paletteNameFor(game_.data(), overworld, map));
}

void WorldPicture::draw(const Table& overworld) {
  if (overworld.table("map"_n).absent()) return;
  // Mods draw along, and one may leave the overworld meanwhile: the frame needs its pictures to the end.
  const bool nested = std::exchange(drawing_, true);
  const auto finish = [&] {
    // Put back before the release: after the outermost draw() a release that is due goes through,
    // while after a nested one it finds drawing_ still set and is noted again for the outer one.
    drawing_ = nested;
    if (std::exchange(releaseIsDue_, false)) release();
  };
  try {
    drawWorldPass(overworld);
  } catch (const std::exception&) {
    // Without this drawing_ would stay set after an error, and release() would be put off for
    // good.
    finish();
    throw;
  }
  finish();
}

void WorldPicture::drawWorldPass(const Table& overworld) {
  tickAnimation();
  const bool dark = overworld.get("dark"_n).truthy();
  PaletteFX::setDarkWorld(dark);
  // The shade map is the whole frame's: it would darken a battle that is drawn over the map.
  if (dark && !game_.renderer().flags().battleDim) PaletteFX::setShadeMap(PaletteFX::DARK_BGP);
  // Has to come before areasInView(), which makes the renderers that this frame draws with.
  forgetWhatIsStale(overworld);

  Renderer& renderer = game_.renderer();
  const Size view = renderer.beginWorldPass();
  const Point camera = cameraOf(overworld, view);
  // A pipeline gets the camera from the overworld's table, so it must be there before
  // drawnByPipeline().
  showCamera(overworld, camera);
  const std::vector<Area> areas = areasInView(overworld, camera, view);
  layZones(areas, view);
  const ListOf<Entity> otherPlayers = playersInSight();
  const std::vector<Figure> figures = figures_.gather(game_.data(), overworld, otherPlayers, areas, view);
  // A pipeline's picture replaces ground, ship, people and plates; the end of the pass and the
  // fades below apply to it as well.
  if (!drawnByPipeline(overworld, otherPlayers, view)) {
    const Graphics::Scope scope;
    Graphics::setColor(WHITE);
    drawGround(areas, view, overworld.get("shake"_n).finite());
    drawShip(overworld, camera, view);
    Figures::draw(renderer, game_.data(), overworld, figures, view, [&] {
      const auto plates = OnlineNameplates::collect(otherPlayers);
      renderer.tilted() ? OnlineNameplates::drawTilt(plates, camera, view)
                        : OnlineNameplates::drawFlat(plates, camera, view);
    });
  }
  renderer.endWorldPass();
  // Under a text box or a menu the flash does not count down: it waits for them to close.
  if (overworld.get("poisonFlash"_n).number() > 0 && game_.stack().top().is(overworld))
    renderer.setWorldFade(POISON_VEIL);
  // Fades in as the steps run out: with FADE_STEPS left the picture is black, with half of them
  // half dark. Larger counts stay at black.
  if (const int left = overworld.get("arrivalFade"_n).integer(); left > 0)
    renderer.setWorldFade({0, 0, 0, std::min(1.0f, 1.0f * left / ServersMap::FADE_STEPS)});
}

// Her blocks begin with the quay's edge, which stays where it is.
void WorldPicture::drawShip(const Table& overworld, Point camera, Size view) {
  const Departure departure(overworld.get("shipAnim"_n));
  TileRenderer* tiles = departure.ship().absent() ? nullptr : tilesOf(departure.ship());
  if (!tiles) return;
  // The first block's place is turned into pixels and taken off the camera. What she has sailed is
  // added to it, which moves her to the left on the canvas.
  const Point itsCamera{camera.x - Departure::FIRST_BLOCK.x * TileMap::BLOCK + departure.sailed(),
                        camera.y - Departure::FIRST_BLOCK.y * TileMap::BLOCK};
  const Graphics::Scope scope;
  // The cut begins one cell below the top of her blocks, so the strip with the quay's edge is not
  // drawn along with her.
  Graphics::setScissor(
      Rect{0, Cell::PIXELS - itsCamera.y, 1.0 * view.width, 1.0 * Departure::SIZE_IN_BLOCKS.y * TileMap::BLOCK});
  tiles->drawMapOnly(itsCamera, view);
}

void WorldPicture::release() {
  // Noted while drawing and carried out by draw() at its end; called at another time, it clears
  // the note and goes on.
  releaseIsDue_ = drawing_;
  if (releaseIsDue_) return;
  forgetPictures();
  PaletteFX::setDarkWorld(false);
}

void WorldPicture::forgetPictures() {
  for (auto& [id, ground] : grounds_) ground.release();
  grounds_.clear();
  figures_.clear();
}

void WorldPicture::Ground::release() {
  // The map's table also holds the renderer, and would go on offering it after its release.
  map.set("renderer"_n, {});
  if (tiles) (*tiles)->release();
}

void WorldPicture::tickAnimation() {
  const double now = clock_();
  // The first frame has no earlier time to compare with and counts as no time passed.
  TileAnimation::tick(now - drawnAt_.value_or(now));
  drawnAt_ = now;
}

// A new map begins with new renderers for its neighbours too: scripts change a tileset's animation for one visit.
void WorldPicture::forgetWhatIsStale(const Table& overworld) {
  const std::tuple now{Map(overworld.get("map"_n)).id(), Assets::revision(), PaletteFX::colorsRevision()};
  // The exchange stores the new state and compares the old one in one go, so the pictures are
  // dropped once for each change and not again in the next frame.
  if (std::exchange(madeFor_, now) != now) forgetPictures();
}

TileRenderer* WorldPicture::tilesOf(const Map& map) {
  Ground& ground = grounds_[map.id()];
  // A reloaded map has the same id but is another object, and needs a new renderer.
  if (!ground.map.is(map)) {
    if (!ground.map.absent()) ground.release();
    // The map is noted before the attempt: if its renderer can't be made, the next frame finds the
    // map known and the tiles empty, and neither tries nor logs it again. Callers get null and
    // skip its ground.
    ground = {map};
    try {
      ground.tiles = Held<TileRenderer>::make(map.tiles(), game_.data());
      ground.map.set("renderer"_n, ground.tiles->face());
    } catch (const std::exception& error) {
      Logger::error("%smap %s cannot be drawn: %s", ModTag::record(map.id()), map.id(), error.what());
    }
  }
  return ground.tiles ? ground.tiles->operator->() : nullptr;
}

std::vector<Area> WorldPicture::areasInView(const Table& overworld, Point camera, Size view) {
  std::vector<Area> areas{{Map(overworld.get("map"_n)), camera}};
  for (const Table& neighbor : recordsOf(overworld.table("neighbors"_n))) {
    // With the camera at 10 and a neighbour 320 to the right, its own camera is at -310, and so
    // its corner is drawn at 310.
    const Point itsCamera{camera.x - neighbor.get("ox"_n).number(), camera.y - neighbor.get("oy"_n).number()};
    Area area{Map(neighbor.get("map"_n)), itsCamera, neighbor.table("npcs"_n)};
    const auto same = [&](const Area& other) { return other.map.id() == area.map.id(); };
    // A map that is listed twice, or that borders on itself, is taken once: renderers are kept by
    // id, and two objects with one id would push each other out in each frame.
    if (!area.map.absent() && inView(area, view) && std::ranges::none_of(areas, same)) areas.push_back(std::move(area));
  }
  const Table data = game_.data();
  const bool oneRamp = PaletteFX::ensureZones(std::nullopt).has_value();
  for (Area& area : areas) {
    area.tiles = tilesOf(area.map);
    // Baked tiles go without colours here unless zones are in force even when none are asked for.
    // A palette name that leads to nothing falls back to grays.
    if (oneRamp || !area.tiles || !area.tiles->baked())
      area.colors = PaletteFX::pal(data, paletteNameFor(data, overworld, area.map)).value_or(PaletteFX::GRAYS);
  }
  return areas;
}

// The player's map colours the void as well, so the others only stand out from that. Hues pass into one another a cell
// at a time: a straight line between them would run through trees and hedges.
void WorldPicture::layZones(const std::vector<Area>& areas, Size view) {
  const Area& here = areas.front();
  zones_ = {{here.colors, 0, 0, 1.0 * view.width, 1.0 * view.height}};
  std::vector<const Area*> others;
  // Areas coloured like the player's map, and that map itself, are already covered by the first
  // zone.
  for (const Area& area : areas)
    if (area.colors != here.colors) others.push_back(&area);
  for (const Area* area : others) {
    // The rectangles shrink cell by cell and lie over one another: grown by 2, 1 and 0 cells, then
    // shrunk by 1, each nearer to the area's own hue. The plain colours follow, shrunk by 2. Where
    // either side has no colours, that last zone is laid alone.
    for (int step = 0; here.colors && area->colors && step < HUE_STEPS; step++)
      layZone(zones_, grown(placeOnCanvas(*area), HUE_REACH - step * Cell::PIXELS), mixed(here, *area, step));
    layZone(zones_, grown(placeOnCanvas(*area), -HUE_REACH), area->colors);
  }
  // Pairs are tried both ways round because layHuesBetween() takes just the order in which the
  // second lies to the right or below.
  for (const Area* one : others)
    for (const Area* other : others)
      if (one->colors && other->colors && one->colors != other->colors) layHuesBetween(zones_, *one, *other);
  // A single zone without colours would change nothing, so an empty list stands for it.
  if (zones_.size() == 1 && !here.colors) zones_.clear();
}

ListOf<Entity> WorldPicture::playersInSight() const {
  ListOf<Entity> players(Table::make());
  if (const OnlineOverworld* server = OnlineOverworld::of(game_))
    for (const Table& player : server->drawPlayers()) players.append(player);
  return players;
}

bool WorldPicture::drawnByPipeline(const Table& overworld, const Table& otherPlayers, Size view) {
  const auto pipeline = Pipelines::worldPipeline();
  if (!pipeline) return false;
  Renderer& renderer = game_.renderer();
  const Size window = DisplayMetrics::measure().pixels;
  const Table context = Table::make({{"overworld"_n, overworld},
                                     {"camera"_n, overworld.get("camera"_n)},
                                     {"viewWidth"_n, view.width},
                                     {"viewHeight"_n, view.height},
                                     {"width"_n, window.width},
                                     {"height"_n, window.height},
                                     {"animFrame"_n, TileAnimation::animFrame()}});
  // The plates are added before the pipeline draws, since it sees nothing but this context.
  OnlineNameplates::offerTo(context, OnlineNameplates::collect(otherPlayers), game_.face(), overworld, window);
  const Value picture = Pipelines::drawWorld(pipeline->id, context);
  // If the override isn't accepted, the false sends drawWorldPass() on to draw the world itself.
  return renderer.setWorldOverride(Pipelines::worldPresent(picture, context));
}

}  // namespace kirvane
