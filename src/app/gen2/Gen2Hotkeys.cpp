#include "app/gen2/Gen2Hotkeys.h"

#include "app/gen2/Game2.h"
#include "core/Strings.h"
#include "display/Tilt.h"
#include "render/color/GbcPalette.h"
#include "save/gen2/SaveFile.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

Gen2Hotkeys::Gen2Hotkeys(Game2& game) : Hotkeys(game), game_(game) {}

bool Gen2Hotkeys::takeOwn(const std::string& key) {
  // Online the server keeps the game, and no save may be put in its place.
  if ((key == "f1" || key == "f2") && game_.onlinePlay().isRequested()) return true;
  World* world = game_.standingWorld();
  if (!world) return false;
  if (key == "-" || key == "kp-")
    world->zoomStep(-1);
  else if (key == "=" || key == "kp+")
    world->zoomStep(1);
  else if (key == "4")
    world->zoomCycle();
  else
    return false;
  keep("zoom", Zoom::offset);
  return true;
}

void Gen2Hotkeys::turnWheel(int delta) {
  if (World* world = game_.standingWorld(); world && game_.stack().count() == 0) world->zoomStep(delta);
}

void Gen2Hotkeys::cycleSpeed(int direction) {
  if (game_.byMod("_cycleSpeed"_n, direction)) return;
  stepSpeed("speed", direction);
}

bool Gen2Hotkeys::maySaveNow() const {
  return game_.isFree();
}

bool Gen2Hotkeys::anotherGameIsSaved() const {
  return SaveFile().holdsAnotherGame(Save(game_.save()));
}

void Gen2Hotkeys::tellSaved() {
  game_.notice().show(Strings::get("Game saved."));
}

void Gen2Hotkeys::quickLoad() {
  if (const auto loaded = SaveFile().load()) game_.continueGame(loaded->save);
}

void Gen2Hotkeys::cycleColors() {
  GbcPalette::setMode(game_.options().get("color"_n).text());
  game_.options().set("palette"_n, "");
  keep("color", GbcPalette::cycle());
}

void Gen2Hotkeys::cycleTilt() {
  keep("tilt", Tilt::cycle());
}

Table Gen2Hotkeys::buildOptionsMenu() {
  if (game_.inPhase(Game2::FAILED)) return {};  // no step is run, so nobody could leave it
  return game_.buildOptions(game_.popping(1));
}

// The world is no screen, so it stands for the top one while the player walks.
Hotkeys::Gate Gen2Hotkeys::pipelineGate() const {
  const World* world = game_.standingWorld();
  if (!world) return {};
  return {game_.isFree() ? world->face() : game_.stack().top(), world->face()};
}

}  // namespace kirvane::gen2
