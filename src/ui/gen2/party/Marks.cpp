#include "ui/gen2/party/Marks.h"

#include <map>

#include "core/Strings.h"
#include "core/gen2/Data.h"
#include "kirvane/gen2/Mon.h"
#include "render/HudTiles.h"
#include "render/font/Font.h"

namespace kirvane::gen2 {

std::string Marks::name(const Monster& monster) {
  return monster.isEgg() ? Strings::get("EGG") : Mon::displayName(monster);
}

std::string Marks::status(const Table& data, const Monster& monster) {
  // Until mods have loaded there is no registry.
  static const std::map<std::string, const char*> LABELS{
      {"sleep", Strings::source("SLP")},    {"poison", Strings::source("PSN")}, {"toxic", Strings::source("PSN")},
      {"paralyze", Strings::source("PAR")}, {"burn", Strings::source("BRN")},   {"freeze", Strings::source("FRZ")}};
  if (monster.isFainted()) return Strings::get("FNT");
  const auto id = monster.status();
  if (!id) return "";
  const auto own = LABELS.find(*id);
  return Strings::get(
      Data(data).statuses().table(Value(*id)).get("hudLabel"_n).text(own == LABELS.end() ? "???" : own->second));
}

std::string Marks::gender(const Monster& monster) {
  return monster.gender() == MALE ? "♂" : monster.gender() == FEMALE ? "♀" : "";
}

// Three digits take the place of the sign.
void Marks::drawLevel(int level, double tx, double ty, const ShadePalette& palette) {
  const bool withSign = level < Mon::MAX_LEVEL;
  if (withSign) {
    const bool before = Font::useBattleExtra(true);
    Chrome::glyph(HudTiles::LEVEL, tx, ty, palette);
    Font::useBattleExtra(before);
  }
  Chrome::print(std::to_string(level), tx + withSign, ty, palette);
}

}  // namespace kirvane::gen2
