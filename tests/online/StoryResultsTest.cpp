/*
 * Checks how answers of the authority are compared with the save and then written into it, for
 * party order, healing, names, story items, money and new party members. Most tests build one
 * valid answer, show that small changes to it are refused, and only then let it through, so the
 * refusals must leave the save as it was. An empty string from tell means accepted, and read
 * returns the text that the player is shown. Telling an answer again under the same operation id
 * is different from tellAnew, which stands for another operation.
 */
#include "ResultsGame.h"
#include "core/Flags.h"

namespace kirvane::online {
namespace {

TEST_F(Results, ANewOrderExchangesTwoPlacesInTheParty) {
  // The answer is compared with this request, so it has to be under way before any answer is told.
  ASSERT_EQ(client.requests().reorder(Party(), 1, 2), AWAITED);
  // Slots in the message count from 0 and positions in the party from 1: the first entry moves to
  // slot 1 and the second to slot 0. Both slot fields change together, and nothing else in an
  // entry may.
  const std::string answer = "{'type':'party_reorder_state'," + operation() +
                             "'kirvane_id':11,'target_kirvane_id':12,'applied':true,'reason':'applied','party':" +
                             listed("party",
                                    "party.1.party_slot=1;party.1.slot_index=1;party.2.party_slot=0;"
                                    "party.2.slot_index=0") +
                             "}";
  // A refused reorder must leave the slots alone, so applied=false together with exchanged slots
  // is a contradiction.
  expectRefusals(answer, {{"party.1.runtime_revision=9", "party reorder changed stable Kirvane state"},
                          {"applied=false;reason='busy'", "party reorder changed an unexpected stable slot"},
                          {"party.1.kirvane_id=13", "party reorder introduced a Kirvane identity"}});
  // Taken before the answer, at position 2. Afterwards position 1 must be this very object, not an
  // equal copy.
  const Monster second = save().party().at(2);
  ASSERT_EQ(tell(answer), "");
  EXPECT_TRUE(save().party().at(1).is(second));  // for a menu that holds it
}

TEST_F(Results, AHealRestoresTheWholePartyWhereThePlayerStands) {
  // The same cell and facing as the player has now. A heal happens on the spot, so any other
  // position for this map is refused.
  const std::string location =
      "{'world_id':'w','zone_id':'WISKET_TOWN','shard_id':'s','x':5,'y':6,'facing':'down','server_tick':101,"
      "'repel_steps':0,'travel_mode':'walk','visited_zones':['WISKET_TOWN'],'field_story_flags':{}}";
  // The full power points of the first move of the first member, written below for both members.
  const int pp = full(save().party().at(1).moves().at(1).id());
  std::string healed;
  // Builds the changes for both members from the save itself: hit points at their own maximum, and
  // the first move refilled. Any other value, or any other field such as level, lies outside a
  // heal.
  for (const int position : {1, 2}) {
    const std::string state = "party." + std::to_string(position) + ".gen1.";
    healed += state + "current_hp=" + std::to_string(save().party().at(position).maxHp()) + ";" + state +
              "moves.1.pp=" + std::to_string(pp) + ";";
  }
  const std::string answer =
      "{'type':'heal_state','operation_id':@,'map_id':'WISKET_TOWN','source_id':'NURSE',"
      "'applied':true,'healed_count':2,'location':" +
      location + ",'party':" + listed("party", healed + "party.1.runtime_revision=2;party.2.runtime_revision=2") + "}";
  // Three things must agree: the healed members, their raised revisions and healed_count. Two
  // revisions with a count of 1 fail, and so does a member that was healed while its revision
  // stayed at 1.
  expectRefusals(answer, {{"healed_count=1", "party heal revision count is inconsistent"},
                          {"applied=false", "authoritative party heal result is invalid"},
                          {"party.1.level=10", "party heal changed fields outside the canonical heal"},
                          {"party.1.gen1.moves.1.pp=1", "party heal changed fields outside the canonical heal"},
                          {"party.1.runtime_revision=1", "party heal changed a Kirvane without a revision"},
                          {"location.x=6", "same-map authority commit changed player location"}});
  // The refused answers above have left no fence behind; the accepted one sets it, as checked at
  // the end.
  EXPECT_FALSE(client.fence().location);
  const Monster second = save().party().at(2);
  ASSERT_EQ(tell(answer), "");
  EXPECT_NE(read(), "");
  EXPECT_TRUE(save().party().at(2).is(second));  // for a menu that holds it
  // Read through the handle taken before the answer, which shows that the member was updated in
  // place.
  EXPECT_EQ(second.moves().at(1).pp(), pp);
  EXPECT_TRUE(save().get("usedVoskcenter"_n).isTrue());
  EXPECT_EQ(game.where(), "WISKET_TOWN 5,6 down");
  EXPECT_TRUE(client.fence().location);

  ASSERT_EQ(tell(answer, "idempotent=true"), "");  // the server says it again, and the player has read it
  // A repeat marked idempotent is accepted but shows no text, or the player would have to dismiss
  // the same message twice.
  EXPECT_EQ(read(), "");
}

TEST_F(Results, ANewNameIsAllThatTheNameRaterChanges) {
  // An answer that was refused may be another when the same offer comes again.
  ASSERT_TRUE(client.requests().sendKirvaneRename(AN_ID, 11, "BA"));
  // The rejection carries no operation id, only a reason. It ends the request for Kirvane 11, so
  // that another can be sent.
  ASSERT_EQ(tell("{'type':'request_rejected','reason':'authority_operation_busy'}"), "");
  read();
  // Opened under the same id as before, but the next request names Kirvane 12 and BO; the answer
  // has to fit that one and not the first.
  client.offers().open("kirvane_rename", AN_ID);
  ASSERT_TRUE(client.requests().sendKirvaneRename(AN_ID, 12, "BO"));
  const std::string answer = std::string("{'type':'kirvane_rename_state','operation_id':@,'offer_id':@,") +
                             "'accepted':true,'map_id':'NAME_RATERS_HOUSE','source_id':'NAME_RATERS_HOUSE_obj_1',"
                             "'kirvane_id':12,'nickname':'BO','applied':true,'reason':'applied','previous_revision':1,"
                             "'runtime_revision':2,'party':" +
                             listed("party", "party.2.runtime_revision=2;party.2.gen1.nickname='BO'") + "}";
  // The name stands in two places, at the top and in the party entry, and BA in only one of them
  // is refused. The revision must follow from the previous one: 1 leads to 2, not to 5.
  expectRefusals(answer, {{"nickname='BA'", "Kirvane rename projection differs from the canonical nickname"},
                          {"runtime_revision=5", "authoritative Kirvane rename revision is invalid"},
                          {"party.2.level=6", "Kirvane rename changed fields outside the nickname"},
                          {"party.1.runtime_revision=2", "Kirvane rename changed a stable Kirvane identity"},
                          {"accepted=false", "authoritative Kirvane rename result is invalid"}});
  // A rename that was not carried out reports no nickname, an unchanged revision of 1 and the
  // party as it was.
  const std::string unavailable =
      "applied=false;reason='backend_unavailable';nickname=null;runtime_revision=1;party=" + listed("party");
  ASSERT_EQ(tell(answer, unavailable), "");
  // The offer stays open after such an answer, so the player can try again with the same id. Only
  // the applied rename closes it.
  EXPECT_TRUE(client.offers().idOf("kirvane_rename"));
  read();
  ASSERT_TRUE(client.requests().sendKirvaneRename(AN_ID, 12, "BO"));
  ASSERT_EQ(tell(answer), "");
  EXPECT_EQ(read(), "OK! This KIRVANE has been renamed BO!");
  EXPECT_EQ(save().party().at(2).nickname(), "BO");
  EXPECT_FALSE(client.offers().idOf("kirvane_rename"));

  ASSERT_TRUE(client.requests().sendKirvaneRename(AN_ID, 12, "BO"));  // the same offer, made once more
  // The save is now at revision 2, so the previous and current revision are both 2 and nothing is
  // applied. The answer still has to end the mutation fence, or it would stay up after the request
  // is over.
  ASSERT_EQ(tell(answer, "applied=false;reason='unchanged';previous_revision=2"), "");
  EXPECT_FALSE(client.fence().mutation);
}

TEST_F(Results, AStepOfTheStoryGivesAndTakesItems) {
  // The gift leaves 2 of REPEL, and the price is 1 POTION, of which 2 remain. Both amounts are new
  // balances, not differences.
  const std::string found = std::string("{'type':'story_item_state','operation_id':@,'action_id':'sample',") +
                            "'object_id':'CRESS_LANE_obj_1','applied':true,'item_key':'REPEL','item_number':3,"
                            "'remaining_amount':2,'source_kind':'npc_gift','consumed_items':[{'item_key':'POTION',"
                            "'item_number':1,'requested_amount':1,'consumed_amount':1,'remaining_amount':2}],'story':" +
                            STORY + "}";
  // An applied action needs its balances in full, so a null amount or list is refused and not read
  // as zero. The presentation key must belong to the action, and 'parcel_pickup' does not belong
  // to 'sample'.
  expectRefusals(found, {{"applied=1", "story item result is invalid"},
                         {"item_number=0", "story item number is invalid"},
                         {"remaining_amount=null", "story item balance is missing"},
                         {"consumed_items=null", "story item consumed balances are missing"},
                         {"consumed_items.1.requested_amount=0", "story item consumed balance is invalid"},
                         {"presentation_key='parcel_pickup'", "story item presentation identity is invalid"},
                         {"presentation_key=1", "story item presentation key is invalid"},
                         {"item_key='NOTHING'", "story item is unavailable"},
                         {"story.revision=0", "welcome story state is missing"}});
  ASSERT_EQ(tell(found), "");
  EXPECT_EQ(count("REPEL"), 2);
  EXPECT_EQ(count("POTION"), 2);
  EXPECT_EQ(read(), "ARLO received " + Data(game.data()).itemName("REPEL") + "!");
  // The story was already taken at a higher revision, and an older one must not undo it, even
  // under a new operation.
  EXPECT_EQ(tellAnew(found, "story.revision=1"), "story item revision moved backwards");
  const char* refused = "applied=false;reason='required_item_unavailable';required_items=[{'item_key':'POTION'}]";
  ASSERT_EQ(tellAnew(found, refused), "");
  EXPECT_EQ(read(), "You need " + Data(game.data()).itemName("POTION") + ".");
  // The same refusal, but under the id whose result has already been told: it is accepted and
  // nothing is shown.
  ASSERT_EQ(tell(found, refused), "");
  EXPECT_EQ(read(), "") << "told twice";
  ASSERT_EQ(tell(found, "applied=false"), "");  // for no reason

  ASSERT_EQ(tell(found, "remaining_amount=3"), "");  // later, under the same id
  // An id that was already told still brings its balance up to date; only the text is held back.
  EXPECT_EQ(count("REPEL"), 3);
  game.step();
  game.press(Button::start, 2);
  // The start menu opens only if no message is left waiting on top of the world.
  EXPECT_TRUE(game.stack().top().get("screenId"_n).is("StartMenu"));
}

TEST_F(Results, AStepOfTheStoryOpensDoorsAndMayCostMoney) {
  const std::string guards = std::string("{'type':'story_action_state','operation_id':@,'action_id':'guards',") +
                             "'source_id':'S','map_id':'OSTMERE_WEST_GATE','applied':true,'consumed_items':[],"
                             "'presentation_key':'guards_drink','story':" +
                             STORY + "}";
  // This action costs nothing, so even a balance of 0 is unexpected in its answer. An item may not
  // be consumed beyond what was requested, as with 2 for a request of 1.
  expectRefusals(guards, {{"money=0", "unexpected paid story action result"},
                          {"presentation_key='parcel_delivery'", "story action presentation identity is invalid"},
                          {"consumed_items=[1,1,1,1,1]", "story action item result is invalid"},
                          {"consumed_items=[{'item_key':'POTION','item_number':1,'requested_amount':1,"
                           "'consumed_amount':2,'remaining_amount':1}]",
                           "story action consumed item is invalid"}});
  ASSERT_EQ(tell(guards), "");
  EXPECT_TRUE(Flags::get(game.save(), "EVENT_GUARDS_HAVE_DRUNK"));
  EXPECT_THAT(read(), testing::HasSubstr("break"));
  // The answer names the map of the gate, yet the player stays in place.
  EXPECT_EQ(game.where(), "WISKET_TOWN 5,6 down");

  // The three amounts belong together: a cost of 50 gives a difference of -50, and 2950 is the
  // balance after it. An applied payment with a difference of 0 is refused.
  const std::string ticket =
      std::string("{'type':'story_action_state','operation_id':@,'action_id':'museum_admission',") +
      "'source_id':'BRACKWELL_MUSEUM_obj_1','map_id':'BRACKWELL_MUSEUM','applied':true,'money_cost':50,"
      "'money_delta':-50,'money':2950,'consumed_items':[],'story':" +
      STORY + "}";
  EXPECT_EQ(tellAnew(ticket, "money_delta=0"), "paid story action money result is invalid");
  ASSERT_EQ(tell(ticket), "");
  EXPECT_EQ(save().money(), 2950);
  // When the payment is declined the cost is still named, but the difference must be 0 and the
  // balance stays as it is.
  ASSERT_EQ(tellAnew(ticket, "applied=false;money_delta=0;reason='insufficient_money'"), "");
  EXPECT_EQ(read(), "You don't have enough money.");
}

TEST_F(Results, AMonsterOfTheStoryJoinsThePartyAndIsPaidFor) {
  // The third member is a copy of the first with its own identity, slot and revision, so the new
  // entry is complete. The two old members are passed on unchanged, as the answer must repeat the
  // whole party.
  const std::string entry = Json::encode(Table(json(WELCOME)).table("party"_n).get(1));
  const std::string party = "[" + entry + "," + Json::encode(Table(json(WELCOME)).table("party"_n).get(2)) + "," +
                            Json::encode(changed(entry, "kirvane_id=14;party_slot=2;slot_index=2;runtime_revision=1")) +
                            "]";
  const std::string ball =
      "{'type':'story_kirvane_state','operation_id':@,'action_id':'choose_kindlet',"
      "'source_id':'TOBRINS_LAB_obj_2','map_id':'TOBRINS_LAB','species_id':4,'level':5,"
      "'applied':true,'delivered':true,'starter_species_id':4,'consumed_items':[],"
      "'kirvane_entry':{'party_slot':0},'story':" +
      std::string(STORY) + ",'storage':" + listed("storage") + ",'party':" + party + "}";
  // The unchanged answer already fails here, because the client starts out with a starter on
  // record and a second one is refused.
  expectRefusals(ball, {{"", "starter Kirvane commit is invalid"},
                        {"action_id='else'", "story Kirvane action is unknown"},
                        {"money=0", "unexpected paid story Kirvane result"}});
  // Without a starter on record the same answer becomes acceptable, and the remaining cases can
  // reach the later checks.
  client.holdings().starterSpeciesId.reset();
  expectRefusals(ball, {{"delivered=false", "starter Kirvane commit is invalid"},
                        {"party.1.runtime_revision=2", "story Kirvane changed an existing runtime revision"}});
  ASSERT_EQ(tell(ball), "");
  EXPECT_EQ(read(), "ARLO received KINDLET!");
  EXPECT_EQ(save().party().length(), 3);
  EXPECT_TRUE(Flags::get(game.save(), "EVENT_PARTNER_IS_KINDLET"));

  // It was offered twice, and so it is answered and told twice.
  ASSERT_TRUE(client.requests().ask([] { return outbound::storyKirvaneChoice(AN_ID, true); }));
  // Marked as a repeat, the starter commit is accepted although the party already holds that
  // Kirvane.
  EXPECT_EQ(tell(ball, "idempotent=true"), "");
}

}  // namespace
}  // namespace kirvane::online
