/*
 * Builds one Registry for each spec of a generation and ties it to its place in the dataset by a
 * dotted path. Loading, undoing and freezing are passed on to the registries, since one mod may
 * have written to several. When the mods have run, `crossValidate` follows the references in
 * records and reports those that lead nowhere, under the mod held answerable.
 */
#include "mods/content/Registries.h"

#include "base/text/Format.h"
#include "mods/content/Schemas.h"

namespace kirvane {

namespace {

// Takes the first part of the path from `roots` and the rest from the tables below it. For "a.b.c"
// it asks for the root "a", then steps to "b" and, with no dot left, to "c"; a path without a dot
// gives the root itself.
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

// Tells an id that was taken out from one that never was: the latter has no writes, and neither
// has one whose writes were rolled back.
bool isRemoved(const Registry& registry, const std::string& id) {
  return registry.isWritten(id) && !registry.has(id);
}

}  // namespace

Registries::Registries(int generation, const Roots& roots) : generation_(generation) {
  for (const auto& [name, spec] : Schemas::registries(generation)) {
    Registry::Base base;
    // `roots` is copied but the path is held by reference, as the registry holds its spec, so what
    // Schemas::registries returns has to outlive this object. A spec without a target gets no base
    // and starts from an empty node.
    if (!spec.target.empty()) base = [roots, &path = spec.target] { return nodeAt(roots, path); };
    registries_.try_emplace(name, spec, std::move(base));
  }
}

Registries::Registries(int generation, const Table& data)
    : Registries(generation, Roots([data](const std::string& key) { return data.table(Value(key)); })) {}

// Former names are tried first. `at` then raises for an unknown name, and also for an alias whose
// registry this generation lacks.
Registry& Registries::operator[](const std::string& name) {
  for (const Schemas::Alias& alias : Schemas::ALIASES)
    if (name == alias.name) return registries_.at(alias.canonical);
  return registries_.at(name);
}

void Registries::rollback(const std::string& owner) {
  for (auto& [name, registry] : registries_) registry.rollback(owner);
}

void Registries::keepWhatIsLent(const std::string& owner) {
  for (auto& [name, registry] : registries_) registry.keepWhatIsLent(owner);
}

void Registries::freeze() {
  for (auto& [name, registry] : registries_) registry.freeze();
}

// Goes by the last writer, and a removal counts as a write. The key is the id alone, so for an id
// written in two registries the later registry by name stands.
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

// Judges records whose last writer is a mod, and names that writer even if an earlier one brought
// the reference in.
void Registries::findDangling(const Registry& registry, ContentProblems& problems) const {
  for (const std::string& id : registry.writtenIds()) {
    const std::string owner = registry.ownerOf(id);
    if (owner == Schemas::ENGINE) continue;
    for (const RecordReference& reference : registry.spec().refsFor(id, registry.get(id))) {
      // Looks up the registry directly, without aliases, so schemas have to give `id` the
      // canonical name.
      const Registry& named = registries_.at(reference.registry);
      if (!named.has(reference.ref))
        problems.push_back(
            {owner, formatText("%s: unresolved reference to %s %q", reference.path, named.name(), reference.ref)});
    }
  }
}

// Covers records that nobody has written, so the report goes to whoever removed the id they name.
// An id that the dataset names but never had isn't reported, since `isRemoved` wants a write.
void Registries::findOrphaned(const Registry& registry, ContentProblems& problems) const {
  for (const auto& [id, record] : registry.each()) {
    if (registry.isWritten(id)) continue;
    for (const RecordReference& reference : registry.spec().refsFor(id, record)) {
      const Registry& named = registries_.at(reference.registry);
      if (isRemoved(named, reference.ref))
        problems.push_back({named.ownerOf(reference.ref), formatText("%s: unresolved reference to removed %s %q",
                                                                     reference.path, named.name(), reference.ref)});
    }
  }
}

}  // namespace kirvane
