#pragma once
#include "base/Logger.h"
#include "hooks/Runtime.h"
#include "hooks/Whose.h"

namespace kirvane {

// Lets mods edit or replace the list that stands at this place among a hook's arguments, counted from 0. An answer that
// is no list is logged, with `kept` as the name of what is used instead.
inline Table hookedList(const Name& hook, const char* kept, const Values& arguments, size_t place) {
  const Table own(arguments[place]);
  if (!Runtime::wantsHook(hook)) return own;
  const Value answer = Runtime::call(
      hook, [place](const Values& given) { return Values{given[place]}; }, arguments)[0];
  if (answer.kind() == Kind::table) return Table(answer);
  Logger::error("%s%s returned %s; keeping %s", Whose::hook(hook), hook.text(), kindName(answer.kind()), kept);
  return own;
}

}  // namespace kirvane
