#pragma once
#include "base/Value.h"

namespace kirvane::gen2 {

// Answers fifteen module names of the first generation in a game of the second, with tables that stand on that game.
// Whether a mod may name one is for its `require` to say. README.md tells the rules. Main thread only.
class Gen2Compat {
 public:
  static constexpr const char* MODULE = "src.mods.Gen2Compat";
  static constexpr int COVERAGE_VERSION = 1;

  static void bind(std::function<Value()> game);  // begins a session; it gives the game's face, or absent
  static bool isBound();
  static void endSession();                        // no patch and no seam is left, and each name is built anew
  static void rollback(const std::string& modId);  // the functions that it has put into what it took

  static bool serves(std::string_view name);
  // One table for each name and session; absent for a name that is not served. The id is for the log.
  static Table resolve(std::string_view name, const std::string& modId = "");

  // The public module. It reaches the served tables only through `take`, which raises for a mod that may not have one.
  using Take = std::function<Table(const std::string& name)>;
  static Table face(const Take& take);
};

}  // namespace kirvane::gen2
