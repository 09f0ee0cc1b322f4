#pragma once
#include "mods/loader/CartPlan.h"
#include "mods/loader/Roster.h"
#include "save/Options.h"

namespace kirvane {

// What the player has decided about mods, as one boot reads it from the options and as the manager changes it.
class ModChoices {
 public:
  explicit ModChoices(ModTarget target) : target_(std::move(target)) {}

  void read();
  // Switches each mod as the player, its own manifest and safe mode have it.
  void applyTo(Roster& roster);
  // A cart's pins then go before all of that, and its option values before the player's.
  void applyCart(Roster& roster, const CartReport& cart);

  bool safeMode() const { return safeMode_; }
  const std::set<std::string>& forced() const { return forced_; }
  const Table& modOptions() const { return modOptions_; }  // by mod, then by key; always the same table

  bool mayBeSwitched(const std::string& mod) const { return !decidedByCart_.contains(mod); }

  // Each stores this one answer, for the next boot, and tells whether it is on the disk. `live` are the options of the
  // running game, which tell of it too.
  bool storeEnabled(const std::string& mod, bool on, const Table& live) const;
  bool storeForced(const std::string& mod, bool on, const Table& live);

 private:
  void adoptOldSwitches();

  ModTarget target_;
  Options stored_;
  bool safeMode_ = false;
  std::set<std::string> forced_;
  Table modOptions_ = Table::make();
  std::string cartId_;
  std::set<std::string> cartSwitches_;   // the pins whose switch the cart leaves to the player
  std::set<std::string> decidedByCart_;  // and those, pinned or not, where he has no say while it is played
};

}  // namespace kirvane
