#pragma once
#include "display/Playfield.h"
#include "input/skins/Skin.h"

// Where a skin's page lies on a surface, and all that is on it. The answers are in the surface's own units.

namespace kirvane {

class PixelData;

Rect pageBox(const SkinPage& page, const Rect& surface);
Rect placedIn(const Rect& box, const Rect& fractions);
Rect controlGeometry(const SkinPage& page, const SkinControl& control, const Rect& surface);
// A control that is held answers as far as its `rangeMod` says.
bool hits(const SkinPage& page, const SkinControl& control, const Rect& surface, Point point, bool held = true);
// The uppermost one there, as an editor picks it: decorations count.
const SkinControl* controlAt(const SkinPage& page, const Rect& surface, Point point);

// Where the game goes; none when the page leaves that to the window.
std::optional<Playfield::Cutout> pageViewport(const SkinPage& page, const Rect& surface);
// The transparent hole around a picture's middle, in fractions of the picture.
std::optional<Rect> detectViewport(const PixelData& picture);

}  // namespace kirvane
