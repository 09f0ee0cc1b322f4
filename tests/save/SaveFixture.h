#pragma once
#include <gmock/gmock.h>

#include "base/Logger.h"
#include "save/ProgressFile.h"
#include "save/Slots.h"
#include "support/Lua.h"

namespace kirvane {

// A disk that goes wrong from one of its changes on. A write that goes wrong leaves half of the bytes.
class FaultyDisk : public MemoryStore {
 public:
  enum class Fault { powerCut, fullDisk, oneFailure, silentLoss };
  void failAt(int step, Fault fault) { stepsLeft_ = step, fault_ = fault; }
  // False when the fault never came, as there were fewer steps.
  bool mend() { return std::exchange(stepsLeft_, INT32_MAX) < 0; }

  Result<void> write(const std::string& path, std::string_view bytes) override {
    if (!failsNow()) return MemoryStore::write(path, bytes);
    if (fault_ == Fault::silentLoss) return {};
    if (fault_ != Fault::powerCut || stepsLeft_ == -1)
      (void)MemoryStore::write(path, bytes.substr(0, bytes.size() / 2));
    return Failure{"the disk fails"};
  }
  Result<void> remove(const std::string& path) override {
    const bool fails = failsNow() && (fault_ == Fault::powerCut || fault_ == Fault::oneFailure);
    return fails ? Failure{"the disk fails"} : MemoryStore::remove(path);
  }

  void put(const std::string& path, const std::string& text) {
    ASSERT_TRUE(createFolder(parentOf(path)) && MemoryStore::write(path, text));
  }
  std::string text(const std::string& path) { return read(path).valueOr("no file"); }

 private:
  bool failsNow() { return --stepsLeft_ == -1 || (stepsLeft_ < 0 && fault_ != Fault::oneFailure); }
  int stepsLeft_ = INT32_MAX;
  Fault fault_ = Fault::powerCut;
};

// One installation of the game. `state.reset()` starts it anew.
struct Installation {
  FaultyDisk disk;
  SaveState state{&disk};
  OptionsFile options{state};
  ProgressFile progress{state};
  Slots slots{SaveScope::edition("oxa"), state};

  static Save saveWith(int money) {
    return Save(Table::make({{"version"_n, "oxa"}, {"money"_n, money}, {"player"_n, Table::make()}}));
  }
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
    return std::count(lines.end() - std::min<size_t>(lines.size(), 4), lines.end(), line) > 0;
  }
};

}  // namespace kirvane
