/*
 * Checks which file a generated picture is taken from, how long a loaded image lives and what
 * registered caches are told. The fixture keeps the files in memory, and the installed loader
 * supplies the list of mod folders that Assets::resolve searches.
 */
#include "support/RenderTest.h"

namespace kirvane {
namespace {

using Pictures = RenderTest;
const std::string TREE = "assets/generated/tree.png";

TEST_F(Pictures, ComeFromTheLastModThatOverridesThemBeforeAnyDerivedArt) {
  struct Case {
    std::vector<std::string> present;
    std::string expected;
  };
  const std::string first = "mods/a/overrides/tree.png", last = "mods/b/overrides/tree.png";
  const std::string firstDerived = "save/mod-derived/early/tree.png", lastDerived = "save/mod-derived/late/tree.png";
  Assets::installLoader([] { return std::vector<ModFolder>{{"early", "mods/a"}, {"late", "mods/b"}}; });
  // An override in any mod beats derived art, even that of a later mod, as the third case shows;
  // within either kind the last mod wins. Overrides are found by the mod's folder, derived art by
  // its id.
  for (const Case& c : {Case{{}, TREE}, Case{{first, last}, last}, Case{{first, lastDerived}, first},
                        Case{{firstDerived, lastDerived}, lastDerived}}) {
    files = {};
    for (const std::string& path : c.present) put(path, PixelData(1, 1));
    EXPECT_EQ(Assets::resolve(TREE), c.expected);
    EXPECT_EQ(Assets::resolve("tree.png"), "tree.png");
  }
  Assets::installLoader();
  EXPECT_EQ(Assets::resolve(TREE), TREE);
}

TEST_F(Pictures, AreSharedUntilInvalidatedAndFreedOnlyWithTheSession) {
  put(TREE, PixelData(2, 2));
  const Image before = Assets::image(TREE);
  EXPECT_EQ(Assets::image(TREE), before);
  Assets::invalidate();
  const Image after = Assets::image(TREE);
  EXPECT_NE(after, before);
  EXPECT_EQ(before.width(), 2);
  Assets::releaseSession();
  EXPECT_THROW(after.width(), Error);
}

TEST_F(Pictures, RaiseWhenMissingOrDamaged) {
  EXPECT_THROW(Assets::image(TREE), Error);
  put(TREE, "no picture");
  EXPECT_THROW(Assets::imageData(TREE), Error);
  put(TREE, PixelData(2, 2));
  EXPECT_TRUE(Assets::image(TREE));
}

TEST_F(Pictures, TellEveryCacheTheOneThingThatHappenedEvenBehindOneThatFails) {
  const auto heard = std::make_shared<std::string>();
  const auto fails = [armed = std::weak_ptr(heard)] {
    if (!armed.expired()) throw Error("broken");
  };
  const auto says = [weak = std::weak_ptr(heard)](char letter) {
    return [=] {
      if (const auto text = weak.lock()) *text += letter;
    };
  };
  // The first cache throws on both events, yet the second must still hear them. Its letters i, r,
  // i stand for invalidate, release and the invalidation that a change of loader brings. Weak
  // pointers make the callbacks do nothing once this test has ended.
  Assets::registerCache({fails, fails});
  Assets::registerCache({says('i'), says('r')});
  Assets::invalidate();
  Assets::releaseSession();
  Assets::installLoader();
  EXPECT_EQ(*heard, "iri");
}

}  // namespace
}  // namespace kirvane
