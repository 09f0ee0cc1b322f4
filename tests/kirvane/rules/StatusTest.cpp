/*
 * Checks how status conditions act before a move, after it and when they are inflicted, and how
 * far a mod can change that. Most tests run a table of cases: Lua puts the battlers into a state,
 * the rule is called on b, and its lines, the numbers left and the dice it asked for are compared.
 * The later tests copy the built-in statuses into the battle's data and alter that copy, to show
 * what a mod's own status, wording or failing function does.
 */
#include "kirvane/rules/Status.h"

#include "RulesTest.h"
#include "core/Strings.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using Reason = MoveCheck::Reason;

class Statuses : public RulesTest {
 protected:
  // The translations are shared by the whole program, so those that a test has loaded must not
  // reach the next one.
  ~Statuses() override { Strings::load({}); }

  // Ours, as a mod finds them, and then this done to them.
  void modded(const std::string& change) {
    Table statuses = Table::make();
    // Each status is copied key by key into a table of its own. A mod that replaces a function
    // therefore changes the copy and leaves the built-in one, which the rules can still fall back
    // on.
    for (const auto& [id, ours] : Status::builtIn().inOrder())
      for (const auto& [key, value] : ours.entries()) statuses.ensure(Value(id)).set(key, value);
    data.set("statuses"_n, statuses);
    reset("local statuses = data.statuses " + change);
  }

  MoveCheck check() { return Status::beforeMove(b, rng, battle, "POKE"); }
  // Keeps what follows the first line break, which drops the name: a text of BOB, a break and woke
  // up! gives woke up! here. Without a break, find gives npos, and adding 1 wraps round to 0, so
  // the text stays whole. A hit on itself is looked at first, ahead of whether the monster can
  // move.
  static std::string told(const MoveCheck& found) {
    std::string all;
    for (const auto& line : found.lines) all += line.text.substr(line.text.find('\n') + 1) + " ";
    return all + (found.selfHit ? "(hits itself)" : found.canMove ? "(moves)" : "(stops)");
  }
};

// The cases set two conditions at once to show which comes first and that the later one is left
// untouched. The draws stand on both sides of a limit: with 127 the confused monster hits itself
// and paralysis is not rolled for, with 128 it goes on; then 62 stops it and 63 lets it move.
TEST_F(Statuses, AreCheckedInTheirOrderBeforeAMove) {
  const struct {
    // The last of these is a Lua expression that has to hold after the check.
    const char *setUp, *told, *afterwards;
    std::vector<int> draws = {};
  } cases[] = {
      {"", "(moves)", "true"},
      {"b.skipMove = true b.flinched = true", "(stops)", "b.skipMove == nil and b.flinched"},
      {"b.mon.status = 'SLP' b.sleepTurns = 2 b.flinched = true", "is fast asleep! (stops)",
       "b.sleepTurns == 1 and b.flinched"},
      {"b.mon.status = 'SLP'", "woke up! (stops)", "b.mon.status == nil"},
      {"b.mon.status = 'FRZ' b.boundTurns = 1", "is frozen solid! (stops)", "b.boundTurns == 1"},
      {"b.boundTurns = 1 b.flinched = true", "can't move! (stops)", "b.boundTurns == 0 and b.flinched"},
      {"b.boundTurns = 0 b.flinched = true b.disabledTurns = 1", "flinched! (stops)",
       "b.flinched == false and b.disabledTurns == 1"},
      {"b.disabledSlot = 1 b.disabledTurns = 1 b.confusedTurns = 1",
       "disabled no more! snapped out of\nconfusion! (moves)", "not b.disabledSlot and not b.confusedTurns"},
      {"b.confusedTurns = 3 b.mon.status = 'PAR'", "is confused! (hits itself)", "b.confusedTurns == 2", {127}},
      {"b.confusedTurns = 3 b.mon.status = 'PAR'", "is confused! fully paralyzed! (stops)", "true", {128, 62}},
      {"b.mon.status = 'PAR'", "(moves)", "true", {63}},
      {"b.disabledSlot = 1 b.disabledTurns = 3 b.charging = {} b.chargeReady = true b.mon.status = 'PAR'",
       "Poke is\ndisabled! (stops)", "b.disabledTurns == 2 and not b.charging and not b.chargeReady"},
      {"b.disabledSlot = 2 b.disabledTurns = 3", "(moves)", "true"},
      {"b.mon.status = 'UNHEARD_OF'", "(moves)", "true"},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.setUp);
    reset(each.setUp, each.draws);
    EXPECT_EQ(told(check()), each.told);
    // The dice note each range they were asked for, such as 1-7, so the dashes count the draws.
    // This fails if a rule rolls more or fewer times than the case lists.
    EXPECT_EQ(std::ranges::count(dice.asked(), '-'), each.draws.size());
    EXPECT_TRUE(mods.lua(std::string("return ") + each.afterwards).truthy());
  }
}

TEST_F(Statuses, NameADisabledMoveByTheSlotsOfTheCartridgesLine) {
  reset("b.disabledSlot = 1 data.text = {_StillDisabledText = 'No {RAM:wNameBuffer} for {USER}'}");
  EXPECT_EQ(check().lines.at(0).text, "No Poke for BOB");
}

TEST_F(Statuses, GiveTheirReasonWhateverTheirWording) {
  Strings::load(
      literal(R"({strings = {["%s\nis fast asleep!"] = '%s dort', ["%s\nis frozen solid!"] = '%s is confused'}})"));
  // The wrapped function keeps the line it got from ours and adds two. The translated first line
  // still has the reason asleep, while the added ones are judged by their words: one speaks of
  // paralysis, the other matches nothing.
  modded(R"(local sleep = statuses.SLP.beforeMove
            statuses.SLP.beforeMove = function(...)
              local can, lines = sleep(...)
              lines[2], lines[3] = 'and fully paralyzed', 'and so on'
              return can, lines
            end
            b.mon.status, b.sleepTurns = 'SLP', 5)");
  const MoveCheck asleep = check();
  ASSERT_EQ(asleep.lines.size(), 3);
  EXPECT_EQ(asleep.lines[0].text, "BOB dort");
  EXPECT_EQ(asleep.lines[0].reason, Reason::asleep);
  EXPECT_EQ(asleep.lines[1].reason, Reason::paralyzed);
  EXPECT_EQ(asleep.lines[2].reason, Reason::other);
  // The translated line now reads BOB is confused, yet its reason stays other: the words of a
  // translation do not make it a confusion.
  b.mon().status(Status::FREEZE);
  EXPECT_EQ(check().lines.at(0).reason, Reason::other);
}

// A sixteenth of 160 HP is 10, so a burn leaves 150; of 15 HP it would be 0, but at least 1 is
// taken. With a toxic counter of 3, poison takes 30 and the seed 40, as each raises the counter:
// 160 - 70 = 90, the other gains 40, and the counter ends at 5. The seed gives no more than it
// took and stops at full HP, and it does nothing once either side has fainted.
TEST_F(Statuses, WearAMonsterDownAfterItsMove) {
  const struct {
    const char* setUp;
    int hp, otherHp;
    size_t lines;
    Battler::Count counter = {};
  } cases[] = {
      {"b.mon.status = 'BRN'", 150, 100, 1},
      {"b.mon.status = 'PSN' b.mon.stats.hp, b.mon.hp = 15, 15", 14, 100, 1},
      {"b.mon.status = 'PSN' b.toxicCounter = 3 b.leechSeeded = true", 90, 140, 2, 5},
      {"b.leechSeeded = true b.mon.hp = 4", 0, 104, 1},
      {"b.leechSeeded = true a.mon.hp = 155", 150, 160, 1},
      {"b.leechSeeded = true a.mon.hp = 0", 160, 0, 0},
      {"b.mon.status = 'PSN' b.leechSeeded = true b.mon.hp = 10", 0, 100, 1},
      {"b.mon.status = 'PSN' b.toxicCounter = 1 b.mon.hp = 0", 0, 100, 0, 1},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.setUp);
    // Set in every case, since skipMove must be cleared even when the monster is down and nothing
    // else happens.
    reset(std::string("a.mon.hp = 100 b.skipMove = true ") + each.setUp);
    EXPECT_EQ(Status::residual(b, a, battle).size(), each.lines);
    EXPECT_EQ(std::pair(b.mon().hp(), a.mon().hp()), std::pair(each.hp, each.otherHp));
    EXPECT_EQ(b.toxicCounter(), each.counter);
    EXPECT_FALSE(b.skipMove());
  }
}

TEST_F(Statuses, LandUnlessTheTargetIsSpared) {
  const struct {
    const char *setUp, *status, *how;
    bool lands;
  } cases[] = {
      {"b.mon.status = 'PSN'", "SLP", "{}", false},
      {"b.substituteHP = 1", "SLP", "nil", true},
      {"b.substituteHP = 1", "PSN", "{}", false},
      {"b.substituteHP = 1", "BRN", "{secondary = true}", false},
      {"", "PAR", "{secondary = true, moveType = 'NORMAL'}", false},
      {"", "PAR", "{moveType = 'NORMAL'}", true},
      {"", "PSN", "{secondary = true, moveType = 'NORMAL'}", true},
      {"b.curTypes = {'BUG', 'POISON'}", "PSN", "{}", false},
      {"b.curTypes = {'ICE'}", "FRZ", "{}", false},
      {"b.curTypes = {'FIRE'}", "BRN", "{}", false},
      {"b.curTypes = {'GROUND'}", "PAR", "{moveType = 'ELECTRIC'}", false},
      {"b.curTypes = {'GROUND'}", "PAR", "{moveType = 'GRASS'}", true},
  };
  Table heard;
  mods.events->on("battle.status_inflicted",
                  Function([&](const Values& given) { return heard = Table(given[0]), Values{}; }));
  for (const auto& each : cases) {
    SCOPED_TRACE(std::string(each.setUp) + each.status + each.how);
    reset(each.setUp);
    heard = {};
    // The bool counts as 1 or 0 here: a status that lands gives exactly one line, one that is
    // spared gives none.
    EXPECT_EQ(Status::inflict(battle, b, each.status, Infliction(literal(each.how))).size(), each.lands);
    EXPECT_EQ(b.mon().status() == each.status, each.lands);
    EXPECT_EQ(heard.get("target"_n).is(b), each.lands);
  }

  // The draw of 3 out of 1-7 becomes the number of turns asleep. The toxic counter starts at 1, so
  // the first loss is a single share.
  reset("", {3});
  EXPECT_THAT(Status::inflict(battle, b, "SLP"), ElementsAre("Enemy BOB\nfell asleep!"));
  EXPECT_EQ(std::pair(b.sleepTurns(), dice.asked()), std::pair(Battler::Count(3), std::string("1-7")));
  EXPECT_THAT(Status::inflict(battle, a, "PSN", Infliction::make({.source = "TOXIC", .toxic = true})),
              ElementsAre("ANN's\nbadly poisoned!"));
  EXPECT_EQ(a.toxicCounter(), 1);
  EXPECT_EQ(heard.get("source"_n).text(), "TOXIC");
}

TEST_F(Statuses, OfAModJoinEveryRule) {
  // With priority 21 the itch speaks before the flinch is looked at. The 7 among its lines is no
  // text and is left out, and a residual that returns no list adds no lines, though its change to
  // the HP stands: 160 - 2.5 reads back as 157.
  modded(R"(statuses.ITCH = {label = 'ITCH', hudLabel = 'ICH', beforeMovePriority = 21,
              beforeMove = function() return true, {'\nscratches', 7} end,
              residual = function(own) own.mon.hp = own.mon.hp - 2.5 return 'no list' end}
            b.flinched = true)");
  EXPECT_THAT(Status::inflict(battle, b, "ITCH"), ElementsAre("Enemy BOB\nwas afflicted\nby ITCH!"));
  EXPECT_EQ(told(check()), "scratches flinched! (stops)");
  // The first check used the flinch up, so the same monster moves now.
  EXPECT_EQ(told(check()), "scratches (moves)");
  EXPECT_THAT(Status::residual(b, a, battle), ElementsAre());
  EXPECT_EQ(b.mon().get("hp"_n).number(), 157);
  EXPECT_EQ(Status::hudLabelFor(battle.statuses(), "ITCH"), "ICH");
  EXPECT_EQ(Status::hudLabelFor({}, "ITCH"), "ITCH");
}

TEST_F(Statuses, FallBackToOursWhenAModsFunctionRaises) {
  // Lua's error raises whatever it is given, so all three functions fail as soon as they are
  // called. The built-in ones then answer in their place, and the failure is logged.
  modded("for _, name in ipairs{'beforeMove', 'onInflict', 'canInflict'} do statuses.SLP[name] = error end");
  EXPECT_THAT(Status::inflict(battle, b, "SLP"), ElementsAre("Enemy BOB\nfell asleep!"));
  EXPECT_EQ(told(check()), "is fast asleep! (stops)");
  EXPECT_EQ(timesLogged("status SLP failed in beforeMove"), 1);
}

}  // namespace
}  // namespace kirvane
