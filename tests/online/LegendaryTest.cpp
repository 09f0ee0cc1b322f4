/*
 * Feeds the client messages about the escort in Brennock and about a legendary that another player
 * has claimed. Each starts from a valid message; tell applies the changes to it and returns the
 * failure, or an empty text if the client took it. The tests then look at the stack of screens,
 * the battle and the holdings, to see that a claim closes the fight and keeps what the server has
 * saved, and that nothing is applied twice.
 */
#include "OnlineGame.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::online {
namespace {

constexpr auto ESCORT =
    "{'type':'brennock_escort_state','phase':'started','map_id':'BRACKWELL_CITY','source_id':'BRACKWELL_CITY_obj_5',"
    "'start_x':35,'start_y':17,'destination_x':11,'destination_y':18,'guy_head_start':1,'player_steps':['up','left'],"
    "'guy_steps':['left']}";
constexpr auto CLAIM =
    "{'type':'legendary_claimed','encounter_id':@,'legendary_event_id':'e','legendary_key':'K','species_id':150,"
    "'reason':'claimed_by_other','winner_player_id':2,'winner_name':'BO','party_checkpointed':false,"
    "'item_balance':{'item_key':'VOSK_BALL','amount':4}}";
constexpr auto WILD =
    "{'type':'battle_state','encounter_id':@,'kind':'command','messages':[],'view':{'revision':1,'party':[],"
    "'evolution_history':[],'enemy':{'species_id':7,'level':70,'hp':5,'max_hp':9}}}";

class Legendary : public OnlineGame {
 protected:
  // Gives the changes that turn CLAIM into one with a saved party of two, both at the given
  // revision.
  std::string checkpoint(int revision) {
    std::string party = "party_checkpointed=true; evolution_history=[]; money=3000; party=[" +
                        wireMon("'kirvane_id':11,'party_slot':0,'slot_index':0", 4, 9) + "," +
                        wireMon("'kirvane_id':12,'party_slot':1,'slot_index':1", 1, 5) + "]";
    // The searched text is 20 characters long, which is what replace takes out. Moving on by one
    // after each hit matters: with revision 1 the same place would otherwise be found forever.
    for (size_t at = 0; (at = party.find("'runtime_revision':1", at)) != party.npos; at++)
      party.replace(at, 20, "'runtime_revision':" + std::to_string(revision));
    return party;
  }
  int count(const char* item) { return client.holdings().count(item); }
};

TEST_F(Legendary, TheGuideIsOnlyAnnounced) {
  const int screens = game.stack().count();
  const Fault cases[] = {{"", ""},
                         {"phase='waiting'", "Brennock escort state is invalid"},
                         {"source_id='BRACKWELL_CITY_obj_4'", "Brennock escort state is invalid"},
                         {"start_x=34", "Brennock escort route is invalid"},
                         {"destination_x=12", "Brennock escort route is invalid"},
                         {"player_steps=[]", "Brennock player route is invalid"},
                         {"guy_steps=['in']", "Brennock youngster route is invalid"},
                         {"guy_head_start=2", "Brennock youngster head start is invalid"},
                         {"money=1", "Brennock escort start has an unexpected field: money"}};
  for (const auto& [changes, failure] : cases) EXPECT_EQ(tell(ESCORT, changes), failure) << changes;
  // The route belongs to the start alone, so the later phases come without it. A completed escort
  // must still name the agreed destination, while an aborted one may end elsewhere.
  const std::string later = "start_x=null; start_y=null; guy_head_start=null; player_steps=null; guy_steps=null;";
  EXPECT_EQ(tell(ESCORT, later + "phase='completed'"), "");
  EXPECT_EQ(tell(ESCORT, later + "phase='aborted'; destination_x=1"), "");
  EXPECT_EQ(tell(ESCORT, later + "phase='completed'; destination_x=1"), "Brennock escort destination is invalid");
  EXPECT_EQ(game.stack().count(), screens);
}

TEST_F(Legendary, AClaimEndsTheFightWhereverItsScreenLies) {
  EXPECT_EQ(tell(WILD), "");
  // Puts a box above the battle's screen. The claim has to take out the screen underneath and
  // leave the box, so the count drops by exactly one.
  client.say("Hello.");
  const int screens = game.stack().count();
  EXPECT_EQ(tell(CLAIM), "");
  EXPECT_EQ(game.stack().count(), screens - 1);
  EXPECT_FALSE(client.battles().isOpen());
  EXPECT_EQ(count("VOSK_BALL"), 4);
  // Without a saved party the claim may not bring money, and with the flag set it may not leave
  // the party out. Both directions are checked.
  const Fault faults[] = {
      {"money=3000", "uncheckpointed legendary abort exposed persistent battle state"},
      {"winner_name=''", "legendary claim message is invalid"},
      {"item_balance.amount=-1", "legendary item balance is invalid"},
      {"party_checkpointed=true", "legendary claim omitted its committed party checkpoint or evolution history"},
      {"boast='x'", "legendary claim message has an unexpected field: boast"}};
  for (const auto& [changes, failure] : faults) EXPECT_EQ(tell(CLAIM, changes), failure) << changes;
}

TEST_F(Legendary, WhatTheFightHasDoneToThePartyStays) {
  EXPECT_EQ(tell(CLAIM, checkpoint(2)), "");
  EXPECT_EQ(client.holdings().roster().party.at(0).runtimeRevision, 2);
  const int screens = game.stack().count();
  // The repeated claim must match what was taken the first time. It then adds no screen, but a
  // ball count of 9 instead of 4 is refused.
  EXPECT_EQ(tell(CLAIM, checkpoint(2)), "");  // told again
  EXPECT_EQ(game.stack().count(), screens);
  EXPECT_EQ(tell(CLAIM, checkpoint(2) + "; item_balance.amount=9"), "recovered legendary item balance is inconsistent");
  EXPECT_NE(tell(CLAIM, checkpoint(4)), "");
}

}  // namespace
}  // namespace kirvane::online
