#include <algorithm>

#include "app/Sessions.h"
#include "app/aids/DevConsole.h"
#include "app/gen1/Gen1Game.h"
#include "app/gen1/StackQueries.h"
#include "audio/Music.h"
#include "base/Logger.h"
#include "core/GameSpeed.h"
#include "core/Strings.h"
#include "display/headset/OpenXR.h"
#include "hooks/Runtime.h"
#include "link/GameLink.h"
#include "services/presence/DiscordPresence.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

constexpr double FRAME_ALLOWANCE = 1.5;  // frames' worth of steps that may wait at any speed
}  // namespace

// Only the logic is multiplied. What is heard and what eases into place keeps to real time.
void Gen1Game::update(double realSeconds) {
  // Mods pass the time on. One that is negative or no number would stay in the clocks and stop them.
  if (!(realSeconds > 0)) realSeconds = 0;
  chat().update();
  const int speed = logicSpeed();
  fixedStep_.allow(std::max(FixedStep::MAX_ACCUM, speed * FixedStep::STEP * FRAME_ALLOWANCE));
  fixedStep_.update(realSeconds * speed);
  advanceRealTime(realSeconds);
  DiscordPresence::shared().update();
}

void Gen1Game::draw() {
  renderer().vrChat = chat().isOpen() ? [this](Size panel) { chat().drawOnPanel(panel); } : std::function<void(Size)>();
  drawFrame(*this, notice(), [this] {
    if (!headset().isActive()) chat().draw();
  });
  touchControls_.draw();
  DevConsole::drawIfOpen(*this);  // a skin would hide it
}

void Gen1Game::step(double seconds) {
  if (byMod("step"_n, seconds)) return;
  stepInputOfMods(seconds);
  input().step();
  if (input().softResetStep()) return softReset();
  if (!onlinePlay_.update()) return;
  if (GameLink(*this).isSet()) {
    if (!stepLinked(seconds)) return;
  } else {
    stack().update(seconds);
  }
  onlinePlay_.flushInput();
  Table live = save();
  live.set("playTime"_n, live.get("playTime"_n).number() + seconds);
}

// What a peer has sent must not be able to end the game: a failure ends only the link.
bool Gen1Game::stepLinked(double seconds) {
  try {
    if (Session* net = GameLink(*this).linkNet()) net->update();
    stack().update(seconds);
    return true;
  } catch (const std::exception& failure) {
    const auto* error = dynamic_cast<const Error*>(&failure);
    breakLink(error && !error->trace.empty() ? error->what() + ("\n" + error->trace) : failure.what());
    return false;
  }
}

void Gen1Game::breakLink(const std::string& error) {
  constexpr int MOST_POPS = 64;
  if (byMod("breakLink"_n, error)) return;
  Logger::error("link: torn down after an error\n%s", error);
  GameLink(*this).drop();
  Runtime::emit("link.ended"_n, Table::make({{"reason"_n, "error"}}));
  for (int pops = 0; pops < MOST_POPS && stack().count() > 1 && !stack().top().is(world_.face()); pops++)
    despiteFailure("leaving a screen", [this] { stack().pop(); });
  despiteFailure("telling of the link", [this] {
    Music::restoreMap(data());
    TextBox::show(*this, Strings::get("The link was\nbroken."));
  });
}

int Gen1Game::logicSpeed() const {
  if (GameLink(*this).holdsSpeed() || onlinePlay_.isActive()) return 1;  // whatever mods say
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
