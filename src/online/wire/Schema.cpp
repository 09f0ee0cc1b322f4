/*
 * Runs the steps of a schema in the order in which they were added, with the struct passed as a
 * bare pointer that each step casts back. Names are collected beside the steps, so that unexpected
 * members can be refused before the first step runs.
 */
#include "online/wire/Schema.h"

namespace kirvane::online {

SchemaSteps::SchemaSteps(std::string notObject, std::string unexpected, bool namesKey)
    : notObject_(std::move(notObject)), unexpected_(std::move(unexpected)), namesKey_(namesKey) {}

void SchemaSteps::add(std::optional<FieldKey> key, Read read) {
  // Only views are kept, so the characters of a name must outlive the schema. Positions have no
  // name and aren't listed.
  if (key && !key->name().empty()) keys_.push_back(key->name());
  steps_.emplace_back(key, std::make_shared<const Read>(std::move(read)));
}

// Both branches of a condition are listed, so a member of the one that doesn't apply isn't
// unexpected.
void SchemaSteps::allowKeysOf(const SchemaSteps& other) {
  keys_.insert(keys_.end(), other.keys_.begin(), other.keys_.end());
}

void SchemaSteps::checkKeys(const Table& record) const {
  for (Value key = record.next({}).first; !key.absent(); key = record.next(key).first)
    if (std::ranges::find(keys_, key.text()) == keys_.end())
      refuse(namesKey_ ? unexpected_ + key.shown() : unexpected_);
}

bool SchemaSteps::run(void* into, const Value& value) const {
  const Table record(value);
  require(!record.absent(), notObject_);
  if (!unexpected_.empty()) checkKeys(record);
  // False from a nested schema ends this one too; what was read by then stays in the struct.
  for (const auto& [key, read] : steps_)
    if (!(key ? (*read)(into, key->in(record)) : (*read)(into, record))) return false;
  return true;
}

void SchemaSteps::patch(void* into, const FieldChanges& changes) const {
  // Steps without a key are skipped, so checks and the fields added by also or when aren't run
  // again.
  for (const auto& [key, read] : steps_)
    for (const auto& [name, value] : changes)
      if (key && key->name() == name) (*read)(into, value);
}

}  // namespace kirvane::online
