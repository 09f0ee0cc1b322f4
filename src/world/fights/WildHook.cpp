/*
 * Offers a rolled monster to mods through a hook and checks what comes back, keeping the rolled
 * one if the answer is unusable.
 */
#include "world/fights/WildHook.h"

#include "base/Logger.h"
#include "core/Data.h"
#include "hooks/ModTag.h"
#include "hooks/Runtime.h"
#include "kirvane/Monster.h"

namespace kirvane {

Table askModsAboutWild(const Table& data, const Table& wild, const std::string& mapId, const std::string& terrain) {
  constexpr Name HOOK = "encounter.species"_n;
  const auto of = [](const Value& species, const Value& level) {
    return Table::make({{"species"_n, species}, {"level"_n, level}});
  };
  // Makes a new table at each call, so a mod that changes its argument touches neither the
  // dataset's slot nor the fallback.
  const auto copy = [&] { return of(wild.get("species"_n), wild.get("level"_n)); };
  if (!Runtime::wantsHook(HOOK)) return copy();
  const Table where = Table::make({{"mapId"_n, mapId}, {"terrain"_n, terrain}});
  const Table answer(Runtime::call(HOOK, Runtime::unchanged, {copy(), where})[0]);
  const Value species = answer.get("species"_n);
  const int level = answer.get("level"_n).integer();
  // An unknown species or a level below 1 rejects the whole answer, while a level above the
  // highest is lowered to it.
  if (!Data(data).species().table(species).absent() && level >= 1)
    return of(species, std::min(level, Monster::HIGHEST_LEVEL));
  Logger::error("%s%s gave no known species with a level; keeping %s", ModTag::hook(HOOK), HOOK.text(),
                wild.get("species"_n));
  return copy();
}

}  // namespace kirvane
