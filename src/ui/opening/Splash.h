#pragma once
#include <optional>

#include "base/Value.h"
#include "core/PaletteZone.h"
#include "host/graphics/Image.h"

namespace kirvane {

// The maker's mark: a star shoots past, the logo flashes, and small stars rain down from its letters. The picture
// follows from the number of steps alone.
class Splash {
 public:
  static constexpr int STAR_START = 64, STAR_FRAMES = 40;
  static constexpr int FLASH_START = STAR_START + STAR_FRAMES, FLASH_FRAMES = 30;
  static constexpr int WAVES_START = FLASH_START + FLASH_FRAMES, WAVE_FRAMES = 24;
  static constexpr int WAVES_END = WAVES_START + 6 * WAVE_FRAMES;  // four waves, and time for the last to fall
  static constexpr int SPLASH_FRAMES = WAVES_END + 40;

  Splash() = default;
  explicit Splash(const Table& intro);  // the dataset's `field.intro`
  void draw(int step) const;
  static std::optional<PaletteZones> zones(const Table& data);

 private:
  void drawLogo(int step) const;
  void drawSmallStars(int step) const;
  void drawBigStar(int step) const;
  Image studioLogo_, logo_, letters_, bigStar_, smallStar_, blinkingStar_;
};

}  // namespace kirvane
