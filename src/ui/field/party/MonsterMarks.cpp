/*
 * Turns single facts about a monster into the short marks and texts that pages show. The functions
 * keep no state and don't depend on each other. Those that draw take their place in pixels and
 * move on by 8 for each tile.
 */
#include "ui/field/party/MonsterMarks.h"

#include <algorithm>

#include "core/Data.h"
#include "core/Strings.h"
#include "kirvane/rules/Status.h"
#include "kirvane/rules/TypeChart.h"
#include "render/HudTiles.h"
#include "render/color/PaletteFX.h"
#include "render/font/Font.h"

namespace kirvane {

void drawLevel(int level, Point at) {
  if (level < 100) {
    HudTiles::tile(HudTiles::LEVEL, at.x, at.y);
    at.x += 8;
  }
  Font::draw(std::to_string(level), at.x, at.y);
}

std::string conditionOf(const Table& data, const Monster& monster) {
  // Tested before the status, so a fainted monster that still has one shows "FNT".
  if (monster.isFainted()) return Strings::get("FNT");
  return Status::hudLabelFor(data.table("statuses"_n), monster.status()).value_or("");
}

std::string catalogueNumber(const Table& data, const Species& species) {
  constexpr int MOST_DIGITS = 10;
  // Three digits unless the dataset says otherwise, and held between 1 and 10.
  const size_t digits = std::clamp(Data(data).constants().get("dexDigits"_n).integer(3), 1, MOST_DIGITS);
  const std::string number = std::to_string(species.dex().value_or(0));
  // With three digits, 25 gives "025" and 1000 stays "1000". The min() keeps the unsigned
  // difference from wrapping round when the number is longer than the field.
  return std::string(digits - std::min(digits, number.size()), '0') + number;
}

std::vector<std::string> typeNamesOf(const Species& species) {
  // The list counts from 1. A species of a single type may have it twice or leave the second
  // empty; both give one name.
  const Value first = species.types().at(1), second = species.types().at(2);
  std::vector<std::string> names;
  if (first.truthy()) names.push_back(TypeChart::displayName(first.text()));
  if (second.truthy() && !second.is(first)) names.push_back(TypeChart::displayName(second.text()));
  return names;
}

void drawTrainerId(int id, Point at) {
  constexpr int ID_MARK = 0x73, NUMBER_MARK = 0x74;
  HudTiles::statusTile(ID_MARK, at.x, at.y);
  HudTiles::statusTile(NUMBER_MARK, at.x + 8, at.y);
  Font::draw(formatText("%05d", id), at.x + 16, at.y);
}

bool zonesColorBars(const Table& data) {
  // Both are needed: a shader, and the palette in this dataset.
  return PaletteFX::shader() && PaletteFX::pal(data, "GREENBAR");
}

}  // namespace kirvane
