/*
 * Compares the shared item table and the agreed names with the practice game data. Items are
 * looked up by key and by held number, then asked how they may be used; the packaged table is also
 * counted row by row. The agreed lists of legendaries, balls and engine flags are held against the
 * dataset and the flag names read from the game files, so a change on either side shows up here.
 */
#include "Samples.h"
#include "base/Record.h"
#include "core/gen2/Data.h"
#include "core/gen2/FlagNames.h"
#include "host/Files.h"
#include "online/gen2/protocol/AgreedNames.h"
#include "online/gen2/protocol/SharedItems.h"

namespace kirvane::gen2::wire {
namespace {

TEST(Gen2SharedItems, KnowWhatIsDoneWithEach) {
  practice::mount("orvo");
  const SharedItems& items = SharedItems::all();
  EXPECT_EQ(items.find("POTION")->number, 4001);
  EXPECT_EQ(items.find("POTION")->displayName, "POTION");
  EXPECT_EQ(items.find("HEAVY_CRATE")->number, 5068);
  EXPECT_EQ(items.find("UNUSED"), nullptr);
  // Equal pointers: both lookups must lead to the same entry, not to two copies.
  EXPECT_EQ(items.findHeld(90), items.find("BERRY"));
  // Held numbers 0 and 251 find nothing. BICYCLE is a known item, but one without a native id.
  EXPECT_FALSE(items.findHeld(0) || items.findHeld(251) || items.find("BICYCLE")->nativeId);

  using Use = SharedItem::Use;
  EXPECT_EQ(items.find("ETHER")->fieldUse, Use::onMove);
  EXPECT_EQ(items.find("ELIXER")->fieldUse, Use::onMonster);
  // Use in the field and the Kirvane item kind are separate answers: HP_UP has a kind but no field
  // use, and POTION, further down, has no kind although it can be discarded.
  EXPECT_EQ(items.find("HP_UP")->fieldUse, Use::none);
  EXPECT_EQ(items.find("HP_UP")->kirvaneItemKind(), KirvaneItemKind::hpUp);
  EXPECT_EQ(items.find("NOON_STONE")->kirvaneItemKind(), KirvaneItemKind::stone);
  EXPECT_EQ(items.find("HM_CUT")->kirvaneItemKind(), KirvaneItemKind::machine);
  EXPECT_FALSE(items.find("HM_CUT")->isUsedUp());
  EXPECT_FALSE(items.find("POTION")->kirvaneItemKind());
  EXPECT_TRUE(items.find("POTION")->canDiscard());
  EXPECT_FALSE(items.find("BICYCLE")->canDiscard() || items.find("TM_DIG")->canDiscard());
}

TEST(Gen2SharedItems, TheServersTableIsWhole) {
  practice::mount("orvo");
  const auto text = Files::game().read(SharedItems::FILE_IN_PACKAGE);
  // Stops here when the file cannot be read, because the next line dereferences the text.
  ASSERT_TRUE(text) << text.message();
  const Table tables(*Json::decode(*text));
  // The counts by use kind below add up to the same number: 1 + 14 + 3 + 2 + 1 + 3 + 13 + 4 = 41.
  EXPECT_EQ(tables.table("fieldItems"_n).length(), 41);
  std::map<std::string, int> uses;
  for (const Table& row : ListOf<Table>(tables.get("fieldItems"_n))) {
    uses[row.get("use_kind"_n).text()]++;
    // A row must say how much or what it acts on; pp_up alone may leave out both.
    EXPECT_TRUE(!row.get("magnitude"_n).absent() || !row.get("parameter"_n).absent() ||
                row.get("use_kind"_n).text() == "pp_up");
  }
  // ElementsAre compares in order, and std::map iterates by key, so the kinds are listed
  // alphabetically.
  EXPECT_THAT(uses, testing::ElementsAre(testing::Pair("full_restore", 1), testing::Pair("hp_heal", 14),
                                         testing::Pair("pp_restore", 3), testing::Pair("pp_restore_all", 2),
                                         testing::Pair("pp_up", 1), testing::Pair("revive", 3),
                                         testing::Pair("status_heal", 13), testing::Pair("vitamin", 4)));
}

TEST(Gen2AgreedNames, AreTheCartridges) {
  const Data data(practice::dataset("orvo"));
  const auto hasMap = [&](std::string_view id) { return !data.maps().table(Value(id)).absent(); };
  for (const agreed::Legendary& one : agreed::LEGENDARIES) {
    // The key and the number of a legendary are written down separately in the agreed list, so
    // they are checked to mean the same species.
    EXPECT_EQ(data.species().table(Value(one.key)).get("index"_n).integer(), one.speciesId) << one.key;
    EXPECT_TRUE(hasMap(one.zoneId)) << one.zoneId;
  }
  EXPECT_TRUE(hasMap(agreed::STARTER_LAB));
  EXPECT_TRUE(hasMap("MERRICK_DEPT_STORE_ELEVATOR"));
  for (const std::string_view ball : agreed::BALLS) EXPECT_TRUE(SharedItems::all().find(ball)) << ball;
  const auto flags = FlagNames::read(Files::game());
  for (const agreed::EngineFlag& flag : agreed::ENGINE_FLAGS)
    EXPECT_EQ(flags->engineFlag(flag.storyFlag), flag.number) << flag.storyFlag;
}

}  // namespace
}  // namespace kirvane::gen2::wire
