/*
 * Keeps a log of writes for each id and works out values from it on demand. `write` appends and
 * drops the cached value; `get` folds the log over the dataset's record and caches the result, or
 * takes the head of `chain` in a compose registry, which isn't cached. Undoing an owner means two
 * things: dropping its entries from the logs and restoring the records lent to it, which it may
 * have edited in place.
 */
#include "mods/content/Registry.h"

#include <algorithm>
#include <cmath>

#include "base/Merge.h"
#include "base/text/Format.h"

namespace kirvane {

namespace {

// NAN counts as 0. It would also break the sort in `chain`, which needs a consistent order,
// because NAN compares false with everything.
double priorityOf(const Registry::Contribution& contribution) {
  const double priority = Table(contribution.value).get("priority"_n).number();
  return std::isnan(priority) ? 0 : priority;
}

}  // namespace

void Registry::write(Verb verb, const std::string& id, const Value& value, const std::string& owner) {
  // Comes before any change, so that a refusal leaves log, order and cache as they were.
  refuseUnsound(verb, id, value);
  // True only the first time an id is seen, as logs outlive their entries. That keeps an id from
  // being listed twice after a rollback and a new write.
  const auto [log, first] = logs_.try_emplace(id);
  if (first) order_.push_back(id);
  // The marker as a whole value says the same as a removal, whatever the verb.
  const bool removes = verb == Verb::remove || value.is(Merge::DELETE());
  log->second.push_back(removes ? RegistryOp{Verb::remove, {}, owner} : RegistryOp{verb, value, owner});
  folded_.erase(id);
}

void Registry::refuseUnsound(Verb verb, const std::string& id, const Value& value) const {
  if (verb != Verb::remove && value.absent())
    throw Error(name() + (verb == Verb::patch ? " patch value is required for " : " value is required for ") + id);
  if (verb == Verb::patch && composes()) throw Error(name() + ": patch is not supported on compose registries");
  // Only `record` registries refuse a second registration: `deep` ones merge it and compose ones
  // add it to the chain. An id that was removed has no value, so it may be registered again.
  if (verb == Verb::register_ && spec_.semantics == RegistrySpec::Semantics::record && has(id))
    throw Error(formatText("%s already registered: %s", name(), id));
  if (frozen_) throw Error(name() + ": content is frozen after load");
  if (id.empty()) throw Error(name() + " id is required");
  if (spec_.reservedIds.contains(id)) throw Error(formatText("%s id is reserved engine metadata: %s", name(), id));
}

Value Registry::lend(const std::string& id, const std::string& owner) {
  const Value record = get(id);
  if (frozen_ || record.kind() != Kind::table) return record;
  Table& before = lent_.try_emplace(owner, Table::make()).first->second;
  // Only the first loan is copied, since a later copy would already hold the owner's edits. It is
  // a deep copy so that nested changes can be undone too.
  if (before.get(record).absent()) before.set(record, Merge::deepCopy(record));
  return record;
}

void Registry::rollback(const std::string& owner) {
  if (const auto lent = lent_.extract(owner))
    for (const auto& [record, before] : lent.mapped().entries()) {
      // Empties the record before the copy goes back, so keys that the owner added vanish as well.
      // It is refilled in place because the dataset, a log or the cache may hold this same table.
      for (const auto& [key, member] : Table(record).entries()) Table(record).set(key, {});
      Merge::layOver(Table(record), Table(before));
    }
  // Drops cached values only where an entry went. With writes by A and then B, undoing A leaves
  // B's to be folded over the dataset's record at the next read.
  for (auto& [id, log] : logs_)
    if (std::erase_if(log, [&](const RegistryOp& op) { return op.owner == owner; })) folded_.erase(id);
}

// Gives a shared empty log for an unknown id, so that a mere lookup adds nothing to `logs_`.
const Registry::Log& Registry::logOf(const std::string& id) const {
  static const Log none;
  const auto found = logs_.find(id);
  return found == logs_.end() ? none : found->second;
}

Value Registry::fold(const std::string& id) const {
  const bool deep = spec_.semantics == RegistrySpec::Semantics::deep;
  Value value = spec_.baseValue(baseNode(), id);
  for (const RegistryOp& op : logOf(id)) {
    // Merging goes into a copy, so neither the dataset's record nor a value in the log is touched.
    // Other verbs replace what came before. Over {hp=10, atk=5}, a patch {hp=20} gives {hp=20,
    // atk=5}; a removal then leaves no value, and a later patch {atk=7} starts from an empty
    // table.
    if (op.verb == Verb::patch || (op.verb == Verb::register_ && deep))
      value = Merge::deepMerge(value.absent() ? Value(Table::make()) : Merge::deepCopy(value), op.value,
                               deep ? Merge::Semantics::deep : Merge::Semantics::record);
    else
      value = op.value;
  }
  return value;
}

Value Registry::get(const std::string& id) const {
  if (composes()) {
    const ComposeChain all = chain(id);
    return all.contributions.empty() ? Value() : all.contributions.front().value;
  }
  if (const auto known = folded_.find(id); known != folded_.end()) return known->second;
  return folded_[id] = fold(id);
}

Registry::ComposeChain Registry::chain(const std::string& id) const {
  if (!composes()) throw Error(name() + ": chain is compose-only");
  ComposeChain chain;
  for (const RegistryOp& op : logOf(id)) {
    // Any verb but register clears what came before. Registering A and B, overriding with C and
    // registering D leaves C and D, with `replacesBase` set.
    if (op.verb != Verb::register_) chain = {{}, true};
    if (op.verb != Verb::remove) chain.contributions.push_back({op.value, op.owner});
  }
  // Descending and stable: priorities 0, 5, 5 come out as the second, the third and then the
  // first.
  std::ranges::stable_sort(chain.contributions, std::greater(), priorityOf);
  return chain;
}

std::vector<std::string> Registry::ids() const {
  std::vector<std::string> all = spec_.idsIn(baseNode());
  const std::set<std::string> inBase(all.begin(), all.end());
  for (std::string& id : writtenIds())
    if (!inBase.contains(id)) all.push_back(std::move(id));
  return all;
}

std::vector<Registry::Entry> Registry::each() const {
  std::vector<Entry> entries;
  for (const std::string& id : ids())
    if (Value value = get(id); !value.absent()) entries.emplace_back(id, std::move(value));
  return entries;
}

std::vector<std::string> Registry::writtenIds() const {
  std::vector<std::string> written = order_;
  // Leaves out ids whose logs a rollback has emptied, though they keep their place in `order_`.
  std::erase_if(written, [&](const std::string& id) { return !isWritten(id); });
  return written;
}

std::string Registry::ownerOf(const std::string& id) const {
  const Log& log = logOf(id);
  return log.empty() ? "" : log.back().owner;
}

// Counts logged writes only; edits to a lent record don't show here.
bool Registry::hasWritesOf(const std::string& owner) const {
  return std::ranges::any_of(
      logs_, [&](const auto& log) { return std::ranges::count(log.second, owner, &RegistryOp::owner); });
}

void Registry::storeIn(Table node) const {
  for (const std::string& id : writtenIds()) node.set(Value(id), get(id));
}

}  // namespace kirvane
