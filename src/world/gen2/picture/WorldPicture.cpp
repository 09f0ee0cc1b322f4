/*
 * Draws one frame of the overworld: the ground of the player's map and its neighbours, the figures
 * on it, and the flashes and fades over everything. `draw` advances the animation, drops pictures
 * that no longer fit, aims the camera and gathers the areas in view. A mod's pipeline may then
 * paint the world; if there is none or it yields no picture, `drawWorld` paints it, flat or
 * tilted. Grounds are kept by map id between frames, and areas only borrow them, so nothing may
 * free them before the frame ends.
 */
#include "world/gen2/picture/WorldPicture.h"

#include "base/Logger.h"
#include "base/Tables.h"
#include "core/Assets.h"
#include "core/StateStack.h"
#include "display/Camera.h"
#include "display/CanvasHandle.h"
#include "display/Pipelines.h"
#include "display/Tilt.h"
#include "display/WorldLayout.h"
#include "display/gen2/PipelineActors.h"
#include "hooks/ModTag.h"
#include "host/Clock.h"
#include "map/gen2/Context.h"
#include "render/color/GbcPalette.h"
#include "render/tiles/TileAnimation.h"
#include "world/gen2/Entry.h"
#include "world/gen2/MapEffects.h"

namespace kirvane::gen2 {

namespace {

// The margin is two cells on every side: a map ten cells wide counts until the view's left edge is
// twelve cells from the map's own.
bool reachesIntoView(const Map& map, Point camera, Size view) {
  constexpr double REACH = 2 * Cell::PIXELS;  // of somebody who stands at its edge
  return camera.x + view.width > -REACH && camera.x < map.widthCells() * Cell::PIXELS + REACH &&
         camera.y + view.height > -REACH && camera.y < map.heightCells() * Cell::PIXELS + REACH;
}

}  // namespace

// Sides are even, so that the camera's middle is a whole pixel. What no canvas could hold is shown closer.
WorldPicture::Layout WorldPicture::layOut(Size room, double scale) {
  const int largest = std::min(Graphics::largestSide(), WorldLayout::LARGEST_SIDE);
  const double growth = Tilt::active() ? Tilt::viewGrowth() : 1;
  // A larger scale needs a smaller view, so this climbs until the view fits: 0.25, 0.5, 1, 2, 3.
  for (;; scale = scale < 1 ? scale * 2 : scale + 1) {
    // Rounds up, so that the view covers the room. A length of 1001 at scale 3 without tilt gives
    // 334, which spans 1002 units, and the origin becomes floor(-0.5) = -1.
    const auto side = [&](int length) {
      return std::max(2, 2 * static_cast<int>(std::ceil(length / scale * growth / 2)));
    };
    const Size view{side(room.width), side(room.height)};
    if (std::max(view.width, view.height) > largest) continue;
    return {view,
            scale,
            {std::floor((room.width - view.width * scale) / 2), std::floor((room.height - view.height * scale) / 2)}};
  }
}

// Mods draw along, and one may end the world meanwhile: the frame needs its pictures to the end.
void WorldPicture::draw(Size room, double scale) {
  // A mod that calls back into `draw` during a frame gets nothing, instead of a second frame
  // inside the first.
  if (std::exchange(drawing_, true)) return;
  const auto finish = [&] {
    drawing_ = false;
    if (std::exchange(releaseIsDue_, false)) release();
  };
  // An error goes on to the caller, but the flag has to fall first: left up, it would turn every
  // later `draw` away and put off every `release`.
  try {
    const Graphics::Scope scope;
    Graphics::setColor(WHITE);
    tickAnimation();
    // Old grounds go before `areasInView` hands out plain pointers to those that remain.
    forgetWhatIsStale();
    const Layout layout = layOut(room, scale);
    const std::vector<Area> areas = areasInView(aimCamera(layout.view), layout.view);
    figures_.gather(areas, MapColors(world_.game().data(), world_.daytime()), layout.view, TileAnimation::animFrame());
    if (!drawnByPipeline(room, layout)) drawWorld(areas, room, layout);
    drawVeils(room);
  } catch (const std::exception&) {
    finish();
    throw;
  }
  finish();
}

void WorldPicture::release() {
  // During a frame this only leaves a note, and `finish` in `draw` calls again once the flag is
  // down.
  releaseIsDue_ = drawing_;
  if (releaseIsDue_) return;
  figures_.clear();
  grounds_.clear();
  border_ = {};
  canvas_.release();
  tilted_.reset();
}

void WorldPicture::tickAnimation() {
  const double now = monotonicSeconds();
  // The first draw has no earlier time to count from, so no time passes in it.
  TileAnimation::tick(now - std::exchange(drawnAt_, now).value_or(now));
}

void WorldPicture::forgetWhatIsStale() {
  const std::pair now{Assets::revision(), GbcPalette::revision()};
  if (std::exchange(madeFor_, now) != now) {
    figures_.clear();
    grounds_.clear();
  }
  const Map map = world_.map();
  if (drawnMap_.is(map)) return;
  const auto neighbors = recordsOf<Neighbor>(Table(world_.get("neighbors"_n)));
  const auto around = [&](const auto& isIt) { return std::ranges::any_of(neighbors, isIt, &Neighbor::map); };
  // The border learns whether the map just left is a neighbour of the new one, so this must run
  // before `drawnMap_` is replaced.
  border_.mapChanged(around([&](const Map& other) { return other.is(drawnMap_); }), TileAnimation::animFrame());
  figures_.clear();
  // Grounds of the new map and its neighbours stay, so a walk across a seam does not load them
  // again.
  std::erase_if(grounds_, [&](const auto& ground) {
    return ground.first != map.id() && !around([&](const Map& other) { return other.id() == ground.first; });
  });
  drawnMap_ = map;
}

// On whole pixels, so that maps, people and the grass over them all move at once.
Point WorldPicture::aimCamera(Size view) {
  const Npc player = world_.player();
  Camera camera;
  camera.follow({player.px(), player.py() - world_.effects().shake()}, view);
  // Rounds down on both sides of zero: -0.5 becomes -1, where cutting off the fraction would give
  // 0 and make the picture stick for a pixel.
  const Point corner{std::floor(camera.x), std::floor(camera.y)};
  with(world_.face().ensure("camera"_n), {{"x"_n, corner.x}, {"y"_n, corner.y}});
  with(world_.face(), {{"viewW"_n, view.width}, {"viewH"_n, view.height}});
  return corner;
}

Ground* WorldPicture::groundOf(const Map& map) {
  const Table data = world_.game().data();
  const auto [entry, isNew] = grounds_.try_emplace(map.id());
  try {
    // When this fails the entry stays behind empty, so the loading and the error message are not
    // repeated in every frame. It is tried again after the entry has been dropped.
    if (isNew) entry->second = std::make_unique<Ground>(data, map);
  } catch (const std::exception& error) {
    Logger::error("%smap %s cannot be drawn: %s", ModTag::record(map.id()), map.id(), error.what());
  }
  if (entry->second) entry->second->prepare(map, MapColors(data, world_.daytime()), TileAnimation::animFrame());
  return entry->second.get();
}

std::vector<Area> WorldPicture::areasInView(Point camera, Size view) {
  // The player's map has to be first: `gather` and `drawWorld` both take the front area for it.
  std::vector<Area> areas{{world_.map(), camera, groundOf(world_.map())}};
  for (const Neighbor& neighbor : ListOf<Neighbor>(world_.get("neighbors"_n))) {
    // The neighbour's own pixels count from its corner. With the camera at 300 and an offset of
    // 320 its camera is at -20, so the map begins 20 pixels into the view.
    const Point itsCamera{camera.x - neighbor.offset().x, camera.y - neighbor.offset().y};
    const Map map = neighbor.map();
    if (!map.absent() && reachesIntoView(map, itsCamera, view)) areas.push_back({map, itsCamera, groundOf(map)});
  }
  return areas;
}

void WorldPicture::drawWorld(const std::vector<Area>& areas, Size room, const Layout& layout) {
  const Size view = layout.view;
  const bool tilts = Tilt::active();
  if (!tilts && tilted_) tilted_->release();
  const Canvas canvas = canvas_.fit(view);
  {
    const Graphics::Scope scope;
    Graphics::reset();
    Graphics::setTarget(canvas);
    const Area& here = areas.front();
    border_.draw(here.ground, Context(world_.game()).options().voidFill(), here.camera, view,
                 TileAnimation::animFrame());
    // Runs backwards, so that the player's map is painted last and lies over its neighbours.
    for (auto area = areas.rbegin(); area != areas.rend(); ++area)
      if (area->ground) area->ground->draw(area->camera, view);
    figures_.drawOnTheGround();
    // On flat ground the figures belong in the same canvas. On tilted ground they would be tipped
    // over with it, so they are drawn later, upright.
    if (!tilts) figures_.drawStanding({});
  }
  const Placed flat{.rect = {layout.origin.x, layout.origin.y}, .unitsPerPixel = {layout.scale, layout.scale}};
  if (!tilts) return Graphics::draw(canvas, flat.placement());

  // The far corners of the room lie beyond the ground.
  Graphics::fill(Rect::of(room), BLACK);
  if (!tilted_) tilted_.emplace(Surface::inPixels);
  // Tipping can fail. Then the canvas is drawn flat, and the figures get no tilted view, so that
  // their feet still meet the ground.
  const bool tipped = tilted_->draw(canvas, std::nullopt, flat, Graphics::scissor().value_or(Rect::of(room)));
  if (!tipped) Graphics::draw(canvas, flat.placement());
  const Graphics::Scope scope;
  Graphics::translate(layout.origin.x, layout.origin.y);
  Graphics::scale(layout.scale, layout.scale);
  figures_.drawStanding(tipped ? std::optional(view) : std::nullopt);
}

void WorldPicture::drawVeils(Size room) const {
  constexpr Color POISON{0.8f, 0.45f, 0.95f, 0.55f};
  const MapEffects& effects = world_.effects();
  // Under a text box the flash does not count down: it waits for that to close.
  if (effects.poisonFlashing() && world_.game().stack().count() == 0)
    Graphics::fill(Rect::of(room), GbcPalette::showsTrueColor() ? POISON : Color{0, 0, 0, 0.4f});
  if (effects.fadeLevel() == 0) return;
  Color veil = drawColor(GbcPalette::color(GbcPalette::DMG_SHADES, effects.tint() == MapEffects::Tint::white ? 0 : 3));
  veil.alpha = static_cast<float>(effects.fadeLevel());
  Graphics::fill(Rect::of(room), veil);
}

bool WorldPicture::drawnByPipeline(Size room, const Layout& layout) {
  const auto pipeline = Pipelines::worldPipeline();
  if (!pipeline) return false;
  const Table actors = Gen2PipelineActors::collect(figures_.groups());
  if (actors.absent()) return false;
  const Size window = DisplayMetrics::measure().pixels;
  const Table context = Table::make({{"overworld"_n, world_.face()},
                                     {"camera"_n, world_.get("camera"_n)},
                                     {"viewWidth"_n, layout.view.width},
                                     {"viewHeight"_n, layout.view.height},
                                     {"width"_n, window.width},
                                     {"height"_n, window.height},
                                     {"animFrame"_n, TileAnimation::animFrame()},
                                     {"actors"_n, actors},
                                     {"terrainAtlas"_n, terrain_.forMap(*this, world_.map())}});
  const Value drawn = Pipelines::drawWorld(pipeline->id, context);
  // Without a picture the answer is false and the caller draws the world itself. The picture is
  // stretched to the room: 1200 pixels across a room of 600 units are drawn at 0.5.
  const Canvas picture = CanvasHandle::canvasOf(Pipelines::worldPresent(drawn, context));
  if (picture)
    Graphics::draw(picture, {0, 0, 1.0 * room.width / picture.width(), 1.0 * room.height / picture.height()});
  return static_cast<bool>(picture);
}

std::optional<TerrainSource::Tiles> WorldPicture::tilesOf(const Table& map) {
  Ground* ground = groundOf(Map(map));
  return ground ? std::optional(ground->terrain()) : std::nullopt;
}

std::optional<TerrainSource::Frame> WorldPicture::animatedTile(const Table& map, int tile) {
  // Only looks among the grounds already there and loads none, unlike `tilesOf`, which also
  // prepares what it finds.
  const auto ground = grounds_.find(Map(map).id());
  return ground != grounds_.end() && ground->second ? ground->second->animatedTile(tile) : std::nullopt;
}

}  // namespace kirvane::gen2
