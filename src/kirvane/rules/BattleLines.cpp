/*
 * Puts a monster's and a move's name into the dataset's text for a label, or into the fallback if
 * there is none.
 */
#include "kirvane/rules/BattleLines.h"

#include "core/Data.h"
#include "core/RomText.h"
#include "core/Strings.h"

namespace kirvane {

std::string monsterAndMoveLine(const Table& data, const std::string& label, std::string_view fallback,
                               const char* monsterSlot, const std::string& monster, const std::string& move) {
  if (Data(data).text().get(Value(label)).kind() != Kind::text) return Strings::get(fallback, monster, move);
  Table slots = Table::make({{"RAM:wNameBuffer"_n, move}});
  // The monster's slot differs by line, so its key is made here.
  slots.set(Value(monsterSlot), monster);
  return romText(data, label, fallback, {slots});
}

}  // namespace kirvane
