#pragma once
#include <array>
#include <string_view>
#include <vector>

#include "base/Result.h"
#include "display/FrameRects.h"
#include "host/graphics/Image.h"

namespace kirvane {

struct ShaderParameter;
struct ShaderPresetEntry;

// The two slots for shader presets (see README.md). The second one's chain runs over what the first one made. They
// outlast a game.
class ShaderFX {
 public:
  static constexpr std::array<std::string_view, 2> SLOTS{"main", "secondary"};
  static constexpr std::array<std::string_view, 2> OPTION_KEY{"shaderfx", "shaderfxSecondary"};

  // Each of these means both slots when it is not given one.
  static bool active(std::string_view slot = {});
  static void deactivate(std::string_view slot = {});
  static const ShaderPresetEntry* activeEntry(std::string_view slot);  // null for an empty slot

  // From the artifact alone, so it is cheap. The overrides are numbers by id. A failure leaves the slot as it was.
  static Result<void> activate(std::string_view slot, const ShaderPresetEntry& entry, const Table& overrides = {});
  // Translates it anew first, where that can be done. A failure leaves the slot off.
  static Result<void> convertAndActivate(std::string_view slot, ShaderPresetEntry& entry, const Table& overrides = {});
  static Result<std::vector<ShaderParameter>> listParams(const ShaderPresetEntry& entry);  // those that players edit
  static Table overridesIn(const Table& options, const ShaderPresetEntry& entry);          // absent without any

  // Fills both slots. True when it has changed the options, which must then be written.
  static bool applyOptions(Table options);

  // Draws a finished frame at the origin of the target, with the game's picture in it shaded by the slots.
  static void render(const Image& frame, const Placed& picture, const FrameRects& rects);
};

}  // namespace kirvane
