/*
 * Checks the views of a dataset that mods read through DatasetViews, which serves them from the
 * cache files of an edition. One test opens the practice caches on the disk and compares their
 * records with the datasets themselves. The SmallCache tests build a tiny cache in memory, open
 * it, and then evaluate Lua expressions on the last view that opened while the files below it
 * change, vanish or go bad. Refusals show in two places: as the second value that opening gives,
 * and as lines in the log.
 */
#include <gmock/gmock.h>

#include "base/ModCode.h"
#include "import/CacheContract.h"
#include "import/CacheLayout.h"
#include "mods/api/DatasetViews.h"
#include "mods/content/Registries.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/Practice.h"
#include "support/Raised.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

// The source follows a `local` statement, so it may be several statements and needs its own
// `return`. Only its first result comes back.
Value run(const std::string& source, const Value& view) {
  return ModCode::run(Function::compile("local view = ... " + source, "=test"), {view})[0];
}

TEST(DatasetViews, ServeEveryRecordOfThePracticeEditions) {
  const Table running = practice::dataset();
  // Spelled out before any view is opened, to show at the end that reading other editions leaves
  // the running dataset as it was.
  const std::string before = spelled(running);
  must(GameVersion::readRevisions(Files::game()));
  DiskFiles cache(practice::cacheFolder());
  DatasetViews views(cache);
  const LogWatch log;
  for (const char* edition : {"oxa", "orvo"}) {
    const Table data = practice::dataset(edition), view(views.open(edition)[0]);
    ASSERT_FALSE(view.absent());
    Registries extracted(view.get("generation"_n).integer(), data);
    for (const auto& [name, registry] : extracted.byName()) {
      // The Lua loop starts from '' and asserts that each id is greater than the last, so records
      // must come in strictly rising order.
      const Table served(run("local all, last = {}, '' for id, record in view.content." + name +
                                 ":each() do assert(id > last) all[id], last = record, id end return all",
                             view));
      for (const auto& [id, record] : registry.each())
        EXPECT_EQ(spelled(served.get(id)), spelled(record)) << edition << " " << name << " " << id;
    }
    // `each()()` takes one step of the walk, so a nil id means that the registry is empty.
    const bool hasPhone = run("local id = view.content.phone_contacts:each()() return id ~= nil", view).isTrue();
    EXPECT_EQ(hasPhone, edition == std::string("orvo"));
    EXPECT_FALSE(views.open(edition)[0].absent());
  }
  EXPECT_THAT(log.lines(), testing::Not(testing::Contains(testing::HasSubstr("dataset "))));
  EXPECT_EQ(spelled(running), before);
  GameVersion::set("oxa");
}

// A cache with nothing in it but two texts.
class SmallCache : public testing::Test {
 protected:
  // Each required file starts as an empty table, and the marker is made for this edition and its
  // hash. Only then does the text module get its two entries, with the keys out of order.
  SmallCache() {
    practice::mount();
    must(GameVersion::readRevisions(Files::game()));
    const EditionRecord& edition = *GameVersion::info("oxa");
    for (const std::string& path : CacheContract::requiredFiles(edition, true)) must(cache.write(path, "return {}"));
    must(cache.write(MARKER_PATH, CacheContract::markerFor(edition, edition.sha1())));
    write("text", R"(return {B = "b", A = "a"} -- generated)");
  }
  void write(const std::string& module, std::string_view text) { must(cache.write(modulePath(module), text)); }
  // A refused opening leaves `view` as it was, so a test can go on reading the older view.
  std::string open() {
    const Values answer = views->open("oxa");
    if (!answer[0].absent()) view = answer[0];
    return answer[1].text("opened");
  }
  std::string read(const std::string& expression) { return run("return " + expression, view).shown(); }

  // Declared before the cache and the views because both are built on it, and so it also outlives
  // them.
  MemoryStore files;
  CacheFs cache{"oxa/", files};
  std::optional<DatasetViews> views{files};
  Value view;
};

TEST_F(SmallCache, IsServedAsCopiesOfPlainData) {
  EXPECT_EQ(views->open("other")[1].text(), "unknown_version");
  EXPECT_EQ(views->open("tulm")[1].text(), "not_imported");
  ASSERT_EQ(open(), "opened");
  // The write lands in a copy: the next `get` shows the old move again.
  run("view.content.constants:get('hmMoves')[1] = 'CHANGED'", view);
  EXPECT_EQ(read("view.content.constants:get('hmMoves')[1]"), "CUT");
  EXPECT_EQ(read("view.content.text:has('A') and not view.content.text:has(5)"), "true");
  EXPECT_EQ(read("view.content.commands:has('show_text') or view.content.commands:each()()"), "nil");
  EXPECT_EQ(read("view.content.scripts == view.content.map_scripts"), "true");
}

TEST_F(SmallCache, IsFollowedAsItChanges) {
  open();
  EXPECT_EQ(read("view.content.text:get('A')"), "a");
  write("text", R"(return {A = "new"})");
  EXPECT_EQ(read("view.content.text:get('A')"), "new");

  const std::string marker = *cache.read(MARKER_PATH);
  must(cache.remove(MARKER_PATH));
  // The `or` makes both calls run, and neither may raise once the marker is gone.
  EXPECT_EQ(read("view.content.text:get('A') or view.assets:path('../x')"), "nil");
  must(cache.write(MARKER_PATH, marker));
  // A view that has lost its cache stays empty even when the marker returns; only a new opening
  // reads again. The reads in between log the loss once.
  EXPECT_EQ(read("view.content.text:get('A')"), "nil");
  EXPECT_EQ(timesLogged("dataset oxa unavailable: "), 1);
  EXPECT_EQ(open(), "opened");
  EXPECT_EQ(read("view.content.text:get('A')"), "new");
  views.reset();
  EXPECT_EQ(read("view.content.text:get('A')"), "nil");
}

TEST_F(SmallCache, IsRejectedWholeUntilTheFileAtFaultChanges) {
  for (const auto& [module, reason] : std::initializer_list<std::pair<const char*, const char*>>{
           {"return os.exit()", "items: "},
           {R"(return {A = {id = "A", name = "A", price = 1}, B = {id = "B"}})", "invalid items record: items.B"}}) {
    write("items", module);
    ASSERT_EQ(open(), "opened");
    // The bad module goes unnoticed until something asks for items. From then on the whole view is
    // empty, texts included, and opening is refused until items is written anew, as the next round
    // does.
    EXPECT_EQ(read("view.content.text:get('A')"), "a");
    EXPECT_EQ(read("view.content.items:each()() or view.content.text:get('A')"), "nil");
    EXPECT_EQ(timesLogged(std::string("dataset oxa cache rejected: ") + reason), 1);
    EXPECT_EQ(open(), "invalid_cache");
  }
  write("items", std::string((8 << 20) + 1, ' '));
  EXPECT_EQ(open(), "invalid_cache");
  EXPECT_EQ(timesLogged("cache rejected: items: size limit"), 1);
  // Six modules of 8 MiB each keep within the limit for one file, but their 48 MiB together exceed
  // the limit for all.
  for (const char* module : {"items", "moves", "maps", "font", "field", "sprites"})
    write(module, std::string(8 << 20, ' '));
  EXPECT_EQ(open(), "invalid_cache");
  EXPECT_EQ(timesLogged("cache rejected: aggregate size limit"), 1);
}

TEST_F(SmallCache, GivesPathsOfItsGeneratedPicturesOnly) {
  must(cache.write("assets/generated/title/x.png", "12345"));
  open();
  EXPECT_EQ(read("view.assets:path('assets/generated/title/x.png')"), "oxa/assets/generated/title/x.png");
  // A folder has no info, so the `or` moves on to the file, whose five bytes give the size.
  EXPECT_EQ(read("view.assets:info('assets/generated/title') or view.assets:info('assets/generated/title/x.png').size"),
            "5");
  // The paths are pasted in as Lua source, which is why nil needs no quotes. The four backslashes
  // become two in Lua and one in the path.
  for (const auto& [path, refusal] : std::initializer_list<std::pair<std::string, const char*>>{
           {"nil", "dataset asset path is required"},
           {"'assets/generated/a\\\\b'", "dataset asset path must be a generated relative path"},
           {"'saves/x'", "dataset assets are limited to assets/generated/"},
           {"'assets/generated/..'", "dataset asset path may not traverse directories"}})
    EXPECT_EQ(raised([&] { read("view.assets:info(" + path + ")"); }), refusal);
}

}  // namespace
}  // namespace kirvane
