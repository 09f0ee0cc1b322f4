/*
 * Tests a single registry apart from the others. It keeps the writes with their owners and folds
 * them over the base table when a record is read, without changing the base or what the mods
 * passed in. How writes combine depends on the spec: plain records merge field by field, deep ones
 * also join their lists, and compose registries keep the contributions apart as an ordered chain.
 * Only storeIn() puts results into the base.
 */
#include "mods/content/Registry.h"

#include <gmock/gmock.h>

#include "Content.h"
#include "base/Object.h"
#include "support/Raised.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using Verb = Registry::Verb;
using Semantics = RegistrySpec::Semantics;

// "source" sits among the records in some of the base tables below, but is no record: writing to
// it is refused and each() leaves it out.
const RegistrySpec RECORDS = {.name = "things", .reservedIds = {"source"}};
// Here registering an id that exists adds to it instead of being refused.
const RegistrySpec DEEP = {.name = "rules", .semantics = Semantics::deep};
const RegistrySpec CHAINS = {.name = "chains", .semantics = Semantics::compose};

// The value is Lua source, evaluated by written(). The default suits verbs that take no value, and
// also serves to test those that require one.
struct Write {
  Verb verb;
  const char* value = "nil";
};

// The lambda holds a handle to the caller's table, so the registry and the test see the same one.
Registry over(const RegistrySpec& spec, const Table& base) {
  return Registry(spec, [base] { return base; });
}

TEST(Registry, FoldsWritesOverTheDatasetAndChangesNeither) {
  struct Case {
    // A reference is enough, since the specs are constants that outlive the cases.
    const RegistrySpec& spec;
    std::vector<Write> writes;
    const char* value;
  };
  // A patch replaces a list in a plain record but extends it in a deep one, so the rows x, y and z
  // add up only there. DELETE inside a patch takes a field away, and as the whole value it leaves
  // nothing. A patch after a removal starts from nothing: {m = 3, n = DELETE} gives {m = 3}. A
  // patch that is no table, like 7, replaces the record.
  for (const Case& c : std::vector<Case>{
           {RECORDS, {{Verb::patch, "{n = 2, rows = {'y'}}"}}, "{n = 2, rows = {'y'}}"},
           {RECORDS, {{Verb::patch, "{n = DELETE}"}, {Verb::patch, "{m = 3}"}}, "{m = 3, rows = {'x'}}"},
           {RECORDS, {{Verb::override, "{a = {b = 1}}"}, {Verb::patch, "{a = {c = 2}}"}}, "{a = {b = 1, c = 2}}"},
           {RECORDS, {{Verb::patch, "7"}}, "7"},
           {RECORDS, {{Verb::override, "false"}}, "false"},
           {RECORDS, {{Verb::override, "DELETE"}}, "nil"},
           {RECORDS, {{Verb::remove}, {Verb::register_, "{m = 3}"}}, "{m = 3}"},
           {RECORDS, {{Verb::remove}, {Verb::patch, "{m = 3, n = DELETE}"}}, "{m = 3}"},
           {DEEP,
            {{Verb::register_, "{rows = {'y'}}"}, {Verb::register_, "{m = 3, rows = {'z'}}"}},
            "{n = 1, m = 3, rows = {'x', 'y', 'z'}}"},
           {DEEP, {{Verb::patch, "{rows = {'y'}}"}, {Verb::override, "{rows = {'z'}}"}}, "{rows = {'z'}}"},
       }) {
    const Table base = literal("{A = {n = 1, rows = {'x'}}}");
    const std::string before = spelled(base);
    Registry registry = over(c.spec, base);
    // Kept so that the first payload can be compared afterwards. In the third case {a = {b = 1}}
    // must not have gained the c = 2 that was merged over it.
    Values payloads;
    for (const Write& write : c.writes) {
      registry.get("A");  // what was read before must not stick
      registry.write(write.verb, "A", payloads.emplace_back(written(write.value)), "mod");
    }
    EXPECT_EQ(spelled(registry.get("A")), spelled(written(c.value)));
    EXPECT_EQ(spelled(base), before);
    EXPECT_EQ(spelled(payloads[0]), spelled(written(c.writes[0].value)));
  }
}

TEST(Registry, RefusesAWriteAndKeepsNothingOfIt) {
  struct Case {
    const RegistrySpec& spec;
    const char* id;
    Write write;
    const char* message;
  };
  // B is not in the base, so those cases fail for the missing value and not for a clash.
  for (const Case& c : std::vector<Case>{
           {RECORDS, "A", {Verb::register_, "{}"}, "things already registered: A"},
           {RECORDS, "B", {Verb::register_}, "things value is required for B"},
           {RECORDS, "B", {Verb::override}, "things value is required for B"},
           {RECORDS, "B", {Verb::patch}, "things patch value is required for B"},
           {RECORDS, "", {Verb::remove}, "things id is required"},
           {RECORDS, "source", {Verb::register_, "{}"}, "things id is reserved engine metadata: source"},
           {CHAINS, "A", {Verb::patch, "{}"}, "chains: patch is not supported on compose registries"},
       }) {
    Registry registry = over(c.spec, literal("{A = {}, source = 'ROM'}"));
    EXPECT_EQ(raised([&] { registry.write(c.write.verb, c.id, written(c.write.value), "mod"); }), c.message);
    // Checked after the error, so a refused write must not even leave its id behind.
    EXPECT_THAT(registry.writtenIds(), ElementsAre());
  }
  EXPECT_EQ(raised([] { Registry(RECORDS).chain("A"); }), "things: chain is compose-only");
}

TEST(Registry, FrozenItStillHandsOutTheRecordsThemselves) {
  const Table base = literal("{A = {n = 1}, B = {n = 1}}");
  Registry registry = over(RECORDS, base);
  registry.patch("B", literal("{m = 1}"), "mod");
  registry.freeze();
  EXPECT_EQ(raised([&] { registry.remove("A", "mod"); }), "things: content is frozen after load");
  // A record nobody wrote to is handed out as the base's own table, not as a copy.
  EXPECT_TRUE(registry.get("A").is(base.get("A"_n)));
  // Still allowed after the freeze. The merged B goes into the base, and get() must then return
  // that same table, so that there are not two versions of the record.
  registry.storeIn(base);
  EXPECT_TRUE(registry.get("B").is(base.get("B"_n)));
}

TEST(Registry, RollsBackOneOwnerAndKeepsThePlacesOfIds) {
  Registry registry = over(RECORDS, literal("{A = {n = 1}, B = {n = 1}}"));
  registry.register_("NEW", literal("{}"), "bad");
  registry.patch("A", literal("{good = true}"), "good");
  registry.patch("A", literal("{n = 2}"), "bad");
  registry.remove("B", "bad");
  // A and NEW. B has been removed and no longer counts, though the base still has it.
  EXPECT_EQ(registry.each().size(), 2);
  EXPECT_EQ(registry.ownerOf("A"), "bad");

  registry.rollback("bad");
  // Only the patch by "bad" is gone: n is back to the base's 1, while the earlier patch by "good"
  // still applies.
  EXPECT_EQ(spelled(registry.get("A")), spelled(literal("{n = 1, good = true}")));
  EXPECT_EQ(registry.ownerOf("A"), "good");
  EXPECT_TRUE(registry.has("B"));
  EXPECT_THAT(registry.ids(), ElementsAre("A", "B"));
  EXPECT_THAT(registry.writtenIds(), ElementsAre("A"));

  registry.register_("NEW", literal("{}"), "later");
  // NEW was written before A and then rolled back. Its place was kept, so it comes first again
  // although it is now the later write.
  EXPECT_THAT(registry.writtenIds(), ElementsAre("NEW", "A"));
}

TEST(Registry, ListsAndStoresWhatHasAValue) {
  const Table base = literal("{A = 1, B = 2, source = 'ROM'}");
  Registry registry = over(RECORDS, base);
  registry.remove("A", "mod");
  registry.register_("C", 3, "mod");
  // A is removed and "source" reserved, so neither is listed. A registered id follows those from
  // the base.
  EXPECT_THAT(registry.each(), ElementsAre(testing::Key("B"), testing::Key("C")));
  // Storing also deletes: A must vanish from the base, while the reserved "source" is left as it
  // was.
  registry.storeIn(base);
  EXPECT_EQ(spelled(base), spelled(literal("{B = 2, C = 3, source = 'ROM'}")));
}

TEST(Registry, ChainsContributionsByPriorityAndThenByOrder) {
  const Write plain = {Verb::register_, "{}"}, high = {Verb::register_, "{priority = 5}"};
  struct Case {
    std::vector<Write> writes;  // by the mods "a", "b", ...
    // One letter per contribution, in the order the chain should have.
    const char* owners;
    bool replacesBase = false;
  };
  // Higher priority goes first, and equal ones keep the order of writing. In the second case a has
  // -1, c has 5, and b and d count as 0, since 0/0 is no usable priority: "cbda". An override or
  // removal drops what came before it and sets replacesBase, but later contributions still join.
  for (const Case& c : std::vector<Case>{
           {{high, plain, high}, "acb"},
           {{{Verb::register_, "{priority = -1}"}, {Verb::register_, "{priority = 0/0}"}, high, plain}, "cbda"},
           {{plain, {Verb::register_, "{priority = 'nan'}"}, {Verb::register_, "f"}, high}, "dabc"},
           {{high, {Verb::override, "{}"}, high}, "cb", true},
           {{high, {Verb::remove}, plain}, "c", true},
           {{high, {Verb::remove}}, "", true},
           {{high, {Verb::register_, "DELETE"}}, "", true},
       }) {
    Registry registry(CHAINS);
    std::string owner = "a", owners;
    for (const Write& write : c.writes) {
      registry.write(write.verb, "MAP", written(write.value), owner);
      // Moves on to the next letter, so each write has an owner of its own.
      owner[0]++;
    }
    const Registry::ComposeChain chain = registry.chain("MAP");
    for (const Registry::Contribution& contribution : chain.contributions) owners += contribution.owner;
    EXPECT_EQ(owners, c.owners);
    EXPECT_EQ(chain.replacesBase, c.replacesBase) << c.owners;
    // get() gives the value of the first contribution in the chain, or nil when none is left.
    EXPECT_TRUE(registry.get("MAP").is(owners.empty() ? Value() : chain.contributions[0].value));
  }
}

TEST(Registry, APatchedRecordKeepsItsPictures) {
  static thread_local const ObjectClass picture({});
  // Objects, not plain tables, so a merge that copied fields would lose their identity. The checks
  // therefore use is() and not the spelled form.
  const Object front(picture), back(picture), newBack(picture);
  Registry registry(RECORDS);
  registry.register_("A", Table::make({{"front"_n, front.face()}, {"back"_n, back.face()}}), "one");
  registry.patch("A", Table::make({{"back"_n, newBack.face()}}), "other");
  EXPECT_TRUE(Table(registry.get("A")).get("front"_n).is(front.face()));
  EXPECT_TRUE(Table(registry.get("A")).get("back"_n).is(newBack.face()));

  // A table patched over an object must take its place. Merging into the object would write width
  // into the first mod's picture, which the last check rules out.
  registry.patch("A", literal("{front = {width = 8}}"), "third");
  EXPECT_EQ(spelled(Table(registry.get("A")).get("front"_n)), spelled(literal("{width = 8}")));
  EXPECT_TRUE(front.face().empty());
}

}  // namespace
}  // namespace kirvane
