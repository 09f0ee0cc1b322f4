/*
 * Turns real time into logic steps and decides who gets the buttons in each. update() scales the
 * time by the chosen speed and hands it to fixedStep_, while an online launch runs at real speed.
 * tick() is one step: input comes first, then online play or the reset chord, then the screen on
 * top, and the map only when no screen takes the step.
 */
#include <algorithm>

#include "app/gen2/Game2.h"
#include "display/headset/OpenXR.h"
#include "save/gen2/SaveFile.h"
#include "systems/gen2/AutoInput.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

namespace {
constexpr double FASTEST = 200;
constexpr double SPARE_SECONDS = 0.05;  // that may wait beyond one frame's steps
constexpr Button RESET_CHORD[] = {Button::a, Button::b, Button::start, Button::select};
}  // namespace

// The override wins over the option. With neither, or with 1 or less, the factor is 1, so the game
// is never slowed down; 500 becomes 200.
double Game2::speedFactor() const {
  auto chosen = face().get("speedOverride"_n).numeric();
  if (!chosen) chosen = face().table("options"_n).get("speed"_n).numeric();
  return chosen > 1 ? std::min(*chosen, FASTEST) : 1;
}

void Game2::update(double realSeconds) {
  // Mods pass the time on. One that is negative or no number would stay in the clocks and stop them.
  if (!(realSeconds > 0)) realSeconds = 0;
  if (!onlinePlay_.update(realSeconds)) {
    input().step();
    return void(stack().update(realSeconds));  // only what tells of the failure
  }
  advanceRealTime(realSeconds);
  chat().update();
  if (isOnlineLaunch()) {
    fixedStep_.allow(FixedStep::MAX_ACCUM);
    return fixedStep_.update(realSeconds);  // whatever speed the options want: the server's time is real
  }
  if (!inPhase(BOOT) && !standingWorld()) return;
  const double factor = speedFactor();
  // A fast game needs more time waiting than the usual limit may hold. At factor 4 there is room
  // for four steps and 0.05 seconds, unless MAX_ACCUM is larger already.
  fixedStep_.allow(std::max(FixedStep::MAX_ACCUM, factor * FixedStep::STEP + SPARE_SECONDS));
  fixedStep_.update(realSeconds * factor);
}

void Game2::forgetEnded() {
  dropped_.clear();
}

void Game2::tick(double seconds) {
  stepInputOfMods(seconds);
  context().autoInput().step();
  input().step();
  if (isOnlineLaunch()) return onlinePlay_.step();
  if (std::ranges::all_of(RESET_CHORD, [this](Button button) { return input().isDown(button); })) return softReset();
  World* world = standingWorld();
  const bool plays = world && playing_;
  const Table screen = stack().top();
  // A screen with an update function takes the whole step. One without it lets the map go on
  // underneath.
  if (screen.look("update"_n).kind() == Kind::function) return void(stack().update(seconds));
  if (!plays) return;
  tickPlayTime(context().save());
  if (takeMenuButtons(*world)) return;
  world->pollInput(input());
  if (input().wasPressed(Button::a)) world->interact();
  // The interaction may have replaced or dropped the world, and then the old one must not be
  // stepped.
  if (world == world_.get()) world->step();
}

// A press in the middle of a step counts at its end, when the button is still down.
bool Game2::takeMenuButtons(const World& world) {
  constexpr Name LATCH{"joyLatch"};
  constexpr std::pair<Button, Name> START{Button::start, "start"_n}, SELECT{Button::select, "select"_n};
  const Table latch = face().table(LATCH);
  if (latch.absent() && !input().wasPressed(Button::start) && !input().wasPressed(Button::select)) return false;
  if (!world.acceptsMenuInput()) {
    // Remembers the press until the world accepts menu input again.
    for (const auto& [button, name] : {START, SELECT})
      if (input().wasPressed(button)) face().ensure(LATCH).set(name, true);
    return false;
  }
  // Cleared before the buttons are looked at, so a latched press gets a single chance: if the
  // button has been released by now, the press is lost. The local `latch` still holds what was
  // pressed. START goes before SELECT when both are asked for.
  face().set(LATCH, {});
  const auto asked = [&](const std::pair<Button, Name>& key) {
    return input().wasPressed(key.first) || (latch.get(key.second).truthy() && input().isDown(key.first));
  };
  if (asked(START)) return openStartMenu(), true;
  if (asked(SELECT)) return useSelectItem(), true;
  return false;
}

bool Game2::isWorldFree() const {
  const World* world = standingWorld();
  return playing_ && world && world->acceptsMenuInput();
}

bool Game2::isFree() const {
  return stack().count() == 0 && isWorldFree();
}

// Stricter than isFree: the chat must not have the keyboard, no battle may run, and an online game
// must have nothing over its map.
bool Game2::cameraInputAllowed() const {
  if (chat().isFocused()) return false;
  const World* world = standingWorld();
  return inPhase(PLAY) && world && !world->battleActive() && stack().count() == 0 && onlinePlay_.isMapInUse();
}

void Game2::draw() {
  frame_.draw();
  // With a headset active, neither the chat nor the touch controls are drawn here.
  if (headset().isActive()) return;
  chat().draw();
  touchControls_.draw();
}

}  // namespace kirvane::gen2
