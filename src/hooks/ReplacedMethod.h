#pragma once
#include "base/Value.h"

namespace kirvane {

// What `byMod` is to an Object, for a plain record that inherits its methods: calls the function that the record has
// under this name, unless that is the one in `ours`. None when ours is due. A replacement that raises is logged once,
// and ours is due for that call.
std::optional<Values> callReplaced(const Table& record, const Name& method, const Table& ours, Values arguments);

}  // namespace kirvane
