/*
 * Draws the HUD's glyphs by code and builds the HP bar from them. The first tile drawn lays the
 * sheets of a layout into a map from code to glyph, one map for battle and one for the status
 * screen, and later calls only look codes up. The bar goes through the battle map tile by tile,
 * with its fill coloured by a shader. Both maps are dropped when the assets change, and the next
 * draw lays them down again.
 */
#include "render/HudTiles.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <unordered_map>

#include "core/Assets.h"
#include "render/Tile.h"
#include "render/color/PaletteFX.h"
#include "render/font/GlyphStore.h"

namespace kirvane {
namespace {

constexpr int USUAL_SEGMENTS = PaletteFX::FULL_BAR / TILE;

// Where a sheet's glyphs go. A later one covers an earlier one.
struct HudPage {
  const char* id;
  int base;
  int glyphs = std::numeric_limits<int>::max();
};
using Layout = std::array<HudPage, 4>;
constexpr Layout BATTLE_LAYOUT{
    {{"font_battle_extra", 0x62}, {"battle_hud_1", 0x6D}, {"battle_hud_2", 0x73}, {"battle_hud_3", 0x76}}};
// It leaves $73 and $74 alone: they label the catalogue number and the trainer's id.
constexpr Layout STATUS_LAYOUT{
    {{"font_battle_extra", 0x62}, {"battle_hud_1", 0x6D}, {"battle_hud_3", 0x76, 2}, {"battle_hud_2", 0x78, 1}}};

struct HudGlyph {
  GlyphSheet sheet;
  int number = 0;
};
using GlyphMap = std::unordered_map<int64_t, HudGlyph>;

enum class Bases { fixed, movable };

// Codes are written in the layout's order, so a later sheet wins: battle_hud_1 at 0x6D replaces
// what font_battle_extra, begun at 0x62, put there from its glyph 11 on. A sheet that doesn't load
// is skipped and leaves the earlier glyphs in place.
GlyphMap layDown(const Layout& layout, Bases bases) {
  GlyphMap glyphs;
  for (const HudPage& page : layout) {
    const Table own = loadedFontRecord().table("pages"_n).table(Value(page.id));
    const Value image = own.get("image"_n);
    const auto sheet = GlyphSheet::load(image.text(std::string("assets/generated/battle/") + page.id + ".png"));
    if (!sheet) continue;
    // A page's own base counts only together with its own image, and only in the movable layout.
    const int64_t base = bases == Bases::movable && image.truthy() ? own.get("base"_n).integer(page.base) : page.base;
    for (int glyph = 0; glyph < std::min(sheet->count(), page.glyphs); ++glyph) glyphs[base + glyph] = {*sheet, glyph};
  }
  return glyphs;
}

struct Maps {
  Maps() { Assets::registerCache({.invalidate = HudTiles::invalidate, .release = HudTiles::invalidate}); }
  std::optional<GlyphMap> battle, status;
};

Maps& maps() {
  static Maps all;
  return all;
}

void drawGlyph(const GlyphMap& glyphs, int code, double x, double y, const Color& tint) {
  const auto found = glyphs.find(code);
  if (found == glyphs.end()) return;
  const Color before = Graphics::color();
  Graphics::setColor(tint);
  found->second.sheet.draw(found->second.number, x, y);
  Graphics::setColor(before);
}

// Given pixels are on the usual bar's scale and shrink or grow with the segments. Otherwise HP is
// scaled: 1 of 200 on six segments of 8 pixels gives 0.24, rounded down to 0 and raised to 1, so
// that a monster with HP left still shows some.
double barLength(const Table& mon, std::optional<double> pixels, int segments) {
  if (pixels) return std::max(0.0, std::floor(*pixels * segments / USUAL_SEGMENTS));
  const double hp = mon.get("hp"_n).number(), most = mon.table("stats"_n).get("hp"_n).number();
  return hp > 0 && most > 0 ? std::max(1.0, std::floor(hp * segments * TILE / most)) : 0;
}

// Whichever of the middle greys the fill is drawn in lands on the palette's colour. Paper and outline stay.
void colorTheFill(const Table& data, double length, int segments) {
  // The length goes back to the usual scale before the colour is chosen: 12 pixels on three
  // segments count as 24 on six, so a bar of any size changes colour at the same share of HP.
  const auto colors = PaletteFX::pal(data, PaletteFX::barPalName(0, 0, length * USUAL_SEGMENTS / segments));
  if (!colors) return;
  const Rgb fill = (*colors)[2];
  PaletteFX::sendShades(PaletteFX::shader(), {PaletteFX::GRAYS[0], fill, fill, PaletteFX::GRAYS[3]});
  Graphics::setShader(PaletteFX::shader());
}

}  // namespace

void HudTiles::tile(int code, double x, double y, const Color& tint) {
  if (!maps().battle) maps().battle = layDown(BATTLE_LAYOUT, Bases::movable);
  drawGlyph(*maps().battle, code, x, y, tint);
}

void HudTiles::statusTile(int code, double x, double y, const Color& tint) {
  if (!maps().status) maps().status = layDown(STATUS_LAYOUT, Bases::fixed);
  drawGlyph(*maps().status, code, x, y, tint);
}

void HudTiles::drawHPBar(const Table& data, int tx, int ty, const Table& mon, const HPBarStyle& style) {
  const int segments = std::max(1, style.segments);
  const double length = barLength(mon, style.pixels, segments);
  const auto put = [&](int code) { tile(code, TILE * tx++, TILE * ty); };
  put(HP_LABEL);
  put(BAR_START);
  {
    // The scope keeps the fill's shader from the end tile drawn after it.
    const Graphics::Scope scope;
    if (!style.grayFill) colorTheFill(data, length, segments);
    // Codes rise by one for each filled pixel: a length of 20 gives 0x6B, 0x6B, 0x67 and then 0x63
    // for the empty rest.
    for (int segment = 0; segment < segments; ++segment)
      put(BAR_EMPTY + static_cast<int>(std::clamp<double>(length - segment * TILE, 0, TILE)));
  }
  if (style.capped) put(capTile(style.type));
}

void HudTiles::invalidate() {
  maps().battle.reset();
  maps().status.reset();
}

}  // namespace kirvane
