/*
 * Boots a Gen 2 practice game with mods and compares what its rules answer with the plain game.
 * whatThePlayerMeets() asks one question of each of several systems and gives the answers as a
 * list, so a changed record shows in its own place. The second test runs a script in which a mod's
 * own verb waits while a map callback passes through.
 */
#include "kirvane/gen2/ItemEffects.h"
#include "kirvane/gen2/Mon.h"
#include "mods/loader/Modded.h"
#include "save/gen2/Decorations.h"
#include "support/Practice.h"
#include "support/ScriptWorld.h"
#include "systems/gen2/Nuttels.h"
#include "systems/gen2/phone/Phone.h"
#include "ui/gen2/gear/Radio.h"

namespace kirvane::gen2 {
namespace {

using SecondGenerationModded = Modded;

// One answer of each rule that has a registry.
std::vector<std::string> whatThePlayerMeets(const Table& data) {
  Monster peckit = Mon::make(data, "PECKIT", 10);
  // 9 HP short: the plain potion fills all of it, while the mod's adds 1 and leaves 8.
  peckit.hp(peckit.maxHp() - 9);
  ItemEffects::useOnMon("POTION", peckit, data);
  const PhoneContacts contacts(data);
  const CallDescriptor call = Phone(contacts, {}).call(5, {.mapId = "ARDMOOR_CITY"});
  return {std::to_string(peckit.experience()),
          std::to_string(peckit.maxHp() - peckit.hp()) + " HP short",
          call.callKind() + " " + call.scriptKey().text(),
          Decorations(data).name(2),
          Nuttels(data).ballFor("RED_NUTTEL").value_or("no ball"),
          Radio::stations(data).front().name};
}

TEST_F(SecondGenerationModded, AModChangesTheRulesAndTheNextBootWithoutItIsThePlainGame) {
  const std::vector<std::string> plain = whatThePlayerMeets(practice::dataset("orvo"));
  EXPECT_THAT(plain, testing::ElementsAre(testing::_, "0 HP short", testing::StartsWith("call "), "QUILTED BED",
                                          "LEVEL_BALL", "NEVRA TUNES"));

  install("steep", R"("games": ["orvo"])", R"(
    local content = mod.content
    content.growth_rates:override(content.kirvane:get("PECKIT").growthRate, { expForLevel = function(n) return 7 * n end })
    content.item_effects:override("POTION", { use = function(context)
      context.mon.hp = context.mon.hp + 1
      return { used = true }
    end })
    content.phone_contacts:patch("PHONE_PIP", { map = "ARDMOOR_CITY" })
    content.decorations:patch("deco:2", { name = "NAIL" })
    content.radio_channels:patch("NEVRA_TUNES", { name = "DIN FM" })
    content.nuttels:remove("RED_NUTTEL"))");
  boot({}, practice::dataset("orvo"));
  EXPECT_THAT(feed(), testing::IsEmpty());
  // At level 10 the mod's curve gives 7 * 10 = 70. The call is made from ARDMOOR_CITY, to which
  // the contact has been moved, and so becomes a justtalk. The patch reaches just the first word
  // of the bed's name, and without its record the nuttel yields no ball.
  EXPECT_THAT(whatThePlayerMeets(data), testing::ElementsAre("70", "8 HP short", testing::StartsWith("justtalk "),
                                                             "NAIL BED", "no ball", "DIN FM"));

  ASSERT_EQ(loader->setEnabled("steep", false), Loader::Toggled::stored);
  // The dataset is asked for anew, so the records that steep changed in the last boot are not
  // carried over.
  boot({}, practice::dataset("orvo"));
  EXPECT_EQ(order(), "");
  EXPECT_EQ(whatThePlayerMeets(data), plain);
}

TEST_F(SecondGenerationModded, AModsVerbWaitsInsideItsLinkWhileAMapIsLoadedAndCanBeDroppedThere) {
  install("chat", R"("games": ["orvo"])", R"(
    mod.commands:register("chat:say", function(ctx, words)
      ctx.vm:showRaw(words)
      ctx.vm:waitFrames(3)
      tell("said")
    end)
    mod.hooks:wrap("script.command", function(next, ctx, op)
      tell(ctx.kind .. ":" .. op)
      return next()
    end))");
  boot({}, practice::dataset("orvo"));
  ASSERT_THAT(feed(), testing::IsEmpty());
  ScriptWorld world(data);
  world.answer("{ showText = {} }");
  world.late = true;
  const Table script = literal("{ { 'chat:say', 'Hello' }, { op = 'end' } }");
  world.vm->start(script);
  EXPECT_TRUE(world.vm->runCallback(literal("{ { op = 'endcallback' } }")));
  EXPECT_EQ(world.finish(), 4);
  EXPECT_EQ(world.asked(), "showText(Hello,false)");
  // The hook sees a mod's verb as modcommand, not by its name. The callback ends before "said", so
  // it ran while the verb was still waiting.
  EXPECT_EQ(told(), "script:modcommand callback:endcallback said script:end");

  world.vm->start(script);
  // Closed during the wait, the verb does not get to "said", and that counts as no error.
  world.vm->close();
  EXPECT_EQ(told(), "script:modcommand");
  EXPECT_THAT(feed(), testing::IsEmpty());
}

}  // namespace
}  // namespace kirvane::gen2
