/*
 * Checks file access on two levels: DiskFiles, which works inside one folder, and Files, which
 * shows a package, a save folder and mounted archives or folders as one tree. Tests build real
 * folders, links and zip data, then read back through the store under test. Writes go to the save
 * folder, while reads search the places in order and take the first match. Much of the rest is
 * about limits: paths and links that lead out of their folder, and telling a missing file from one
 * that can't be looked at.
 */
#include "host/Files.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include "host/FileSource.h"
#include "host/ScratchFiles.h"
#include "support/TempFolder.h"
#include "support/Zip.h"

namespace kirvane {
namespace {

using namespace std::literals;
using testing::ElementsAre;

// Holds "in/a.txt", which says "zipped".
constexpr auto ARCHIVE =
    "\x50\x4b\x03\x04\x14\x00\x00\x00\x00\x00\x00\x00\x21\x00\x57\x68\xc2\xe2\x06\x00\x00\x00\x06\x00\x00\x00\x08"
    "\x00\x00\x00\x69\x6e\x2f\x61\x2e\x74\x78\x74\x7a\x69\x70\x70\x65\x64\x50\x4b\x01\x02\x14\x03\x14\x00\x00\x00"
    "\x00\x00\x00\x00\x21\x00\x57\x68\xc2\xe2\x06\x00\x00\x00\x06\x00\x00\x00\x08\x00\x00\x00\x00\x00\x00\x00\x00"
    "\x00\x00\x00\x80\x01\x00\x00\x00\x00\x69\x6e\x2f\x61\x2e\x74\x78\x74\x50\x4b\x05\x06\x00\x00\x00\x00\x01\x00"
    "\x01\x00\x36\x00\x00\x00\x2c\x00\x00\x00\x00\x00"sv;

// The link points to nothing, so opening it for the flush fails. The message has to name the path
// inside the store and the system's reason.
TEST(DiskFiles, FlushAWholeTreeOrNameWhatTheyCannot) {
  TempFolder files;
  files.put("a/b/file", "bytes");
  EXPECT_TRUE(files.flush(""));
  ASSERT_EQ(::symlink("nowhere", files.pathOf("a/b/lost").c_str()), 0);
  EXPECT_EQ(files.flush("a").message(), "a/b/lost: No such file or directory");
}

TEST(DiskFiles, LoseWhatDeadProcessesWereWriting) {
  TempFolder files;
  const std::string dead = ".writing-2147483647-0", living = DiskFiles::scratchName(),
                    other = ".writing-2147483647.txt";
  for (const std::string folder : {"a/", "b/c/"}) {
    ASSERT_TRUE(files.createFolder(parentOf(folder + "file")));
    for (const std::string& name : {dead, living, other}) ASSERT_TRUE(files.append(folder + name, "half"));
  }
  // A scratch entry can also be a folder with content, which has to go as a whole.
  files.put("b/c/.writing-2147483647-1/half/a/tree", "half");
  files.put("a/file", "bytes");
  // The abandoned file is no longer listed in "a" here, before the explicit sweep below.
  EXPECT_THAT(files.list("a"), testing::UnorderedElementsAre(living, other, "file"));
  sweepScratchFiles(files.folder(), Sweep::tree);
  EXPECT_THAT(files.list("b/c"), testing::UnorderedElementsAre(living, other));
}

// Writing does not create folders and replaces the old content completely: the three bytes after
// the longer text plus the appended "z" make a size of 4. The zero byte in the middle checks that
// content is not treated as a C string.
TEST(DiskFiles, WriteReadListAndRemove) {
  TempFolder files;
  EXPECT_FALSE(files.write("a/b/one", "no folder yet"));
  ASSERT_TRUE(files.createFolder("a/b"));
  ASSERT_TRUE(files.write("a/b/one", "a longer text"));
  ASSERT_TRUE(files.write("a/b/one", "x\0y"sv));
  ASSERT_TRUE(files.append("a/b/one", "z"));
  EXPECT_EQ(files.read("a/b/one").valueOr(""), "x\0yz"sv);
  EXPECT_EQ(files.read("a/b/one", 1).valueOr(""), "x");
  EXPECT_EQ(files.info("a/b/one")->size, 4);
  EXPECT_FALSE(files.createFolder("a/b/one"));
  EXPECT_FALSE(files.write("a/b", "over a folder"));
  EXPECT_THAT(files.list("a"), ElementsAre("b")) << "a failed write leaves nothing behind";
  // The folder still holds "one", and remove refuses a folder that is not empty.
  EXPECT_FALSE(files.remove("a/b"));
  EXPECT_TRUE(files.remove("a/b/one"));
  EXPECT_EQ(files.read("a/b/one").message(), "no file: a/b/one");
}

TEST(DiskFiles, StayInsideTheirFolder) {
  TempFolder outer;
  outer.put("secret", "kept");
  outer.put("inner/file", "");
  DiskFiles inner(outer.pathOf("inner"));
  // The third path contains a zero byte. System calls would stop reading there and reach the
  // existing "file", so such a path has to be refused before it gets that far.
  for (const std::string& path : {"../secret"s, outer.pathOf("secret"), "file\0x"s}) {
    SCOPED_TRACE(path);
    EXPECT_FALSE(inner.read(path));
    EXPECT_FALSE(inner.write(path, ""));
    EXPECT_FALSE(inner.append(path, ""));
    EXPECT_FALSE(inner.openWrite(path));
    EXPECT_FALSE(inner.rename("file", path));
    EXPECT_FALSE(inner.remove(path));
  }
  EXPECT_TRUE(inner.list("..").empty());
}

// A link that leads to itself stands for all that can't be looked at.
TEST(GameFiles, CallNothingMissingThatTheyCannotLookAt) {
  // "away" points to itself, so looking inside it fails with an error that does not mean absence.
  // Both info and isMissing are false then, and a caller must not take the first for proof that a
  // save does not exist.
  TempGameFiles game;
  ASSERT_EQ(::symlink("away", game.saves.pathOf("away").c_str()), 0);
  for (FileStore* files : {static_cast<FileStore*>(&game.saves), static_cast<FileStore*>(&Files::game())}) {
    EXPECT_FALSE(files->info("away/save.lua") || files->isMissing("away/save.lua"));
    EXPECT_TRUE(files->isMissing("save.lua") && files->isMissing("../save.lua"));
  }
}

// Opening only remembers where the save folder would be, and the first write creates it. Reading
// prefers the package, so "both" still reads as packaged after it was saved, and the list names it
// once.
TEST(GameFiles, MakeTheSaveFolderOnTheFirstWrite) {
  TempFolder machine;
  machine.put("package/both", "packaged");
  // XDG_DATA_HOME has to be set before open, so that the save folder ends up inside the temporary
  // one.
  TempVariable data("XDG_DATA_HOME", machine.pathOf("data"));
  Files& files = Files::game();
  ASSERT_TRUE(files.open("player", machine.pathOf("package")));
  EXPECT_FALSE(machine.info("data"));
  ASSERT_TRUE(files.write("both", "saved"));
  ASSERT_TRUE(files.write("own", "saved"));
  EXPECT_EQ(machine.read("data/player/own").valueOr(""), "saved");
  EXPECT_EQ(files.read("both").valueOr(""), "packaged");
  EXPECT_EQ(files.whereIs("own"), files.saveFolder());
  EXPECT_THAT(files.list(""), ElementsAre("both", "own"));
  files.close();
  // After close there is neither a place to read from nor one to write to, so both calls fail.
  EXPECT_FALSE(files.read("own"));
  EXPECT_FALSE(files.write("own", ""));
}

// A mount at "mods/one" also makes "mods" appear as a folder, though no such folder exists on
// disk, and it vanishes with the last mount. A folder mounted first hides the same path in the zip
// until it is unmounted.
TEST(GameFiles, ShowMountsInTheirOrder) {
  TempGameFiles game;
  TempFolder machine;
  machine.put("pack.zip", ARCHIVE);
  machine.put("folder/in/a.txt", "plain");
  Files& files = Files::game();
  ASSERT_TRUE(files.mount(machine.pathOf("pack.zip"), "mods/one", Files::Order::last));
  EXPECT_EQ(files.read("mods/one/in/a.txt").valueOr(""), "zipped");
  EXPECT_EQ(files.info("mods")->type, FileInfo::Type::folder);
  EXPECT_THAT(files.list("mods"), ElementsAre("one"));
  EXPECT_THAT(files.list("mods/one"), ElementsAre("in"));
  ASSERT_TRUE(files.mount(machine.pathOf("folder"), "mods/one", Files::Order::first));
  EXPECT_EQ(files.read("mods/one/in/a.txt").valueOr(""), "plain");
  ASSERT_TRUE(files.unmount(machine.pathOf("folder")));
  EXPECT_EQ(files.read("mods/one/in/a.txt", 3).valueOr(""), "zip");
  // The arguments are the number of bytes and the starting position: 2 bytes from position 1 of
  // "zipped" are "ip".
  EXPECT_EQ(files.read("mods/one/in/a.txt", 2, 1).valueOr(""), "ip");
  // Starting beyond the end is a successful read of nothing. The fallback "failed" would show up
  // if it were an error.
  EXPECT_EQ(files.read("mods/one/in/a.txt", 2, 100).valueOr("failed"), "");
  ASSERT_TRUE(files.unmount(machine.pathOf("pack.zip")));
  EXPECT_FALSE(files.info("mods"));
  EXPECT_FALSE(files.mount(machine.pathOf("folder/in/a.txt"), "", Files::Order::last)) << "no archive";
}

// Reads of two files alternate, and the positions go forward, repeat and step back. Each read has
// to deliver its own piece, even if the archive keeps a position or unpacked data from the read
// before.
TEST(FileSource, GivesEachPieceOfAnArchivesFilesWhoeverElseReads) {
  const std::string letters = "abcdefgh", digits = "01234567";
  const auto archive = *FileSource::archiveIn(zipOf({{"letters", letters}, {"digits", digits}}));
  for (const size_t from : {0, 2, 4, 4, 1, 6}) {
    EXPECT_EQ(archive->read("letters", 2, from).valueOr(""), letters.substr(from, 2));
    EXPECT_EQ(archive->read("digits", 3, from / 2).valueOr(""), digits.substr(from / 2, 3));
  }
}

// A mod folder may itself be a link to a place elsewhere, and links that stay inside the mod work.
// A link inside a mod that leads out of it is treated as if nothing were there, even when it ends
// in another mod.
TEST(GameFiles, ShowALinkedModButNoLinkThatLeadsOutOfOne) {
  TempGameFiles game;
  TempFolder machine;
  machine.put("secret", "mine");
  machine.put("work/main.lua", "code");
  machine.put("work-2/main.lua", "another");
  ASSERT_TRUE(game.saves.createFolder("mods/a"));
  game.saves.put("mods/b/main.lua", "other");
  const auto link = [&](const std::string& to, const char* from) {
    ASSERT_EQ(::symlink(to.c_str(), game.saves.pathOf(from).c_str()), 0);
  };
  link(machine.pathOf("work"), "mods/linked");
  link("main.lua", "mods/linked/again.lua");
  // "alike" leads to `work-2`, whose path begins with that of `work`. Comparing the paths as plain
  // text would take it for a part of the linked mod.
  for (const auto& [name, to] : {std::pair{"secret", machine.pathOf("secret")},
                                 {"folder", machine.pathOf("")},
                                 {"neighbour", "../b"},
                                 {"alike", machine.pathOf("work-2")}}) {
    link(to, (std::string("mods/linked/") + name).c_str());
    link(to, (std::string("mods/a/") + name).c_str());
  }
  Files& files = Files::game();
  EXPECT_EQ(files.read("mods/linked/main.lua").valueOr(""), "code");
  EXPECT_EQ(files.read("mods/linked/again.lua").valueOr(""), "code");
  // The same folders are also spelled with "./" and doubled slashes, since a check that looks only
  // at the start of the path would miss those.
  for (const std::string mod : {"mods/a/", "mods/linked/", "./mods/a/", "mods//./linked/"})
    for (const char* path : {"secret", "folder/secret", "neighbour/main.lua", "alike/main.lua"}) {
      EXPECT_FALSE(files.read(mod + path)) << mod << path;
      EXPECT_FALSE(files.info(mod + path)) << mod << path;
    }
  EXPECT_THAT(files.list("mods/a/folder"), testing::IsEmpty());
}

// The imported folder lies over "data" without replacing it: "maps" comes from the import while
// "other" still shows through. Unmounting brings the old file back, and a source that does not
// exist is refused.
TEST(GameFiles, ShowAFolderAtAnotherPlace) {
  TempGameFiles game;
  game.saves.put("oxa/data/maps", "imported");
  game.saves.put("data/maps", "old");
  game.saves.put("data/other", "old");
  Files& files = Files::game();
  ASSERT_TRUE(files.mountWithin("oxa/data", "data"));
  EXPECT_EQ(files.read("data/maps").valueOr(""), "imported");
  EXPECT_EQ(files.read("data/other").valueOr(""), "old");
  ASSERT_TRUE(files.unmountWithin("oxa/data", "data"));
  EXPECT_EQ(files.read("data/maps").valueOr(""), "old");
  EXPECT_FALSE(files.mountWithin("tulm/data", "data"));
}

}  // namespace
}  // namespace kirvane
