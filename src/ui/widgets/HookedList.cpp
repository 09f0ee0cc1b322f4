/*
 * Passes a list through a mod hook and returns what is to be used. A table that comes back has its
 * rows closed up in place; for anything else the list that was passed in is kept.
 */
#include "ui/widgets/HookedList.h"

#include "base/Logger.h"
#include "base/Record.h"
#include "base/Tables.h"
#include "hooks/ModTag.h"
#include "hooks/Runtime.h"

namespace kirvane {

namespace {

// In place: the mod may go on with this very list.
void closeGaps(Table list, const Name& hook) {
  // Rows at 1, 3 and 4 end at 1, 2 and 3: the row at 3 moves to 2, then the one at 4 to 3, each
  // old key being cleared after the move.
  int kept = 0;
  for (const auto& [key, row] : sortedEntries(list)) {
    if (key.kind() != Kind::number) continue;
    if (row.kind() != Kind::table)
      Logger::error("%s%s has %s as a row; it is left out", ModTag::hook(hook), hook.text(), row.shown());
    else if (++kept; key.is(kept))
      continue;
    else
      list.set(kept, row);
    list.set(key, {});
  }
}

}  // namespace

Table hookedList(const Name& hook, const char* kept, const Values& arguments, size_t place) {
  const Table own(arguments[place]);
  if (!Runtime::wantsHook(hook)) return own;
  const Value answer = Runtime::call(
      hook, [place](const Values& given) { return Values{given[place]}; }, arguments)[0];
  if (answer.kind() == Kind::table) {
    closeGaps(Table(answer), hook);
    return Table(answer);
  }
  Logger::error("%s%s returned %s; keeping %s", ModTag::hook(hook), hook.text(), kindName(answer.kind()), kept);
  return own;
}

}  // namespace kirvane
