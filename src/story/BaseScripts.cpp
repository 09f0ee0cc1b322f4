#include "story/BaseScripts.h"

#include "script/MapScripts.h"

namespace kirvane {

// One for each file of this room's folders. No two of them give a map the same talk or hook, so their order is free.

void addGyms();

// home/
void addBrackwell();
void addCorrieDeeps();
void addHome();
void addHomeRoads();
void addHomeTown();
void addLab();
void addMuseum();
void addOpening();
void addSchool();
void addSorvale();
void addSorvaleHouses();
void addTulmsHouse();
void addWestRoad();

static void addHomeRegion() {
  addBrackwell();
  addCorrieDeeps();
  addHome();
  addHomeRoads();
  addHomeTown();
  addLab();
  addMuseum();
  addOpening();
  addSchool();
  addSorvale();
  addSorvaleHouses();
  addTulmsHouse();
  addWestRoad();
}

// company/
void addDojo();
void addOstmere();
void addStellico();

static void addCompanyRegion() {
  addDojo();
  addOstmere();
  addStellico();
}

// cape/

// tower/

// isles/

void registerBaseScripts() {
  MapScripts::clear();
  addGyms();
  addHomeRegion();
  addCompanyRegion();
}

}  // namespace kirvane
