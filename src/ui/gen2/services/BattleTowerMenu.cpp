/*
 * Repeats one question until the answer is a level group that passes both party checks, or none. A
 * refusal is explained and leads back to the list.
 */
#include "ui/gen2/services/BattleTowerMenu.h"

#include "core/Strings.h"
#include "systems/gen2/BattleTower.h"

namespace kirvane::gen2 {

Value BattleTowerMenu::converse(Dialogue& then) {
  const ListOf<Table> rows(get("rows"_n));
  const Party party = is("party"_n) ? Party(get("party"_n)) : save().party();
  std::vector<std::string> labels;
  for (const Table& row : rows) labels.push_back(Strings::get("LEVEL %d", row.get("level"_n).integer()));
  labels.push_back(Strings::get("CANCEL"));

  // `row` outlives each round, so the list opens again on the level that was just refused.
  for (int row = 1;;) {
    row = then.choose(Strings::get("What level do you\nwant to challenge?"), labels, {8, 0, 12, row}).value_or(0);
    // B gives 0 and CANCEL the row after the last; neither is in `rows`, so both end the talk
    // without a group.
    if (rows.at(row).absent()) return {};
    const int group = rows.at(row).get("group"_n).integer();
    if (BattleTower::levelCheck(party, group)) {
      then.say(Strings::get("One of your party\ntops this level."));
    } else if (const auto mighty = BattleTower::ubersCheck(party, group)) {
      then.say(Strings::get("%s may go\nonly to rooms of\vlevel %d and up.",
                            tell("monName"_n, {*mighty})[0].text(data().speciesName(*mighty)),
                            BattleTower::UBER_MIN_LEVEL));
    } else {
      return group;
    }
  }
}

}  // namespace kirvane::gen2
