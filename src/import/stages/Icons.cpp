/*
 * Records which icon kind each species has and which picture shows each kind. The kinds in DRAWN
 * are put together from cartridge tiles and saved, while the others just get the path of a map
 * sprite. The manifest's own kinds come last and fill in only what the two lists have left absent.
 */
#include "base/text/Ascii.h"
#include "import/stages/Stages.h"

namespace kirvane::stages {

namespace {

struct DrawnIcon {
  Name kind;
  const char* file;
  const char* frames[2];
};
constexpr DrawnIcon DRAWN[] = {
    {"BUG"_n, "icons/bug.png", {tables::BUG_ICON_1, tables::BUG_ICON_2}},
    {"GRASS"_n, "icons/plant.png", {tables::PLANT_ICON_1, tables::PLANT_ICON_2}},
    {"SNAKE"_n, "icons/snake.png", {tables::SNAKE_ICON_1, tables::SNAKE_ICON_2}},
    {"QUADRUPED"_n, "icons/quadruped.png", {tables::QUADRUPED_ICON_1, tables::QUADRUPED_ICON_2}},
};

// The other kinds look as something on the maps does.
constexpr std::pair<Name, const char*> BORROWED[] = {
    {"MON"_n, "monster"}, {"BALL"_n, "vosk_ball"},      {"HELIX"_n, "fossil"},     {"FAIRY"_n, "fairy"},
    {"BIRD"_n, "bird"},   {"WATER"_n, "water_monster"}, {"BRAMBLIT"_n, "bramblit"}};

// Only the left half of each frame is stored.
PixelData bothHalves(const RomExtractor& in, const DrawnIcon& icon) {
  // The frames stand one above the other, the second at y = 16, and the mirrored copy at x = 8
  // completes each of them.
  PixelData image(16, 32);
  for (int frame = 0; frame < 2; frame++) {
    const PixelData half = in.sheet(icon.frames[frame], 8, 16, Backdrop::transparent);
    ImageWriter::blit(image, half, 0, 16 * frame);
    ImageWriter::blit(image, half, 8, 16 * frame, Mirror::yes);
  }
  return image;
}

}  // namespace

void extractIcons(const RomExtractor& in) {
  const auto kinds = in.manifest().iconOrder();
  Table byDex = Table::make();
  // One nybble for each entry of the dex order. A number beyond the manifest's list still gets a
  // name: 12 becomes ICON_C when only ten kinds are listed.
  for (const uint8_t kind : nybbles(in, tables::ICON_KINDS, count(in.manifest().dexOrder())))
    byDex.append(kind < kinds.size() ? kinds[kind] : formatText("ICON_%X", kind));

  Table images = Table::make();
  for (const auto& [kind, sheet] : BORROWED) images.set(kind, assetPath(formatText("sprites/%s.png", sheet)));
  // Only the drawn icons count as steps, since the borrowed ones save no picture.
  Steps steps(in, std::size(DRAWN));
  for (const DrawnIcon& icon : DRAWN) {
    images.set(icon.kind, in.save(bothHalves(in, icon), icon.file));
    steps.step();
  }
  // What else a manifest lists is named after its sheet.
  for (const std::string& kind : kinds)
    if (images.get(Value(kind)).absent())
      images.set(Value(kind), assetPath(formatText("sprites/%s.png", lowerCase(kind))));
  in.write(
      "icons",
      Table::make({{"source"_n, formatText("ROM:%s", tables::ICON_KINDS)}, {"byDex"_n, byDex}, {"icons"_n, images}}));
}

}  // namespace kirvane::stages
