#pragma once
#include "base/Value.h"

namespace kirvane {

// The player's answers, in an options table, to which mods run on which edition. Whoever changes one writes the
// options. An empty edition stands for the answer that all editions without one of their own share.
class ModSwitches {
 public:
  explicit ModSwitches(Table options) : options_(std::move(options)) {}

  std::optional<bool> enabled(const std::string& mod, const std::string& edition = "") const;  // nothing if never asked
  void enable(const std::string& mod, bool on, const std::string& edition = "");
  // Once for each installation, gives every edition its own answer for each known mod and for these, which are
  // manifests or ids. True when that has changed the options.
  bool migrate(const Table& mods);

  // A mod may be forced onto an edition that its manifest does not list. Without an edition: onto any of the
  // generation.
  bool forced(const std::string& mod, const std::string& edition, std::optional<int> generation = std::nullopt) const;
  bool force(const std::string& mod, bool on, const std::string& edition);  // false for an unknown edition

 private:
  Table options_;
};

}  // namespace kirvane
