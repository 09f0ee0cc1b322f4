/*
 * Checks that menus marked read-only send requests instead of changing the save. `asking` puts a
 * reporting callback under each request's name, the buttons are played as in the offline tests,
 * and `told()` then shows which request went out with which arguments. Most tests also look at the
 * party or pack afterwards, because it has to stay as it was until a server answers.
 */
#include "ui/gen2/menus/MenusTest.h"

namespace kirvane::gen2 {
namespace {

using testing::HasSubstr;

// Where a game server owns party and pack, the menus ask for what offline ones do.
class Gen2ServedMenus : public MenusTest {
 protected:
  // Changes and returns the table it was given. Each callback reports under the name of its own
  // request, so the expected texts begin with that name.
  Table asking(Table options, std::initializer_list<const char*> requests) {
    options.set("readOnly"_n, true);
    for (const char* request : requests) options.set(Value(request), teller(request));
    return options;
  }
};

TEST_F(Gen2ServedMenus, ThePartyAsksForFieldMovesOrderAndHeldItems) {
  // The ids stand in the order of the party: 11 is slot 1 and 12 is slot 2. An intent appears as a
  // row in the submenu of the monster whose id it carries.
  const Table options = asking(
      record(R"(submenu = true, authorityKirvaneIds = {11, 12, 13}, authorityFieldIntents = {
      {intent_id = 'a', action = 'cut', kirvane_id = 11, enabled = true},
      {intent_id = 'b', action = 'surf', kirvane_id = 11, enabled = false, refusal = 'No water.'},
      {intent_id = 'c', action = 'fly', kirvane_id = 12, enabled = true, target_ref = 'flypoint:1'},
      {intent_id = 'd', action = 'fly', kirvane_id = 12, enabled = true, target_ref = 'flypoint:2'},
      {intent_id = 'e', action = 'milk_drink', kirvane_id = 12, enabled = true}})"),
      {"authorityReorder", "authorityHeldItems", "authorityFieldAction", "authorityFieldFly", "authorityFieldHeal"});
  visit("Gen2PartyMenu", options);
  choose("A");
  EXPECT_TRUE(looksLike(frame(), "gen2-party-of-a-server"));
  choose("A");
  EXPECT_THAT(told(), HasSubstr("authorityFieldAction a 11"));
  EXPECT_THAT(choose("AdA"), HasSubstr("No water."));
  // Two field moves come first in this submenu, which puts the held item in the fifth row and the
  // change of places in the fourth.
  choose("AddddA");
  EXPECT_THAT(told(), HasSubstr("authorityHeldItems 1"));
  choose("AdddAdA");
  EXPECT_THAT(told(), HasSubstr("authorityReorder 1 2"));
  EXPECT_EQ(member(1).species(), "FERNYX") << "the order is the server's";
  choose("AA");
  EXPECT_THAT(told(), HasSubstr("authorityFieldFly"));
  // Milk is the second row although two flights precede it in the list: intents of the same action
  // share a row.
  choose("AdA");
  EXPECT_THAT(told(), HasSubstr("authorityFieldHeal"));

  visit("Gen2PartyMenu", asking(record("submenu = true, selectionOnly = true"), {"authorityChoose"}));
  // With `selectionOnly` a single A asks at once, in spite of `submenu`. The slot is 2 because the
  // cursor is remembered from the menu before.
  choose("A");
  EXPECT_THAT(told(), HasSubstr("authorityChoose 2"));
}

TEST_F(Gen2ServedMenus, ThePackAsksAndKeepsWhatItHas) {
  bag().add("POTION", 5);
  const Table options = asking(record("authorityCanUse = function() return true end, "
                                      "authorityCanToss = function(item) return item == 'POTION' end"),
                               {"authorityUse", "authorityToss"});
  visit("Gen2PackMenu", options);
  choose("AA");
  EXPECT_THAT(told(), HasSubstr("authorityUse POTION"));
  // TOSS is one row down here and two in the offline pack, as no request for giving was supplied.
  choose("AdA uA uA");
  EXPECT_THAT(told(), HasSubstr("authorityToss POTION 2"));
  EXPECT_EQ(bag().count("POTION"), 5);
}

TEST_F(Gen2ServedMenus, AnItemToHoldIsAskedFor) {
  bag().add("BERRY");
  bag().add("POTION");
  // Joins the texts on the screen with the requests sent, so one match can cover a refusal and the
  // request that follows it.
  const auto change = [&](const char* buttons) {
    visit("Gen2HeldItemMenu", asking(record("slot = 1, authorityCanGive = function(item) return item == 'BERRY' end"),
                                     {"authorityChange"}));
    const std::string said = choose(buttons);
    return said + told();
  };
  EXPECT_THAT(change("AdAuA"), testing::AllOf(HasSubstr("can't be"), HasSubstr("authorityChange give BERRY")));
  // Set by hand, since the request before it gave nothing; only a holder can be asked to swap or
  // take.
  member(1).item("POTION");
  EXPECT_THAT(change("AAA"), HasSubstr("authorityChange swap BERRY"));
  EXPECT_THAT(change("dA"), HasSubstr("authorityChange take"));
  EXPECT_EQ(member(1).item(), "POTION");
}

TEST_F(Gen2ServedMenus, AMoveThatCantBeChosenIsRefused) {
  Table options = record("canChoose = function(slot) return slot == 2 end");
  options.set("mon"_n, member(1));
  for (const char* request : {"onRefuse", "onChoose"}) options.set(Value(request), teller(request));
  visit("Gen2MoveDeleter", options);
  // The refused first move leaves the screen open, so the same visit can go on to the second.
  choose("AdA");
  EXPECT_THAT(told(), testing::AllOf(HasSubstr("onRefuse 1"), HasSubstr("onChoose 2")));
}

}  // namespace
}  // namespace kirvane::gen2
