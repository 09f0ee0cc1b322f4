/*
 * Tests the screen of an online battle from both ends: messages of the server go in, buttons are
 * pressed, and what the screen asks of its session is compared. tell and tellOnlooker change a
 * template, pass it through AuthoritativeProtocol and apply it to the AuthoritativeBattleState
 * that begin has put on the game's stack. play then steps the game until the messages are over,
 * and returns their text. Session stands in for the connection and notes the requests in asked.
 * Some tests also compare drawn frames with stored pictures.
 */
#include "app/game/Notice.h"
#include "app/gen1/Frame.h"
#include "base/text/Format.h"
#include "base/text/Join.h"
#include "battle/picture/Presentation.h"
#include "host/sound/Sound.h"
#include "online/Messages.h"
#include "online/battle/AuthoritativeBattleState.h"
#include "online/protocol/AuthoritativeProtocol.h"
#include "support/WidgetTest.h"
#include "ui/widgets/TextBox.h"
#include "world/OverworldController.h"

namespace kirvane::online {
namespace {

using Command = outbound::BattleCommand;
using testing::ElementsAre;
using testing::HasSubstr;

// The party is made for the tests below: slot 1 is out and slot 2 has no hp, which leaves slot 3
// to switch to. Each tell starts from this text again, so a change made for one message is gone in
// the next unless it is repeated.
constexpr auto WILD =
    "{'type':'battle_state','encounter_id':@,'kind':'command','messages':[],'view':{'revision':1,'battle_kind':'wild',"
    "'evolution_history':[],'active_party_slot':1,"
    "'player':{'species_id':4,'species_key':'KINDLET','name':'EMBER','level':12,'hp':30,'max_hp':33,'moves':["
    "{'slot':1,'move_id':33,'key':'BUMP','pp':35},{'slot':2,'move_id':52,'key':'EMBER_PUFF','pp':0}]},"
    "'enemy':{'species_id':16,'species_key':'PECKIT','level':9,'hp':20,'max_hp':24,'status':'PSN'},'party':["
    "{'party_slot':1,'species_id':4,'species_key':'KINDLET','name':'EMBER','level':12,'hp':30,'max_hp':33,'moves':["
    "{'slot':1,'move_id':33,'key':'BUMP','pp':35},{'slot':2,'move_id':52,'key':'EMBER_PUFF','pp':0}]},"
    "{'party_slot':2,'species_id':16,'species_key':'PECKIT','level':5,'hp':0,'max_hp':17,'moves':[]},"
    "{'party_slot':3,'species_id':16,'species_key':'PECKIT','level':6,'hp':11,'max_hp':19,'moves':[]}]}}";

// Turns WILD into a battle between two players. The pvp mark is set twice, in the view and in the
// message around it.
constexpr auto DUEL =
    "view.evolution_history=null; view.pvp=true; pvp=true; view.items_allowed=false; "
    "view.safari=false; view.battle_kind='link'; view.opponent_name='BO';";

// All that the screen asks of the session.
class Session : public BattleAuthority {
 public:
  // Notes only the command member, so the expected texts contain neither the encounter id nor the
  // number sent with it. With mayAsk off, nothing is noted and the screen is told false.
  bool sendBattleCommand(const std::string& id, const Command& command) override {
    if (mayAsk) asked.push_back(Json::encode(outbound::battleCommand(1, id, command).get("command"_n)));
    return mayAsk;
  }
  bool sendPvpSpectateLeave(const std::string&) override { return asked.push_back("stops watching"), true; }
  // The two texts tell a battle that was over from one that was left before its end.
  void battleLeft(const std::string&, bool isOver) override { asked.push_back(isOver ? "left at the end" : "left"); }
  bool presentLeagueCeremony() override { return asked.push_back("ceremony"), true; }
  void fail(const std::string& reason) override { asked.push_back("failed: " + reason); }
  std::vector<std::string> asked;
  bool mayAsk = true;
};

class OnlineBattle : public WidgetTest {
 protected:
  OnlineBattle() {
    SoundOutput::close();
    game.lua("game.save.version, game.save.options.textSpeed = 'oxa', 1");
    game.use(world, world.face());
  }
  // The stack belongs to the base class and would outlive the members here. Clearing it now takes
  // the battles away while session and world still exist.
  ~OnlineBattle() override { game.stack().clear(); }

  // Puts a new battle on the stack and points battle at it. An earlier one is not removed here, so
  // tests that count the stack or draw it have to end theirs first. Lua finds the new one as the
  // global "battle".
  void begin(bool isSpectator = false) {
    const auto made = Held<AuthoritativeBattleState>::make(game, session, AN_ID, isSpectator);
    battle = game.stack().push(made);
    face = made.face();
    game.globals.set("battle"_n, face);
  }
  void tell(std::string_view changes, std::string_view message = WILD) {
    battle->apply(AuthoritativeProtocol().acceptBattleState(changed(message, changes), AN_ID).value());
  }
  void tellOnlooker(std::string_view changes) {
    constexpr auto WATCHED =
        "{'type':'pvp_spectate_state','encounter_id':@,'kind':'command','messages':['Hi.'],'view':{'revision':1,"
        "'boundary':'command','turn':0,'battle_kind':'link','pvp':true,'items_allowed':false,'spectator':true,"
        "'safari':false,'host_name':'AL','guest_name':'BO','party':[],"
        "'player':{'species_id':4,'species_key':'KINDLET','level':5,'hp':1,'max_hp':9},"
        "'enemy':{'species_id':16,'species_key':'PECKIT','level':5,'hp':7,'max_hp':9}}}";
    battle->apply(AuthoritativeProtocol().acceptSpectateState(changed(WATCHED, changes), AN_ID).value());
  }
  // Plays to the next menu, and gives the pages that it showed.
  std::string play(const std::function<void()>& watch = [] {}) {
    std::string pages;
    Table last;
    // The limit keeps a battle that never leaves MESSAGES from hanging the test; the pages so far
    // are then returned and the comparison fails.
    for (int steps = 0; steps < 3000 && battle->course().phase() == BattlePhase::MESSAGES; steps++) {
      game.step();
      watch();
      // The same row can be current for many steps. Comparing it with the last one adds its text
      // once, and a gap without a row does not make it count again.
      const QueueRow row = battle->queueState().current();
      if (!row.absent() && !row.is(last)) pages += (pages.empty() ? "" : " | ") + row.text();
      if (!row.absent()) last = row;
    }
    // Expected texts need not know where a page breaks its lines.
    std::ranges::replace(pages, '\n', ' ');
    return pages;
  }
  std::string meet(std::string_view changes = "") {
    begin();
    tell(changes);
    return play();
  }
  PixelData shot(Size window) {
    return TestWindow::frame(window, [&] { drawFrame(game, Notice()); });
  }

  std::shared_ptr<Session> session = std::make_shared<Session>();
  OverworldController world{game};
  AuthoritativeBattleState* battle = nullptr;
  Table face;
};

TEST_F(OnlineBattle, OpensWithWhoeverIsMetAndThenAsksForACommand) {
  EXPECT_EQ(meet("messages=['A # BALL!']"), "A wild PECKIT blocks the way! | Go! EMBER! | A # BALL!");
  EXPECT_EQ(battle->player().mon().hp(), 30);
  EXPECT_EQ(battle->enemy().mon().status(), "PSN");
  EXPECT_EQ(meet("view.battle_kind='trainer'; view.opponent_name='BO'"), "BO wants to fight! | Go! EMBER!");
  EXPECT_EQ(meet(DUEL), "BO wants to battle! | Go! EMBER!");
  // Nobody is sent out in the safari, so there is no second page.
  EXPECT_EQ(meet("view.safari=true; view.safari_balls=3"), "A wild PECKIT blocks the way!");
  // Only a battle met at its first revision has an opening. One that is joined at revision 3 goes
  // straight to the menu, which other tests use to skip the pages.
  EXPECT_EQ(meet("view.revision=3"), "");
}

// What the buttons ask of the server, from the main menu.
TEST_F(OnlineBattle, EveryCommandIsInReachOfTheButtons) {
  const std::string safari = "view.safari=true; view.safari_balls=0";
  const std::string noMoves = "view.player.moves=[]";
  // Gives the changes that turn WILD into a forced choice with these rows.
  const auto choice = [](const std::string& detail, const std::string& choices) {
    return "kind='choice'; view.detail='" + detail + "'; choices=" + choices;
  };
  const std::string next = choice("replacement", "[{'kind':'run'}]"),
                    copy = choice("mimic", "[{'move_key':'BUMP','target_slot':3}]"),
                    learn = choice("learn_move", "[{'move_key':'BUMP','forget_slot':2}]"),
                    evolution = choice("evolution",
                                       "[{'kind':'evolution','accept':true},{'kind':'evolution','accept':false}]") +
                                "; view.party.1.species_id=4; evolution={'kirvane_id':6,'party_slot':1,"
                                "'from_species_id':4,'to_species_id':5,'level':12}";
  // The bag is shown in bagOrder: two steps down lead to VOSK_BALL, and one step up from the top
  // goes round to X_SPEED.
  game.lua("game.save.inventory = {POTION = 2, ETHER = 1, VOSK_BALL = 5, X_SPEED = 1, REPEL = 4}");
  game.lua("game.save.bagOrder = {'POTION', 'ETHER', 'VOSK_BALL', 'REPEL', 'X_SPEED'}");
  // Each case starts at a fresh menu; d, u, A and B are the buttons. For "ddAdAAA", dd goes to the
  // items, A opens them, d goes to ETHER, and three times A picks it, the party's first and its
  // first move. In "dABuA" the cursor is back at the top after B, so that up goes round to
  // running. An empty asked means that nothing may be sent, as with no safari balls left.
  const struct {
    std::string state, buttons, asked;
  } cases[] = {
      {"", "AA", R"({"kind":"move","slot":1})"},
      {"", "AAA", R"({"kind":"move","slot":1})"},  // once
      {noMoves, "AA", R"({"kind":"move","slot":1})"},
      {"", "dAA", R"({"kind":"switch","party_slot":3})"},
      {"", "dABuA", R"({"kind":"run"})"},
      {"", "ddAAA", R"({"item_key":"POTION","kind":"item","move_slot":0,"party_slot":1})"},
      {"", "ddAdAAA", R"({"item_key":"ETHER","kind":"item","move_slot":1,"party_slot":1})"},
      {"", "ddAdAABBBdAA", R"({"kind":"switch","party_slot":3})"},
      {"", "ddAddA", R"({"item_key":"VOSK_BALL","kind":"ball"})"},
      {"", "ddAuA", R"({"item_key":"X_SPEED","kind":"item","move_slot":0,"party_slot":0})"},
      {DUEL, "uA", R"({"kind":"run"})"},
      {safari, "A", ""},
      {safari, "ddA", R"({"action":"rock","kind":"safari"})"},
      {next, "BA", R"({"kind":"switch","party_slot":3})"},
      {next, "uA", R"({"kind":"run"})"},
      {copy, "A", R"({"kind":"mimic","target_slot":3})"},
      {learn, "A", R"({"forget_slot":0,"kind":"learn_move"})"},
      {learn, "dA", R"({"forget_slot":2,"kind":"learn_move"})"},
      {evolution, "B", R"({"accept":false,"kind":"evolution"})"},
  };
  for (const auto& [state, buttons, asked] : cases) {
    // Only what the buttons cause should count, and asked keeps its entries from the case before.
    session->asked.clear();
    meet(state);
    press(buttons);
    EXPECT_EQ(joinedBy(",", session->asked), asked) << state << " " << buttons;
  }
}

// There is no way round a forced choice, also when an answer to it is refused.
TEST_F(OnlineBattle, ARefusalLeadsBackToWhatWasAsked) {
  // Three answers to the choice are noted. The first A sends slot 0, the row above the one
  // offered. After the first refusal B does not get out, and d and A send slot 2. After the
  // second, three presses send just one more command, again with slot 2.
  const std::string learn = "kind='choice'; view.detail='learn_move'; choices=[{'move_key':'BUMP','forget_slot':2}];";
  meet(learn);
  press("A");
  EXPECT_TRUE(battle->awaitsAnswer());
  // Later changes win over earlier ones, so this is a refusal that names the choice but brings no
  // rows. Those told before have to remain.
  tell(learn + "kind='rejected'; view.revision=2; choices=null");
  press("BdA");
  tell("kind='rejected'; view.revision=3");
  press("AdA");
  EXPECT_THAT(session->asked, ElementsAre(HasSubstr("\"forget_slot\":0"), HasSubstr("\"forget_slot\":2"),
                                          HasSubstr("\"forget_slot\":2")));
  tell("view.revision=4");
  press("A");
  tell("kind='rejected'; view.revision=5");
  press("AAA");
  EXPECT_THAT(session->asked.back(), HasSubstr("\"kind\":\"move\""));
  // One that is told in another way leaves the menu as it was.
  battle->releaseCommand();
  // The moves are still open, so a single A sends the command again: three answers, one move and
  // this one make five.
  press("A");
  EXPECT_EQ(session->asked.size(), 5);
}

TEST_F(OnlineBattle, RowsChangeWhoIsOutAndTheViewHasTheLastWord) {
  game.lua("seen = ''");
  // The second text of each pair is a Lua expression. It is put into a handler that adds its value
  // to seen, so the three events are collected in the order in which they come.
  for (const auto& [event, what] : {std::pair{"battle.started", "e.kind .. e.species .. e.level"},
                                    {"battle.battler_switched", "'in ' .. e.battler.name .. e.side.index"},
                                    {"battle.fainted", "'down ' .. e.battler.name"}})
    game.events->on(event, game.lua(formatText("return function(e) seen = seen .. %s .. ',' end", what)));
  // The rows disagree with the view on purpose: the one that brings in ROOK has an 8 where the
  // view says level 9, and their last hp is 4 where the view says 3.
  const std::string turn =
      "messages=['Go on!','Oh!']; presentation_version=1; presentation_events=[[1,1],[2,'BUMP',0,1,4,0,false],[3,1,9],"
      "[5,1,16,'PECKIT','ROOK',8,22,22,false],[2,false,0,1,5,0,false],[3,1,4],[6,1],[4,20],[1,2]];";
  begin();
  tell(turn + "view.enemy.name='ROOK'; view.enemy.hp=3");
  // Told before anything has been played, so it has to wait behind the rows of the first turn.
  tell("view.revision=2; messages=['Later.']; view.enemy.hp=0");
  // Applying a message only queues its rows. The 9 among them must not show before it is played.
  EXPECT_FALSE(battle->enemy().mon().hp() == 9);
  // Keeps each change of the shown hp, with -1 while there is none.
  std::vector<int> shown;
  const auto watch = [&] {
    const int hp = battle->enemy().shownHP().value_or(-1);
    if (shown.empty() || shown.back() != hp) shown.push_back(hp);
  };
  EXPECT_EQ(play(watch), "A wild ROOK blocks the way! | Go! EMBER! | Go on! | Oh! | Later.");
  // One fall only: the hp of 0 in the second view does not raise the event again for the same
  // battler.
  EXPECT_EQ(game.lua("return seen").text(), "wildPECKIT9,in ROOK2,down ROOK,");
  // 9, 22 and 4 come from the rows, 3 and 0 from the two views that follow them. Values in between
  // may appear as well.
  EXPECT_THAT(shown, testing::AllOf(testing::Contains(9), testing::Contains(22), testing::Contains(4),
                                    testing::Contains(3), testing::Contains(0)));
  EXPECT_EQ(battle->enemy().mon().level(), 9);
}

TEST_F(OnlineBattle, WhatTheDatasetLacksIsShownInWords) {
  begin();
  tell("view.enemy.species_key='NOBODY'; view.enemy.species_id=151; view.enemy.name='{WHO}'; messages=['Hm.']");
  // There was no play() before this: a species that the dataset lacks leads straight to the menu,
  // with no pages to read first.
  EXPECT_EQ(battle->course().phase(), BattlePhase::ONLINE_MENU);
  game.options().set("battleLayout"_n, "wide");
  EXPECT_TRUE(looksLike(shot({160, 144}), "online/battle-in-words"));
  press("AA");
  tell("view.revision=2; kind='complete'; money=1; view.result='win'");
  press("A");
  EXPECT_THAT(session->asked, ElementsAre(HasSubstr("move"), "left at the end", "ceremony"));
  EXPECT_EQ(game.stack().count(), 0);

  // Also from the middle of a turn.
  meet("presentation_version=1; presentation_events=[[5,0,151,'NOBODY','X',8,22,22,false],[4,600]]");
  // The unknown species now comes by a row and not by the view. The row after it must not hold up
  // the menu.
  game.step(2);
  EXPECT_EQ(battle->course().phase(), BattlePhase::ONLINE_MENU);
}

TEST_F(OnlineBattle, EndsWhenThePlayerHasReadIt) {
  meet("view.revision=3");
  tell("view.revision=4; kind='complete'; money=1; view.result='win';");
  EXPECT_EQ(battle->course().result(), "win");
  press("AA");
  EXPECT_TRUE(game.stepUntil([&] { return game.stack().count() == 0; }));
  EXPECT_THAT(session->asked, ElementsAre("left at the end", "ceremony"));

  // The server may end one at any moment.
  meet();
  game.stack().push(Held<TextBox>::make(game, "Hello."));
  // The battle goes from under the text box, which stays as the only one on the stack.
  battle->dismiss();
  EXPECT_EQ(game.stack().count(), 1);
}

TEST_F(OnlineBattle, AnOnlookerOnlyLeaves) {
  begin(true);
  tellOnlooker("");
  EXPECT_EQ(play(), "AL vs BO! | Hi.");
  // A, down and up ask for nothing. B sends the leave and closes the screen, which counts as left
  // before the end.
  press("AduB");
  EXPECT_THAT(session->asked, ElementsAre("stops watching", "left"));
}

TEST_F(OnlineBattle, ItsFailuresEndTheSessionAndNotTheGame) {
  // An unknown kind of choice raises nothing here and reaches the session as a failure. The choice
  // below, which is known but has no rows, does raise its error.
  EXPECT_EQ(raised([&] { meet("kind='choice'; view.detail='tea'"); }), "");
  EXPECT_THAT(session->asked, ElementsAre("failed: unsupported authority battle choice"));
  session->asked.clear();
  EXPECT_EQ(raised([&] { meet("view.revision=2; kind='choice'; view.detail='mimic'"); }),
            "authority battle choice has no legal rows");
  session->mayAsk = false;
  meet();
  press("AAA");
  // A command that the session did not take must not leave the screen waiting for an answer.
  EXPECT_FALSE(battle->awaitsAnswer());
  // Without a session a press has to pass without a crash, while a new battle has to refuse to
  // begin.
  session.reset();
  press("A");
  EXPECT_NE(raised([&] { begin(); }), "");
}

// After a change to what is drawn, tools/refresh-pictures writes the references anew.
TEST_F(OnlineBattle, BothLayoutsHaveRoomForEveryMenu) {
  // A long name and three digits of hp on both sides, to show whether the rows have room for them.
  const std::string party = "view.party.1.name='ABCDEFGHIJKLMN'; view.party.1.hp=100; view.party.1.max_hp=100;";
  const std::pair<std::string, std::string> moments[] = {
      {"", ""},
      {"", "A"},
      {"view.active_party_slot=3;" + party, "dA"},
      {"view.safari=true; view.safari_balls=30", "d"},
      {"kind='choice'; view.detail='evolution'; view.party.1.species_id=4; evolution={'kirvane_id':6,'party_slot':1,"
       "'from_species_id':4,'to_species_id':5,'level':12}; choices=[{'kind':'evolution','accept':true},"
       "{'kind':'evolution','accept':false}]",
       ""},
      {"kind='rejected'", ""},
      {"kind='complete'; money=1; messages=['EMBER gained\\n12 EXP. Points!']", ""},
      {"", "AA"},
  };
  for (const auto& [layout, name] : {std::pair{"og", "online/battle-classic"}, {"wide", "online/battle-wide"}}) {
    game.options().set("battleLayout"_n, layout);
    std::vector<PixelData> pictures;
    for (const auto& [state, buttons] : moments) {
      meet(state);
      press(buttons);
      // Each layout is drawn at its own size, so the two references differ in more than their
      // arrangement.
      pictures.push_back(shot(battle->presentation().layout().uiSize()));
      // Takes the battle off the stack, so that the next picture does not have it underneath.
      battle->dismiss();
    }
    EXPECT_TRUE(looksLike(gridOf(pictures, 2), name));
  }
}

}  // namespace
}  // namespace kirvane::online
