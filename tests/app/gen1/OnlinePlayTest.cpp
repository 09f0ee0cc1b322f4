// How a run goes online, and what holds while it is.
#include "app/ReviewedMod.h"
#include "app/gen1/OnlinePlayed.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

TEST_F(OnlinePlayed, WithoutAGatewayTellsThatItCantStartAndStartsNothingElse) {
  start("127.0.0.1:1");
  EXPECT_EQ(words(), "QUENVIK ONLINE START FAILED.");
  // The message comes first and the menu only once it is confirmed, with two frames for the key to
  // take effect.
  key("z");
  frames(2);
  EXPECT_EQ(topId(), "OnlineFailureMenu");
  EXPECT_EQ(timesLogged("Quenvik Gen-1 online runtime was unavailable: Quenvik Gen-1 authority connection failed"), 1);
  // start() puts the ticket into the environment, so a log line that quoted its settings would be
  // caught here.
  EXPECT_EQ(timesLogged(TICKET), 0);
  EXPECT_FALSE(lua("return game:writeSave()").truthy());

  start(gateway.address(), "standalone", "tulm");  // the servers know only the first edition
  EXPECT_EQ(words(), "QUENVIK ONLINE START FAILED.");
}

TEST_F(OnlinePlayed, StandsStillUntilTheServerLetsThePlayerIn) {
  start(gateway.address());
  EXPECT_THAT(gateway.read(), testing::HasSubstr(TICKET));
  EXPECT_EQ(words(), "CONNECTING TO QUENVIK VARDEL...");
  EXPECT_TRUE(picture() != PixelData(160, 144));
  const double played = lua("return game.save.playTime").number();
  // Either would show that the game moves: the override would make the speed 4, and the pushed
  // screen would tell "moves" at its first update.
  lua("game.speedOverride = 4 push({update = function() tell('moves') end})");
  EXPECT_EQ(lua("return game:logicSpeed()").integer(), 1);
  key("f2");
  frames(5);
  EXPECT_EQ(told(), "");
  EXPECT_EQ(lua("return game.save.playTime").number(), played);

  gateway.hangUp();
  frames(3);
  EXPECT_EQ(topId(), "OnlineFailureMenu");
  // The screens are counted across three more frames, because a hang-up that was handled anew each
  // frame would push another menu every time.
  const int screens = lua("return #game.stack.states").integer();
  frames(3);
  EXPECT_EQ(lua("return #game.stack.states").integer(), screens);
  EXPECT_EQ(told(), "");

  lua("game:returnToTitle()");
  frames(2);
  EXPECT_EQ(topId(), "TitleState");
}

TEST_F(OnlinePlayed, EntersTheServersWorldAndSavesNothing) {
  start(gateway.address());
  letIn();
  EXPECT_TRUE(lua("return game.stack:top() == game.overworld").isTrue());
  // Name and party size are run together: ARLO, with two in the party.
  EXPECT_EQ(lua("return game.save.player.name .. #game.save.party").text(), "ARLO2");
  // In a local game f1 saves and f2 loads. Here the party must still be the server's two, and no
  // file whose name starts with "save" may appear.
  key("f1");
  key("f2");
  frames(2);
  EXPECT_FALSE(lua("return game:writeSave()").truthy());
  EXPECT_EQ(lua("return #game.save.party").integer(), 2);
  EXPECT_THAT(files.saves.list(""), testing::Not(testing::Contains(testing::StartsWith("save"))));
}

TEST_F(OnlinePlayed, AModMayEndItWhileTheServersWordIsTaken) {
  start(gateway.address());
  lua("on('map.entered', function() game:returnToTitle() end)");
  letIn();
  EXPECT_EQ(topId(), "TitleState");
}

TEST_F(OnlinePlayed, RunsOnlyReviewedModsAndTheseFindNoTicketAndNoClient) {
  // An ordinary mod with a manifest and an empty main file. It must be missing from the load order
  // below, where prowler stands alone.
  files.saves.put("mods/own/manifest.json", ReviewedMod::manifest("own"));
  files.saves.put("mods/own/main.lua", "");
  const ReviewedMod prowler(files);
  start(gateway.address());
  letIn();
  EXPECT_EQ(lua("return table.concat(game.mods.order, ' ')").text(), "prowler");
  lua("assert(game.prowl()[game.overworld.map])");
  lua(tellSecrets("'sendFieldItem', 'requestRuntimeHandoff', 'flushInput'"));
  EXPECT_EQ(told(), "");
  // prowler is a local and would be destroyed before the fixture, so the game that runs it is
  // ended first.
  shell.reset();
}

TEST_F(OnlinePlayed, ShowsTheOpeningsFirstPictureWhenNoLauncherHasStartedIt) {
  // With the usual "standalone" handoff the first screen is the one that says it is connecting;
  // here the opening has to come up instead.
  start(gateway.address(), "");
  EXPECT_EQ(topId(), "IntroMovie");
}

}  // namespace
}  // namespace kirvane
