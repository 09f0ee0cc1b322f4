// What entries do, and what is left of those that fail.
#include "core/ProcessTrust.h"
#include "hooks/Runtime.h"
#include "mods/loader/Modded.h"
#include "support/Outline.h"
#include "support/Raised.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

Table smallDataset() {
  return literal("{text = {A = 'a', B = 'b'}, items = {POTION = {id = 'POTION', name = 'POTION', price = 300}}}");
}

const std::string MEDDLING = R"(
  mod.content.text:register('NEW_' .. mod.id, 'new')
  mod.content.text:remove('A')
  mod.content.items:patch('POTION', {price = 1})
  mod.commands:register('verb_' .. mod.id, function() end)
  mod.events:on('game.ready', function() tell('heard') end)
  mod.game.mods.events:on('game.ready', function() tell('heard') end)
  mod.hooks:wrap('save.write', function() return false end)
  mod.input:press(mod.game, 'a')
  mod.options:define({{key = 'k'}})
  mod.migrations:add('1.0.0', function() end)
  mod.save:set('k', 1)
  mod.exports.x = 1 )";

// `ending` is Lua that runs after the meddling, and `reason` is a part of the error that it must
// lead to.
struct Breakage {
  const char *name, *ending, *reason;
};

class BrokenMods : public Modded, public testing::WithParamInterface<Breakage> {};

TEST_P(BrokenMods, LeaveNothingBehindAndTakeTheirDependantsAlong) {
  install("witness", R"("priority": 9)", "mod.events:on('mods.loaded', function() tell(mod.find('broken')) end)");
  boot({}, smallDataset());
  // The outline with the witness alone is the yardstick: after the failures the dataset must look
  // exactly like this again.
  const auto without = outline(data);

  install("early", R"("dependencies": ["broken"], "id": "a-early")", MEDDLING);
  // This mod and a-early name each other, one as an option and the other as a need, while late
  // simply needs it. Both must fall with it, whatever their place in the order.
  install("broken", R"("optional_dependencies": ["a-early"])", MEDDLING + GetParam().ending);
  install("late", R"("dependencies": ["broken"])", MEDDLING);
  // Reading what was told also empties it, so the check below hears the second boot only.
  told();
  boot({}, smallDataset());
  EXPECT_THAT(feed(),
              ElementsAre(testing::AllOf(testing::StartsWith("broken: "), HasSubstr(GetParam().reason)),
                          "a-early: dependency broken failed to load", "late: dependency broken failed to load"));
  EXPECT_EQ(order(), "witness");
  EXPECT_EQ(spelled(loader->status().get("order"_n)), spelled(literal("{'witness'}")));
  EXPECT_THAT(outline(data), testing::ContainerEq(without));
  EXPECT_FALSE(Runtime::wants("game.ready"_n));
  // The wrapper of the failed mods would answer false. With none left, the argument passes through
  // unchanged and stays true.
  EXPECT_TRUE(Runtime::call("save.write"_n, Runtime::unchanged, {true})[0].isTrue());
  EXPECT_FALSE(game->input().isDown(Button::a));
  // The one word is from the witness, which finds no mod "broken". A listener left behind would
  // have added "heard".
  EXPECT_EQ(told(), "nil");
  EXPECT_TRUE(loader->optionSchemaFor("broken").absent());
  EXPECT_TRUE(loader->migrations().empty());
  // The values that the failed mods saved must not reach a save that is adopted later.
  const Table buckets = Table::make();
  loader->adoptBuckets(buckets, true);
  EXPECT_TRUE(buckets.empty());
  EXPECT_TRUE(ProcessTrust::requiresFreshOnline());
}

// The cases fail at different moments. "RaisesLater" returns a function that is called with the
// same `mod` table, which trips its assert. "RegistersTwice" meets the B of the small dataset. In
// the last case the meddling has registered 'verb_broken', so 'dance' is the verb that is unknown.
const Breakage BREAKAGES[] = {
    {"Raises", "error('no luck')", "mods/broken/main.lua:13: no luck"},
    {"RaisesLater", "return function(again) assert(again ~= mod, 'second stage') end", "second stage"},
    {"WritesAnUnsoundRecord", "mod.content.items:register('X', {id = 'X'})", "items.X"},
    {"RegistersTwice", "mod.content.text:register('B', 'b')", "text already registered: B"},
    {"UsesAnUnknownVerb", "mod.content.map_scripts:register('TOWN', {talk = {T = {{'verb_broken'}, {'dance'}}}})",
     "map_scripts TOWN: talk.T: "},
};

// The first field becomes part of the test's name, so it must be unique and hold only letters and
// digits.
INSTANTIATE_TEST_SUITE_P(Loader, BrokenMods, testing::ValuesIn(BREAKAGES), [](auto& test) { return test.param.name; });

TEST_F(Modded, AnEntryThatIsNoSourceFailsItsMod) {
  install("torn", "", "if");
  install("packed");
  // Replaces the source that was just installed with bytes that the loader takes for bytecode. The
  // error must come from that check and not from the parser, as it does for "torn".
  put("mods/packed/main.lua", "\x1BLJ");
  boot();
  EXPECT_THAT(feed(), ElementsAre(HasSubstr("mods must ship Lua source, not bytecode"),
                                  HasSubstr("torn: mods/torn/main.lua:1:")));
  EXPECT_EQ(raised([&] { loader->load(data); }), "mod loader may be initialized only once");
}

TEST_F(Modded, WritesStackInLoadOrderAndLandInTheDataset) {
  // "a" runs before "b", so the changes of "b" fall on what "a" has left: the price goes from 300
  // to 1 to 2, and `mod.DELETE` takes away the `tossable` field that "a" added.
  install("a", "", R"(
    mod.content.items:patch('POTION', {price = 1, tossable = false})
    mod.content.text:remove('A')
    mod.content.music:register('Song', {file = 'a.ogg'})
    mod.content.sfx:register('Beep', {file = 'a.ogg'})
    mod.content.sfx:register('Gone', {file = 'a.ogg'})
    mod.content.map_scripts:register('TOWN', {priority = 1})
    mod.content.map_scripts:register('CAVE', {}))");
  install("b", R"("api": 1)", R"(
    mod.content.items:patch('POTION', {price = 2, tossable = mod.DELETE})
    mod.content.sfx:override('Beep', {file = 'b.ogg'})
    mod.content.sfx:remove('Gone')
    mod.content.audio:override('sfx', {Old = 'kept'})
    mod.content.scripts:register('TOWN', {priority = 2})
    mod.content.scripts:remove('CAVE')
    mod.content.scripts:override('HOUSE', {})
    for id, text in mod.content.text:each() do tell(id, text) end
    mod.events:on('mods.loaded', function(event)
      tell(event.data.items.POTION.price, select(2, pcall(mod.content.text.register, nil, 'C', 'c')))
    end))");
  const LogWatch log;
  EXPECT_TRUE(boot({}, smallDataset()).errors().empty());
  // "b" no longer sees the text A, which "a" removed. The event comes after loading, when the
  // price is settled and a registration raises; `select(2, ...)` picks that message out of the
  // pcall.
  EXPECT_EQ(told(), "B b 2 text: content is frozen after load");
  EXPECT_EQ(spelled(data.get("items"_n)), spelled(literal("{POTION = {id = 'POTION', name = 'POTION', price = 2}}")));
  EXPECT_EQ(spelled(data.get("text"_n)), spelled(literal("{B = 'b'}")));
  // Overriding `sfx` through the audio registry puts Old beside the sounds of the sfx registry
  // instead of replacing them. Old has no owner, Beep belongs to the mod that overrode it, and
  // Gone has left no trace.
  EXPECT_EQ(spelled(data.get("audio"_n)), spelled(literal(R"({
      songs = {Song = {file = 'a.ogg'}}, sfx = {Old = 'kept', Beep = {file = 'b.ogg'}},
      _owners = {songs = {Song = 'a'}, sfx = {Beep = 'b'}}})")));
  // Scripts for one map pile up with the higher priority first, and `owners` runs parallel to
  // them. Registering keeps the base script, while removing or overriding sets `replacesBase`;
  // CAVE is therefore left with that flag alone.
  EXPECT_EQ(spelled(data.get("map_scripts"_n)), spelled(literal(R"({
      TOWN = {{priority = 2}, {priority = 1}, owners = {{modId = 'b'}, {modId = 'a', strict = true}}},
      CAVE = {replacesBase = true}, HOUSE = {{}, owners = {{modId = 'b'}}, replacesBase = true}})")));
  // "b" uses the old name three times but is warned once.
  EXPECT_THAT(log.lines(),
              testing::Contains(HasSubstr("[b] the scripts registry is deprecated; use map_scripts")).Times(1));
  EXPECT_THAT(log.lines(), testing::Contains(HasSubstr("[b] the audio registry is deprecated; use sfx / cries")));
}

TEST_F(Modded, FaultsThatFailNoModAreErrorsOrWarningsByItsLevel) {
  // Both mods run the same faulty lines, so differences in the outcome come from their manifests
  // and from what "old" adds.
  const std::string source = R"(
    mod.content.items:register(mod.id, {id = 'X', name = 'X', price = 1, ball = 'NONE'})
    tell(mod.content.decorations:register('A', 5), mod.content.decorations:remove('A'))
    mod.content.moves:remove('NONE') )";
  install("new", R"("affects_link": false)", source);
  install("old", R"("api": 1)", source + R"(
    mod.content.items:register('ODD', {price = 'much'})
    mod.content.type_chart:override('FIRE>WATER', 5)
    mod.content.map_scripts:register('TOWN', {talk = {T = {{'dance'}}}}))");
  boot();
  EXPECT_EQ(order(), "new old");
  EXPECT_EQ(told(), "nil nil nil nil");
  // The unresolved ball is an error for "new" but only a warning for "old", which declares `api`
  // 1. The missing decorations registry is an error for both, and neither mod fails by it.
  EXPECT_THAT(feed(),
              ElementsAre("new: the decorations registry has no Gen 1 target; those registrations do not apply here",
                          HasSubstr("old: the decorations registry"), HasSubstr("old: type_chart"),
                          R"(new: items.new.ball: unresolved reference to balls "NONE")"));
  for (const char* warning : {"[old] items.ODD", "old: items.old.ball: unresolved",
                              "[old] map_scripts TOWN: ", "[new] declares affects_link = false but writes to moves"})
    EXPECT_EQ(timesLogged(warning), 1) << warning;
  // "old" removes a move as well, but its manifest makes no claim about the link that this could
  // contradict.
  EXPECT_EQ(timesLogged("[old] declares"), 0);
  // The unsound price of "old" is warned about and still reaches the dataset.
  EXPECT_EQ(data.table("items"_n).table("ODD"_n).get("price"_n).text(), "much");
}

TEST_F(Modded, TheSecondGenerationHasOtherHomes) {
  GameVersion::set("orvo");
  install("a", R"("games": ["all"])", R"(
    tell(mod.target)
    mod.content.text:register('A', 'a')
    mod.content.map_scripts:register('TOWN', {}))");
  boot();
  EXPECT_EQ(told(), spelled(literal("{generation = 2, version = 'orvo'}")));
  // The same registration lands under another key than in the first generation. A registry without
  // a home there is reported and adds nothing to the dataset.
  EXPECT_EQ(data.table("gen2Text"_n).get("A"_n).text(), "a");
  EXPECT_TRUE(data.get("map_scripts"_n).absent());
  EXPECT_THAT(feed(), ElementsAre(HasSubstr("a: the map_scripts registry has no Gen 2 target")));
}

TEST_F(Modded, OptionRowsAreExportedForTheModsThatRun) {
  const auto exported = [&] { return files.read("mod_option_schemas.json").valueOr("none"); };
  install("plain");
  boot();
  // No file is written as long as no mod has option rows.
  EXPECT_EQ(exported(), "none");

  // The entry sets a global that the schema file reads, so the default of 7 shows that the schema
  // is run after the entry and sees its globals.
  install("old", R"("options_schema": "o.lua")", "shared = 7");
  put("mods/old/o.lua", "return {{key = 'n', default = shared}}");
  install("new", "", "mod.options:define({{key = 'on', default = true}})");
  install("torn", R"("options_schema": "o.lua")");
  // Raises, because `rows` is nil. The mod is left out of the export, but this counts as no error.
  put("mods/torn/o.lua", "return rows.all");
  boot();
  EXPECT_EQ(exported(),
            R"({"mods":{"new":[{"default":true,"key":"on"}],"old":[{"default":7,"key":"n"}]},"schema_version":1})");
  EXPECT_THAT(feed(), IsEmpty());

  // With both mods off the file is written again without rows, so that no old ones linger in it.
  for (const char* id : {"old", "new"}) loader->setEnabled(id, false);
  boot();
  EXPECT_EQ(exported(), R"({"mods":[],"schema_version":1})");
  // The schema of a disabled mod can still be asked for. Its entry has not run, so `shared` is nil
  // and the row has no default.
  EXPECT_EQ(spelled(loader->optionSchemaFor("old")), spelled(literal("{{key = 'n'}}")));
}

TEST_F(Modded, WhatIsWrittenToARecordCountsUnlessTheEntryFails) {
  // Changes records in place, without a patch: power through `get` and pp through `each`. The
  // loader must keep such writes, or put back 35 and 35 when the entry raises after them.
  const char* source = R"(local move = mod.content.moves:get("BUMP") move.power = 99
                          for _, each in mod.content.moves:each() do each.pp = 1 end
                          if mod.id == "torn" then error("no", 0) end)";
  for (const auto& [id, expected] : {std::pair{"whole", "{power = 99, pp = 1}"}, {"torn", "{power = 35, pp = 35}"}}) {
    // Fresh files, or the mod of the first round would still be installed in the second.
    files = decltype(files)();
    install(id, R"("api": 2)", source);
    boot({}, literal("{moves = {BUMP = {power = 35, pp = 35}}}"));
    EXPECT_EQ(spelled(data.table("moves"_n).get("BUMP"_n)), spelled(literal(expected))) << id;
  }
}

TEST_F(Modded, OneThatFailsWhenAllHaveRunLeavesWhatOthersHaveDone) {
  // "isle" uses a verb of "first", which is gone once "first" fails, so "isle" falls in the check
  // after all entries have run. It has walked over all moves by then, and undoing it must not put
  // BUMP back to 30, since "strong" wrote 77 later.
  install("first", "", "mod.commands:register('sing', function() end) error('no', 0)");
  install("isle", "", R"(for _ in mod.content.moves:each() do end
                         mod.content.map_scripts:register('ISLE', {talk = {SIGN = {{'sing'}}}}))");
  install("strong", "", "mod.content.moves:get('BUMP').power = 77");
  boot({}, literal("{moves = {BUMP = {power = 30}}}"));
  EXPECT_EQ(order(), "strong");
  EXPECT_EQ(data.table("moves"_n).table("BUMP"_n).get("power"_n).integer(), 77);
}

TEST_F(Modded, ARegistryGivesNothingButRecordsOnceTheModsAreLoaded) {
  install("a", "", R"(local content = mod.content
    content.transitions:register('blink', {frames = 1})
    mod.events:on('mods.loaded', function()
      for id in content.transitions:each() do if id:find('^_') then tell(id) end end
      tell(content.transitions:get('blink').frames) end))");
  boot({}, literal("{transitions = {}}"));
  EXPECT_EQ(told(), "1");
}

TEST_F(Modded, TheFaceServesAManagerAndChangesNoRights) {
  // Everything here tries to reach beyond the mod's own rights. Switching off "b" is refused, and
  // the changed paths touch copies only: `mod:read` still finds the o.lua of "a", though "b" has
  // no such file.
  install("a", R"("options_schema": "o.lua")", R"(
    tell(mod.game.mods:setEnabled('b', false))
    mod.manifest.path, mod.path = 'mods/b', 'mods/b'
    for _, entry in ipairs(mod.game.mods:status().available) do entry.path, entry.entry = 'mods/a', 'o.lua' end
    tell(getmetatable(mod.game.mods), mod:read('o.lua')))");
  put("mods/a/o.lua", "return {}");
  install("b", "", "error('no', 0)");
  install("c", R"("games": ["orvo"])");
  boot();
  EXPECT_EQ(told(), "false false private mod loader return {}");
  // Calling `seal` through the face does not close the events, for the `once` after it still hears
  // "aa1": the name of the first mod, its id and generation 1. Forcing "c" is refused until a
  // screen with the id 'ManagerState' is on the stack, even one that a mod made; then the same
  // calls succeed.
  EXPECT_EQ(game->lua(R"(
    local mods, lines = game.mods, {}
    local status = mods:status()
    for _, mod in ipairs(status.available) do
      table.insert(lines, ('%s %s %s %s'):format(mod.id, tostring(mod.enabled), mod.state, mod.error or mod.note or mod.path))
    end
    mods.events:seal()
    mods.events:once('changed', function(what) table.insert(lines, what) end)
    mods.events:emit('changed', mods.loaded[1].manifest.name .. mods.order[1] .. mods.generation)
    assert(status.errors == mods.errors and mods.mods.b.failed and mods.mods.b.failure == 'no')
    assert(not mods:setGen2Forced('c', true) and not mods:isGen2Forced('c'))
    game.stack:push({screenId = 'ManagerState'}) -- a mod's own
    assert(mods:setGen2Forced('c', true) and mods:isGen2Forced('c') and mods:setEnabled('a', false))
    return table.concat(lines, '; '))")
                .text(),
            "a true loaded mods/a; b true failed no; c true wrong_generation For Orvo, not Oxa; aa1");
}

TEST_F(Modded, ImportsAreCheckedBeforeTheEntriesAndRecipesRunAfterThem) {
  const std::string import =
      R"("required_imports": [{"id": "r", "file": "r", "md5": "900150983cd24fb0d6963f7d28e17f72"}])";
  // Reads two bytes from offset 1, counted from zero, so "abc" gives "bc". The call of `os.exit`
  // does not end the program; it is only noted in the mod's report.
  install("a", import + R"(, "assets_transforms": "art.lua")",
          "tell(mod.imports:read('r', 1, 2)) os.exit() "
          "mod.events:on('assets.transformed', function(event) tell(event.modId, event.count) end)");
  install("b", import);
  install("c", R"("assets_transforms": "art.lua")");
  put("mods/a/baseroms/r", "abc");
  put("mods/b/baseroms/r", "");
  put("mods/a/art.lua", "return function(ctx) ctx.writeImage(ctx.blank(1, 1), 'x.png') end");
  put("mods/c/art.lua", "error('no art', 0)");
  boot();
  // "a 1" comes from the event after the recipe, which wrote one picture. "b" never ran, because
  // its import was refused, while "c" stays loaded although its recipe failed.
  EXPECT_EQ(told() + "; " + order(), "bc a 1; a c");
  EXPECT_THAT(feed(), testing::ElementsAre(
                          "b: required import invalid: r (MD5 mismatch (got d41d8cd98f00b204e9800998ecf8427e))",
                          "c: asset transform failed: no art"));
  EXPECT_EQ(game->lua("return game.mods:legacyReport('a')[1].call").text(), "os.exit");
}

TEST_F(Modded, LaterFailuresNameTheirMod) {
  // The folder and the id differ, to show that the log uses the id. The replaced `push` raises
  // only when the game itself calls it, long after the entry has ended.
  install("clumsy", R"("id": "named")", "function mod.game.stack.push() error('slipped', 0) end");
  boot();
  game->stack().push(Table::make());
  EXPECT_EQ(timesLogged("[named] a mod's push failed: slipped"), 1);
}

}  // namespace
}  // namespace kirvane
