#include "story/BaseScripts.h"

#include "script/MapScripts.h"

namespace kirvane {

// One for each file of this room's folders. No two of them give a map the same talk or hook, so their order is free.

// home/
void addHome();
void addHomeTown();
void addSorvaleHouses();

static void addHomeRegion() {
  addHome();
  addHomeTown();
  addSorvaleHouses();
}

// cape/

// tower/

// isles/

void registerBaseScripts() {
  MapScripts::clear();
  addHomeRegion();
}

}  // namespace kirvane
