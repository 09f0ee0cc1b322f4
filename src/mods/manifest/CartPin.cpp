/*
 * Writes a cart's pin as a new table, with its options copied deeply so that changes to the table
 * don't reach the pin.
 */
#include "mods/manifest/CartPin.h"

#include "base/Merge.h"
#include "base/Tables.h"

namespace kirvane {

Table CartPin::record() const {
  // `enabled` is written only when it is false, and a `mod` or `file` of 0 is left absent.
  return Table::make({{"id"_n, id},
                      {"source"_n, source},
                      {"version"_n, orAbsent(version)},
                      {"repo"_n, orAbsent(repo)},
                      {"sha256"_n, orAbsent(sha256)},
                      {"mod"_n, mod ? Value(mod) : Value()},
                      {"file"_n, file ? Value(file) : Value()},
                      {"md5"_n, orAbsent(md5)},
                      {"enabled"_n, enabled ? Value() : Value(false)},
                      {"options"_n, Merge::deepCopy(options)}});
}

}  // namespace kirvane
