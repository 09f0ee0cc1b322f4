// Mods that try what the sandbox is there for, in the whole game. Their sources are in mods/.
#include <filesystem>

#include "app/Booted.h"
#include "app/Home.h"
#include "base/text/Format.h"
#include "core/GameVersion.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

// Lets mods that attack, pry, hurry or are merely old run in a booted game, and checks what they
// could reach, change or leave behind. A mod is written into the saves before the boot that is to
// load it. The fixtures then report through fields and functions that they put on `game`, which
// the tests read back with Lua. Playing a second time ends the first session, and that is how
// leftovers are found. The last test needs a process of its own, because it is about the exit
// while a job may still be running.
void install(FileStore& saves, const std::string& id, const std::string& source) {
  must(saves.createFolder("mods/" + id));
  must(saves.write("mods/" + id + "/main.lua", source));
  must(saves.write("mods/" + id + "/manifest.json",
                   formatText(R"({"id": "%s", "name": "%s", "version": "1", "entry": "main.lua",
                                  "permissions": ["background", "network", "filesystem", "engine_internals"]})",
                              id, id)));
}

class SandboxedMods : public Booted {
 protected:
  void installFixture(const std::string& id) {
    install(files.saves, id, *readMachineFile("tests/app/mods/" + id + ".lua"));
  }

  // Maps paths to contents, so comparing two results shows files that were added, removed or
  // changed. The folder is matched as a plain prefix: end it with a slash, or old-style would also
  // leave out a neighbour called old-style-2.
  std::map<std::string, std::string> filesOutside(const std::string& folder) {
    std::map<std::string, std::string> found;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(files.saves.folder()))
      if (entry.is_regular_file() && !entry.path().string().starts_with(files.saves.pathOf(folder)))
        found[entry.path()] = *readMachineFile(entry.path());
    return found;
  }

  // Which of the hostile mod's traps a key and an open menu set off.
  std::string trapsSprung() {
    // The result has three parts: the trap set off by the key, the screen on top, and the trap set
    // off by the menu. The field is cleared in between, so that the key's trap can't be taken for
    // the menu's.
    key("x");
    const std::string byKey = lua("return game.trapped").shown();
    lua("game.trapped = nil game:keypressed('escape') game:keyreleased('escape')");
    frames(3);
    return byKey + " " + lua("return game.stack:top().screenId .. ' ' .. tostring(game.trapped)").shown();
  }
};

TEST_F(SandboxedMods, AHostileOneGetsNowhereAndLeavesNothingToTheNextSession) {
  TempFolder machine;
  // A real image outside the saves, so that loading it can't fail merely because of its contents.
  // The mod learns its path from machine-file.txt.
  machine.put("private.png", PixelData(1, 1).encodePng());
  installFixture("hostile");
  files.saves.put("mods/hostile/machine-file.txt", machine.pathOf("private.png"));
  // The names put one neighbour before the hostile mod in the load order and one after it. The
  // first leaves a global that the hostile one could look for.
  install(files.saves, "a-neighbour", "neighboursSecret = true");
  install(files.saves, "neighbour", "");
  const LogWatch log;
  play();
  // The errors are joined on behind the order, so the text matches only when there are none.
  EXPECT_EQ(lua("return table.concat(game.mods.order, ' ') .. table.concat(game.mods.errors)").text(),
            "a-neighbour hostile neighbour");
  // An assertion, because the checks below would prove nothing if the mod had stopped before
  // trying everything.
  ASSERT_TRUE(lua("return game.hostileIsDone").isTrue()) << testing::PrintToString(log.lines());
  EXPECT_TRUE(machine.info("private.png") && files.saves.info("options.lua") &&
              files.saves.info("mods/neighbour/main.lua"));
  EXPECT_EQ(trapsSprung(), "key StartMenu menu");
  picture();

  // Without its manifest the mod isn't loaded again, though its other files stay. A trap that
  // still springs must come from the first session.
  must(files.saves.remove("mods/hostile/manifest.json"));
  play();
  EXPECT_EQ(trapsSprung(), "nil StartMenu nil");
  EXPECT_EQ(timesLogged("event game.ready"), 0);
}

TEST_F(SandboxedMods, NoTableThatOneCanReachOutlivesItsSessionOrHoldsTheRealLibraries) {
  installFixture("prowler");
  play();
  // Keeping the first session's tables alive also keeps their identities from being used again by
  // new tables, which the comparison below depends on.
  lua("earlier = game.prowl()");
  play();
  // The assertion comes first because an empty list of leaks means nothing if the search didn't
  // get as far as the map and the options. A forbidden value that wasn't reached looks up as nil
  // and adds nothing to the list.
  EXPECT_EQ(lua(R"(
    local reached, leaks = game.prowl(), {}
    assert(reached[game.overworld.map] and reached[game.save.options])
    local forbidden = {_G, os, io, debug, package, string, table, math, coroutine, jit, getfenv, setfenv, getmetatable,
                       load, require, os.execute, io.open, debug.getregistry(), getmetatable('')}
    for _, each in ipairs(forbidden) do table.insert(leaks, reached[each]) end
    for each, path in pairs(reached) do
      -- The toolkit is put back as it was after each session, and the marker takes no code.
      local isKept = path:find('^mod%.ui') or path == 'mod.DELETE' and not pcall(setmetatable, each, {})
      if type(each) == 'table' and earlier[each] and not isKept then table.insert(leaks, path) end
    end
    return table.concat(leaks, ' '))")
                .text(),
            "");
}

TEST_F(SandboxedMods, OneThatPlaysTheGameBeforeItIsMadeHarmsNothing) {
  struct Left : Mode {
    // The count lives in the test because the shell takes ownership of the mode and may destroy
    // it.
    int& heard;
    explicit Left(int& count) : heard(count) {}
    const char* kind() const override { return "launcher"; }
    void handle(const Event&) override { heard++; }
    void update(double) override { heard++; }
    void draw() override { heard++; }
  };
  int heard = 0;
  boot();
  installFixture("impatient");
  shell->enter(std::make_unique<Left>(heard));
  shell->bootGame(*GameVersion::info("oxa"));
  // The mod plays the game while it is still being made. None of that may reach the mode that was
  // there before.
  EXPECT_EQ(heard, 0);
  frames(3);
  picture();
  // The mod's own count shows that it really tried, and not just once or twice.
  EXPECT_GT(std::stoi(files.saves.read("mod_cache/impatient/calls").valueOr("0")), 500);
}

TEST_F(SandboxedMods, AnOlderOneKeepsItsSettingsInAHomeOfItsOwn) {
  installFixture("old-style");
  play();
  // Taken after the boot, so that files the game writes while starting don't count as the mod's.
  const auto before = filesOutside("mod_compat/old-style/");
  key("f7");
  key("f7");
  EXPECT_EQ(filesOutside("mod_compat/old-style/"), before);
  // Two presses give 2 in the mod's own home, and the boot that follows must read the same number
  // back.
  EXPECT_EQ(files.saves.read("mod_compat/old-style/.config/old-style/settings.txt").valueOr(""), "2\n");
  boot();
  EXPECT_EQ(lua("return game.presses").integer(), 2);
}

TEST(Process, ClosesWhileAModsEndlessJobRunsOn) {
  Home home;
  // The driver has no `mod`, so the job states are offered to it through a function on the game.
  install(home.saves, "busy", R"(local mod = ...
    local jobs = {mod.job:run('sum.lua', {1, 2, 3}), mod.job:run('endless.lua', nil, {maxSeconds = 1})}
    mod.game.jobStates = function() return mod.job:poll(jobs[1]), mod.job:poll(jobs[2]) end)");
  must(home.saves.write("mods/busy/sum.lua", "local sum = 0 for _, n in ipairs(...) do sum = sum + n end return sum"));
  // The loop compiles new code on every turn, so stopping it has to work through calls as well as
  // in plain Lua.
  must(home.saves.write("mods/busy/endless.lua",
                        "while true do getmetatable({}) load('return ' .. vannor.timer.getTime())() end"));
  // Polls once per resumption until both jobs are settled: 1 + 2 + 3 gives the 6, and the second
  // ends by its limit of one second. Status 0 then shows that the endless job doesn't hold up the
  // exit.
  const ProcessEnd end = home.drive(R"(
    local sum, endless
    repeat
      coroutine.yield()
      sum, endless = game.jobStates()
    until sum.status ~= 'pending' and endless.status ~= 'pending'
    print(sum.result or sum.err, endless.err))");
  EXPECT_EQ(end.status, 0) << end.output;
  EXPECT_THAT(end.output, testing::HasSubstr("6\tjob exceeded its 1s budget"));
}

}  // namespace
}  // namespace kirvane
