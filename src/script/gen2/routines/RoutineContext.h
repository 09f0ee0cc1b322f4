#pragma once
#include "core/Direction.h"
#include "kirvane/gen2/Save.h"
#include "systems/gen2/phone/PhoneContacts.h"

namespace kirvane {
class StateStack;
}

namespace kirvane::gen2 {

// The world, as the cartridge's routines know it. What a world leaves as it is here does nothing and finds nothing.
class RoutineContext {
 public:
  struct Spot {
    int x = 0, y = 0;
  };
  virtual ~RoutineContext() = default;

  // What the world leaves for a routine, and a routine for the world.
  int curFruitTree = 0, curFruit = 0;
  Monster curPartyMon;  // whom the last check for a field move has found
  std::optional<int> cutWhirlpoolBlockIndex, cutWhirlpoolReplacement;
  std::optional<Spot> curHeadbuttCell;
  std::optional<int> hiddenItemEvent;
  bool flashUsed = false, strengthActive = false, fishing = false;
  std::string strengthSpecies, defaultSpawnpoint;

  // The game.
  virtual Save save() const { return {}; }
  virtual Table landmarks() const { return {}; }
  virtual StateStack* stack() const { return nullptr; }
  virtual void playSfxNamed(const char* /*label*/, int /*otherwise*/) {}
  virtual void useSelectItem() {}
  virtual void hatchEggs() {}
  virtual void poisonBGFlash() {}

  // The phone.
  virtual int curPhoneCaller() const { return 0; }
  virtual const PhoneContacts* contacts() const { return nullptr; }
  virtual Table callerBox(const PhoneContacts::CallerName&) { return {}; }  // a screen, not yet pushed

  // Fruit trees, counted from 1.
  virtual int fruitTreeItem(int /*tree*/) { return 0; }
  virtual void fruitTreeReset() {}
  virtual bool fruitTreePicked(int /*tree*/) { return false; }
  virtual void fruitTreePick(int /*tree*/) {}

  // The player, and what is before them.
  virtual std::string mapId() const { return ""; }
  virtual std::optional<Direction> facing() const { return {}; }
  virtual std::optional<int> facedMovementType() const { return {}; }  // of the object in the next cell

  // Field moves.
  virtual Monster partyMoveUser(const char* /*move*/) { return {}; }
  virtual void setNickname(const Monster&) {}  // into the string buffer
  virtual bool somethingToCut() { return false; }
  virtual bool tryStrengthOW() { return false; }  // it may be switched on now
  virtual bool waterfallContinues() { return false; }
  virtual void replaceBlock(int /*index*/, int /*block*/) {}
  virtual void playWhirlpoolSound() {}
  virtual bool applyPalettes() { return false; }
  virtual void refreshMapImages() {}

  // Encounters. Those that answer tell whether a battle begins.
  virtual bool tryHeadbutt(Spot) { return false; }
  virtual bool sweetScentEncounter() { return false; }
  virtual void rockMonEncounter() {}
  virtual void trainerApproach() {}
};

}  // namespace kirvane::gen2
