/*
 * Runs the fades, the white flash and the return from battle as screens that count steps in update
 * and work out their opacity from that count when drawn. Transition has the phases "out" and "in"
 * with the midpoint callback between them, while the other two run through a single stretch. The
 * alpha and finish methods ask byMod first, and an answer from there replaces the built-in result.
 */
#include "display/transitions/Transition.h"

#include "core/Timing.h"
#include "display/Renderer.h"
#include "display/Veil.h"
#include "display/transitions/TransitionStyles.h"

namespace kirvane {
namespace {

// A palette has only so many shades: each is held, and nothing lies between them.
double staircase(double elapsed, double length) {
  // A fade without length counts as complete, which also avoids a division by zero.
  if (!(length > 0)) return 1;
  const double shades = std::floor(length / Transition::FADE_STEP_FRAMES);
  // A single shade would divide by zero below, so a fade this short runs smoothly instead.
  if (shades < 2) return elapsed / length;
  // A length of 32 has 4 shades of 8 steps: 0, 1/3, 2/3 and 1, the last from step 24. The minimum
  // keeps step 32 from giving 4/3.
  return std::min(shades - 1, std::floor(elapsed / (length / shades))) / (shades - 1);
}

const ObjectClass& fadeType() {
  static thread_local const ObjectClass shown{
      {{"alpha"_n, method(&Transition::alpha)}, {"finish"_n, method(&Transition::finish)}}, &Screen::type()};
  return shown;
}

const ObjectClass& battleReturnType() {
  static thread_local const ObjectClass shown{{{"alpha"_n, method(&BattleReturn::alpha)}}, &Screen::type()};
  return shown;
}

}  // namespace

// The caller's options win over the "warp_fade" record, and the record over the Timing constants.
// Without a warp, the record has no say in framesIn.
Transition::Transition(const Game& game, const Function& onMidpoint, const Function& onDone, bool warp,
                       const FadeOptions& options)
    : TransitionScreen(game, onDone, fadeType()) {
  const Table style = TransitionStyles::find(data(), "warp_fade");
  const int framesIn = warp ? style.get("framesIn"_n).integer(Timing::WARP_FADE_IN) : Timing::FADE_IN_FROM_BLACK;
  set("onMidpoint"_n, onMidpoint);
  set("color"_n, veilRecord(options.color));
  set("frames"_n, options.frames.value_or(style.get("frames"_n).integer(Timing::WARP_FADE_OUT)));
  set("framesIn"_n, options.framesIn.value_or(framesIn));
  beginPhase("out");
}

void Transition::update(double) {
  const double framesIn = get("framesIn"_n).number();
  if (!inPhase("out")) {
    if (stepReaches(framesIn)) finish();
    return;
  }
  if (!stepReaches(get("frames"_n).number())) return;
  // The phase changes before the callback runs, so the midpoint is reached only once.
  beginPhase("in");
  if (framesIn > 0) return call("onMidpoint"_n);
  set("offStack"_n, true);
  // Without a fade in, the screen goes first, so onMidpoint meets a stack that no longer holds it.
  // The offStack field keeps finish from removing it again.
  leaveStack();
  call("onMidpoint"_n);
  finish();
}

void Transition::finish() {
  if (byMod("finish"_n)) return;
  // The done field is set before onDone is called, so a callback that calls finish again changes
  // nothing.
  if (get("done"_n).truthy()) return;
  set("done"_n, true);
  if (!get("offStack"_n).truthy()) leaveStack();
  call("onDone"_n);
}

double Transition::alpha() const {
  if (const auto answer = byMod<double>("alpha"_n)) return *answer;
  if (inPhase("out")) return staircase(elapsed(), get("frames"_n).number());
  return 1 - staircase(elapsed(), get("framesIn"_n).number());
}

void Transition::draw() {
  const Color color = veilColor(Table(get("color"_n)), alpha());
  // The world reaches further than the interface canvas.
  if (Renderer* frame = renderer(); frame && frame->worldActive()) return frame->setWorldFade(color);
  fillScreen(color);
}

WhiteFlash::WhiteFlash(const Game& game, std::optional<int> frames, const Function& onDone)
    : TransitionScreen(game, onDone) {
  const Table style = TransitionStyles::find(data(), "white_flash");
  set("frames"_n, frames.value_or(style.get("frames"_n).integer(Transition::FLASH_FRAMES)));
  set("isOpaque"_n, true);
}

void WhiteFlash::update(double) {
  if (stepReaches(get("frames"_n).number())) leaveAndGoOn();
}

void WhiteFlash::draw() {
  fillScreen(WHITE);
}

BattleReturn::BattleReturn(const Game& game, const Function& onDone, const BattleReturnOptions& options)
    : TransitionScreen(game, onDone, battleReturnType()) {
  set("hold"_n, options.hold.value_or(Timing::POST_BATTLE_RETURN));
  set("frames"_n, options.instant ? 0 : options.frames.value_or(Timing::FADE_IN_FROM_WHITE));
  set("isOpaque"_n, false);
}

// An instant return has 0 frames and so ends with the hold.
void BattleReturn::update(double) {
  if (stepReaches(get("hold"_n).number() + get("frames"_n).number())) leaveAndGoOn();
}

double BattleReturn::alpha() const {
  if (const auto answer = byMod<double>("alpha"_n)) return *answer;
  const double fading = elapsed() - get("hold"_n).number(), frames = get("frames"_n).number();
  if (fading < 0) return 1;
  // With 24 frames there are 3 shades: after the hold, alpha is 2/3 for 8 steps, 1/3 for 8 and
  // then 0. At least one shade is kept so that 0 frames don't divide by zero.
  const double shades = std::max(1.0, std::floor(frames / Transition::FADE_STEP_FRAMES));
  return std::max(0.0, shades - std::floor(fading / Transition::FADE_STEP_FRAMES) - 1) / shades;
}

void BattleReturn::draw() {
  veil(1, alpha());
}

}  // namespace kirvane
