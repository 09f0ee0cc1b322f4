/*
 * Checks how script source becomes the bytes of a bank, and which line is blamed when it cannot. A
 * Workshop assembles each source into the next bank of one cartridge; one test links that
 * cartridge and compares the bytes, the others expect an Error that begins with file and line.
 */
#include "gen2/script/Assembler.h"

#include <gmock/gmock.h>

namespace kirvane::cartridge::gen2 {
namespace {

struct Workshop {
  explicit Workshop(const char* edition) : sources("tools/cartridge", edition) {}

  // Each goes into a bank of its own, beside a file that has the script Elsewhere.
  Bank& assemble(const std::string& source) {
    const Assembler::Unit unit = parseSource("a.txt", source), other = parseSource("b.txt", "[script Elsewhere]\nend");
    Bank& bank = cartridge.bank(++banksUsed);
    Assembler(build, {&unit, &other}).assemble(unit, bank);
    return bank;
  }

  Sources sources;
  Cartridge cartridge{128};
  // Made from the two members above, so it has to stay declared after them.
  Build build{sources, cartridge};
  int banksUsed = 0;
};

TEST(Assembler, NumbersObjectsFromTwoAndLaysOperandsBehindTheCommands) {
  Workshop shop("orvo");
  shop.assemble(
      "[objects]\n0 0 CAT\n0 0 DOG\n[script S]\n.top:\napplymovement DOG up*2 turn_left\nfollow PLAYER CAT\n"
      "takemoney MOMS_MONEY 70000\nifequal SATURDAY .top\njumptext > A");
  const Bytes image = shop.cartridge.link();
  // Bank 1 begins one bank size into the image and is addressed from 0x4000. DOG is object 3, and
  // its steps lie 19 bytes in, at 0x4013, stored low byte first. The amount 70000 is 0x011170,
  // stored high byte first.
  EXPECT_THAT(Bytes(image.begin() + Bank::SIZE, image.begin() + Bank::SIZE + 26),
              testing::ElementsAre(0x68, 3, 0x13, 0x40, 0x6F, 0, 2, 0x23, 1, 0x01, 0x11, 0x70, 0x06, 6, 0x00, 0x40,
                                   0x52, 0x17, 0x40, 0x0D, 0x0D, 0x02, 0x47, 0x00, 0x80, 0x57));
}

TEST(Assembler, BlamesTheLineThatCannotBeBuilt) {
  Workshop shop("orvo");
  const std::pair<const char*, const char*> cases[] = {
      {"opentext", "runs off its end"},
      {"end\n.after:", "runs off its end"},
      {"end\nend", "nothing leads to this command"},
      {"farjumptext > Hello", "this edition has no command farjumptext"},
      {"setevent EVENT_NEVER", "EVENT_NEVER is not among the events of gen2/ids.txt"},
      {"giveitem UNUSED", "UNUSED is not described yet"},
      {"disappear NOBODY", "the map has no object NOBODY"},
      {"blackoutmod HALL_OF_FAME", "nobody has drawn the map"},
      {"sjump .nowhere", "this script has no label .nowhere"},
      {"sjump Elsewhere", "which only a far command reaches"},
      {"applymovement PLAYER skip", "skip is not among the steps"},
      {"faceplayer PLAYER", "faceplayer has no use for PLAYER"},
      {"jumptext", "a text must follow"},
      {"jumptext > {RAM:wStringBuffer1} and {RAM:wStringBuffer2}", "two different names"}};
  for (const auto& [lines, why] : cases) {
    // The bank count rises even when assembling fails, so each script gets a name of its own.
    const std::string source = "[script S" + std::to_string(shop.banksUsed) + "]\n" + lines;
    // Each case goes wrong in its last line, so the line breaks before it give the number.
    const std::string place = "a.txt:" + std::to_string(1 + std::ranges::count(source, '\n')) + ": ";
    EXPECT_THAT([&] { shop.assemble(source); },
                testing::ThrowsMessage<Error>(testing::AllOf(testing::StartsWith(place), testing::HasSubstr(why))));
  }
  const char* torn = "[script T]\nwritetext > Hello. Would you hold this fish for me while I look?\nyesorno\nend";
  EXPECT_THAT([&] { shop.assemble(torn); },
              testing::ThrowsMessage<Error>(testing::StartsWith("a.txt:2: reword this, or only the end")));
}

}  // namespace
}  // namespace kirvane::cartridge::gen2
