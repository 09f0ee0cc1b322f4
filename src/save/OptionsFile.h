#pragma once
#include <functional>

#include "save/GuardedFile.h"
#include "save/Options.h"
#include "save/SaveState.h"

namespace kirvane {

// "options.lua", which all editions share. While a cart is played, its own values of CART_KEYS lie over the player's in
// all that is read here, and go back to the cart in all that is written.
class OptionsFile {
 public:
  static constexpr Name CART_KEYS[] = {"animations"_n, "battleStyle"_n,    "ruleset"_n,  "speedBattle"_n,
                                       "speedMenu"_n,  "speedOverworld"_n, "textSpeed"_n};
  explicit OptionsFile(SaveState& state = SaveState::shared()) : state_(state) {}

  Options load() const;  // a new table with every default key, whatever the disk holds
  // Only what was changed in them since `load` or the last `save`: another window may have written the file meanwhile.
  // A table that was never loaded adds what it holds. A failure is in the log as well.
  Result<void> save(const Table& options) const;
  // Of what is stored by now, while every other window waits: for what must not be chosen twice.
  Result<void> change(const std::function<void(const Options&)>& how) const;
  // Takes over the options that a very old progress save holds, unless there is an options file.
  void inherit(const Table& save) const;
  GuardedFile file() const { return {state_.files(), "options.lua"}; }

 private:
  Options withCart(Options options) const;
  void splitOffCart(Options options, const Options& stored) const;
  SaveState& state_;
};

}  // namespace kirvane
