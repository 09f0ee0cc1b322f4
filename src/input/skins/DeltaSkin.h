#pragma once
#include "base/Result.h"
#include "base/Value.h"
#include "input/skins/Skin.h"

namespace kirvane {

// Skins as ".deltaskin" packages: a description in JSON, with at most one page for each way of holding the window.
class DeltaSkin {
 public:
  static constexpr const char* INFO_NAME = "info.json";
  static constexpr size_t MAX_INFO_BYTES = 4 * 1024 * 1024;
  // What a package says it is for: a maker's name, one of these, and the system.
  static constexpr const char *GAME_TYPE = ".delta.game.", *PUBLIC_GAME_TYPE = "public.tevashi.game.";
  static constexpr const char* LEGACY_MESSAGE = "old GBA4iOS skin, not supported";
  static constexpr BySide<const char*> EDGES{"top", "bottom", "left", "right"};

  struct Reading {
    std::string prefix;              // of every file that it names, when the description lies a folder down
    std::vector<std::string> names;  // of the files beside it, whose spelling counts
    double targetWidth = 1080;       // of the artwork, where there is a choice
  };
  static Result<SkinRecord> parse(std::string_view text, const Reading& reading);
  // Its artwork is documents alone, and no picture was found in them.
  static bool needsConversion(const SkinRecord& skin);

  struct Built {
    Table info;
    std::vector<std::string> assets, warnings;
  };
  static Result<Built> build(const SkinRecord& skin);
};

}  // namespace kirvane
