/*
 * Answers what one registry can say about an id: whether a written value fits, which other records
 * it refers to, and what the base dataset holds for it. Checks and references choose their type
 * through one shared lookup, so an id without a type passes unchecked and yields no references.
 * Reserved ids are hidden from both the single base lookup and the listing of ids.
 */
#include "mods/content/RegistrySpec.h"

#include <algorithm>

namespace kirvane {

namespace {

// An entry in `keys` wins over the common `value` type, and null means that neither covers the id.
const FieldType* typeAt(const RegistrySpec& spec, const std::string& id) {
  if (const auto listed = spec.keys.find(id); listed != spec.keys.end()) return &listed->second;
  return spec.value ? &*spec.value : nullptr;
}

}  // namespace

Result<void> RegistrySpec::check(const std::string& id, const Value& written, Verb verb) const {
  const FieldType* type = typeAt(*this, id);
  if (!type || verb == Verb::remove) return {};
  // Registering in a deep registry counts as a patch, so an incomplete value is judged in patch
  // mode there and never reaches `extra`.
  const bool patch = verb == Verb::patch || (verb == Verb::register_ && semantics == Semantics::deep);
  const std::string path = name + "." + id;

  std::string findings;
  for (const std::string& finding : type->check(written, path, patch ? FieldType::Mode::patch : FieldType::Mode::full))
    findings += (findings.empty() ? "" : "; ") + finding;
  if (!findings.empty()) return Failure{findings};
  if (patch || !extra) return {};
  const std::string problem = extra(id, written);
  return problem.empty() ? Result<void>() : Failure{path + ": " + problem};
}

std::vector<RecordReference> RegistrySpec::refsFor(const std::string& id, const Value& record) const {
  const FieldType* type = typeAt(*this, id);
  return type ? type->references(record, name + "." + id) : std::vector<RecordReference>();
}

Value RegistrySpec::baseValue(const Table& node, const std::string& id) const {
  if (reservedIds.contains(id)) return {};
  return baseAt ? baseAt(node, id) : node.get(Value(id));
}

std::vector<std::string> RegistrySpec::idsIn(const Table& node) const {
  std::vector<std::string> ids = baseIds ? baseIds(node) : textKeys(node);
  std::erase_if(ids, [&](const std::string& id) { return reservedIds.contains(id); });
  return ids;
}

std::vector<std::string> textKeys(const Table& table) {
  std::vector<std::string> keys;
  for (const auto& entry : table.entries())
    if (std::string key = entry.first.text(); !key.empty()) keys.push_back(std::move(key));
  std::ranges::sort(keys);
  return keys;
}

}  // namespace kirvane
