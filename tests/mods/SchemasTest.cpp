/*
 * Holds the registry shapes to their verdicts: a value written as Lua source is checked under an
 * id and a verb, and the whole message that comes back is compared. Most tests are tables of cases
 * run by one helper for one generation at a time, and a case without a message is a value that
 * must pass. The verb matters as much as the value, since a patch may be partial where an
 * overriding record may not. The last test leaves values aside and looks at where the registries
 * lead in either generation.
 */
#include "mods/content/Schemas.h"

#include <gmock/gmock.h>

#include "Content.h"
#include "base/Object.h"

namespace kirvane {
namespace {

using Verb = RegistrySpec::Verb;
// A plain register is a reserved word in C++, so the enumerator behind REGISTER ends in an
// underscore. Verb::remove has no short form here and is spelled out in its one case.
constexpr Verb REGISTER = Verb::register_, OVERRIDE = Verb::override, PATCH = Verb::patch;

// One row: what is checked, under which verb, and the exact message due. Rows are written as brace
// lists in this member order, so a member put in between would shift the values that follow it.
struct SchemaCase {
  const char *registry, *id;
  Verb verb;
  const char* value;
  // Left out in rows that must pass, because a check that finds nothing has an empty message.
  const char* findings = "";
};

// Compares complete messages, so a finding too many fails a row just as a missing or reworded one
// does. EXPECT_EQ lets the loop go on after a failure, and the registry and the Lua source are
// added to tell which row it was.
void expectFindings(int generation, const std::vector<SchemaCase>& cases) {
  for (const SchemaCase& c : cases)
    EXPECT_EQ(Schemas::shapeFor(c.registry, generation).check(c.id, written(c.value), c.verb).message(), c.findings)
        << c.registry << ": " << c.value;
}

// A message starts with the path to the culprit: registry, id, then field names and list positions
// counted from 1, as in types[2] for the empty second entry. Several findings are joined by a
// semicolon: registering {hpFactor = 1.5} reports the fraction and the absent randMax, whereas the
// patch with 1/0, which Lua evaluates to inf, reports its one bad value.
TEST(Schemas, SayWhatIsWrongAndWhere) {
  // Some of these rows mark what must stay open. A removal is checked with nil, the constant
  // myOwnRule takes a string unchallenged, and multiHit takes a list as well as a number, with
  // both choices named when neither fits. In talk, false is a legal entry while true is not.
  expectFindings(
      1, {
             {"balls", "B", REGISTER, "{randMax = 0}"},
             {"balls", "B", REGISTER, "'a \"b\"'", R"(balls.B: expected record table, got "a \"b\"")"},
             {"balls", "B", REGISTER, "{hpFactor = 1.5}",
              "balls.B.hpFactor: expected integer >= 1, got 1.5; "
              "balls.B.randMax: missing required field (integer 0..255)"},
             {"balls", "B", PATCH, "{hpFactor = 1/0}", "balls.B.hpFactor: expected integer >= 1, got inf"},
             {"balls", "B", PATCH, "{flicker = 0}", "balls.B.flicker: expected boolean, got 0"},
             {"balls", "B", Verb::remove, "nil"},
             {"kirvane", "S", PATCH, "{battleScaleBack = 0.2}",
              "kirvane.S.battleScaleBack: expected number 0.25..4, got 0.2"},
             {"kirvane", "S", PATCH, "{types = {'FIRE', ''}}", R"(kirvane.S.types[2]: expected type_chart id, got "")"},
             {"kirvane", "S", PATCH, "{icon = 3}", "kirvane.S.icon: expected string | {frames?, image}, got 3"},
             {"moves", "M", PATCH, "{multiHit = {2, 2, 3}, fixedDamage = f}"},
             {"moves", "M", PATCH, "{multiHit = 0}",
              "moves.M.multiHit: expected integer >= 1 | list of integer >= 1, got 0"},
             {"maps", "M", PATCH, "{objects = {3, {sprite = 'GIRL'}}}",
              "maps.M.objects[1]: expected {kirvane?, ...}, got 3"},
             {"maps", "M", PATCH, "{connections = {up = {}}}",
              R"(maps.M.connections.up: expected key one of "north" | "south" | "east" | "west", got "up")"},
             {"map_scripts", "M", REGISTER, "{talk = {A = false, B = f, C = {{'end'}}, D = true}}",
              "map_scripts.M.talk.D: expected list of any value | function | false, got true"},
             {"text_pointers", "M", PATCH, "{SIGN = {asm = 'yes'}}",
              R"(text_pointers.M.SIGN.asm: expected boolean, got "yes")"},
             {"constants", "levelCap", PATCH, "0", "constants.levelCap: expected integer >= 1, got 0"},
             {"constants", "myOwnRule", OVERRIDE, "'anything'"},
         });
}

// A patch may give part of a nested record and unset a field with DELETE; an override must be
// whole, so the same {div = 2} then lacks its stat. The leniency ends at lists: a learnset row
// needs its move even in a patch, and DELETE is no list entry.
TEST(Schemas, APatchMayLeaveOutAndUnsetButItsRowsAreWhole) {
  // Registering field.boot is as lenient as patching: lastHeal may lack y there, but not in an
  // override. The contents of __prepend and __append are checked as rows, so the appended 4 is
  // reported at __append[2]. Each takes a list, and a bare {level = 2, move = 'CUT'} is refused
  // although it would do as a row inside one.
  expectFindings(1, {
                        {"statuses", "S", PATCH, "{statPenalty = {div = 2}, hudLabel = DELETE}"},
                        {"statuses", "S", OVERRIDE, "{label = 'S', statPenalty = {div = 2}}",
                         "statuses.S.statPenalty.stat: missing required field (string)"},
                        {"statuses", "S", OVERRIDE, "{label = DELETE}", "statuses.S.label: expected string, got table"},
                        {"field", "boot", REGISTER, "{lastHeal = {map = 'HOME', x = 1}}"},
                        {"field", "boot", OVERRIDE, "{lastHeal = {map = 'HOME', x = 1}}",
                         "field.boot.lastHeal.y: missing required field (integer >= 0)"},
                        {"kirvane", "S", PATCH, "{learnset = {{level = 2}}}",
                         "kirvane.S.learnset[1].move: missing required field (moves id)"},
                        {"kirvane", "S", PATCH, "{tmhm = {DELETE}}", "kirvane.S.tmhm[1]: expected moves id, got table"},
                        {"kirvane", "S", PATCH, "{tmhm = {__prepend = {'CUT'}, __append = {'FLY', 4}}}",
                         "kirvane.S.tmhm.__append[2]: expected moves id, got 4"},
                        {"kirvane", "S", PATCH, "{learnset = {__append = {level = 2, move = 'CUT'}}}",
                         "kirvane.S.learnset.__append: expected list of {level, move}, got table"},
                    });
}

// Members such as mine and autocatches are let through unchecked, but on_enter and Auto_Catch are
// reported with the known name beside them, from which they differ in capitals and underscores.
// The spelling auto_catch passes, and the first row pins that down.
TEST(Schemas, KeepAModsOwnMembersButCatchSlipsOfThePen) {
  // Nested baseStats is closed: luck is refused there and gets no suggestion. A record with
  // several possible forms must fit one of them. The third font form has nothing but optional
  // fields, so {} passes, while {mine = 1} fits none; a screen may carry mine as long as it has
  // new.
  expectFindings(1, {
                        {"balls", "B", REGISTER, "{randMax = 1, auto_catch = true}"},
                        {"balls", "B", PATCH, "{autocatches = true}"},
                        {"balls", "B", PATCH, "{Auto_Catch = true}",
                         R"(balls.B.Auto_Catch: unknown field (did you mean "autoCatch"?))"},
                        {"map_scripts", "M", REGISTER, "{mine = 1}"},
                        {"map_scripts", "M", REGISTER, "{on_enter = f}",
                         R"(map_scripts.M.on_enter: unknown field (did you mean "onEnter"?))"},
                        {"kirvane", "S", PATCH, "{baseStats = {luck = 3}}", "kirvane.S.baseStats.luck: unknown field"},
                        {"screens", "S", REGISTER, "{new = f, mine = 1}"},
                        {"screens", "S", REGISTER, "{mine = 1}", "screens.S: expected function | {new}, got table"},
                        {"font", "ttf", REGISTER, "{}"},
                        {"font", "ttf", REGISTER, "{mine = 1}",
                         "font.ttf: expected {advance?, base, charmap?, glyphsPerRow?, image} | {code, seq} | "
                         "{bold?, file?, size?, spacing?, tiles?, yOffset?}, got table"},
                    });
}

// These rules look past the type of a single field, so their messages stop at the record, as in
// maps.M, and name the member in words.
TEST(Schemas, HoldWholeRecordsToTheirRulesAcrossMembers) {
  // Five blocks for a map of 3 by 2, which needs 6. The source is used twice, since the size rule
  // holds for a registered map and is not applied to a patch.
  const char* shortMap = "{id = 'M', tileset = 'T', width = 3, height = 2, blocks = {1, 2, 3, 4, 5}}";
  // expForLevel is tried out by calling it: a constant 100 is refused for not rising, but a
  // function that fails itself, as level.oops does on a number, is let through. Palettes are
  // counted in both spellings, a bare list or a colors member. For fonts the id picks the rule:
  // charmap:e needs a seq, ttf takes no page, and charmap: with nothing after the colon is held to
  // be a page.
  expectFindings(
      1,
      {
          {"maps", "M", REGISTER, shortMap, "maps.M: blocks has 5 entries, expected width*height = 6"},
          {"maps", "M", PATCH, shortMap},
          {"tilesets", "T", REGISTER, "{image = 't.png', blocks = {{0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0}, {0}}}",
           "tilesets.T: blocks[2] must be a row of 16 tile ids"},
          {"growth_rates", "G", REGISTER, "{expForLevel = function() return 100 end}",
           "growth_rates.G: expForLevel must increase with level"},
          {"growth_rates", "G", REGISTER, "{expForLevel = function(level) return level.oops end}"},
          {"growth_rates", "G", REGISTER, "{expForLevel = f}"},
          {"render_pipelines", "P", REGISTER, "{label = 'P', present = f}"},
          {"render_pipelines", "P", REGISTER, "{label = 'P'}",
           "render_pipelines.P: a render pipeline needs drawWorld, worldPresent or present"},
          {"palettes", "P", REGISTER, "{{0, 0, 0}, {1, 1, 1}, {2, 2, 2}}", "palettes.P: needs exactly 4 colors, got 3"},
          {"palettes", "P", REGISTER, "{colors = {{r = 0, g = 0, b = 0}}}",
           "palettes.P: needs exactly 4 colors, got 1"},
          {"font", "charmap:e", REGISTER, "{seq = '', code = 300}",
           "font.charmap:e: a charmap: entry needs a non-empty seq"},
          {"font", "ttf", REGISTER, "{image = 'p.png', base = 256}",
           R"(font.ttf: the "ttf" entry takes file/size/spacing/yOffset/bold/tiles, not a page)"},
          {"font", "charmap:", REGISTER, "{seq = 'e', code = 300}",
           "font.charmap:: a font page needs an image and a base"},
      });
}

// The same registry names lead to other shapes here: special is not among the baseStats, and a
// palette of one color passes that the first generation would refuse for not having 4.
TEST(Schemas, TheSecondGenerationHasShapesOfItsOwn) {
  // Within encounters the id decides the shape: a route under grass has rates keyed MORN, DAY or
  // NITE, while timeFishGroups has day and nite entries whose species is an id or the number 0, so
  // 1 is out of range. speciesOrder takes an entry at 252 with nothing before it, so a patched
  // list may have gaps.
  expectFindings(
      2, {
             {"kirvane", "S", PATCH, "{baseStats = {special = 50}}", "kirvane.S.baseStats.special: unknown field"},
             {"encounters", "grass", PATCH, "{ROUTE = {rates = {NITE = 9}}}"},
             {"encounters", "grass", PATCH, "{ROUTE = {rates = {MORNING = 9}}}",
              R"(encounters.grass.ROUTE.rates.MORNING: expected key one of "MORN" | "DAY" | "NITE", got "MORNING")"},
             {"encounters", "timeFishGroups", PATCH, "{[3] = {day = {species = 0}}, DUSK = {nite = {species = 1}}}",
              "encounters.timeFishGroups.DUSK.nite.species: expected kirvane id | integer 0..0, got 1"},
             {"palettes", "MINE", REGISTER, "{{0, 0, 0}}"},
             {"constants", "speciesOrder", PATCH, "{[252] = 'NEW'}"},
             {"constants", "speciesOrder", PATCH, "{'A', 2}", "constants.speciesOrder[2]: expected string, got 2"},
             {"icons", "ICON_X", REGISTER, "'ICON_Y'",
              "icons.ICON_X: an ICON_ id is a sheet and needs an image, width, height and frames"},
             {"icons", "S", REGISTER, "{image = 'i.png', width = 16, height = 32, frames = 2}",
              "icons.S: a species id takes the NAME of an ICON_ sheet, not a sheet"},
         });
  // One value serves both generations, so the differing verdicts can come from the shape alone.
  // The result of check is used here as a truth value, which is true when nothing was found.
  const Value cry = written("{header = {}, pitch = 65535, length = 256}");
  EXPECT_TRUE(Schemas::shapeFor("cries", 2).check("S", cry, OVERRIDE));
  EXPECT_FALSE(Schemas::shapeFor("cries", 1).check("S", cry, OVERRIDE));
}

// Userdata can answer to indexing in Lua much as a table does, but the record check goes by the
// kind of the value and refuses it with the ordinary message.
TEST(Schemas, APictureIsNoRecord) {
  // Declared before picture and with static storage, so the class outlives the object built from
  // it.
  static thread_local const ObjectClass type({});
  const Object picture(type);
  const RegistrySpec& encounters = Schemas::shapeFor("encounters", 1);
  EXPECT_EQ(encounters.check("M", picture.face(), REGISTER).message(),
            "encounters.M: expected record table, got userdata");
}

// The same name may lead elsewhere in the other generation: palettes goes to palettes.palettes in
// the first and to gen2Palettes in the second.
TEST(Schemas, RouteEachGenerationToItsOwnTables) {
  struct Case {
    const char* name;
    int generation;
    const char* target;
    // The gated rows have an empty target, but an empty target does not imply gating: migrations
    // has none in either generation and is not gated.
    bool gated = false;
  };
  for (const Case& c : std::vector<Case>{{"moves", 2, "moves"},
                                         {"palettes", 1, "palettes.palettes"},
                                         {"palettes", 2, "gen2Palettes"},
                                         {"tokens", 2, "", true},
                                         {"decorations", 1, "", true},
                                         {"migrations", 1, ""},
                                         {"migrations", 2, ""}}) {
    EXPECT_EQ(Schemas::shapeFor(c.name, c.generation).target, c.target);
    EXPECT_EQ(Schemas::shapeFor(c.name, c.generation).gated, c.gated) << c.name;
  }
}

}  // namespace
}  // namespace kirvane
