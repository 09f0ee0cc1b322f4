/*
 * Checks how two games find out whether they can link. The first tests pin the text that is
 * spelled from game data and mods, the digest made of it and how long that digest is kept. Then
 * pairs of hellos are judged, and the verdict is turned into the notice a player reads. The last
 * test boots real mods and looks at which of them keep a game offline and how they change its
 * hello.
 */
#include "link/Handshake.h"

#include "base/text/Join.h"
#include "link/Fingerprint.h"
#include "mods/loader/Modded.h"
#include "support/Practice.h"
#include "support/Raised.h"

namespace kirvane {
namespace {

TEST(Fingerprint, DigestsTheSameTextOnEveryMachine) {
  // Written out as constants, so a digest that came out differently on some machine would fail
  // there.
  EXPECT_EQ(Fingerprint::digest(""), "811c9dc59e3779b9");
  EXPECT_EQ(Fingerprint::digest("abc"), "1a47e90b58756287");

  // Holds more than may count. The species' name, the plain number n and the constant called other
  // must leave no trace, and genderRatio and effectChance count in generation 2 only.
  const Table data = literal(R"({
      kirvane = {S = {name = 'no', baseStats = {hp = 45, attack = 49}, types = {'A', 'B'}, genderRatio = 31}, n = 3,
                 growthRates = {FAST = {numerator = 4, denominator = 5}}},
      moves = {X = {power = 40, type = 'N', highCrit = false, effectChance = 1,
                    multiHit = {2, [10] = 0.1, [9] = type, [true] = 'y'}}},
      type_chart = {matchups = {{attacker = 'B', defender = 'A', multiplier = 20}, {attacker = 'A', defender = 'B'}},
                    types = {B = {index = 1}, A = {category = 'c'}}, foresightMatchups = {}},
      statuses = {}, constants = {moveMax = 4, partyMax = 6, other = 1}, link_fields = {mood = {rev = 'r', pack = type}},
      gen2HeldItems = {I = {heldEffect = 'H'}}})");
  // The entry whose third field is false is left out; the others are sorted, and the missing
  // version of a is spelled as a question mark.
  const ModEntries mods{{"z", "1"}, {"quiet", "1", false}, {"a"}};
  // Numbers are marked with # and texts with $, while true and false become y or F by what they
  // are. Record keys are sorted, but matchups keep their order. The fraction 0.1 gets 17 digits,
  // enough to tell any two doubles apart, and a function is only a question mark.
  const std::string species = "[kirvane]@S.baseStats(.attack#49.hp#45).types($A$B)",
                    hits = ".highCritF.multiHit(#2.10#0.10000000000000001.9?.true$y)",
                    chart = "[type_chart]@B>A#20@A>B?@A.category$c@B.index#1";
  EXPECT_EQ(Fingerprint::surface(data, mods),
            species + "@growthRates[moves]@X.power#40.type$N" + hits + chart +
                "[statuses][constants].partyMax#6.moveMax#4[link_fields]@mood.rev$r[mods]a@?,z@1");
  // Generation 2 gives growth rates a section of their own with their fields. In generation 1 they
  // are one more record under the species, with no field that counts.
  EXPECT_EQ(Fingerprint::surface(data, {}, 2), "[gen2]" + species +
                                                   ".genderRatio#31[growth_rates]@FAST.numerator#4.denominator#5" +
                                                   "[moves]@X.power#40.type$N.effectChance#1" + hits + chart +
                                                   "[foresight][held_items]@I.heldEffect$H[mods]");
  // Each record has its own digest, taken over just its part of the text.
  EXPECT_EQ(spelled(Fingerprint::records(data, "held_items", 2)),
            spelled(Table::make({{"I"_n, Fingerprint::digest("@I.heldEffect$H")}})));
  // Asking for a section that a generation lacks raises an error instead of giving an empty table.
  EXPECT_EQ(raised([&] { Fingerprint::records(data, "held_items"); }),
            "no record allowlist for held_items (generation 1)");
  // Either sign is enough: a generation given in the type chart, even as text, or a table whose
  // name begins with gen2.
  for (const char* second : {"{type_chart = {generation = '2'}}", "{gen2Statuses = {}}"})
    EXPECT_EQ(Fingerprint::generationOf(literal(second)), 2);
}

TEST(Fingerprint, IsKeptUntilTheModsDifferOrItIsForgotten) {
  TestGame game(literal("{moves = {X = {power = 1}}}"));
  game.hooks->wrap("link.fingerprint", game.lua("calls = 0 return function(next) calls = calls + 1 return next() end"));
  const std::string plain = Fingerprint::compute(game.data(), {});
  // The record now contains itself, so the digest must also come to an end on a cycle. Until
  // forget is called the change goes unnoticed, as the count of one call shows.
  game.lua("local x = game.data.moves.X x.multiHit = x");
  EXPECT_EQ(Fingerprint::compute(game.data(), {{"quiet", "1", false}}), plain);
  EXPECT_EQ(game.lua("return calls").integer(), 1);
  Fingerprint::forget(game.data());
  const std::string changed = Fingerprint::compute(game.data(), {});
  EXPECT_NE(changed, plain);
  EXPECT_NE(Fingerprint::compute(game.data(), {{"loud", "1"}}), changed);
  // This wrapper never calls next, so what it returns replaces the digest.
  game.hooks->wrap("link.fingerprint", game.lua("return function() return 'mine' end"), 9);
  EXPECT_EQ(Fingerprint::compute(game.data(), {}), "mine");
}

TEST(Fingerprint, IsOneForAllEditionsOfThePracticeCartridgeThatShareTheirRules) {
  const auto of = [](const char* edition) { return Fingerprint::compute(practice::dataset(edition), {}); };
  EXPECT_EQ(of("tulm"), of("oxa"));
  EXPECT_EQ(of("corsel"), of("oxa"));
  EXPECT_NE(of("orvo"), of("oxa"));
}

TEST(Handshake, JudgesTwoHellosAndSaysWhatDiffers) {
  const auto hello = [](const std::string& fields) {
    // The case's fields come last, so they override the ones before them, and protocol = nil takes
    // the protocol out.
    return Hello(literal("{protocol = 2, engineVersion = '0.2.51', fingerprint = 'f', " + fields + "}"));
  };
  struct Case {
    const char *mine, *theirs, *mode, *verdict, *notice;
  };
  // A peer without a protocol is judged vanilla_peer unless this side is of generation 2 or is
  // modified, which refuses it. Version 1.0.0 against 0.2.51 is refused too, while 00.3 is only a
  // skew. Of four foreign mods three are listed in order and the fourth is counted. In the last
  // case c differs as well, but just two differing versions are told.
  const Case cases[] = {
      {"", "protocol = 0", "trade", "full", ""},
      {"", "protocol = nil", "trade", "vanilla_peer", ""},
      {"generation = 2", "protocol = nil", "trade", "refused",
       "The other game is|from a different|generation.|These two games|can't link."},
      {"linkModified = true", "protocol = nil", "trade", "refused",
       "The other game is|an older version|with no mods.|Your mods can't|link with it."},
      {"", "engineVersion = '1.0.0'", "trade", "refused", "The two games are|different engine|versions."},
      {"", "engineVersion = '00.3', name = 'MAXIMILIAN', fingerprint = 'g'", "battle", "engine_skew",
       "Your game versions|differ:| you: v0.2.51| MAXIMILI: v00.3|Battle needs the|same version on|both games."},
      {"", "fingerprint = 'g'", "battle", "subset",
       "Your games differ.|The game data is|not the same.|Link battle needs|the same mods."},
      {"mods = {{id = 'only-here-and-long', version = '10.20.30'}}",
       "fingerprint = 'g', name = ('é'):rep(20), mods = {{id = 'd'}, {id = 'c'}, {id = 'b'}, {id = 'a', version = 1}}",
       "trade", "subset",
       "Your games differ.|ééééééééééééééééééé|é has:| A 1| B ?| C ?|and 1 more.|You have:| ONLY-HERE-AN|10.20.30|"
       "Trading is limited|to shared KIRVANE."},
      {"mods = {{id = 'a', version = '1'}, {id = 'b', version = '1'}, {id = 'c', version = '1'}}",
       "fingerprint = 'g', mods = {{id = 'c'}, {id = 'b'}, {id = 'a', version = '2'}, {id = 'z'}}", "battle", "subset",
       "Your games differ.|THEY has:| Z ?|A 1 vs 2|B 1 vs ?|Link battle needs|the same mods."}};
  for (const auto& [mine, theirs, mode, expected, notice] : cases) {
    const LinkVerdict verdict = Handshake::checkCompat(hello(mine), hello(theirs)).verdict;
    EXPECT_STREQ(Handshake::verdictName(verdict), expected) << theirs;
    // A verdict that allows battle needs no notice, so those cases leave it empty.
    if (Handshake::battleAllowed(verdict)) continue;
    EXPECT_EQ(joinedBy("|", Handshake::describe(hello(mine), hello(theirs), verdict, mode)), notice);
  }
}

using LinkedMods = Modded;

TEST_F(LinkedMods, GoOnlineOnlyWhenTheyDoNothingButTranslate) {
  const std::string language = R"("language": true)", words = "mod.content.strings:override('YES', 'JA') ";
  install("words", language, words);
  boot({}, practice::dataset());
  ASSERT_EQ(order(), "words");
  EXPECT_TRUE(Handshake::onlineAllowed(*game));
  EXPECT_FALSE(Handshake::linkModified(*game));
  const auto plain = Handshake::hello(*game, {}).fingerprint();
  EXPECT_EQ(plain, Handshake::hello(*game, "trade").fingerprint());

  // Each of these mods does one thing besides translating: it patches a move, wraps a hook,
  // listens to an event, asks for a permission or lacks the language flag. Any one of them is
  // enough to block.
  install("writes", language, words + "mod.content.moves:patch('BUMP', {power = 200})");
  install("hooks", language, "mod.hooks:wrap('battle.turn_order', function() end)");
  install("listens", language, "mod.events:on('link.ended', function() end)");
  install("asks", language + R"(, "permissions": ["network"])");
  install("plain");
  boot({}, practice::dataset());
  // An empty feed shows that nothing was reported while loading, so the list below is due to what
  // the mods do.
  ASSERT_THAT(feed(), testing::IsEmpty());
  EXPECT_EQ(joinedBy(" ", Handshake::onlineBlockers(*game), std::mem_fn(&ModEntry::id)),
            "asks hooks listens plain writes");
  const Hello hello = Handshake::hello(*game, {});
  EXPECT_TRUE(hello.linkModified());  // whatever its manifest claims
  EXPECT_NE(hello.fingerprint(), plain);
  EXPECT_EQ(hello.mods().size(), 6u);
}

}  // namespace
}  // namespace kirvane
