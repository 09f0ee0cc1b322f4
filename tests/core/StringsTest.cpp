/*
 * Checks how Strings finds a translation, fills in its values and falls back to the source text,
 * and how romText puts values into a cartridge's line or turns to the caller's own wording. The
 * loaded strings are global state, so the fixture builds a table, loads it, and loads an empty one
 * when each test ends.
 */
#include "core/Strings.h"

#include <gmock/gmock.h>

#include "core/RomText.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

struct StringsTest : testing::Test {
  ~StringsTest() override { Strings::load({}); }
  // Wraps the fixture's table in a new outer one; the inner table stays shared, so a test can
  // still add entries after loading.
  void translate(std::initializer_list<std::pair<std::string, Value>> texts) {
    for (const auto& [source, text] : texts) strings.set(Value(source), text);
    Strings::load(Table::make({{"strings"_n, strings}}));
  }
  Table strings = Table::make();
};

TEST_F(StringsTest, WithoutATranslationTheSourceIsShown) {
  // Without values the text is not formatted and %% stays doubled; with values it becomes a single
  // percent sign.
  EXPECT_EQ(Strings::get("100%% OFF"), "100%% OFF");
  EXPECT_EQ(Strings::get("Enemy %s gained %d%%", "Quib", 5), "Enemy Quib gained 5%");
  EXPECT_EQ(Strings::in("battle", "ITEM"), "ITEM");
  EXPECT_EQ(Strings::get("%s and %s", Values{"Quib", 3}), "Quib and 3");
}

TEST_F(StringsTest, AContextMayTellOneTextFromAnother) {
  // A context is joined to the source by a bar. The shop has no entry of its own and falls back to
  // plain ITEM, while 7 is not a text, so RUN keeps its source.
  translate({{"battle|ITEM", "TASCHE"}, {"ITEM", "DING"}, {"RUN", 7}});
  EXPECT_EQ(Strings::in("battle", "ITEM"), "TASCHE");
  EXPECT_EQ(Strings::get("ITEM", Values{"battle"}), "TASCHE");
  EXPECT_EQ(Strings::in("shop", "ITEM"), "DING");
  EXPECT_EQ(Strings::get("ITEM"), "DING");
  EXPECT_EQ(Strings::get("RUN"), "RUN");
}

TEST_F(StringsTest, ATranslationThatWantsOtherValuesIsIgnoredAndReportedOnce) {
  // The first entry has two directives where its source has one; the second matches its source and
  // stays usable.
  translate({{"Enemy %s", "%s von %s"}, {"%d coins", "%d Münzen"}});
  const LogWatch log;
  for (int i = 0; i < 3; i++) EXPECT_EQ(Strings::get("Enemy %s", "Quib"), "Enemy Quib");
  EXPECT_THAT(log.lines(),
              testing::ElementsAre(testing::HasSubstr("translation of \"Enemy %s\" has 2 format directives")));
  EXPECT_EQ(Strings::get("%d coins", 20), "20 Münzen");
}

TEST_F(StringsTest, WhatModsAddLaterCountsUnlessThereWasNothingAtFirst) {
  translate({{"YES", "JA"}});
  strings.set("NO"_n, "NEIN");
  EXPECT_EQ(Strings::get("NO"), "NEIN");
  // A table that is empty when loaded leaves translation inactive, so the entry added afterwards
  // is not found.
  Table empty = Table::make();
  Strings::load(Table::make({{"strings"_n, empty}}));
  empty.set("NO"_n, "NEIN");
  EXPECT_FALSE(Strings::active());
  EXPECT_EQ(Strings::get("NO"), "NO");
}

TEST_F(StringsTest, TheCartridgesLineTakesTheValuesWhenItHasPlaceForThem) {
  Table text = Table::make({{"plain"_n, "It {woke} up!"},
                            {"one"_n, "{USER} hit {PLAYER}!"},
                            {"two"_n, "{A}, {PLAYER}: {NUM:{x}}{"},
                            {"none"_n, "It"}});
  Table data = Table::make({{"text"_n, text}});
  struct Case {
    const char* label;
    Values values;
    std::string shown;
  };
  // A record fills places by name, whether its key is written with or without braces.
  const Value record = Table::make({{"USER"_n, "Quib"}, {"{PLAYER}"_n, 12}});
  // Three values for two places, or one value for a line without places, lead to the fallback. An
  // empty value leaves its place standing, and {NUM:{x}} is one place despite the inner braces.
  for (const Case& c : {Case{"plain", {}, "It {woke} up!"}, Case{"one", {"Quib"}, "Quib hit {PLAYER}!"},
                        Case{"one", {"Quib", "Ann"}, "Quib hit Ann!"}, Case{"one", {"a", "b", "c"}, "own: a"},
                        Case{"one", {record}, "Quib hit 12!"}, Case{"two", {1.5, {}}, "1.5, {PLAYER}: {NUM:{x}}{"},
                        Case{"two", {1, 2, 3}, "1, 2: 3{"}, Case{"none", {"Quib"}, "own: Quib"},
                        Case{"missing", {"Quib"}, "own: Quib"}, Case{"missing", {record}, "own: %s"}}) {
    SCOPED_TRACE(testing::Message() << c.label << " with " << c.values.size());
    EXPECT_EQ(romText(data, c.label, "own: %s", c.values), c.shown);
  }
  EXPECT_EQ(romText({}, "plain", "own: %s", {"Quib"}), "own: Quib");
}

}  // namespace
}  // namespace kirvane
