/*
 * Sends a counter's operation through its desk, then brings the open screen up to date by
 * rewriting the tables it already shows instead of swapping them.
 */
#include "online/gen2/screens/Counter.h"

#include "base/Merge.h"
#include "base/Tables.h"

namespace kirvane::gen2::wire {

namespace {

// The lists and boxes that are open show these very tables.
void replaceAll(Table old, const Table& fresh) {
  // Emptied first, or keys that the fresh table lacks would stay.
  for (const auto& entry : old.entries()) old.set(entry.first, {});
  for (const auto& [key, value] : fresh.entries()) old.set(key, value);
}

}  // namespace

Table Counter::withSave(const Table& options) {
  return with(Merge::shallowCopy(options), {{"save"_n, ProfileView(options.get("profile"_n)).save()}});
}

bool Counter::settle(Dialogue& then, const Operation::What& what) const {
  const bool done = desk().settle(then, what);
  // Also after a refusal.
  refresh();
  return done;
}

void Counter::refresh() const {
  const Function ask(get("refreshProfile"_n));
  const ProfileView fresh(ask.absent() ? Value() : ask({})[0]);
  if (fresh.absent()) return;
  const Save shown = profile().save();
  replaceAll(shown, fresh.save());
  // The fresh profile keeps the old save table, which has just been refilled.
  replaceAll(profile(), with(fresh, {{"save"_n, shown}}));
}

}  // namespace kirvane::gen2::wire
