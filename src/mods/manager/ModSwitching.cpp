/*
 * Works out what switching a mod or a whole profile brings with it, asks or tells the player, and
 * then commits the flips. A single switch runs from toggle() through proceed(), which stops if
 * blocked() has reasons against it and asks when other mods are drawn in, to commit(). apply()
 * instead gathers the flips of all mods through flipsFor() before it writes anything, and then
 * restores option values and slots. The questions take callbacks, so the work after them is done
 * from copies.
 */
#include "mods/manager/ModSwitching.h"

#include "base/text/Join.h"
#include "core/Strings.h"
#include "mods/manifest/Switches.h"
#include "save/Slots.h"

namespace kirvane {

namespace {

constexpr const char* NOT_SAVED_NOTICE = "COULD NOT SAVE";

}  // namespace

void ModSwitching::toggle(const std::string& id) {
  const ListedMod* mod = mods_.find(id);
  if (prompts_.refusedInSafeMode() || !mod) return;
  // Worked out before the question is put, on the set as it is now. The callback keeps its own
  // copy for the answer.
  const ToggleResolution resolution = mods_.resolve(id, !mod->enabled, mods_.enabledSet());
  if (mod->enabled || !mod->manifest.experimental) return proceed(resolution);
  prompts_.ask({"EXPERIMENTAL MOD", "THIS MOD IS MARKED", "EXPERIMENTAL.", "ENABLE ANYWAY?"},
               [this, resolution] { proceed(resolution); });
}

bool ModSwitching::refusedInCart() {
  if (mods_.inEnforcedCart()) prompts_.notify("NOT IN A CART");
  return mods_.inEnforcedCart();
}

bool ModSwitching::blocked(const ToggleResolution& resolution) {
  // All the reasons are gathered into one message: a missing mod and a conflict together make five
  // lines.
  ManagerPrompts::Lines lines;
  const auto add = [&](std::initializer_list<std::string> more) { lines.insert(lines.end(), more); };
  for (const std::string& id : resolution.missing) add({"NEEDS " + id, "NOT INSTALLED"});
  for (const std::string& id : resolution.conflicts) add({"CONFLICTS WITH", mods_.nameOf(id), "DISABLE IT FIRST"});
  for (const auto& bad : resolution.badVersion)
    bad.engine ? add({"NEEDS ENGINE " + bad.need, "HAVE " + bad.got}) : add({"NEEDS " + bad.id + " " + bad.need});
  // Goes through all the flips and not just the mod that was picked, since a cart may decide about
  // one that is drawn in.
  for (const auto& [id, on] : resolution.apply)
    if (mods_.cartDecidesAbout(id)) add({"THIS CART DECIDES", "ABOUT " + mods_.nameOf(id)});
  if (!lines.empty()) prompts_.tell(lines);
  return !lines.empty();
}

void ModSwitching::proceed(const ToggleResolution& resolution) {
  if (blocked(resolution)) return;
  // Copies the flips, because the resolution belongs to the caller and may be gone when the
  // question is answered.
  const auto carryOut = [this, flips = resolution.apply] { commit(flips); };
  const auto named = [this](const std::string& id) { return mods_.nameOf(id); };
  if (!resolution.alsoEnable.empty())
    prompts_.ask({"ALSO ENABLE", joinedBy(", ", resolution.alsoEnable, named) + "?"}, carryOut);
  else if (const auto& others = resolution.alsoDisable; !others.empty())
    prompts_.ask(
        {named(others[0]) + " NEEDS THIS.", others.size() > 1 ? "DISABLE ALL?" : Strings::get("DISABLE BOTH?")},
        carryOut);
  else
    carryOut();
}

void ModSwitching::commit(const ModProfile::Answers& flips) {
  if (!prompts_.refusedInSafeMode() && !mods_.commit(flips)) prompts_.notify(NOT_SAVED_NOTICE);
}

void ModSwitching::discard() {
  if (prompts_.refusedInSafeMode()) return;
  ModProfile::Answers flips;
  for (const ListedMod* mod : mods_.staged()) flips[mod->id()] = !mod->enabled;
  prompts_.notify(mods_.commit(flips) ? "CHANGES DISCARDED" : NOT_SAVED_NOTICE);
}

void ModSwitching::setOverride(const std::string& id, bool on) {
  if (prompts_.refusedInSafeMode() || refusedInCart()) return;
  const auto carryOut = [this, id, on] {
    prompts_.notify(!mods_.force(id, on) ? NOT_SAVED_NOTICE : on ? "WILL TRY ON RESTART" : "WILL BE SKIPPED");
  };
  on ? prompts_.ask({"NOT MADE FOR", "THIS GAME.", "TRY IT ANYWAY?"}, carryOut) : carryOut();
}

// Those that go off come first, or one of them would stand in the way of the mod that takes its place.
std::optional<ModProfile::Answers> ModSwitching::flipsFor(const ModProfile& profile) {
  // A working copy that takes in each resolution, so the next mod is resolved as if the earlier
  // flips were done. Nothing is stored yet, so stopping halfway leaves the setup as it was.
  std::set<std::string> enabled = mods_.enabledSet();
  ModProfile::Answers flips;
  for (const bool want : {false, true})
    for (const ListedMod& mod : mods_.all()) {
      if (want != profile.wants(mod.id(), mods_.target().version) || want == enabled.contains(mod.id())) continue;
      const ToggleResolution resolution = mods_.resolve(mod.id(), want, enabled);
      if (blocked(resolution)) return std::nullopt;
      for (const auto& [id, on] : resolution.apply) {
        flips[id] = on;
        // insert() and erase() return different types, and the casts to void let both stand in one
        // conditional expression.
        on ? void(enabled.insert(id)) : void(enabled.erase(id));
      }
    }
  return flips;
}

void ModSwitching::apply(const ModProfile& profile) {
  if (prompts_.refusedInSafeMode() || refusedInCart()) return;
  // Has to come before the first write, so that a blocked profile changes nothing.
  auto flips = flipsFor(profile);
  if (!flips) return;
  profile.restoreVersions(mods_.options());
  mods_.writeOptions();
  // A mod that the profile leaves out has lost its answer by that, and may need one to stay as it is.
  for (const ListedMod& mod : mods_.all())
    if (isSwitchedOn(mod.manifest, mods_.options(), mods_.target().version) != mod.enabled &&
        !mods_.cartDecidesAbout(mod.id()))
      flips->emplace(mod.id(), mod.enabled);
  // The flips from flipsFor() are still as they were, since emplace() adds only ids that aren't in
  // the map yet.
  const bool stored = mods_.commit(*flips);

  std::set<std::string> installed;
  for (const ListedMod& mod : mods_.all()) installed.insert(mod.id());
  // Values are set one by one, so an option that the profile doesn't mention keeps its present
  // value. Those of mods that aren't installed are passed over.
  for (const std::string& id : installed)
    for (const auto& [key, value] : plainOptionValues(profile.options().table(id)).entries())
      mods_.setOption(id, key.text(), value);
  for (const auto& move : profile.slotMoves()) Slots(SaveScope::edition(move.edition)).selectForNextBoot(move.slot);
  ModProfiles(mods_.options()).activate(profile.name());
  mods_.writeOptions();

  const size_t missing = profile.missingIds(installed, mods_.target().version).size();
  // A failed commit is told before missing mods, as there is room for one notice. With two missing
  // and the commit stored, it reads "2 MODS MISSING".
  prompts_.notify(!stored ? NOT_SAVED_NOTICE : missing ? std::to_string(missing) + " MODS MISSING" : "PROFILE STAGED");
}

}  // namespace kirvane
