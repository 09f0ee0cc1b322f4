#pragma once
#include "ui/gen2/pack/PackMenu.h"
#include "ui/gen2/party/HeldItemMenu.h"
#include "ui/gen2/party/PartyMenu.h"

// The START menu's screens where a game server keeps what they show, which is their option `readOnly`. Nothing changes
// here: what the player wants goes to callbacks among the options, and whoever has given those tells what comes of it.
// Screens that mods put in the place of ours get the same options.
namespace kirvane::gen2 {

//   authorityChoose(slot, mon)                  of whoever is picked, in place of onChoose
//   authorityReorder(slot, slot)
//   authorityHeldItems(slot, mon)
//   authorityKirvaneIds                         the server's ids, by slot
//   authorityFieldIntents                       what the map allows now, each {intent_id, action, kirvane_id,
//                                               target_ref, enabled, refusal}
//   authorityFieldAction(intentId, kirvaneId)
//   authorityFieldFly(intents, kirvaneId, mon)
//   authorityFieldHeal(intents, kirvaneId)
class ServedPartyMenu : public PartyMenu {
 public:
  using PartyMenu::PartyMenu;

 private:
  void choose(const Monster& member) override;
  Table rowsFor(const Monster& member) const override;
  void reorder(int slot, int other) override;
  void useFieldMove(const std::string& move) override;
  void changeHeldItem(const Monster& member) override;
  Value kirvaneId() const;  // of the member under the cursor
  ListOf<Table> intentsFor(std::string_view move = "") const;
};

//   authorityCanUse(item), authorityUse(item), authorityCanToss(item), authorityToss(item, count)
class ServedPackMenu : public PackMenu {
 public:
  using PackMenu::PackMenu;

 private:
  bool mayArrange() const override { return false; }
  std::vector<Action> actionsFor(const std::string& item) const override;
  void use(Dialogue& then, const std::string& item) override;
  void discard(Dialogue& then, const std::string& item, int count) override;
};

//   authorityCanGive(item), and authorityChange(action, item) for "give", "take" and "swap"
class ServedHeldItemMenu : public HeldItemMenu {
 public:
  using HeldItemMenu::HeldItemMenu;

 private:
  void offerItems(Dialogue& then, const Monster& member) override;
  void take(Dialogue& then, const Monster& member) override;
};

}  // namespace kirvane::gen2
