#include "app/gen2/Gen2Hotkeys.h"

#include "app/gen2/Game2.h"
#include "core/GameSpeed.h"
#include "core/ModScreen.h"
#include "core/StateStack.h"
#include "display/Tilt.h"
#include "render/color/GbcPalette.h"
#include "save/gen2/SaveFile.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// Where no map is, these are free for others.
static const std::map<std::string, void (*)(World&)> KEYS_OF_THE_MAP{{"-", [](World& world) { world.zoomStep(-1); }},
                                                                     {"kp-", [](World& world) { world.zoomStep(-1); }},
                                                                     {"=", [](World& world) { world.zoomStep(1); }},
                                                                     {"kp+", [](World& world) { world.zoomStep(1); }},
                                                                     {"4", [](World& world) { world.zoomCycle(); }}};

Gen2Hotkeys::Gen2Hotkeys(Game2& game) : Hotkeys(game), game_(game) {
  for (const auto& [key, change] : KEYS_OF_THE_MAP)
    keys_[key] = [this, change = change] {
      change(*game_.standingWorld());
      keep("zoom", Zoom::offset);
    };
  // Online the server keeps the game, and no save may be put in its place.
  for (const char* key : {"f1", "f2"})
    keys_[key] = [this, alone = keys_[key]] {
      if (!game_.onlinePlay().isRequested()) alone();
    };
}

void Gen2Hotkeys::turnWheel(int delta) {
  if (World* world = game_.standingWorld(); world && game_.stack().count() == 0) world->zoomStep(delta);
}

void Gen2Hotkeys::cycleSpeed(int direction) {
  if (game_.byMod("_cycleSpeed"_n, direction)) return;
  keep("speed", GameSpeed::cycle(game_.options().get("speed"_n), direction));
}

bool Gen2Hotkeys::counts(const std::string& key) const {
  return Hotkeys::counts(key) && (game_.standingWorld() || !KEYS_OF_THE_MAP.contains(key));
}

// START and its pages may be open, but nothing that is read or that an item's use waits for.
bool Gen2Hotkeys::maySaveNow() const {
  if (!game_.isWorldFree()) return false;
  for (int at = 1; at <= game_.stack().count(); at++) {
    const Table screen = game_.stack().at(at);
    const bool isVisited = !screen.get(ModScreen::OPENED_BY).absent();
    if (flag(screen, "isTextBox"_n) || (flag(screen, "isUnfinished"_n) && !isVisited)) return false;
  }
  return true;
}

void Gen2Hotkeys::quickLoad() {
  if (const auto loaded = SaveFile().load()) game_.continueStored(loaded->save, loaded->forPlayer());
}

void Gen2Hotkeys::cycleColors() {
  if (game_.options().absent()) return;
  GbcPalette::setMode(game_.options().get("color"_n).text());
  game_.options().set("palette"_n, "");
  keep("color", GbcPalette::cycle());
}

void Gen2Hotkeys::cycleTilt() {
  keep("tilt", Tilt::cycle());
}

// The world is no screen, so it stands for the top one while the player walks.
Hotkeys::Gate Gen2Hotkeys::pipelineGate() const {
  const World* world = game_.standingWorld();
  if (!world) return {};
  return {game_.isFree() ? world->face() : game_.stack().top(), world->face()};
}

}  // namespace kirvane::gen2
