#pragma once
#include <optional>

#include "host/Event.h"

namespace kirvane {

class Game;
class GameOwner;
class Mode;
struct HeadsetRay;

// The shell's side of a headset (display/headset/OpenXR.h). Without one, none of these changes anything.

bool takenByHeadset(const Event& event, const Mode* mode);  // true when the mode is not to hear of it

// False while the headset has no input to give, as under the system's menu: the frame's update is then left out.
bool takeHeadsetInput(GameOwner& game, double seconds);
void restWithoutHeadsetInput();
std::optional<Point> placeInWindow(const HeadsetRay& ray);

// After the frame has been drawn.
void submitGameFrame(const Game& game);
void submitLauncherFrame();

}  // namespace kirvane
