#pragma once
#include "online/gen2/protocol/Wording.h"

namespace kirvane::gen2::wire {

// The members are worked out, and so checked, in the order in which they are written. An absent one isn't sent.
inline Table message(std::string_view type, std::initializer_list<std::pair<Name, Value>> members = {}) {
  Table made = Table::make(members);
  made.set("type"_n, type);
  return made;
}

}  // namespace kirvane::gen2::wire
