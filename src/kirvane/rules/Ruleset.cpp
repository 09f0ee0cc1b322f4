/*
 * Picks the set of switches a battle runs under. The dataset's own table of rulesets, when there
 * is one, replaces the built-in pair entirely, and the option, the dataset's default and the
 * faithful set are then tried in that order. The built-in pair is made once per thread on first
 * use.
 */
#include "kirvane/rules/Ruleset.h"

#include "base/Logger.h"
#include "core/Data.h"

namespace kirvane {

const BuiltInRecords& Ruleset::builtIn() {
  static thread_local const BuiltInRecords rulesets = [] {
    BuiltInRecords made;
    for (const bool quirks : {true, false}) {
      const char* name = quirks ? FAITHFUL : MODERN;
      // Switches that are off are stored as false, not left out: some getters, such as
      // residualAfterMove(), read a missing switch as on.
      made.add(name, Table::make({{"name"_n, name},
                                  {"oneIn256Miss"_n, quirks},
                                  {"critUsesBaseSpeed"_n, true},
                                  {"critIgnoresStages"_n, quirks},
                                  {"randMin"_n, LOWEST_FACTOR},
                                  {"randMax"_n, HIGHEST_FACTOR},
                                  {"focusEnergyBug"_n, quirks},
                                  {"enemyUnlimitedPP"_n, quirks},
                                  {"hyperBeamSkipRechargeOnKO"_n, quirks},
                                  {"residualAfterMove"_n, quirks},
                                  {"lostChargeStaysAwayBug"_n, quirks},
                                  {"badgeBoostReapplyBug"_n, quirks ? Value(true) : Value()}}));
    }
    return made;
  }();
  return rulesets;
}

Table Ruleset::allIn(const Table& data) {
  const Table merged = data.table("rulesets"_n);
  return merged.absent() ? builtIn().byId() : merged;
}

Ruleset Ruleset::chosen(const Table& data, const Table& options) {
  const Table all = allIn(data);
  const Value wanted = options.get("ruleset"_n);
  if (const Ruleset found(all.get(wanted)); !found.absent()) return found;
  const std::string fallback = Data(data).constants().get("defaultRuleset"_n).text(FAITHFUL);
  if (wanted.truthy()) Logger::warn("unknown ruleset %s; using %s", wanted, fallback);
  const Ruleset found(all.get(Value(fallback)));
  // Goes to the built-in records, not to `all`, because a dataset's table may lack even the
  // faithful set.
  return found.absent() ? Ruleset(builtIn().byId().get(Value(FAITHFUL))) : found;
}

}  // namespace kirvane
