#pragma once
#include "save/SaveState.h"

namespace kirvane {

// The cart that is being played, a package that pins a set of mods to an edition, as the saves see it: it has slots,
// settings and mod switches of its own. A sealed cart enforces its mods until the player breaks the seal for a slot.
class CartInPlay {
 public:
  explicit CartInPlay(SaveState& state = SaveState::shared()) : state_(state) {}

  bool begin(const std::string& id, const std::string& hash = "");  // what is no cart id ends the cart instead
  void end();
  const std::string& id() const { return state_.cart; }  // both empty without one
  const std::string& hash() const { return state_.cartHash; }
  void hash(const std::string& hash) { state_.cartHash = hash; }

  // Gives the cart the settings that it ships with, once ever; true when that was done now.
  bool seedOptions(const Table& shipped);

  bool sealBroken() const { return state_.sealBroken; }
  void breakSeal(Table save = {});  // for this run, and in this save for good
  bool adoptSeal();                 // at boot: breaks it when the slot in use is marked so

 private:
  SaveState& state_;
};

// The player's answer for a mod whose switch a cart hands over; nothing while the cart's own stands.
std::optional<bool> cartModEnabled(const Table& options, const std::string& cart, const std::string& mod);
// Whoever changes one writes the options. False for what is no cart or no mod.
bool setCartModEnabled(Table options, const std::string& cart, const std::string& mod, bool enabled);

}  // namespace kirvane
