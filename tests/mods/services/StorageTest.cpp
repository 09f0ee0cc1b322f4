/*
 * Runs Lua source in a mod's session, where it calls the mod storage service, and compares the
 * returned values, joined into one text, with what is expected. Beneath the service lies a disk
 * that the tests fill, inspect and make fail. A value is a table in a .lua file or bytes in a .bin
 * file, with .tmp and .bak files beside it while it is staged and after it is kept. The fault
 * tests count disk steps from the call of failAt, so they depend on how many steps a write takes
 * and in which order.
 */
#include "ModSession.h"
#include "base/Object.h"
#include "save/ProgressFile.h"

namespace kirvane {
namespace {

using testing::StartsWith;
using StorageTest = ModServicesTest;
using Fault = FaultyDisk::Fault;

// The game version and playthrough id that context() reports, then the mod. The closing slash lets
// a key and its ending be appended directly.
const std::string FOLDER = "mod_storage/oxa/p1/demo/";

TEST_F(StorageTest, KeepsTablesAndBytesForOneModAndPlaythrough) {
  // The rows run in order on one session, so the later ones depend on the writes of the first. Lua
  // receives \0 from the doubled backslash, which makes the value x, a zero byte and y. The length
  // of 3 shows that the value isn't cut at the zero byte.
  session.expect({
      {"s = mod.storage return s:write(game, 'A', {n = 1}), s:writeBytes(game, 'A/b-2', 'x\\0y'), s:writeBytes(game, "
       "'e', '')",
       "true | true | true"},
      {"return s:read(game, 'A').n, #s:readBytes(game, 'A/b-2'), s:readBytes(game, 'e') == ''", "1 | 3 | true"},
      {"return table.concat(s:list(game), ' '), table.concat(s:list(game, 'A'), ' '), #s:list(game, 'none')",
       "A A/b-2 e | A | 0"},
      {"local c = s:context(game) return c.gameVersion, c.playthroughId", "oxa | p1"},
      {"return s:read({save = {version = 'oxa', meta = {playthroughId = 'p2'}}}, 'A')",
       "nil | not_found | No valid stored value exists for this key."},
      {"return s:delete(game, 'A'), table.concat(s:list(game, 'A'), ' ')", "true | A/b-2"},
      {"return s:delete(game, 'A')", "false | not_found | No stored value exists for this key."},
  });
  // This key was written once and already has a backup. Deleting the key A has touched nothing in
  // the folder A, although the key is the first part of this path.
  EXPECT_EQ(disk.list(FOLDER + "A"), (std::vector<std::string>{"b-2.bin", "b-2.bin.bak"}));
  // The second argument runs the source as another mod, which sees none of these keys.
  EXPECT_EQ(session.run("return #mod.storage:list(game)", "other"), "0");
}

TEST_F(StorageTest, RefusesWithACodeAndChangesNothing) {
  const ObjectClass type{};
  const Object picture(type);
  session.given = picture.face();
  // The table exists merely as a staged copy and the bytes are empty, yet both must count as
  // stored values, or the type conflicts below would go unnoticed.
  disk.put(FOLDER + "table.lua.tmp", "return {}");
  disk.put(FOLDER + "bytes.bin", "");
  // Each key is Lua source, so the quotes belong to it, and 5 and nil arrive as values that aren't
  // strings.
  for (const char* key : {"''", "'/a'", "'a/'", "'a//b'", "'a.b'", "'a b'", "'../x'", "5", "nil"})
    EXPECT_THAT(session.run(std::string("return mod.storage:write(game, ") + key + ", {})"),
                StartsWith("false | invalid_key | "))
        << key;
  // The second text is just the beginning of the answer. The version and the playthrough id become
  // parts of a path, which is why those with ../ in them are refused like a missing game.
  const std::pair<std::string, std::string> cases[] = {
      {"write(game, 'bytes', {})", "false | type_conflict | A byte value already"},
      {"writeBytes(game, 'table', '')", "false | type_conflict | A table value already"},
      {"read(game, 'bytes')", "nil | type_mismatch | This storage key contains opaque bytes"},
      {"readBytes(game, 'table')", "nil | type_mismatch | This storage key contains table data"},
      {"write(game, 'k', 5)", "false | encode_failed | Storage values must be data-only tables."},
      {"write(game, 'k', given)", "false | encode_failed | Storage values must be data-only tables."},
      {"write(game, 'k', {print})", "false | encode_failed | Storage value is not serializable data: "},
      {"write(game, 'k', {a = {given}})", "false | encode_failed | Storage value is not serializable data: "},
      {"writeBytes(game, 'k', 5)", "false | invalid_bytes | "},
      {"read(nil, 'k')", "nil | not_in_playthrough | Storage is available only inside"},
      {"context({save = {version = '../oxa'}})", "nil | not_in_playthrough | Storage is available only inside"},
      {"list({save = {version = 'oxa', meta = {playthroughId = '../p1/other'}}})",
       "nil | not_in_playthrough | Storage could not identify"},
      {"selected(game)", "nil | not_at_title | "},
  };
  for (const auto& [call, told] : cases) EXPECT_THAT(session.run("return mod.storage:" + call), StartsWith(told));
  // These are the two files put there above, so none of the refused writes has left a staged copy
  // or a backup.
  EXPECT_EQ(disk.list("mod_storage/oxa/p1/demo").size(), 2u);
}

TEST_F(StorageTest, AReadHealsFromTheStagedCopyAndThenFromTheBackup) {
  // The value is broken, the staged copy holds 2 and the backup 1. The staged copy is tried before
  // the backup, so the answer is 2, and the staged copy is used up by the repair.
  disk.put(FOLDER + "k.lua", "return {");
  disk.put(FOLDER + "k.lua.tmp", "return {n = 2}");
  disk.put(FOLDER + "k.lua.bak", "return {n = 1}");
  EXPECT_EQ(session.run("return mod.storage:read(game, 'k').n"), "2");
  EXPECT_FALSE(disk.info(FOLDER + "k.lua.tmp"));
  // With the value gone and no staged copy left, the next read has to come from the backup. It
  // held 1 at first, so the 2 that is read shows that the first repair renewed the backup too.
  must(disk.remove(FOLDER + "k.lua"));
  EXPECT_EQ(session.run("return mod.storage:read(game, 'k').n"), "2");
  EXPECT_EQ(disk.text(FOLDER + "k.lua"), "return {n = 2}");
}

TEST_F(StorageTest, WhatCannotBeReadForAMomentIsNotReplaced) {
  // The second write leaves both a value and a backup, and both are then made unreadable.
  for (const int n : {1, 2}) session.run("mod.storage:write(game, 'k', {" + std::to_string(n) + "})");
  disk.unreadable = {FOLDER + "k.lua", FOLDER + "k.lua.bak"};
  // A write looks at what is stored before it replaces it. A failure to read isn't the same as an
  // absent value, so the write must give up here.
  EXPECT_EQ(session.run("return mod.storage:write(game, 'k', {3})"),
            "false | write_failed | Could not read what is stored: the disk fails");
  disk.unreadable.clear();
  // Nor is it taken for a value of the other kind, which a mod would delete.
  disk.failAt(0, Fault::allReads);
  EXPECT_EQ(session.run("return select(2, mod.storage:read(game, 'k'))"),
            "not_found | No valid stored value exists for this key.");
  EXPECT_EQ(session.run("return mod.storage:write(game, 'k', {3})"),
            "false | write_failed | Could not read what is stored: the disk fails");
  // Once the disk works again the 2 is still there, so neither refused write of 3 has changed it.
  disk.mend();
  EXPECT_EQ(session.run("return mod.storage:read(game, 'k')[1]"), "2");
}

TEST_F(StorageTest, WhateverFailsAtWhicheverStepTheOldValueOrTheNewOneIsRead) {
  // The kind is used as the key as well. The parentheses cut the results down to the first, so
  // that put answers just true or false without the code and message after it.
  session.run(R"(
    function put(kind, text) return (kind == 'table' and mod.storage:write(game, kind, {text})
                                     or kind == 'bytes' and mod.storage:writeBytes(game, kind, text)) end
    function got(kind) return kind == 'table' and (mod.storage:read(game, kind) or {})[1]
                              or (mod.storage:readBytes(game, kind)) end)");
  for (const std::string kind : {"table", "bytes"}) {
    // The disk is tried both ways: bytes are written with replacesWhole on, tables with it off.
    disk.replacesWhole = kind == "bytes";
    for (const Fault fault : {Fault::powerCut, Fault::fullDisk, Fault::oneFailure, Fault::silentLoss}) {
      int step = 0;
      // Each round moves the fault one step further into the write. The loop ends with the first
      // round in which mend says that the fault never struck, because the write was over before
      // that step.
      for (bool struck = true; struck; step++) {
        SCOPED_TRACE(kind + ", fault " + std::to_string(static_cast<int>(fault)) + " at step " + std::to_string(step));
        // Every round starts from a known old value, written while the disk is whole.
        ASSERT_EQ(session.run("return put('" + kind + "', 'old')"), "true");
        disk.failAt(step, fault);
        const bool told = session.run("return put('" + kind + "', 'new')") == "true";
        // The disk must be mended before the value is read, since the question is what has
        // survived and not whether a broken disk can be read.
        struck = disk.mend();
        const std::string found = session.run("return got('" + kind + "')");
        // After a power cut nobody is left to hear the answer.
        if (fault == Fault::powerCut && !told)
          EXPECT_THAT(found, testing::AnyOf("old", "new"));
        else
          EXPECT_EQ(found, told ? "new" : "old");
      }
      // Guards against a loop that tests nothing. If the faults at steps 0, 1 and 2 strike and the
      // one at 3 doesn't, step ends as 4, the smallest count that passes.
      EXPECT_GT(step, 3);
    }
  }
}

TEST_F(StorageTest, FailedWritesAndRemovalsAreTold) {
  session.run("mod.storage:write(game, 'k', {})");
  // The number is the disk step that fails, counted from 0. A loss that the disk doesn't report is
  // found by verifying: at step 0 of a byte write it shows in the staged copy, at step 1 of a
  // table write in the replacement.
  const std::tuple<int, Fault, std::string, std::string> cases[] = {
      {0, Fault::oneFailure, "write(game, 'k', {1})", "write_failed | Could not stage storage data: the disk fails"},
      {1, Fault::silentLoss, "write(game, 'k', {1})",
       "verify_failed | Replacement storage data could not be verified."},
      {1, Fault::oneFailure, "writeBytes(game, 'b', 'xy')",
       "write_failed | Could not replace opaque storage data: the disk fails"},
      {0, Fault::silentLoss, "writeBytes(game, 'b', 'xy')",
       "verify_failed | Staged opaque storage data could not be verified."},
      {0, Fault::oneFailure, "delete(game, 'k')", "write_failed | Could not delete storage data: the disk fails"},
  };
  for (const auto& [step, fault, call, told] : cases) {
    disk.failAt(step, fault);
    EXPECT_EQ(session.run("return mod.storage:" + call), "false | " + told);
  }
}

TEST_F(StorageTest, TheTitleReachesTheSelectedPlaythroughAndMakesNone) {
  // A game as it is at the title: it has a version and a screen, but no playthrough id.
  session.run("function title() return {save = {version = 'oxa'}, stack = {states = {{screenId = 'TitleState'}}}} end");
  session.expect({
      {"return select(2, mod.storage:selected(title()))",
       "no_selected_playthrough | The selected playthrough has no durable tool state."},
      {"playing = {save = {version = 'oxa', meta = {playthroughId = 'p2'}}} return mod.storage:write(playing, 'k', "
       "{7})",
       "true"},
  });
  // Until this file names p2 as the playthrough, selected finds none, even though p2 has a stored
  // value already.
  ASSERT_TRUE(ProgressFile().save(Save(literal("{version = 'oxa', player = {}, meta = {playthroughId = 'p2'}}"))));
  // The list has 2 entries, the k written while playing and the b written from the title. Changing
  // the result of context() doesn't reach the slot, as the next call answers p2 again.
  session.expect({
      {"slot = mod.storage:selected(title()) return slot:read('k')[1], slot:writeBytes('b', 'x'), #slot:list()",
       "7 | true | 2"},
      {"slot:context().playthroughId = 'x' return slot:context().playthroughId == playing.save.meta.playthroughId, "
       "slot.selected",
       "true | nil"},
  });
}

}  // namespace
}  // namespace kirvane
