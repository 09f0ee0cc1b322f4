/*
 * Sets up a battle between two known battlers, runs actions in it and turns the queued rows into
 * one line of text. check() takes each case through begin(), act() and execute(), and then
 * evaluates its Lua condition. begin() has to come first, as it makes the battle and the Lua
 * globals `a` and `b` that set-ups and conditions use.
 */
#include "battle/moves/MovesTest.h"

#include <sstream>

#include "battle/flow/BattleMenus.h"
#include "battle/moves/BattleActions.h"
#include "battle/picture/Hit.h"
#include "kirvane/Kirvane.h"

namespace kirvane {

namespace {

// An empty result means that the row is not spelled; execute() drops it along with its separator.
std::string spelledRow(const QueueRow& row) {
  const std::string hit = row.hit().absent() ? "" : " " + std::to_string(static_cast<int>(Hit(row.hit()).type()));
  switch (row.type()) {
    case QueueRow::Type::animation:
      return "[" + row.anim() + (row.attackerIsPlayer() ? "" : "*") + (row.animDelayed() ? "!" : "") + hit + "]";
    case QueueRow::Type::hit:
      return "[hit" + hit + "]";
    case QueueRow::Type::drain:
      return "~";
    case QueueRow::Type::wait:
      return "(" + std::to_string(row.wait()) + ")";
    case QueueRow::Type::text: {
      std::string text = row.text();
      std::ranges::replace(text, '\n', ' ');
      return text;
    }
    default:
      return "";
  }
}

}  // namespace

MovesTest::MovesTest() {
  game.globals.meta(Table::make({{"__index"_n, globalNames()}}));
  // Named by their ids, moves appear in the expected rows just as the cases write them.
  game.lua("game.data.text = {} for id, move in pairs(game.data.moves) do move.name = id end");
}

void MovesTest::begin(const std::string& setUp, const std::vector<int>& draws, const std::string& oppClass) {
  // Without this each call would add one more NIBBIN to the party.
  game.lua("game.save.party = {}");
  give("NIBBIN", 50, {"BUMP"});
  oppClass.empty() ? wild("COBBIN", 50, {"BUMP"}) : trainer(oppClass);
  battle->set("rng"_n, dice.rng());
  // `setUp` runs in the same chunk after these presets, so it can overwrite them.
  game.lua(R"(a, b = battle.player, battle.enemy
              for name, each in pairs{A = a, B = b} do
                each.name, each.curTypes, each.xAccuracy, each.mon.level, each.mon.hp = name, {'BIRD'}, true, 50, 160
                for stat in pairs(each.curStats) do each.curStats[stat] = stat == 'hp' and 160 or 100 end
              end )" +
           setUp);
  // Loaded last, so that the draws listed are left for the actions.
  dice.load(draws);
}

std::string MovesTest::execute(const Battler& user, const TurnAction& action) {
  // Emptied so that the rows returned are this action's alone.
  game.lua("battle.queue, battle.nextInsert = {}, 0");
  battle->actions().executeAction(user, battle->lineup().battler(!user.isPlayer()), action);
  std::string rows;
  for (const QueueRow& row : battle->queueState().rows())
    if (const std::string one = spelledRow(row); !one.empty()) rows += (rows.empty() ? "" : " | ") + one;
  return rows;
}

std::string MovesTest::act(const std::string& actions) {
  std::string rows;
  std::istringstream words(actions);
  for (std::string word; words >> word;) {
    const Battler user = battle->lineup().battler(word[0] == 'a');
    // Slot 1 is filled anew for each word that names a move, so a repeated move does not carry
    // over a used slot.
    if (word.size() > 1) user.curMoves().set(1, Kirvane::freshSlot(game.data(), word.substr(2)));
    rows = execute(user, word.size() > 1 ? TurnAction(user.curMoves().at(1)) : battle->menus().lockedAction(user));
  }
  return rows;
}

void MovesTest::check(std::initializer_list<Case> cases) {
  for (const Case& each : cases) {
    SCOPED_TRACE(std::string(each.actions) + " after: " + each.setUp);
    begin(each.setUp, each.draws);
    const std::string rows = act(each.actions), expected = each.rows;
    // Without the dots the match is exact, so an expected "" means that no row was spelled.
    if (expected.starts_with("..."))
      EXPECT_THAT(rows, testing::EndsWith(expected.substr(3)));
    else
      EXPECT_EQ(rows, expected);
    EXPECT_TRUE(holds(each.afterwards)) << each.afterwards << ", with HP " << player().mon().hp() << " and "
                                        << enemy().mon().hp();
    if (each.asked) {
      EXPECT_EQ(dice.asked(), each.asked);
    }
  }
}

}  // namespace kirvane
