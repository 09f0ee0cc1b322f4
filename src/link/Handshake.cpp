/*
 * Builds the hello a game sends its peer and weighs two of them into a verdict on how far the link
 * may go. The list from mods() feeds the rest: linkModified() and onlineBlockers() ask the loader
 * what the listed mods have written or hooked, and hello() packs the list beside the fingerprint
 * computed from it. checkCompat() needs no game, only the two hellos.
 */
#include "link/Handshake.h"

#include <algorithm>

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "core/Game.h"
#include "core/Version.h"
#include "hooks/EventBus.h"
#include "hooks/HookBus.h"
#include "hooks/Runtime.h"
#include "kirvane/Save.h"
#include "link/Fingerprint.h"
#include "mods/content/Registries.h"
#include "mods/loader/Loader.h"

namespace kirvane {

namespace {

// Growth curves are functions, which the fingerprint cannot read; but they turn a monster's experience into its level.
constexpr std::string_view LINK_SURFACE[] = {"kirvane",      "moves",      "type_chart",  "statuses",
                                             "move_effects", "balls",      "rulesets",    "constants",
                                             "link_fields",  "held_items", "growth_rates"};
constexpr std::string_view LANGUAGE_REGISTRIES[] = {"text", "strings", "font"};

// Goes by the owner noted on each link, so a single hook or listener is enough.
bool ownsAnyOf(const Links& links, const std::string& id) {
  for (const auto& [name, chain] : links.all())
    for (const auto& link : *chain)
      if (link->owner == id) return true;
  return false;
}

// By what it has done, whatever its manifest says.
bool translationOnly(Loader& loader, const std::string& id) {
  // One declared permission rules a mod out, before its writes are looked at.
  for (const ModRecord* mod : loader.loaded())
    if (mod->id() == id && !mod->manifest.permissions.empty()) return false;
  // A write to a registry outside LANGUAGE_REGISTRIES is more than translating.
  for (const auto& [name, registry] : loader.content().byName())
    if (!std::ranges::count(LANGUAGE_REGISTRIES, name) && registry.hasWritesOf(id)) return false;
  // There may be no hook runtime; then the event listeners alone decide.
  const auto hooks = Runtime::hooks();
  return !(hooks && ownsAnyOf(hooks->chains(), id)) && !ownsAnyOf(loader.events().listeners(), id);
}

// Without its leading zeros: a peer's may have more digits than a number holds.
std::string majorOfRelease(const std::optional<std::string>& version) {
  // "01.4.2" gives "01" and then "1". "0.9" gives an empty text, as does a version that is not
  // stated. The result stays text, so its length cannot overflow anything.
  std::string digits = version.value_or("");
  digits.erase(std::ranges::find_if_not(digits, isDigit), digits.end());
  return digits.erase(0, digits.find_first_not_of('0'));
}

}  // namespace

ModEntries Handshake::mods(const Game& game) {
  ModEntries entries;
  if (const Loader* loader = Loader::of(game))
    for (const ModRecord* mod : loader->loaded())
      entries.push_back({mod->id(), mod->manifest.version, mod->manifest.affectsLink, mod->manifest.language});
  // Sorted, so that the list does not depend on the order in which the mods were loaded.
  std::ranges::sort(entries, {}, &ModEntry::id);
  return entries;
}

bool Handshake::linkModified(const Game& game) {
  for (const ModEntry& mod : mods(game)) {
    if (mod.affectsLink) return true;
    // The loader cannot be null here: without one, mods() is empty and the loop never runs.
    for (const auto& [name, registry] : Loader::of(game)->content().byName())
      if (std::ranges::count(LINK_SURFACE, name) && registry.hasWritesOf(mod.id)) return true;
  }
  return false;
}

ModEntries Handshake::onlineBlockers(const Game& game) {
  ModEntries blockers = mods(game);
  // The manifest's claims are tested first, then what the mod has done. A mod that calls itself a
  // translation but has hooked an event stays a blocker.
  std::erase_if(blockers, [&](const ModEntry& mod) {
    return mod.language && !mod.affectsLink && translationOnly(*Loader::of(game), mod.id);
  });
  return blockers;
}

Hello Handshake::hello(const Game& game, const std::optional<std::string>& mode) {
  const ModEntries loaded = mods(game);
  return Hello(LinkMessage::make(Hello::TYPE, {{"protocol"_n, Version::LINK_PROTOCOL},
                                               {"name"_n, orAbsent(Save(game.save()).player().name())},
                                               {"mode"_n, orAbsent(mode)},
                                               {"engineVersion"_n, Version::ENGINE},
                                               {"apiVersion"_n, Version::MOD_API},
                                               {"generation"_n, Fingerprint::generationOf(game.data())},
                                               {"fingerprint"_n, Fingerprint::compute(game.data(), loaded)},
                                               {"linkModified"_n, linkModified(game)},
                                               {"mods"_n, modEntriesRecord(loaded)}}));
}

// The order matters. A hello without a generation counts as generation 1, so an old peer facing a
// second-generation game is refused for that before its missing protocol is looked at.
Handshake::Judgement Handshake::checkCompat(const Hello& local, const Hello& remote) {
  using enum LinkVerdict;
  if (local.generation() != remote.generation()) return {refused, "generation_mismatch"};
  if (!remote.hasProtocol())
    return local.linkModified() ? Judgement{refused, "peer_v1_modified"} : Judgement{vanillaPeer};
  // 1.4.0 and 2.0.0 are refused here; 1.4.0 and 1.5.2 pass, and become engineSkew below.
  if (majorOfRelease(local.engineVersion()) != majorOfRelease(remote.engineVersion()))
    return {refused, "engine_mismatch"};
  // The fingerprint knows nothing of the battle's code, which changes from release to release.
  if (local.engineVersion() != remote.engineVersion()) return {engineSkew, "engine_release_mismatch"};
  return local.fingerprint() == remote.fingerprint() ? Judgement{full} : Judgement{subset, "fingerprint_mismatch"};
}

const char* Handshake::verdictName(LinkVerdict verdict) {
  // Indexed by the enum's value, so the names must keep the order of LinkVerdict.
  constexpr const char* NAMES[] = {"full", "vanilla_peer", "engine_skew", "subset", "refused"};
  return NAMES[static_cast<int>(verdict)];
}

}  // namespace kirvane
