/*
 * Gives the transitions their step count, phases, exit from the stack and ways to cover the
 * screen. The state lives in named fields of the screen, where beginPhase sets the count back to 0
 * and stepReaches moves it on. A subclass should therefore call stepReaches just once in each
 * update.
 */
#include "display/transitions/TransitionScreen.h"

#include "core/Game.h"
#include "core/StateStack.h"
#include "display/Renderer.h"
#include "display/Veil.h"

namespace kirvane {

TransitionScreen::TransitionScreen(const Game& game, const Function& onDone, const ObjectClass& type) : Screen(type) {
  set("game"_n, game.face());
  set("onDone"_n, onDone);
  set("t"_n, 0);
}

bool TransitionScreen::stepReaches(double length) {
  set("t"_n, elapsed() + 1);
  // The step is counted before the comparison, so a length of 7 is reached on the seventh call and
  // a length of 0 on the first.
  return elapsed() >= length;
}

void TransitionScreen::beginPhase(const char* phase) {
  set("phase"_n, phase);
  set("t"_n, 0);
}

void TransitionScreen::leaveStack() {
  if (const Game* game = objectOf<Game>(get("game"_n))) game->stack().remove(face());
}

void TransitionScreen::call(const Name& callback) {
  if (const Function function(get(callback)); !function.absent()) function({});
}

void TransitionScreen::leaveAndGoOn() {
  leaveStack();
  call("onDone"_n);
}

Table TransitionScreen::data() const {
  return face().table("game"_n).table("data"_n);
}

Renderer* TransitionScreen::renderer() const {
  const Game* game = objectOf<Game>(get("game"_n));
  return game && game->hasRenderer() ? &game->renderer() : nullptr;
}

void TransitionScreen::fillScreen(const Color& color) {
  Graphics::fill(Rect::of(CLASSIC_SCREEN), color);
}

// Without a renderer, the veil covers only the classic canvas.
void TransitionScreen::veil(double shade, double alpha) const {
  if (Renderer* frame = renderer()) return frame->setScreenVeil(shade, alpha);
  fillScreen(veilColor(shade, alpha));
}

}  // namespace kirvane
