/*
 * Plays link battles between a host, a guest and an onlooker in one process and checks that all
 * three come to the same end. Loopback links join them, and a tap on each player's end copies what
 * that player sends to the onlooker. The machines move only when a test steps them, so a test
 * decides who runs ahead and who lags. Fixed cases cover splits, ways of ending and menu rules;
 * seeded ones play random parties at random speeds and then flood the host with senseless
 * messages.
 */
#include "link/battle/LinkBattle.h"

#include <set>

#include "base/Merge.h"
#include "base/Random.h"
#include "base/Tables.h"
#include "host/sound/Sound.h"
#include "link/GameLink.h"
#include "link/Machine.h"
#include "link/Protocol.h"
#include "link/battle/Spectator.h"
#include "link/net/Net.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/WidgetTest.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

// An end of a link whose words an onlooker gets too, as through a relay.
class Tapped : public LinkTransport {
 public:
  Tapped(std::unique_ptr<LinkTransport> end, std::shared_ptr<LinkTransport> tap, LinkRole role)
      : end_(std::move(end)), tap_(std::move(tap)), role_(role) {}
  // Updating and closing do nothing here, so a battle that is over on one machine doesn't cut off
  // words that the others have still to read. Only breakOff marks the end as closed.
  void update() override {}
  // What is received is not passed to the tap: its sender has tapped it already, and the onlooker
  // would get it twice.
  std::vector<Value> poll() override { return end_->poll(); }
  void send(const Table& message) override {
    end_->send(message);
    // The copy is wrapped with its sender's role, as both players share one line to the onlooker.
    tap_->send(LinkMessage::make("spectate", {{"side"_n, roleName(role_)}, {"msg"_n, message}}));
  }
  void close() override {}
  void breakOff() { state_.closed = true; }

 private:
  std::unique_ptr<LinkTransport> end_;
  std::shared_ptr<LinkTransport> tap_;
  LinkRole role_;
};

class LinkedBattles : public WidgetTest {
 public:
  static void TearDownTestSuite() { collectBattles(); }

 protected:
  LinkedBattles() { SoundOutput::close(); }

  Monster knowing(const char* species, int level, std::initializer_list<std::string> moves) {
    // Each roll gives its highest value, so a species and level make the same monster every time.
    Monster monster = Kirvane::make(data, species, level, [](int, int highest) { return highest; });
    // The moves it was made with are dropped, so it knows exactly the ones listed, in that order.
    monster.set("moves"_n, Table::make());
    for (const std::string& move : moves) monster.moves().append(Kirvane::freshSlot(data, move));
    return monster;
  }

  // Starts a match on all three machines, with the host as side 0 and the guest as side 1. It can
  // be called again in the same test, since it first takes down what the last match left on the
  // stacks and in the spoken text.
  void begin(const Table& hosts, const Table& guests, const MatchTerms& terms = {}, std::optional<int> turnLimit = {}) {
    auto [hostsEnd, guestsEnd] = Net::loopbackPair();
    auto [onlookersEnd, tapped] = Net::loopbackPair();
    const std::shared_ptr<LinkTransport> tap = std::move(tapped);
    // Packed once for all. A side gets its own party as packed and the other's by way of
    // asReceived, as if it had come over the wire.
    const Table packed[] = {Protocol::packParty(Party(hosts)), Protocol::packParty(Party(guests))};
    for (Machine* each : machines) {
      while (each->game.stack().count() > 1) each->game.stack().pop();
      each->said.clear();
    }
    for (const int side : {0, 1}) {
      const LinkRole role = side ? LinkRole::guest : LinkRole::host;
      auto end = std::make_unique<Tapped>(std::move(side ? guestsEnd : hostsEnd), tap, role);
      // A plain pointer to an end that the session is about to own; through it a test can speak as
      // that side behind its battle's back. It is good only while that session lives.
      wires[side] = end.get();
      Game& plays = machines[side]->game;
      const auto made = LinkBattle::make(
          plays, Held<Session>::make(std::move(end), role),
          {role, terms, packed[side], Protocol::asReceived(packed[1 - side]), side ? "HOST" : "GUEST", turnLimit});
      plays.stack().push(battles[side] = Lineup(made->face()));
    }
    const auto replay = Spectator::make(onlooker.game, Held<Session>::make(std::move(onlookersEnd), LinkRole::guest),
                                        {terms, Protocol::asReceived(packed[0]), Protocol::asReceived(packed[1])});
    // The onlooker's battle is the third, so index 2 means the watched copy throughout.
    onlooker.game.stack().push(battles[2] = Lineup(replay->face()));
  }
  void beginPlainly(std::optional<int> turnLimit = {}) {
    begin(Table::list({knowing("KINDLET", 20, {"BUMP", "GROWL"}), knowing("NIBBIN", 20, {"BUMP"})}),
          Table::list({knowing("PECKIT", 20, {"BUMP"})}), {}, turnLimit);
    settle();
  }

  // Each round steps the host, the guest and the onlooker once, so the three stay level.
  void settle(int steps = 60) {
    for (int i = 0; i < steps; i++)
      for (Machine* each : machines) each->step();
  }
  void playTurn() {
    host.useMove(1);
    guest.useMove(1);
    settle();
  }
  // Results are those of the host, the guest and the onlooker, in that order, and nil stands for a
  // match still undecided.
  std::string results() const {
    return formatText("%s %s %s", battles[0].get("result"_n), battles[1].get("result"_n), battles[2].get("result"_n));
  }

  const Table data = withBuiltIns(game.data());
  Machine onlooker{data, "EVE"}, guest{data, "GUEST"}, host{data, "HOST"};  // mods run in the last
  Machine* machines[3] = {&host, &guest, &onlooker};
  Lineup battles[3];
  Tapped* wires[2] = {};
};

TEST(SharedGenerator, IsTheMinimalStandardOne) {
  // Without a seed the state starts at 1, so the first draw is 16807 itself. Each draw multiplies
  // the state by 16807 modulo 2147483647.
  const Function rng = LockstepBattle::makeRng({});
  EXPECT_EQ(rng({0, 99999})[0].integer(), 16807);
  // The second state is 16807 squared, 282475249. One bound means a range from 1 up to it, so this
  // gives 1 + 249 = 250.
  EXPECT_EQ(rng({1000})[0].integer(), 1 + 282475249 % 1000);
  EXPECT_DOUBLE_EQ(rng({})[0].number(), 1622650073.0 / 2147483647);
  // Zero would stay zero for good, and 2147483647 is the same as zero under the modulus. All three
  // seeds act like 2147483646, whose next state is 2147483647 - 16807.
  for (const int seed : {0, 2147483647, -1})
    EXPECT_EQ(LockstepBattle::makeRng(seed)(0, 2147483646), 2147483647 - 16807) << seed;
}

TEST_F(LinkedBattles, ASignatureSpellsWhatBothMachinesHold) {
  // Flags that are false and counts of zero are left out, so a machine that stores them agrees
  // with one that never set them. The rest is sorted by key, and a move is spelled by its id.
  const Battler battler(literal(R"({mon = {species = 'X', hp = 35, moves = {{id = 'A', pp = 23}, {id = 'B', pp = 40}}},
      stages = {speed = -1}, flinched = true, mist = false, sleepTurns = 0, rageMove = {id = 'A'}, bideTurns = 2})"));
  EXPECT_EQ(StateSignature::activeStr(battler), "X:35:nil:0,0,0,-1,0,0:A=23,B=40");
  EXPECT_EQ(StateSignature::volStr(battler), "bideTurns=2,flinched=T,rageMove=A");
  // A missing hp counts as 0 and a missing status as nil.
  EXPECT_EQ(StateSignature::benchStr(Party(literal("{{species = 'X', hp = 3, status = 'PSN'}, {species = 'Y'}}"))),
            "X:3:PSN|Y:0:nil");
}

TEST_F(LinkedBattles, ASplitEndsTheMatchButADriftDoesNot) {
  host.game.events->on("link.desync",
                       host.game.lua("return function(e) told = told .. e.component .. tostring(e.fatal) end"));
  // The meddling touches only the host's copy. Volatile conditions alone are a drift that is not
  // fatal, and play goes on. A difference in hp is fatal, and the volatile one that comes with it
  // is not told.
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"battle.enemy.focusEnergy, battle.enemy.mist = false, true", "volatilefalsevolatilefalse", "nil nil nil"},
      {"battle.enemy.mon.hp, battle.enemy.mist = 40, true", "activestrueactivestrue", "draw draw ended"},
      {"battle.playerParty[2].status = 'PSN'", "benchtruebenchtrue", "draw draw ended"}};
  for (const auto& [meddling, told, outcome] : cases) {
    beginPlainly();
    host.game.lua(std::string("told, battle = '', game.stack:top() ") + meddling);
    playTurn();
    EXPECT_EQ(host.game.lua("return told").text(), told);
    EXPECT_EQ(results(), outcome);
  }
  EXPECT_THAT(guest.said, HasSubstr("Link desync!\nbench differs.|Are both games"));
}

TEST_F(LinkedBattles, EachWayOfEndingIsTheSameOnAllScreens) {
  struct Case {
    std::function<void()> happens;
    const char *results, *hostReads;
  };
  // The message goes straight onto the wire, past the guest's own battle. The source is captured
  // by value because the returned function runs after this call has ended.
  const auto fromGuest = [&](const char* source) {
    return [=, this] { wires[1]->send(literal(source)), host.useMove(1); };
  };
  // When both run, each screen must settle on the same one, the host. With a limit of 3, whoever
  // has not chosen by the end of 3 * 60 steps loses. An unexpected message counts as leaving, and
  // a switch to place 9 is a desync. After breakOff only the host knows that the link is gone, so
  // the other two stay undecided.
  const Case cases[] = {
      {[&] { guest.battle()->tryRun(), host.useMove(1); }, "draw draw ended", "GUEST ran from\nthe battle!"},
      {[&] { guest.battle()->tryRun(), host.battle()->tryRun(); }, "draw draw ended", "HOST ran from\nthe battle!"},
      {[&] { host.useMove(1), settle(3 * 60); }, "win lose ended", "GUEST ran out of\ntime!"},
      {[&] { guest.useMove(1), settle(3 * 60); }, "lose win ended", "Time's up! You\nforfeit the match."},
      {fromGuest("{type = 'bye'}"), "draw draw ended", "GUEST left the\nbattle."},
      {fromGuest("{type = 'match_start'}"), "draw draw ended", "GUEST left the\nbattle."},
      {[&] { wires[0]->breakOff(), guest.useMove(1); }, "draw nil nil", ""},
      {[&] {
         battles[0].enemyParty().append(with(knowing("QUIB", 5, {"BUMP"}), {{"hp"_n, 0}}));
         fromGuest("{type = 'action', kind = 'switch', index = 9}")();
       },
       "draw draw ended", "Link desync!"}};
  for (const auto& [happens, outcome, hostReads] : cases) {
    beginPlainly(3);
    // The opening lines are in the text already, so only what is said from here on is compared.
    const size_t before = host.said.size();
    happens();
    settle();
    EXPECT_EQ(results(), outcome) << hostReads;
    const std::string said = host.said.substr(before);
    EXPECT_THAT(said, HasSubstr(hostReads));
    // Every text contains the empty one, so the check above proves nothing for a case that expects
    // silence.
    EXPECT_EQ(said.empty(), std::string(hostReads).empty());
    EXPECT_FALSE(host.battle() || GameLink(host.game).isSet());
  }
}

TEST_F(LinkedBattles, KeepsToTheCableRules) {
  Monster fainted = knowing("QUIB", 20, {"BUMP"});
  fainted.hp(0);
  // The one in front has fainted, so all screens must begin with the second, KINDLET.
  begin(Table::list({fainted, knowing("KINDLET", 50, {"PIGGY_BANK", "BUMP"})}),
        Table::list({knowing("PECKIT", 2, {"BUMP"})}));
  // Taken before the match and compared at its end: experience, damage and used moves must not
  // reach the save.
  const std::string saved = spelled(host.game.save());
  settle();
  for (const Lineup& battle : {battles[0], battles[2]}) EXPECT_EQ(battle.player().mon().species(), "KINDLET");
  EXPECT_EQ(battles[1].enemy().mon().species(), "KINDLET");

  host.battle()->openItems();
  settle();
  // The first has fainted and the second is already out, so both picks are turned down, each with
  // its own words.
  for (const int position : {1, 2}) {
    host.battle()->openParty();
    settle();
    host.pickMember(position);
    host.game.press(Button::a);
    settle();
  }
  EXPECT_THAT(host.said, testing::EndsWith("link\nbattle!|There's no will\nto fight!|KINDLET is\nalready out!|"));
  ASSERT_TRUE(host.battle()->menus().chooseMenu("fight"));
  // Select marks the first move, and after one step down it swaps the two; b then leaves the list.
  // BUMP is now in slot 1, which is the one used below.
  for (const Button button : {Button::select, Button::down, Button::select, Button::b}) host.game.press(button);
  EXPECT_EQ(battles[0].player().curMoves().at(1).id(), "PIGGY_BANK");

  // The guest is through with it all, and has said so, before the host has seen any of the turn.
  host.useMove(1);
  guest.useMove(1);
  for (int i = 0; i < 60; i++) guest.step();
  settle();
  EXPECT_EQ(results(), "win lose hostWin");
  EXPECT_THAT(host.said, testing::EndsWith("GUEST is out of\nKIRVANE!|HOST wins!|"));
  EXPECT_EQ(spelled(host.game.save()), saved);
}

TEST_F(LinkedBattles, APickThatHasFaintedSendsOutOneWhoStillStands) {
  Monster fainted = knowing("QUIB", 20, {"BUMP"});
  fainted.hp(0);
  begin(Table::list({knowing("KINDLET", 50, {"BUMP"})}),
        Table::list({knowing("PECKIT", 2, {"BUMP"}), fainted, knowing("NIBBIN", 20, {"BUMP"})}));
  settle();
  playTurn();
  // Place 2 is the fainted QUIB, so the receivers must pass over it to NIBBIN. The guest's own
  // battle never hears of this message, which is why only the host's and the onlooker's are
  // checked.
  wires[1]->send(literal("{type = 'replace', index = 2}"));
  settle();
  for (const int watched : {0, 2}) EXPECT_EQ(battles[watched].enemy().mon().species(), "NIBBIN");
}

TEST_F(LinkedBattles, ACopyThatAnotherMoveCallsTakesTheSameSlotOnBothMachines) {
  // MIMIC is left as the one move that METRONOME can call, and full accuracy keeps the copy from
  // depending on a hit roll.
  data.table("constants"_n).set("moveOrder"_n, Table::list({"MIMIC"}));
  data.table("moves"_n).table("MIMIC"_n).set("accuracy"_n, 100);
  begin(Table::list({knowing("KINDLET", 20, {"GROWL", "METRONOME"})}),
        Table::list({knowing("PECKIT", 20, {"DAWDLE"})}));
  settle();
  host.useMove(2);
  guest.useMove(1);
  settle();
  EXPECT_TRUE(battles[0].player().mon().knows("DAWDLE"));
  // Still undecided means that no split was found after the copy.
  EXPECT_EQ(results(), "nil nil nil");
}

TEST_F(LinkedBattles, DoesNotBeginWithoutTheSameRulesAndSomebodyToFight) {
  const Table good = Protocol::packParty(partyOf(data, {"KINDLET"})), strange = literal("{{species = 'ODD'}}");
  const auto refusal = [&](const MatchTerms& terms, const Table& mine, const Table& theirs) {
    // The other end is dropped at once, so a refusal can rest only on the terms and the two
    // parties.
    const auto session = Held<Session>::make(std::move(Net::loopbackPair()[0]), LinkRole::host);
    const auto made = LinkBattle::make(host.game, session, {LinkRole::host, terms, mine, theirs});
    return made ? "begins" : made.message();
  };
  EXPECT_EQ(refusal({LinkVerdict::subset}, good, good), "Link battle needs\nthe same version\nand mods.");
  EXPECT_EQ(refusal({.ruleset = "house"}, good, good), "Link battle needs\nthe same version\nand mods.");
  // Strict terms look at the player's own party as well as at the other's, and the words say whose
  // monster is to blame.
  EXPECT_EQ(refusal({.strict = true}, strange, good), "Your ODD can't\nbattle on the\nother game.");
  EXPECT_EQ(refusal({.strict = true}, good, strange), "Their ODD isn't\nin this game.\n(unknown KIRVANE)");
  // Without strict terms the unknown species still keeps the battle from starting, but no reason
  // is given.
  EXPECT_EQ(refusal({}, good, strange), "");
}

// Matches between random parties, on machines that run at random speeds and have chosen different rule sets.
class SeededMatches : public LinkedBattles, public testing::WithParamInterface<const char*> {
 protected:
  // Of 150 matches this gives 6 in which the guest watches.
  static constexpr int WATCHED_EVERY = 25;
  static constexpr int MATCHES = 150, MOST_TURNS = 25;  // two frozen monsters never finish

  static std::vector<std::string> idsOf(const Table& records) {
    std::vector<std::string> ids;
    // Sorted, so that a seed picks the same species and moves in every run.
    for (const auto& [id, record] : sortedEntries(records)) ids.push_back(id.text());
    return ids;
  }
  // The result refers into the given list. With a list made in place, as for the status, it must
  // be used within the same expression.
  const std::string& any(const std::vector<std::string>& ids) { return ids[whim.below(ids.size())]; }

  // Some are worn out or ill, and some are twins of the other side's, for ties of speed and double faints.
  Table randomParty(const std::string& twin) {
    Table party = Table::make();
    for (int left = whim.between(1, 3); left > 0; left--) {
      Monster monster =
          knowing((whim.below(2) ? twin : any(species)).c_str(), 40, {any(moves), any(moves), any(moves), any(moves)});
      // Half of them get a random hp, and half of those have at most 12 left, so that fainting
      // comes early in many matches.
      if (whim.below(2)) monster.hp(whim.between(1, whim.below(2) ? 12 : monster.maxHp()));
      if (whim.below(3) == 0) monster.status(any({"PSN", "PSN", "BRN", "PAR", "SLP"}));
      // One in ten has 0 or 1 uses left in each move, which soon leaves it with nothing to choose.
      if (whim.below(10) == 0)
        for (MoveSlot slot : monster.moves()) slot.pp(whim.below(2));
      party.append(monster);
    }
    return party;
  }

  // One step of a machine, followed by a random choice if its battle waits for one. The onlooker
  // is only stepped.
  void act(Machine& player) {
    player.step();
    BattleState* battle = player.battle();
    if (!battle || &player == &onlooker) return;
    const Party party = battle->playerPartyView();
    const int position = whim.between(1, party.length());
    // Five times in six a random place is picked, which may be a fainted one; otherwise b tries to
    // get out of a choice that is forced.
    if (player.top().get("forceSwitch"_n).truthy())
      return whim.below(6) ? player.pickMember(position) : player.game.press(Button::b);
    // A battler that is locked into an action has nothing to choose, nor has anyone outside the
    // menu.
    if (player.phase() != BattlePhase::MENU || !BattleMenus::menuLockedAction(battle->player()).absent()) return;
    if (battle->tally().turnCount() >= MOST_TURNS) return battle->tryRun();
    // About one turn in six is a switch, provided that the place drawn holds someone who can stand
    // and is not out already.
    if (const Monster other = party.at(position);
        whim.below(6) == 0 && !other.isFainted() && !other.is(battle->player().mon()))
      return battle->resolveSwitch(other);
    player.useMove(whim.between(1, battle->player().curMoves().length()));
  }

  // Joins the signature with the next random number, so two machines agree only if they have also
  // drawn equally often. Drawing it moves the generator on, so it is to be called once for each
  // battle.
  static std::string standing(const Lineup& battle) {
    return spelled(StateSignature::of(battle).message(Tally(battle).turnCount())) +
           Function(battle.get("rng"_n))({})[0].shown();
  }

  // Decides parties, choices and speeds, apart from the generator that the battles share. Each
  // match seeds it anew.
  Random whim{0};
  const std::vector<std::string> species = idsOf(data.table("kirvane"_n)), moves = idsOf(data.table("moves"_n));
};

TEST_P(SeededMatches, NeverPartAndALaggingOnlookerEndsAlike) {
  std::set<std::string> used, outcomes;
  host.game.events->on("battle.move_used", Function([&](const Values& given) {
                         used.insert(Table(given[0]).table("move"_n).get("id"_n).text());
                         return Values{};
                       }));
  // The guest's own options name one rule set for all runs; the match must follow its terms
  // instead.
  guest.game.options().set("ruleset"_n, Ruleset::MODERN);
  const LogWatch log;
  // Stops at the first seed that fails, so the trace names it.
  for (int seed = 1; seed <= MATCHES && !HasFailure(); seed++) {
    SCOPED_TRACE(seed);
    // The length of the rule set's name shifts the seed, so names of different lengths lead to
    // different matches.
    whim = Random(seed + 1000 * std::string_view(GetParam()).size());
    guest.watches = seed % WATCHED_EVERY == 0;  // what is only shown must not bear on the rules
    const std::string twin = any(species);
    const Table hosts = randomParty(twin), guests = randomParty(twin);
    begin(hosts, guests, {.seed = seed * 7919, .ruleset = GetParam()});
    for (int rounds = 0; host.battle() || guest.battle() || onlooker.battle(); rounds++) {
      // A match in which the machines wait for each other would never end; this turns it into a
      // failure with both texts.
      ASSERT_LT(rounds, 3000) << host.said << "\n\n" << guest.said;
      // Of the five values, 0 and 1 give the host, 2 and 3 the guest and 4 the onlooker, which
      // therefore runs half as often as a player and falls behind.
      Machine& next = *machines[whim.below(5) / 2];
      for (int steps = whim.between(1, 12); steps > 0 && next.battle(); steps--) act(next);
    }
    EXPECT_THAT(log.lines(), testing::IsEmpty()) << host.said << "\n\n" << guest.said;
    const std::string expected = standing(battles[0]);
    EXPECT_EQ(standing(battles[1]), expected);
    EXPECT_EQ(standing(battles[2]), expected);
    outcomes.insert(results());
  }
  EXPECT_THAT(outcomes, testing::IsSubsetOf({"win lose hostWin", "lose win guestWin", "draw draw ended"}));
  // A draw may or may not come up among these seeds, but each side has to win at least once.
  EXPECT_THAT(outcomes, testing::IsSupersetOf({"win lose hostWin", "lose win guestWin"}));
  // The matches together must have used every move there is, or the agreement above would say
  // nothing about the ones left out.
  EXPECT_THAT(used, testing::IsSupersetOf(moves));
}

TEST_P(SeededMatches, APeerThatSaysAnythingAtAnyTimeHarmsNothing) {
  // Kinds that a battle acts on are listed more than once to come up more often. The numbers are
  // pasted in as source, so zero, negative, huge, text and table values all arrive as such.
  const std::vector<std::string> types{"action", "action", "action", "replace", "hash", "party", "hello", "pick"},
      kinds{"move", "move", "struggle", "locked", "switch", "dance"},
      numbers{"1", "2", "3", "0", "-7", "32", "1e99", "'x'", "{}"};
  // But for the catalogue, which notes whom the player meets.
  const auto save = [&] {
    // A deep copy, so that blanking the seen list doesn't touch the host's real save.
    Table all = Merge::deepCopy(host.game.save());
    all.table("voskdex"_n).set("seen"_n, {});
    return spelled(all);
  };
  const std::string saved = save();
  host.watches = true;
  for (int seed = 1; seed <= 6; seed++) {
    SCOPED_TRACE(seed);
    whim = Random(seed + 1000 * std::string_view(GetParam()).size());
    // The other side brings 40, far more than random parties hold, so large places can name
    // somebody and the match isn't over after a few knockouts.
    Table crowd = Table::make();
    while (crowd.length() < 40) crowd.append(randomParty("QUIB").get(1));
    begin(randomParty("QUIB"), crowd, {.seed = seed, .ruleset = GetParam()});
    for (int rounds = 0; host.battle(); rounds++) {
      ASSERT_LT(rounds, 3000);
      // The guest's machine is never stepped here, so this farewell is what ends a match that is
      // still going after 60 rounds.
      if (rounds == 60) wires[1]->send(LinkMessage::make("bye"));
      wires[1]->send(literal(formatText("{type = '%s', kind = '%s', slot = %s, index = %s, turn = %s}", any(types),
                                        any(kinds), any(numbers), any(numbers), any(numbers))));
      act(host);
    }
    // Compared after each match, so a seed that lets something through to the save is named by the
    // trace.
    EXPECT_EQ(save(), saved);
  }
}

INSTANTIATE_TEST_SUITE_P(Both, SeededMatches, testing::Values(Ruleset::FAITHFUL, Ruleset::MODERN),
                         [](const auto& test) { return test.param; });

}  // namespace
}  // namespace kirvane
