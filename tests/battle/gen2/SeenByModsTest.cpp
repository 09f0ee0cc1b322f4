/*
 * Checks how a mod sees a battle and acts in it. The API takes a snapshot of the topmost screen
 * and the battle, and a submitted intent must carry the revision of the snapshot it was made from.
 * A small Lua table stands in for the battle screen and records the slot it is told to choose.
 */
#include "battle/gen2/SeenByMods.h"

#include "Duel.h"
#include "base/Tables.h"
#include "battle/BattleAPI.h"
#include "core/StateStack.h"
#include "support/TestGame.h"

namespace kirvane::gen2 {

TEST_F(Duel, AModSeesTheBattleAndChoosesThroughItsScreen) {
  TestGame game(data, save);
  save.set("inventory"_n, literal("{VOSK_BALL = 2, POTION = 1}"));
  const auto api = Held<BattleAPI>::make(game, battleSeenByMods);
  EXPECT_TRUE(api->snapshot().absent());

  Table screen = literal(R"({screenId = 'Gen2BattleState', phase = 'moves', catchChance = function() return 12 end,
                             chooseMove = function(self, slot) self.chosen = slot return true end})");
  screen.set("battle"_n,
             begin(Table::list({monster("FERNYX", 9, {"BUMP", "GROWL"})}), monster("NIBBIN", 6, {})).face());
  game.stack().push(screen);
  Volatile::of(battle().player()).disabled() = "BUMP";
  const Table seen = api->snapshot();
  EXPECT_EQ(seen.get("prompt"_n).text(), "moves");
  // Of the two things in the bag only one is listed, and its chance of 12 comes from the screen's
  // own function.
  ASSERT_EQ(seen.table("items"_n).length(), 1);
  EXPECT_EQ(seen.table("items"_n).table(1).get("catchChance"_n).integer(), 12);

  // Returns the reason for a refusal, or nothing if the intent was accepted. The revision stays
  // that of the first snapshot, so after one accepted move the next is stale.
  const auto refusal = [&](const std::string& intent) {
    return api->submit(with(literal("{" + intent + "}"), {{"revision"_n, seen.get("revision"_n)}})).message();
  };
  EXPECT_EQ(refusal("id = 1, kind = 'menu', choice = 'run'"), "battle menu is not active");
  EXPECT_EQ(refusal("id = 1, kind = 'move', slot = 1"), "move is disabled");
  EXPECT_EQ(refusal("id = 1, kind = 'move', slot = 2"), "");
  EXPECT_EQ(screen.get("chosen"_n).integer(), 2);
  EXPECT_EQ(refusal("id = 2, kind = 'move', slot = 2"), "stale battle context");

  const int before = api->snapshot().get("revision"_n).integer();
  // A change made to the battle directly, without any intent, has to raise the revision too.
  battle().enemy().hp(1);
  EXPECT_GT(api->snapshot().get("revision"_n).integer(), before);
  game.stack().push(literal("{screenId = 'Gen2PartyMenu'}"));
  EXPECT_EQ(api->snapshot().get("prompt"_n).text(), "party");
}

}  // namespace kirvane::gen2
