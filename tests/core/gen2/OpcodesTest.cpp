/*
 * Checks how the script commands' table is put together for an edition from built-in rows and the
 * list in the manifest. The order of that list decides which byte a command gets, so a list that
 * is incomplete, repeated or lacks a needed size is refused with an error.
 */
#include "core/gen2/Opcodes.h"

#include <gmock/gmock.h>

#include "base/text/Json.h"
#include "core/GameVersion.h"
#include "host/DiskFiles.h"
#include "support/Practice.h"

namespace kirvane::gen2 {
namespace {

// Reads the manifest anew at each call, so a test can change its list without touching another's.
Table describedOpcodes() {
  const auto manifest = DiskFiles(practice::packageFolder()).read(GameVersion::info("orvo")->manifest);
  return Table(*Json::decode(*manifest)).table("opcodes"_n);
}

std::string shown(const Opcodes::Row* row) {
  return row ? std::string(row->name) + " " + std::to_string(row->size) : "free";
}

TEST(Opcodes, TheThirdEditionInsertsOneCommandAndAddsSeven) {
  const Opcodes first = Opcodes::forEdition("", describedOpcodes()),
                third = Opcodes::forEdition("belmire", describedOpcodes());
  for (int byte = 0; byte <= 0x51; byte++) EXPECT_EQ(shown(first[byte]), shown(third[byte]));
  // The command inserted at 0x52 moves the later ones up by one, swarm from 0x9f to 0xa0. The
  // seven added ones fill 0xa3 to 0xa9.
  for (auto [byte, inFirst, inThird] : {std::tuple{0x2c, "checkvosk 1", "checkvosk 1"},
                                        {0x52, "jumptext 2", "farjumptext 3"},
                                        {0x9f, "swarm 2", "verbosegiveitemvar 2"},
                                        {0xa0, "halloffame 0", "swarm 3"},
                                        {0xa2, "free", "credits 0"},
                                        {0xa9, "free", "checksave 0"},
                                        {0xaa, "free", "free"}}) {
    EXPECT_EQ(shown(first[byte]), inFirst);
    EXPECT_EQ(shown(third[byte]), inThird);
  }
  EXPECT_FALSE(third.byteOf(Opcodes::MOD_COMMAND));
  EXPECT_EQ(Opcodes::key(0, 0x12AB), "00:12ab");
}

TEST(Opcodes, TakesOrderAndUnreadSizesFromTheManifest) {
  Table described = describedOpcodes();
  for (int at = 1; at <= described.length(); at++) described.table(at).set("size"_n, 7);
  // Moving the first entry to the end shifts the others down one place, so entry 37 at byte 0x51
  // is another command than before. The 7 reaches yesorno, but warp keeps its built-in size.
  described.append(described.remove(1));
  const Opcodes dialect = Opcodes::forEdition("orvo", described);
  EXPECT_EQ(dialect[0x51]->name, described.table(37).get("name"_n).text());
  EXPECT_EQ(dialect[*dialect.byteOf("yesorno")]->size, 7);
  EXPECT_EQ(dialect[*dialect.byteOf("warp")]->size, 4);
}

TEST(Opcodes, RefusesADescriptionThatWouldLoseStep) {
  using Damage = void (*)(Table);
  for (auto [damage, why] : std::initializer_list<std::pair<Damage, const char*>>{
           {[](Table list) { list.remove(1); }, "opentext is missing"},
           {[](Table list) { list.append(list.get(1)); }, "opentext is unknown or listed twice"},
           {[](Table list) { list.table(1).set("size"_n, {}); }, "opentext needs a size"}}) {
    const Table described = describedOpcodes();
    damage(described);
    EXPECT_THAT([&] { Opcodes::forEdition("orvo", described); },
                testing::ThrowsMessage<Error>(testing::HasSubstr(why)));
  }
}

}  // namespace
}  // namespace kirvane::gen2
