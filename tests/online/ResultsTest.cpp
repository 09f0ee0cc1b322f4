/*
 * Plays the server's part in matters of bag, storage, shop, machines, day care and the like, and
 * checks what the client keeps, shows and refuses. Where a request or an offer is needed it comes
 * first, because the answer is built around its ids. Faults are written as changes to a sound
 * answer, which is let through after them. The order matters: an accepted answer ends the request
 * and alters the holdings that later answers are measured against.
 */
#include "ResultsGame.h"
#include "core/Flags.h"
#include "online/protocol/AgreedIds.h"

namespace kirvane::online {
namespace {

TEST_F(Results, ATossedItemLeavesTheBagOrTheSameRequestIsMadeAgain) {
  // The bag holds three, so the whole stock is asked for and a sound answer leaves 0.
  ASSERT_EQ(client.requests().discard(game, "POTION", 3), AWAITED);
  const std::string answer = "{'type':'discard_item_state'," + operation() +
                             "'item_key':'POTION','quantity':3,'applied':true,'remaining_amount':0}";
  constexpr auto INVALID = "authoritative item discard result is invalid";
  // Each change contradicts the request or the rest of the answer: 3 held less 3 thrown away can't
  // leave 1, and a refusal can't come with a remaining amount of 0. The id put in for @ is not the
  // one that is pending.
  expectRefusals(answer, {{"remaining_amount=1", INVALID},
                          {"quantity=2", INVALID},
                          {"reason='busy'", INVALID},
                          {"applied=false", INVALID},
                          {"operation_id=@", INVALID},
                          {"more=1", "authoritative item discard result has an unexpected field: more"}});
  // A refusal that fits: nothing was applied, a reason is given and all three are still there.
  ASSERT_EQ(tell(answer, "applied=false;reason='backend_unavailable';remaining_amount=3"), "");
  EXPECT_EQ(read(), "Item storage is unavailable. Please try again.");
  EXPECT_EQ(count("POTION"), 3);
  // The answer below still carries the id of the first request, so it is accepted only if this
  // second one reuses that id.
  ASSERT_EQ(client.requests().discard(game, "POTION", 3), AWAITED);
  ASSERT_EQ(tell(answer), "");
  EXPECT_EQ(read(), "Threw away " + Data(game.data()).itemName("POTION") + ".");
  // An item whose count reaches 0 also leaves the order of the bag.
  EXPECT_EQ(Json::encode(game.save().get("bagOrder"_n)), R"(["VOSK_BALL"])");
  EXPECT_EQ(tell(answer), "");  // it comes twice
  EXPECT_EQ(read(), "");
  // With nothing pending, an answer is let pass only if its id was answered before. An unknown id
  // is an error.
  EXPECT_EQ(tell(answer, "operation_id=@"), "unsolicited authoritative item discard state");
}

// The swap is checked in layers, and the faults below follow them: first the answer itself, then
// how many there are, then who they are, then their details and places.
TEST_F(Results, ThePcMovesOnlyWhomThePlayerNamed) {
  ASSERT_TRUE(client.requests().sendPcTransfer("swap", 13, 12));
  // 13 takes the second place in the party and 12 goes to storage. Both keep their own species,
  // level and revision, since moving them may change nothing else.
  const std::string answer =
      "{'type':'pc_state'," + operation() +
      "'action':'swap','kirvane_id':13,'party_kirvane_id':12,'applied':true,'reason':'applied','party':" +
      listed("party", "party.2.kirvane_id=13;party.2.runtime_revision=1;party.2.level=3;party.2.gen1.species_id=7") +
      ",'storage':" + listed("storage", "storage.1.kirvane_id=12;storage.1.level=5;storage.1.gen1.species_id=1") + "}";
  // An empty storage loses 12, so three become two. The last fault says that nothing was applied
  // while its lists still show the exchange, so they are compared with the roster from before the
  // request.
  expectRefusals(answer, {{"party=[]", "authoritative PC result is invalid"},
                          {"reason='busy'", "authoritative PC result is invalid"},
                          {"storage=[]", "PC transfer changed Kirvane count"},
                          {"party.1.runtime_revision=2", "PC transfer changed stable Kirvane identity"},
                          {"storage.1.slot_index=7", "PC transfer changed an unexpected Kirvane projection"},
                          {"applied=false;reason='busy'", "PC transfer changed an unexpected Kirvane projection"}});
  ASSERT_EQ(tell(answer), "");
  EXPECT_EQ(read(), "The two KIRVANE were exchanged.");
  EXPECT_EQ(save().party().at(2).species(), "RIPPLIN");

  // 12 lies in storage since the swap, so releasing it empties the storage and leaves the party
  // alone. That is why the party of the first answer can be used again.
  ASSERT_TRUE(client.requests().sendPcTransfer("release", 12, {}));
  const std::string released = "{'type':'pc_state'," + operation() +
                               "'action':'release','kirvane_id':12,'applied':true,'reason':'applied','storage':[],"
                               "'party':" +
                               Json::encode(Table(json(answer)).get("party"_n)) + "}";
  ASSERT_EQ(tell(released), "");
  EXPECT_EQ(client.holdings().roster().count(), 2u);
}

TEST_F(Results, AShopTakesTheLocalPriceAndNothingElse) {
  const int price = Data(game.data()).items().table("POTION"_n).get("price"_n).integer();
  // At a price of 1 the fault "unit_price=1" would be no fault, and half the price would be 0.
  ASSERT_GT(price, 1);
  // Reads the pending id and the money held at the moment of the call, so it has to be called
  // after its request was sent and before the answer is accepted. The quantity is fixed at 2.
  const auto trade = [&](const char* type, const char* operationType, int unitPrice, int delta, int left) {
    return "{'type':'" + std::string(type) + "'," + operation() + "'operation_type':'" + operationType +
           "','map_id':'M','source_id':'S','item_key':'POTION','item_number':1,'quantity':2,'applied':true,'unit_price'"
           ":" +
           std::to_string(unitPrice) + ",'money_delta':" + std::to_string(delta) +
           ",'money':" + std::to_string(client.holdings().money() + delta) +
           ",'remaining_amount':" + std::to_string(left) + "}";
  };
  ASSERT_TRUE(client.requests().sendShopPurchase("POTION", 2));
  // Two are added to the three in the bag, which makes 5, and the money falls by twice the local
  // price.
  const std::string bought = trade("shop_state", "shop_purchase", price, -2 * price, 5);
  constexpr auto INVALID = "authoritative shop result is invalid";
  // The price has to be the local one, and the money has to agree with both the price and the
  // change reported. A refusal may not carry a change of money either.
  expectRefusals(bought, {{"unit_price=1", INVALID},
                          {"money_delta=0", INVALID},
                          {"money=3000", INVALID},
                          {"remaining_amount=null", INVALID},
                          {"applied=false;reason='busy'", INVALID}});
  ASSERT_EQ(tell(bought), "");
  EXPECT_EQ(read(), "Here you are! Thank you!");
  EXPECT_EQ(count("POTION"), 5);
  EXPECT_EQ(save().money(), 3000 - 2 * price);

  ASSERT_TRUE(client.requests().sendShopPurchase("POTION", 2));
  // A refused purchase moves no money, and here the remaining amount may be null, which an applied
  // purchase doesn't allow.
  ASSERT_EQ(tell(trade("shop_state", "shop_purchase", price, 0, 5),
                 "applied=false;reason='insufficient_money';remaining_amount=null"),
            "");
  EXPECT_EQ(read(), "You don't have enough money.");

  ASSERT_TRUE(client.requests().sendShopSale("POTION", 2));
  // A sale pays half the price for each item, rounded down before it is multiplied: a price of 5
  // would give 2 each and 4 for both, not 5.
  const std::string sold = trade("shop_sale_state", "shop_sale", price / 2, price / 2 * 2, 3);
  // The answer was built for the money held when the sale was sent. With another sum in hand it no
  // longer adds up and is refused.
  client.holdings().keepMoney(1);
  EXPECT_EQ(tell(sold), "local shop sale projection changed while its operation was pending");
  // The refusal left the sale pending, so with the old sum back the very same answer is accepted.
  client.holdings().keepMoney(3000 - 2 * price);
  ASSERT_EQ(tell(sold), "");
  EXPECT_EQ(read(), "Thank you!");
  EXPECT_EQ(count("POTION"), 3);
}

TEST_F(Results, AMachineTeachesWhatItHoldsAndAWrongAnswerEndsOnlyTheLesson) {
  // The machine has to be in the bag first, and just one of it, as the answer says that none
  // remain.
  client.holdings().keepItem("TM_DIG", 1);
  ASSERT_TRUE(client.requests().sendMachineTeach("TM_DIG", 1, 0));
  const MoveDef dig = MoveDef::in(game.data(), "DIG");
  const std::string number = std::to_string(dig.get("index"_n).integer());
  // Slot 0 stands for no move forgotten, so the new move is added behind the one already known.
  // The revision rises by one, from 1 to 2, and the new move comes with its full PP.
  const std::string answer =
      "{'type':'machine_state'," + operation() +
      "'kirvane_id':11,'item_key':'TM_DIG','item_number':1,'machine_kind':'TM','forget_slot':0,'previous_revision':1,"
      "'runtime_revision':2,'remaining_amount':0,'applied':true,'consumed':true,'move_key':'DIG','move_id':" +
      number + ",'moves':[{'move_id':33,'pp':20,'pp_ups':0},{'pp_ups':0,'pp':" + std::to_string(full("DIG")) +
      ",'move_id':" + number + "}]}";
  // expectRefusals doesn't fit here: a wrong answer is no failure of the client but a message to
  // the player. So the test compares the whole save before and after instead.
  const std::string before = Json::encode(game.save());
  // These break the link between what was used up, what was learned and what was known before.
  // "forgot_move_id=33" names a forgotten move although no slot was given up, and
  // "moves.1.move_id=34" changes a move that had to stay.
  for (const char* fault :
       {"consumed=false", "remaining_amount=1", "runtime_revision=1", "forgot_move_id=33", "moves.2.pp_ups=1",
        "moves.2=null", "moves=[]", "moves.1.move_id=34", "move_id=33", "more=1"}) {
    const auto pending = client.fence().mutation;
    EXPECT_EQ(tell(answer, fault), "") << fault;
    EXPECT_EQ(read(), "Machine teaching was rejected. Please try again.") << fault;
    EXPECT_EQ(Json::encode(game.save()), before) << fault;
    // A wrong answer ends the request, so it is put back by hand for the next fault. Its id must
    // not count as answered, or that fault would be taken for a repetition.
    client.fence().mutation = pending;
    client.fence().answered.clear();
  }
  // A consistent refusal takes back every effect: the machine is kept, the revision stays at 1 and
  // the second move is gone from the list.
  ASSERT_EQ(tell(answer,
                 "applied=false;consumed=false;reason='backend_unavailable';runtime_revision=1;"
                 "remaining_amount=1;moves.2=null"),
            "");
  EXPECT_EQ(read(), "Machine teaching is unavailable. Please retry this choice.");
  // As with the tossed item, the answer with the first id has to fit this second request.
  ASSERT_TRUE(client.requests().sendMachineTeach("TM_DIG", 1, 0));
  ASSERT_EQ(tell(answer), "");
  EXPECT_EQ(read(), "KINDLET learned " + dig.name() + "!");
  EXPECT_TRUE(save().party().at(1).knows("DIG"));
  EXPECT_EQ(count("TM_DIG"), 0);
}

TEST_F(Results, AnItemChangesOneMonsterByOneStep) {
  ASSERT_TRUE(client.requests().sendFieldItem("POTION", 1, 0, 0));
  // Only the level and the revision differ from the welcome. The rest of the party has to come
  // back unchanged.
  const std::string target = "party.1.level=10;party.1.runtime_revision=2";
  // The result stands here twice, once in the fields of the answer and once in its party. The
  // client holds the two against each other.
  const std::string answer = "{'type':'field_item_state'," + operation() +
                             "'kirvane_id':11,'item_key':'POTION','item_number':1,'move_slot':0,'forget_slot':0,"
                             "'previous_revision':1,'runtime_revision':2,'species_id':4,'level':10,'applied':true,"
                             "'consumed':true,'remaining_amount':2,'effect':{'leveled_to':10},'gen1':" +
                             Json::encode(Table(changed(WELCOME, "")).table("party"_n).table(1).get("gen1"_n)) +
                             ",'party':" + listed("party", target) + "}";
  constexpr auto INVALID = "authoritative field item result is invalid",
                 TARGET = "field item target projection is invalid";
  // The answer keeps species 4, so an evolution to 5 contradicts it. One to 4 agrees with it but
  // then lacks the Voskdex that has to come along. "level=9" and "gen1.hp=1" change only the
  // answer's own fields, which then differ from the target in the party.
  expectRefusals(answer, {{"consumed=false", INVALID},
                          {"remaining_amount=3", INVALID},
                          {"effect=null", INVALID},
                          {"effect.evolved_to=5", "field item evolution proof is invalid"},
                          {"effect.evolved_to=4", "field item evolution omitted its authoritative Voskdex projection"},
                          {"party.2.level=6", "field item changed a non-target Kirvane"},
                          {"party.1.runtime_revision=1", "field item Kirvane revision is invalid"},
                          {"level=9", TARGET},
                          {"gen1.hp=1", TARGET}});
  ASSERT_EQ(tell(answer), "");
  EXPECT_EQ(read(), "KINDLET grew to level 10!");
  EXPECT_EQ(save().party().at(1).level(), 10);
  EXPECT_EQ(count("POTION"), 2);
}

// The keeper's question, with one answer for each direction.
constexpr auto BOARDING_OFFER =
    "{'type':'daycare_offer','offer_id':@,'offer_kind':'deposit','map_id':'DAY_CARE','source_id':'DAY_CARE_obj_1',"
    "'options':[{'selection':1,'kirvane_id':12,'species_id':1,'level':5}],"
    "'daycare':{'revision':1,'active':false,'steps':0,'levels_grown':0}}";

TEST_F(Results, TheKeeperTakesOneMonsterAndGivesItBackForAFee) {
  // Nobody is boarded, so only a deposit can be offered. 13 is in storage and not in the party,
  // and the first option has to have selection 1.
  expectRefusals(BOARDING_OFFER, {{"offer_kind='retrieve'", "Day Care offer kind differs from state"},
                                  {"options.1.kirvane_id=13", "Day Care offered a Kirvane outside the party"},
                                  {"options.1.selection=2", "Day Care offer option is invalid"}});
  ASSERT_EQ(tell(BOARDING_OFFER), "");
  read();  // the first of the list
  // Kept as a whole, to be compared with what is sent after the server failed to tell.
  const std::string request = sent();
  EXPECT_THAT(request, testing::HasSubstr("\"selection\":1"));

  const std::string gen1 =
      Json::encode(changed(WELCOME, "party.2.gen1.level=5").table("party"_n).table(2).get("gen1"_n));
  // Used for both the moved entry and the boarder, since the two have to describe the same
  // monster.
  const std::string kept = "{'kirvane_id':12,'species_id':1,'runtime_revision':1,'gen1':" + gen1 + "}";
  // The deposit costs nothing yet, so the money stays at 3000. The day care goes from revision 1
  // to 2, and the party loses its second place.
  const std::string answer =
      "{'type':'daycare_state','operation_id':@,'offer_id':@,'selection':1,'accepted':true,"
      "'operation_type':'deposit','map_id':'DAY_CARE','source_id':'DAY_CARE_obj_1','kirvane_id':12,'applied':true,"
      "'money_delta':0,'money':3000,'levels_grown':0,'kirvane_entry':" +
      kept +
      ",'daycare':{'revision':2,'active':true,'steps':0,'levels_grown':0,'deposit_level':5,'projected_level':5,"
      "'fee':100,'kirvane':" +
      kept + "},'party':" + listed("party", "party.2=null") + ",'storage':" + listed("storage") + "}";
  // The revision may rise by one only, and money of 2900 doesn't fit a change of 0. With one
  // boarded, two of three have to remain in party and storage, so an empty storage is one too few.
  expectRefusals(answer, {{"daycare.revision=3", "Day Care revision is inconsistent"},
                          {"money=2900", "Day Care money delta is invalid"},
                          {"operation_type='retrieve'", "Day Care result is invalid"},
                          {"kirvane_entry.runtime_revision=4", "Day Care deposit did not project the selected Kirvane"},
                          {"storage=[]", "Day Care changed the active roster count unexpectedly"}});
  // When the server can't tell, it asks again, and the same choice is the same request.
  const std::string unavailable =
      "applied=false;reason='backend_unavailable';kirvane_entry=null;daycare=" + listed("daycare") +
      ";party=" + listed("party");
  ASSERT_EQ(tell(answer, unavailable), "");
  read();
  ASSERT_EQ(tell(BOARDING_OFFER), "");
  read();
  // The text is the same in full, so the server can recognise the choice as one it has already
  // seen.
  EXPECT_EQ(sent(), request);
  ASSERT_EQ(tell(BOARDING_OFFER, "options.1.kirvane_id=11"), "");  // another list changes nothing of what was asked
  read();
  // The last list offered 11, yet the answer about 12 is accepted, as it is measured against the
  // request and not against the latest offer.
  ASSERT_EQ(tell(answer), "");
  EXPECT_THAT(read(), testing::HasSubstr("look after your"));
  EXPECT_EQ(save().party().length(), 1);
  EXPECT_EQ(client.holdings().daycare->boarder->kirvaneId, 12);
}

TEST_F(Results, TheTimedCatchingAreaIsOfferedAndCounted) {
  ASSERT_EQ(tell("{'type':'safari_offer','offer_id':@,'offer_kind':'entry','fee':500,'balls':30,'steps':500}"), "");
  // Takes what was sent so far, so that the next look finds only the reply to the offer.
  sent();
  read();  // and YES
  EXPECT_THAT(sent(), testing::HasSubstr("\"accept\":true"));
  // The fee of 500 is already taken from the 3000 held, which leaves 2500.
  const char* visit =
      "{'type':'safari_state','active':true,'balls_remaining':30,'steps_remaining':500,'reason':'admitted','money':"
      "2500}";
  EXPECT_EQ(tell(visit, "money=-1"), "Safari money is invalid");
  ASSERT_EQ(tell(visit), "");
  EXPECT_EQ(read(), "Received 30 SAFARI BALLs! Good luck!");
  EXPECT_EQ(Json::encode(game.save().get("safari"_n)), R"({"authoritative":true,"balls":30,"steps":500})");
  // The end of the visit removes the entry from the save instead of leaving its counters at 0.
  ASSERT_EQ(tell(visit, "active=false;balls_remaining=0;steps_remaining=0;reason=null"), "");
  EXPECT_TRUE(game.save().get("safari"_n).absent());
}

TEST_F(Results, WhatIsDeclinedChangesNothing) {
  const char* fish =
      "{'type':'story_kirvane_offer_state','offer_id':@,'action_id':'buy_fish','accepted':false,'reason':'declined',"
      "'source_id':'CORRIE_VOSKCENTER_obj_4','map_id':'CORRIE_VOSKCENTER','species_id':129,'level':5,'money_cost':500}";
  constexpr auto INVALID = "story Kirvane offer result is invalid";
  // A refusal still has to name the price it was about, and it can't be accepted and declined at
  // once.
  expectRefusals(fish, {{"money_cost=0", INVALID},
                        {"accepted=true", INVALID},
                        {"action_id='else'", "story Kirvane offer result action is unknown"}});
  ASSERT_EQ(tell(fish), "");
  EXPECT_EQ(read(), "No? I'm only doing this as a favor!");
}

TEST_F(Results, AGymsLocksFollowTheCansThatWereSearched) {
  const char* can =
      "{'type':'field_puzzle_state','puzzle':'portulan_trash','zone_id':'DUNHAVEN_GYM','can_index':14,'result':'first',"
      "'first_lock_open':true,'door_open':false}";
  constexpr auto INVALID = "Portulan trash puzzle state is invalid";
  // Cans are counted from 0, so 14 is the highest and 15 is out of range. The result "first" means
  // that the first lock has opened, so the two may not disagree.
  expectRefusals(can, {{"can_index=15", INVALID}, {"first_lock_open=false", INVALID}, {"result='else'", INVALID}});
  ASSERT_EQ(tell(can), "");
  EXPECT_TRUE(Flags::get(game.save(), agreed::FIRST_LOCK_OPEN));
  EXPECT_NE(read(), "");
  // A reset closes the lock again, and the flag in the save has to follow.
  ASSERT_EQ(tell(can, "result='reset';first_lock_open=false"), "");
  EXPECT_FALSE(Flags::get(game.save(), agreed::FIRST_LOCK_OPEN));
}

TEST_F(Results, TheLeaguesRunIsRemembered) {
  const std::string state = std::string(
                                "{'type':'league_state','league':{'revision':2,'stage':3,'completion_count':0,"
                                "'awaiting_hall':false},'location':{'zone_id':'Z','x':1,'y':1,'facing':'up'},"
                                "'story':") +
                            STORY + "}";
  expectRefusals(state, {{"league.stage=5", "authoritative league state is invalid"},
                         {"location.x=-1", "league home location is invalid"}});
  ASSERT_EQ(tell(state), "");
  EXPECT_EQ(client.holdings().league->stage, 3);
  // The accepted answer brought the story to revision 2, so the same answer with revision 1 is now
  // out of date.
  EXPECT_EQ(tell(state, "story.revision=1"), "league story revision moved backwards");
}

TEST_F(Results, OnlyWhatWasJustCaughtJoinsTheStorage) {
  const std::string caught = "'kirvane_id':14,'slot_index':7";
  const auto state = [&](const std::string& newcomer) {
    std::string storage = listed("storage");
    // The newcomer goes in before the closing bracket. The comma in front of it needs a storage
    // that isn't empty.
    storage.insert(storage.size() - 1, "," + newcomer);
    return "{'type':'roster_state','reason':'capture','party':" + listed("party") + ",'storage':" + storage + "}";
  };
  constexpr auto UNCAUGHT = "capture roster state introduced an invalid captured Kirvane";
  // No battle has ended with a catch yet, so nobody new may join.
  EXPECT_EQ(tell(state(wireMon(caught, 1, 3))), UNCAUGHT);

  // The enemy, species 1 at level 3, is what the newcomer is compared with later. The battle also
  // raises both revisions in the party to 2, which the states after it have to repeat.
  const std::string battle =
      "{'type':'battle_state','encounter_id':@,'kind':'complete','messages':[],'view':{'revision':2,'battle_kind':"
      "'wild','result':'caught','evolution_history':[],"
      "'player':{'species_id':4,'level':9,'hp':5,'max_hp':9,'moves':[]},'enemy':{'species_id':1,'level':3,'hp':5,"
      "'max_hp':9},'party':[]},'money':3000,'voskdex':" +
      listed("voskdex") + ",'party':" + listed("party", "party.1.runtime_revision=2;party.2.runtime_revision=2") + "}";
  ASSERT_EQ(tell(battle), "");
  // The catch permits one newcomer and nothing else. Those already there must neither vanish nor
  // change, and the newcomer has to match the enemy: level 4 is refused where level 3 was caught.
  for (const Fault& fault :
       std::initializer_list<Fault>{{"reason='gift'", "authoritative roster state is invalid"},
                                    {"party=[]", "authoritative roster state is invalid"},
                                    {"party.2=null", "capture roster state removed a stable identity"},
                                    {"party.1.level=10", "capture roster state changed an existing Kirvane projection"},
                                    {"storage.2.level=4", UNCAUGHT},
                                    {"storage.2.runtime_revision=2", UNCAUGHT}})
    EXPECT_EQ(tell(state(wireMon(caught, 1, 3)),
                   "party.1.runtime_revision=2;party.2.runtime_revision=2;" + std::string(fault.changes)),
              fault.failure)
        << fault.changes;
  // The same state that was refused before the battle is accepted now, apart from the party's new
  // revisions.
  EXPECT_EQ(tell(state(wireMon(caught, 1, 3)), "party.1.runtime_revision=2;party.2.runtime_revision=2"), "");
  EXPECT_EQ(client.holdings().roster().storage.size(), 2u);
}

}  // namespace
}  // namespace kirvane::online
