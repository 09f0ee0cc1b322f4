/*
 * Fills the map script registry from scratch by calling one add function after another.
 * registerBaseScripts is the single way in: it clears the registry, then runs the gyms, the
 * regions and the online talks, with one further group for the Corsel edition. The functions are
 * declared here by hand and grouped by folder, each group followed by a static function that calls
 * it.
 */
#include "story/BaseScripts.h"

#include "core/GameVersion.h"
#include "script/MapScripts.h"

namespace kirvane {

// One for each file of this room's folders. No two of them give a map the same talk or hook, so their order is free.

void addGyms();
// A new script file needs both a declaration and a call here. With the call left out everything
// still builds, but its scripts are not registered; with the definition missing, the link fails.
void addOnlineTalks();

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
void addBikeShop();
void addBridgeRoad();
void addCapeLairs();
void addDayCare();
void addDunhavenCity();
void addDunhavenDock();
void addDunhavenHouses();
void addGatehouses();
void addMerrowCity();
void addMerrowHouses();
void addSsCorvelle();
void addTavishsHouse();

static void addCapeRegion() {
  addBikeShop();
  addBridgeRoad();
  addCapeLairs();
  addDayCare();
  addDunhavenCity();
  addDunhavenDock();
  addDunhavenHouses();
  addGatehouses();
  addMerrowCity();
  addMerrowHouses();
  addSsCorvelle();
  addTavishsHouse();
}

// tower/
void addPierRoad();
void addGloamwick();
void addHauntedTower();
void addTessoch();
void addTessochMansion();
void addStore();
void addGameHall();
void addPrizes();
void addHideout();
void addCyclingRoad();

static void addTowerRegion() {
  addPierRoad();
  addGloamwick();
  addHauntedTower();
  addTessoch();
  addTessochMansion();
  addStore();
  addGameHall();
  addPrizes();
  addHideout();
  addCyclingRoad();
}

// isles/
void addFenmark();
void addWildPark();
void addWavrel();
void addEmberholm();
void addMansion();
void addQuizGym();

static void addIslesRegion() {
  addFenmark();
  addWildPark();
  addWavrel();
  addEmberholm();
  addMansion();
  addQuizGym();
}

// league/
void addVictoryRoad();
void addLeagueRooms();
void addChampion();

static void addLeagueRegion() {
  addVictoryRoad();
  addLeagueRooms();
  addChampion();
}

// corsel/
void addBeachHouse();
void addDuo();

// Kept apart from the other regions because these scripts belong to one edition only.
static void addThirdEdition() {
  addBeachHouse();
  addDuo();
}

void registerBaseScripts() {
  // Without this a second call would add to what is there, and scripts of a formerly active
  // edition or of mods would live on.
  MapScripts::clear();
  addGyms();
  addHomeRegion();
  addCompanyRegion();
  // The calls need not follow the order of the declarations above, as long as no two files claim
  // the same talk or hook.
  addTowerRegion();
  addIslesRegion();
  addLeagueRegion();
  addCapeRegion();
  // The edition is read at this moment, so it has to be settled before the call; changing it later
  // takes another call to have effect.
  if (GameVersion::isCorsel()) addThirdEdition();
  addOnlineTalks();
}

}  // namespace kirvane
