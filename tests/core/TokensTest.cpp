/*
 * Checks that Tokens::expand replaces tokens in braces with values from the game table, or with
 * what a mod's handlers return, and that a failing token leaves a gap instead of stopping the
 * text.
 */
#include "core/Tokens.h"

#include <gmock/gmock.h>

#include "support/Logged.h"
#include "support/Lua.h"

namespace kirvane {
namespace {

TEST(Tokens, FillTheNamesAndBuffersOfTheGame) {
  const Table first =
      literal("{save = {player = {name = 'ANN', rival = 'BOB'}}, stringBuffer = 'POTION', boxMonNicks = 7}");
  const Table second = literal("{save = {generation = 2, player = {}, rival = {}}}");
  const Table named = literal("{save = {version = 'orvo', rival = {name = 'SIL'}}}");
  struct Case {
    const Table& game;
    std::string text, shown;
  };
  // An unknown or absent RAM name gives an empty text. Braces holding a space, comma, bar or
  // nothing are copied as they are, as is a token that is not closed.
  for (const Case& c :
       {Case{first, "{PLAYER} met {RIVAL}.", "ANN met BOB."}, Case{first, "{STRBUF}{RAM:wNameBuffer}", "POTIONPOTION"},
        Case{first, "{RAM:wBoxMonNicks}|{RAM}|{RAM:wOther}|{RAM:}", "7|||"},
        Case{second, "{PLAYER}, {RIVAL}", "OXA, ???"}, Case{named, "{RIVAL}{STRBUF}", "SIL"},
        Case{literal("{}"), "{RIVAL}", "TULM"},
        Case{first, "{A B}, {N,2}, {NUM|3}, {}, {{PLAYER}, {PLAYER", "{A B}, {N,2}, {NUM|3}, {}, {ANN, {PLAYER"}}) {
    SCOPED_TRACE(c.text);
    EXPECT_EQ(Tokens::expand(c.game, c.text), c.shown);
  }
}

TEST(Tokens, ModsHandleThemAndFailuresOnlyLeaveAGap) {
  // These handlers replace the built-in set, which is why {RIVAL} is unknown here though an empty
  // game yields TULM. The argument is what follows the first colon, and a returned token is not
  // expanded again.
  const Table game = literal(R"({data = {tokens = {
    PLAYER = function(game, argument) return argument or 'no argument' end,
    AGAIN = function() return '{PLAYER}' end,
    COUNT = function() return 2.5 end,
    BROKEN = function() error('no luck', 0) end}}})");
  EXPECT_EQ(Tokens::expand(game, "{PLAYER:}, {PLAYER:a:b}, {AGAIN}, {COUNT}"), "no argument, a:b, {PLAYER}, 2.5");
  const LogWatch log;
  EXPECT_EQ(Tokens::expand(game, "[{BROKEN}{RIVAL}]"), "[]");
  EXPECT_EQ(Tokens::expand(game, "[{BROKEN}{RIVAL}]"), "[]");
  // The handler's error is logged at each call, the unknown token just once.
  EXPECT_THAT(log.lines(), testing::ElementsAre("[error] token {BROKEN}: no luck", "[warn] unknown text token {RIVAL}",
                                                "[error] token {BROKEN}: no luck"));
}

}  // namespace
}  // namespace kirvane
