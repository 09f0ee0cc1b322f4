/*
 * Runs a mod's Lua recipe over a tiny generated picture and checks what it writes, when it runs
 * again and how it fails. The tests go through load, which stores a recipe, runs the transform and
 * returns what was heard from the event and the error feed. The recipe and the stamp stay on the
 * disk between loads, so the order of calls within a test matters. An empty answer means that
 * nothing ran and nothing failed.
 */
#include "ModSession.h"
#include "hooks/EventBus.h"
#include "hooks/HookBus.h"
#include "hooks/Runtime.h"
#include "import/CacheContract.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

struct TransformTest : ModServicesTest {
  TransformTest() {
    PixelData greys(5, 1);
    // The reds are 255, 170, 85 and 0, one for each of the four shades that recolor maps, lightest
    // first. The fifth pixel stays untouched and shows how a transparent one is treated.
    for (int x = 0; x < 4; x++) greys.set(x, 0, {static_cast<uint8_t>(255 - 85 * x), 0, 0, 200});
    disk.put("assets/generated/front/a.png", greys.encodePng());
    session.manifest("demo").assetsTransforms = "art.lua";
    Runtime::install(events, std::make_shared<HookBus>(), Table::make());
    // The listener holds a pointer to this fixture, which is why the destructor resets the runtime
    // that was given the bus.
    events->on("assets.transformed", Function([this](const Values& given) {
                 heard += spelled(Table(given[0]).get("count"_n));
                 return Values{};
               }));
  }
  ~TransformTest() override { Runtime::reset(); }

  // The count of the event and the lines of the feed, where there are any.
  std::string load(const std::string& recipe) {
    // An empty recipe leaves the file on the disk as it is, so the same recipe can be loaded again
    // without repeating it.
    if (!recipe.empty()) disk.put("mods/demo/art.lua", recipe);
    session.services().runTransform(session.manifest("demo"));
    while (session.errors.length() > 0) heard += session.errors.remove(1).text();
    // Emptied on return, so each load reports only its own run.
    return std::exchange(heard, "");
  }
  PixelData derived(const std::string& name) { return *PixelData::decode(disk.text("save/mod-derived/demo/" + name)); }

  std::shared_ptr<EventBus> events = std::make_shared<EventBus>();
  std::string heard;
};

TEST_F(TransformTest, ARecipeMakesPicturesFromTheCache) {
  // The first assertion holds the recipe to its sandbox: it can look into the cache through ctx
  // but has no require, io, load, setmetatable or print. The later getPixel still finds 1, because
  // recolor returns a new picture and leaves its source alone. The final true of blit mirrors the
  // picture.
  EXPECT_EQ(load(R"(return function(ctx)
    assert(ctx.exists('./front/a.png') and not ctx.exists('b.png') and not (require or io or load or setmetatable or print))
    local greys = ctx.readImage('front/a.png')
    local colored = ctx.recolor(greys, {{1, 2, 3}, {4, 5, 6}, {7, 8, 9}, {10, 11, 12}})
    assert(greys:getPixel(0, 0) == 1)
    local sheet = ctx.matte(ctx.blank(7, 1, 1, 1, 1, 1))
    ctx.blit(sheet, colored, 1, 0, nil, nil, nil, nil, true)
    assert(ctx.writeImage(sheet, 'front/a.png') == 'save/mod-derived/demo/front/a.png')
  end)"),
            "1");
  // The five pixels land at x = 1 in mirrored order: the transparent one first, then the colours
  // from darkest to lightest. The white pixels at both ends are the sheet's own, made transparent
  // by matte.
  EXPECT_THAT(
      derived("front/a.png").pixels(),
      testing::ElementsAre(Pixel{255, 255, 255, 0}, Pixel{0, 0, 0, 0}, Pixel{10, 11, 12, 200}, Pixel{7, 8, 9, 200},
                           Pixel{4, 5, 6, 200}, Pixel{1, 2, 3, 200}, Pixel{255, 255, 255, 0}));
}

// A run reports "0" because it writes no picture, while a skipped run reports nothing at all. The
// stamp joins the import marker and a hash of the recipe, so one added blank is enough for another
// run.
TEST_F(TransformTest, ItRunsAgainForAnotherRecipeImportOrEdition) {
  const std::string recipe = "return function() end";
  // Setting the edition comes first, as it decides the directory that the marker is written to.
  const auto import = [&](const char* edition, const char* marker) {
    disk.put(GameVersion::set(edition).cachePrefix + "rom-cache.complete", marker);
  };
  EXPECT_EQ(load(recipe), "0");
  EXPECT_EQ(load(recipe), "");
  EXPECT_THAT(disk.text("save/mod-derived/demo/.stamp"), testing::MatchesRegex("no-cache\\|[0-9a-f]{8}"));
  EXPECT_EQ(load(recipe + " "), "0");
  import("corsel", "first");
  EXPECT_EQ(load(""), "0");
  import("oxa", "second");
  EXPECT_EQ(load(""), "0");
  EXPECT_EQ(load(""), "");
}

TEST_F(TransformTest, AFailureIsListedOnceAndTriedAgain) {
  const std::string failed = "demo: asset transform failed: ";
  // The rows build on each other. The first finds no recipe on the disk, and the fourth, being
  // empty, runs "return 5" once more: a failure leaves no stamp behind, so it is tried and
  // reported again. The expected lines contain no count, so a failed run sends no event.
  const std::pair<std::string, std::string> cases[] = {
      {"", "demo: assets_transforms unreadable: art.lua"},
      {"\x1bLJ", "demo: assets_transforms: mods/demo/art.lua: asset transforms must be Lua source, not bytecode"},
      {"return 5", failed + "assets_transforms must return a function(ctx)"},
      {"", failed + "assets_transforms must return a function(ctx)"},
      {"return function(c) c.readImage('../x') end", failed + "source path must stay inside its root, got \"../x\""},
      {"return function(c) c.writeImage(c.blank(1, 1), '/x') end",
       failed + "derived path must stay inside its root, got \"/x\""},
      {"return function(c) c.recolor(c.blank(1, 1), {{0, 0, 0}}) end",
       failed + "recolor needs 4 colors, lightest first"},
  };
  for (const auto& [recipe, line] : cases) EXPECT_EQ(load(recipe), line);
}

}  // namespace
}  // namespace kirvane
