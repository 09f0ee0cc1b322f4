/*
 * Keeps the matchups of one dataset, grouped by attacking type, and answers how strongly a move's
 * type hits a list of defending types. load() fills the chart that the lookups share, and a pair
 * without a row is neutral. Names and categories fall back on the built-in types.
 */
#include "kirvane/rules/TypeChart.h"

#include <algorithm>
#include <climits>
#include <map>

#include "base/Record.h"
#include "base/Tables.h"
#include "kirvane/rules/MoveDef.h"

namespace kirvane {

namespace {

struct Matchup : Record {
  using Record::Record;
  static std::vector<Matchup> allIn(const Table& data) {
    return recordsOf<Matchup>(data.table("type_chart"_n).table("matchups"_n));
  }
  std::string attacker() const { return get("attacker"_n).text(); }
  std::string defender() const { return get("defender"_n).text(); }
  // A missing multiplier is neutral, and a negative one counts as 0, no effect.
  int multiplier() const { return std::max(0, get("multiplier"_n).integer(TypeChart::NEUTRAL)); }
};

struct ChartRow {
  std::string defender;
  int multiplier;
};

struct LoadedChart {
  std::map<std::string, std::vector<ChartRow>, std::less<>> byAttacker;
  Table types;
};
std::optional<LoadedChart> loadedChart;

// The result points into the loaded chart and holds only until the next load. A type without rows
// gets the shared empty list.
const std::vector<ChartRow>& rowsAgainst(std::string_view moveType) {
  static const std::vector<ChartRow> none;
  if (!loadedChart) throw Error("TypeChart.load not called");
  const auto found = loadedChart->byAttacker.find(moveType);
  return found == loadedChart->byAttacker.end() ? none : found->second;
}

// Falls back field by field: a dataset's type that gives only a name still takes its category from
// the built-in one.
std::optional<std::string> typeField(std::string_view type, const Name& field) {
  for (const Table& types : {loadedChart ? loadedChart->types : Table(), TypeChart::types().byId()})
    if (const Value value = types.table(Value(type)).get(field); value.kind() == Kind::text) return value.text();
  return std::nullopt;
}

}  // namespace

void TypeChart::load(const Table& data) {
  LoadedChart chart{.types = data.table("type_chart"_n).table("types"_n)};
  for (const Matchup& row : Matchup::allIn(data))
    chart.byAttacker[row.attacker()].push_back({row.defender(), row.multiplier()});
  // The chart is built aside and swapped in whole, so a failure while reading leaves the former
  // one in place.
  loadedChart = std::move(chart);
}

std::optional<std::string> TypeChart::category(std::string_view type) {
  return typeField(type, "category"_n);
}

std::string TypeChart::displayName(std::string_view type) {
  return typeField(type, "name"_n).value_or(std::string(type));
}

// Unlike effectiveness(), this keeps both of two rows for the same pair.
std::vector<int> TypeChart::rows(std::string_view moveType, const Table& defenderTypes) {
  std::vector<int> multipliers;
  for (const ChartRow& row : rowsAgainst(moveType))
    if (isListed(defenderTypes, row.defender)) multipliers.push_back(row.multiplier);
  return multipliers;
}

int TypeChart::effectiveness(std::string_view moveType, const Table& defenderTypes) {
  const std::vector<ChartRow>& all = rowsAgainst(moveType);
  int64_t value = NEUTRAL;
  for (const Value& type : ListOf<Value>(defenderTypes)) {
    // Of two rows for one pair, the later holds.
    const auto row = std::ranges::find(all.rbegin(), all.rend(), type.text(), &ChartRow::defender);
    // In tenths, 20 and then 5 give 10 again, while 5 and 5 give 2, as each step rounds down. The
    // cap keeps large multipliers within an int.
    if (row != all.rend()) value = std::min<int64_t>(value * row->multiplier / NEUTRAL, INT_MAX);
  }
  return static_cast<int>(value);
}

const BuiltInRecords& TypeChart::types() {
  static thread_local const BuiltInRecords records = [] {
    BuiltInRecords made;
    const auto add = [&](const char* category, std::initializer_list<std::string> ids) {
      for (const std::string& id : ids)
        made.add(id, Table::make({{"name"_n, id == "PSYCHIC_TYPE" ? "PSYCHIC" : id}, {"category"_n, category}}));
    };
    add(MoveDef::PHYSICAL, {"NORMAL", "FIGHTING", "FLYING", "POISON", "GROUND", "ROCK", "BUG", "GHOST"});
    add(MoveDef::SPECIAL, {"FIRE", "WATER", "GRASS", "ELECTRIC", "PSYCHIC_TYPE", "ICE", "DRAGON"});
    return made;
  }();
  return records;
}

// Reads the given dataset directly, so it needs no load and leaves the loaded chart alone.
BuiltInRecords TypeChart::builtIn(const Table& data) {
  BuiltInRecords records;
  for (const auto& [id, type] : types().inOrder()) records.add(id, type);
  for (const Matchup& row : Matchup::allIn(data))
    records.add(row.attacker() + ">" + row.defender(), Table::make({{"multiplier"_n, row.multiplier()}}));
  return records;
}

}  // namespace kirvane
