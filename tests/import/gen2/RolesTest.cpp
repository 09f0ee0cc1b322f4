// The rules know some ids by heart. One that the cartridge spells otherwise would quietly do nothing.
#include <gmock/gmock.h>

#include "core/gen2/Data.h"
#include "core/gen2/FlagNames.h"
#include "host/Files.h"
#include "kirvane/gen2/Breeding.h"
#include "kirvane/gen2/Evolution.h"
#include "kirvane/gen2/Glyphid.h"
#include "kirvane/gen2/ItemEffects.h"
#include "kirvane/gen2/Mail.h"
#include "support/Practice.h"

namespace kirvane::gen2 {
namespace {

TEST(Gen2Roles, TheCartridgeHasEverySpeciesItemAndMethodThatTheRulesName) {
  const Data data(practice::dataset("orvo"));
  for (const char* id : {roles::LETTER_SPECIES, roles::SHAPE_SHIFTER, roles::SHELL_SPECIES, roles::PAIR_FEMALE,
                         roles::PAIR_MALE, roles::STORY_HATCHLING})
    EXPECT_FALSE(data.species().table(Value(id)).absent()) << id;
  // Gathers the ids that the rules know, so that one loop can look them all up in the cartridge's
  // items.
  std::vector<std::string_view> items{roles::EVOLUTION_STOPPER, roles::EXPERIENCE_SHARER, roles::EXPERIENCE_RAISER};
  items.insert(items.end(), Mail::ITEMS.begin(), Mail::ITEMS.end());
  for (const auto& record : ItemEffects::records().inOrder()) items.push_back(record.first);
  for (const std::string_view id : items) EXPECT_FALSE(data.items().table(Value(id)).absent()) << id;

  // The other way round: what the pack offers to a member does something.
  for (const auto& [id, record] : data.items().entries()) {
    const Table item(record);
    // Items that teach something are passed over, so the rules need no party action for them.
    if (item.get("fieldMenu"_n).text() != "ITEMMENU_PARTY" || item.get("teaches"_n).truthy()) continue;
    EXPECT_TRUE(ItemEffects::partyAction(id.text(), {})) << id.text();
    std::erase(items, id.text());
  }
  // An id leaves the list only in the loop above, so this would fail if the filter let no item
  // through.
  EXPECT_THAT(items, testing::Not(testing::Contains("POTION")));

  std::set<std::string> methods;
  for (const auto& species : data.species().entries())
    for (const EvolutionRow& row : Species(species.second).evolutions()) methods.insert(row.method().text());
  // The match is exact both ways: a method that no species uses fails just as one that the rules
  // do not name. The set keeps each method once, however many rows have it.
  EXPECT_THAT(methods, testing::UnorderedElementsAre(Evolution::LEVEL, Evolution::ITEM, Evolution::TRADE,
                                                     Evolution::HAPPINESS, Evolution::STAT));
}

TEST(Gen2Roles, TheBuildersFlagsHaveTheNumbersThatTheRulesCountOn) {
  practice::mount("orvo");
  const auto names = FlagNames::read(Files::game());
  // The lines below look into the names, so a failed read has to end the test here with its
  // message.
  ASSERT_TRUE(names) << names.message();
  EXPECT_EQ(names->engineFlag("ENGINE_REACHED_MERRICK"), roles::REACHED_BIG_CITY);
  EXPECT_EQ(names->engineFlag("ENGINE_GLYPHID_DEX"), Glyphid::ENGINE_GLYPHID_DEX);
  EXPECT_EQ(names->engineFlag("ENGINE_DAY_CARE_MAN_HAS_EGG"), Breeding::ENGINE_DAY_CARE_MAN_HAS_EGG);
  EXPECT_EQ(names->engineFlag("ENGINE_DAY_CARE_LADY_HAS_MON"), Breeding::ENGINE_DAY_CARE_LADY_HAS_MON);
  // The number is compared as well as the name, since the rules count on the number while the
  // builder's names come from the game's files.
  for (const auto& set : Glyphid::UNLOCK_SETS) EXPECT_EQ(names->engineFlag(set.flagName), set.flag);
  for (const auto& puzzle : Glyphid::PUZZLES) EXPECT_TRUE(names->event(puzzle.event)) << puzzle.event;
  // Engine flags and events are looked up apart: a name known as an engine flag is no event, and
  // neither is UNUSED.
  EXPECT_FALSE(names->event("UNUSED") || names->event("ENGINE_GLYPHID_DEX"));
}

}  // namespace
}  // namespace kirvane::gen2
