#include "battle/picture/ZoneColors.h"

#include <ranges>

#include "battle/BattleState.h"
#include "battle/picture/BattlePictures.h"
#include "battle/picture/Clipping.h"
#include "core/GameVersion.h"
#include "render/color/PaletteFX.h"

namespace kirvane {
namespace {

struct BattleZone {
  ZoneColors::Slot slot;
  Rect area;
};

constexpr BattleZone zoneOfTiles(ZoneColors::Slot slot, int x1, int y1, int x2, int y2) {
  return {slot, {8.0 * x1, 8.0 * y1, 8.0 * (x2 - x1 + 1), 8.0 * (y2 - y1 + 1)}};
}

// The first lies under the others. The player's HUD is a part of it.
constexpr BattleZone BATTLE_ZONES[] = {
    zoneOfTiles(ZoneColors::playerBar, 0, 0, 19, 17),  zoneOfTiles(ZoneColors::enemyBar, 1, 0, 10, 3),
    zoneOfTiles(ZoneColors::playerMon, 0, 4, 8, 11),   zoneOfTiles(ZoneColors::enemyMon, 11, 0, 19, 6),
    zoneOfTiles(ZoneColors::playerMon, 0, 12, 19, 17),
};

// The shades that a sprite's colours 1 to 3 take, in the order of Obp.
constexpr std::array<int, 3> OBJ_SHADES[] = {{0, 3, 3}, {3, 0, 3}, {1, 2, 3}, {2, 1, 3}, {3, 2, 1}};

ShadePalette ofPack(const Table& data, std::string_view name) {
  const Table palettes = PaletteFX::pack(data).table("palettes"_n);
  if (const auto named = readPalette(palettes.get(Value(name)))) return *named;
  return readPalette(palettes.get("GREENBAR"_n)).value_or(PaletteFX::GRAYS);
}

// By the bar as it is drawn, not by the monster's HP.
ShadePalette barColors(const Table& data, const Battler& battler) {
  const Monster mon = battler.mon();
  const std::string_view name =
      battler.absent() ? "GREENBAR"
                       : PaletteFX::barPalName(battler.shownHP().value_or(mon.hp()), mon.maxHp(), battler.shownPx());
  const auto colors = PaletteFX::pal(data, name);
  return colors ? *colors : ofPack(data, "GREENBAR");
}

// Until a monster is out, its side has the colours of people.
ShadePalette monsterColors(const Table& data, const Battler& battler, bool isOut) {
  const auto colors = isOut && !battler.absent() ? PaletteFX::monPal(data, battler.mon().species())
                                                 : BattlePictures::packColors(data, BattlePictures::PALETTE_OF_PEOPLE);
  return colors ? *colors : ofPack(data, BattlePictures::PALETTE_OF_PEOPLE);
}

}  // namespace

std::optional<ZoneColors> ZoneColors::sgbBattlePals(const BattleState& battle) {
  const Table data = battle.data();
  if (PaletteFX::pack(data).table("palettes"_n).absent()) return std::nullopt;
  ZoneColors colors;
  if (PaletteFX::forcesMono()) {
    colors.mono_ = true;
    colors.slots_.fill(PaletteFX::GRAYS);
    return colors;
  }
  if (PaletteFX::usesSpriteObp())
    colors.ofAllSprites_ = GameVersion::active().id == "tulm" ? PaletteFX::GBC_OBJ_TULM : PaletteFX::GBC_OBJ;

  const Scenery scenery = battle.scenery();
  if (const auto black = scenery.blackedOut() ? BattlePictures::blackoutColors(data) : std::nullopt) {
    colors.slots_.fill(*black);
    return colors;
  }
  const bool playerIsOut = !scenery.showPlayerBack() && !battle.variant().isSafari() && !battle.variant().demo();
  colors.slots_ = {barColors(data, battle.player()), barColors(data, battle.enemy()),
                   monsterColors(data, battle.player(), playerIsOut),
                   monsterColors(data, battle.enemy(), !scenery.showEnemyTrainer())};
  return colors;
}

// A sprite may begin beyond the screen's edge, where the nearest zone goes on.
const ShadePalette& ZoneColors::zoneColorsAt(int x, int y) const {
  const Rect& screen = BATTLE_ZONES[0].area;
  const Point point{std::clamp<double>(x, 0, screen.width - 1), std::clamp<double>(y, 0, screen.height - 1)};
  for (const BattleZone& zone : BATTLE_ZONES | std::views::reverse)
    if (zone.area.contains(point)) return slots_[zone.slot];
  return slots_[playerBar];
}

AnimPlayer::SpriteColors ZoneColors::animSpriteColors(const AnimSprite& sprite, int x, int y) const {
  Obp obp = sprite.obp;
  // The animations' own palette is for the console that colours by regions.
  if (ofAllSprites_) obp = obp == Obp::f0 ? Obp::e4 : obp == Obp::f0x ? Obp::e4x : obp;
  const ShadePalette& colors = ofAllSprites_ ? *ofAllSprites_ : zoneColorsAt(x, y);
  const auto& shades = OBJ_SHADES[static_cast<size_t>(obp)];
  return {colors[shades[0]], colors[shades[1]], colors[shades[2]]};
}

// In the modes of one ramp the compositor applies the mode; a second time would undo an inversion.
void ZoneColors::paintWith(const ShadePalette& colors, const std::optional<ShadeMap>& shades) const {
  const Shader shader = PaletteFX::shader();
  (mono_ ? PaletteFX::sendShades : PaletteFX::sendColors)(shader, PaletteFX::permute(colors, shades));
  Graphics::setShader(shader);
}

void ZoneColors::drawZonePass(const Image& grays, Point shake, const std::optional<ShadeMap>& shades) const {
  const Graphics::Scope scope;
  Graphics::setColor(WHITE);
  for (const BattleZone& zone : BATTLE_ZONES) {
    paintWith(slots_[zone.slot], shades);
    const Clipping clip(zone.area);
    if (shake != Point{}) Graphics::fill(zone.area);
    Graphics::draw(grays, {shake.x, shake.y});
  }
}

}  // namespace kirvane
