/*
 * Tests how a text is cut into pages of two lines, filled with values and found by its label.
 * shown() spells a page as [top|bottom], with the bar just where the page has a bottom line, so an
 * empty second line differs from none. Filling works on pages that are already cut.
 */
#include "systems/gen2/CommonText.h"

#include "support/Lua.h"

namespace kirvane::gen2 {
namespace {

std::string shown(const CommonText::Pages& pages) {
  std::string text;
  for (const auto& page : pages) text += "[" + page.top + (page.bottom ? "|" + *page.bottom : "") + "]";
  return text;
}

// A scroll, \v, opens a page whose top repeats the bottom line before it, while \f starts a clean
// one. A second \n within a page joins its text to the bottom line.
TEST(CommonTexts, AreCutIntoPagesOfTwoLines) {
  for (const auto& [body, wanted] : {std::pair{"A\nB\vC\fD", "[A|B][B|C][D]"},
                                     {"A", "[A]"},
                                     {"A\f", "[A][]"},
                                     {"A\nB\v", "[A|B][B|]"},
                                     {"A\vB", "[A][|B]"},
                                     {"A\nB\nC", "[A|BC]"},
                                     {"", ""}})
    EXPECT_EQ(shown(CommonText::pages(body)), wanted);
}

// Both placeholders draw from one queue of values, left to right. A filled line is not read again:
// the value {NUM} stays as it is, and a scrolled line repeats its text without drawing another
// value.
TEST(CommonTexts, EachLineIsFilledOnce) {
  const CommonText::Filling filling{.values = {"12", "{NUM}", "DIBS"}, .player = "ADA"};
  for (const auto& [body, wanted] : {std::pair{"{NUM} {STRBUF} {STRBUF} {NUM}.", "[12 {NUM} DIBS .]"},
                                     {"{PLAYER} {RIVAL} {MOM} {RAM:1} {{NUM}} {", "[ADA {RIVAL} {MOM} {RAM:1} {12} {]"},
                                     {"for\n{NUM}\v{STRBUF}\v{STRBUF}", "[for|12][12|{NUM}][{NUM}|DIBS]"}})
    EXPECT_EQ(shown(CommonText::fill(CommonText::pages(body), filling)), wanted);
}

TEST(CommonTexts, AreFoundByLabel) {
  const Table text = literal(
      "{ labels = { Hi = '01:4000', Mute = '01:4001', Lost = '01:4002' },"
      "  ['01:4000'] = 'Hi, {PLAYER}!', ['01:4001'] = '' }");
  EXPECT_EQ(shown(CommonText::of(text, "Hi", {.player = "ADA"})), "[Hi, ADA!]");
  for (const char* label : {"Mute", "Lost", "Unheard"}) EXPECT_FALSE(CommonText::get(text, label)) << label;
  EXPECT_TRUE(CommonText::of({}, "Hi").empty());
}

}  // namespace
}  // namespace kirvane::gen2
