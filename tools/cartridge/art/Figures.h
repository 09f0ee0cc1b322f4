// The species that are put together from lumps and shared parts, in figures/. One description gives both pictures: from
// behind, a figure is mirrored, laid in the opposite order, and has no face. README.md tells how they are written.
#pragma once
#include "Picture.h"

namespace kirvane::cartridge {

inline constexpr int FIRST_BACK_SIDE = 32;

// "battle/front/NAME" and "battle/back/NAME" of each [figure NAME]. A larger back shows the same view.
// A [portrait NAME] gives "battle/trainers/NAME".
Pictures composeFigures(const std::vector<Section>& sections, int backSide = FIRST_BACK_SIDE);

}  // namespace kirvane::cartridge
