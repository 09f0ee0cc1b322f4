/*
 * Paints the splash for a given step without keeping any progress, so steps may be drawn in any
 * order. The constants in the header put the big star at steps 64 to 103, the flashing at 104 to
 * 133 and the small stars from 134 on. The order of painting matters: the small stars go under the
 * black bars and so vanish at the lower one, while the big star is painted last and crosses both.
 */
#include "ui/opening/Splash.h"

#include <algorithm>

#include "render/color/PaletteFX.h"
#include "ui/opening/Stagecraft.h"

namespace kirvane {

namespace {

constexpr Rect STUDIO_BOX{16, 34, 128, 52};
constexpr int BLINK_STEPS = 5, STEPS_PER_PIXEL = 3, WAVE_GAP = Splash::WAVE_FRAMES / STEPS_PER_PIXEL;
constexpr float DIMMED = 0.35f;
constexpr double WAVES[4][4] = {{40, 56, 80, 112}, {48, 64, 88, 104}, {44, 68, 76, 92}, {52, 84, 100, 108}};

}  // namespace

Splash::Splash(const Table& intro)
    : studioLogo_(moviePicture({}, intro.table("studio"_n).get("logo"_n).text())),
      logo_(moviePicture(intro.table("harbekLogo"_n))),
      letters_(moviePicture(intro.table("harbekText"_n))),
      bigStar_(moviePicture(intro.table("bigStar"_n))),
      smallStar_(moviePicture(intro.table("fallingStar"_n))),
      blinkingStar_(moviePicture(intro.table("fallingStarBlink"_n))) {}

void Splash::draw(int step) const {
  if (step >= STAR_START) drawLogo(step);
  if (step >= WAVES_START) drawSmallStars(step);
  drawMovieBars();
  if (step >= STAR_START && step < FLASH_START) drawBigStar(step);
}

void Splash::drawLogo(int step) const {
  // Six spells of five steps, dimmed first: 104 to 108 are dim, 109 to 113 bright, and the last
  // spell before the small stars is bright.
  const bool dimmed = step >= FLASH_START && step < WAVES_START && (step - FLASH_START) / BLINK_STEPS % 2 == 0;
  Graphics::setColor({1, 1, 1, dimmed ? DIMMED : 1});
  if (studioLogo_) {
    const double width = studioLogo_.width(), height = studioLogo_.height();
    // The smaller ratio makes the whole logo fit, enlarging a small one: 64 by 26 gets min(2, 2) =
    // 2 and fills the box.
    const double scale = std::min(STUDIO_BOX.width / width, STUDIO_BOX.height / height);
    Graphics::draw(studioLogo_, {STUDIO_BOX.x + (STUDIO_BOX.width - width * scale) / 2,
                                 STUDIO_BOX.y + (STUDIO_BOX.height - height * scale) / 2, scale, scale});
  } else {
    show(logo_, {72, 56});
    show(letters_, {40, 80});
  }
  Graphics::setColor(WHITE);
}

void Splash::drawSmallStars(int step) const {
  // One pixel per three steps, stopping at 48. The last wave starts 24 pixels behind the first, so
  // it ends at y = 112, just where the lower bar begins.
  int fallen = (std::min(step, WAVES_END) - WAVES_START) / STEPS_PER_PIXEL;
  const Image& star = fallen % 2 == 1 && blinkingStar_ ? blinkingStar_ : smallStar_;
  for (const auto& wave : WAVES) {
    // Each wave trails the one before by eight pixels, so once one has not started, neither have
    // those after it.
    if (fallen < 0) return;
    const double y = 88 + fallen;
    for (const double x : wave) star ? show(star, {x, y}) : Graphics::fill({x + 3, y + 1, 2, 2}, BLACK);
    fallen -= WAVE_GAP;
  }
}

void Splash::drawBigStar(int step) const {
  // Goes four pixels left and down per step, from (148, -12) at step 64 to (-8, 144) at step 103.
  const double flown = 4 * (step - STAR_START + 1);
  const Point at{152 - flown, flown - 16};
  bigStar_ ? show(bigStar_, at) : Graphics::fill({at.x + 6, at.y + 6, 4, 4}, BLACK);
}

std::optional<PaletteZones> Splash::zones(const Table& data) {
  auto zones = PaletteFX::wholeNamed(data, "HARBEK");
  // Without the base palette there are no zones at all; a missing star palette only loses its own
  // tint.
  if (!zones) return zones;
  const auto tintStars = [&](std::string_view palette, int firstColumn, int lastColumn) {
    if (auto zone = PaletteFX::zone(PaletteFX::pal(data, palette), firstColumn, 11, lastColumn, 13))
      zones->push_back(*zone);
  };
  tintStars("REDMON", 5, 7);
  tintStars("SORVALE", 8, 9);
  tintStars("BLUEMON", 12, 14);
  return zones;
}

}  // namespace kirvane
