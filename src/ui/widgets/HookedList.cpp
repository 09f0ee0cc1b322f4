#include "ui/widgets/HookedList.h"

#include "base/Logger.h"
#include "base/Record.h"
#include "base/Recurring.h"
#include "base/Tables.h"
#include "base/text/Nearest.h"
#include "hooks/Runtime.h"
#include "hooks/Whose.h"

namespace kirvane {

namespace {

constexpr Name LABEL{"label"};

// In place: the mod may go on with this very list.
void closeGaps(Table list, const Name& hook) {
  int kept = 0;
  for (const auto& [key, row] : sortedEntries(list)) {
    if (key.kind() != Kind::number) continue;
    if (row.kind() != Kind::table)
      Logger::error("%s%s has %s as a row; it is left out", Whose::hook(hook), hook.text(), row.shown());
    else if (++kept; key.is(kept))
      continue;
    else
      list.set(kept, row);
    list.set(key, {});
  }
}

// A row without a label is an empty line on the screen, and an author wonders where it is.
void tellOfMissingLabels(const Table& rows, const Name& hook) {
  for (const Table& row : ListOf<Table>(rows)) {
    if (!row.get(LABEL).absent()) continue;
    std::vector<std::string> fields;
    for (const auto& [key, value] : row.entries()) fields.push_back(key.text());
    const std::string nearest = nearestTo(LABEL.text(), fields);
    Recurring::warn("%s%s has a row without a label%s", Whose::hook(hook), hook.text(),
                    nearest.empty() ? "" : formatText(" (it has %q)", nearest));
  }
}

}  // namespace

Table hookedList(const Name& hook, const char* kept, const Values& arguments, size_t place) {
  const Table own(arguments[place]);
  if (!Runtime::wantsHook(hook)) return own;
  const bool labelled = !own.table(1).get(LABEL).absent();
  const Value answer = Runtime::call(
      hook, [place](const Values& given) { return Values{given[place]}; }, arguments)[0];
  if (answer.kind() == Kind::table) {
    closeGaps(Table(answer), hook);
    if (labelled) tellOfMissingLabels(Table(answer), hook);
    return Table(answer);
  }
  Logger::error("%s%s returned %s; keeping %s", Whose::hook(hook), hook.text(), kindName(answer.kind()), kept);
  return own;
}

}  // namespace kirvane
