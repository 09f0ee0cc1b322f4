/*
 * Drives a client that stands in the world, checks which requests it lets out, and then tries it
 * with answers that come late, twice or out of order. Server messages are fed in with hear or
 * bunch, and what was sent is read back from the gateway. A request at the wrong time returns
 * false and sends nothing, while a battle command that was never offered ends the session. An item
 * change holds the player until an answer, a new profile or giving up settles it.
 */
#include "LetIn.h"
#include "online/gen2/client/Requests2.h"

namespace kirvane::gen2::wire {
namespace {

// Goes into each world snapshot that is sent, since every one replaces the offers of the last;
// AN_ID is what sendFieldIntent must name.
const std::string FLY =
    "field.intents=[{'intent_id':@,'action':'fly','kirvane_id':1,'target_ref':'flypoint:007','enabled':true,"
    "'reason':'available'}];";
// Answers the first press, hence input_seq 1.
const std::string PC =
    "{'type':'interaction','interaction_seq':1,'input_seq':1,'interaction_id':'here','map_id':'Z',"
    "'interaction_kind':'kirvane_pc'}";

// The player stands in the world, and may do something there.
struct Standing : LetIn {
  Standing() {
    enter(FLY);
    EXPECT_EQ(hear(PROFILE), "");
  }
  // Expects the snapshot to be accepted, and applies the given changes last so that they win over
  // the offers.
  void goOn(const std::string& changes) {
    EXPECT_EQ(hear(WORLD, "server_tick=11;" + FLY + changes), "");
    show();
  }
  void challenged() {
    EXPECT_EQ(hear(CHALLENGE), "");
    show();
  }
  // The battle itself comes first and the snapshot that puts the player into it second.
  void fight() {
    EXPECT_EQ(hear(BATTLE), "");
    goOn("players.1.mode='battle';players.1.encounter_id='e1'");
  }
  void atThePc() {
    press();
    EXPECT_EQ(hear(PC), "");
    goOn("players.1.mode='dialogue';players.1.ack_seq=1");
  }
  // Lets a Standing be created as a plain object inside a test, for which the pure virtual
  // TestBody of the test base class needs a body.
  void TestBody() override {}
  Requests2 requests{client};
};

struct Request {
  const char* name;
  // Returns whether the client let the request out.
  std::function<bool(Requests2&)> ask;
};
const Request ALL[] = {
    {"toss",
     [](Requests2& to) {
       return to.change(ItemDiscard{"POTION", 1}, 10).has_value();
     }},
    {"toss unseen",
     [](Requests2& to) {
       // Names revision 9 while the client holds 10, so it is refused in every situation below.
       return to.change(ItemDiscard{"POTION", 1}, 9).has_value();
     }},
    {"reorder",
     [](Requests2& to) {
       return to.change(PartyReorder{{2, 1}}, 10).has_value();
     }},
    {"deposit", [](Requests2& to) { return to.change(PcTransfer{.kirvaneId = 2}, 10).has_value(); }},
    {"close", [](Requests2& to) { return to.closeInteraction(1, {}); }},
    {"fly", [](Requests2& to) { return to.sendFieldIntent(AN_ID); }},
    {"go home", [](Requests2& to) { return to.requestHomeRecovery(); }},
    {"leave", [](Requests2& to) { return to.requestRuntimeHandoff("skerv"); }},
    {"challenge", [](Requests2& to) { return to.sendPvpChallenge(8, "legacy"); }},
    {"watch", [](Requests2& to) { return to.sendPvpSpectateJoin(AN_ID); }},
    {"accept", [](Requests2& to) { return to.answerDuel(AN_ID, true, BattleStyle::legacy); }},
    {"decline", [](Requests2& to) { return to.answerDuel(AN_ID, false, BattleStyle::legacy); }},
    {"fight", [](Requests2& to) { return to.sendBattleCommand("e1", 1, "a"); }},
};

// What a player can ask for then, each for itself. All of it really goes out.
std::string possible(const std::function<void(Standing&)>& begin) {
  std::string all;
  for (const Request& request : ALL) {
    // Each request gets a player of its own, because one that goes out can block those after it.
    Standing player;
    begin(player);
    // Empties the gateway of what the preparation sent, so the next read shows this request alone.
    player.gateway.read();
    const bool hasGone = request.ask(player.requests);
    EXPECT_EQ(hasGone, !player.gateway.read().empty()) << request.name;
    // Asking at the wrong time must be harmless: the session goes on.
    EXPECT_FALSE(player.client.isFailed()) << request.name;
    if (hasGone) all += (all.empty() ? "" : ", ") + std::string(request.name);
  }
  return all;
}

TEST(Requests2, EachHasItsTime) {
  EXPECT_EQ(possible([](Standing&) {}), "toss, reorder, fly, go home, leave, challenge, watch");
  // In the middle of a step, from tick 11 to 19, going home and leaving drop out, while the rest
  // stays possible.
  EXPECT_EQ(possible([](Standing& player) {
              player.goOn(
                  "players.1.movement={'from_zone_id':'Z','from_x':1,'from_y':2,'to_zone_id':'Z','to_x':1,"
                  "'to_y':1,'facing':'up','transition':'step','start_tick':11,'end_tick':19}");
            }),
            "toss, reorder, fly, challenge, watch");
  EXPECT_EQ(possible(&Standing::atThePc), "deposit, close");
  EXPECT_EQ(possible(&Standing::fight), "fight");
  EXPECT_EQ(possible(&Standing::challenged), "accept, decline");
  // An open item change or field intent blocks everything else. A home recovery is milder and
  // leaves tossing and reordering.
  EXPECT_EQ(possible([](Standing& player) { ASSERT_TRUE(player.requests.change(ItemDiscard{"ETHER", 1}, 10)); }), "");
  EXPECT_EQ(possible([](Standing& player) { ASSERT_TRUE(player.requests.sendFieldIntent(AN_ID)); }), "");
  EXPECT_EQ(possible([](Standing& player) { ASSERT_TRUE(player.requests.requestHomeRecovery()); }), "toss, reorder");
  // While the deposit is unanswered, not even the PC can be closed.
  EXPECT_EQ(possible([](Standing& player) {
              player.atThePc();
              ASSERT_TRUE(player.requests.change(PcTransfer{.kirvaneId = 2}, 10));
            }),
            "");
  EXPECT_EQ(possible([](Standing& player) { player.client.close(); }), "");
}

TEST(Requests2, WhatTheServerNeverOfferedEndsTheSession) {
  Standing player;
  player.fight();
  // The sample battle takes command a, as other tests show, but b is not on offer.
  EXPECT_FALSE(player.requests.sendBattleCommand("e1", 1, "b"));
  EXPECT_TRUE(player.client.isFailed());
}

TEST(Requests2, OnlyPlayersOnTheSameMapAreInSight) {
  Standing player;
  const auto other = [](int id, const std::string& more) {
    return ",{'player_id':" + std::to_string(id) + ",'x':4,'y':2,'facing':'up','travel_mode':'walk','ack_seq':0," +
           more + "}";
  };
  const std::string still = "'movement':false,'zone_id':'Z'";
  const std::string own = Json::encode(changed(WORLD, "").get("players"_n));
  // Cuts the closing bracket off the player's own list, so that the others can be appended before
  // it is closed again.
  player.goOn("players=" + own.substr(0, own.size() - 1) + other(8, "'mode':'world','player_name':'Pip'," + still) +
              other(9, "'mode':'battle','encounter_id':@," + still) +
              other(10, "'mode':'battle','encounter_id':'wild:1'," + still) +
              other(11,
                    "'mode':'world','zone_id':'Y','movement':{'from_zone_id':'Y','from_x':4,'from_y':2,'to_zone_id':"
                    "'Z','to_x':1,'to_y':1,'facing':'up','transition':'warp','start_tick':11,'end_tick':19}") +
              "]");
  std::string seen;
  for (const auto& each : player.requests.playersInSight())
    seen +=
        std::to_string(each.id) + each.name + " " + std::to_string(each.cell.x) + each.encounterId.value_or("-") + "|";
  // Player 7 is the client's own. A dash means no encounter: player 9 has one that can be named,
  // and player 10 is in a wild one, which gives an empty id instead of none. Player 11 is still on
  // Y while warping to Z, and so is left out.
  EXPECT_EQ(seen, "7 1-|8Pip 4-|9 4" + AN_ID + "|10 4|");
}

// A server that answers late, twice, never, or not for now.
struct LateAnswers2 : Standing {
  void toss() {
    ASSERT_TRUE(requests.change(ItemDiscard{"POTION", 1}, 10));
    asked = gateway.read();
    // The client makes up the operation id, so it has to be taken from the sent message for the
    // answer to match.
    id = Table(Json::decode(asked).valueOr({})).get("operation_id"_n).text();
  }
  std::string answer(const std::string& reason, int revision) {
    return hear(
        "{'type':'discard_item_state','contract_version':1,'expected_revision':10,'item_key':'POTION',"
        "'quantity':1}",
        "operation_id='" + id + "';applied=" + (reason == "applied" ? "true" : "false") + ";reason='" + reason +
            "';profile_revision=" + std::to_string(revision));
  }
  std::string asked, id;
};

// What was put off ends with the same request once more, with whatever profile comes, or when the player gives it up.
TEST_F(LateAnswers2, WhatWasPutOffHoldsThePlayerUntilItIsSettledOrGivenUp) {
  struct Case {
    std::string profile;  // that comes meanwhile
    // What the menu says once the matter is settled, or nothing if the player gave up.
    const char* notice;
  };
  constexpr auto PUT_OFF = "Discarding is temporarily unavailable. Try again.";
  // The sample has 3 POTION. A profile with 2 shows the effect of the toss and counts as its
  // success, even without an answer; one with other money shows that something else happened.
  for (const auto& [profile, notice] :
       {Case{"revision=11;inventory.3.amount=2", "Item discarded."},
        Case{"revision=11;money=1", "Inventory changed. Please reopen the PACK."}, Case{"", ""}}) {
    SCOPED_TRACE(profile);
    LateAnswers2 player;
    player.toss();
    for (const char* nonce : {"1", "2", "3", "4"}) {  // forty seconds in which the server is there, but has no answer
      player.show(10);
      EXPECT_THAT(player.gateway.read(), testing::HasSubstr("\"nonce\":" + std::string(nonce)));
      EXPECT_EQ(player.hear("{'type':'pong'}", "nonce=" + std::string(nonce)), "");
    }
    EXPECT_FALSE(player.client.isWalkingFreely());
    EXPECT_EQ(player.answer("backend_unavailable", 10), "");
    EXPECT_EQ(player.client.takeMenuNotice(), PUT_OFF);
    EXPECT_FALSE(player.client.isWalkingFreely());
    // Another change is refused in the meantime, and the client does not repeat the toss by
    // itself.
    EXPECT_FALSE(player.requests.change(PartyReorder{{2, 1}}, 10));
    EXPECT_THAT(player.gateway.read(), testing::Not(testing::HasSubstr("discard_item")));
    ASSERT_TRUE(player.requests.change(ItemDiscard{"POTION", 1}, 10));
    // The repeat is identical down to the operation id, so both sendings name one and the same
    // operation.
    EXPECT_EQ(player.gateway.read(), player.asked);
    EXPECT_EQ(player.answer("backend_unavailable", 10), "");
    // Takes away the second notice, so that the next one can come only from what settles the
    // change.
    player.client.takeMenuNotice();
    if (profile.empty())
      EXPECT_TRUE(player.requests.giveUpChange());
    else
      EXPECT_EQ(player.hear(PROFILE, profile), "");
    EXPECT_EQ(player.client.takeMenuNotice().value_or(""), notice);
    EXPECT_TRUE(player.client.isWalkingFreely());
    EXPECT_EQ(player.answer("applied", 11), "") << "it comes too late, or twice";
    EXPECT_FALSE(player.client.takeMenuNotice());
  }
}

// Revision 11 was made by something else, and the refusal then names that same revision. The
// client must take this as an ordinary refusal and stay in the session.
TEST_F(LateAnswers2, AChangeOfTheServersOwnMayComeBeforeTheAnswer) {
  toss();
  EXPECT_EQ(hear(PROFILE, "revision=11;money=1"), "");
  EXPECT_EQ(answer("stale_profile", 11), "");
  EXPECT_EQ(client.takeMenuNotice(), "Inventory changed. Please reopen the PACK.");
}

// The player has asked while the server's word was on its way.
TEST_F(LateAnswers2, WhateverTheServerOpensComesBeforeAnAnswer) {
  toss();
  fight();
  // The unanswered toss does not stop the battle, and its refusal may still arrive during it.
  EXPECT_TRUE(requests.sendBattleCommand("e1", 1, "a"));
  EXPECT_EQ(answer("busy", 10), "");
  EXPECT_EQ(client.takeMenuNotice(), "The item was not discarded.");
  EXPECT_TRUE(client.isAdmitted());
}

TEST_F(LateAnswers2, ACommandThatTheServerWasTooBusyForIsChosenAgain) {
  fight();
  ASSERT_TRUE(requests.sendBattleCommand("e1", 1, "a"));
  // One command per turn: the second waits until the server has dealt with the first or rejected
  // it.
  EXPECT_FALSE(requests.sendBattleCommand("e1", 1, "a"));
  ASSERT_EQ(hear("{'type':'request_rejected','reason':'authority_mutation_pending'}"), "");
  EXPECT_THAT(show(), testing::HasSubstr("battle 1"));
  EXPECT_TRUE(requests.sendBattleCommand("e1", 1, "a"));
}

// Has ack_seq 1 because the tests that use it as it stands have pressed once.
const std::string IN_BATTLE = "players.1.mode='battle';players.1.encounter_id='e1';players.1.ack_seq=1;";

TEST_F(LateAnswers2, WhatComesInOneBreathIsShownInItsOrder) {
  const auto world = [](int tick, const std::string& changes) {
    return changed(WORLD, "server_tick=" + std::to_string(tick) + ";players.1.ack_seq=1;" + FLY + changes);
  };
  press();
  // The find came first and is shown first, although the battle is already there.
  EXPECT_EQ(bunch({changed(FIND, ""), changed(BATTLE, ""), world(11, IN_BATTLE)}), "loot, battle 1");
  EXPECT_EQ(bunch({changed(BATTLE, WON + std::string(";revision=2"))}), "battle 2");
  ASSERT_TRUE(requests.closeBattle("e1", 2));
  // The world between two battles, or two scenes, is in nobody's way.
  const std::string second = "encounter_id='e2'";
  // Snapshot 12 has no battle and lies between the two. It does not show up as a return to the
  // world: the first battle ends and the second begins.
  EXPECT_EQ(bunch({world(12, ""), changed(BATTLE, second), world(13, IN_BATTLE + "players.1." + second)}),
            "end battle, battle 1");
  EXPECT_EQ(bunch({changed(BATTLE, second + ";revision=2;" + WON)}), "battle 2");
  ASSERT_TRUE(requests.closeBattle("e2", 2));
  EXPECT_EQ(bunch({world(14, ""), changed(SCENE, ""), world(15, "players.1.mode='dialogue'")}),
            "end battle, open here");
}

// A snapshot may also run ahead of what explains it.
TEST_F(LateAnswers2, ABattleIsShownOnceItAndItsPlaceAreThere) {
  // Nothing was pressed in this test, so the later ack_seq=0 overrules the 1 in IN_BATTLE.
  goOn(IN_BATTLE + "players.1.ack_seq=0");
  EXPECT_TRUE(client.isAdmitted());
  EXPECT_EQ(bunch({changed(BATTLE, "")}), "battle 1");
}

}  // namespace
}  // namespace kirvane::gen2::wire
