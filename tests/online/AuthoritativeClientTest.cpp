/*
 * Plays the server's side against the online client: messages are handed to it with tell, often
 * with changes to single fields, and what it sends is read with sent. A client connects, says
 * hello and waits in the state admitting until a welcome lets it in, and a redirect or handoff
 * sends it back there with another server. Tests on Waiting begin before the welcome, those on
 * OnlineGame after it. An empty answer from tell means that the message was accepted, and sent
 * returns what has come since it was last called, so the order of calls matters.
 */
#include "OnlineGame.h"
#include "host/DiskFiles.h"
#include "kirvane/Save.h"
#include "online/client/FailureText.h"
#include "online/client/MutationAnswer.h"

namespace kirvane::online {
namespace {

// Changes that turn a full welcome into a resumed one. Everything the client already holds has to
// be null, since the mark alone is refused while the rest is still there.
constexpr auto RESUMED =
    "party=null;storage=null;items=null;defeated_trainers=null;voskdex=null;story=null;league=null;state_resumed=true";
constexpr auto REDIRECT =
    "{'type':'join_redirect','ticket':'rrrrrrrrrrrrrrrrrrrrrrrrrrrrrrrr','target':{'zone_id':'Z','shard_id':'s2'}}";
// Unlike a redirect, this reaches a client that is already in the world.
constexpr auto HANDOFF =
    "{'type':'shard_handoff','handoff_id':@,'ticket':'hhhhhhhhhhhhhhhhhhhhhhhhhhhhhhhh','target':{'world_id':'w',"
    "'zone_id':'WISKET_TOWN','shard_id':'s2','server_id':'v','routing_epoch':2}}";

// Connected, and not yet let in.
struct Waiting : OnlineGame {
  Waiting() : OnlineGame("") {}
};

TEST_F(Waiting, OnlyAWholeHelloAsksForTheWorld) {
  EXPECT_EQ(sent(),
            "{\"game_version\":\"oxa\",\"ticket\":\"" + std::string(32, 't') + "\",\"type\":\"join_ticket_hello\"}\n");
  EXPECT_EQ(client.state(), AuthoritativeClient::State::admitting);
  EXPECT_FALSE(game.online());

  // The ticket is one character short of 32, so this connection is refused over the ticket itself.
  TcpPeer untouched;
  AuthoritativeClient other(game);
  const auto tried =
      other.connect({.ticket = std::string(31, 't'), .gameVersion = "oxa", .address = untouched.address()});
  EXPECT_EQ(tried.message(), "join ticket is invalid");
  EXPECT_TRUE(other.isFailed());
  // The ticket is whole this time, but the version isn't that of the running game.
  EXPECT_FALSE(other.connect({.ticket = std::string(32, 't'), .gameVersion = "tulm", .address = untouched.address()}));
}

TEST_F(Waiting, AWelcomeIsWholeOrChangesNothing) {
  const std::string before = Json::encode(game.save());
  // Many rows change one field so that it disagrees with another. With coins=51 the two counts of
  // coins differ, while at 10000 both agree and the number itself is too high. The values 251 and
  // 256 lie outside the allowed range as well.
  const std::pair<const char*, const char*> faults[] = {
      {"player_id=0", "welcome player id is invalid"},
      {"starter_required=true", "starter-required welcome already has a starter"},
      {"starter_species_id=2", "welcome starter is missing or invalid"},
      {"starter_species_id=null", "welcome starter is missing or invalid"},
      {"coins=51", "welcome Game Corner state is invalid"},
      {"coins=10000;game_corner.coins=10000", "welcome Game Corner state is invalid"},
      {"repel_steps=251", "welcome Repel state is invalid"},
      {"field_steps.third=1", "authoritative field-step bootstrap has an unexpected field: third"},
      {"field_steps.bramblit.mood=256", "authoritative Bramblit step bootstrap is invalid"},
      {"storage=null", "welcome storage is missing"},
      {"party.1.gen1.game_version='tulm'", "welcome party game version is inconsistent"},
      {"storage.1.kirvane_id=11", "duplicate stored Kirvane identity"},
      {"defeated_trainers=['a','a']", "welcome defeated trainer id is invalid"},
      {"voskdex.unlocked=false", "welcome Voskdex unlock differs from authoritative story"},
      {"starter_required=true;starter_species_id=null", "starter-required welcome exposed an active Kirvane party"},
      {"starter_required=true;starter_species_id=null;party=[]",
       "starter-required welcome contains a completed starter choice"},
      {"state_resumed=true", "resumed welcome must omit the unchanged bootstrap projection"},
      {RESUMED, "authority resumed a welcome without a carried projection"},
      {"snapshot=null", "welcome snapshot is missing"}};
  // A refused welcome leaves the client waiting, which is what lets the next row try on the same
  // connection.
  for (const auto& [changes, failure] : faults) {
    EXPECT_EQ(tell(WELCOME, changes), failure) << changes;
    EXPECT_EQ(client.state(), AuthoritativeClient::State::admitting);
  }
  EXPECT_EQ(Json::encode(game.save()), before);
  // The snapshot is good in itself, so the next try must be newer.
  EXPECT_EQ(tell(WELCOME, "assignment.zone_id='NOWHERE'"), "welcome zone assignment differs from snapshot");
  // The tick goes up with each try, 101, 102, 103, so that the failure comes from the change under
  // test and not from an old snapshot.
  EXPECT_EQ(tell(WELCOME, "snapshot.server_tick=101;snapshot.players.1.x=9999"),
            "welcome references an unavailable local map");
  EXPECT_EQ(tell(WELCOME, "snapshot.server_tick=102"), "");
  EXPECT_EQ(tell(WELCOME, "snapshot.server_tick=103"), "unexpected authority welcome");
}

TEST_F(Waiting, DamageOfAWelcomeNeverDoesMoreThanEndTheSession) {
  // Rising ticks keep a damaged welcome from being refused merely because its snapshot isn't newer
  // than the last.
  Tick tick = 100;
  expectToSurviveDamage(WELCOME, [&](const Table& message) {
    message.table("snapshot"_n).absent() ? void() : message.table("snapshot"_n).set("server_tick"_n, ++tick);
    handleMessage(client, message);
    // Some damage may leave a welcome acceptable. Without leaving again, those after it would be
    // turned away as unexpected and their damage would go untested.
    client.leftShard();
  });
}

TEST_F(OnlineGame, TheWelcomePutsTheServersGameInThePlaceOfTheLocalOne) {
  EXPECT_TRUE(game.online());
  EXPECT_EQ(game.where(), "WISKET_TOWN 5,6 down");
  const Save save(game.save());
  EXPECT_EQ(save.party().length(), 2);
  EXPECT_EQ(save.player().name(), "ARLO");
  EXPECT_EQ(save.money(), 3000);
  // The whole inventory is compared as text, so nothing from the local game may be left in it.
  EXPECT_EQ(Json::encode(save.inventory()), R"({"POTION":3,"VOSK_BALL":5})");
  // The server sends a list of names, and the save keeps them as keys with the value true.
  EXPECT_EQ(Json::encode(save.defeatedTrainers()), R"({"SCREE_ROAD_obj_1":true})");
  EXPECT_EQ(save.pcItems().length(), 0);
}

TEST_F(OnlineGame, AServerThatTakesOverMayRelyOnWhatTheClientHas) {
  // Puts the client in the middle of things: an open request, a handoff asked for, a location, a
  // dialogue and an offer. The checks after the new welcome show which of these outlive the change
  // of server.
  client.fence().mutation.emplace();
  client.fence().runtimeHandoff = "mobile";
  client.holdings().location.emplace();
  client.play([](Sequence& then) { then.ask("Well?") ? then.say("Yes.") : then.say("No."); });
  client.offers().open("karsel_quiz", AN_ID);
  ASSERT_EQ(tell(HANDOFF), "");
  gateway.awaitNext();
  // The hello to the new server offers to go on with what the client holds, which is what makes a
  // resumed welcome possible.
  EXPECT_THAT(sent(), testing::HasSubstr("\"resume_state\":true"));
  EXPECT_EQ(client.state(), AuthoritativeClient::State::admitting);
  EXPECT_FALSE(game.online());

  // Even an empty league counts as sent, and a resumed welcome may not contain it.
  EXPECT_EQ(tell(WELCOME, std::string(RESUMED) + ";league={}"),
            "resumed welcome must omit the unchanged bootstrap projection");
  // Money isn't among the parts left out, so the new server's 7 replaces the old amount while the
  // party stays.
  EXPECT_EQ(tell(WELCOME, std::string(RESUMED) + ";money=7"), "");
  EXPECT_EQ(Save(game.save()).party().length(), 2);
  EXPECT_EQ(Save(game.save()).money(), 7);
  EXPECT_FALSE(client.fence().mutation || client.offers().idOf("karsel_quiz"));
  // The player's wish to change to another client survives, unlike the request, the offer and the
  // dialogue, which belonged to the old server.
  EXPECT_TRUE(client.fence().runtimeHandoff);
  EXPECT_FALSE(client.holdings().location);
  EXPECT_EQ(game.stack().count(), 1);

  ASSERT_EQ(tell(HANDOFF), "");
  EXPECT_EQ(tell(WELCOME), "");  // or bring all of it
  EXPECT_EQ(tell(HANDOFF, "target.routing_epoch=0"), "shard handoff target is invalid");
}

TEST_F(Waiting, ThreeRedirectsAreFollowedAndWhatTheOldServerStillSaysIsNot) {
  // The snapshot follows the redirect in the same write, so it may already have been received when
  // the client turns away. It must not be handled as if the new server had sent it.
  gateway.write(Json::encode(json(REDIRECT)) + "\n{\"type\":\"snapshot\"}\n");
  while (client.connection().zone() != "Z" && !client.isFailed()) client.update(FixedStep::STEP);
  gateway.awaitNext();
  EXPECT_EQ(sent(), "{\"game_version\":\"oxa\",\"target_shard\":\"s2\",\"target_zone\":\"Z\",\"ticket\":\"" +
                        std::string(32, 'r') + "\",\"type\":\"join_ticket_hello\"}\n");
  EXPECT_EQ(client.state(), AuthoritativeClient::State::admitting);
  // The first redirect came over the connection, so these two are the second and third, and the
  // fourth is one too many.
  EXPECT_EQ(tell(REDIRECT), "");
  EXPECT_EQ(tell(REDIRECT), "");
  EXPECT_EQ(tell(REDIRECT), "too many admission redirects");
}

TEST_F(Waiting, TheGatewaysLastWordIsTheReasonOfTheFailure) {
  // The error is written before the connection closes. The client has to read that line first, or
  // it would know just that the connection was lost.
  gateway.write("{\"type\":\"error\",\"code\":\"session_replaced\"}\n");
  gateway.hangUp();
  while (!client.isFailed()) client.update(FixedStep::STEP);
  EXPECT_EQ(client.error(), "authority gateway rejected the session: session_replaced");
}

TEST_F(OnlineGame, ThePlayerLeavesForTheOtherClientOnlyWhereTheyAskedTo) {
  constexpr auto READY =
      "{'type':'runtime_handoff_ready','target':'skerv','target_server_id':'s','address':'h:1',"
      "'ticket':'TTTTTTTTTTTTTTTTTTTTTTTTTTTTTTTT','expires_at':'2031-02-03T04:05:06Z',"
      "'key_base64':'kkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkk='}";
  constexpr auto REFUSED = "{'type':'runtime_handoff_rejected','reason':'target_unavailable'}";
  // Nobody has asked to leave yet. After the request for mobile it is refused again, because the
  // bundle names skerv.
  EXPECT_EQ(tell(READY), "runtime handoff bundle is invalid");
  ASSERT_TRUE(client.requests().requestRuntimeHandoff("mobile"));
  EXPECT_EQ(tell(READY), "runtime handoff bundle is invalid");
  // The rejection uses up the request, so the same message a moment later has nothing to answer.
  EXPECT_EQ(tell(REFUSED), "");
  EXPECT_EQ(game.read(), "That Quenvik map|is not available.");
  EXPECT_EQ(tell(REFUSED), "runtime handoff rejection is invalid");

  ASSERT_TRUE(client.requests().requestRuntimeHandoff("skerv"));
  // A bundle with a field too many doesn't use up the request, as the proper one is still accepted
  // after it.
  EXPECT_EQ(tell(READY, "more=1"), "runtime handoff bundle has an unexpected field: more");
  EXPECT_EQ(tell(READY), "");
  // Accepting the bundle ends the session here, with this text as the reason.
  EXPECT_EQ(client.error(), "This Quenvik map is not available on this platform");
  EXPECT_TRUE(client.isFailed());
}

TEST(FailureTexts, HoldNoTicketAndHaveAnEnd) {
  const std::string token(40, 'k');
  // A run of 40 letters is hidden, while the 31 left after cutting 9 off stay readable. A ticket
  // has 32.
  EXPECT_EQ(boundedFailure("no " + token + ", " + token.substr(9)), "no [REDACTED], " + token.substr(9));
  // The mark at the end is counted in the limit: 5000 characters become 4096 together with it.
  const std::string words = boundedFailure(std::string(5000, ' '));
  EXPECT_EQ(words.size(), 4096u);
  EXPECT_TRUE(words.ends_with(" \n[TRUNCATED]"));
}

TEST_F(OnlineGame, AMessageIsKnownByItsTypeAndMayRepeatAnAnswer) {
  // The marker has to be a true boolean, so 1 is refused, although the type of the message is
  // known.
  for (const auto& [message, failure] :
       {std::pair("[1]", "authority message is invalid"), std::pair("{'type':5}", "authority message is invalid"),
        std::pair("{'type':'pong','idempotent':1}", "authority idempotency marker is invalid"),
        std::pair("{'type':'else'}", "unknown authority message type"),
        std::pair("{'type':'pong','idempotent':true}", "")})
    EXPECT_EQ(tell(message), failure) << message;
}

// What the server has been told since the last time, of each input: its direction, with A and the brake.
std::string inputs(const std::string& lines) {
  std::string told;
  // Takes whole lines, so a last one without its line break is left out. A line that can't be
  // decoded becomes an empty table and is passed over like other messages.
  for (size_t at = 0, end; (end = lines.find('\n', at)) != lines.npos; at = end + 1) {
    const Table line(Json::decode(lines.substr(at, end - at)).valueOr({}));
    if (line.get("type"_n).text() != "input") continue;
    // Up with the brake becomes "up! ", and an input without a direction "- ".
    told += line.get("direction"_n).text("-") + (line.get("action"_n).isTrue() ? "A" : "") +
            (line.get("brake"_n).isTrue() ? "!" : "") + " ";
  }
  return told;
}

TEST_F(OnlineGame, AChangeOfTheButtonsGoesOutAtOnceAndElseASignOfLifeEachSecond) {
  step();
  EXPECT_EQ(inputs(sent()), "");
  game.hold(Button::left);
  // Two directions are held, but one is sent, here the one pressed later.
  game.hold(Button::up);
  step();
  EXPECT_EQ(inputs(sent()), "up ");
  // The 58 steps stay just short of a second of 60 steps. Together with the next 70 they make 128
  // since the change, so signs are due at 60 and 120, which gives two.
  step(58);
  EXPECT_EQ(inputs(sent()), "");
  step(70);
  EXPECT_EQ(inputs(sent()), "up up ");
  game.hold(Button::b);
  step();
  EXPECT_EQ(inputs(sent()), "up! ");
  // Three releases within one step go out as a single input.
  game.release(Button::b);
  game.release(Button::up);
  game.release(Button::left);
  step();
  EXPECT_EQ(inputs(sent()), "- ");
}

constexpr auto BUSY = "{'type':'request_rejected','reason':'authority_operation_busy'}";

TEST_F(OnlineGame, WhileSomethingIsUnsettledNobodyWalksAndNothingElseIsAsked) {
  OnlineRequests& session = *OnlineRequests::of(game);
  ASSERT_EQ(client.requests().discard(game, "POTION", 2), AWAITED);
  // Empties what has been sent so far, so that the check after the step sees new inputs alone.
  sent();
  EXPECT_EQ(client.requests().discard(game, "POTION", 2), Owner::Answer::busy);
  EXPECT_FALSE(session.sendFieldAction("surf"));
  // Held buttons would normally go out at once, as a change. Here nothing may be sent until the
  // discard is settled.
  game.hold(Button::up);
  game.hold(Button::a);
  step();
  EXPECT_EQ(inputs(sent()), "");

  ASSERT_EQ(tell(BUSY), "");  // it hasn't begun
  EXPECT_EQ(game.read(), "That action can't |start|while you're |moving|or busy.|Please try again.");
  // The rejection has ended the discard, so another request can start.
  EXPECT_TRUE(session.sendWorldItem("REPEL"));
}

TEST_F(OnlineGame, ARequestThatTheServerHasntBegunIsForgottenUnlessItMayHaveHappened) {
  constexpr auto BEHIND = "{'type':'request_rejected','reason':'authority_mutation_pending'}";
  // A reference, so it shows the request as it is after each message.
  const auto& mutation = client.fence().mutation;
  ASSERT_TRUE(client.requests().sendShopSale("POTION", 1));
  ASSERT_EQ(tell(BEHIND), "");
  EXPECT_FALSE(mutation);
  ASSERT_TRUE(client.requests().sendShopSale("POTION", 1));
  // Marks the sale as one that may have reached the server. Forgetting it could sell the potion
  // twice, so it is kept and marked for another try instead.
  client.fence().mutation->ambiguous = true;
  ASSERT_EQ(tell(BEHIND), "");
  EXPECT_TRUE(mutation && mutation->retryable);
  EXPECT_EQ(tell(BEHIND, "more=1"), "authority request rejection has an unexpected field: more");
}

TEST_F(OnlineGame, AnOperationOfTheServersOwnIsWaitedForOnce) {
  constexpr auto PENDING =
      "{'type':'authority_pending','operation_id':@,'operation_kind':'daycare','reason':'backend_unavailable'}";
  // The same operation may be announced again without harm, and the text appears once. A different
  // id while this one is open is a conflict.
  EXPECT_EQ(tell(PENDING), "");
  EXPECT_EQ(tell(PENDING), "");
  EXPECT_EQ(game.read(), "Synchronizing with|the server...");
  EXPECT_EQ(tell(PENDING, "operation_id='0a1b2c3d-0000-4000-8000-00000000000b'"),
            "conflicting authority pending operation");
  // The id is right but the kind isn't, and both must match before the operation counts as
  // settled.
  EXPECT_EQ(raised([&] { client.fence().settleAuthorityPending(AN_ID, "story_item"); }),
            "authority pending result correlation is invalid");
  client.fence().settleAuthorityPending(AN_ID, "daycare");
  EXPECT_FALSE(client.fence().hasPendingAuthorityMutation());
  // A rejected story action is accepted with nothing pending, while a rejected daycare operation
  // needs one to refer to.
  EXPECT_EQ(tell(PENDING, "type='authority_rejected';reason='backend_rejected';operation_kind='story_action'"), "");
  EXPECT_EQ(tellAnew(PENDING, "type='authority_rejected';reason='backend_rejected'"),
            "authority rejected Day Care operation is missing");
  // These ids have a version digit of 0 or 6 or a variant digit of c where a UUID keeps them, and
  // the last is empty.
  for (const char* id : {"0a1b2c3d-0000-0000-8000-00000000000a", "0a1b2c3d-0000-6000-8000-00000000000a",
                         "0a1b2c3d-0000-4000-c000-00000000000a", ""})
    EXPECT_FALSE(isOperationId(id)) << id;
}

TEST_F(OnlineGame, TheClockOfThePictureKeepsToThePathsThatTheServerHasToldOf) {
  const double start = client.clock().renderTick();
  EXPECT_EQ(start, 100);
  step();  // what the welcome shows is first drawn as it is
  EXPECT_EQ(client.clock().renderTick(), start);
  // Sixty steps are one second, in which the clock moves on from 100 to 102.
  step(60);
  EXPECT_EQ(client.clock().renderTick(), start + 2);
  Snapshot snapshot = *client.snapshot();
  snapshot.serverTick = 110;
  // The walk lasts from tick 109 to 113 and leads from 5,6 to 5,7.
  snapshot.players[0].movement = PlayerMovement{109, 113, 5, 6, 5, 7, {}};
  RenderClock& clock = client.clock();
  clock.take(snapshot, 1);
  // The clock goes to the start of the walk and not to the server's 110, otherwise the first part
  // of the path would be skipped.
  EXPECT_EQ(clock.renderTick(), 109);
  snapshot.serverTick = 111;
  clock.take(snapshot, 1);
  EXPECT_EQ(clock.renderTick(), 109);
  // A whole second is more than the walk needs, so the clock stops at 113, the end of the known
  // path, though the server's tick is still 111.
  clock.advance(1, snapshot);
  EXPECT_EQ(clock.renderTick(), 113);
}

TEST_F(OnlineGame, ModsChooseTheFollowerByItsRecord) {
  const auto choose = [&](const std::string& record) {
    // Removing the earlier hook first keeps a single choice in force.
    game.hooks->removeOwner("a mod");
    game.hooks->wrap("online.follower_selection", game.lua("return function() return " + record + " end"), {}, "a mod");
  };
  // Lua counts from 1, so this is the second member, whose id is 12.
  choose("game.save.party[2]");
  step();
  EXPECT_THAT(sent(), testing::HasSubstr("{\"kirvane_id\":12,\"type\":\"follower_select\"}"));
  choose("{species = 'KINDLET'}");
  step(70);
  EXPECT_EQ(sent().find("follower_select"), std::string::npos);  // the first has not been answered
  const auto answered = [&](const char* changes) {
    return tell("{'type':'follower_select_state','applied':true}", changes);
  };
  // An applied answer can't carry a reason. It is refused without using up the request, so the
  // next answer is accepted and the one after that has nothing left to settle.
  EXPECT_EQ(answered("reason='rate_limited'"), "follower selection state is invalid");
  EXPECT_EQ(answered(""), "");
  EXPECT_EQ(answered(""), "follower selection state is invalid");
  // The waiting choice goes out now. Its record isn't one from the party, so the id sent is null.
  step();
  EXPECT_THAT(sent(), testing::HasSubstr("{\"kirvane_id\":null,\"type\":\"follower_select\"}"));
}

}  // namespace
}  // namespace kirvane::online
