/*
 * Describes the records that battle rules are made of, from the type chart and statuses to balls,
 * trainer AI and growth curves. Most are plain lists of fields, many of them optional functions
 * that a mod supplies. Two need more: the type chart has its own writer, which turns records by id
 * into a list of matchups and a table of types, and growth rates are tried out by calling them.
 */
#include <cmath>

#include "base/Merge.h"
#include "base/ModCode.h"
#include "mods/catalogue/Catalogue.h"
#include "mods/content/Registry.h"

namespace kirvane::schema {

namespace {

// "FIRE>GRASS" is a matchup, and any other id a type.
std::optional<std::pair<std::string, std::string>> matchupOf(const std::string& id) {
  const size_t mark = id.find('>');
  // Exactly one mark with text on both sides is needed. "FIRE>", ">GRASS" and "A>B>C" all give
  // nothing, so the caller takes them for types.
  if (mark == id.npos || mark == 0 || mark + 1 == id.size() || mark != id.rfind('>')) return std::nullopt;
  return std::pair(id.substr(0, mark), id.substr(mark + 1));
}

ContentProblems writeTypeChart(Table node, const Registry& registry) {
  ContentProblems problems;
  Table matchups = Table::make(), types = Table::make();
  for (const std::string& id : registry.writtenIds()) {
    const Value value = registry.get(id);
    // An id may have been written and yet have no record any more; it is passed over without a
    // problem.
    if (value.absent()) continue;
    if (!isPlainTable(value)) {
      problems.push_back(unplaced(registry, id));
    } else if (const auto sides = matchupOf(id)) {
      // Copied, because the two sides are added to the row and must not end up in the registry's
      // own record. "FIRE>GRASS" becomes a row with attacker FIRE and defender GRASS beside its
      // multiplier.
      Table row(Merge::deepCopy(value));
      row.set("attacker"_n, sides->first);
      row.set("defender"_n, sides->second);
      matchups.append(row);
    } else {
      types.set(Value(id), value);
    }
  }
  // Both tables are replaced whole, so a matchup or type that is not among the written ids is gone
  // from the chart afterwards.
  node.set("matchups"_n, matchups);
  node.set("types"_n, types);
  return problems;
}

// The chart is a list, so its rows have ids only once the engine has registered them all.
RegistrySpec typeChartSpec() {
  const FieldType type = rec({{"name", opt(str)}, {"category", oneOf({"physical", "special"})}, {"index", opt(byte)}});
  // As in the other unions, the shape is not tied to the id. The base functions report no records
  // at all, so what the registry knows of the chart has to be registered.
  return {.value = anyOf({rec({{"multiplier", integer(0)}}), type}),
          .baseAt = [](const Table&, const std::string&) { return Value(); },
          .baseIds = [](const Table&) { return std::vector<std::string>(); },
          .write = writeTypeChart};
}

FieldType statusRecord() {
  return fields({
      {"id", opt(str)},
      {"label", str},
      {"hudLabel", opt(str)},
      {"canInflict", opt(fn)},
      {"onInflict", opt(fn)},
      {"beforeMove", opt(fn)},
      {"beforeMovePriority", opt(integer(0))},
      {"residual", opt(fn)},
      {"catchBonus", opt(byte)},
      {"shakeBonus", opt(byte)},
      {"statPenalty", opt(rec({{"stat", str}, {"div", integer(1)}}))},
      {"cureOnSwitch", opt(boolean)},
  });
}

FieldType ballRecord() {
  return fields({
      {"randMax", byte},
      {"hpFactor", opt(integer(1))},
      {"wobbleFactor", opt(integer(1))},
      {"autoCatch", opt(boolean)},
      {"flicker", opt(boolean)},
      {"tossAnim", opt(str)},
      {"attempt", opt(fn)},
  });
}

FieldType aiRecord() {
  // Both ends are allowed, so 256 passes here although it would not fit a byte.
  const FieldType outOf256 = integer(0, 256);
  return fields({
      {"kind", opt(oneOf({"class", "layer", "brain"}))},
      {"uses", opt(integer(0))},
      {"chance", opt(outOf256)},
      {"item", opt(itemId)},
      {"switch", opt(boolean)},
      {"switchChance", opt(outOf256)},
      {"switchBelow", opt(integer(1))},
      {"hpBelow", opt(integer(1))},
      {"onStatus", opt(boolean)},
      {"score", opt(fn)},
      {"choose", opt(fn)},
      {"brain", opt(fn)},
  });
}

// A curve that raises or gives no numbers passes here: play falls back on ours for it.
std::string curveGrows(const std::string&, const Value& value) {
  const Function curve(Table(value).get("expForLevel"_n));
  try {
    // Only levels 1 and 2 are compared. A cubic curve gives 1 and 8 and passes, a constant one
    // gives 5 and 5 and is refused, and one that turns flat at level 3 goes unnoticed. NAN stands
    // in for what is not a number, and as comparing it yields false, such a curve passes.
    const double first = ModCode::run(curve, {1})[0].number(NAN), second = ModCode::run(curve, {2})[0].number(NAN);
    return second <= first ? "expForLevel must increase with level" : "";
  } catch (const std::exception&) {
    return "";
  }
}

}  // namespace

void Catalogue::addBattleRules() {
  add("type_chart", typeChartSpec());
  add("statuses", {.value = statusRecord()});
  add("move_effects",
      {.value = fields(
           {{"kind", oneOf({"primary", "secondary", "full"})}, {"accuracyChecked", opt(boolean)}, {"run", opt(fn)}})});
  add("item_effects",
      {.value =
           fields({{"use", fn}, {"needsTarget", opt(boolean)}, {"battle", opt(boolean)}, {"field", opt(boolean)}})});
  add("balls", {.value = ballRecord()});
  add("rulesets", {.value = fields({{"name", str}})});
  add("ai_classes", {.value = aiRecord()});
  add("evolution_methods", {.value = fields({{"check", fn}, {"describe", opt(fn)}})});
  // The field check only sees that there is a function; the extra check calls it, so the mod's
  // code runs during validation.
  add("growth_rates", {.value = fields({{"expForLevel", fn}}), .extra = curveGrows});
  add("link_fields", {.value = fields({{"rev", anyOf({integer(0), str})}, {"pack", opt(fn)}, {"unpack", opt(fn)}})});
}

}  // namespace kirvane::schema
