/*
 * Checks scripts for their authors and prepares rows for the runner. `validate` goes over the rows
 * twice, because a jump may point ahead to a label that the first pass has yet to collect. During
 * a run, `scanLabels` gives the row for each label and `arguments` unpacks what a verb is called
 * with.
 */
#include "script/ScriptRows.h"

#include <cmath>
#include <map>

#include "base/text/Format.h"
#include "script/Commands.h"

namespace kirvane {

namespace {

// Keys above this are passed over, so a stray huge index can't make `arguments` build an equally
// long list.
constexpr int MOST_ARGUMENTS = 255;

using Labels = std::map<std::string, int>;

std::string rowProblem(const Table& row, int number, Labels& labels, const ScriptRows::Lookup& lookup) {
  if (row.get(1).kind() != Kind::text) return formatText("row %d is not a { \"command\", ... } row", number);
  const std::string verb = row.get(1).text();
  if (verb != "label") {
    const bool known = lookup ? lookup(verb) : !Commands::resolve({}, verb).run.absent();
    return known ? "" : formatText("row %d: unknown command '%s'", number, verb);
  }
  if (row.get(2).kind() != Kind::text) return formatText("row %d: label needs a string name", number);
  // `emplace` leaves an existing entry alone, so a duplicate is reported with the row of the
  // first.
  const auto [first, isNew] = labels.emplace(row.get(2).text(), number);
  return isNew ? "" : formatText("row %d: duplicate label '%s' (first at row %d)", number, first->first, first->second);
}

std::string jumpProblem(const Table& row, int number, const Labels& labels, int rowCount) {
  const std::string verb = row.get(1).text();
  if (verb != "jump" && verb != "jump_if_true" && verb != "jump_if_false") return "";
  const Value target = row.get(2);
  if (target.kind() == Kind::text) {
    const bool known = target.text() == "end" || labels.contains(target.text());
    return known ? "" : formatText("row %d: jump to missing label '%s'", number, target);
  }
  if (target.kind() != Kind::number) return formatText("row %d: jump needs a label or row number", number);
  const double to = target.number();
  // With 10 rows, 1 and 10 pass, while 0, 11 and 2.5 are refused. HALT is let through before the
  // range is looked at.
  if (to == Commands::HALT || (to >= 1 && to <= rowCount && to == std::floor(to))) return "";
  return formatText("row %d: jump target %s out of range 1..%d", number, target.shown(), rowCount);
}

// Weak keys let a script's list be collected although its labels are remembered here.
Table weaklyKeyed() {
  Table table = Table::make();
  table.meta(Table::make({{"__mode"_n, "k"}}));
  return table;
}

}  // namespace

Table ScriptRows::scanLabels(const Table& rows) {
  static thread_local Table known = weaklyKeyed();
  Table labels = known.table(rows);
  if (!labels.absent()) return labels;
  labels = Table::make();
  // Goes backwards so that the first of two equal labels wins: with one at rows 3 and 7, 7 is
  // stored and then overwritten by 3.
  for (int number = rows.length(); number >= 1; number--) {
    const Table row = rows.table(number);
    if (row.get(1).text() == "label" && row.get(2).kind() == Kind::text) labels.set(row.get(2), number);
  }
  // An absent list can't be a key, so its empty result isn't remembered.
  if (!rows.absent()) known.set(rows, labels);
  return labels;
}

std::vector<std::string> ScriptRows::validate(const Value& script, const Lookup& lookup) {
  const Table rows(script);
  if (rows.absent()) return {"script is not a row list"};
  std::vector<std::string> problems;
  Labels labels;
  const int count = rows.length();
  for (int number = 1; number <= count; number++)
    problems.push_back(rowProblem(rows.table(number), number, labels, lookup));
  for (int number = 1; number <= count; number++)
    problems.push_back(jumpProblem(rows.table(number), number, labels, count));
  // Both checks give an empty text for a good row; only the real problems stay.
  std::erase(problems, "");
  return problems;
}

// The length of a list with gaps may end at any of them.
Values ScriptRows::arguments(const Table& list, int first) {
  // Takes the highest key instead of the length: a row with keys 1, 2 and 4 gives the values at 2,
  // 3 and 4, the middle one absent.
  int last = 0;
  for (const auto& [key, value] : list.entries())
    if (key.integer() <= MOST_ARGUMENTS) last = std::max(last, key.integer());
  Values all;
  for (int i = first; i <= last; i++) all.push_back(list.get(i));
  return all;
}

}  // namespace kirvane
