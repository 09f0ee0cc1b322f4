#pragma once
#include "base/Value.h"

namespace kirvane {

// Lets mods edit or replace the list of records that stands at this place among a hook's arguments, counted from 0. An
// answer that is no list is logged, with `kept` as the name of what is used instead. Rows that a mod has set to nil
// are gone, and what is no record is logged and left out.
Table hookedList(const Name& hook, const char* kept, const Values& arguments, size_t place);

}  // namespace kirvane
