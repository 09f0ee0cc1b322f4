/*
 * Counts steps through flashes, a wipe and black, and reports once when they are over. The wipe's
 * style is settled at the start from the facts in the setting, and each draw derives its phase
 * from the step count alone.
 */
#include "battle/gen2/screen/BattleTransition.h"

#include "battle/gen2/screen/BattleSetting.h"
#include "display/Playfield.h"
#include "display/transitions/BattleTransition.h"
#include "display/transitions/BattleWipe.h"

namespace kirvane::gen2 {

namespace {

constexpr int FLASH_STEPS = kirvane::BattleTransition::FLASH_FRAMES, WIPE_STEPS = 40, BLACK_STEPS = 16;

}  // namespace

BattleTransition::BattleTransition(Game& game, const Table& options) : Panel(game, options) {
  const WipeSetting setting(options);
  style_ = BattleFacts{setting.trainer(), setting.stronger(), setting.cave()}.style();
}

void BattleTransition::update(double) {
  // Tested for equality so that onDone is told once, though the count goes on while the black
  // screen waits to be popped.
  if (++steps_ == FLASH_STEPS + WIPE_STEPS + BLACK_STEPS) tell("onDone"_n);
}

// It is drawn in the picture's place like any screen, and leaves that to cover the map around it.
void BattleTransition::draw() {
  const Transform fit = Graphics::transform();
  const Size whole = Playfield::dimensions();
  const Fit centred = Fit::of(whole.width, whole.height, fit.xx);
  const Rect view{fit.x - centred.x, fit.y - centred.y, 1.0 * whole.width, 1.0 * whole.height};
  const Graphics::Scope scope;
  Graphics::setTransform({});
  Graphics::setScissor(view);
  if (steps_ < FLASH_STEPS) {
    // The sign gives the colour and the size the opacity: -2 is white at two thirds, 3 is solid
    // black.
    const int thirds = kirvane::BattleTransition::flashThirds(steps_);
    const float light = thirds < 0;
    return Graphics::fill(view, {light, light, light, std::abs(thirds) / 3.f});
  }
  const Placed picture{.rect = {fit.x, fit.y, Fit::WIDTH * fit.xx, Fit::HEIGHT * fit.yy},
                       .unitsPerPixel = {fit.xx, fit.yy}};
  // The first step of the wipe draws 1/40 and the fortieth 40/40; the cap holds it there through
  // the black steps.
  BattleWipe{style_, std::min(1.0, (steps_ - FLASH_STEPS + 1.0) / WIPE_STEPS)}.draw(view, picture, {});
}

}  // namespace kirvane::gen2
