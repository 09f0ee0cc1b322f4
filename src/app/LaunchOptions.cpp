/*
 * Turns command line and environment into an edition and a slot, and writes such a command line in
 * turn. Resolving only reads the request; making a slot active is a separate step that needs the
 * edition to be known.
 */
#include "app/LaunchOptions.h"

#include <algorithm>
#include <map>

#include "base/Logger.h"
#include "base/text/Ascii.h"
#include "save/Slots.h"

namespace kirvane {

namespace {

const std::map<std::string, std::string> ALIASES{{"x", "oxa"},  {"t", "tulm"},   {"c", "corsel"},
                                                 {"v", "orvo"}, {"n", "nuvrin"}, {"m", "belmire"}};

const EditionRecord* editionNamed(const std::optional<std::string>& text) {
  if (!text) return nullptr;
  const std::string name = lowerCase(trimmed(*text));
  const auto alias = ALIASES.find(name);
  return GameVersion::info(alias == ALIASES.end() ? name : alias->second);
}

// The first usable occurrence wins. Both "--slot=2" and "--slot 2" give "2"; a bare option at the
// very end has no value and counts as absent.
std::optional<std::string> valueOf(const std::string& option, const Arguments& arguments) {
  for (size_t at = 0; at < arguments.size(); at++) {
    if (arguments[at].starts_with(option + "=")) return arguments[at].substr(option.size() + 1);
    if (arguments[at] == option && at + 1 < arguments.size()) return arguments[at + 1];
  }
  return std::nullopt;
}

const SlotListing* slotNamed(const std::vector<SlotListing>& slots, const std::string& text) {
  // Positions count from 1, so "2" means the second slot. They are tried before ids, so an id that
  // is itself a number within the list's length is read as a position.
  const auto position = Value(text).numeric();
  for (size_t at = 0; at < slots.size(); at++)
    if (position == at + 1.0) return &slots[at];
  const auto found = std::ranges::find(slots, text, &SlotListing::id);
  return found == slots.end() ? nullptr : &*found;
}

}  // namespace

LaunchOptions LaunchOptions::resolve(const Arguments& arguments) {
  LaunchOptions asked;
  // The first text that names a known edition wins, so an unknown name after "--game" still lets
  // the environment decide.
  for (const auto& text : {valueOf("--game", arguments), environment("OSTREVAN_GAME"), environment("OSTREVAN_LAUNCH")})
    if (!asked.edition) asked.edition = editionNamed(text);
  // Unlike the edition, a slot option that is present hides the environment even when its value is
  // blank.
  const std::string slot = valueOf("--slot", arguments).value_or(environment("OSTREVAN_SLOT").value_or(""));
  if (!trimmed(slot).empty()) asked.slot = trimmed(slot);
  return asked;
}

bool LaunchOptions::forceLauncher(const Arguments& arguments) {
  return std::ranges::count(arguments, "--launcher") > 0 || environmentSwitch("OSTREVAN_FORCE_LAUNCHER");
}

std::optional<std::string> LaunchOptions::selectSlot(const EditionRecord& edition, const std::string& slot) {
  Slots slots(SaveScope::edition(edition.id));
  const auto listed = slots.list();
  const SlotListing* chosen = slotNamed(listed, slot);
  if (!chosen) return std::nullopt;
  // A failed selection is only logged, and the caller still gets the id.
  if (auto selected = slots.select(chosen->id); !selected)
    Logger::warn("could not select %s: %s", chosen->id, selected.message());
  return chosen->id;
}

std::string LaunchOptions::commandFor(const std::string& edition, const std::optional<std::string>& slot) {
  return "--game=" + edition + (slot ? " --slot=" + *slot : "");
}

}  // namespace kirvane
