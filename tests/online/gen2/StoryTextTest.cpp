/*
 * Turns story events, signs, field results and loot into the text shown to the player. The fixture
 * supplies a small record with texts and species, and told() runs a story through storyText with a
 * list of bindings for the slots. A story is told whole or not at all: a slot, binding or
 * reference that does not fit raises an error. Field results do have a general sentence to fall
 * back on.
 */
#include "online/gen2/client/StoryText.h"

#include "Samples.h"
#include "online/gen2/client/FieldTexts.h"

namespace kirvane::gen2::wire {
namespace {

struct StoryTexts : testing::Test {
  // D has a slot that nothing fills and E a stray brace; both are there to be refused.
  StoryTexts() {
    practice::mount("orvo");
    record.set("gen2Text"_n,
               json("{'A':'Hi {PLAYER}! Take\\nthis {STRBUF}.','B':'{RIVAL} has {NUM}{STRBUF}.','C':'Plain.',"
                    "'D':'{HERO}','E':'No } end'}"));
    // ODD shares dex 152 with SPRIG but has index 12 and no name, so species 152 must lead to
    // SPRIGGLE and not to ODD.
    record.set("kirvane"_n, json("{'SPRIG':{'dex':152,'name':'SPRIGGLE'},'ODD':{'index':12,'dex':152}}"));
  }
  std::string told(std::vector<std::string> refs, std::vector<StoryEvent::Binding> bindings = {}) {
    StoryEvent story;
    story.textRefs = std::move(refs);
    story.bindings = std::move(bindings);
    std::string text;
    // The player's name holds braces and a line break on purpose. They come out as round brackets
    // and a space, so a name can neither pass for a slot nor break the line.
    const std::string failure = raised([&] { text = storyText(Data(record), "I{d}a\n", story); });
    return failure.empty() ? text : "raised";
  }
  using Binding = StoryEvent::Binding;
  // The number after the token says which slot of that token is meant, counted through the whole
  // story: text 1 is the first {STRBUF}, text 2 the second.
  const Binding item{Binding::Token::text, 1, Binding::Kind::item, "POTION"},
      species{Binding::Token::text, 2, Binding::Kind::species, "", 152},
      count{Binding::Token::number, 1, Binding::Kind::number, "", 3};
  Table record = Table::make();
};

TEST_F(StoryTexts, AreTheCartridgesWithTheirSlotsFilledInOrder) {
  EXPECT_EQ(told({"C"}), "Plain.");
  // The bindings are handed over out of order. POTION still lands in A and SPRIGGLE in B, because
  // the slot number decides, and a form feed parts the two texts.
  EXPECT_EQ(told({"A", "B"}, {species, item, count}), "Hi I(d)a ! Take\nthis POTION.\fNUVRIN has 3SPRIGGLE.");
}

TEST_F(StoryTexts, AreNeverShownInPart) {
  const Binding badge{Binding::Token::text, 1, Binding::Kind::badge, "KITE_BADGE"};
  EXPECT_EQ(told({"A"}, {badge}), "Hi I(d)a ! Take\nthis KITE BADGE.");
  // In turn: a slot without a binding, a binding without a slot, two bindings for slot 1, an
  // unknown item, an absent text, an unknown slot, a stray brace and no text at all.
  for (const auto& [refs, bindings] : {std::pair{std::vector<std::string>{"A"}, std::vector<Binding>{}},
                                       {{"C"}, {item}},
                                       {{"A"}, {item, badge}},
                                       {{"A"}, {{Binding::Token::text, 1, Binding::Kind::item, "NO_SUCH"}}},
                                       {{"C", "missing"}, {}},
                                       {{"D"}, {}},
                                       {{"E"}, {}},
                                       {{}, {}}})
    EXPECT_EQ(told(refs, bindings), "raised") << testing::PrintToString(refs);
  // A sign has no bindings, so a text with slots counts as unavailable.
  EXPECT_EQ(raised([&] { signText(Data(record), "A"); }), "Quenvik Gen 2 interaction text reference is unavailable.");
  EXPECT_EQ(signText(Data(record), "C"), "Plain.");
}

TEST_F(StoryTexts, TellHowItWentOnTheMap) {
  FieldResult result{.action = FieldAction::bike, .reason = "applied"};
  // The travel mode passed in tells getting on from getting off; the result is the same for both.
  EXPECT_EQ(fieldText(result, TravelMode::bike), "BICYCLE MODE ACTIVE.");
  EXPECT_EQ(fieldText(result, TravelMode::walk), "BICYCLE PUT AWAY.");
  result = {.action = FieldAction::oldRod, .reason = "applied", .outcome = FieldResult::Outcome::noBite};
  EXPECT_EQ(fieldText(result, TravelMode::walk), "NOT EVEN A NIBBLE!");
  result = {.action = FieldAction::headbutt, .reason = "applied"};
  EXPECT_EQ(fieldText(result, TravelMode::walk), "THE TREE SHOOK.");
  result = {.action = FieldAction::rope, .reason = "applied"};
  EXPECT_EQ(fieldText(result, TravelMode::walk), "USED AN ESCAPE ROPE.");
  EXPECT_EQ(fieldText({.reason = "authority_lost"}, TravelMode::walk), "THE FIELD ACTION COULD NOT BE USED.");
  EXPECT_EQ(lootText({.itemKey = "POTION"}), "YOU FOUND\nPOTION!\fIT WAS PUT IN\nTHE PACK.");
}

}  // namespace
}  // namespace kirvane::gen2::wire
