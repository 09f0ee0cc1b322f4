/*
 * Gives the party's lists and pages a common way to write a monster's name, status, gender, level
 * and HP. The text makers return strings for the caller to place, while the two draw methods paint
 * at once, one placed in tiles and the other in pixels.
 */
#include "ui/gen2/party/Marks.h"

#include "base/text/Format.h"
#include "core/Strings.h"
#include "kirvane/gen2/Mon.h"
#include "kirvane/gen2/Status.h"
#include "render/HudTiles.h"
#include "render/font/Font.h"
#include "ui/gen2/hud/HpBar.h"

namespace kirvane::gen2 {

std::string Marks::name(const Monster& monster) {
  return monster.isEgg() ? Strings::get("EGG") : Mon::displayName(monster);
}

std::string Marks::status(const Table& data, const Monster& monster) {
  // Fainting comes before the status, so a fainted monster shows FNT even if a status is still
  // set.
  if (monster.isFainted()) return Strings::get("FNT");
  return Strings::get(Status::hudLabelFor(data, monster.status().value_or("")));
}

std::string Marks::gender(const Monster& monster) {
  return monster.gender() == MALE ? "♂" : monster.gender() == FEMALE ? "♀" : "";
}

bool Marks::isServers(const Monster& monster) {
  // The presence of the field decides, whatever its value.
  return !monster.get("kirvane_id"_n).absent();
}

bool Marks::isProvisional(const Monster& monster) {
  return !monster.get("hpPercent"_n).absent();
}

std::string Marks::health(const Monster& monster) {
  // A share of 47 reads "47%", while known numbers read like "12/40".
  return isProvisional(monster) ? formatText("%d%%", monster.get("hpPercent"_n).integer())
                                : formatText("%d/%d", monster.hp(), monster.maxHp());
}

void Marks::drawLevel(int level, double tx, double ty, const ShadePalette& palette) {
  // The level sign is drawn with the extra glyphs switched on. The former setting comes back
  // before the number is printed, so later text is not affected.
  const bool before = Font::useBattleExtra(true);
  Chrome::glyph(HudTiles::LEVEL, tx, ty, palette);
  Font::useBattleExtra(before);
  Chrome::print(std::to_string(level), tx + 1, ty, palette);
}

void Marks::drawHealth(const Table& data, const Monster& monster, Point at) {
  // Strokes in pixels: the first three form the H, and the other four the P. They end 9 pixels
  // from the left, which leaves 3 before the bar at 12.
  static constexpr Rect LETTERS[] = {{0, 0, 1, 5}, {1, 2, 2, 1}, {3, 0, 1, 5}, {5, 0, 1, 5},
                                     {6, 0, 2, 1}, {6, 3, 2, 1}, {8, 1, 1, 2}};
  for (const Rect& stroke : LETTERS)
    Chrome::fill({at.x + stroke.x, at.y + 1 + stroke.y, stroke.width, stroke.height}, Chrome::DEFAULT_BOX_PALETTE, 3);
  HpBar::draw(data.table("gen2Palettes"_n), monster.hp(), monster.maxHp(), at.x + 12, at.y + 2);
}

}  // namespace kirvane::gen2
