/*
 * Draws a black or white veil over the map and moves its alpha one step per update. A call to
 * `ramp` stores the change in the screen's fields, and updates advance it while the map's scene
 * goes on beneath. At its end a clear veil leaves the stack, and then the callback runs.
 */
#include "script/FadeOverlay.h"

#include <cmath>

#include "core/Timing.h"
#include "map/Overworld.h"
#include "script/ScriptRunner.h"

namespace kirvane {

FadeOverlay::FadeOverlay(const Game& game, const Overworld& overworld) : TransitionScreen(game, {}) {
  set("overworld"_n, overworld.face());
  set("alpha"_n, 0);
  set("color"_n, "black");
}

int FadeOverlay::defaultFrames(std::string_view color) {
  constexpr int BLACK_FRAMES = 12;
  return color == "white" ? Timing::FADE_OUT_TO_WHITE : BLACK_FRAMES;
}

Overworld* FadeOverlay::overworld() const {
  return objectOf<Overworld>(get("overworld"_n));
}

void FadeOverlay::ramp(double toAlpha, const std::string& color, double frames, const Function& onDone) {
  set("color"_n, color);
  set("ramp"_n,
      Table::make(
          {{"from"_n, get("alpha"_n)}, {"to"_n, toAlpha}, {"frames"_n, frames}, {"t"_n, 0}, {"onDone"_n, onDone}}));
}

void FadeOverlay::update(double) {
  if (Overworld* world = overworld()) world->updateScene();
  // With no ramp under way and no script running, nobody is left to lift the veil, so it fades out
  // by itself.
  const bool forgotten = get("ramp"_n).absent() && !(overworld() && overworld()->runner().isRunning());
  if (const std::string color = get("color"_n).text(); forgotten) ramp(0, color, defaultFrames(color), {});
  if (const Table changing(get("ramp"_n)); !changing.absent()) advanceRamp(changing);
}

void FadeOverlay::advanceRamp(Table ramp) {
  const double t = ramp.get("t"_n).number() + 1, frames = ramp.get("frames"_n).number(), to = ramp.get("to"_n).number();
  ramp.set("t"_n, t);
  // From 0 to 1 in 12 frames, the sixth update gives 0.5. With 0 or 1 frames the first update goes
  // straight to the end, so nothing divides by 0.
  if (t < frames) return set("alpha"_n, std::lerp(ramp.get("from"_n).number(), to, t / frames));
  set("alpha"_n, to);
  set("ramp"_n, {});
  if (to <= 0) leaveStack();
  // The old ramp is gone by now, so the callback can start another without having it cleared.
  if (const Function onDone(ramp.get("onDone"_n)); !onDone.absent()) onDone({});
}

void FadeOverlay::exit() {
  Overworld* world = overworld();
  if (world && world->face().get("fadeOverlay"_n).is(face())) world->face().set("fadeOverlay"_n, {});
}

void FadeOverlay::draw() {
  veil(get("color"_n).text() == "white" ? 1 : 0, get("alpha"_n).number());
}

}  // namespace kirvane
