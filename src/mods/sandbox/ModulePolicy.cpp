/*
 * Decides by name alone whether a mod may require a module, and words the refusal. `policyName`
 * first brings the spelling to one form, then `moduleDenial` compares either the first segment or
 * the whole name with fixed lists. A name that matches none of them is refused.
 */
#include "mods/sandbox/ModulePolicy.h"

#include <algorithm>

#include "base/text/Ascii.h"
#include "base/text/Format.h"

namespace kirvane {

namespace {

struct DeniedRoot {
  std::string_view root, grants;
};
constexpr DeniedRoot DENIED[] = {
    {"io", "the filesystem"},         {"os", "the filesystem"},     {"debug", "the debug library"},
    {"package", "the module loader"}, {"ffi", "arbitrary C calls"}, {"vannor", "the raw engine state"},
};
constexpr std::string_view NETWORK[] = {"socket", "enet", "http", "https", "ssl", "mime", "ltn12"};
constexpr std::string_view PUBLIC_ENGINE_MODULES[] = {
    "src/mods/semver", "src/mods/gen2compat", "src/audio/chipasm",   "src/kirvane/stats",
    "src/core/logger", "src/core/game2",      "src/battle/gen2/mon", "src/render/onlinenameplates",
};

// "src/core/logger" has the root "src". A name with a leading slash is its own root, so "/io"
// matches no list and is refused as undocumented.
std::string_view rootOf(std::string_view name) {
  return name.starts_with('/') ? name : name.substr(0, name.find('/'));
}

}  // namespace

// "SRC..Core\Logger" becomes "src/core/logger". The lists above must be written in this form, or
// they would not match.
std::string policyName(std::string_view name) {
  std::string canonical;
  for (const char c : lowerCase(name)) {
    if (c != '.' && c != '\\' && c != '/')
      canonical += c;
    else if (!canonical.ends_with('/'))
      canonical += '/';
  }
  return canonical;
}

std::optional<std::string> moduleDenial(const Value& name, bool mayUseNetwork) {
  if (name.kind() != Kind::text) return "mods may require only documented module names";
  const std::string canonical = policyName(name.text());
  const std::string_view root = rootOf(canonical);
  if (const auto denied = std::ranges::find(DENIED, root, &DeniedRoot::root); denied != std::end(DENIED))
    return formatText(
        "%s is not available to mods (it grants %s); use mod.storage, mod:read, mod:list and the engine API instead",
        name, denied->grants);
  if (root == "src") {
    // Engine modules are compared by their whole name, so a public one opens no neighbour or child
    // of its own.
    if (std::ranges::count(PUBLIC_ENGINE_MODULES, canonical)) return std::nullopt;
    return formatText("%s is private engine code and is not available to mods; use the documented mod API instead",
                      name);
  }
  // "jit.util" is refused here; plain "jit" falls to the next check, which refuses it with another
  // text.
  if (root == "jit" && canonical != root)
    return formatText("%s is not available to mods; use mod.storage, mod:read, mod:list and the engine API instead",
                      name);
  // Only the root counts, so "socket.http" is a network module through "socket".
  if (!std::ranges::count(NETWORK, root))
    return formatText(
        "%s is not part of the documented mod module API; use mod:read and load for this mod's own source", name);
  if (!mayUseNetwork) return formatText("%s needs the \"network\" permission in manifest.json", name);
  return std::nullopt;
}

}  // namespace kirvane
