#include "Cartridge.h"

#include <gmock/gmock.h>

#include "Ids.h"

namespace kirvane::cartridge {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

TEST(Cartridge, FillsInPointersToLabelsThatComeLater) {
  Cartridge cartridge(3);
  cartridge.bank(1).pointer("home").farPointer("far").bankOf("far");
  cartridge.bank(0).byte(0).label("home");
  cartridge.bank(2).word(0).label("far");
  Bytes image = cartridge.link();
  EXPECT_THAT(Bytes(&image[0x4000], &image[0x4005]), ElementsAre(0x01, 0x00, 0x02, 0x40, 2));
}

TEST(Cartridge, RefusesWhatWouldBeReadWrongly) {
  using Mistake = void (*)(Cartridge&);
  for (auto [mistake, message] : std::initializer_list<std::pair<Mistake, const char*>>{
           {[](Cartridge& c) { c.bank(1).pointer("nowhere"); }, "nothing has the label nowhere"},
           {[](Cartridge& c) { c.bank(1).pointer("far"); }, "cannot be reached from bank 1"},
           {[](Cartridge& c) { c.bank(1).label("twice").table("twice"); }, "set twice"},
           {[](Cartridge& c) { c.bank(1).bytes(Bytes(Bank::SIZE + 1)); }, "bank 1 is full"},
           {[](Cartridge& c) { c.bank(1).byte(256); }, "does not fit"},
           {[](Cartridge& c) { c.bank(1).packedDecimal(100, 1); }, "too many digits"},
       }) {
    Cartridge cartridge(3);
    cartridge.bank(2).label("far");
    auto build = [&] {
      mistake(cartridge);
      cartridge.link();
    };
    EXPECT_THAT(build, ThrowsMessage<Error>(HasSubstr(message)));
  }
}

TEST(Source, TellsCommentsFromPixelsAndQuotedWords) {
  std::vector<Section> source = parseSource("a.txt", "# note\n[two words]  # note\n#..#\n\nsay \"a # b\" C#4 # note\n");
  ASSERT_EQ(source.size(), 1u);
  EXPECT_THAT(source[0].heading.words, ElementsAre("two", "words"));
  EXPECT_EQ(source[0].lines.at(0).text, "#..#");
  EXPECT_THAT(source[0].lines.at(1).words, ElementsAre("say", "a # b", "C#4"));
  EXPECT_THAT([&] { source[0].lines[1].number(2); }, ThrowsMessage<Error>(HasSubstr("a.txt:5: C#4 is no number")));
}

TEST(Source, ShowsEachEditionWhatIsMarkedForIt) {
  const char* file = "[a]\nsay all\n@tulm,gen2 say some\n@-oxa also\n@@..\n[b]\nold\n@corsel [b]\nnew\n@orvo [c]\nmore";
  for (auto [edition, said, seen] : {std::tuple{"oxa", "all", "a/say all/@@../b/old/"},
                                     {"corsel", "all", "a/say all/also/@@../b/new/"},
                                     {"orvo", "some", "a/say all/say some/also/@@../b/old/c/more/"}}) {
    const std::vector<Section> source = parseSource("a.txt", file, edition);
    std::string all;
    for (const Section& section : source) {
      all += section.name() + "/";
      for (const Line& line : section.lines) all += line.text + "/";
    }
    EXPECT_EQ(all, seen);
    EXPECT_EQ(source[0].line("say").word(1), said);
  }
  EXPECT_THAT([] { parseSource("a.txt", "\n@corsle x"); }, ThrowsMessage<Error>("a.txt:2: there is no edition corsle"));
}

TEST(IdList, WantsEachIdDescribedOnce) {
  IdList list(parseSource("ids.txt", "[pets]\nCAT\nDOG").front(), 1);
  for (auto [source, message] : {std::pair{"[CAT]", "ids.txt:1: DOG is not described"},
                                 {"[CAT]\n[CAT]", "pets.txt:2: CAT is described twice"},
                                 {"[COW]", "pets.txt:1: COW is not among the pets"}}) {
    EXPECT_THAT([&] { list.match(parseSource("pets.txt", source)); }, ThrowsMessage<Error>(HasSubstr(message)));
  }
}

}  // namespace
}  // namespace kirvane::cartridge
