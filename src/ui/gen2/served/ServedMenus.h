#pragma once
#include "ui/gen2/pack/PackMenu.h"
#include "ui/gen2/party/HeldItemMenu.h"
#include "ui/gen2/party/PartyMenu.h"
#include "ui/gen2/served/Authority.h"

// The START menu's screens where a game server keeps what they show, which is their option `readOnly`. Nothing changes
// here: what the player wants is asked of whoever has opened the screen, who also tells what comes of it.
namespace kirvane::gen2 {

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
  authority::Intents intentsFor(std::string_view move = "") const;
};

class ServedPackMenu : public PackMenu {
 public:
  using PackMenu::PackMenu;

 private:
  bool mayArrange() const override { return false; }
  std::vector<Action> actionsFor(const std::string& item) const override;
  void use(Dialogue& then, const std::string& item) override;
  void discard(Dialogue& then, const std::string& item, int count) override;
};

class ServedHeldItemMenu : public HeldItemMenu {
 public:
  using HeldItemMenu::HeldItemMenu;

 private:
  void offerItems(Dialogue& then, const Monster& member) override;
  void take(Dialogue& then, const Monster& member) override;
};

}  // namespace kirvane::gen2
