/*
 * Lays a loaded options table over fresh defaults and brings outdated entries into one current
 * shape, whatever was stored.
 */
#include "save/Options.h"

#include <algorithm>

#include "base/Merge.h"
#include "save/Setting.h"

namespace kirvane {

namespace {

constexpr Name SPEEDS[] = {"speedOverworld"_n, "speedBattle"_n, "speedMenu"_n};

}  // namespace

Options Options::defaults() {
  return Options(Setting::defaults(1));
}

Options Options::merged(const Table& loaded) {
  Options options = defaults();
  Merge::layOver(options, loaded);
  // Older builds had one speed for everywhere.
  const Value single = loaded.get("speed"_n);
  // One newer speed is enough to stop the old one from spreading: {speed 2, speedMenu 4} leaves
  // the other two at their defaults.
  if (!single.absent() && std::ranges::all_of(SPEEDS, [&](const Name& speed) { return loaded.get(speed).absent(); }))
    for (const Name& speed : SPEEDS) options.set(speed, single);
  options.set("speed"_n, {});
  if (const Table sync = loaded.table("saveSync"_n); !sync.absent()) {
    // Blanked in a copy, because OptionsFile still reads the credential from `loaded` afterwards.
    Table harmless = Merge::shallowCopy(sync);
    harmless.set("deviceToken"_n, {});
    harmless.set("token"_n, {});
    options.set("saveSync"_n, harmless);
  }
  return options;
}

}  // namespace kirvane
