#include "mods/content/Registries.h"

#include <gmock/gmock.h>

#include "Content.h"
#include "base/text/Format.h"
#include "base/text/Join.h"
#include "mods/content/Builtins.h"
#include "mods/content/Schemas.h"
#include "script/Commands.h"
#include "support/Raised.h"

namespace kirvane {
namespace {

using testing::ElementsAre;

std::vector<std::string> linesOf(const ContentProblems& problems) {
  std::vector<std::string> lines;
  for (const ContentProblem& problem : problems) lines.push_back(problem.owner + ": " + problem.message);
  return lines;
}

TEST(Registries, ReadTheDatasetAsItIsWhenAsked) {
  Table data = Table::make();
  Registries content(1, data);
  data.set("audio"_n, literal("{songs = {TOWN = {file = 'town.ogg'}}}"));
  EXPECT_TRUE(content["music"].has("TOWN"));

  content["scripts"].register_("TOWN", literal("{}"), "mod");
  EXPECT_TRUE(content["map_scripts"].has("TOWN"));
  content.rollback("mod");
  EXPECT_FALSE(content["map_scripts"].has("TOWN"));
  content.freeze();
  EXPECT_EQ(raised([&] { content["ui"].remove("Menu", "mod"); }), "screens: content is frozen after load");
}

TEST(Registries, BlameALooseReferenceOnWhoWroteIt) {
  Registries content(
      1, literal("{kirvane = {OLD = {tmhm = {'NEVER_WAS'}}}, moves = {CUT = {}}, maps = {TOWN = {objects = {{}}}}}"));
  content["kirvane"].register_("NEW", literal("{tmhm = {'CUT', 'LATER', 'NONE'}}"), "first");
  content["kirvane"].patch("NEW", literal("{name = 'NEW'}"), "second");
  content["moves"].register_("LATER", literal("{}"), "third");
  content["cries"].register_("NEW", literal("{base = 'MUTE'}"), "first");
  content["cries"].register_("OLD", literal("{file = 'old.ogg', base = 'not read'}"), "first");
  content["field"].patch("hiddenItems", literal("{TOWN = {{x = 1, y = 1, item = 'GEM'}}}"), "third");
  for (const auto& [owner, row] : {std::pair{"first", "{sprite = 'GRIL'}"}, {"second", "{x = 1}"}})
    content["maps"].patch("TOWN", literal(formatText("{objects = {__prepend = {%s}}}", row)), owner);
  content["ai_classes"].register_("OURS", literal("{item = 'GEM'}"), Schemas::ENGINE);
  EXPECT_THAT(linesOf(content.crossValidate()),
              ElementsAre(R"(first: cries.NEW.base: unresolved reference to cries "MUTE")",
                          R"(third: field.hiddenItems.TOWN[1].item: unresolved reference to items "GEM")",
                          R"(first: kirvane.NEW.tmhm[3]: unresolved reference to moves "NONE")",
                          R"(first: maps.TOWN.objects[2].sprite: unresolved reference to sprites "GRIL")"));
}

// None of these is refused: a mod may have fields of its own, and name what only another edition has.
TEST(Registries, TellOfWhatIsMostLikelyASlip) {
  const Table data = literal(R"({maps = {TOWN = {}}, items = {POTION = {}}, sprites = {SPRITE_CAT = {}},
                                 kirvane = {PECKIT = {name = 'PECKIT'}}})");
  struct Case {
    const char *registry, *id, *written, *told;
    Registry::Verb verb = Registry::Verb::patch;
  };
  for (
      const Case& c : std::vector<Case>{
          {"kirvane", "PECKIT", "{naem = 'P', mood = 7}",
           R"(kirvane.PECKIT.naem: unknown field (did you mean "name"?))"},
          {"kirvane", "PEKIT", "{name = 'P'}", R"(kirvane.PEKIT: there is nothing to patch (did you mean "PECKIT"?))"},
          {"maps", "TOWN", "{warps = {{x = 1, y = 1, destMap = 'TWON', destWarp = 1}}}",
           R"(maps.TOWN.warps[1].destMap: unresolved reference to maps "TWON" (did you mean "TOWN"?))"},
          {"maps", "TOWN", "{warps = {{x = 1, y = 1, destMap = 'LAST_MAP', destWarp = 1}}}", ""},
          {"maps", "TOWN", "{objects = {{sprite = 'SPRITE_CAR', movement = 4}}}",
           R"(maps.TOWN.objects[1].sprite: unresolved reference to sprites "SPRITE_CAR" (did you mean "SPRITE_CAT"?))"},
          {"maps", "TOWN", "{objects = {{movement = 'STAI'}}}",
           R"(maps.TOWN.objects[1].movement: unknown word "STAI" (did you mean "STAY"?))"},
          {"type_chart", "FIRE>WOOD", "{multiplier = 5}", R"(type_chart: unresolved reference to type_chart "WOOD")",
           Registry::Verb::register_},
          {"map_scripts", "TOWEL", "{}", R"(map_scripts: unresolved reference to maps "TOWEL" (did you mean "TOWN"?))",
           Registry::Verb::register_},
          {"map_scripts", "TOWN", "{talk = {MAN = {{'give_item', 'POTOIN'}}}}",
           R"(map_scripts.TOWN.talk.MAN[1].give_item: unresolved reference to items "POTOIN" (did you mean "POTION"?))",
           Registry::Verb::register_},
          {"map_scripts", "TOWN", "{talk = {MAN = {{'give_item'}}}}",
           "map_scripts.TOWN.talk.MAN[1]: give_item lacks what it is about", Registry::Verb::register_}}) {
    Registries content(1, data);
    Builtins::install(content, data);
    EXPECT_TRUE(content[c.registry].spec().check(c.id, literal(c.written), c.verb)) << c.written;
    content[c.registry].write(c.verb, c.id, literal(c.written), "mod");
    const std::string expected = c.told[0] ? std::string("mod: ") + c.told : "";
    EXPECT_EQ(joinedBy("|", linesOf(content.crossValidate())), expected) << c.written;
  }
}

TEST(Registries, BlameASlipOnWhoMadeItAndNotOnWhoPatchedOrCopiedTheRecord) {
  Registries content(1, literal("{kirvane = {PECKIT = {name = 'PECKIT'}}}"));
  Registry& species = content["kirvane"];
  species.patch("PECKIT", literal("{naem = 'P'}"), "first");
  species.override("PECKIT", literal("{name = 'PECKIT', naem = 'P', tpyes = {}}"), "second");
  species.register_("COPY", species.get("PECKIT"), "third");
  species.register_("OWN", literal("{naem = 'P'}"), "first");
  EXPECT_THAT(linesOf(content.crossValidate()),
              ElementsAre(R"(first: kirvane.PECKIT.naem: unknown field (did you mean "name"?))",
                          R"(second: kirvane.PECKIT.tpyes: unknown field (did you mean "types"?))",
                          R"(first: kirvane.OWN.naem: unknown field (did you mean "name"?))"));
}

TEST(Registries, BlameTheRemoverOfWhatTheDatasetStillNames) {
  Registries content(2, literal(R"({items = {GEM = {}, ORE = {}},
                                    gen2Trainers = {classes = {MINER = {items = {'ORE', 'GEM', 'NEVER_WAS'}}}}})"));
  content["items"].remove("GEM", "mod");
  EXPECT_THAT(linesOf(content.crossValidate()),
              ElementsAre(R"(mod: trainers.MINER.items[2]: unresolved reference to removed items "GEM")"));
}

TEST(Registries, PlaceIdsThatAreNotTheKeysOfTheirTable) {
  struct Case {
    const char* registry;
    int generation;
    const char* before;
    std::vector<std::string> ids;
    std::vector<std::pair<const char*, const char*>> patches;
    const char* after;
    std::vector<std::string> problems = {};
  };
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
    Registry registry(Schemas::shapeFor(c.registry, c.generation), [node] { return node; });
    EXPECT_EQ(registry.ids(), c.ids);
    for (const auto& [id, partial] : c.patches) registry.patch(id, written(partial), "mod");
    for (int merge = 1; merge <= 2; merge++) {
      EXPECT_EQ(linesOf(registry.spec().write(node, registry)), c.problems);
      EXPECT_EQ(spelled(node), spelled(literal(c.after))) << c.registry << ", merge " << merge;
    }
  }
}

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
  EXPECT_TRUE(statuses.get("PSN").is(ours));
  EXPECT_EQ(statuses.ownerOf("PSN"), Schemas::ENGINE);
}

TEST(Builtins, ShareTheirFunctionsButNoTableBetweenTwoLoads) {
  Registries first = seeded(1), second = seeded(1);
  for (const std::string& name : Builtins::registries(1)) {
    EXPECT_FALSE(first[name].writtenIds().empty()) << name;
    EXPECT_EQ(first[name].writtenIds(), second[name].writtenIds());
    for (const auto& [id, record] : first[name].each()) {
      const Value other = second[name].get(id);
      EXPECT_EQ(record.is(other), record.kind() == Kind::function) << name << "." << id;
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
  const std::string matchups = spelled(chart.get("matchups"_n));
  Registries content = seeded(2, data);
  content["type_chart"].spec().write(chart, content["type_chart"]);
  EXPECT_EQ(spelled(chart.get("matchups"_n)), matchups);
  EXPECT_EQ(chart.table("types"_n).table("FIRE"_n).get("index"_n).integer(), 99);
  EXPECT_FALSE(chart.table("types"_n).table("WATER"_n).absent());
}

TEST(Builtins, GiveTheSecondGenerationNoneOfTheFirstsBattlesOrVerbs) {
  Registries content = seeded(2);
  EXPECT_THAT(content["commands"].ids(), ElementsAre());
  EXPECT_FALSE(content["ai_classes"].has("LAYER_1"));
  EXPECT_THAT(Builtins::namespaceRoots(1), testing::IsSupersetOf({"type_chart", "statuses", "tokens"}));
  EXPECT_THAT(Builtins::namespaceRoots(2), testing::Contains("type_chart"));
  EXPECT_THAT(Builtins::namespaceRoots(2), testing::Each(testing::Not(testing::AnyOf("statuses", "tokens", ""))));
}

}  // namespace
}  // namespace kirvane
