#pragma once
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
  // A table with every default key is the whole truth: keys that it lacks leave the file. Any other changes only its
  // own. Mods' options are always folded key by key. Gives what was written; a failure is in the log as well.
  Result<Options> save(const Table& options) const;
  // For the options that a running game holds: slots and the state of sync may have changed in the
  // file since they were read, and are taken from there first.
  Result<Options> saveLive(const Options& options) const;
  void forgetModOption(const std::string& mod, const std::string& key) const;  // which no `save` can
  void refreshSlots(Options options) const;
  // Takes over the options that a very old progress save holds, unless there is an options file.
  void inherit(const Table& save) const;
  GuardedFile file() const { return {state_.files(), "options.lua"}; }

 private:
  Result<void> write(const Table& options) const;
  Options withCart(Options options) const;
  void splitOffCart(Options options, const Options& stored) const;
  SaveState& state_;
};

}  // namespace kirvane
