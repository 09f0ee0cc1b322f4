/*
 * Hands back the same table, or a new empty one in place of an absent one.
 */
#pragma once
#include "base/Value.h"

namespace kirvane {

inline Table orEmpty(const Table& table) {
  return table.absent() ? Table::make() : table;
}

}  // namespace kirvane
