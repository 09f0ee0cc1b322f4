#include "save/Options.h"

#include <algorithm>

#include "base/Merge.h"
#include "core/GameSpeed.h"

namespace kirvane {

namespace {

constexpr Name SPEEDS[] = {"speedOverworld"_n, "speedBattle"_n, "speedMenu"_n};

}  // namespace

Options Options::defaults() {
  Options options(make({
      {"textSpeed"_n, 3},
      {"animations"_n, true},
      {"battleStyle"_n, "shift"},
      {"battleLayout"_n, "og"},
      {"battleFit"_n, "fixed"},
      {"battleHud"_n, "standard"},
      {"battleBg"_n, "white"},
      {"uiLayout"_n, "centered"},
      {"ruleset"_n, "gen1_faithful"},
      {"musicVol"_n, 7},
      {"sfxVol"_n, 7},
      {"bramVol"_n, 7},
      {"musicFilter"_n, 0},
      {"colors"_n, "gbc"},
      {"tilt"_n, 0},
      {"zoom"_n, 0},
      {"voidFill"_n, "trees"},
      {"fpsCap"_n, 60},
      {"performance"_n, "auto"},
      {"haptics"_n, "light"},
      {"touchControls"_n, make({{"enabled"_n, true}})},
      {"dateFormat"_n, "device"},
      {"timeFormat"_n, "device"},
      {"modProfiles"_n, make()},
  }));
  for (const Name& speed : SPEEDS) options.set(speed, GameSpeed::DEFAULT);
  return options;
}

Options Options::merged(const Table& loaded) {
  Options options = defaults();
  Merge::layOver(options, loaded);
  // Older builds had one speed for everywhere.
  const Value single = loaded.get("speed"_n);
  if (!single.absent() && std::ranges::all_of(SPEEDS, [&](const Name& speed) { return loaded.get(speed).absent(); }))
    for (const Name& speed : SPEEDS) options.set(speed, single);
  options.set("speed"_n, {});
  if (const Table sync = loaded.table("saveSync"_n); !sync.absent()) {
    Table harmless = Merge::shallowCopy(sync);
    harmless.set("deviceToken"_n, {});
    harmless.set("token"_n, {});
    options.set("saveSync"_n, harmless);
  }
  return options;
}

}  // namespace kirvane
