#pragma once
#include "base/Value.h"

namespace kirvane {

// A mod as a cart names it. Of the fields after `source`, only those of that source are filled.
struct CartPin {
  static constexpr const char *GITHUB = "github", *GAMEBANANA = "gamebanana", *LOCAL = "local";
  static constexpr const char* UNPINNED_VERSION = "0.0.0";  // of a local pin that takes any version

  std::string id = {};
  std::string source = {};
  std::string version = {};
  std::string repo = {}, sha256 = {};
  double mod = 0, file = 0;
  std::string md5 = {};
  bool enabled = true;
  Table options = {};  // absent when it has none

  Table record() const;  // as files hold it and mods see it: a new table
};

// What the loader needs of a cart.
struct PinnedMods {
  static constexpr const char *SEALED = "sealed", *SEALED_PLUS = "sealed+", *OPEN = "open";

  std::string id = {}, title = {};
  std::string seal = SEALED;
  std::vector<CartPin> mods = {};
  std::vector<std::string> loadOrder = {};
};

}  // namespace kirvane
