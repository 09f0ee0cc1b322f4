/*
 * Checks how the client takes the server's answers to items, field moves, field actions and
 * finished steps. Each test starts from a well-formed message, spoils or alters a few members and
 * expects either an empty text or the complaint that names the broken rule. A refused message
 * leaves the request and the saved game as they were, so one test can try several wrong forms
 * before the right one. Answers to a request need that request to be under way, and steps need a
 * snapshot that shows the player walking.
 */
#include "OnlineGame.h"
#include "base/text/Format.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::online {
namespace {

// The cell is the one where the player stands, so an answer carrying this place unchanged reports
// no movement.
constexpr auto PLACE =
    "{'world_id':'w','zone_id':'WISKET_TOWN','shard_id':'s','x':5,'y':6,'facing':'down','server_tick':101,"
    "'repel_steps':0,'travel_mode':'walk','visited_zones':['WISKET_TOWN'],'field_story_flags':{}}";

struct FieldAnswers : OnlineGame {
  // Gives the first page of the text box on top, or an empty text if something else is on top. An
  // empty result therefore means that nothing is being said.
  std::string say() {
    const auto* box = objectOf<TextBox>(game.stack().top());
    return box ? box->face().table("pages"_n).table(1).get(1).text() : "";
  }
  // An answer to the request that is under way, which repeats its members.
  std::string answer(std::string_view written, std::string_view changes = "") {
    Table message = changed(written, changes);
    // Members the message already has are kept, so a test can contradict the request on purpose.
    // There has to be a pending mutation, since it is read without a check.
    for (const auto& [member, value] : client.fence().mutation->request.entries())
      if (!member.is("type") && message.get(member).absent()) message.set(member, value);
    return raised([&] { handleMessage(client, message); });
  }
  // Cuts off the closing brace to append the location, so the message has to end with that brace.
  std::string withPlace(std::string_view message) {
    return std::string(message.substr(0, message.size() - 1)) + ",'location':" + PLACE + "}";
  }
};

// The steps are told twice, in the answer and in its location, and both have to agree. As written
// they are 100 and 0, which is refused; 0 and 0 arms nothing; 100 and 100 is taken, unless the
// player has also moved to x = 6.
TEST_F(FieldAnswers, ARepelCountsAndARopeLeadsOut) {
  game.save().table("inventory"_n).set("REPEL"_n, 2);
  const std::string used = withPlace(
      "{'type':'world_item_state','item_number':30,'applied':true,'consumed':true,'remaining_amount':1,'repel_steps':"
      "100}");
  ASSERT_TRUE(OnlineRequests::of(game)->sendWorldItem("REPEL"));
  EXPECT_EQ(answer(used), "authoritative world item result is invalid");
  EXPECT_EQ(answer(used, "repel_steps=0"), "applied Repel changed location or did not arm steps");
  EXPECT_EQ(answer(used, "location.repel_steps=100; location.x=6"),
            "applied Repel changed location or did not arm steps");
  EXPECT_EQ(answer(used, "location.repel_steps=100"), "");
  EXPECT_EQ(game.save().get("repelSteps"_n).integer(), 100);
  EXPECT_EQ(game.save().table("inventory"_n).get("REPEL"_n).integer(), 1);
  // The accepted answer has settled the request; the refused ones before it left it pending, or
  // they could not have been followed by another.
  EXPECT_FALSE(client.fence().hasPendingAuthorityMutation());
}

TEST_F(FieldAnswers, AnAnswerThatWasPutOffIsHeldToThePlaceThatItNamed) {
  game.save().table("inventory"_n).set("REPEL"_n, 2);
  const std::string later = withPlace(
      "{'type':'world_item_state','item_number':30,'applied':false,'consumed':false,'remaining_amount':2,"
      "'repel_steps':0,'reason':'backend_unavailable'}");
  ASSERT_TRUE(OnlineRequests::of(game)->sendWorldItem("REPEL"));
  // The service being unavailable does not settle the matter: the client keeps the place named
  // here and compares the answer to the repeated request with it. Another visited zone is then an
  // error, while the tick and the story flags may have moved on.
  ASSERT_EQ(answer(later), "");
  EXPECT_THAT(say(), testing::HasSubstr("still"));
  game.read();
  ASSERT_TRUE(OnlineRequests::of(game)->sendWorldItem("REPEL"));
  EXPECT_EQ(answer(later, "location.visited_zones=['WISKET_TOWN','OXAS_HOUSE']; reason='busy'"),
            "world item changed unrelated canonical location state");
  // Another player's boulder has fallen meanwhile.
  EXPECT_EQ(answer(later, "location.server_tick=200; location.field_story_flags={'EVENT_A':true}; reason='busy'"), "");
}

TEST_F(FieldAnswers, FieldMovesLandWhereTheyWereSent) {
  const std::string flown = withPlace("{'type':'field_move_state','applied':true,'reason':'applied'}");
  ASSERT_TRUE(OnlineRequests::of(game)->sendFieldMove("fly", 1, "SORVALE_CITY"));
  // The place is still WISKET_TOWN, although the request named SORVALE_CITY.
  EXPECT_EQ(answer(flown), "applied targeted field move landed in a different zone");
  EXPECT_EQ(answer(flown, "location.zone_id='SORVALE_CITY'; location.x=12; location.y=20"), "");
  EXPECT_EQ(game.where(), "SORVALE_CITY 12,20 down");
  EXPECT_EQ(say(), "FLY route");
  EXPECT_TRUE(client.fence().location);  // until the snapshots have followed
}

TEST_F(FieldAnswers, TheWayHomeEndsBeforeTheHouse) {
  const std::string home = withPlace("{'type':'field_move_state','applied':true,'reason':'applied'}");
  ASSERT_TRUE(OnlineRequests::of(game)->sendFieldMove("home"));
  // The way home has to end on 5, 6, so one cell to the right is refused.
  EXPECT_EQ(answer(home, "location.x=6"), "home recovery landed outside its canonical start cell");
  EXPECT_EQ(answer(home, "applied=false; reason='invalid_move'"), "authoritative field move result is invalid");
  EXPECT_EQ(answer(home), "");
}

// The flags are taken over even though the action was not applied: the bicycle is refused, yet
// onBike and strengthActive are set. The unknown member at the end does no harm.
TEST_F(FieldAnswers, FieldActionsTellTheirFlagsWhateverTheyCameTo) {
  constexpr auto STATE =
      "{'type':'field_state','seq':1,'action':'bicycle','applied':false,'zone_id':'WISKET_TOWN','x':5,'y':6,"
      "'surfing':false,'on_bike':true,'strength_active':true,'flash_lit':false,'reason':'missing_bicycle','more':1}";
  EXPECT_EQ(tell(STATE), "");
  EXPECT_TRUE(game.save().get("onBike"_n).truthy() && game.world.face().get("strengthActive"_n).truthy());
  EXPECT_EQ(say(), "You need a");
  struct Case {
    const char *changes, *failure, *line;
  };
  // Which members are required depends on the action and its result. A cut that worked here in
  // town needs a target, but not in OXAS_HOUSE. Fishing needs a rod, and once applied it has to
  // say whether there was a bite. A bite itself brings no text.
  for (const Case& c :
       {Case{"applied=true", "", "BICYCLE mode"},
        Case{"action='cut'; applied=true", "authority CUT target is invalid", ""},
        Case{"action='cut'; applied=true; zone_id='OXAS_HOUSE'", "", "CUT cleared the"},
        Case{"action='cut'; target_x=-1; target_y=-1; reason='nothing_to_cut'", "", "Nothing to CUT!"},
        Case{"action='fish'", "authoritative fishing state is invalid", ""},
        Case{"action='fish'; rod_key='OLD_ROD'", "", "Fishing was"},
        Case{"action='fish'; rod_key='OLD_ROD'; applied=true", "authoritative fishing state is invalid", ""},
        Case{"action='fish'; rod_key='OLD_ROD'; applied=true; bite=false", "", "Not even a"},
        Case{"action='fish'; rod_key='OLD_ROD'; applied=true; bite=true", "", ""},
        Case{"action='fly'", "field state is invalid", ""}}) {
    // Closes the text of the case before, which would otherwise be taken for that of this one.
    game.read();
    EXPECT_EQ(tell(STATE, c.changes), c.failure) << c.changes;
    EXPECT_EQ(say(), c.line) << c.changes;
  }
  expectToSurviveDamage(STATE, [&](const Table& message) { handleMessage(client, message); });
}

// A step from 5, 6 to the right, which the snapshot shows under way.
struct FieldSteps : FieldAnswers {
  // Holds the last message told, with its changes, so that a test can send the very same one
  // again.
  Table message;
  FieldSteps() {
    // The inner list says that the step lasts from tick 101 to 105 and leads from 5, 6 to 6, 6.
    // The arrival below has to match it in cell, facing and tick.
    EXPECT_EQ(tell("{'type':'snapshot_delta','server_tick':101,'base_tick':100,'route_epoch':1,"
                   "'player_updates':[[1,72,0,3,[101,105,5,6,6,6,0]]]}"),
              "");
    step();
  }
  // Poison and all else as they are now, with the given changes.
  std::string arrive(std::string_view changes = "") {
    const Table save = game.save();
    message = changed(
        formatText("{'type':'field_poison_state','operation_id':@,'applied':false,'money':3000,'repel_wore_off':false,"
                   "'poison_step_mod':%d,'bramblit':{'happiness':90,'mood':128,'walk_steps':0,'walking_bump':false,"
                   "'poison_faints':0},'intent_reset':true,'handoff_pending':false,'location':%s}",
                   (save.get("poisonSteps"_n).integer() + 1) % 4, PLACE),
        "location.x=6; location.facing='right'; location.server_tick=105");
    message.set("party"_n, Table(json(WELCOME)).get("party"_n));
    Table more = changed(Json::encode(message), changes);
    return raised([&] { handleMessage(client, message = more); });
  }
};

TEST_F(FieldSteps, APlainStepLandsThePlayerAndCounts) {
  EXPECT_EQ(arrive("poison_step_mod=2"), "field poison step counter is inconsistent");
  EXPECT_EQ(arrive("bramblit.mood=1"), "authoritative Bramblit step projection is inconsistent");
  EXPECT_EQ(arrive("location.facing='left'"), "authoritative completed-step location is invalid");
  EXPECT_EQ(arrive("party.1.level=10"), "field poison party projection is inconsistent");
  // The four refusals above have counted no step.
  EXPECT_EQ(game.save().get("poisonSteps"_n).integer(), 0);
  ASSERT_EQ(arrive(), "");
  EXPECT_EQ(game.save().get("poisonSteps"_n).integer(), 1);
  EXPECT_EQ(game.where(), "WISKET_TOWN 6,6 right");
  // A repeated message is recognised and taken without counting the step again. With the same
  // operation but other money it is refused.
  EXPECT_EQ(raised([&] { handleMessage(client, message); }), "");  // once more
  EXPECT_EQ(game.save().get("poisonSteps"_n).integer(), 1);
  message.set("money"_n, 1);
  EXPECT_EQ(raised([&] { handleMessage(client, message); }), "field poison replay changed its canonical payload");
}

TEST_F(FieldSteps, OneThatLeadsToAnotherShardIsSeenWithItsWelcome) {
  constexpr auto BEYOND = "location.zone_id='OXAS_HOUSE'; location.x=3; location.y=4; location.shard_id='s2'";
  EXPECT_EQ(arrive(BEYOND), "authoritative completed-step location is invalid");
  // Another shard is allowed only with a pending handoff. Until the welcome of that shard arrives,
  // the player is still shown on 5, 6 and the new place waits in the fence.
  ASSERT_EQ(arrive(std::string(BEYOND) + "; handoff_pending=true"), "");
  EXPECT_EQ(game.where(), "WISKET_TOWN 5,6 right");
  EXPECT_TRUE(client.fence().location->handoffPending);
}

TEST_F(FieldSteps, PoisonBitesEveryFourthStep) {
  constexpr auto ILL = "party.1.gen1.status='PSN'; party.1.gen1.current_hp=1; party.2.gen1.current_hp=5";
  const Table before = changed(WELCOME, ILL);
  // The client works out the effect of poison from the party it holds, so the ill one has to be
  // stored before the step arrives.
  client.holdings().keepParty(client.holdings().readParty(before.table("party"_n)));
  game.save().set("poisonSteps"_n, 3);
  // With 3 steps saved, this one is the fourth and poison may strike. The first of the party goes
  // from 1 hp to 0 and loses its status, since a fainted one that is still poisoned is refused.
  // The second keeps its 5.
  const std::string bitten =
      "applied=true; reason='damaged'; party.1.gen1.current_hp=0; party.1.runtime_revision=2; "
      "party.2.gen1.current_hp=5";
  EXPECT_EQ(arrive(bitten + "; party.1.gen1.status='PSN'"), "field poison party projection is inconsistent");
  EXPECT_EQ(arrive(bitten + "; bramblit.poison_faints=1"), "field poison Bramblit faint count is inconsistent");
  EXPECT_EQ(arrive(bitten + "; poison_step_mod=1"), "field poison damage arrived outside its four-step boundary");
  ASSERT_EQ(arrive(bitten), "");
  EXPECT_EQ(game.save().table("party"_n).table(1).get("hp"_n).integer(-1), 0);
  EXPECT_EQ(game.world.face().get("poisonFlash"_n).integer(), 12);
  EXPECT_THAT(say(), testing::Not(""));
}

TEST_F(FieldSteps, WhoeverFaintsWithoutAnyoneLeftIsTakenToBeHealed) {
  // The second member is taken out, so nobody is left once the first one faints.
  const Table before = changed(WELCOME, "party.1.gen1.status='PSN'; party.1.gen1.current_hp=1; party.2=null");
  client.holdings().keepParty(client.holdings().readParty(before.table("party"_n)));
  game.save().set("poisonSteps"_n, 3);
  const std::vector<ServerMon> healthy = client.holdings().readParty(Table(json(WELCOME)).table("party"_n));
  // Full hp and pp are worked out from the welcome's party and the game data, because the client
  // accepts only a complete healing. The blackout has to name the same cell as the location: x = 4
  // against 3 is refused.
  const std::string healed = formatText(
      "applied=true; reason='blackout'; party.2=null; party.1.runtime_revision=2; party.1.gen1.current_hp=%d;"
      "party.1.gen1.moves=[{'move_id':33,'pp':%d}]; location.zone_id='OXAS_HOUSE'; location.x=3; location.y=4;"
      "blackout={'zone_id':'OXAS_HOUSE','x':3,'y':4,'facing':'right','money_lost':0}",
      healthy[0].maxHp(),
      Table(game.data().table("moves"_n)).table(Value(healthy[0].moves[0].id)).get("pp"_n).integer());
  EXPECT_EQ(arrive(healed + "; blackout.x=4"), "authoritative field poison blackout is invalid");
  EXPECT_EQ(arrive(healed + "; party.1.gen1.current_hp=1"), "field poison party projection is inconsistent");
  ASSERT_EQ(arrive(healed), "");
  EXPECT_EQ(game.where(), "OXAS_HOUSE 3,4 right");
}

TEST_F(FieldSteps, ARepelWearsOff) {
  // One step is left and this one uses it up, so the location's 0 is right, but the message also
  // has to say that the repel wore off.
  game.save().set("repelSteps"_n, 1);
  EXPECT_EQ(arrive(), "field poison Repel projection is inconsistent");
  EXPECT_EQ(arrive("repel_wore_off=true"), "");
  EXPECT_THAT(say(), testing::HasSubstr("smell"));
}

}  // namespace
}  // namespace kirvane::online
