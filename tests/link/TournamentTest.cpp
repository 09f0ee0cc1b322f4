/*
 * Runs online tournaments in one process: the fixture's own game organises, and each joined
 * Machine plays with its own save through a local relay. The usual order is create, join for each
 * player, then start; after that until moves everyone on by stepping the games in turns. An empty
 * state pushed on a player's stack, or a switch on the relay, holds things back, so that a test
 * can fix the order in which messages are read.
 */
#include "link/screens/Tournament.h"

#include <list>

#include "host/sound/Sound.h"
#include "link/GameLink.h"
#include "link/Machine.h"
#include "support/TestHost.h"
#include "support/WidgetTest.h"
#include "support/peers/RelayPeer.h"

namespace kirvane {
namespace {

// The fixture's own game creates each tournament, and only organises it.
class Tournaments : public WidgetTest {
 public:
  static void TearDownTestSuite() { collectBattles(); }

 protected:
  Tournaments() {
    SoundOutput::close();
    withBuiltIns(game.data());
    game.stack().push(Table::make());
  }
  ~Tournaments() override { game.stack().clear(); }

  // Steps everybody up to ten times for each look of eventually, but asks holds before each round,
  // so the games stop in the very round in which it comes true.
  bool until(const std::function<bool()>& holds) {
    return eventually([&] {
      for (int i = 0; i < 10 && !holds(); i++) {
        // The organiser's game rests while a battle is on top of its stack. LookAsTheyShould
        // therefore steps it by itself.
        if (!objectOf<BattleState>(top())) game.step();
        for (Machine& player : players) player.step();
      }
      return holds();
    });
  }
  // For one monster each, with the longest clock.
  void create() {
    game.stack().push(Held<Tournament>::make(game));
    press("AlldddrddrS");
    screen = top();
    ASSERT_TRUE(until([&] { return screen.get("stage"_n).is("bracket"); }));
  }
  // Returns once the stage has left "registering", admitted or not, so a refusal can be read from
  // the player's top screen. The reference stays good because a list doesn't move its elements.
  Machine& join(const char* name, std::initializer_list<const char*> species,
                const char* code = RelayPeer::FIRST_CODE) {
    Machine& player = players.emplace_back(game.data(), name);
    player.game.save().set("party"_n, partyOf(game.data(), species));
    Tournament::newJoinOnline(player.game, code);
    EXPECT_TRUE(until([&] { return !player.top().get("stage"_n).is("registering"); }));
    return player;
  }
  void start() {
    // Waits until there are as many on the roster as have joined, so that A starts with all of
    // them.
    ASSERT_TRUE(until([&] { return screen.table("roster"_n).length() >= std::ssize(players); }));
    press("A");
  }
  static bool fights(const Machine& player, const char* opponent) {
    return player.phase() == BattlePhase::MENU && player.top().get("opponentName"_n).is(opponent);
  }

  RelayPeer relay;
  // Reads the relay's address, so it must be declared after relay. The players come last and are
  // destroyed first.
  TempVariable address{"OSTREVAN_RELAY_ADDR", relay.address()};
  Table screen;
  std::list<Machine> players;
};

TEST_F(Tournaments, TellWhyAPlayerIsNotAdmitted) {
  game.stack().push(Held<Tournament>::make(game));
  press("AdlA");
  ASSERT_TRUE(until([&] { return top().get("isTextBox"_n).truthy(); }));
  EXPECT_EQ(wordsOnTop(game), "Can't host: need 3 Kirvane Lv 100-ANY.");
  EXPECT_FALSE(GameLink(game).isSet());

  create();
  EXPECT_EQ(wordsOnTop(join("ADA", {"KINDLET", "QUIB"}).game), "Your party needs 1 Kirvane, Lv ANY-ANY.");
  EXPECT_EQ(wordsOnTop(join("BEA", {"KINDLET"}, "NOSUCH").game), "That code wasn't found.");
  relay.breakOff();
  ASSERT_TRUE(until([&] { return !top().is(screen); }));
  EXPECT_EQ(wordsOnTop(game), "The tournament connection was lost.");
}

TEST_F(Tournaments, LoseNothingOfAMatchThatIsAnnouncedWhileTheLastStillEnds) {
  create();
  relay.splitsLines = true;
  Machine &ada = join("ADA", {"KINDLET"}), &bea = join("BEA", {"QUIB"}), &cy = join("CY", {"NIBBIN"});
  start();
  ASSERT_TRUE(until([&] { return fights(ada, "BEA") && fights(bea, "ADA"); }));
  ASSERT_TRUE(until([&] { return cy.top().get("spectating"_n).isTrue(); }));

  // A draw goes to the host. She is held up by a screen of her own, until the final's first words wait for her.
  ada.battle()->tryRun();
  ada.step();
  // The empty state on top keeps her battle from going on, so she doesn't take in the end of the
  // match until it is popped.
  ada.game.stack().push(Table::make());
  bea.battle()->tryRun();
  ASSERT_TRUE(until([&] { return cy.top().get("stage"_n).is("matchHello"); }));
  Session& adas = *GameLink(ada.game).linkNet();
  // Her session is updated by hand, as the covered battle doesn't do it. The final's "hello" then
  // waits there while her first match is still unfinished.
  ASSERT_TRUE(
      until([&] { return adas.update(), adas.holds([](const LinkMessage& each) { return each.type() == "hello"; }); }));
  relay.splitsLines = false;
  ada.game.stack().pop();
  ASSERT_TRUE(until([&] { return fights(ada, "CY") && fights(cy, "ADA") && bea.phase() == Spectator::WAIT_BOTH; }));

  // Her opponent vanishes, of which only the relay's verdict tells.
  ada.useMove(1);
  cy.game.stack().clear();
  for (Machine* stays : {&ada, &bea}) ASSERT_TRUE(until([&] { return stays->top().get("champion"_n).is("ADA"); }));
  bea.game.press(Button::a);
  EXPECT_FALSE(GameLink(bea.game).isSet());
  relay.breakOff();
  for (int i = 0; i < 50; i++) ada.step();
  // She has already won, so the broken connection leaves her at "done" instead of the error that
  // the organiser gets in the first test.
  EXPECT_EQ(ada.top().get("stage"_n).text(), "done");
}

TEST_F(Tournaments, ReadAMatchThatComesInOneBatchWithItsAnnouncement) {
  create();
  Machine &ada = join("ADA", {"KINDLET"}), &bea = join("BEA", {"QUIB"}), &cy = join("CY", {"NIBBIN"});
  cy.game.stack().push(Table::make());
  start();
  ASSERT_TRUE(until([&] { return fights(ada, "BEA") && fights(bea, "ADA"); }));
  relay.holdsBack = true;
  ada.useMove(1);
  bea.useMove(2);  // her first could end the match with a lucky hit
  for (Machine* each : {&ada, &bea}) each->step();
  EXPECT_EQ(ada.phase(), LinkBattle::WAIT_REMOTE);
  relay.holdsBack = false;
  ASSERT_TRUE(until([&] { return fights(ada, "BEA") && fights(bea, "ADA"); }));

  cy.game.stack().pop();
  // One turn was played while she was held up, and she has to catch up with it from what was
  // waiting for her.
  ASSERT_TRUE(until([&] { return cy.top().get("turnCount"_n).is(1) && cy.phase() == Spectator::WAIT_BOTH; }));
  EXPECT_EQ(StateSignature::of(cy.battle()->lineup()).parts, StateSignature::of(bea.battle()->lineup()).parts);
}

TEST_F(Tournaments, EndForAPlayerWhoseOpponentHasOtherRules) {
  create();
  Machine &ada = join("ADA", {"KINDLET"}), &bea = join("BEA", {"QUIB"});
  // Bea gets data of her own first, so that the changed BUMP doesn't reach the other games too.
  bea.game.face().set("data"_n, linkDataset());
  bea.game.data().table("moves"_n).table("BUMP"_n).set("power"_n, 250);
  start();
  ASSERT_TRUE(until([&] { return ada.top().get("isTextBox"_n).truthy(); }));
  EXPECT_EQ(wordsOnTop(ada.game), "Link error: version mismatch with opponent.");
}

TEST_F(Tournaments, LookAsTheyShould) {
  std::vector<PixelData> pictures;
  game.stack().push(Held<Tournament>::make(game));
  press("Adrrdddr");
  pictures.push_back(frame());
  game.stack().pop();
  create();
  for (const char* name : {"ADA", "BEATRIX", "CY", "DORIAN", "EVE"}) join(name, {"KINDLET"});
  ASSERT_TRUE(until([&] { return screen.table("roster"_n).length() == 5; }));
  pictures.push_back(frame());

  // The first two matches are won by those who stay; the third is announced, but nobody answers.
  start();
  game.step();
  // Unlike until, this steps only the organiser, so the players who are left stay silent.
  const auto lookWhen = [&](const std::function<bool()>& holds) {
    EXPECT_TRUE(eventually([&] { return game.step(), holds(); }));
    pictures.push_back(frame());
  };
  ASSERT_TRUE(eventually([&] { return game.step(), screen.get("stage"_n).is("spectateWait"); }));
  players.remove_if([](Machine& player) { return Save(player.game.save()).player().name() == "ADA"; });
  players.remove_if([](Machine& player) { return Save(player.game.save()).player().name() == "DORIAN"; });
  lookWhen([&] { return screen.table("bracket"_n).table("rounds"_n).length() == 2; });
  // Beatrix, Cy and Eve are left in the order of joining, so this takes Eve and the next line Cy.
  players.pop_back();
  players.pop_back();
  lookWhen([&] { return screen.get("stage"_n).is("done"); });
  EXPECT_TRUE(looksLike(sheetOf(pictures), "link-tournament"));
}

}  // namespace
}  // namespace kirvane
