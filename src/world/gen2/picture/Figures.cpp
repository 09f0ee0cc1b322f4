/*
 * Collects the characters of the visible maps into one list, sorted from back to front, and paints
 * them with their shadows, grass, bubbles and the healing machine. gather has to run first in a
 * frame: it brings the palettes up to date, finds or makes the sprites and works out where the
 * feet are in the view. drawOnTheGround and drawStanding then go through that list, the second
 * shifting each figure when the view is tilted. groups offers the same list as tables, in the
 * pixels of the player's map.
 */
#include "world/gen2/picture/Figures.h"

#include <algorithm>

#include "base/Logger.h"
#include "base/Merge.h"
#include "base/Numbers.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "display/Tilt.h"
#include "hooks/ModTag.h"
#include "map/gen2/NpcFace.h"
#include "render/PictureCache.h"
#include "render/Tile.h"
#include "render/color/GbcPalette.h"
#include "script/gen2/Movement.h"
#include "world/gen2/Follower.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/Routines.h"
#include "world/gen2/field/Field.h"

namespace kirvane::gen2 {

namespace {

constexpr double CELL_SIDE = Cell::PIXELS;
constexpr Point FOOT = SpriteRenderer::GROUND;

// None for art that the cartridge lacks.
Image effectIn(const Value& path, const ObjectPalette& palette) {
  // The pictures are kept between calls under path, palette group and palette revision. The
  // colours themselves are not in the key, so two palettes for one path need different group
  // names.
  static PictureCache effects;
  if (path.absent()) return {};
  const ObjectPalette shown{GbcPalette::resolve(palette.colors),
                            palette.group + "|" + std::to_string(GbcPalette::revision())};
  return effects.tryGet(path.text() + shown.group, [&] { return SpriteRenderer::obpImage(path.text(), shown); });
}

// In true colour the shadow is black at 35 percent, so the ground shows through; otherwise it is a
// solid shade of the palette.
Color shadowColor() {
  return GbcPalette::showsTrueColor() ? Color{0, 0, 0, 0.35f} : drawColor(GbcPalette::color(GbcPalette::DMG_SHADES, 2));
}

}  // namespace

Table Figures::art() const {
  return world_.game().data().table("gen2MenuGfx"_n);
}

// Figures point to renderers that sprites_ owns, so both lists have to go together. The empty
// sprites_ also makes the next gather read the palettes again.
void Figures::clear() {
  figures_.clear();
  sprites_.clear();
}

// `areas` must not be empty, and its first entry has to be the map that the player is on: the
// player and the map's own characters are placed by its camera.
void Figures::gather(const std::vector<Area>& areas, const MapColors& colors, Size view, int64_t frame) {
  // The palettes are read again only at the first call, when the time of day has changed, or while
  // there are no sprites, as after clear.
  if (!colors_ || colors_->daytime() != colors.daytime() || sprites_.empty())
    for (int id = 0; id < std::ssize(palettes_); id++) palettes_[id] = colors.object(id);
  colors_ = colors;
  frame_ = frame;
  figures_.clear();
  const auto add = [&](const Npc& npc, const Area& area) {
    // The difference is rounded down before the foot is added: a px of 100.5 with the camera at 20
    // gives 80, so half pixels never reach the drawing.
    const Point foot{std::floor(npc.px() - area.camera.x) + FOOT.x, std::floor(npc.py() - area.camera.y) + FOOT.y};
    // Noted before the tests below, because drawFieldShow needs the player's foot even while the
    // player is hidden.
    if (npc.is(world_.player())) player_.foot = foot;
    // The margin of three cells keeps figures whose feet are just outside the view while other
    // parts of them may still reach into it.
    if (npc.hidden() || !Tilt::onGround(foot, view, 3 * CELL_SIDE)) return;
    if (const SpriteRenderer* sprite = spriteOf(npc)) figures_.push_back({npc, area, sprite, foot});
  };
  const Point camera = areas.front().camera;
  for (const Npc& ghost : ListOf<Npc>(world_.get("ghosts"_n))) {
    // A ghost's map is found by its camera: with the player's at 40 and an offset of 160 it must
    // be at -120. The match is exact, and a ghost whose map is not among the areas is left out.
    const Point itsCamera{camera.x - ghost.offset().x, camera.y - ghost.offset().y};
    if (const auto area = std::ranges::find(areas, itsCamera, &Area::camera); area != areas.end()) add(ghost, *area);
  }
  for (const Npc& npc : world_.npcs()) add(npc, areas.front());
  // The player comes last, and so stands in front of whoever shares their row.
  add(world_.player(), areas.front());
  // The sort has to be stable. Only then do figures with equal foot y keep the order in which they
  // were added, on which the player's place in front rests.
  std::ranges::stable_sort(figures_, {}, [](const Figure& figure) { return figure.foot.y; });
}

SpriteRenderer* Figures::spriteOf(Npc npc) {
  const ObjectPalette& palette = palettes_[npc.paletteId()];
  const Table def = npc.spriteDef();
  if (def.absent()) {
    // Without a definition the character must bring its own renderer in its "sprite" field. If
    // there is none, the result is null and gather leaves the character out.
    auto* brought = objectOf<SpriteRenderer>(npc.get("sprite"_n));
    if (brought) brought->setObjPalette(palette.colors, palette.group);
    return brought;
  }
  const std::string id = npc.id();
  // The sprite id is part of the key, so a character that changes its looks gets a new renderer
  // and does not keep the old one.
  const auto [entry, isNew] = sprites_.try_emplace(id + "|" + npc.spriteId());
  auto& sprite = entry->second;
  try {
    // Tried only when the entry is new. After a failure the entry stays empty, so the error is
    // logged once and later frames return null without another try, until clear.
    if (isNew) sprite = Held<SpriteRenderer>::make(def, id);
  } catch (const std::exception& error) {
    Logger::error("%ssprite %s cannot be drawn: %s", ModTag::record(npc.spriteId()), npc.spriteId(), error.what());
  }
  if (!sprite) return nullptr;
  (*sprite)->setObjPalette(palette.colors, palette.group);
  // The character gets the renderer's face, so that code which holds only its table can reach the
  // sprite.
  npc.set("sprite"_n, sprite->face());
  return sprite->operator->();
}

// Later cases win over earlier ones: a spin replaces the walking pose, and a shake replaces
// everything, the facing included.
Pose Figures::poseOf(const Npc& npc) const {
  constexpr Direction SPIN[] = {Direction::down, Direction::right, Direction::up, Direction::left};
  // A spin timer of 9 gives 9 / 4 = 2, which is up. A bouncing monster shows picture 0 in frames 0
  // to 15 and picture 1 in frames 16 to 31.
  constexpr int SPIN_FRAMES = 4, BOUNCE_FRAMES = 16;
  Pose pose{npc.facing(), npc.walkPhase() == 1, npc.stepFlip()};
  if (const auto timer = npc.spinTimer()) pose = {SPIN[flooredMod(*timer / SPIN_FRAMES, 4)]};
  // A monster's two pictures are no two directions.
  if (npc.spriteDef().get("spriteType"_n).is("KIRVANE_SPRITE"))
    pose.frameOverride = npc.movement() == movementType("STILL") ? 0 : frame_ / BOUNCE_FRAMES % 2;
  if (const auto timer = npc.shakeTimer()) {
    // Odd steps show the second picture, and step 3 mirrors it, so steps 1 and 3 lean to opposite
    // sides.
    const int index = Movement::treeShakeIndex(*timer);
    pose = {.forceFlip = index == 3, .frameOverride = index % 2};
  }
  return pose;
}

void Figures::drawOnTheGround() const {
  for (const Figure& figure : figures_) {
    const Point foot = figure.foot;
    // The test is whether there is a hop at all, so a height of 0 during one still has a shadow.
    // The three bars, 8, 12 and 8 wide, make a flat oval five pixels high around the foot.
    if (figure.npc.hopHeight())
      for (const Rect& part : {Rect{-4, -2, 8, 1}, Rect{-6, -1, 12, 3}, Rect{-4, 2, 8, 1}})
        Graphics::fill({foot.x + part.x, foot.y + part.y, part.width, part.height}, shadowColor());
    // drawHealMachine reads the healing state without a test of its own, so it may be called only
    // behind this one.
    if (world_.effects().healing() && figure.npc.is(world_.player())) drawHealMachine(figure);
  }
}

void Figures::drawStanding(const std::optional<Size>& tiltedView) const {
  const auto standing = [&](const Figure& figure, void (Figures::*draw)(const Figure&) const) {
    if (!tiltedView) return (this->*draw)(figure);
    // Moved, but never scaled: pixel art does not survive that.
    const Graphics::Scope scope;
    // Only the foot is projected, and the whole figure moves by the rounded difference. All parts
    // of it thus stay together on whole pixels.
    const Tilt::GroundPoint landed = Tilt::groundPoint(figure.foot, *tiltedView);
    Graphics::translate(std::round(landed.x - figure.foot.x), std::round(landed.y - figure.foot.y));
    (this->*draw)(figure);
  };
  // Three passes, so that the field show covers every body, and a bubble is not hidden by a figure
  // standing further in front.
  for (const Figure& figure : figures_) standing(figure, &Figures::drawBody);
  standing(player_, &Figures::drawFieldShow);
  const MapEffects::Emote& emote = world_.effects().emote();
  for (const Figure& figure : figures_)
    if (emote.frames > 0 && figure.npc.is(emote.over)) standing(figure, &Figures::drawBubble);
}

void Figures::drawBody(const Figure& figure) const {
  const Npc& npc = figure.npc;
  // A mod may take over the drawing of any character but the player, who is not even asked about.
  if (!npc.is(world_.player()) && NpcFace::drawnByMod(npc, figure.area.camera)) return;
  const SpriteRenderer& sprite = *figure.sprite;
  // y grows downwards, so a hop is subtracted: an offset of 0 and a height of 6 give a lift of -6.
  const int lift = npc.spriteYOffset() - npc.hopHeight().value_or(0);
  Point at{npc.px(), npc.py() + lift};
  // A big figure covers two by two cells. Its right side is the left one mirrored, and it takes
  // neither a pose nor grass.
  if (npc.big()) {
    // Its sheet has the upper and the lower half of its left side.
    for (const int right : {0, 1})
      for (const int lower : {0, 1})
        sprite.draw({at.x + right * CELL_SIDE, at.y + lower * CELL_SIDE}, figure.area.camera,
                    {.forceFlip = right == 1, .frameOverride = lower});
    return;
  }
  // What has only one picture shakes by moving.
  if (const auto timer = npc.shakeTimer(); timer && npc.spriteDef().get("frames"_n).integer() < 2)
    at.x += std::array{0, -1, 0, 1}[Movement::treeShakeIndex(*timer)];
  // Without a fishing sheet the player keeps the usual sprite, rod or no rod.
  if (world_.routines().fishing && npc.is(world_.player()) && !fishingSheet().absent())
    drawAngler(figure, at, poseOf(npc));
  else
    sprite.draw(at, figure.area.camera, poseOf(npc));
  // Whoever is lifted or hopping is clear of the blades, so grass is drawn only at a lift of
  // exactly 0.
  if (lift == 0) drawGrass(figure);
}

// The female sheet is used where there is one; otherwise both share the general one, which may be
// absent too.
Value Figures::fishingSheet() const {
  const Table emotes = art().table("emotes"_n);
  const Value hers = world_.save().isFemale() ? emotes.get("fishingFemale"_n) : Value();
  return hers.absent() ? emotes.get("fishing"_n) : hers;
}

// The sheet has the lower half of the player looking down, up and left, and then the rod upright and held out left.
void Figures::drawAngler(const Figure& figure, Point at, Pose pose) const {
  constexpr Point RODS[] = {{1, 14}, {6, -6}, {-5, 7}, {13, 7}};  // by direction, from the player's corner
  const SpriteRenderer& sprite = *figure.sprite;
  const std::string sheet = fishingSheet().text();
  // The facing serves as an index, so the order of RODS must follow the values of Direction.
  const Point corner = sprite.getScreenOrigin(at, figure.area.camera), rod = RODS[static_cast<int>(pose.facing)];
  const bool right = pose.facing == Direction::right, sideways = right || pose.facing == Direction::left;
  // On foot only the upper half comes from the sprite and the lower from the sheet. While surfing
  // or cycling the sprite is drawn whole, and just the rod is added.
  pose.topHalf = !world_.isSurfing() && !world_.isCycling();
  sprite.draw(at, figure.area.camera, pose);
  if (pose.topHalf)
    sprite.drawTile(sheet, {corner.x, corner.y + TILE}, right,
                    Rect{0, 1.0 * TILE * (sideways ? 2 : static_cast<int>(pose.facing)), CELL_SIDE, TILE});
  // The rod is in the fourth row of tiles, upright in the first column and held sideways in the
  // second. Looking right uses the left picture, mirrored.
  sprite.drawTile(sheet, {corner.x + rod.x, corner.y + rod.y}, right,
                  Rect{sideways ? 1.0 * TILE : 0, 3 * TILE, TILE, TILE});
}

void Figures::drawGrass(const Figure& figure) const {
  const Npc& npc = figure.npc;
  const Area& area = figure.area;
  const std::optional<Cell> target = npc.target();
  // During a step both the cell being left and the one being entered can cover the feet. Without a
  // target the list holds the same cell twice, and the return below keeps its blades from being
  // drawn a second time.
  for (const Cell cell : {npc.cell(), target.value_or(npc.cell())}) {
    // The blades of a cell that is being left downwards would sweep over the face.
    const bool atTheFeet = npc.py() + FOOT.y - TILE <= cell.y * CELL_SIDE + TILE;
    if (area.ground && atTheFeet && area.map.isGrassCell(cell)) area.ground->drawBlades(cell, area.camera);
    if (!target) return;
  }
  // Only a walking character gets this far. The rustle goes by the cell being entered, so it does
  // not show on a step out of the grass.
  if (!area.map.isGrassCell(*target)) return;
  const Image rustle = effectIn(art().table("emotes"_n).get("grassRustle"_n), palettes_[MapColors::TREE_PALETTE]);
  if (!rustle) return;
  // One number moves the two halves both apart and down: at 3 they are 3 pixels to either side of
  // the foot and 6 - 3 = 3 above it.
  const int apart = npc.midStride();
  for (const double side : {-1.0, 1.0})
    Graphics::draw(rustle, {figure.foot.x + side * apart, figure.foot.y - 6 + apart, side});
}

void Figures::drawFieldShow(const Figure& player) const {
  // There are no colours before the first gather, and then nothing is drawn.
  if (colors_) world_.field().show().draw(player.foot, *colors_);
}

void Figures::drawBubble(const Figure& figure) const {
  const Table emotes = art().table("emotes"_n);
  // Emotes are numbered from 0 but the list is read from 1, so number 0 takes entry 1.
  const Value name = emotes.table("order"_n).get(Value(world_.effects().emote().number + 1.0));
  // An unknown emote passes its absent name on as the path. effectIn answers that with an empty
  // image, and no bubble is drawn.
  const Image bubble = effectIn(name.absent() ? name : emotes.get(name), palettes_[MapColors::EMOTE_PALETTE]);
  // A big figure is two cells wide and its foot belongs to the left one, so the middle is half a
  // cell further right.
  const double middle = figure.foot.x + (figure.npc.big() ? CELL_SIDE / 2 : 0);
  if (bubble) Graphics::draw(bubble, {middle - CELL_SIDE / 2, figure.foot.y - 2 * CELL_SIDE});
}

// Places count from the player's feet. At a centre the machine stands behind the counter, elsewhere straight ahead.
void Figures::drawHealMachine(const Figure& player) const {
  constexpr Point FIRST_BALL[] = {{-32, -49}, {-8, -33}, {0, -33}}, MONITOR{4, -7};
  constexpr int BALL_ROW = 5;
  constexpr uint8_t DIMMED = 0xD8;
  const MapEffects::Healing& healing = *world_.effects().healing();
  const Table machine = art().table("healMachine"_n);
  const ShadePalette colors = readPalette(machine.get("palette"_n)).value_or(palettes_[0].colors);
  // Both states use the same sheet, so the group names must differ, or the cache would give the
  // lit picture for the dimmed one.
  const Image sheet =
      effectIn(machine.get("sheet"_n), healing.lit ? ObjectPalette{colors, "healing"}
                                                   : ObjectPalette{GbcPalette::remap(colors, DIMMED), "dimmed"});
  if (!sheet) return;
  // Clamped because the number is used as an index: anything above 2 takes the last place and
  // anything below 0 the first.
  const Point offset = FIRST_BALL[std::clamp(healing.machine, 0, 2)];
  const Point first{player.foot.x + offset.x, player.foot.y + offset.y};
  Graphics::draw(sheet, {0, 0, TILE, TILE}, {first.x + MONITOR.x, first.y + MONITOR.y});
  // The balls fill rows of two: ball 3 is in column 3 % 2 = 1 and row 3 / 2 = 1, five pixels below
  // the first.
  for (int ball = 0; ball < healing.balls; ball++)
    Graphics::draw(sheet, {TILE, 0, TILE, TILE}, {first.x + ball % 2 * TILE, first.y + ball / 2 * BALL_ROW});
}

// Each is a copy in the pixels of the player's map, with the fields that poses are made of.
Table Figures::groups() const {
  // Groups are made when their first member comes, so one without members is absent and not empty.
  Table groups = Table::make();
  for (const Figure& figure : figures_) {
    const Npc& npc = figure.npc;
    // This one is copied as it is, without the shift and the pose fields that the others get
    // below.
    if (npc.get("onlineFollower"_n).truthy()) {
      groups.ensure("follower"_n).append(Merge::shallowCopy(npc));
      continue;
    }
    // The offset brings a character of a neighbouring map into the player's coordinates: one
    // cell's width of offset adds 1 to cellX.
    const Point offset = npc.offset();
    const Table source =
        with(Merge::shallowCopy(npc), {{"px"_n, npc.px() + offset.x},
                                       {"py"_n, npc.py() + offset.y},
                                       {"cellX"_n, npc.cell().x + offset.x / CELL_SIDE},
                                       {"cellY"_n, npc.cell().y + offset.y / CELL_SIDE},
                                       {"animClock"_n, npc.get("strideClock"_n)},
                                       {"walkFrame"_n, npc.walkPhase()},
                                       {"spriteYOffset"_n, npc.spriteYOffset() - npc.hopHeight().value_or(0)}});
    // The first test that fits decides, so each figure lands in one group. A follower that is
    // walking goes to "follower" and not to "moving".
    if (npc.is(world_.player()))
      groups.set("player"_n, with(source, {{"fishing"_n, world_.routines().fishing}, {"fishSheet"_n, fishingSheet()}}));
    else if (npc.is(world_.follower().current()))
      groups.ensure("follower"_n).append(with(source, {{"authorityVisualMoving"_n, npc.moving()}}));
    else if (const std::string id = npc.get("id"_n).text(); id.starts_with("player:"))  // as online play names them
      groups.ensure("players"_n).set(Value(id), source);
    else if (id.starts_with("legendary:"))
      groups.ensure("legendary"_n).append(source);
    else if (npc.isStrengthBoulder() || npc.isSmashRock() || !npc.def().itemball().absent())
      groups.ensure("field"_n).append(source);
    else
      groups.ensure(npc.moving() ? "moving"_n : "static"_n).append(source);
  }
  return groups;
}

}  // namespace kirvane::gen2
