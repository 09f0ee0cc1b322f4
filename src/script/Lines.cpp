/*
 * Finds the text for a label, from the dataset if it has one, or else from copies read out of the
 * game's files and kept per thread and edition. Slots are filled by the same text reader for both,
 * which is why a copy is wrapped in a small table shaped like a dataset.
 */
#include "script/Lines.h"

#include <map>

#include "base/text/DataText.h"
#include "core/Assets.h"
#include "core/Data.h"
#include "core/GameVersion.h"
#include "core/RomText.h"
#include "core/Strings.h"

namespace kirvane {

namespace {

// Read when the first label is missed, which with a whole dataset is never.
Table copiesOf(const std::string& edition) {
  static thread_local std::map<std::string, Table> read;
  Table& copies = read[edition];
  if (!copies.absent()) return copies;
  const DataSource source = DataText::readFile(Assets::files(), "data/lines_" + edition + ".lua");
  return copies = DataText::read(source.text).valueOr({});
}

Value builtInCopy(const std::string& label) {
  const Value own = copiesOf(GameVersion::active().id).get(Value(label));
  // The first edition in the list stands in where the active one has no copy.
  return own.absent() ? copiesOf(GameVersion::all().front().id).get(Value(label)) : own;
}

bool holdsLine(const Table& data, const std::string& label) {
  return Data(data).text().get(Value(label)).kind() == Kind::text;
}

}  // namespace

std::string Lines::get(const Table& data, const std::string& label, const Values& slots) {
  if (holdsLine(data, label) && slots.empty()) return Data(data).text().get(Value(label)).text();
  // The underscore marks a label: one that has it goes on to the copies even when the dataset
  // lacks it.
  if (!label.starts_with('_') && !holdsLine(data, label)) return label;
  Table copy = Table::make();
  copy.ensure("text"_n).set(Value(label), Strings::lookup(builtInCopy(label).text(label)));
  // The copy also stands in for a line that has no place for the values.
  const std::string filled = holdsLine(data, label) ? romText(data, label, "", slots) : "";
  return filled.empty() ? romText(copy, label, label, slots) : filled;
}

std::string Lines::first(const Table& data, const std::vector<std::string>& labels) {
  for (const std::string& label : labels)
    if (holdsLine(data, label)) return get(data, label);
  for (const std::string& label : labels)
    if (!builtInCopy(label).absent()) return get(data, label);
  // With nothing found, the first label itself is the text; an empty list throws here.
  return labels.at(0);
}

}  // namespace kirvane
