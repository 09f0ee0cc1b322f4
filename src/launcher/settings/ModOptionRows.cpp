/*
 * Builds the settings rows for the options that mods declare. begin() queues a schema for each mod
 * that qualifies, and arrived() polls that queue from the front, turning each finished schema into
 * a caption, its option rows and a reset row. A row's functions hold their own copy of the schema
 * entry, read the stored answer out of the options they are given or load, and write through
 * LauncherMods::setModOptions.
 */
#include "core/Ladder.h"
#include "core/Strings.h"
#include "launcher/settings/Settings.h"
#include "mods/installed/LauncherMods.h"
#include "mods/services/OptionSchema.h"

namespace kirvane::launcher {

namespace {

// Nothing else leaves a schema: a function among the options would make every write of them fail.
Value plain(const Value& value) {
  // NaN and the infinities are numbers too, but come back as an absent value, which store() takes
  // as nothing to write.
  const bool storable = value.kind() == Kind::text || value.kind() == Kind::boolean ||
                        (value.kind() == Kind::number && std::isfinite(value.number()));
  return storable ? value : Value();
}

// One entry of a mod's schema.
struct SchemaEntry {
  std::string mod, key, type, label;
  Value standard;
  std::vector<std::pair<std::string, Value>> choices;
  double step, least, most;
  int maxLen;

  Value current(const Table& options) const {
    const Value stored = options.table("modOptions"_n).table(mod).get(key);
    return stored.absent() ? standard : stored;
  }
  // A stored value that the schema doesn't offer counts as the first choice, so stepping on from
  // it still works.
  int choiceOf(const Value& value) const {
    const auto found = std::ranges::find_if(choices, [&](const auto& choice) { return choice.second.is(value); });
    return found == choices.end() ? 0 : static_cast<int>(found - choices.begin());
  }
  std::string shown(const Value& value) const {
    if (type == "toggle") return Strings::get(value.truthy() ? "ON" : "OFF");
    if (type == "choice") return choices.empty() ? "----" : choices[choiceOf(value)].first;
    return !value.absent() ? value.shown() : type == "number" ? "0" : "";
  }
  Value stepped(const Value& value, int direction) const {
    if (type == "toggle") return !value.truthy();
    // The upper bound is applied last and wins if the two cross. With step 3 and max 10, a value
    // of 9 steps up to 10, and from there down to 7. An overflow to infinity becomes absent, so
    // nothing is written.
    if (type == "number") return plain(std::min(most, std::max(least, value.finite() + direction * step)));
    return choices.empty() ? Value() : choices[stepAround(choiceOf(value), direction, std::ssize(choices))].second;
  }
  Result<void> store(const Value& value) const {
    if (value.absent()) return {};
    Table values = Table::make();
    values.set(key, value);
    return LauncherMods::setModOptions(mod, values);
  }
};

std::optional<SchemaEntry> entryOf(const std::string& mod, const Table& row) {
  constexpr double ENDLESS = std::numeric_limits<double>::infinity();
  const std::string key = row.get("key"_n).text(), type = row.get("type"_n).text();
  if (key.empty() || !std::ranges::count(OptionSchema::TYPES, type)) return std::nullopt;
  SchemaEntry entry{mod,
                    key,
                    type,
                    row.get("label"_n).text(key),
                    plain(row.get("default"_n)),
                    {},
                    row.get("step"_n).finite(1),
                    row.get("min"_n).finite(-ENDLESS),
                    row.get("max"_n).finite(ENDLESS),
                    row.get("maxLen"_n).integer(7)};
  // Each choice holds its label at 1 and its value at 2. One whose value can't be stored is
  // dropped, which can leave the list empty: shown() then gives dashes.
  for (const Table& choice : ListOf<Table>(row.table("choices"_n)))
    if (const Value value = plain(choice.get(2)); !value.absent())
      entry.choices.emplace_back(plain(choice.get(1)).shown(), value);
  return entry;
}

SettingsRow rowOf(const SchemaEntry& entry) {
  SettingsRow row{entry.label, [=](const Options& options) { return entry.shown(entry.current(options)); }};
  // The row's field is unsigned, so a negative length would turn into a huge one.
  row.maxLen = std::max(0, entry.maxLen);
  if (entry.type == "text")
    row.setText = [=](const std::string& text) { return entry.store(text); };
  else
    row.step = [=](int direction) {
      return entry.store(entry.stepped(entry.current(OptionsFile().load()), direction));
    };
  return row;
}

// Needs at least one entry, and all of the same mod. An option without a default can't be reset by
// writing a value, so its stored answer is removed first; the defaults are written second, and not
// at all if the first write fails.
Result<void> resetDefaults(const std::vector<SchemaEntry>& entries) {
  const std::string& mod = entries[0].mod;
  Table values = Table::make();
  for (const SchemaEntry& entry : entries) values.set(entry.key, entry.standard);
  const auto forgetTheRest = [&](const Options& options) {
    Table answers = options.table("modOptions"_n).table(mod);
    // Answers under keys that the schema doesn't list are left alone.
    for (const auto& [key, answer] : answers.entries())
      if (std::ranges::count(entries, key.text(), &SchemaEntry::key) && values.get(key).absent()) answers.set(key, {});
    return !answers.absent();
  };
  if (const auto forgotten = changeOptions(forgetTheRest); !forgotten) return forgotten;
  return LauncherMods::setModOptions(mod, values);
}

}  // namespace

void ModOptionRows::begin() {
  waiting_.clear();
  for (const LauncherModRow& mod : LauncherMods::list()) {
    // A mod that names no game, or is enabled for none of those it names, is left out.
    const bool runsSomewhere =
        std::ranges::any_of(mod.manifest.games, [&](const std::string& game) { return mod.enabledByVersion.at(game); });
    if (!mod.manifest.optionsSchema.empty() && runsSomewhere)
      waiting_.push_back({mod.manifest, OptionSchema(Files::game(), mod.manifest)});
  }
}

std::vector<SettingsRow> ModOptionRows::arrived() {
  std::vector<SettingsRow> rows;
  while (!waiting_.empty()) {
    auto& [manifest, schema] = waiting_.front();
    const std::optional<Table> given = schema.poll();
    if (!given) break;  // one that is done waits for those before it
    std::vector<SchemaEntry> entries;
    for (const Table& row : ListOf<Table>(*given))
      if (auto entry = entryOf(manifest.id, row)) entries.push_back(std::move(*entry));
    if (!entries.empty()) {
      rows.push_back({manifest.name});
      std::ranges::transform(entries, std::back_inserter(rows), rowOf);
      rows.push_back({.label = Strings::get("RESET DEFAULTS"), .step = [=](int) { return resetDefaults(entries); }});
    }
    // The last step for a mod, since manifest and schema are references into the element that this
    // destroys.
    waiting_.pop_front();
  }
  return rows;
}

}  // namespace kirvane::launcher
