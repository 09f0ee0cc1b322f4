/*
 * Names an effect after the first move in sorted order that causes it; the fallback serves when no
 * move does or that one is nameless.
 */
#include "kirvane/rules/EffectName.h"

#include "base/Tables.h"
#include "kirvane/rules/MoveDef.h"

namespace kirvane {

std::string moveNameFor(const Table& data, std::string_view effect, std::string_view otherwise) {
  for (const auto& [id, move] : sortedEntries(data.table("moves"_n)))
    if (const MoveDef causing(move); causing.effect() == effect) return causing.get("name"_n).text(otherwise);
  return std::string(otherwise);
}

}  // namespace kirvane
