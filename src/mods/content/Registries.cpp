#include "mods/content/Registries.h"

#include <algorithm>

#include "base/text/Nearest.h"
#include "mods/content/Schemas.h"

namespace kirvane {

namespace {

Table nodeAt(const Registries::Roots& roots, const std::string& path) {
  size_t dot = path.find('.');
  Table node = roots(path.substr(0, dot));
  while (dot != path.npos) {
    const size_t from = dot + 1;
    dot = path.find('.', from);
    node = node.table(Value(path.substr(from, dot - from)));
  }
  return node;
}

bool isComposed(const Registry& registry) {
  return registry.spec().semantics == RegistrySpec::Semantics::compose;
}

// Who has brought in what is wrong with a record that others may have patched as well. Its place in a list is no sign:
// they may have added rows before it.
std::string authorOf(const Registry& registry, const std::string& id, const RecordReference& wrong) {
  const auto isThat = [&](const RecordReference& other) {
    return other.registry == wrong.registry && other.ref == wrong.ref && other.doubt == wrong.doubt;
  };
  return registry.ownerOf(
      id, [&](const Value& record) { return std::ranges::any_of(registry.spec().refsFor(id, record), isThat); });
}

// A slip stays with who made it, also when others have taken that record as the template of theirs.
void reportSlip(const Registry& registry, const std::string& id, const RecordReference& slip,
                ContentProblems& problems) {
  const std::string owner = authorOf(registry, id, slip);
  const std::string start = registry.name() + ".", end = slip.path.substr(start.size() + id.size()) + ": " + slip.doubt;
  const auto isOriginal = [&](const ContentProblem& known) {
    return known.owner != owner && known.message.starts_with(start) && known.message.ends_with(end);
  };
  if (std::ranges::none_of(problems, isOriginal)) problems.push_back({owner, start + id + end});
}

bool isRemoved(const Registry& registry, const std::string& id) {
  return registry.isWritten(id) && !registry.has(id);
}

}  // namespace

Registries::Registries(int generation, const Roots& roots) : generation_(generation) {
  for (const auto& [name, spec] : Schemas::registries(generation)) {
    Registry::Base base;
    if (!spec.target.empty()) base = [roots, &path = spec.target] { return nodeAt(roots, path); };
    registries_.try_emplace(name, spec, std::move(base));
  }
}

Registries::Registries(int generation, const Table& data)
    : Registries(generation, Roots([data](const std::string& key) { return data.table(Value(key)); })) {}

Registry& Registries::operator[](const std::string& name) {
  for (const Schemas::Alias& alias : Schemas::ALIASES)
    if (name == alias.name) return registries_.at(alias.canonical);
  return registries_.at(name);
}

void Registries::rollback(const std::string& owner) {
  for (auto& [name, registry] : registries_) registry.rollback(owner);
}

void Registries::freeze() {
  for (auto& [name, registry] : registries_) registry.freeze();
}

std::map<std::string, std::string, std::less<>> Registries::owners() const {
  std::map<std::string, std::string, std::less<>> owners;
  for (const auto& [name, registry] : registries_)
    for (const std::string& id : registry.writtenIds())
      if (const std::string owner = registry.ownerOf(id); owner != Schemas::ENGINE) owners[id] = owner;
  return owners;
}

ContentProblems Registries::crossValidate() const {
  ContentProblems problems;
  bool anyRemoved = false;
  for (const auto& [name, registry] : registries_) {
    findDangling(registry, problems);
    for (const std::string& id : registry.writtenIds()) anyRemoved |= !registry.has(id);
  }
  // This walks the whole dataset, which a start without mods must not pay for.
  if (anyRemoved)
    for (const auto& [name, registry] : registries_) findOrphaned(registry, problems);
  return problems;
}

void Registries::findDangling(const Registry& registry, ContentProblems& problems) const {
  for (const std::string& id : registry.writtenIds()) {
    if (isComposed(registry)) {
      for (const auto& [value, owner] : registry.chain(id).contributions)
        findDangling(registry, id, value, owner, problems);
    } else {
      findDangling(registry, id, registry.get(id), registry.ownerOf(id), problems);
    }
  }
}

void Registries::findDangling(const Registry& registry, const std::string& id, const Value& record,
                              const std::string& owner, ContentProblems& problems) const {
  if (owner == Schemas::ENGINE) return;
  const auto report = [&](const std::string& author, const Registry& of, const std::string& lacked,
                          const std::string& what) {
    const std::string hint = didYouMean(lacked, of.ids());
    problems.push_back({author, what + hint, hint.empty() && of.name() == "maps" ? lacked : ""});
  };
  // A patch may begin a record that needs no more than it has.
  if (registry.isOnlyPatched(id) && !registry.spec().check(id, record, Registry::Verb::override))
    report(owner, registry, id, registry.name() + "." + id + ": there is nothing to patch");
  for (const RecordReference& reference : registry.spec().refsFor(id, record)) {
    if (!reference.doubt.empty()) {
      if (isComposed(registry))
        problems.push_back({owner, reference.path + ": " + reference.doubt});
      else
        reportSlip(registry, id, reference, problems);
      continue;
    }
    const Registry& named = registries_.at(reference.registry);
    if (!named.has(reference.ref))
      report(isComposed(registry) ? owner : authorOf(registry, id, reference), named, reference.ref,
             formatText("%s: unresolved reference to %s %q", reference.path, named.name(), reference.ref));
  }
}

void Registries::findOrphaned(const Registry& registry, ContentProblems& problems) const {
  for (const auto& [id, record] : registry.each()) {
    if (registry.isWritten(id)) continue;
    for (const RecordReference& reference : registry.spec().refsFor(id, record)) {
      if (!reference.doubt.empty()) continue;
      const Registry& named = registries_.at(reference.registry);
      if (isRemoved(named, reference.ref))
        problems.push_back({named.ownerOf(reference.ref), formatText("%s: unresolved reference to removed %s %q",
                                                                     reference.path, named.name(), reference.ref)});
    }
  }
}

}  // namespace kirvane
