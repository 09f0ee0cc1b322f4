/*
 * Hands a routine's label, bank and address to the dispatcher with this object as its context. The
 * routine then calls back through the overrides to read or change the save, the map, the player
 * and the party. The short overrides ask the world anew at every call, so a routine sees what is
 * true at that moment and nothing here can go stale.
 */
#pragma once
#include "script/gen2/routines/CallAsm.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// The world as the cartridge's routines know it. Whether flash and strength are on is kept here, where they write it.
class Routines final : public RoutineContext {
 public:
  explicit Routines(World& world) : world_(world) {}
  // Steps passes a label alone, as in run("PlayPoisonSFX"), and bank and address then stay 0. As
  // `*this` goes along, an override may be called before this returns.
  CallAsm::Answer run(const std::string& label, int bank = 0, int address = 0) {
    return callAsm_.dispatch(*this, label, bank, address);
  }

  Save save() const override { return world_.save(); }
  Table landmarks() const override { return world_.data().landmarks(); }
  StateStack* stack() const override;
  void playSfxNamed(const char* label, int otherwise) override;
  void useSelectItem() override;
  void hatchEggs() override;
  void poisonBGFlash() override;

  int curPhoneCaller() const override;
  const PhoneContacts* contacts() const override;
  Table callerBox(const PhoneContacts::CallerName& caller) override;

  int fruitTreeItem(int tree) override;
  void fruitTreeReset() override;
  bool fruitTreePicked(int tree) override;
  void fruitTreePick(int tree) override;

  std::string mapId() const override { return world_.map().id(); }
  std::optional<Direction> facing() const override { return world_.player().facing(); }
  std::optional<int> facedMovementType() const override;

  Monster partyMoveUser(const char* move) override;
  bool somethingToCut() override;
  bool tryStrengthOW() override;
  void setNickname(const Monster& monster) override;
  bool waterfallContinues() override;
  // The index counts on the map the player is on now; one worked out for another map would change
  // the wrong block.
  void replaceBlock(int index, int block) override { world_.map().setBlock(index, block); }
  void playWhirlpoolSound() override;
  bool applyPalettes() override;

  bool tryHeadbutt(Spot tree) override;
  bool sweetScentEncounter() override;
  void rockMonEncounter() override;
  void trainerApproach() override;

 private:
  World& world_;
  CallAsm callAsm_;
};

}  // namespace kirvane::gen2
