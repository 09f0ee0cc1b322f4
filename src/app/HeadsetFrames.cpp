/*
 * Stands between the modes and the headset layer, before and after each frame. Before an update it
 * fetches input and decides whether the update may run; after drawing it captures the flat picture
 * and submits the frame. Games of the first generation skip the capture, while the launcher first
 * gets the pointer's ray drawn into its picture.
 */
#include "app/HeadsetFrames.h"

#include "app/Mode.h"
#include "app/game/GameOwner.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "display/CanvasHandle.h"
#include "display/headset/OpenXR.h"
#include "host/Clock.h"
#include "host/Window.h"
#include "host/graphics/Graphics.h"

namespace kirvane {
namespace {

// Light on dark, so that it shows on any page.
void drawRay(Point at, bool pressed) {
  const Graphics::Scope scope;
  Graphics::reset();
  const Point corner{Window::size().width - 1.0, Window::size().height - 1.0};
  for (const auto& [color, width] : {std::pair{Color{0, 0, 0, 0.8f}, 5}, {WHITE, 3}}) {
    Graphics::setColor(color);
    Graphics::setLineWidth(width);
    Graphics::line({corner, at});
  }
  // Black, white and black discs lie on top of each other, largest first. A press widens the outer
  // ring from 3 to 4 units (10 less 7, then 12 less 8).
  for (const auto& [color, radius] : {std::pair{BLACK, pressed ? 12 : 10}, {WHITE, pressed ? 8 : 7}, {BLACK, 2}}) {
    Graphics::setColor(color);
    Graphics::fill(ellipse(at, radius, radius));
  }
}

// None stands for the window.
void captureWhole(const Canvas& panel) {
  const Graphics::Scope scope;
  Graphics::setTarget(panel);
  // Drawing still queued must reach the target before it is captured.
  Graphics::flush();
  headset().captureUI(panel ? panel.pixelSize() : Window::pixelSize(), static_cast<bool>(panel));
}

// Menus and battles stay relative to the screen.
bool walksTheWorld(const Game& game) {
  const Table top = game.stack().top();
  // With an empty stack the presence of a world decides. Otherwise the top state must be the
  // overworld itself, so a menu opened above it gives false.
  return top.absent() ? game.face().get("world"_n).truthy() : top.is(game.face().get("overworld"_n));
}

}  // namespace

// Focus and visibility events are noted here but still reach the mode. Only F8 is kept back, and
// only when a headset was requested and the mode, if there is one, is a game.
bool takenByHeadset(const Event& event, const Mode* mode) {
  const std::string_view kind = mode ? mode->kind() : "";
  if (headset().isQuestBuild() && kind != "editor" && kind != "touch_editor") {
    if (const auto* focus = std::get_if<event::FocusChanged>(&event)) headset().setActivityFocused(focus->focused);
    if (const auto* seen = std::get_if<event::VisibilityChanged>(&event)) headset().setActivityFocused(seen->visible);
  }
  const auto* key = std::get_if<event::KeyPressed>(&event);
  if (!key || key->key != "f8" || !headset().requested() || (mode && !mode->isGame())) return false;
  headset().recenter();
  return true;
}

void restWithoutHeadsetInput() {
  constexpr double REST = 0.1;
  sleepSeconds(REST);
}

bool takeHeadsetInput(GameOwner& game, double seconds) {
  OpenXR& layer = headset();
  const bool chatOwnsInput = layer.chatCaptured() || game.chat().isFocused();
  // The sync runs on every build, but its failure holds back the update only on a Quest build;
  // elsewhere the pointer is updated and play goes on.
  if (!layer.syncInput(&game.input(), seconds, walksTheWorld(game), chatOwnsInput) && layer.isQuestBuild()) {
    layer.cancelChat(game);  // or a trigger that is let go meanwhile would become a late tap
    restWithoutHeadsetInput();
    return false;
  }
  layer.updatePointer(game);
  return true;
}

// The ray's position is a fraction of the window: (0.5, 0.25) in a window of 1280 by 720 gives
// (640, 180).
std::optional<Point> placeInWindow(const HeadsetRay& ray) {
  if (!ray.active) return std::nullopt;
  return Point{ray.at.x * Window::size().width, ray.at.y * Window::size().height};
}

// The first generation's renderer has handed its layers over already.
void submitGameFrame(const Game& game) {
  const bool inLayers = game.generation() == 1;
  if (!inLayers && headset().isActive()) captureWhole(CanvasHandle::canvasOf(game.face().get("vrPanelCanvas"_n)));
  headset().submitFrame(inLayers);
}

void submitLauncherFrame() {
  const HeadsetRay ray = headset().pointer();
  // Drawn before the capture below, or the headset's picture would lack the ray.
  if (const auto at = headset().isQuestBuild() ? placeInWindow(ray) : std::nullopt) drawRay(*at, ray.down);
  if (!headset().isActive()) return;
  captureWhole({});
  headset().submitFrame(false);
}

}  // namespace kirvane
