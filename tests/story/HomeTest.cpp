/*
 * Tests the home town, the mother's healing and the late fight with the professor, using TestWorld
 * and the practice data directly instead of the StoryTest fixture. The fixture registers the base
 * scripts, and talkTo then puts one character on a map and starts the conversation, whose text
 * read collects. Some tests replace the start_battle command to control the outcome; one leaves
 * the real battle in place.
 */
#include <gmock/gmock.h>

#include "kirvane/Kirvane.h"
#include "kirvane/Save.h"
#include "script/MapScripts.h"
#include "story/BaseScripts.h"
#include "support/Practice.h"
#include "support/TestWorld.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

struct HomeTest : testing::Test, TestWorld {
  HomeTest() : TestWorld(practice::dataset()) { registerBaseScripts(); }

  void talkTo(const std::string& mapId, const std::string& name) {
    // Replaces the toggles of the whole save so that the character is shown, and must come before
    // the map is entered. Both names are pasted in as Lua table keys, so they have to be valid
    // identifiers.
    lua("game.save.objectToggles = {" + mapId + " = {" + name + " = true}}");
    enter(mapId, {3, 6});
    // If no character has this name nothing is started and no error is raised.
    lua("for _, npc in ipairs(ow.npcs) do if npc.def.name == '" + name + "' then ow:talkTo(npc) end end");
  }
};

TEST_F(HomeTest, EachBootBeginsWithFreshScripts) {
  // Leaves a mark on one script table and attaches another edition; registering again must drop
  // both, as scripts are shared beyond a single world.
  MapScripts::get(data(), "WISKET_TOWN").set("visited"_n, true);
  MapScripts::attachBase("OTHER_EDITION", Table::make());
  registerBaseScripts();
  EXPECT_TRUE(MapScripts::get(data(), "WISKET_TOWN").get("visited"_n).absent());
  EXPECT_TRUE(MapScripts::get(data(), "OTHER_EDITION").absent());
}

TEST_F(HomeTest, TheMotherHealsBehindAWhiteVeilOnceThereIsAPartner) {
  Monster partner = Kirvane::make(data(), "KINDLET", 5);
  partner.hp(1);
  Save(save()).party().append(partner);
  talkTo("OXAS_HOUSE", "OXAS_HOUSE_MOTHER");
  EXPECT_THAT(read(), HasSubstr("pillow"));
  EXPECT_EQ(partner.hp(), 1);

  lua("game.save.flags.EVENT_HAS_PARTNER = true");
  talkTo("OXAS_HOUSE", "OXAS_HOUSE_MOTHER");
  // Stops at the very press that heals, since the veil must be fully white at that moment. The
  // limit keeps a missing heal from looping forever.
  for (int i = 0; i < 1000 && partner.hp() == 1; i++) press(Button::a);
  EXPECT_TRUE(lua("return ow.fadeOverlay.alpha == 1 and ow.fadeOverlay.color == 'white'").isTrue());
  EXPECT_THAT(read(), HasSubstr("see|the world"));
}

TEST_F(HomeTest, TheProfessorWarnsAndFightsAChampionUntilHeHasLost) {
  lua("game.data.commands = {start_battle = function(ctx, _, _, party) tell(party) ctx.lastBattleResult = result end}");
  struct Case {
    const char *change, *says, *party;
  };
  for (const Case& c :
       {Case{"", "Not another step!", ""}, Case{"flags.EVENT_HAS_PARTNER = true", "Tall grass", ""},
        Case{"flags.EVENT_CHAMPION_TULM_BEATEN = true result = 'lose'", "One battle!", "1"},
        Case{"flags.EVENT_PARTNER_IS_RIPPLIN = true", "One battle!", "2"},
        Case{"flags.EVENT_PARTNER_IS_SPRIGGLE = true result = 'win'", "Splendid", "3"}, Case{"", "Tall grass", ""}}) {
    lua(std::string("local flags = game.save.flags ") + c.change);
    talkTo("WISKET_TOWN", "WISKET_TOBRIN");
    EXPECT_THAT(read(), HasSubstr(c.says));
    EXPECT_EQ(told(), c.party);
  }
}

TEST_F(HomeTest, TheProfessorsFightIsARealOneThatSendsTheLoserHome) {
  // A single level 5 partner loses this fight, so the player must wake at lastHeal and the win
  // must not be recorded.
  Save(save()).party().append(Kirvane::make(data(), "KINDLET", 5));
  lua("game.save.flags = {EVENT_CHAMPION_TULM_BEATEN = true} game.save.lastHeal = {map = 'CRESS_LANE', x = 10, y = 2}");
  talkTo("WISKET_TOWN", "WISKET_TOBRIN");
  read();
  EXPECT_EQ(where(), "CRESS_LANE 10,2 down");
  EXPECT_TRUE(lua("return game.save.flags.EVENT_TOBRIN_BEATEN").absent());
}

TEST_F(HomeTest, AChallengeThatNoBattleFollowsWinsNothing) {
  // This command entry runs no battle and leaves no result, which must not be taken for a win.
  lua("game.save.flags = {EVENT_CHAMPION_TULM_BEATEN = true, EVENT_PARTNER_IS_SPRIGGLE = true}"
      "game.data.commands = {start_battle = {}}");
  talkTo("WISKET_TOWN", "WISKET_TOBRIN");
  EXPECT_THAT(read(), testing::EndsWith("One battle!"));
  EXPECT_TRUE(lua("return game.save.flags.EVENT_TOBRIN_BEATEN").absent());
}

}  // namespace
}  // namespace kirvane
