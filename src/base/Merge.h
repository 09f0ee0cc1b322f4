#pragma once
#include "base/Value.h"

namespace kirvane {

// How a mod's partial value is laid over one that is there. Dictionaries merge key by key and lists replace, unless
// they come wrapped as {__append = rows} or {__prepend = rows}. Where shapes clash the new value wins, with a warning.
class Merge {
 public:
  enum class Semantics { record, deep };  // under `deep` a bare list is appended as well

  static Table DELETE();                    // in a patch, takes the key away; never copied
  static bool isArray(const Table& table);  // not empty, and no other keys than 1 to n
  static bool isWrapper(const Value& value);

  // One level only: the tables inside are shared.
  static void layOver(Table destination, const Table& source);
  static Table shallowCopy(const Table& table);

  // Cycles and shared tables stay so; keys and functions are the same ones, and nothing is inherited.
  static Value deepCopy(const Value& value);
  static Table deepCopy(const Table& table) { return Table(deepCopy(static_cast<const Value&>(table))); }
  // Gives the destination, changed in place, or what takes its place.
  static Value deepMerge(const Value& destination, const Value& source, Semantics semantics = Semantics::record);
};

}  // namespace kirvane
