#pragma once
#include <array>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "base/Value.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

// The display settings of the options screens, one for each key. All have one shape: `normalize` makes a valid value of
// whatever is stored, `label` is its row's text, `cycle` gives the next value for the caller to store, and `apply` or
// `setMode` makes one live. Live values outlast a game. Without a window, what would touch it does nothing.

// "faithfulRes": a game pixel is exactly this many screen pixels, and nothing else shows.
class FaithfulRes {
 public:
  static constexpr int MIN_W = 480, MIN_H = 360;  // of a window that is not locked
  static bool isMobile();
  static int maxLevel();
  static int normalize(const Value& stored);
  static std::string label(const Value& stored);
  static int cycle(const Value& stored, int direction = 1);
  static bool apply(const Value& stored);  // true when it is locked afterwards
  static bool applyOptions(const Table& options) { return apply(options.get("faithfulRes"_n)); }
  static bool locked();
  static std::optional<Size> size(const Value& stored);  // of the window, in its units
  static int deviceScale();
  static std::optional<int> scaleCap();  // a phone's window cannot be locked, so its scale is
};

// "fpsCap": the most frames that are shown in a second. Logic doesn't depend on it.
class FrameCap {
 public:
  static constexpr std::array<int, 10> STEPS{30, 40, 50, 60, 75, 90, 100, 120, 144, 160};
  static constexpr int DEFAULT = 60;
  static int normalize(const Value& stored);
  static std::string label(const Value& stored) { return std::to_string(normalize(stored)); }
  static int cycle(const Value& stored, int direction = 1);
  static int apply(const Value& stored);
  static void applyOptions(const Table& options) { apply(options.get("fpsCap"_n)); }
  static int current();
};

// "videoMode": "windowed" or "borderless".
class VideoMode {
 public:
  static bool isMobile();
  static std::string_view normalize(const Value& stored);
  static std::string modeLabel(const Value& stored);
  static std::string_view cycle(const Value& stored, int direction = 1);
  static void apply(const Value& stored);
  static void applyOptions(const Table& options) { apply(options.get("videoMode"_n)); }
};

// "screenPos": where the picture stands in a window that is taller than it.
class ScreenPosition {
 public:
  static constexpr std::array<std::string_view, 3> MODES{"center", "upper", "top"};
  static std::string_view normalize(const Value& stored);
  static std::string label(const Value& stored);
  static std::string_view cycle(const Value& stored, int direction = 1);
  static void setMode(const Value& stored);
  static void applyOptions(const Table& options) { setMode(options.get("screenPos"_n)); }
  static std::string_view mode();
  static bool skinActive();  // a controller skin places the picture instead
  static double safeTop();   // in window units
  // How far the picture moves up from the middle. All in one unit.
  static int lift(int viewHeight, int pictureHeight, double safeTop);
};

// "uiLetterbox": the colour of the bars round the picture.
class Letterbox {
 public:
  static constexpr std::array<std::string_view, 4> MODES{"auto", "black", "white", "palette"};
  static std::string_view normalize(const Value& stored);
  static std::string label(const Value& stored);
  static std::string_view cycle(const Value& stored, int direction = 1);
  static std::string_view setMode(const Value& stored);
  static std::string_view applyOptions(const Table& options) { return setMode(options.get("uiLetterbox"_n)); }
  static std::string_view mode();
  // What becomes of the colour that a screen asks for. Each generation knows its own paper shade.
  using PaperReader = std::function<std::optional<Color>()>;
  static Color color(std::string_view mode, const Color& asked, const PaperReader& paper);
  static Color fill(const Color& asked, const PaperReader& paper) { return color(mode(), asked, paper); }
};

}  // namespace kirvane
