/*
 * Gathers who is in view from the areas' records and draws them in layers. `gather` gives each
 * entity a look, a sprite and a foot on the canvas, and sorts the result from back to front.
 * `draw` then lays shadows and ground effects flat, and bodies, bubbles and whatever `drawAbove`
 * adds on top, upright where the ground is tilted. The figures hold plain pointers to the areas
 * and to the sprites in `sprites_`, so the areas must outlive them and `clear` must not come
 * between the two calls.
 */
#include "world/picture/Figures.h"

#include <algorithm>
#include <cmath>

#include "base/Logger.h"
#include "base/Method.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "display/Renderer.h"
#include "display/Tilt.h"
#include "hooks/ModTag.h"
#include "render/PictureCache.h"
#include "render/tiles/TileRenderer.h"

namespace kirvane {
namespace {

constexpr double CELL = Cell::PIXELS, TILE = TileMap::TILE;
constexpr Point GROUND = SpriteRenderer::GROUND;

constexpr const char* SHADOW = "assets/generated/fx/shadow.png";  // its top left quarter
constexpr const char* EMOTES = "assets/generated/emotes.png";
constexpr const char* HEAL_MACHINE = "assets/generated/fx/heal_machine.png";  // the monitor above a ball

// From the feet of the player at the counter. The balls lie in two columns.
constexpr Point MONITOR{-28, -56}, FIRST_BALL{-32, -49};
constexpr int BALL_ROW = 5, MOST_BALLS = 6;

// An effect's picture in the greys of a sprite; none when the cartridge has none.
Image effect(const std::string& path, const ObjectPalette& palette = PaletteFX::dmgObj()) {
  // The key has the palette's group name but not its colours, so two palettes with different
  // colours need different names, or the second would get the first one's picture.
  static PictureCache effects;
  return effects.tryGet(path + palette.group, [&] { return SpriteRenderer::obpImage(path, palette); });
}

// Draws what belongs to one figure. On the flat canvas the zones colour it later; upright it colours itself.
class FigureDrawing {
 public:
  FigureDrawing(const Figure& figure, bool upright) : figure_(figure), area_(*figure.area), upright_(upright) {}

  void shadow() const {
    // The test is for a value, not for a height above 0, so a hop that is just at 0 keeps its
    // shadow.
    const Image quarter = figure_.entity.hopHeight() ? effect(SHADOW) : Image();
    if (!quarter) return;
    // A scale of -1 draws back towards the foot from the far side, so the four mirrored quarters
    // meet there.
    for (const double across : {1, -1})
      for (const double down : {1, -1})
        Graphics::draw(quarter, {figure_.foot.x - across * TILE, figure_.foot.y - down * TILE, across, down});
  }

  void body(const std::vector<EffectPiece>& held) const {
    const Entity& entity = figure_.entity;
    // In ADVANCED every sprite has colours of its own, whatever it stands on.
    if (!PaletteFX::usesGbcPack() || PaletteFX::forcesRawGrays()) colorThrough(PaletteFX::shader());
    const Appearance& look = figure_.look;
    figure_.sprite->draw({entity.px() + look.lift.x, entity.py() + look.lift.y}, area_.camera, look.pose);
    for (const EffectPiece& piece : held)
      figure_.sprite->drawTile(piece.path, onCanvas(piece.at), piece.mirrored, piece.part);
    // Whoever is off the ground has no grass over their feet. Somebody walking is between two
    // cells, so both are asked.
    if (!area_.tiles || entity.hopHeight() || look.offTheGround()) return;
    grassOverFeet(entity.cell());
    if (const auto target = entity.target()) grassOverFeet(*target);
  }

  void onTheGround(const EffectPiece& piece, const Table& data) const {
    const ObjectPalette palette = piece.tile ? colorsOfTile(*piece.tile, data) : PaletteFX::dmgObj();
    if (const Image image = effect(piece.path, palette)) overlay(image, piece.part, onCanvas(piece.at));
  }

  // Bubbles are counted from 1.
  void bubble(int number) const {
    const Image sheet = effect(EMOTES);
    // Numbers without a full cell on the sheet draw nothing; number 3 is cut from 2 * CELL.
    if (!sheet || number < 1 || number > sheet.width() / CELL) return;
    const Point head = figure_.sprite->getScreenOrigin({figure_.entity.px(), figure_.entity.py()}, area_.camera);
    overlay(sheet, {(number - 1) * CELL, 0, CELL, CELL}, {figure_.foot.x - CELL / 2, head.y - CELL});
  }

  void healingMachine(const Table& healing) const {
    constexpr ShadePalette DIMMED{PaletteFX::GRAYS[0], PaletteFX::GRAYS[1], PaletteFX::GRAYS[0], PaletteFX::GRAYS[3]};
    const bool lit = healing.get("lit"_n).truthy();
    const Image lights = effect(HEAL_MACHINE, lit ? PaletteFX::dmgObj() : ObjectPalette{DIMMED, "dimmed"});
    if (!lights) return;
    const Point foot = figure_.foot;
    overlay(lights, {0, 0, TILE, TILE}, {foot.x + MONITOR.x, foot.y + MONITOR.y});
    // Ball 3 is in column 3 % 2 = 1 and row 3 / 2 = 1, so it lies TILE - 32 pixels across from the
    // foot and 5 - 49 = -44 down. Balls beyond MOST_BALLS are not drawn.
    for (int ball = 0; ball < std::min(healing.get("balls"_n).integer(), MOST_BALLS); ++ball)
      overlay(lights, {0, TILE, TILE, TILE},
              {foot.x + FIRST_BALL.x + ball % 2 * TILE, foot.y + FIRST_BALL.y + ball / 2 * BALL_ROW});
  }

 private:
  ObjectPalette colorsOfTile(int tile, const Table& data) const {
    const std::string mapId = area_.map.id(), tileset = area_.map.def().get("tileset"_n).text();
    const auto group = PaletteFX::worldGroupAt(tileset, mapId, tile);
    const auto colors = PaletteFX::worldGroupColors(data, tileset, mapId);
    // Greys when the zones will colour the ground later, and also when the tile has no colours to
    // be found.
    if (area_.colors || !group || !colors) return {PaletteFX::GRAYS, "ground"};
    // The name becomes part of the key in `effect`, so each map and darkness gets its own picture.
    // The tile is not in it: a picture has to keep to one tile, as both halves of the tree do.
    return {colors->at(*group), "ground:" + mapId + PaletteFX::darkKey()};
  }

  Point onCanvas(Point at) const { return {std::floor(at.x - area_.camera.x), std::floor(at.y - area_.camera.y)}; }

  void colorThrough(const Shader& shader) const {
    if (!upright_ || !area_.colors) return;
    Graphics::setShader(shader);
    PaletteFX::sendColors(shader, *area_.colors);
  }

  // Sprites in their hardware colours are drawn again after the zones, and would then cover whatever covered them.
  bool coversRedraws() const { return PaletteFX::usesSpriteObp() && area_.colors; }

  void grassOverFeet(Cell cell) const {
    // The blades of a cell that is being left downwards would sweep over the face.
    const bool atTheFeet = figure_.entity.py() + GROUND.y - TILE <= cell.y * CELL + TILE;
    if (!atTheFeet || !area_.map.isGrassCell(cell)) return;
    if (upright_ && !area_.tiles->baked()) {
      colorThrough(PaletteFX::keyedShader());
      return area_.tiles->drawCellBottomRaw(cell.x, cell.y, area_.camera);
    }
    area_.tiles->drawCellBottom(cell.x, cell.y, area_.camera);
    if (coversRedraws()) area_.tiles->markCellBottomRedraw(cell.x, cell.y, area_.camera, *area_.colors);
  }

  void overlay(const Image& image, const Rect& part, Point at) const {
    colorThrough(PaletteFX::shader());
    Graphics::draw(image, part, {at.x, at.y});
    // Marked with the same part and place, so that the overlay comes out again above the redrawn
    // sprites.
    if (coversRedraws()) PaletteFX::markSpriteRedraw({image, part, at.x, at.y, 1, area_.colors});
  }

  const Figure& figure_;
  const Area& area_;
  bool upright_;
};

// Those who block a cell are mostly among the people as well. The player comes last, and so stands in front of whoever
// shares their row.
std::vector<Entity> presentHere(const Table& overworld, const ListOf<Entity>& otherPlayers) {
  const Entity player(overworld.get("player"_n));
  std::vector<Entity> present = recordsOf<Entity>(overworld.table("npcs"_n));
  for (Entity& entity : recordsOf<Entity>(overworld.table("entities"_n))) {
    const auto same = [&](const Entity& other) { return other.is(entity); };
    // The player is left out here and added at the end, and `present` grows as it goes, so that a
    // record that is listed twice is drawn once.
    if (!same(player) && std::ranges::none_of(present, same)) present.push_back(std::move(entity));
  }
  for (const Entity& other : otherPlayers) present.push_back(other);
  if (!player.absent()) present.push_back(player);
  return present;
}

}  // namespace

// Only the first area takes the people of the overworld; the others bring their own `npcs`. The
// sort is stable, so figures with the same foot height keep the order in which they were gathered,
// and the player stays last among the first area's.
std::vector<Figure> Figures::gather(const Table& data, const Table& overworld, const ListOf<Entity>& otherPlayers,
                                    const std::vector<Area>& areas, Size view) {
  const Value player = overworld.get("player"_n);
  std::vector<Figure> figures;
  for (const Area& area : areas) {
    for (const Entity& entity :
         &area == &areas.front() ? presentHere(overworld, otherPlayers) : recordsOf<Entity>(area.npcs)) {
      Appearance look = entity.is(player) ? Appearance::ofPlayer(data, overworld) : Appearance::of(entity);
      const SpriteRenderer* sprite = spriteOf(data, entity, look.spriteId);
      // A missing sheet or a finished departure takes the figure out, and with it its shadow and
      // bubble.
      if (!sprite || look.gone) continue;
      const Point foot{std::floor(entity.px() - area.camera.x) + GROUND.x,
                       std::floor(entity.py() - area.camera.y) + GROUND.y};
      const Size size = sprite->frameSize();
      // A bubble may stand on top of it.
      if (Tilt::onGround(foot, view, std::max(size.width, size.height) + CELL))
        figures.push_back({entity, &area, sprite, std::move(look), foot});
    }
  }
  // Who flies is in front of all who stand.
  std::ranges::stable_sort(figures, {},
                           [](const Figure& figure) { return std::pair(figure.look.lift.y < -CELL, figure.foot.y); });
  return figures;
}

const SpriteRenderer* Figures::spriteOf(const Table& data, Entity entity, const std::string& spriteId) {
  // A player's follower brings its own.
  if (entity.get("onlineFollower"_n).truthy()) return objectOf<SpriteRenderer>(entity.get("sprite"_n));
  // An entry is made even when nothing can be loaded, and then stays empty, so a missing sheet is
  // logged once and not in every frame until `clear`. An empty sprite id gets such an entry
  // without a word. Entries of a std::map stay where they are, so the pointers given out survive
  // later ones.
  const auto [entry, isNew] = sprites_.try_emplace({spriteId, entity.id()});
  auto& [ids, sprite] = *entry;
  if (isNew && !ids.first.empty()) {
    try {
      const Table def = Data(data).sprites().table(Value(ids.first));
      if (def.absent()) throw Error("the dataset has no such sprite");
      sprite = Held<SpriteRenderer>::make(def, ids.second);
    } catch (const std::exception& error) {
      const std::string bringer = entity.def().get("owner"_n).text();
      Logger::error("%ssprite %s cannot be drawn: %s",
                    bringer.empty() ? ModTag::record(ids.first) : "[" + bringer + "] ", ids.first, error.what());
    }
  }
  if (!sprite) return nullptr;
  entity.set("sprite"_n, sprite->face());
  return sprite->operator->();
}

void Figures::draw(Renderer& renderer, const Table& data, const Table& overworld, const std::vector<Figure>& figures,
                   Size view, const std::function<void()>& drawAbove) {
  const bool upright = renderer.tilted();
  const auto standing = [&](const Figure& figure, const auto& drawPart) {
    const Graphics::Scope scope;
    if (upright) {
      // Moved, but never scaled: pixel art does not survive that.
      const Tilt::GroundPoint landed = Tilt::groundPoint(figure.foot, view);
      // A foot at (80, 100) that lands at (83.4, 96.6) moves the figure by (3, -3), so its pixels
      // stay on the grid.
      Graphics::translate(std::round(landed.x - figure.foot.x), std::round(landed.y - figure.foot.y));
    }
    drawPart(FigureDrawing(figure, upright));
  };

  // All shadows come before the first body, so that nobody's shadow falls on somebody else.
  for (const Figure& figure : figures) FigureDrawing(figure, false).shadow();
  // The machine's lights, a falling tree and dust are part of the ground.
  const Table healing = overworld.table("healAnim"_n), emote = overworld.table("emote"_n);
  const auto isPlayer = [player = overworld.get("player"_n)](const Figure& figure) { return figure.entity.is(player); };
  // The player lends the foot to the healing machine and the camera to the other effects, so
  // neither is drawn when the player isn't among the figures.
  if (const auto player = std::ranges::find_if(figures, isPlayer); player != figures.end()) {
    const FigureDrawing flat(*player, false);
    if (!healing.absent()) flat.healingMachine(healing);
    for (const EffectPiece& piece : groundPieces(overworld)) flat.onTheGround(piece, data);
  }

  if (upright) renderer.beginUprightPass();
  for (const Figure& figure : figures) {
    const auto held = isPlayer(figure) ? anglerPieces(overworld) : std::vector<EffectPiece>();
    standing(figure, [&](const FigureDrawing& drawing) { drawing.body(held); });
  }
  // A round of its own after all the bodies, so that no one in front covers a bubble.
  for (const Figure& figure : figures)
    if (figure.entity.is(emote.get("npc"_n)))
      standing(figure, [&](const FigureDrawing& drawing) { drawing.bubble(emote.get("bubble"_n).integer(1)); });
  drawAbove();
  if (upright) renderer.endUprightPass();
}

}  // namespace kirvane
