/*
 * Plays the server's side of duels to a client and checks three things: what it shows, what it
 * sends back and which messages it refuses. A test tells a message, often a template with a few
 * members changed, and gets an empty text if it was taken or else the complaint. What the client
 * has sent is read and used up by sent(), so a bare call to it clears the way for the next check.
 * Challenges, fights and watched duels share the client's battles and requests, which is why one
 * of them can block or end another.
 */
#include "OnlineGame.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::online {
namespace {

using testing::HasSubstr;

// In these templates @ becomes an id, the same one as AN_ID: a request to watch AN_ID is what lets
// the unchanged watched fight in.
constexpr auto CHALLENGE =
    "{'type':'pvp_challenge','challenge_id':@,'challenger_player_id':2,'challenger_name':'BO the {GREAT} one',"
    "'expires_in_ms':30000,'items_allowed':false}";
constexpr auto OUTCOME = "{'type':'pvp_challenge_state','status':'sent','challenge_id':@,'expires_in_ms':5000}";
// The revision matters to the tests below: a message that repeats 2 may not alter the state of the
// fight, and one that goes on has to count up.
constexpr auto FIGHT =
    "{'type':'battle_state','encounter_id':@,'kind':'command','messages':[],'pvp':true,'view':{'revision':2,"
    "'battle_kind':'link','pvp':true,'items_allowed':false,'safari':false,'opponent_name':'BO',"
    "'player':{'species_id':4,'level':9,'hp':5,'max_hp':9,'moves':[{'slot':1,'move_id':33,'key':'BUMP','pp':5}]},"
    "'enemy':{'species_id':1,'level':9,'hp':5,'max_hp':9},'party':[]}}";
constexpr auto WATCHED_FIGHT =
    "{'type':'pvp_spectate_state','encounter_id':@,'kind':'command','messages':[],'view':{'revision':3,"
    "'boundary':'command','turn':0,'battle_kind':'link','pvp':true,'items_allowed':false,'spectator':true,"
    "'safari':false,'host_name':'AL','guest_name':'BO','party':[],'player':{'species_id':4,'level':5,'hp':1,'max_hp':9}"
    ","
    "'enemy':{'species_id':1,'level':5,'hp':7,'max_hp':9}}}";

class Duels : public OnlineGame {
 protected:
  // Reads what is shown, and answers its question with the first row, or with B.
  void answer(bool yes) {
    while (objectOf<TextBox>(game.stack().top())) game.press(Button::a);
    game.press(yes ? Button::a : Button::b);
    game.step(60);
  }
  int screens() { return game.stack().count(); }
};

// Only one challenge is put to the player at a time. The second stays open while a third with
// another id arrives, and that one is declined without a question.
TEST_F(Duels, AChallengeIsAnsweredAsItIsShown) {
  EXPECT_EQ(tell(CHALLENGE), "");
  EXPECT_THAT(game.read(), HasSubstr("Style: LEGACY"));  // and YES
  EXPECT_THAT(sent(),
              testing::AllOf(HasSubstr("pvp_response"), HasSubstr("\"accept\":true"), HasSubstr("experimental")));
  EXPECT_EQ(tell(CHALLENGE, "battle_style='legacy'"), "");
  // While one is shown, another is declined at once.
  EXPECT_EQ(tell(CHALLENGE, "challenge_id='" + ANOTHER_ID + "'"), "");
  EXPECT_THAT(sent(), testing::AllOf(HasSubstr(ANOTHER_ID), HasSubstr("\"accept\":false")));
  // What has been withdrawn needs no answer.
  EXPECT_EQ(tell(OUTCOME, "status='cancelled'"), "");
  // However often the player now says yes, nothing may go out for the withdrawn challenge.
  answer(true);
  answer(true);
  EXPECT_EQ(sent(), "");
  for (const char* fault : {"expires_in_ms=4999", "items_allowed=true", "challenger_player_id='2'", "battle_style='x'"})
    EXPECT_EQ(tell(CHALLENGE, fault), "nearby PvP challenge is invalid") << fault;
}

TEST_F(Duels, OneChallengeIsOpenAtATimeAndLapses) {
  Requests& ask = client.requests();
  EXPECT_TRUE(ask.sendPvpChallenge(2, "legacy"));
  EXPECT_THAT(sent(), HasSubstr("\"battle_style\":\"legacy\""));
  EXPECT_EQ(tell(OUTCOME), "");
  // Both calls have to fail for this to hold: an open challenge blocks a second one as well as a
  // request to watch.
  EXPECT_FALSE(ask.sendPvpChallenge(3, "legacy") || ask.sendPvpSpectateJoin(AN_ID));
  const int before = screens();
  // An outcome that names another challenge is taken without complaint, but it opens no screen.
  EXPECT_EQ(tell(OUTCOME, "status='declined'; challenge_id='" + ANOTHER_ID + "'"), "");
  EXPECT_EQ(screens(), before);
  // The outcome gave the challenge 5000 ms, so after 6 seconds it has lapsed and a new one may be
  // sent.
  client.battles().elapse(6);
  EXPECT_TRUE(ask.sendPvpChallenge(3, "legacy"));
  EXPECT_EQ(tell(OUTCOME, "status='lost'"), "unknown nearby PvP challenge status");
  EXPECT_EQ(tell(OUTCOME, "expires_in_ms=1"), "sent PvP challenge state is invalid");
}

TEST_F(Duels, AFightHasOneScreenAndEachCommandOneAnswer) {
  const int before = screens();
  EXPECT_EQ(tell(FIGHT), "");
  EXPECT_EQ(screens(), before + 1);
  EXPECT_TRUE(client.battles().isOpen());
  EXPECT_FALSE(client.requests().sendPvpChallenge(2, "legacy"));
  // Drops what was sent earlier, so the result holds only what these two presses have caused.
  const auto fight = [&] {
    sent();
    game.press(Button::a);
    game.press(Button::a);
    return sent();
  };
  EXPECT_THAT(fight(), testing::AllOf(HasSubstr("battle_command"), HasSubstr("\"seq\":1")));
  // The first command has not been answered yet, so the same presses send nothing.
  EXPECT_EQ(fight(), "");

  // Whoever waits for the other side has chosen already.
  const std::string refused = "{'type':'battle_rejected','encounter_id':@,'reason':'waiting_for_opponent'}";
  EXPECT_EQ(tell(refused), "");
  EXPECT_EQ(fight(), "");
  // Unlike waiting for the opponent, this reason gives the choice back. The next command is
  // numbered 2, because the presses that were held back used up no number.
  EXPECT_EQ(tell(refused, "reason='busy'"), "");
  EXPECT_THAT(fight(), HasSubstr("\"seq\":2"));

  // A rejection that repeats revision 2 may bring a text but no new facts: 4 hp in place of 5 is
  // refused, a detail alone is taken. The extra press of A then closes that text.
  EXPECT_EQ(tell(FIGHT, "kind='rejected'; view.enemy.hp=4"), "same-revision battle rejection changed mechanics state");
  EXPECT_EQ(tell(FIGHT, "kind='rejected'; view.detail='no'"), "");
  game.press(Button::a);
  EXPECT_THAT(fight(), HasSubstr("\"seq\":3"));

  EXPECT_EQ(tell(FIGHT, "kind='complete'; view.revision=3; view.result='win'"), "");
  game.press(Button::a);
  game.step(200);
  EXPECT_EQ(screens(), before);
  EXPECT_FALSE(client.battles().isOpen());
}

// The client has not had its welcome yet; the test tells it later.
struct BeforeTheWelcome : OnlineGame {
  BeforeTheWelcome() : OnlineGame("") {}
};

TEST_F(BeforeTheWelcome, AFightIsShownToNobody) {
  // Turns the duel into a wild battle by emptying the members that belong to a duel.
  const std::string alone =
      "pvp=null; view.pvp=null; view.items_allowed=null; view.opponent_name=null;"
      "view.battle_kind='wild'; view.evolution_history=[]";
  EXPECT_EQ(tell(FIGHT, alone), "");
  // Money and voskdex are supplied, so that the complaint is about the snapshot that a loss has to
  // bring.
  EXPECT_EQ(tell(FIGHT, alone + "; view.revision=3; kind='complete'; view.result='lose'; money=5; voskdex=" +
                            Json::encode(Table(json(WELCOME)).get("voskdex"_n))),
            "battle loss arrived without an authority snapshot");
  game.step(60);
  ASSERT_EQ(tell(WELCOME), "");
  EXPECT_EQ(game.stack().count(), 1);
  EXPECT_FALSE(client.battles().isOpen());
}

// A state or a refusal counts only after a request to watch. Once the player has left, stragglers
// of that duel are swallowed instead of being reported as unasked for.
TEST_F(Duels, AreWatchedUntilTheOnlookerLeaves) {
  EXPECT_EQ(tell(WATCHED_FIGHT), "unsolicited PvP spectator state");
  const std::string refused = "{'type':'pvp_spectate_rejected','encounter_id':@,'reason':'full'}";
  EXPECT_EQ(tell(refused), "PvP spectator rejection is invalid");
  EXPECT_TRUE(client.requests().sendPvpSpectateJoin(AN_ID));
  EXPECT_FALSE(client.requests().sendPvpSpectateJoin(ANOTHER_ID));
  EXPECT_EQ(tell(refused), "");
  answer(false);
  EXPECT_TRUE(client.requests().sendPvpSpectateJoin(AN_ID));
  EXPECT_EQ(tell(WATCHED_FIGHT), "");
  sent();
  game.press(Button::b);
  EXPECT_THAT(sent(), HasSubstr("pvp_spectate_leave"));
  EXPECT_EQ(tell(WATCHED_FIGHT, "view.revision=4"), "");  // it was on its way
  EXPECT_EQ(tell(refused), "");
  // The same duel can be watched again from any of its turns.
  game.step(200);
  EXPECT_TRUE(client.requests().sendPvpSpectateJoin(AN_ID));
  // Revision 1 is lower than those seen before, so a new request has to start the count afresh.
  EXPECT_EQ(tell(WATCHED_FIGHT, "view.revision=1"), "");
  const int with = screens();
  client.battles().forget();
  EXPECT_EQ(screens(), with - 1);
  EXPECT_EQ(tell(WATCHED_FIGHT, "view.revision=5"), "");  // for another shard's server it goes on
  EXPECT_EQ(tell(refused), "");

  EXPECT_TRUE(client.requests().sendPvpSpectateJoin(AN_ID));
  EXPECT_EQ(tell(WATCHED_FIGHT, "view.revision=1"), "");
  sent();
  // The player's own fight takes precedence: the client leaves the watched duel by itself and
  // swallows what still arrives from it.
  EXPECT_EQ(tell(FIGHT, "encounter_id='" + ANOTHER_ID + "'"), "");
  EXPECT_THAT(sent(), HasSubstr("pvp_spectate_leave"));
  EXPECT_EQ(tell(WATCHED_FIGHT, "view.revision=6"), "");
}

// The bag, where it could be asked for again, is out of reach in a duel.
TEST_F(Duels, AreFoughtWhateverWasPutOff) {
  // The item request stays unanswered and holds back the commands of the fight. Only once it is
  // marked as put off do they go out.
  ASSERT_TRUE(client.requests().sendFieldItem("POTION", 1, 0, 0));
  EXPECT_EQ(tell(FIGHT), "");
  sent();
  const auto fight = [&] { return game.press(Button::a), game.press(Button::a), sent(); };
  EXPECT_EQ(fight(), "");
  client.fence().mutation->retryable = client.fence().mutation->ambiguous = true;
  EXPECT_THAT(fight(), HasSubstr("battle_command"));
  // The server may refuse that because of it. That the player is busy it says of what was asked before the fight.
  for (const auto& [reason, isRefused] :
       {std::pair("authority_operation_busy", false), {"authority_mutation_pending", true}}) {
    // After "busy" the command already sent still counts, so the presses send nothing. After
    // "pending" it was refused, so they send it again.
    ASSERT_EQ(tell(std::string("{'type':'request_rejected','reason':'") + reason + "'}"), "");
    answer(true);
    EXPECT_EQ(fight().empty(), !isRefused);
  }
  // The item request has outlived the fight's commands and still waits to be repeated.
  EXPECT_TRUE(client.fence().awaitsRetry());
}

}  // namespace
}  // namespace kirvane::online
