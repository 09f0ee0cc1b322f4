/*
 * Checks the registries as a set, over one dataset. Mods write under their owner name, and reads
 * combine those writes with the dataset as it stands at that moment. Rollback takes one owner's
 * writes out again, cross-validation assigns each loose reference to an owner, and a registry's
 * spec writes the outcome back into the dataset's table. The engine's own records are installed
 * through the same registries, so they are tested as records that mods may change.
 */
#include "mods/content/Registries.h"

#include <gmock/gmock.h>

#include "Content.h"
#include "mods/content/Builtins.h"
#include "mods/content/Schemas.h"
#include "script/Commands.h"
#include "support/Raised.h"

namespace kirvane {
namespace {

using testing::ElementsAre;

// Flattens each problem to "owner: message", so a single comparison covers the blame, the wording
// and the order.
std::vector<std::string> linesOf(const ContentProblems& problems) {
  std::vector<std::string> lines;
  for (const ContentProblem& problem : problems) lines.push_back(problem.owner + ": " + problem.message);
  return lines;
}

TEST(Registries, ReadTheDatasetAsItIsWhenAsked) {
  Table data = Table::make();
  Registries content(1, data);
  // Set after the registries were built, and still found, because the dataset is looked up when
  // asked. The songs under audio are what "music" lists.
  data.set("audio"_n, literal("{songs = {TOWN = {file = 'town.ogg'}}}"));
  EXPECT_TRUE(content["music"].has("TOWN"));

  // "scripts" and "map_scripts" lead to the same registry, so a write through one name shows under
  // the other.
  content["scripts"].register_("TOWN", literal("{}"), "mod");
  EXPECT_TRUE(content["map_scripts"].has("TOWN"));
  content.rollback("mod");
  EXPECT_FALSE(content["map_scripts"].has("TOWN"));
  content.freeze();
  // "ui" likewise leads to the registry called screens, and the error uses that name. One freeze()
  // on the set closes its registries to writing.
  EXPECT_EQ(raised([&] { content["ui"].remove("Menu", "mod"); }), "screens: content is frozen after load");
}

TEST(Registries, BlameALooseReferenceOnTheLastWriter) {
  // NEVER_WAS is loose in the dataset itself. No mod wrote that record, so it is not reported.
  Registries content(1, literal("{kirvane = {OLD = {tmhm = {'NEVER_WAS'}}}, moves = {CUT = {}}}"));
  content["kirvane"].register_("NEW", literal("{tmhm = {'CUT', 'LATER', 'NONE'}}"), "first");
  // Leaves tmhm alone, yet makes "second" the last writer of NEW and so the one blamed for NONE.
  content["kirvane"].patch("NEW", literal("{name = 'NEW'}"), "second");
  // Registered after the record that names it. References are judged at the end, so LATER is
  // found.
  content["moves"].register_("LATER", literal("{}"), "third");
  content["cries"].register_("NEW", literal("{base = 'MUTE'}"), "first");
  // With a file of its own the cry does not use its base, so that name is not checked.
  content["cries"].register_("OLD", literal("{file = 'old.ogg', base = 'not read'}"), "first");
  content["field"].patch("hiddenItems", literal("{TOWN = {{x = 1, y = 1, item = 'GEM'}}}"), "third");
  // Names the same missing item as the patch above, but belongs to the engine and is not reported.
  content["ai_classes"].register_("OURS", literal("{item = 'GEM'}"), Schemas::ENGINE);
  EXPECT_THAT(linesOf(content.crossValidate()),
              ElementsAre(R"(first: cries.NEW.base: unresolved reference to cries "MUTE")",
                          R"(third: field.hiddenItems.TOWN[1].item: unresolved reference to items "GEM")",
                          R"(second: kirvane.NEW.tmhm[3]: unresolved reference to moves "NONE")"));
}

TEST(Registries, BlameTheRemoverOfWhatTheDatasetStillNames) {
  // Nobody wrote to MINER. GEM is reported because a mod removed it, while NEVER_WAS was not there
  // to be removed and stays unreported.
  Registries content(2, literal(R"({items = {GEM = {}, ORE = {}},
                                    gen2Trainers = {classes = {MINER = {items = {'ORE', 'GEM', 'NEVER_WAS'}}}}})"));
  content["items"].remove("GEM", "mod");
  EXPECT_THAT(linesOf(content.crossValidate()),
              ElementsAre(R"(mod: trainers.MINER.items[2]: unresolved reference to removed items "GEM")"));
}

TEST(Registries, PlaceIdsThatAreNotTheKeysOfTheirTable) {
  // `before` is the dataset's table, `ids` what the registry lists from it, and `after` the same
  // table once the patches are merged back.
  struct Case {
    const char* registry;
    int generation;
    const char* before;
    std::vector<std::string> ids;
    std::vector<std::pair<const char*, const char*>> patches;
    const char* after;
    std::vector<std::string> problems = {};
  };
  // An id may have to be translated into a place. "subanim:07" patches subanims[7] and
  // "tilesheet:0" creates tilesheets[0], but "swap:3" and "subanim:x" are kept as plain names
  // under moveAnims. "B>A" is the matchup with attacker B and defender A; "A>B>C" and ">A" are not
  // such pairs and land among the types. A value that is not a record where one is needed, such as
  // 20 for "A>A", is left out and reported.
  for (const Case& c : std::vector<Case>{
           {"trainers",
            2,
            "{source = 'ROM', classes = {A = {n = 1}, B = {}}}",
            {"A", "B"},
            {{"A", "{m = 2}"}, {"B", "DELETE"}},
            "{source = 'ROM', classes = {A = {n = 1, m = 2}}}"},
           {"battle_anims",
            1,
            "{moveAnims = {CUT = {}}, subanims = {[7] = {n = 1}}}",
            {"CUT", "subanim:7"},
            {{"subanim:07", "{m = 2}"},
             {"tilesheet:0", "{}"},
             {"swap:3", "{}"},
             {"subanim:x", "{}"},
             {"CUT", "DELETE"}},
            "{moveAnims = {['swap:3'] = {}, ['subanim:x'] = {}}, subanims = {[7] = {n = 1, m = 2}}, tilesheets = {[0] "
            "= {}}}"},
           {"icons",
            2,
            "{icons = {ICON_A = {n = 1}}, species = {A = 'ICON_A'}}",
            {"ICON_A", "A"},
            {{"ICON_A", "{m = 2}"}, {"B", "'ICON_A'"}, {"A", "DELETE"}},
            "{icons = {ICON_A = {n = 1, m = 2}}, species = {B = 'ICON_A'}}"},
           {"render_pipelines",
            1,
            "{OLD = {}}",
            {"OLD"},
            {{"NEW", "{}"}, {"OLD", "DELETE"}},
            "{NEW = {}, _owners = {NEW = 'mod'}}"},
           {"font",
            1,
            "{pages = {main = {n = 1}}, charmap = {{seq = 'a', code = 1}}}",
            {"main"},
            {{"charmap:b", "{seq = 'b', code = 300}"}, {"charmap:c", "5"}, {"main", "{m = 2}"}, {"ttf", "{size = 8}"}},
            "{pages = {main = {n = 1, m = 2}}, ttf = {size = 8},"
            " charmap = {{seq = 'a', code = 1}, {id = 'charmap:b', seq = 'b', code = 300}}}",
            {"mod: font.charmap:c: not a record, so it was left out"}},
           {"type_chart",
            1,
            "{names = {'A'}, types = {GONE = {}}, matchups = {{}}}",
            {},
            {{"B>A", "{multiplier = 5}"},
             {"A>B", "{multiplier = 0}"},
             {"A>A", "20"},
             {"A>B>C", "{}"},
             {">A", "{}"},
             {"B>A", "{multiplier = 20}"}},
            "{names = {'A'}, types = {['A>B>C'] = {}, ['>A'] = {}}, matchups = {"
            "{attacker = 'B', defender = 'A', multiplier = 20}, {attacker = 'A', defender = 'B', multiplier = 0}}}",
            {"mod: type_chart.A>A: not a record, so it was left out"}},
       }) {
    const Table node = literal(c.before);
    // The lambda holds a handle to the same table, so the registry reads what write() has put
    // there.
    Registry registry(Schemas::shapeFor(c.registry, c.generation), [node] { return node; });
    EXPECT_EQ(registry.ids(), c.ids);
    for (const auto& [id, partial] : c.patches) registry.patch(id, written(partial), "mod");
    // The second merge finds the result of the first already in the table. It must change nothing
    // more, for example not append charmap:b again, and must report the same problems.
    for (int merge = 1; merge <= 2; merge++) {
      EXPECT_EQ(linesOf(registry.spec().write(node, registry)), c.problems);
      EXPECT_EQ(spelled(node), spelled(literal(c.after))) << c.registry << ", merge " << merge;
    }
  }
}

// The default argument is evaluated at each call, so two calls without data get separate datasets.
Registries seeded(int generation, const Table& data = Table::make()) {
  Registries content(generation, data);
  Builtins::install(content, data);
  return content;
}

TEST(Builtins, AreChangedAsAnotherModsRecordsAre) {
  Registries content = seeded(1);
  Registry& statuses = content["statuses"];
  const Value ours = statuses.get("PSN");
  EXPECT_EQ(raised([&] { statuses.register_("PSN", literal("{}"), "mod"); }), "statuses already registered: PSN");
  statuses.override("PSN", literal("{}"), "mod");
  content.rollback("mod");
  // The very value from before must be back, not an equal copy.
  EXPECT_TRUE(statuses.get("PSN").is(ours));
  EXPECT_EQ(statuses.ownerOf("PSN"), Schemas::ENGINE);
}

TEST(Builtins, ShareTheirFunctionsButNoTableBetweenTwoLoads) {
  Registries first = seeded(1), second = seeded(1);
  for (const std::string& name : Builtins::registries(1)) {
    // An empty registry would pass the loop below without checking anything.
    EXPECT_FALSE(first[name].writtenIds().empty()) << name;
    EXPECT_EQ(first[name].writtenIds(), second[name].writtenIds());
    for (const auto& [id, record] : first[name].each()) {
      const Value other = second[name].get(id);
      // Functions must be the same object in both loads, and other records must not be. If a table
      // were shared, a change to it in one load would show in the other.
      EXPECT_EQ(record.is(other), record.kind() == Kind::function) << name << "." << id;
      // The same rule one level down: a member that is a table must differ, while other members
      // must be identical.
      for (const auto& [key, member] : Table(record).entries())
        EXPECT_EQ(member.is(Table(other).get(key)), member.kind() != Kind::table) << id << "." << key.shown();
    }
  }
  EXPECT_TRUE(first["commands"].get("hide_object").is(Commands::table().get("hide_object"_n)));
}

TEST(Builtins, KeepTheChartsOrderAndItsOwnTypes) {
  const Table data = literal(R"({type_chart = {types = {FIRE = {category = 'special', index = 99}}, matchups = {
      {attacker = 'WATER', defender = 'FIRE', multiplier = 20}, {attacker = 'FIRE', defender = 'FIRE', multiplier = 5}}}})");
  const Table chart = data.table("type_chart"_n);
  // Kept as text, because write() changes the chart in place.
  const std::string matchups = spelled(chart.get("matchups"_n));
  Registries content = seeded(2, data);
  content["type_chart"].spec().write(chart, content["type_chart"]);
  // The dataset's matchups keep their order, and FIRE keeps its index of 99 over the built-in
  // record. WATER, which the dataset's types lack, is added.
  EXPECT_EQ(spelled(chart.get("matchups"_n)), matchups);
  EXPECT_EQ(chart.table("types"_n).table("FIRE"_n).get("index"_n).integer(), 99);
  EXPECT_FALSE(chart.table("types"_n).table("WATER"_n).absent());
}

TEST(Builtins, GiveTheSecondGenerationNoneOfTheFirstsBattlesOrVerbs) {
  Registries content = seeded(2);
  // The verbs, the statuses and the tokens belong to the first generation, so the second must
  // neither list them nor offer their names as roots. The type chart is common to both.
  EXPECT_THAT(content["commands"].ids(), ElementsAre());
  EXPECT_FALSE(content["ai_classes"].has("LAYER_1"));
  EXPECT_THAT(Builtins::namespaceRoots(1), testing::IsSupersetOf({"type_chart", "statuses", "tokens"}));
  EXPECT_THAT(Builtins::namespaceRoots(2), testing::Contains("type_chart"));
  EXPECT_THAT(Builtins::namespaceRoots(2), testing::Each(testing::Not(testing::AnyOf("statuses", "tokens", ""))));
}

}  // namespace
}  // namespace kirvane
