/*
 * Finds the image, colours and frames of a monster's picture and draws them. The makers settle the
 * path, the palette and, for a front picture, the sheet of frames, and keep them in the object.
 * After that animate starts an animation on those frames, update steps it, and drawPart asks it
 * for the current frame, with the still image to fall back on. The list icons of MonIcon skip all
 * this and are looked up anew at each draw.
 */
#include "ui/gen2/MonPicture.h"

#include <filesystem>

#include "core/Assets.h"
#include "kirvane/gen2/Glyphid.h"
#include "kirvane/gen2/Mail.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/TileSheet.h"
#include "ui/widgets/Sheet.h"

namespace kirvane::gen2 {

namespace {

constexpr const char *EGG_COLORS = "EGG", *EGG_ICON = "ICON_EGG";
constexpr int PICTURE_PLACE = 56;
constexpr double ICON_SIDE = 16;

// Frames are drawn of the cartridge's picture: one that a mod has put in its place stands still.
bool framesBelongTo(const std::string& picture, const std::string& frames) {
  using Path = std::filesystem::path;
  if (frames.empty() || Path(frames).filename() != Path(picture).filename()) return false;
  // A path that resolves to itself has not been replaced. With only the picture replaced both
  // tests fail and it stands still; with the frames replaced as well, the second test lets them
  // run.
  return Assets::resolve(picture) == picture || Assets::resolve(frames) != frames;
}

std::optional<std::string> iconPathOf(const Table& data, const Monster& monster) {
  const Table icons = data.table("gen2Icons"_n);
  const Value name = monster.isEgg() ? Value(EGG_ICON) : icons.table("species"_n).get(Value(monster.species()));
  const std::string own = icons.table("icons"_n).table(name).get("image"_n).text();
  // An empty path is passed on as no path at all, so that Sprites::iconPath is not handed an empty
  // file name.
  return Sprites::iconPath(data, monster, own.empty() ? std::nullopt : std::optional(own), name);
}

void drawIconParts(const Table& data, const Monster& monster, Point at, int frame, bool marked) {
  const Image sheet = Sheet(iconPathOf(data, monster).value_or("")).image();
  if (!sheet) return;

  // These colours hold until the function returns, so the icon and its mark are both drawn in the
  // party menu's palette and not in the monster's own.
  const Chrome::Colors colors(Chrome::palette(data.table("gen2Palettes"_n).table("partyMenu"_n).get(1)));
  // The frame wraps round the rows of the sheet: in one 32 pixels high, frame 3 becomes row 1, at
  // y 16. The lower bound of 1 avoids a division by zero for a sheet less than one row high.
  const double top = ICON_SIDE * (frame % std::max(1, sheet.height() / static_cast<int>(ICON_SIDE)));
  const Table marks = data.table("gen2Icons"_n).table("heldItem"_n);
  const TileSheet markSheet(marks.get("image"_n));
  if (!marked || !markSheet) return Graphics::draw(sheet, {0, top, ICON_SIDE, ICON_SIDE}, {at.x, at.y});

  // The mark takes the place of the lower left quarter.
  constexpr double HALF = ICON_SIDE / 2;
  Graphics::draw(sheet, {0, top, ICON_SIDE, HALF}, {at.x, at.y});
  Graphics::draw(sheet, {HALF, top + HALF, HALF, HALF}, {at.x + HALF, at.y + HALF});
  // TileSheet counts places in tiles, hence the division. An icon at pixel 24, 40 gets its mark at
  // tile 3, 6, which is pixel 24, 48.
  markSheet.draw(marks.get(Mail::monHoldsMail(monster) ? "mailRow"_n : "itemRow"_n).integer(), at.x / HALF,
                 at.y / HALF + 1);
}

}  // namespace

MonPicture MonPicture::of(const Table& data, const Monster& monster, const std::string& kind, Side side) {
  if (monster.isEgg()) return egg(data);
  return ofSpecies(data, monster.species(), kind, {monster.shiny(), Glyphid::monLetter(monster)}, side, monster);
}

MonPicture MonPicture::ofSpecies(const Table& data, const std::string& species, const std::string& kind, Look look,
                                 Side side, const Table& monster) {
  const Table all = data.table("kirvane"_n);
  const auto letter = species == Glyphid::SPECIES ? look.letter : std::nullopt;
  const auto form = Glyphid::formSprite(all, letter, side == Side::back);
  const SpritePath source = Sprites::path(data, species, side, kind, monster, form);

  MonPicture picture = ofFile(source, colorsOf(data, species, look.shiny));
  if (!source.path) return picture;

  // The letter is read only where there is a form, which relies on formSprite giving none without
  // a letter.
  const Table record = form ? Glyphid::forms(all).table(Value(*Glyphid::name(*letter))) : all.table(Value(species));
  const Table anim = record.table("anim"_n);
  // Back pictures get no frames, so a later animate has no effect on them.
  if (const std::string frames = anim.get("sheet"_n).text();
      side == Side::front && framesBelongTo(*source.path, frames)) {
    picture.frames_ = Sheet(frames).image();
    picture.anim_ = anim;
  }
  return picture;
}

MonPicture MonPicture::egg(const Table& data) {
  return ofFile({data.table("gen2MenuGfx"_n).table("eggHatch"_n).get("egg"_n).text()}, colorsOf(data, EGG_COLORS));
}

MonPicture MonPicture::icon(const Table& data, const Monster& monster) {
  MonPicture picture = ofFile({iconPathOf(data, monster)}, colorsOf(data, monster.species(), monster.shiny()));
  // Cuts the sheet to its first frame; without this size() would report the whole sheet and draw
  // would show all its rows.
  picture.cut_ = Rect{0, 0, ICON_SIDE, ICON_SIDE}.size();
  return picture;
}

MonPicture MonPicture::ofFile(const SpritePath& source, const ShadePalette& colors) {
  MonPicture picture;
  picture.path_ = source.path.value_or("");
  picture.still_ = Sheet(picture.path_).image();
  picture.colors_ = colors;
  picture.trueColor_ = source.trueColor;
  return picture;
}

ShadePalette MonPicture::colorsOf(const Table& data, const std::string& species, bool shiny) {
  const Table both = data.table("gen2Palettes"_n).table("kirvane"_n).table(Value(species));
  // A species without a shiny palette shows its normal one.
  return Chrome::palette(both.get(shiny && both.get("shiny"_n).truthy() ? "shiny"_n : "normal"_n));
}

void MonPicture::animate(MonAnim::Scene scene) {
  if (frames_) animation_ = MonAnim::make(anim_, scene);
}

void MonPicture::update() {
  if (animation_) animation_->update();
}

Point MonPicture::standingIn(Point corner) const {
  const Size own = size();
  // Rounds to whole tiles across and sets the picture on the floor. One of 40 by 40 moves right by
  // floor(24 / 16) * 8 = 8 and down by 16; one 48 wide also moves by 8, though its exact middle
  // would be 4.
  return {corner.x + std::floor((PICTURE_PLACE + 8 - own.width) / 16.0) * 8, corner.y + PICTURE_PLACE - own.height};
}

void MonPicture::draw(Point at, bool mirrored, const ShadePalette& colors) const {
  // A negative scale draws leftward from the given point, so the mirrored picture starts at its
  // right edge to cover the same place.
  drawPart(Rect::of(size()), mirrored ? Placement{at.x + size().width, at.y, -1} : Placement{at.x, at.y}, colors);
}

void MonPicture::drawPart(const Rect& part, const Placement& at, const ShadePalette& colors) const {
  // Clipped to a single frame before the move down the sheet, so that a part cannot reach into the
  // next frame.
  Rect shown = intersection(part, Rect::of(size()));
  if (shown.empty()) return;
  const int frame = animation_ && frames_ ? animation_->currentFrame() : 0;
  // Frame 0 is the still image. With frames 56 high in a sheet of 168, frame 2 just fits and is
  // cut at y 112; frame 3 would need 224, so the still image is shown.
  const bool moved = frame > 0 && (frame + 1) * still_.height() <= frames_.height();
  if (moved) shown.y += frame * still_.height();

  // Optional so that the colours last until the draw below, or are left out for a true-colour
  // picture while the display shows those.
  std::optional<Chrome::Colors> shades;
  if (!trueColor_ || !GbcPalette::showsTrueColor()) shades.emplace(colors);
  Graphics::setColor(WHITE);
  Graphics::draw(moved ? frames_ : still_, shown, at);
}

void MonIcon::draw(const Table& data, const Monster& monster, Point at, int frame) {
  drawIconParts(data, monster, at, frame, false);
}

void MonIcon::drawWithItem(const Table& data, const Monster& monster, Point at, int frame) {
  drawIconParts(data, monster, at, frame, monster.item().has_value());
}

}  // namespace kirvane::gen2
