/*
 * Turns the stored options into a switch and option values for each mod, and writes later changes
 * back. Reading comes first, then the player's switches are put on the roster, and a cart's pins
 * go on last because they overwrite both switches and values. What was read at boot is kept apart
 * from what is stored later: a new switch goes to a fresh copy of the options file and leaves this
 * boot's roster as it is.
 */
#include "mods/loader/ModChoices.h"

#include "base/Logger.h"
#include "base/Merge.h"
#include "base/text/SaveSerializer.h"
#include "hooks/Runtime.h"
#include "host/Environment.h"
#include "mods/manifest/Switches.h"
#include "save/CartInPlay.h"
#include "save/ModSwitches.h"
#include "save/OptionsFile.h"

namespace kirvane {

// The stored overrides are only candidates: one counts if it holds for this version and
// generation.
void ModChoices::read() {
  stored_ = OptionsFile().load();
  Runtime::safeMode = safeMode_ = stored_.isSafeMode();
  for (const auto& [id, entry] : stored_.table("modsGen2"_n).entries())
    if (ModSwitches(stored_).forced(id.text(), target_.version, target_.generation)) forced_.insert(id.text());
  // A deep copy is laid into the existing table, so whoever holds that table sees the values, and
  // changes to them don't reach the stored options.
  Merge::layOver(modOptions_, Merge::deepCopy(stored_.table("modOptions"_n)));
  if (stored_.table("mods"_n).empty()) adoptOldSwitches();
}

// An older manager kept a file of its own, in which true meant off.
void ModChoices::adoptOldSwitches() {
  // A file that is missing or can't be decoded leaves the switches as they are.
  const Result<std::string> text = SaveState::shared().files().read("mod_state.lua");
  const Result<Table> old = text ? SaveSerializer::decode(*text) : text.failure();
  if (!old) return;
  for (const auto& [id, off] : old->entries())
    if (off.isTrue()) ModSwitches(stored_).enable(id.text(), false);
  // Saved only if a switch was taken over. A failed save does no harm to this boot, which already
  // has the switches in memory.
  if (!stored_.table("mods"_n).empty()) static_cast<void>(OptionsFile().save(stored_));
}

void ModChoices::applyTo(Roster& roster) {
  std::vector<ModManifest> installed;
  for (auto& [id, mod] : roster.all()) {
    const ModManifest& manifest = installed.emplace_back(mod.manifest);
    // The environment can turn on a mod that the player has off, but safe mode goes before both.
    const bool insisted = !manifest.forceEnableEnv.empty() && environmentSwitch(manifest.forceEnableEnv.c_str());
    mod.switchTo(!safeMode_ && (insisted || isSwitchedOn(manifest, stored_, target_.version)));
  }
  migrateSwitches(stored_, installed);
}

// A refused cart pins nothing, so its mods are handled like unpinned ones. An enforced cart turns
// the unpinned ones off.
void ModChoices::applyCart(Roster& roster, const CartReport& cart) {
  cartId_ = cart.id;
  for (auto& [id, mod] : roster.all()) {
    const CartPin* pin = cart.refused ? nullptr : cart.pinOf(id);
    if (pin ? !pinTogglable(cart, *pin) : cart.enforced()) decidedByCart_.insert(id);
    if (!pin) {
      if (cart.enforced()) mod.switchTo(false);
      continue;
    }
    const bool playerDecides = pinTogglable(cart, *pin);
    if (playerDecides) cartSwitches_.insert(id);
    // Where the player decides, his stored answer for this cart counts, and without one the pin's:
    // a pin that is on with a stored false gives off.
    mod.switchTo(playerDecides ? cartModEnabled(stored_, cart.id, id).value_or(pin->enabled) : pin->enabled);

    // The copy keeps the cart's own pin unchanged. Under an enforced cart the player's values
    // aren't added, and the set below replaces his table for this mod.
    const Table values = Merge::shallowCopy(pin->options);
    if (!cart.enforced()) Merge::layOver(values, modOptions_.table(id));
    modOptions_.set(id, values);
  }
}

// The file is loaded again so that only this answer is changed in it.
bool ModChoices::storeEnabled(const std::string& mod, bool on, const Table& live) const {
  const Options stored = OptionsFile().load();
  const auto answer = [&](const Options& options) {
    if (cartSwitches_.contains(mod))
      setCartModEnabled(options, cartId_, mod, on);
    else
      ModSwitches(options).enable(mod, on, target_.version);
  };
  answer(stored);
  if (!live.absent()) answer(Options(live));
  return static_cast<bool>(OptionsFile().save(stored));
}

// The forced set changes at once, so isGen2Forced gives the new answer even if storing fails.
bool ModChoices::storeForced(const std::string& mod, bool on, const Table& live) {
  on ? void(forced_.insert(mod)) : void(forced_.erase(mod));
  const Options options = OptionsFile().load();
  if (!live.absent()) ModSwitches(live).force(mod, on, target_.version);
  if (ModSwitches(options).force(mod, on, target_.version) && OptionsFile().save(options)) return true;
  Logger::warn("mod %s: target override kept for this boot only", mod);
  return false;
}

}  // namespace kirvane
