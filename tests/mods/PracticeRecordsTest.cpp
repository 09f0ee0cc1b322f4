#include <gmock/gmock.h>

#include "core/GameVersion.h"
#include "mods/content/Builtins.h"
#include "mods/content/Schemas.h"
#include "support/Practice.h"

namespace kirvane {
namespace {

class PracticeRecords : public testing::TestWithParam<std::string> {
 protected:
  PracticeRecords() { Builtins::install(content, data); }

  const int generation = GameVersion::set(GetParam()).generation;
  const Table data = practice::dataset(GetParam());
  Registries content{generation, data};
};

TEST_P(PracticeRecords, AllPassTheirSchemas) {
  std::set<std::string> filled;
  for (const auto& [name, registry] : content.byName()) {
    for (const auto& [id, record] : registry.each()) {
      filled.insert(name);
      EXPECT_EQ(registry.spec().check(id, record, Registry::Verb::override).message(), "");
    }
    // An id that is listed but cannot be read would slip past that walk.
    for (const std::string& id : registry.ids()) EXPECT_TRUE(registry.has(id)) << name << "." << id;
  }
  EXPECT_THAT(filled, testing::IsSupersetOf({"kirvane", "moves", "items", "maps", "tilesets", "encounters", "trainers",
                                             "sprites", "text", "type_chart", "battle_anims", "palettes", "music",
                                             "sfx", "cries", "map_songs", "constants"}));
  if (generation == 1) {
    EXPECT_THAT(filled, testing::IsSupersetOf({"field", "text_pointers"}));
    return;
  }
  EXPECT_THAT(filled, testing::IsSupersetOf({"icons", "held_items", "landmarks"}));
  // Where the ids are tables, one that schema and import spell differently would pass as a mod's own data.
  for (const char* name : {"constants", "encounters", "palettes", "battle_anims"})
    for (const auto& key : content[name].spec().keys)
      EXPECT_TRUE(key.first == "source" || content[name].has(key.first)) << name << "." << key.first;
}

// Whoever patches a record answers for all that it names, so a loose end of ours would be blamed on a mod.
TEST_P(PracticeRecords, NameOnlyWhatExists) {
  for (const auto& [name, registry] : content.byName())
    for (const auto& [id, record] : registry.each())
      for (const RecordReference& reference : registry.spec().refsFor(id, record)) {
        const Registry& named = content[reference.registry];
        EXPECT_TRUE(named.has(reference.ref)) << reference.path << " names " << reference.ref;
      }
}

INSTANTIATE_TEST_SUITE_P(Editions, PracticeRecords,
                         testing::Values("oxa", "tulm", "corsel", "orvo", "nuvrin", "belmire"),
                         [](const auto& row) { return row.param; });

}  // namespace
}  // namespace kirvane
