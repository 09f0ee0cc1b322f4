/*
 * Builds log prefixes from two sources: the owners in a hook's current chain, and a map from
 * record id to mod id that `remember` replaces as a whole.
 */
#include "hooks/ModTag.h"

#include <set>

#include "base/text/Join.h"
#include "hooks/HookBus.h"
#include "hooks/Runtime.h"

namespace kirvane {

namespace {

std::map<std::string, std::string, std::less<>> recordOwners;

std::string tag(const std::string& owners) {
  return owners.empty() ? "" : "[" + owners + "] ";
}

}  // namespace

std::string ModTag::hook(const Name& hook) {
  const auto hooks = Runtime::hooks();
  const auto chain = hooks ? hooks->chains().find(hook) : nullptr;
  // Sorted and without repeats: owners b-mod, a-mod, b-mod and an empty one give "[a-mod, b-mod]
  // ".
  std::set<std::string> owners;
  if (chain)
    for (const auto& link : *chain) owners.insert(link->owner);
  owners.erase("");
  return tag(joinedBy(", ", owners));
}

std::string ModTag::record(std::string_view id) {
  return tag(author(id));
}

std::string ModTag::author(std::string_view id) {
  const auto owner = recordOwners.find(id);
  return owner == recordOwners.end() ? "" : owner->second;
}

void ModTag::remember(std::map<std::string, std::string, std::less<>> owners) {
  recordOwners = std::move(owners);
}

}  // namespace kirvane
