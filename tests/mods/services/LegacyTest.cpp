/*
 * Checks the older file, io, os and engine calls that mods may still make, run as Lua snippets in
 * a session. Writes land in an overlay folder of the mod's own, while reads look there first, then
 * among the mod's shipped files and then in its storage. The tests prepare the disk, run snippets
 * and compare what these return with what the disk holds. Globals and files carry over from one
 * snippet to the next within a test. Calls that would reach the machine are refused, counted and
 * reported.
 */
#include "ModSession.h"
#include "base/Record.h"
#include "support/Logged.h"
#include "support/TestHost.h"

namespace kirvane {
namespace {

using LegacyTest = ModServicesTest;

const std::string OVERLAY = "mod_compat/demo/";

TEST_F(LegacyTest, EveryPathLandsInTheOverlay) {
  disk.put("mods/demo/data/list.txt", "shipped");
  disk.put("mods/other/secret.txt", "theirs");
  disk.put("options.lua", "ours");
  std::string deep, lastOfDeep;
  // Levels 1 to 6 go into the first string and 7 to 30 into the second. The key expected for the
  // whole path is the second alone: of thirty levels the last 24 are kept.
  for (int level = 1; level <= 30; level++) (level > 6 ? lastOfDeep : deep) += "/" + std::to_string(level);
  // Parts of ".." are dropped and not resolved, so "a/../b.txt" becomes "a/b.txt" and nothing
  // climbs out. Backslashes turn into slashes, and the colon and the space into underscores. A
  // path that names the mod's folder or a file it ships goes under "_own", which keeps it apart
  // from a save file of the same name.
  const std::pair<std::string, std::string> cases[] = {
      {"os.getenv('home') .. '/a/../b.txt'", "a/b.txt"},
      {"vannor.filesystem.getSaveDirectory() .. '//config.txt/'", "config.txt"},
      {"[[C:\\Users\\me\\my notes.txt]]", "C_/Users/me/my_notes.txt"},
      {"'../../options.lua'", "options.lua"},
      {"'data/list.txt'", "_own/data/list.txt"},
      {"'mods/demo/../other/secret.txt'", "_own/other/secret.txt"},
      {"'/ostrevan/other/x'", "ostrevan/other/x"},
      {"'/ostrevan/demo" + deep + lastOfDeep + "'", lastOfDeep.substr(1)},
  };
  for (const auto& [path, key] : cases) {
    // Just one of these keys has a shipped file behind it. For the others "nil" shows that neither
    // the other mod's text nor options.lua can be read.
    const std::string before = key == "_own/data/list.txt" ? "shipped" : "nil";
    EXPECT_EQ(session.run("local files, path = vannor.filesystem, " + path +
                          " return files.read(path), files.write(path, 'mine'), (files.read(path))"),
              before + " | true | mine");
    EXPECT_EQ(disk.text(OVERLAY + key), "mine") << path;
  }
  EXPECT_EQ(disk.text("mods/demo/data/list.txt") + disk.text("mods/other/secret.txt") + disk.text("options.lua"),
            "shippedtheirsours");
  // Nothing remains of these paths to make a key from: they are empty, are dropped, or name a root
  // itself.
  for (const std::string path : {"nil", "''", "'..'", "'/ostrevan/demo'", "'mods/demo'"})
    EXPECT_EQ(session.run("return vannor.filesystem.write(" + path + ", 'x')"), "false | invalid path");
}

// The path "a.b/c.d.e" is found in storage as "a_b/c_d": the last extension goes and the other
// dots become underscores. Appending first takes the stored text over into the overlay, adds one
// byte of "!?" there, and leaves the storage at "stored".
TEST_F(LegacyTest, ReadsFallBackOnTheModsFilesAndThenOnItsStorage) {
  // The overlay's copy of this file hides it until it is removed; then the shipped seven bytes
  // show again. A second removal gives false, because shipped files are not deleted.
  disk.put("mods/demo/data/b.txt", "one\ntwo");
  session.expect({
      {"files = vannor.filesystem mod.storage:writeBytes(game, 'a_b/c_d', 'stored') return files.read('data', "
       "'a.b/c.d.e', 5)",
       "store | 5"},
      {"return files.getSize('a.b/c.d.e'), files.isFile('a.b/c.d.e'), files.getInfo('a.b/c.d.e', 'directory')",
       "6 | true | nil"},
      {"files.append('a.b/c.d.e', '!?', 1) return files.read('a.b/c.d.e'), (mod.storage:readBytes(game, 'a_b/c_d'))",
       "stored! | stored"},
      {"files.write('mods/demo/data/a.txt', '') files.write('data/b.txt', 'one\\n\\nthree') return "
       "unpack(files.listDirectory('data'))",
       "a.txt | b.txt"},
      {"local all = {} for line in files.lines('data/b.txt') do all[#all + 1] = line end return table.concat(all, '+')",
       "one++three"},
      {"return files.remove('data/b.txt'), files.getInfo('data/b.txt', {kept = 1}).size, (files.remove('data/b.txt'))",
       "true | 7 | false"},
      {"return files.createDirectory('x/y'), files.isDirectory('x/y'), files.exists('x/z')", "true | true | false"},
      {"return files.newFileData('data/b.txt'):getSize(), files.getModificationTime('gone')",
       "7 | nil | could not open gone"},
      {"files.lines('gone')", AT_CALLER + "could not open gone"},
  });
}

TEST_F(LegacyTest, HandlesWorkOnABufferUntilTheyAreFlushed) {
  disk.put(OVERLAY + "f", "abc");
  // Reading a number stops before " rest". At ".5" the same format gives nil and consumes nothing,
  // so the count of 9 still gets both characters. At the end a count of 0 gives nil, but "a" gives
  // an empty string.
  disk.put(OVERLAY + "words", "  -12.5e1 rest\nsecond\n.5");
  // A seek past the end is filled with zero bytes on writing, and a negative one stops at the
  // start: "abc" becomes "abc00x1", then "Abc00x1". The second argument of write differs by kind
  // of handle: io writes it as a further value, whereas a vannor file takes it as a length, so
  // "hello" with 4 leaves "hell".
  session.expect({
      {"return io.open('gone')", "nil | could not open gone | 2"},
      {"return io.open('f'):write('x')", "nil | file is not open for writing"},
      {"io.open('f', 'w'):close() io.open('f', 'a'):write('lost') return io.open('f', 'rb'):read('*a')", "abc"},
      {"local f = io.open('f', 'r+') f:seek('end', 2) f:write('x', 1):seek('set', -9) f:write('A') f:flush() "
       "return (io.open('f'):read('a'):gsub('%z', '0'))",
       "Abc00x1"},
      {"local f = io.open('f', 'r+') f:seek('set', 1e300) return f:write('x')", "nil | file is too large"},
      {"return io.open('f'):seek('middle')", "nil | bad seek base"},
      {"return io.open('words'):read('*n', 0, 'l', 'L', 'n', 9, 0, 'l', 'a')",
       "-125 |  |  rest | second\n | nil | .5 | nil | nil | "},
      {"local n = 0 for _ in io.lines('words') do n = n + 1 end return n, io.lines()(), io.type(io.tmpfile()), "
       "io.type({})",
       "3 | nil | file | nil"},
      {"f = vannor.filesystem.newFile('made') return f:isOpen(), f:getMode(), f:seek(0), f:write('hello', 4)",
       "false | c | false | true"},
      {"return io.open('made'):read(), f:getPosition(), f:read(4)", "hell | 4 |  | 0"},
      {"return f:close(), f:getSize(), f:lines()(), f:open('r'), f:seek(1), f:read(2)",
       "true | 4 | hell | true | true | el | 2"},
  });
}

TEST_F(LegacyTest, RenamingCopiesIntoTheOverlayAndLeavesTheSameKeyAlone) {
  disk.put("mods/demo/shipped", "s");
  // "a b" and "a_b" are one key. Copying and then deleting would lose the file here, so the rename
  // must succeed without touching it. "shipped" stays readable after its rename but cannot be
  // removed, since the overlay no longer holds it.
  session.expect({
      {"return os.rename('shipped', 'a b'), os.rename('a b', 'a_b'), os.rename('a b', 'c')", "true | true | true"},
      {"return io.open('shipped'):read(), io.open('c'):read(), os.rename('a b', 'd')",
       "s | s | nil | a b: no such file"},
      {"return os.remove('c'), os.remove('shipped')", "true | nil | shipped: no such file"},
  });
}

TEST_F(LegacyTest, AWriteOrRemovalThatFailsIsTold) {
  disk.put(OVERLAY + "f", "abc");
  // The first run writes and loads main.lua, which has to happen before the disk starts to fail.
  session.run("");
  disk.replacesWhole = true;
  disk.failAt(0, FaultyDisk::Fault::powerCut);
  // An io handle takes the write into its buffer, so the failure shows at flush or close; on a
  // vannor file the write itself already gives false.
  session.expect({
      {"return io.open('f', 'w'):write('x'):flush()", "nil | the disk fails"},
      {"return io.close(io.open('f', 'w'):write('x'))", "false | the disk fails"},
      {"f = vannor.filesystem.newFile('f', 'w') return f:write('x'), f:flush(), f:close()",
       "false | false | false | the disk fails"},
      {"return os.remove('f')", "nil | the disk fails"},
      {"return vannor.filesystem.remove('f')", "false | the disk fails"},
  });
}

TEST_F(LegacyTest, ChunksAreCompiledIntoTheModsOwnNames) {
  disk.put("mods/demo/lib.lua", "shared = 3 return 1, 2");
  disk.put("mods/demo/made.lua", "\x1bLJ");
  // The chunk's global "shared" is visible to the caller afterwards, so both run in the same
  // environment. A file that cannot be loaded gives nil and a message from loadfile, but raises at
  // the caller's line from dofile.
  session.expect({
      {"local a, b = dofile('lib.lua') return a, b, shared, vannor.filesystem.load('lib.lua')()", "1 | 2 | 3 | 1 | 2"},
      {"return loadfile('made.lua')", "nil | @made.lua: mods must ship Lua source, not bytecode"},
      {"dofile('/etc/passwd')", AT_CALLER + "could not open /etc/passwd"},
  });
}

TEST_F(LegacyTest, VibratesWhereTheHostCan) {
  EXPECT_EQ(session.run("return vannor.system.vibrate(2)"), "false");
  std::vector<double> buzzes;
  // Without a host that vibrates the call gives false. With one it passes the seconds on, and 0.5
  // when none are given.
  const TempHost phone({.vibrate = [&](double seconds) { buzzes.push_back(seconds); }});
  EXPECT_EQ(session.run("return vannor.system.vibrate(2), vannor.system.vibrate()"), "true | true");
  EXPECT_EQ(buzzes, (std::vector{2.0, 0.5}));
}

TEST_F(LegacyTest, WhatWouldReachTheMachineDoesNothingAndIsReportedOnce) {
  session.expect({
      {"for _ = 1, 100 do os.execute('true') end return os.exit(), os.getenv('PATH'), io.popen('ls')",
       "false | nil | nil | io.popen is not available to mods; spawning a process is refused"},
      {"return vannor.filesystem.unmount('/'), vannor.filesystem.unknown, vannor.system.httpRequest, "
       "package.searchers, next(package.loaded)",
       "false | nil | nil | nil | nil"},
      {"return require('io') == io, require('os') == os, require('vannor.event').push('quit'), "
       "vannor.event.push('filedropped', '/x')",
       "true | true | false | false"},
      {"vannor.run = print",
       AT_CALLER + "[demo] vannor.run is the engine's fixed-step loop; use mod.hooks and mod.events"},
      {"vannor.keypressed = 5", AT_CALLER + "mods cannot assign vannor.keypressed"},
  });
  std::string calls;
  // Rows come in the order of first use, with repeated calls added up. The unmount call is counted
  // under "mount", and the refused assignment to vannor.keypressed leaves no row.
  for (const auto& row : ListOf<Table>(session.services().legacyReport("demo")))
    calls += row.get("call"_n).text() + " " + row.get("count"_n).shown() + ", ";
  EXPECT_EQ(
      calls,
      "os.execute 100, os.exit 1, os.getenv 1, io.popen 1, vannor.filesystem.mount 1, vannor.filesystem.unknown 1, "
      "package.searchers 1, require(\"io\") 1, require(\"os\") 1, require(\"vannor.event\") 1, vannor.event.quit 1, "
      "vannor.run assignment 1, ");
  // A hundred calls give a count of 100 but a single line in the log.
  EXPECT_EQ(timesLogged("[demo] os.execute was removed from the mod sandbox; running a command is refused"), 1);
  session.run("", "modern");
  EXPECT_TRUE(session.services().legacyReport("modern").empty());
  // Without a mod's name the report covers the mods together; "modern" made no such call and adds
  // no entry.
  EXPECT_EQ(session.services().legacyReport({}).entries().size(), 1u);
}

}  // namespace
}  // namespace kirvane
