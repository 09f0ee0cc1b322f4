#pragma once
#include <map>

#include "base/Result.h"
#include "input/skins/Skin.h"

namespace kirvane {

// Skins as overlay files (".cfg"): lines of key = value, with a page for each overlay and a control for each desc.
class OverlayConfig {
 public:
  static std::map<std::string, std::string> parseConfig(std::string_view text);
  // Pages and warnings. What can't be read takes its default; only a file without overlays fails, or a huge one.
  static Result<SkinRecord> parse(std::string_view text);
  // The format has no words for a skin's name, for anchors, or for a game beside the page.
  static std::string toRetroArchConfig(const SkinRecord& skin);
};

}  // namespace kirvane
