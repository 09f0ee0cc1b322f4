/*
 * Turns a pose and a map position into a picture on the screen. draw lets a mod take over first,
 * then finds the origin, the coloured look and the frame, and blit puts them together. Which
 * colours apply depends on a palette given from outside, on the sprite's true colour flag and on
 * the mode held by PaletteFX. Two caches serve all renderers: one for sheets as loaded, one for
 * recoloured copies. Mods get the same geometry and pictures through the object's face and
 * methods.
 */
#include "render/SpriteRenderer.h"

#include <algorithm>
#include <cmath>

#include "base/Method.h"
#include "base/Tables.h"
#include "core/Assets.h"
#include "host/GeometryValues.h"
#include "host/graphics/DrawnByMod.h"
#include "render/ImageHandle.h"
#include "render/PictureCache.h"
#include "render/Tile.h"
#include "render/color/GbcPalette.h"
#include "render/color/PaletteFace.h"

namespace kirvane {
namespace {

// How many rows a walking frame lies below the standing frame of the same facing.
constexpr int FIRST_WALKING_FRAME = 3;
constexpr int MOST_FRAMES = PixelData::LARGEST_SIDE;  // no sheet has more rows

PictureCache& sheets() {
  static PictureCache cache;
  return cache;
}

PictureCache& bakes() {
  static PictureCache cache;
  return cache;
}

// Anything below 1 falls back, which keeps frame counts and sizes positive for the divisions of a
// sheet into rows.
int countOr(const Value& value, int otherwise) {
  const int count = value.integer();
  return count >= 1 ? count : otherwise;
}

// Right is left in a mirror.
int standingFrame(Direction facing) {
  return static_cast<int>(facing == Direction::right ? Direction::left : facing);
}

// From facing, walk phase and step flip, as mods give them.
Pose poseOf(const Value& facing, const Value& walkPhase, const Value& stepFlip) {
  const auto named = directionNamed(facing.text());
  // An unknown facing gives the default pose; the walk phase and step flip are dropped with it.
  if (!named) return {};
  return {*named, walkPhase.number() == 1, stepFlip.truthy()};
}

}  // namespace

// A picture as this sprite wears it now, and what the frame must be told about it.
struct SpriteRenderer::Look {
  Image image;
  bool trueColor = false;
  bool redraw = false;  // the zones would paint over its colours
};

const ObjectClass& SpriteRenderer::type() {
  static thread_local const ObjectClass shown{
      {"getFrameGeometry"_n, method(&SpriteRenderer::getFrameGeometry)},
      {"getPoseGeometry"_n, method(&SpriteRenderer::getPoseGeometry)},
      {"resolveImage"_n, method(&SpriteRenderer::resolvedHandle)},
      {"setObjPalette"_n, method(&SpriteRenderer::setObjPaletteForMods)},
      {"drawTile"_n,
       [](Object& self, const Values& given) {
         static_cast<SpriteRenderer&>(self).drawTile(given[0].text(), pointAt(given, 1), given[3].truthy(),
                                                     readRect(Table(given[4])));
         return Values{};
       }},
      {"getScreenOrigin"_n,
       [](Object& self, const Values& given) {
         const Point origin = static_cast<SpriteRenderer&>(self).getScreenOrigin(pointAt(given, 0), pointAt(given, 2));
         return Values{origin.x, origin.y};
       }},
      {"draw"_n, [](Object& self, const Values& given) {
         Pose pose = poseOf(given[4], given[5], given[6]);
         pose.topHalf = given[7].truthy();
         pose.forceFlip = given[8].truthy();
         // A missing override becomes -1, which frameOf passes over.
         pose.frameOverride = given[9].integer(-1);
         static_cast<SpriteRenderer&>(self).draw(pointAt(given, 0), pointAt(given, 2), pose);
         return Values{};
       }}};
  return shown;
}

// The initializers build on each other in the order the members are declared: the sheet needs the
// path, and the default anchor, at the middle of the lower edge, needs the size. Keep that order
// when adding members.
SpriteRenderer::SpriteRenderer(const Table& def, std::string seed)
    : Object(type()),
      path_(def.get("image"_n).text()),
      seed_(std::move(seed)),
      sheet_(sheets().file(path_)),
      frameCount_(std::min(countOr(def.get("frames"_n), 1), MOST_FRAMES)),
      size_{countOr(def.get("frameWidth"_n), DEFAULT_FRAME_WIDTH),
            countOr(def.get("frameHeight"_n), DEFAULT_FRAME_HEIGHT)},
      anchor_{def.get("anchorX"_n).finite(size_.width / 2.0), def.get("anchorY"_n).finite(size_.height)},
      walker_(def.get("walker"_n).truthy()),
      trueColor_(def.get("trueColor"_n).truthy()) {
  // Keyed from 0, as frame numbers are, and not from 1 like a list; getFrameGeometry looks quads
  // up by the same number.
  Table frames = Table::make();
  for (int frame = 0; frame < frameCount_; ++frame) frames.set(frame, rectRecord(quad(frame)));
  with(face(), {{"def"_n, def},
                {"seed"_n, seed_},
                {"image"_n, ImageHandle::make(sheet_)},
                {"frames"_n, frames},
                {"frameCount"_n, frameCount_},
                {"frameWidth"_n, size_.width},
                {"frameHeight"_n, size_.height},
                {"anchorX"_n, anchor_.x},
                {"anchorY"_n, anchor_.y}});
}

// Picks the row and whether to mirror it. A walker in mid-step facing right takes the left
// standing row plus 3, mirrored. An override outside the sheet is ignored, and a wanted row that
// the sheet lacks becomes row 0 but keeps its mirroring.
SpriteRenderer::Frame SpriteRenderer::frameOf(const Pose& pose) const {
  if (pose.frameOverride && *pose.frameOverride >= 0 && *pose.frameOverride < frameCount_)
    return {*pose.frameOverride, pose.forceFlip};
  // A sheet of one frame looks the same from all sides, so only forceFlip mirrors it.
  if (frameCount_ == 1) return {0, pose.forceFlip};
  const int wanted = standingFrame(pose.facing) + (walker_ && pose.walking ? FIRST_WALKING_FRAME : 0);
  const bool upOrDown = pose.facing == Direction::down || pose.facing == Direction::up;
  // Up and down have one walking row each; the step on the other foot is its mirror image.
  const bool mirror = pose.facing == Direction::right || (upOrDown && pose.walking && pose.stepFlip);
  return {wanted < frameCount_ ? wanted : 0, mirror || pose.forceFlip};
}

Rect SpriteRenderer::quad(int frame) const {
  const double width = size_.width, height = size_.height;
  return {0, std::clamp(frame, 0, frameCount_ - 1) * height, width, height};
}

// A mod's answer counts only if both parts are numbers. Otherwise, for a cell at (32, 32), the
// camera at (0, 0) and the default anchor (8, 16), the origin is (32, 28): the feet stand on
// GROUND and the frame reaches 4 pixels above the cell.
Point SpriteRenderer::getScreenOrigin(Point at, Point camera) const {
  const Values moved = byMod<Values>("getScreenOrigin"_n, at, camera).value_or(Values{});
  if (fitsAs<double>(moved[0]) && fitsAs<double>(moved[1])) return pointAt(moved, 0);
  // The inner floor settles the scrolled position and the outer one a fractional anchor, so the
  // frame starts on a whole pixel.
  return {std::floor(std::floor(at.x - camera.x) + GROUND.x - anchor_.x),
          std::floor(std::floor(at.y - camera.y) + GROUND.y - anchor_.y)};
}

Table SpriteRenderer::getFrameGeometry(const Value& frame) const {
  if (const auto geometry = byMod<Table>("getFrameGeometry"_n, frame); geometry && !geometry->absent())
    return *geometry;
  // Clamped as a double first, so that a huge number can't overflow the int.
  const int number = static_cast<int>(std::clamp(frame.finite(), 0.0, frameCount_ - 1.0));
  return Table::make({{"frame"_n, number},
                      {"x"_n, 0},
                      {"y"_n, quad(number).y},
                      {"width"_n, size_.width},
                      {"height"_n, size_.height},
                      {"anchorX"_n, anchor_.x},
                      {"anchorY"_n, anchor_.y},
                      {"quad"_n, face().table("frames"_n).get(number)}});
}

// Goes through getFrameGeometry, so a mod that replaces the geometry of frames also changes that
// of poses. The pose is returned as it was given, beside the mirroring derived from it.
Table SpriteRenderer::getPoseGeometry(const Values& arguments) const {
  const Frame frame = frameOf(poseOf(arguments[0], arguments[1], arguments[2]));
  Table geometry = getFrameGeometry(frame.number);
  geometry.set("facing"_n, arguments[0]);
  geometry.set("walkPhase"_n, arguments[1]);
  geometry.set("stepFlip"_n, arguments[2]);
  geometry.set("mirror"_n, frame.mirror);
  return geometry;
}

const std::optional<ObjectPalette>& SpriteRenderer::ownPalette() const {
  // Empty at first, the stored revision differs from any number, so the first call looks the
  // palette up. Finding none is remembered too, until the revision changes.
  if (std::exchange(ownPaletteAt_, PaletteFX::colorsRevision()) != PaletteFX::colorsRevision())
    ownPalette_ = PaletteFX::spriteObp(def(), seed_);
  return ownPalette_;
}

// Once given, a palette stays with this renderer and goes before every other choice of colours in
// lookOf and resolveImage. Giving the same one again leaves the face untouched.
void SpriteRenderer::setObjPalette(const ShadePalette& colors, const std::string& group) {
  if (given_ && given_->colors == colors && given_->group == group) return;
  given_ = {colors, group};
  with(face(), {{"objColors"_n, paletteRecord(colors)}, {"objGroup"_n, group}});
}

void SpriteRenderer::setObjPaletteForMods(const Value& colors, const Value& group) {
  // Colours that can't be read leave the earlier ones in force.
  if (const auto read = readPalette(colors)) setObjPalette(*read, group.text("gen2"));
}

ObjectPalette SpriteRenderer::gen2Obp() const {
  const ObjectPalette given = given_.value_or(ObjectPalette{GbcPalette::DMG_SHADES, "gen2"});
  // obpImage tells bakes apart by path and group, not by colours. So whatever changes the resolved
  // colours must be in the group: the mode, and with a custom ramp the revision as well. Without
  // them a bake from before the change would be reused.
  std::string group = given.group + "|" + std::string(GbcPalette::mode());
  if (GbcPalette::customRamp()) group += std::to_string(GbcPalette::revision());
  return {GbcPalette::resolve(given.colors), group};
}

// The first case that applies wins: given colours, true colour, the sprite's own palette, object
// colours with a redraw, and last the plain object palette. The path names the bake, while `plain`
// is the same picture unbaked for the cases that show it as it is.
SpriteRenderer::Look SpriteRenderer::lookOf(const std::string& path, const Image& plain) const {
  if (given_) return {trueColor_ && GbcPalette::showsTrueColor() ? plain : obpImage(path, gen2Obp())};
  if (trueColor_ && PaletteFX::honorsTrueColor()) return {.image = plain, .trueColor = true};
  if (PaletteFX::usesGbcPack()) return {ownPalette() ? obpImage(path, *ownPalette()) : plain};
  if (PaletteFX::usesSpriteObp() && PaletteFX::spriteRedrawPassActive())
    return {.image = obpImage(path, PaletteFX::ogObj()), .redraw = true};
  return {obpImage(path, PaletteFX::dmgObj())};
}

// Chooses like lookOf, but takes the object colours whether or not the redraw pass is active,
// since nothing is marked for a caller who draws the picture alone.
Image SpriteRenderer::resolveImage() const {
  if (given_) return lookOf(path_, sheet_).image;
  if (trueColor_ && PaletteFX::honorsTrueColor()) return sheet_;
  if (PaletteFX::usesGbcPack() && ownPalette()) return obpImage(path_, *ownPalette());
  return obpImage(path_, PaletteFX::usesSpriteObp() ? PaletteFX::ogObj() : PaletteFX::dmgObj());
}

// The same one for as long as the picture is the same: pipelines ask in every frame, and keep what they make of it.
Value SpriteRenderer::resolvedHandle() {
  const Image image = resolveImage();
  if (ImageHandle::imageOf(resolved_) != image) resolved_ = ImageHandle::make(image);
  return resolved_;
}

void SpriteRenderer::blit(const Look& look, const Rect& part, Point at, bool mirror) const {
  // A scale of -1 draws leftwards from x, so the start moves to the right edge: 16 pixels wide at
  // 32, it starts at 48 and still covers 32 to 48.
  const Placement place{mirror ? at.x + part.width : at.x, at.y, mirror ? -1.0 : 1.0};
  Graphics::draw(look.image, part, place);
  if (look.redraw) PaletteFX::markSpriteRedraw({look.image, part, place.x, place.y, place.scaleX});
}

void SpriteRenderer::draw(Point at, Point camera, const Pose& pose) const {
  // A mod that draws this itself ends the call here, before anything is marked for PaletteFX.
  if (drawnByMod(*this, "draw"_n, at, camera, pose.facing, pose.walking ? 1 : 0, pose.stepFlip, pose.topHalf,
                 pose.forceFlip, pose.frameOverride))
    return;
  const Point origin = getScreenOrigin(at, camera);
  const Look look = lookOf(path_, sheet_);
  const Frame frame = frameOf(pose);
  Rect part = quad(frame.number);
  // Cuts one tile off the bottom, leaving at least one row of pixels. Sheets of one frame are
  // drawn whole.
  if (pose.topHalf && frameCount_ > 1) part.height = std::max(1, size_.height - TILE);
  if (look.trueColor) PaletteFX::markTrueColor(origin.x, origin.y, part.width, part.height);
  blit(look, part, origin, frame.mirror);
}

void SpriteRenderer::drawTile(const std::string& path, Point at, bool flip, const std::optional<Rect>& quad) const {
  if (drawnByMod(*this, "drawTile"_n, path, at, flip, [&] { return quad ? rectRecord(*quad) : Table(); })) return;
  const Look look = lookOf(path, sheets().file(path));
  if (look.trueColor) PaletteFX::markTrueColor(at.x, at.y, 2 * TILE, TILE);
  blit(look, quad.value_or(Rect{0, 0, 1.0 * look.image.width(), 1.0 * look.image.height()}), at, flip);
}

// Two palettes that share a group would share the first one's bake, so callers must name a new
// group for new colours.
Image SpriteRenderer::obpImage(const std::string& path, const ObjectPalette& palette) {
  return bakes().get(path + "#obp" + palette.group,
                     [&] { return Image(recolored(Assets::imageData(path), palette.colors, Lightest::keyed)); });
}

// Renderers that exist keep the sheet they loaded; their recoloured copies are baked anew when
// next drawn.
void SpriteRenderer::invalidate() {
  sheets().clear();
  bakes().clear();
}

}  // namespace kirvane
