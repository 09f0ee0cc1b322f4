/*
 * Gives the save tests a whole installation on a fake disk. Its files and slots share one state,
 * so a test can hold several installations as separate windows.
 */
#pragma once
#include <gmock/gmock.h>

#include "base/Logger.h"
#include "save/ProgressFile.h"
#include "save/Slots.h"
#include "support/FaultyDisk.h"
#include "support/Lua.h"

namespace kirvane {

// One installation of the game. `state.reset()` starts it anew.
struct Installation {
  FaultyDisk disk;
  // Stands between the disk and those that use it, as members are made in this order.
  SaveState state{&disk};
  OptionsFile options{state};
  ProgressFile progress{state};
  Slots slots{SaveScope::edition("oxa"), state};

  static Save saveWith(int money) {
    return Save(Table::make({{"version"_n, "oxa"}, {"money"_n, money}, {"player"_n, Table::make()}}));
  }
  // No save counts as 0, so tests should save other amounts.
  int moneyAfterRestart() {
    state.reset();
    const auto loaded = progress.load();
    return loaded ? loaded->save.money() : 0;
  }
  std::vector<std::string> slotIds() const {
    std::vector<std::string> ids;
    for (const SlotListing& row : slots.list()) ids.push_back(row.id);
    return ids;
  }
};

struct SaveTest : testing::Test, Installation {
  static bool logged(const std::string& line) {
    const auto& lines = Logger::history();
    // Looks at the last four lines only, or fewer while the history is shorter.
    return std::count(lines.end() - std::min<size_t>(lines.size(), 4), lines.end(), line) > 0;
  }
};

}  // namespace kirvane
