#pragma once
#include <array>
#include <memory>
#include <string_view>

#include "display/FrameRects.h"
#include "host/graphics/Image.h"

namespace kirvane {

// The passes of a shader preset, ready to run.
class ShaderChain {
 public:
  virtual ~ShaderChain() = default;
  // The frame with the game's picture in it shaded, or the frame itself when that fails.
  virtual Image shade(const Image& frame, const Placed& picture, Point dpi) = 0;
};

// The two slots for shader presets. The second one's chain runs over what the first one made. They outlast a game.
class ShaderFX {
 public:
  static constexpr std::array<std::string_view, 2> SLOTS{"main", "secondary"};
  static constexpr std::array<std::string_view, 2> OPTION_KEY{"shaderfx", "shaderfxSecondary"};

  // Each of these means both slots when it is not given one.
  static bool active(std::string_view slot = {});
  static void deactivate(std::string_view slot = {});

  static void fill(std::string_view slot, std::unique_ptr<ShaderChain> chain, const Table& entry);
  static Table activeEntry(std::string_view slot);  // the preset that it was filled from
  // Draws a finished frame at the origin of the target, with the game's picture in it shaded by the slots.
  static void render(Image frame, const Placed& picture, Point dpi);
};

}  // namespace kirvane
