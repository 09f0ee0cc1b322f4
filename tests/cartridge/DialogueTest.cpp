#include "Dialogue.h"

#include <gmock/gmock.h>

namespace kirvane::cartridge {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

const Charmap& charmap() {
  static const Charmap glyphs(Sources("tools/cartridge").read("charmap.txt"));
  return glyphs;
}

Dialogue composed(std::string_view source, Layout layout = Layout::box) {
  return composeDialogue(parseSource("talk.txt", source).front().lines, charmap(), layout);
}

std::string printed(std::string_view source, Layout layout = Layout::box) {
  Table glyphs = charmap().byByte();
  std::string text;
  for (int byte : composed(source, layout).commands) text += glyphs.get(Value(std::to_string(byte))).text();
  return text;
}

TEST(Dialogue, IsBrokenToFitTheBox) {
  for (auto [source, expected] : std::initializer_list<std::pair<const char*, const char*>>{
           {"abcdefgh abcdefghi", "abcdefgh abcdefghi"},
           {"abcdefghi abcdefghi", "abcdefghi\nabcdefghi"},
           {"a | abcdefgh | abcdefghi", "a\nabcdefgh\vabcdefghi"},
           {"it's it's it's it's", "it's it's it's it's"},  // 's is one glyph
           {"abcdefghij {PLAYER}", "abcdefghij <PLAYER>"},
           {"abcdefghij {PLAYER}!", "abcdefghij\n<PLAYER>!"},
           {"one\ntwo | three", "one\ftwo\nthree"},
           {"\"{PLAYER}, \"", "<PLAYER>, "},  // quotes around all of it keep the space at its end
       }) {
    EXPECT_EQ(printed(source), expected);
  }
  EXPECT_EQ(printed("a | b | c", Layout::catalogue), "a\nb\nc");
}

TEST(Dialogue, TurnsThePageWhereASentenceEndsOrDrawsBreath) {
  for (auto [source, expected] : std::initializer_list<std::pair<const char*, const char*>>{
           {"One lamb is missing. Did you see it?", "One lamb\nis missing.\fDid you see it?"},
           {"She has an errand for someone with legs and a free week.",
            "She has an errand\nfor someone\fwith legs and a\nfree week."},
           {"He went up the hill, and nobody saw him again.", "He went up\nthe hill,\fand nobody saw\nhim again."},
           {"Take your time. Most of TESSOCH comes here to sit.",
            "Take your time.\nMost of TESSOCH\fcomes here to sit."},
           {"The road fell down. Nobody came for nine years.", "The road\nfell down.\fNobody came\nfor nine years."},
           {"You look dry, dear. A good battle is as good as a shower.",
            "You look\ndry, dear.\fA good battle\nis as good\fas a shower."},
       }) {
    EXPECT_EQ(printed(source), expected);
  }
  // No way to break these leaves all words in company.
  for (const char* source : {"Are you the entertainment? Begin.", "But you have six with you as it is.",
                             "TOBRIN: This is the one I just met in the grass."})
    EXPECT_THAT([&] { composed(source); }, ThrowsMessage<Error>(HasSubstr("talk.txt:1: reword this"))) << source;
}

TEST(Dialogue, LeavesItsRunOfCharactersForEachSlot) {
  Dialogue text = composed("A{NUM}{RAM:wBoxMonNicks}B");
  EXPECT_EQ(text.commands, (Bytes{0, 0x80, 0x50, 9, 0, 0, 0, 0, 0x50, 1, 0, 0, 0, 0x81, 0x57}));
  ASSERT_EQ(text.slots.size(), 2u);
  EXPECT_EQ(text.slots[1].command, 1);
  EXPECT_EQ(text.slots[1].token, "{RAM:wBoxMonNicks}");
}

TEST(Dialogue, BlamesTheLineThatCannotBePrinted) {
  for (const char* source :
       {"fine\nno~glyph", "fine\n{NOBODY}", "fine\n{PLAYER", "fine\nabcdefghijklmnopqrs", "fine\nSay \"don't know\".",
        "fine\na | abcdefgh abcdefghi"}) {  // the arrow needs its column
    EXPECT_THAT([&] { composed(source); }, ThrowsMessage<Error>(HasSubstr("talk.txt:2: "))) << source;
  }
  EXPECT_THROW(composed("a | b | c | d", Layout::catalogue), Error);
}

}  // namespace
}  // namespace kirvane::cartridge
