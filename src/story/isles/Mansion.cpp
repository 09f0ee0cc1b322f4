// The burned mansion. All its statues hide the same switch, which turns every shutter of the house over.
#include <algorithm>

#include "story/PlaceScripts.h"
#include "story/isles/Falls.h"

namespace kirvane {

namespace {

// One flag serves all four floors, so a press on one floor also decides how the others look when
// they are next entered.
constexpr auto MANSION_SWITCH_ON = "EVENT_MANSION_SWITCH_ON";
// Block numbers for replaceBlock: the first is the open passage, the others are closed shutters.
constexpr int NO_SHUTTER = 0x0e, UPPER_SHUTTER = 0x2d, LOWER_SHUTTER = 0x54, SIDE_SHUTTER = 0x5f;

// The position counts map blocks, not the cells used for switches and falls.
struct Shutter {
  int bx, by, whenOff, whenOn;
};

// The texts stand last so that a floor can leave them out; the first floor alone brings its own.
struct MansionFloor {
  std::string map;
  std::vector<Shutter> shutters;
  std::vector<Cell> switches;
  std::string question = "_MansionSwitchText", left = "_MansionSwitchLeftText", pressed = "_MansionSwitchPressedText";
};

// Each floor mixes both kinds, so a press opens some ways and shuts others. On 1F, switch off
// leaves (12, 6) open and the other three shut; switch on is the reverse. The hooks keep
// references to these entries, so the array must outlive them.
const MansionFloor MANSION_FLOORS[] = {
    {"EMBERHOLM_MANSION_1F",
     {{12, 6, NO_SHUTTER, UPPER_SHUTTER},
      {8, 3, UPPER_SHUTTER, NO_SHUTTER},
      {10, 8, UPPER_SHUTTER, NO_SHUTTER},
      {13, 13, UPPER_SHUTTER, NO_SHUTTER}},
     {{2, 5}},
     "_MansionFirstSwitchText",
     "_MansionFirstSwitchLeftText",
     "_MansionFirstSwitchPressedText"},
    {"EMBERHOLM_MANSION_2F",
     {{4, 2, NO_SHUTTER, SIDE_SHUTTER}, {9, 4, LOWER_SHUTTER, NO_SHUTTER}, {3, 11, SIDE_SHUTTER, NO_SHUTTER}},
     {{2, 11}}},
    {"EMBERHOLM_MANSION_3F", {{7, 2, NO_SHUTTER, SIDE_SHUTTER}, {7, 5, SIDE_SHUTTER, NO_SHUTTER}}, {{10, 5}}},
    {"EMBERHOLM_MANSION_B1F",
     {{13, 8, NO_SHUTTER, UPPER_SHUTTER},
      {6, 11, NO_SHUTTER, SIDE_SHUTTER},
      {4, 3, SIDE_SHUTTER, NO_SHUTTER},
      {8, 8, LOWER_SHUTTER, NO_SHUTTER}},
     {{20, 3}, {18, 25}}},
};

// Writes each block from the flag instead of turning it over, so it can run again on entry or at a
// checkpoint without harm.
void setShutters(Scene& scene, const MansionFloor& floor) {
  const bool on = scene.flag(MANSION_SWITCH_ON);
  for (const Shutter& shutter : floor.shutters)
    scene.world().replaceBlock(shutter.bx, shutter.by, on ? shutter.whenOn : shutter.whenOff);
}

// A statue answers only from below, with the player looking up. The local press and the online
// hook share this test.
bool facesSwitch(const Scene& scene, const MansionFloor& floor, Cell faced) {
  return scene.player().facing() == Direction::up && std::ranges::count(floor.switches, faced) > 0;
}

// Returns true even when the player leaves the switch alone, since the statue has answered.
bool pressSwitch(Scene& scene, const MansionFloor& floor, Cell faced) {
  if (!facesSwitch(scene, floor, faced)) return false;
  if (!scene.ask(floor.question)) {
    scene.say(floor.left);
    return true;
  }
  // The flag must change before setShutters, which reads it.
  scene.flag(MANSION_SWITCH_ON) ? scene.clearFlag(MANSION_SWITCH_ON) : scene.setFlag(MANSION_SWITCH_ON);
  scene.sound("Door_In");
  setShutters(scene, floor);
  scene.say(floor.pressed);
  return true;
}

}  // namespace

void addMansion() {
  for (const MansionFloor& floor : MANSION_FLOORS) {
    const Scene::Body shutters = [&floor](Scene& scene) { setShutters(scene, floor); };
    PlaceScripts(floor.map)
        .onEnter(shutters)
        .onCheckpoint(shutters)
        .onInteract([&floor](Scene& scene, Cell faced) { return pressSwitch(scene, floor, faced); })
        .set("onlineInteract"_n, Scene::cellHook([&floor](Scene& scene, Cell faced) {
               return facesSwitch(scene, floor, faced);  // the server presses it
             }));
  }
  // Adds a step hook to a floor that the loop has already given its others. The holes at x = 16
  // and 17 share one landing, (16, 14).
  PlaceScripts("EMBERHOLM_MANSION_3F")
      .onStep(fallsThrough({{{16, 14}, "EMBERHOLM_MANSION_1F", {16, 14}},
                            {{17, 14}, "EMBERHOLM_MANSION_1F", {16, 14}},
                            {{19, 14}, "EMBERHOLM_MANSION_2F", {18, 14}}}));
}

}  // namespace kirvane
