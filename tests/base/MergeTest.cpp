/*
 * Checks how a patch table is laid over a record: nested tables merge key by key, while lists are
 * replaced or extended depending on the semantics. Special keys add items and a marker removes
 * keys. The record is changed in place and returned, and nothing of the patch may end up shared
 * with it. Copying has to cope with tables that contain themselves.
 */
#include "base/Merge.h"

#include <gtest/gtest.h>

#include "base/Logger.h"
#include "support/Lua.h"

namespace kirvane {
namespace {

constexpr auto RECORD = Merge::Semantics::record, DEEP = Merge::Semantics::deep;

TEST(Merge, LaysAPatchOverARecord) {
  struct Case {
    const char *record, *patch;
    Merge::Semantics semantics;
    const char *merged, *warning = "";
  };
  // A list in the patch replaces the old list under RECORD and is appended under DEEP, so {1, 2}
  // and {3} give {3} or {1, 2, 3}. An empty patch table changes nothing, and {[3] = 9} is no list
  // but sets that one item.
  for (const Case& c : std::vector<Case>{
           {"{a = {1}}", "{a = {}}", RECORD, "{a = {1}}"},
           {"{a = {b = 1, c = 2}}", "{a = {c = false}}", RECORD, "{a = {b = 1, c = false}}"},
           {"{a = {1, 2}}", "{a = {3}}", RECORD, "{a = {3}}"},
           {"{a = {1, 2}}", "{a = {3}}", DEEP, "{a = {1, 2, 3}}"},
           {"{1, 2}", "{3}", RECORD, "{3}"},
           {"{a = {1, 2, 3}}", "{a = {[3] = 9}}", RECORD, "{a = {1, 2, 9}}"},
           {"{a = 5}", "{a = {__append = {1}}}", RECORD, "{a = {1}}"},
           {"{3, 4}", "{__prepend = {1, 2}, __append = {5}}", RECORD, "{1, 2, 3, 4, 5}"},
           {"{a = {b = 1}}", "{a = {3}}", DEEP, "{a = {3}}", "merge: a: list replaces dictionary"},
           {"{a = 'x'}", "{a = {b = 1}}", RECORD, "{a = {b = 1}}", "merge: a: table replaces string"},
           {"{a = {}}", "{a = 1}", RECORD, "{a = 1}", "merge: a: number replaces table"},
       }) {
    SCOPED_TRACE(c.patch);
    // Leaves a known last line in the log; if the merge warns of nothing, "quiet" is still the
    // last one.
    Logger::info("quiet");
    EXPECT_EQ(spelled(Merge::deepMerge(literal(c.record), literal(c.patch), c.semantics)), spelled(literal(c.merged)));
    EXPECT_TRUE(Logger::history().back().ends_with(*c.warning ? c.warning : "quiet")) << Logger::history().back();
  }
}

TEST(Merge, TakesAwayMarkedKeysAndSharesNothingWithThePatch) {
  Table record = literal("{gone = 1}"), patch = literal("{rows = {{}}}");
  patch.set("gone"_n, Merge::DELETE());
  // The copy must keep DELETE as the same marker, or the key would be set to a copy of it instead
  // of removed.
  EXPECT_TRUE(Merge::deepMerge(record, Merge::deepCopy(patch)).is(record));
  EXPECT_TRUE(record.get("gone"_n).absent());
  Merge::deepMerge(record, patch);
  // The record has no "water" yet, so markers and __append inside a wholly new branch must be
  // resolved as well, not copied as they are.
  Table deeper = literal("{water = {slots = {__append = {{level = 5}}}, rows = {{__prepend = {1}}}}}");
  deeper.table("water"_n).set("gone"_n, Merge::DELETE());
  EXPECT_EQ(spelled(Merge::deepMerge(Table::make(), deeper)),
            spelled(literal("{water = {slots = {{level = 5}}, rows = {{1}}}}")));
  EXPECT_FALSE(record.table("rows"_n).get(1).is(patch.table("rows"_n).get(1)));
}

TEST(Merge, KeepsCyclesAndSharedTables) {
  // t holds itself and holds s twice, so a copy needs to remember which tables it has already
  // made. Functions are taken over, not copied.
  const Table original = literal("(function(t, s) t.self, t.a, t.b, t.run = t, s, s, print return t end)({}, {})");
  const Table copy = Merge::deepCopy(original);
  EXPECT_TRUE(copy.get("self"_n).is(copy));
  EXPECT_TRUE(copy.get("a"_n).is(copy.get("b"_n)));
  EXPECT_FALSE(copy.get("a"_n).is(original.get("a"_n)));
  EXPECT_TRUE(copy.get("run"_n).is(original.get("run"_n)));
  // Merging one cyclic table into another must come to an end.
  EXPECT_TRUE(Merge::deepMerge(copy, original).is(copy));
}

}  // namespace
}  // namespace kirvane
