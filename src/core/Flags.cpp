/*
 * Reads and changes the named flags of a save, and emits "flag.changed" when a flag goes from set
 * to unset or back.
 */
#include "core/Flags.h"

#include "hooks/Runtime.h"

namespace kirvane {

static void change(const Table& save, const std::string& name, bool value) {
  Table flags = save.table("flags"_n);
  const Value key(name);
  const bool changed = flags.get(key).isTrue() != value;
  // A cleared flag is stored as absent, not as false.
  flags.set(key, value ? Value(true) : Value());
  // Comes after the storing, so a listener that reads the flag finds the new value. Setting a flag
  // that is already set emits nothing.
  if (changed && Runtime::wants("flag.changed"_n))
    Runtime::emit("flag.changed"_n, Table::make({{"name"_n, key}, {"value"_n, value}}));
}

bool Flags::get(const Table& save, const std::string& name) {
  return save.table("flags"_n).get(Value(name)).isTrue();
}

void Flags::set(const Table& save, const std::string& name) {
  change(save, name, true);
}

void Flags::clear(const Table& save, const std::string& name) {
  change(save, name, false);
}

}  // namespace kirvane
