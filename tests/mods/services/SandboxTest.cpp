/*
 * Checks the Lua environment that mods run in: which names it holds, which modules can be
 * required, how source is loaded, and that changes stay with the mod that made them. Some tests
 * compile straight into a bare environment; others go through a session, which adds services and
 * keeps one environment for each mod id. Running under a second id is how the tests show that mods
 * are apart, and looking at the host's own tables shows that these are untouched. Generation 1 and
 * 2 sessions differ in the engine modules they hand out.
 */
#include "mods/sandbox/Sandbox.h"

#include "ModSession.h"
#include "base/HostObject.h"
#include "base/ModCode.h"
#include "mods/gen2/Gen2Compat.h"
#include "mods/sandbox/EngineModules.h"
#include "mods/services/RequireGate.h"
#include "script/Commands.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

using testing::StartsWith;

// The session keeps a reference to the files, so they must be declared first.
struct SandboxTest : testing::Test {
  MemoryStore files;
  ModSession session{files};
};

// Without any stand-in.
std::string runBare(const std::string& source) try {
  // Tells the first returned value only. An error comes back as its text, so that results and
  // refusals can be compared in the same way.
  return spelled(ModCode::run(*Sandbox::compile(source, "=bare", Sandbox::envFor({})), {})[0]);
} catch (const Error& raised) {
  return raised.what();
}

TEST_F(SandboxTest, AnEnvironmentHoldsTheseNamesAndNoOthers) {
  // Sorting is needed because pairs gives names in no fixed order.
  const std::string names =
      "local function names(t) local all = {} for name in pairs(t) do all[#all + 1] = name end "
      "table.sort(all) return table.concat(all, ' ') end ";
  // rawlen exists only in some builds of Lua, so it is taken out first to keep the list the same.
  // The io, dofile and loadfile that mods have in a session are not part of the bare environment.
  EXPECT_EQ(
      runBare(names + "_G.rawlen = nil return names(_G)"),
      "_G _VERSION assert bit collectgarbage coroutine error getmetatable ipairs jit load loadstring math next os "
      "pairs pcall print rawequal rawget rawset require select setmetatable string table tonumber tostring type "
      "unpack vannor xpcall");
  EXPECT_EQ(runBare(names + "return names(os)"), "clock date difftime time");
  EXPECT_EQ(runBare(names + "return names(jit)"), "arch flush off on os status version version_num");
}

TEST_F(SandboxTest, WhatAModChangesStaysItsOwn) {
  session.run("secret = 1 string.upper = nil require('src.mods.Semver').parse = 5");
  // After both levels of escaping, the name holds one slash and one backslash. It still finds the
  // changed module, so letter case and kind of separator make no difference.
  EXPECT_EQ(session.run("return _G.secret, string.upper, require('Src/mods\\\\SEMVER').parse"), "1 | nil | 5");
  EXPECT_EQ(session.run("return secret, string.upper('a'), type(require('src.mods.Semver').parse)", "other"),
            "nil | A | function");
  // The host's own globals have neither gained the name nor lost the function.
  EXPECT_TRUE(globalNames().get("secret"_n).absent());
  EXPECT_FALSE(globalNames().table("string"_n).get("upper"_n).absent());
}

TEST_F(SandboxTest, ModulesAreRefusedAtTheCallersLine) {
  // Names are judged without regard to case but quoted as the mod wrote them. Having jit as a
  // global does not make it a module to require.
  const std::pair<std::string, std::string> cases[] = {
      {"7", "mods may require only documented module names"},
      {"'io'", "io is not available to mods (it grants the filesystem); use mod.storage"},
      {"'FFI.c'", "FFI.c is not available to mods (it grants arbitrary C calls)"},
      {"'vannor.thread'", "vannor.thread is not available to mods (it grants the raw engine state)"},
      {"'src'", "src is private engine code"},
      {"'src.ui.Menu'", "src.ui.Menu is private engine code and is not available to mods; use the documented"},
      {"'jit.util'", "jit.util is not available to mods; use"},
      {"'jit'", "jit is not part of the documented mod module API"},
      {"'/src/mods/Semver'", "/src/mods/Semver is not part of the documented"},
      {"'Socket.HTTP'", "Socket.HTTP needs the \"network\" permission in manifest.json"},
  };
  for (const auto& [name, refusal] : cases)
    EXPECT_THAT(runBare("\nrequire(" + name + ")"), StartsWith("bare:2: [mod] " + refusal));
}

TEST_F(SandboxTest, NoFileCanPoseAsAModule) {
  // With the permission granted, the refusal for the network no longer applies and the search
  // itself is tested: it ignores the file socket.lua. The other file would give an empty table, so
  // a version of 1 shows that the built-in module answered.
  session.manifest("demo").permissions = {"network"};
  session.ship("socket.lua", "return {}");
  session.ship("src/mods/Gen2Compat.lua", "return {}");
  session.expect({{"require('socket')", "raised module 'socket' not found"},
                  {"return require('src.mods.Gen2Compat').COVERAGE_VERSION", "1"}});
}

TEST_F(SandboxTest, TheOtherGenerationsModulesAreRefusedUnderEverySpelling) {
  EngineModules::provide("src.core.Game2", [] { return Table::make({{"generation"_n, 2}}); });
  for (const std::string name : {"src.core.Game2", "SRC/core/game2", "src/battle/gen2/mon"})
    EXPECT_THAT(session.run("require('" + name + "')"),
                StartsWith("raised [demo] " + name + " is a Gen 2 engine module"));

  // In a second-generation session both mods get the module, with or without the permission.
  // Lacking it costs a line in the log, which the counts below expect for "demo" alone, and not
  // for Semver.
  ModSession second(files, 2);
  second.manifest("declared").permissions = {"engine_internals"};
  for (const char* id : {"demo", "declared"})
    EXPECT_EQ(second.run("require('src.mods.Semver') return require('src.core.Game2').generation", id), "2");
  EXPECT_EQ(timesLogged("engine_internals require"), 1);
  EXPECT_EQ(timesLogged("[demo] undeclared engine_internals require: src.core.Game2"), 1);
}

TEST_F(SandboxTest, AShippedModMayLoadWhatTheSecondGenerationNeverRunsAndIsToldOnce) {
  const char* source = "local verbs = require('src.script.Commands') verbs.warp = nil return type(verbs.show_text)";
  const Table errors = Table::make();
  gen2::Gen2Compat::bind([] { return Value(); });
  // Two environments stand for two sessions of the same mod. Both may load the module, yet the
  // shared error list must end up with one entry.
  for (int session = 0; session < 2; session++) {
    const Table env = Sandbox::envFor(
        {"shipped", false, requireGate({.id = "shipped"}, 2, false, errors), {}, {"src.script.Commands"}});
    EXPECT_EQ(ModCode::run(*Sandbox::compile(source, "=shipped", env), {})[0].text(), "function");
  }
  // This comes before the ASSERT, which leaves the test at once when it fails.
  gen2::Gen2Compat::endSession();
  ASSERT_EQ(errors.length(), 1);
  EXPECT_THAT(errors.get(1).text(), StartsWith("shipped: requires src.script.Commands, which a Gen 2 game never runs"));
  // The mod cleared "warp" in its own copy, and the host's table still has it.
  EXPECT_EQ(Commands::table().get("warp"_n).kind(), Kind::function);
}

TEST_F(SandboxTest, LoadTakesSourceOnlyAndIntoTheModsOwnNames) {
  // Bytecode is refused even behind a first line starting with "#", which Lua skips when it loads
  // a file. The environment passed to loadstring is ignored: x is "own", not "other".
  session.expect({
      {"return load(string.dump(function() end))", "nil | =(load): mods must ship Lua source, not bytecode"},
      {"return load(5)", "nil | load expects a string or reader"},
      {"local pieces = {'return ', '1'} return load(function() return table.remove(pieces, 1) end)()", "1"},
      {"x = 'own' return loadstring('return x', 'n', 'b', {x = 'other'})()", "own"},
      {"return (load('#\\n' .. string.dump(function() end)))", "nil"},
  });
  session.ship("mods/demo/made.lua", "\x1bLJ");
  EXPECT_EQ(session.services().loadFile(session.manifest("demo"), "mods/demo/made.lua").message(),
            "@mods/demo/made.lua: mods must ship Lua source, not bytecode");
}

TEST_F(SandboxTest, MetatablesAreShownAsCopiesAndThoseOfHostObjectsNotAtAll) {
  // Both host objects below are built on this type, so it is declared ahead of them and outlives
  // them.
  const ObjectClass type{{"name"_n, [](Object&, const Values&) { return Values{"ours"}; }}};
  struct Handle : HostObject {
    explicit Handle(const ObjectClass& type) : HostObject(type) {}
  } handle(type);
  const Object screen(type);
  session.given = Table::make({{"handle"_n, handle.face()}, {"screen"_n, screen.face()}});
  const std::string refused = AT_CALLER + "mods may inspect metatables only on Lua tables";
  // Clearing "name" in the metatable shown for the screen does not break the later call, which
  // proves it a copy. The copy is shallow: the handle inside it equals the original. A __metatable
  // field is honoured as in plain Lua.
  session.expect({
      {"getmetatable('')", refused},
      {"getmetatable(given.handle)", refused},
      {"getmetatable(given.screen).__index.name = nil return given.screen:name()", "ours"},
      {"return getmetatable({}), getmetatable(setmetatable({}, {__metatable = 'no'}))", "nil | no"},
      {"return getmetatable(setmetatable({}, {kept = given.handle})).kept == given.handle", "true"},
  });
}

TEST_F(SandboxTest, TheHostsServicesAreCopiesOrRefused) {
  // Reading a refused service raises at once, while an unknown name under vannor is just nil.
  EXPECT_EQ(runBare("local t = vannor.thread"),
            "bare:1: vannor.thread is not available to mods, use mod.job for background compute or mod.fetch for "
            "background HTTP");
  EXPECT_EQ(runBare("local e = vannor.event"), "bare:1: vannor.event is not available to mods");
  EXPECT_EQ(runBare("local t = vannor.timer vannor.timer = {}"), "bare:1: mods cannot assign vannor.timer");
  // The mod may replace a function within its copy of the timer, but not the timer itself. Another
  // mod still finds the function.
  EXPECT_EQ(session.run("vannor.timer.getTime = 1 return vannor.timer.getTime, vannor.unknown"), "1 | nil");
  EXPECT_EQ(session.run("return type(vannor.timer.getTime())", "other"), "number");
}

TEST_F(SandboxTest, ThePublicModulesWork) {
  // A missing patch counts as 0 and a pre-release sorts below its release, hence -1. A missing
  // range accepts the version, and a bad version is told before a bad range.
  session.expect({
      {"S = require('src.mods.Semver') return S.parse('v1.2-rc'), S.parse(1)",
       spelled(literal("{major = 1, minor = 2, patch = 0, pre = 'rc'}")) + " | nil"},
      {"return S.compare(S.parse('1.2-rc'), '1.2'), S.compare('x', '1')", "-1 | nil"},
      {"return S.satisfies('1.5', '^1.2'), S.satisfies('1'), S.satisfies('2', '^1')", "true | true | false"},
      {"return S.satisfies(1, {})", "false | unparsable version \"1\""},
      {"return S.satisfies('1', {})", "false | range must be a string"},
      {"return S.validRange('1 ||')", "false | empty range alternative"},
      {"return require('src.kirvane.Stats').applyStage(100, 2)", "200"},
      {"return type(require('src.audio.ChipAsm').song{channels = {{hw = 1, program = {}}}}.chip)", "table"},
      {"local log = require('src.core.Logger') log.warn('%d%% sure', 5) log.info('100%% so')", ""},
  });
  // A message with arguments is formatted, so "%%" becomes "%"; one without arguments is logged as
  // it stands.
  EXPECT_EQ(timesLogged("[warn] 5% sure") + timesLogged("[info] 100%% so"), 2);
}

TEST(Gen2Sandbox, GivesEveryModTheRulesOfMonsters) {
  MemoryStore files;
  // The entry given for PUP is empty, so the 125 cannot come from the data passed in.
  EXPECT_EQ(
      ModSession(files, 2).run("return require('src.battle.gen2.Mon').new({kirvane = {PUP = {}}}, 'PUP').experience"),
      "125");
}

TEST_F(SandboxTest, NothingOfAModOutlivesItsSession) {
  Table watch = Table::make();
  // Weak keys let an entry vanish with its key, so the table can watch an environment without
  // keeping it alive.
  watch.meta(literal("{__mode = 'k'}"));
  {
    ModSession brief(files);
    brief.given = watch;
    // The function refers to itself and to the environment, and is hung on a module and a service.
    // Had the host kept either copy, the environment would stay reachable and its entry would
    // remain.
    EXPECT_EQ(brief.run("given[_G] = true local function own() return own, x end "
                        "require('src.mods.Semver').own = own vannor.timer.own = own"),
              "");
  }
  // The session has to be gone by now, which is why it lives in a block of its own.
  collectAllGarbage();
  EXPECT_TRUE(watch.empty());
}

}  // namespace
}  // namespace kirvane
