/*
 * Checks how monsters are packed for the other game and how TradeSession takes two parties through
 * a trade, without any network: the tests hand the messages over themselves, after carried has
 * sent them through JSON. A trade runs through opening, party, pick and confirm. Then settle
 * decides, from what is known of delivery and of the link's end, whether the last YES counts, and
 * apply swaps the monsters. The tables of cases feed a session with words in odd orders and
 * compare where it ends.
 */
#include <gmock/gmock.h>

#include "base/ModCode.h"
#include "base/text/Format.h"
#include "base/text/Json.h"
#include "kirvane/Kirvane.h"
#include "kirvane/gen2/Mon.h"
#include "link/LinkData.h"
#include "link/Protocol.h"
#include "link/TradeSession.h"
#include "link/Wire.h"
#include "support/Lua.h"
#include "support/Raised.h"
#include "support/TestGame.h"

namespace kirvane {
namespace {

using Stage = TradeSession::Stage;

// Encodes, decodes and sanitizes, so the receiver gets a table of its own and shares none with the
// sender.
LinkMessage carried(const Table& message) {
  return Wire::sanitize(*Json::decode(Json::encode(message)));
}

Value arrived(const Table& packed) {
  return Protocol::asReceived(Table::list({packed})).get(1);
}

// The monster is the environment of the compiled expression, so its fields can be used as plain
// names: for "level" this runs "return level" and gives the value spelled as text.
std::string read(const Table& monster, const std::string& expression) {
  return spelled(ModCode::run(Function::compile("return " + expression, "=read", monster), {})[0]);
}

TEST(Packing, AMonsterArrivesAsItWasWithAllOfItsModsData) {
  const Table data = linkDataset();
  Monster monster = Kirvane::make(data, "KINDLET", 23);
  with(monster, {{"nickname"_n, "Émber"},
                 {"ot"_n, "OXA"},
                 {"otId"_n, 7},
                 {"status"_n, "PSN"},
                 {"hp"_n, 3},
                 {"extra"_n, literal("{diary = {text = ('long'):rep(99), seen = false}}")}});
  monster.moves().at(1).ppUps(2);
  const auto rebuilt = Protocol::unpackMon(data, arrived(Protocol::packMon(monster)), {.strict = true});
  // The catch rate doesn't travel, so the original loses it before the two are compared.
  monster.set("catchRate"_n, {});
  EXPECT_EQ(spelled(*rebuilt), spelled(monster));
}

TEST(Packing, APeerCanInventNothing) {
  const Table data = linkDataset();
  struct Case {
    const char *fields, *expression, *expected;
    std::optional<int> forceLevel{};
  };
  // These claims are brought within bounds, not refused: level 1 becomes 2 and 250 becomes 100, a
  // DV of 99 becomes 15 and one of -1 becomes 0. Of the seven moves, NONE and the bare 3 drop out
  // and the first four of the other five stay, so FISSURE is lost. BUMP's 99 pp and 7 ppUps shrink
  // to 50 and 3, and REST without pp gets 0. A monster with no known move left is given BUMP.
  const Case cases[] = {
      {"level = 1", "level", "2"},
      {"level = 250, hp = 9999, stats = {hp = 9999}", "{level, hp == stats.hp, hp < 999}", "{100, true, true}"},
      {"level = 1 / 0", "{level, exp > 0}", "{5, true}"},
      {"level = 9, exp = 7, hp = 0, status = 'PSN'", "{level, exp, hp == stats.hp, status}", "{50, 7, true}", 50},
      {"status = 'CURSED'", "status", "nil"},
      {"dvs = {hp = 99, speed = -1}, statExp = {attack = 1e9}", "{dvs.hp, dvs.speed, statExp.attack}",
       "{15, 0, 65535}"},
      {"moves = {{id = 'NONE'}, 3, {id = 'BUMP', pp = 99, ppUps = 7}, {id = 'REST'}, {id = 'BIDE'}, {id = 'DIG'}, {id "
       "= 'FISSURE'}}",
       "{#moves, moves[1], moves[2]}", "{4, {id = 'BUMP', pp = 50, ppUps = 3}, {id = 'REST', pp = 0}}"},
      {"moves = {{id = 'NONE'}}", "moves", "{{id = 'BUMP', pp = 32}}"},
      {"ot = ('é'):rep(21), otId = 1e6, nickname = 'A\\n{PLAYER}'", "{ot, otId, nickname}",
       "{('é'):rep(20), 65535, 'A (PLAYER)'}"},
      {"extra = {run = type, n = 1}, traded = 1, catchRate = 3", "{extra, traded, catchRate}", "{{n = 1}}"}};
  for (const auto& [fields, expression, expected, forceLevel] : cases) {
    const auto monster =
        Protocol::unpackMon(data, literal(formatText("{species = 'KINDLET', %s}", fields)), {.forceLevel = forceLevel});
    // Both sides are spelled by the same read, the expected one over an empty table, so the values
    // count and not how they were written.
    EXPECT_EQ(read(*monster, expression), read(Table::make(), expected)) << fields;
  }
  EXPECT_EQ(Protocol::unpackMon(data, 7).message(), "unknown KIRVANE");
  // Strict refuses what is mended above: a monster without a known move is an error here instead
  // of getting BUMP.
  EXPECT_EQ(Protocol::unpackMon(data, literal("{species = 'KINDLET'}"), {.strict = true}).message(), "no shared moves");
}

TEST(Packing, TheSecondGenerationWorksOutWhatFollowsFromTheDVs) {
  const Table data = linkDataset("orvo");
  gen2::Monster monster = gen2::Mon::make(data, "FERNYX", 1, {.item = "POTION", .happiness = 9, .voskrus = 17});
  monster.status("toxic");
  monster.makeEgg(12);
  monster.otName("ORVO");
  Table packed(arrived(Protocol::packMon2(monster)));
  monster.ot("ORVO");
  EXPECT_EQ(spelled(*Protocol::unpackMon2(data, packed, {.strict = true})), spelled(monster));

  with(packed,
       {{"dvs"_n, literal("{hp = 15, attack = 2}")}, {"shiny"_n, true}, {"item"_n, "RELIC"}, {"status"_n, "PSN"}});
  // The claimed hp of 15 becomes 0 and the claimed shiny doesn't hold, because both are worked out
  // from the other DVs. Item and status come out as nil, and nils at the end leave no trace in the
  // list.
  EXPECT_EQ(read(*Protocol::unpackMon2(data, packed), "{dvs.hp, not shiny, item, status}"),
            spelled(literal("{0, true}")));
  EXPECT_EQ(Protocol::unpackMon2(data, packed, {.strict = true}).message(), "unknown item");
  EXPECT_EQ(Protocol::unpackMon2(data, literal("{species = 'growthRates'}")).message(), "unknown KIRVANE");
  EXPECT_FALSE(TradeSession::recordsMessage(data).table("heldItems"_n).empty());
}

TEST(Eligibility, NamesTheFirstThingThatTheOtherGameWouldRebuildDifferently) {
  const Table mine =
      literal("{kirvane = {A = 1, B = 1, C = 1}, moves = {M = 1, N = 1, O = 1}, heldItems = {I = 1, J = 1}}");
  Table theirs = literal("{kirvane = {A = 1, B = 2}, moves = {M = 1, N = 2}, heldItems = {J = 2}}");
  const Table party = literal(R"({{species = 'C'}, {species = 'B', item = 'I'}, {species = 'A', item = 'I'},
      {species = 'A', item = 'J'}, {species = 'A', moves = {{id = 'M'}, {id = 'O'}, {id = 'N'}}},
      {species = 'A', moves = {{id = 'N'}, {id = 'O'}}}, {species = 'A', item = 'PLAIN', moves = {{id = 'M'}}}})");
  EXPECT_EQ(TradeSession::eligibleParty(party, mine, theirs), (TradeSession::Reasons{"not on the other game",
                                                                                     "different data",
                                                                                     "unknown item",
                                                                                     "different item",
                                                                                     "unknown move",
                                                                                     "different move data",
                                                                                     {}}));
  theirs.set("heldItems"_n, {});
  EXPECT_FALSE(TradeSession::eligibleParty(party, mine, theirs)[2]);
}

TEST(Trading, GamesThatDifferSwapOnlyWhatBothShare) {
  TestGame game(linkDataset());
  const Table modded = linkDataset();
  modded.table("kirvane"_n).table("NIBBIN"_n).set("baseExp"_n, 1);
  const Party mine = partyOf(game.data(), {"KINDLET", "NIBBIN", "PECKIT"}),
              theirs = partyOf(modded, {"NIBBIN", "COBBIN"});
  TradeSession a(game.data(), mine, {true, true, "BEA"}), b(modded, theirs, {true, true});
  const LinkMessage partyOfA = a.handle(carried(b.opening())), partyOfB = b.handle(carried(a.opening()));
  EXPECT_TRUE(a.handle(carried(b.opening())).absent());
  a.handle(carried(partyOfB));
  b.handle(carried(partyOfA));
  // NIBBIN at 2 is barred because its data was changed above, and of their two only COBBIN is left
  // in theirParty. Picks still go by the place in the sender's own party, so b picks COBBIN with 2
  // below.
  EXPECT_EQ(std::tuple(a.canPick(1), a.canPick(2), a.canPick(3), a.theirParty().size()),
            std::tuple(true, false, true, 1u));

  b.handle(carried(a.pick(3)));
  EXPECT_EQ(std::pair(a.stage(), b.stage()), std::pair(Stage::waitPick, Stage::picking));
  a.handle(carried(b.pick(2)));
  b.handle(carried(a.confirm(true)));
  EXPECT_EQ(raised([&] { a.apply(); }), "trade not complete");
  a.handle(carried(b.confirm(true)));
  for (TradeSession* side : {&a, &b}) side->settle(true, false);

  EXPECT_FALSE(b.apply().evolveTo);
  game.globals.set("party"_n, mine);
  // This handler is called before the swap, so party[3] is still the PECKIT that is about to go.
  game.events->on("kirvane.received",
                  game.lua("return function(e) before = party[3].species .. e.from .. e.peerName end"));
  game.events->on("trade.completed", game.lua("return function(e) after = e.sent.species .. e.evolveTo end"));
  // The result only reports that COBBIN evolves to COBBARD; the party still holds COBBIN
  // afterwards.
  EXPECT_EQ(a.apply(&game).evolveTo, "COBBARD");
  EXPECT_EQ(mine.at(3).species() + theirs.at(2).species(), "COBBINPECKIT");
  EXPECT_EQ(
      spelled(game.lua("return {before, after, party[3].traded, game.save.voskdex}")),
      spelled(literal("{'PECKITlinkBEA', 'PECKITCOBBARD', true, {seen = {COBBIN = true}, owned = {COBBIN = true}}}")));
}

TEST(Trading, APeerHandsOverWhatItShowedOrNothing) {
  const Table data = linkDataset();
  const std::string good = "{species = 'COBBIN', moves = {{id = 'BUMP'}}}",
                    poor = "{species = 'NIBBIN', moves = {{id = 'BUMP'}}}";
  const auto party = [](const std::string& mons) { return "{type = 'party', mons = {" + mons + "}}"; };
  const std::string both = party(good + "," + poor), holed = party("{}," + good), first = "{type = 'pick', index = 1}",
                    second = "{type = 'pick', index = 2}", yes = "{type = 'confirm', ok = true}",
                    missing = "the other game picked a KIRVANE that isn't there";
  struct Case {
    bool strict;
    std::vector<std::string> before, after;  // this side's pick and yes
    std::string outcome;
  };
  // Pick and party may come in either order, but after our YES a new party or pick changes
  // nothing: the first case ends with COBBIN although both follow. Index 1 of the party with a
  // hole is missing if not strict, while strict refuses that party with "unknown KIRVANE". A
  // confirm without ok counts as a no, and after a no or a "bye" the YES that follows can't revive
  // the trade.
  const Case cases[] = {{true, {both, first}, {party(poor), second, yes, "{type = 'bye'}"}, "COBBIN"},
                        {true, {second, both}, {yes}, "NIBBIN"},
                        {false, {holed, second}, {yes}, "COBBIN"},
                        {false, {holed, first}, {yes}, missing},
                        {true, {both, "{type = 'pick', index = 7}"}, {yes}, missing},
                        {true, {both, "{type = 'pick', index = 0}"}, {yes}, missing},
                        {true, {holed, second}, {yes}, "unknown KIRVANE"},
                        {true, {both, first}, {"{type = 'confirm'}", yes}, "cancelled"},
                        {true, {both, "{type = 'confirm'}", first}, {yes}, "cancelled"},
                        {true, {both, "{type = 'bye'}", first}, {yes}, "cancelled"}};
  for (const auto& [strict, before, after, outcome] : cases) {
    TradeSession trade(data, partyOf(data, {"KINDLET"}), {.strict = strict});
    for (const std::string& message : before) trade.handle(carried(literal(message)));
    trade.pick(1);
    trade.confirm(true);
    for (const std::string& message : after) trade.handle(carried(literal(message)));
    trade.settle(true, false);
    // A cancelled trade has no error to show, so its stage name stands for the outcome.
    EXPECT_EQ(
        trade.stage() == Stage::done ? trade.apply().received.species() : trade.error().value_or(trade.stageName()),
        outcome)
        << before.back();
  }
}

// A: our YES. y, n, b: the peer's YES, his no, and his "bye". +: it is known that he has all of ours. x: the link has
// ended. In brackets: several at once. On a direct link a word of ours is under way until then; the relay never tells.
TEST(Trading, TheLastYesCountsOnceItIsKnownToHaveArrived) {
  struct Case {
    bool saysBye, isDirect;
    const char *events, *reached;
    int repeated = 0;  // of our YES
  };
  // Take "Ay++" with a bye on a direct link: the first + tells that our YES arrived, so settle
  // says it again now that his is here; the second + tells that this one arrived too, and the
  // trade is done with one repeat. "yA+" needs no repeat, as ours was the second YES already.
  // Through the relay, "yA" waits for his "bye" if he says one; if not, the two YES are enough.
  const Case cases[] = {{false, true, "yA", "confirming"},     {false, true, "yA+", "done"},
                        {false, true, "yA(+x)", "done"},  // he has traded, and is gone
                        {false, true, "yAx", "confirming"},    {false, true, "A+(yx)", "done"},
                        {false, false, "yA", "done"},          {false, false, "A(yx)", "done"},
                        {false, false, "An", "cancelled"},     {false, false, "n", "confirming"},
                        {false, false, "Ab", "cancelled"},     {true, true, "yA", "confirming"},
                        {true, true, "yA+", "done"},           {true, true, "yAy", "done"},
                        {true, true, "yA(+yx)", "confirming"},  // he has given up while we stood still
                        {true, true, "A+y", "confirming", 1},  {true, true, "A+yy", "done", 1},
                        {true, true, "A+y+", "done", 1},       {true, true, "A+yb", "done", 1},
                        {true, true, "A+y(+x)", "done", 1},    {true, true, "A+yx", "confirming", 1},
                        {true, true, "A+(yx)", "confirming"},  {true, true, "Ay", "confirming"},
                        {true, true, "Ay++", "done", 1},       {true, false, "Ay", "done"},
                        {true, false, "A(yx)", "confirming"},  {true, false, "yA", "confirming"},
                        {true, false, "yAb", "done"},          {true, false, "yA(bx)", "done"},
                        {true, false, "yAx", "confirming"}};
  const Table data = linkDataset();
  const auto word = [](const char* source) { return carried(literal(source)); };
  for (const auto& [saysBye, isDirect, events, reached, repeated] : cases) {
    TradeSession trade(data, partyOf(data, {"KINDLET"}), {});
    if (saysBye) trade.handle(word("{type = 'farewell'}"));
    trade.handle(word("{type = 'party', mons = {{species = 'COBBIN', moves = {{id = 'BUMP'}}}}}"));
    trade.handle(word("{type = 'pick', index = 1}"));
    trade.pick(1);
    std::optional<bool> delivered = isDirect ? std::optional(true) : std::nullopt;
    bool hasEnded = false, atOnce = false;
    int said = 0;
    for (const char event : std::string_view(events)) {
      if (event == 'y') trade.handle(word("{type = 'confirm', ok = true}"));
      if (event == 'n') trade.handle(word("{type = 'confirm', ok = false}"));
      if (event == 'b') trade.handle(word("{type = 'bye'}"));
      if (event == 'A') trade.confirm(true);
      if (event == 'A' && isDirect) delivered = false;
      if (event == '+') delivered = true;
      if (event == 'x') hasEnded = true;
      if (event == '(' || event == ')') atOnce = event == '(';
      // Within brackets nothing is settled until the closing one, so settle sees (+x) as delivered
      // and ended in a single call.
      if (atOnce || trade.settle(delivered, hasEnded).absent()) continue;
      // What settle returned is our YES said again, which is under way until the next +.
      delivered = false;
      said++;
    }
    EXPECT_EQ(std::pair(std::string(trade.stageName()), said), std::pair(std::string(reached), repeated))
        << events << (saysBye ? " with a bye" : "") << (isDirect ? ", directly" : "");
  }
}

}  // namespace
}  // namespace kirvane
