/*
 * Carries what the registries hold into the dataset, from the outermost target inwards. A
 * registry's own `write` function goes before its semantics; without one, a composing registry
 * stores a chain for each written id, and the rest store themselves. For audio, the owner of each
 * id is recorded as well.
 */
#include "mods/loader/ContentMerge.h"

#include <algorithm>

#include "core/Data.h"
#include "mods/content/Schemas.h"

namespace kirvane {

namespace {

// Under these keys of "audio._owners", playback finds whom to blame for a definition that fails.
const std::map<std::string, const char*> AUDIO_OWNER_KEYS = {
    {"music", "songs"}, {"sfx", "sfx"}, {"cries", "cries"}, {"map_songs", "mapSongs"}};

Table chainRecord(const Registry::ComposeChain& chain, const std::function<Table(const std::string&)>& ownerRecord) {
  if (chain.contributions.empty() && !chain.replacesBase) return {};
  Table values = Table::make();
  if (chain.replacesBase) values.set("replacesBase"_n, true);
  // `owners` grows in step with the values: with two contributions, `owners[2]` tells who wrote
  // value 2.
  for (const auto& [value, owner] : chain.contributions) {
    values.append(value);
    values.ensure("owners"_n).append(ownerRecord(owner));
  }
  return values;
}

void stampAudioOwners(const Registry& registry, const Data& data) {
  const auto key = AUDIO_OWNER_KEYS.find(registry.name());
  if (key == AUDIO_OWNER_KEYS.end()) return;
  Table owners = data.ensure("audio._owners").ensure(Value(key->second));
  for (const std::string& id : registry.writtenIds()) {
    const std::string owner = registry.ownerOf(id);
    // An absent value clears the entry, so no mod is blamed for the engine's definitions or for an
    // id that is gone.
    owners.set(id, owner == Schemas::ENGINE || !registry.has(id) ? Value() : Value(owner));
  }
}

}  // namespace

std::vector<Registry*> mergeOrder(Registries& content) {
  std::vector<Registry*> order;
  for (auto& [name, registry] : content.byName()) order.push_back(&registry);
  std::ranges::stable_sort(order, {}, [](const Registry* registry) {
    // No target gives 0, `audio` gives 1 and `audio.songs` gives 2. The stable sort keeps equals
    // in the order of byName().
    const std::string& target = registry->spec().target;
    return target.empty() ? 0 : std::ranges::count(target, '.') + 1;
  });
  return order;
}

ContentProblems mergeContent(Registries& content, const Table& data,
                             const std::function<Table(const std::string& owner)>& ownerRecord) {
  ContentProblems problems;
  for (const Registry* registry : mergeOrder(content)) {
    const RegistrySpec& spec = registry->spec();
    // Leaving early keeps `ensure` from creating nodes for registries that nobody wrote to.
    if (spec.target.empty() || registry->writtenIds().empty()) continue;
    Table node = Data(data).ensure(spec.target);
    if (spec.write) {
      for (ContentProblem& problem : spec.write(node, *registry)) problems.push_back(std::move(problem));
    } else if (spec.semantics == RegistrySpec::Semantics::compose) {
      for (const std::string& id : registry->writtenIds()) node.set(id, chainRecord(registry->chain(id), ownerRecord));
    } else {
      registry->storeIn(node);
    }
    stampAudioOwners(*registry, Data(data));
  }
  return problems;
}

}  // namespace kirvane
