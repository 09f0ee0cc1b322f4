#pragma once
#include "base/Value.h"

namespace kirvane {

// Options stay in use for hours, and another window may write the same file meanwhile. So only what was changed in them
// goes back into it: key by key, and in a list of names or records row by row.
struct OptionsChanges {
  // What one side has changed, laid over what the other holds by now.
  static void carry(const Table& before, const Table& after, Table current);

  static void settle(const Table& options);  // as they are now, they have been read or written
  // What was changed in them since. Of options that were never read all counts as changed, and what they lack stays.
  static void carryInto(const Table& current, const Table& options);
};

}  // namespace kirvane
