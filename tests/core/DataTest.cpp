/*
 * Checks lookups in game data and the defaults that fill its gaps. The records are written as Lua
 * text, read by record() and then wrapped in Data or handed to FieldDefaults, which changes them
 * in place when it seeds.
 */
#include "core/Data.h"

#include <gtest/gtest.h>

#include "base/text/DataText.h"
#include "core/FieldDefaults.h"

namespace kirvane {
namespace {

Table record(const std::string& text) {
  return *DataText::read("return " + text);
}

TEST(Data, FindsTheLineBehindATextOfAMap) {
  const Data data(record(R"({
    text = {Hello = "Hi!", _Wrapped = "Printed."},
    text_pointers = {Town = {
      PLAIN = {text = "Hello"}, BOTH = {text = "Hello", asm = true},
      WRAPPED = {text = "Gone", label = "Wrapped", asm = true}, CODE = {label = "Other", asm = true}}}})"));
  struct Case {
    const char* constant;
    std::optional<std::string> line;
    bool needsScript;
  };
  // WRAPPED names a text that does not exist, so its label is tried with an underscore in front,
  // and _Wrapped is found; with that line in hand, asm no longer calls for a script. BOTH finds
  // its text directly and still needs one.
  for (const Case& c : {Case{"PLAIN", "Hi!", false}, Case{"BOTH", "Hi!", true}, Case{"WRAPPED", "Printed.", false},
                        Case{"CODE", std::nullopt, true}, Case{"UNKNOWN", std::nullopt, false}}) {
    SCOPED_TRACE(c.constant);
    EXPECT_EQ(data.resolveText("Town", c.constant).line, c.line);
    EXPECT_EQ(data.resolveText("Town", c.constant).needsScript, c.needsScript);
  }
}

TEST(Data, MakesTheRecordsOfAPathOnce) {
  const Data data(Table::make());
  // The empty part between the two dots is skipped, so this is the same path as a.b.c.
  const Table inner = data.ensure("a..b.c");
  EXPECT_TRUE(data.record().table("a"_n).table("b"_n).get("c"_n).is(inner));
  EXPECT_TRUE(data.ensure("a.b.c").is(inner));
}

TEST(FieldDefaults, CompleteRecordsButNotLists) {
  const Table data = record(R"({field = {outsideTilesets = {"MOON"}, playerPics = {back = "mine.png"}}})");
  EXPECT_EQ(FieldDefaults::fieldValue(data, "playerPics"_n, "front"_n).text(), "assets/generated/trainer_card/oxa.png");
  FieldDefaults::seed(data);
  const Table field = Data(data).field();
  EXPECT_EQ(field.table("outsideTilesets"_n).length(), 1);
  EXPECT_EQ(field.table("playerPics"_n).get("back"_n).text(), "mine.png");
  EXPECT_EQ(field.table("playerPics"_n).get("demoBack"_n).text(), "assets/generated/battle/oldmanb.png");

  field.table("playerSprites"_n).set("walk"_n, "SPRITE_MINE");
  EXPECT_EQ(FieldDefaults::fieldValue(data, "playerSprites"_n, "walk"_n).text(), "SPRITE_MINE");
  // The write above changed only the seeded record; the defaults that an empty record falls back
  // on must stay as they were.
  EXPECT_EQ(FieldDefaults::fieldValue(Table::make(), "playerSprites"_n, "walk"_n).text(), "SPRITE_OXA");
}

}  // namespace
}  // namespace kirvane
