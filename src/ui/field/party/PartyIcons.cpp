/*
 * Finds the icon of a monster, loads its sheet through a cache and draws one of two frames. The
 * choice carries a class name or none, and that decides the rest: class icons are recoloured and
 * mostly mirrored from their left half, while a picture without a class keeps its colours and is
 * drawn whole. The table of frames is shared and may grow, so it is asked at each draw.
 */
#include "ui/field/party/PartyIcons.h"

#include <algorithm>
#include <utility>

#include "core/Assets.h"
#include "kirvane/Sprites.h"
#include "render/PictureCache.h"
#include "render/color/PaletteFX.h"

namespace kirvane {

namespace {

constexpr int WALKING_FRAME = 3;  // of a sheet that was drawn for the maps

// `name` is empty for a picture that belongs to no class; `path` is empty when none was found.
struct IconChoice {
  Value name;  // of its class
  std::optional<std::string> path;
};

// Looks for the species in the icon table first, then in the species' own `icon`, and last by its
// number. A text names a class; anything else is read as a table whose `image` is the path.
IconChoice iconOf(const Table& icons, const Table& data, const Monster& monster) {
  const Species species = monster.speciesIn(data);
  const auto textOf = [](const Value& path) {
    return path.kind() == Kind::text ? std::optional(path.text()) : std::nullopt;
  };
  const auto ofClass = [&](const Value& name) { return IconChoice{name, textOf(icons.table("icons"_n).get(name))}; };

  Value entry = icons.table("bySpecies"_n).get(Value(monster.species()));
  if (!entry.truthy()) entry = species.get("icon"_n);
  IconChoice icon = entry.kind() == Kind::text ? ofClass(entry) : IconChoice{{}, textOf(Table(entry).get("image"_n))};
  // Replaces the name along with the path, so the two still belong together.
  if (!icon.path && species.dex()) icon = ofClass(icons.table("byDex"_n).get(*species.dex()));
  // Has the last word on the path, and is asked even when none was found so far.
  icon.path = Sprites::iconPath(data, monster, icon.path, icon.name);
  return icon;
}

// The cartridge's icons are objects, whose palette has no third shade.
Image obpIcon(const std::string& path) {
  return Image(recolored(Assets::imageData(path), PaletteFX::OBP0_SHADES));
}

Image iconSheet(const IconChoice& icon) {
  static PictureCache sheets;
  // The caller must have checked that there is a path.
  const std::string& path = *icon.path;
  if (icon.name.absent()) return sheets.optionalFile(path);
  // The suffix keeps the recoloured sheet apart from the same file in its own colours.
  return sheets.tryGet(path + "#obp", [&] { return obpIcon(path); });
}

Table builtInFrames() {
  struct Row {
    Name name;
    int rest, alternate;
  };
  // Frames count from 0 at the top of the sheet: at rest BUG shows frame 1, which starts 16 pixels
  // down.
  static constexpr Row ROWS[] = {{"BUG"_n, 1, 0},       {"GRASS"_n, 1, 0}, {"SNAKE"_n, 0, 1},
                                 {"QUADRUPED"_n, 0, 1}, {"MON"_n, 3, 0},   {"FAIRY"_n, 3, 0},
                                 {"BIRD"_n, 3, 0},      {"WATER"_n, 0, 3}, {"BRAMBLIT"_n, 0, 3}};
  Table frames = Table::make();
  for (const Row& row : ROWS) frames.set(row.name, Table::make({{"rest"_n, row.rest}, {"alt"_n, row.alternate}}));
  return frames;
}

}  // namespace

Table PartyIcons::frames() {
  static thread_local const Table all = builtInFrames();
  return all;
}

// A class with no row, or a picture without one, rests on frame 0. Its other frame is 3 on a sheet
// of at least 64 pixels, which has four frames, and 1 on a shorter one.
int PartyIcons::frameFor(const Value& name, bool alternate, int sheetHeight) {
  if (const Table row = frames().table(name); !row.absent()) return row.get(alternate ? "alt"_n : "rest"_n).integer();
  if (!alternate) return 0;
  return sheetHeight >= (WALKING_FRAME + 1) * SIDE ? WALKING_FRAME : 1;
}

bool PartyIcons::mirrors(const Value& name) {
  return name.truthy() && !name.is("HELIX");
}

bool PartyIcons::stirs(const Monster& monster, double counter) {
  // The length of the HP bar, rounded down, so the pace changes together with the bar's colour. A
  // maximum of 0 counts as 1 to avoid dividing by zero.
  const double bar = std::floor(1.0 * monster.hp() * PaletteFX::FULL_BAR / std::max(1, monster.maxHp()));
  const int period = bar >= PaletteFX::GREEN_FROM ? 5 : bar >= PaletteFX::YELLOW_FROM ? 16 : 32;
  // True in each second period: at count 7 a healthy monster is in its second stretch of 5 and
  // stirs, while one with a period of 16 is still in its first and rests.
  return std::fmod(std::floor(counter / period), 2) != 0;
}

// For BALL and HELIX the alternate frame becomes a shift of one pixel down, and `alternate` is
// cleared so that the resting frame is used.
bool PartyIcons::draw(const Table& data, const Monster& monster, Point at, bool alternate) {
  const Table icons = data.table("icons"_n);
  if (icons.absent()) return false;
  const IconChoice icon = iconOf(icons, data, monster);
  const Image sheet = icon.path ? iconSheet(icon) : Image();
  if (!sheet) return false;

  // These two have one frame only, and bob.
  if (icon.name.is("BALL") || icon.name.is("HELIX")) at.y += std::exchange(alternate, false);
  // A sheet no higher than one icon has nothing to choose from, and is drawn from its top.
  const bool hasFrames = sheet.height() > SIDE;
  const double top = hasFrames ? 1.0 * SIDE * frameFor(icon.name, alternate, sheet.height()) : 0;
  if (mirrors(icon.name)) {
    const Rect half{0, top, SIDE / 2, SIDE};
    Graphics::draw(sheet, half, {at.x, at.y});
    // The scale of -1 draws leftwards from the given x. With x at 40 the left half fills 40 to 48,
    // and its mirror image runs back from 56 to 48.
    Graphics::draw(sheet, half, {at.x + SIDE, at.y, -1});
  } else {
    Graphics::draw(sheet, hasFrames ? Rect{0, top, SIDE, SIDE} : Rect::of(sheet.size()), {at.x, at.y});
  }
  return true;
}

}  // namespace kirvane
