#include <algorithm>

#include "app/aids/DevConsole.h"
#include "app/gen1/Gen1Game.h"
#include "app/gen1/StackQueries.h"
#include "core/GameSpeed.h"
#include "hooks/Runtime.h"
#include "services/presence/DiscordPresence.h"

namespace kirvane {

namespace {
constexpr double FRAME_ALLOWANCE = 1.5;  // frames' worth of steps that may wait at any speed
}  // namespace

// Only the logic is multiplied. What is heard and what eases into place keeps to real time.
void Gen1Game::update(double realSeconds) {
  // Mods pass the time on. One that is negative or no number would stay in the clocks and stop them.
  if (!(realSeconds > 0)) realSeconds = 0;
  const int speed = logicSpeed();
  fixedStep_.allow(std::max(FixedStep::MAX_ACCUM, speed * FixedStep::STEP * FRAME_ALLOWANCE));
  fixedStep_.update(realSeconds * speed);
  advanceRealTime(realSeconds);
  DiscordPresence::shared().update();
}

void Gen1Game::draw() {
  drawFrame(*this, notice());
  touchControls_.draw();
  DevConsole::drawIfOpen(*this);  // a skin would hide it
}

void Gen1Game::step(double seconds) {
  if (byMod("step"_n, seconds)) return;
  stepInputOfMods(seconds);
  input().step();
  if (input().softResetStep()) return softReset();
  stack().update(seconds);
  Table live = save();
  live.set("playTime"_n, live.get("playTime"_n).number() + seconds);
}

int Gen1Game::logicSpeed() const {
  if (const auto speed = byMod<Value>("logicSpeed"_n)) return GameSpeed::clamp(*speed);
  if (isFixedSpeedInStack(stack().face())) return 1;
  if (const Value chosen = face().get("speedOverride"_n); chosen.truthy()) return GameSpeed::clamp(chosen);
  const auto builtIn = [this](const Values&) { return Values{speedOfCategory()}; };
  return GameSpeed::clamp(Runtime::call("core.logic_speed"_n, builtIn, {face()})[0]);
}

int Gen1Game::speedOfCategory() const {
  if (const auto speed = byMod<Value>("_resolveLogicSpeed"_n)) return GameSpeed::clamp(*speed);
  return GameSpeed::clamp(options().get(Value(GameSpeed::optionKey(speedCategoryInStack(stack().face())))));
}

}  // namespace kirvane
