// The second generation's game, started with a ticket.
#include "app/ReviewedMod.h"
#include "app/gen2/SecondOnline.h"

namespace kirvane {
namespace {

using namespace gen2::wire;

TEST_F(SecondOnline, WithoutAGatewayTellsThatItCantStartAndStartsNothingElse) {
  // Not the gateway's address, so the connection fails.
  start("127.0.0.1:1");
  frames(3);
  EXPECT_EQ(screens(), "OnlineFailureMenu");
  EXPECT_FALSE(lua("return game:startWorld()").truthy());
  EXPECT_FALSE(lua("return game:writeSave()").truthy());
}

TEST_F(SecondOnline, ShowsTheServersWorldAndSavesNothing) {
  enter();
  EXPECT_EQ(lua("return game.world.map.id .. game.save.player.name").text(), "FERNWICK_TOWNIda");
  key("f1");
  key("f2");
  // Each way into an offline game has to answer false, and the player must still be on the
  // server's map afterwards.
  lua("assert(game:continueGame(game.save) == false and game:showMainMenu() == false) game:showTitle()");
  lua("assert(game:startNewGame({intro = false}) == false)");
  frames(2);
  EXPECT_EQ(lua("return game.world.map.id").text(), "FERNWICK_TOWN");
  EXPECT_FALSE(lua("return game:writeSave()").truthy());
  EXPECT_THAT(files.saves.list(""), testing::Not(testing::Contains(testing::StartsWith("save"))));

  // Losing the line leads to the failure screen, not to a local game.
  gateway.hangUp();
  frames(3);
  EXPECT_EQ(screens(), "OnlineFailureMenu");
}

TEST_F(SecondOnline, AModMayEndItWhileTheServersWordIsTaken) {
  start(gateway.address());
  // Registered after the start but before letIn(), so the session is ended from inside the
  // handling of the message that brings the first map.
  lua("on('map.entered', function() game:returnToTitle() end)");
  letIn();
  EXPECT_EQ(lua("return game.status").text(), "Quenvik Gen 2 online session ended.");
}

TEST_F(SecondOnline, WhateverCantBeTrueEndsOnOneScreenAndInNoOfflineGame) {
  // The three places agree with one another, so what is wrong is the map itself and not a
  // contradiction between them.
  const std::string somewhereElse =
      "server_tick=11; field.revision=2; zone='NOWHERE'; field.map_id='NOWHERE'; players.1.zone_id='NOWHERE'";
  const std::pair<std::string, std::string> faults[] = {
      {WORLD, "server_tick='11'"}, {WORLD, somewhereElse}, {PROFILE, "revision=12"}};
  for (const auto& [message, changes] : faults) {
    SCOPED_TRACE(message.substr(0, 30) + changes);
    enter();
    // A request is under way when the fault arrives, so the end of the session must also cope with
    // a change that is still waiting.
    lua("game:openStartMenuItem('pack') assert(game.stack:top().authorityToss('POTION', 1))");
    say(message, changes);
    frames(2);
    EXPECT_EQ(screens(), "OnlineFailureMenu");
    EXPECT_FALSE(lua("return game:startWorld()").truthy() || lua("return game:writeSave()").truthy());
    // Each fault ends its session, so the gateway has to be ready for the next enter().
    gateway.awaitNext();
  }
}

TEST_F(SecondOnline, StartShowsTheProfileAndAsksTheServerForEveryChange) {
  enter("[{'intent_id':@,'action':'cut','kirvane_id':2,'target_ref':false,'enabled':true,'reason':'available'}]");
  tap("start");
  EXPECT_EQ(screens(), "Gen2StartMenu");
  EXPECT_THAT(lua("local ids = {} for i, row in ipairs(game.stack:top().items) do ids[i] = row.id end "
                  "return table.concat(ids, ' ')")
                  .text(),
              testing::AllOf(testing::HasSubstr("players"), testing::Not(testing::HasSubstr("save"))));
  // There is no such row, so the start menu stays open.
  choose("save");
  EXPECT_EQ(screens(), "Gen2StartMenu");

  choose("kirvane");
  EXPECT_EQ(lua("return #game.stack:top().party").integer(), 2);
  // The party has two members, so place 3 does not exist; the request is turned down on the spot
  // with a message.
  EXPECT_FALSE(lua("return game.stack:top().authorityReorder(1, 3)").truthy());
  EXPECT_EQ(words(), "PARTY ORDER CHANGED. PLEASE REOPEN THE MENU.");
  lua("game.stack:pop()");
  // A valid order closes the party menu without waiting for the server. The request goes out with
  // the next frame, hence frames(1) before reading.
  EXPECT_TRUE(lua("return game.stack:top().authorityReorder(1, 2)").truthy());
  EXPECT_EQ(screens(), "Gen2StartMenu");
  frames(1);
  EXPECT_THAT(gateway.read(), testing::HasSubstr(R"("party_order":[2,1])"));

  choose("kirvane");
  EXPECT_FALSE(lua("return game.stack:top().authorityFieldFly({}, 1, nil)").truthy());
  EXPECT_EQ(words(), "NO FLY DESTINATION IS AVAILABLE HERE.");
}

TEST_F(SecondOnline, WorkOnTheMapClosesTheMenu) {
  enter("[{'intent_id':@,'action':'cut','kirvane_id':2,'target_ref':false,'enabled':true,'reason':'available'}]");
  tap("start");
  choose("kirvane");
  // The intent was offered for monster 2, so naming monster 1 with the same id is refused.
  EXPECT_FALSE(lua("return game.stack:top().authorityFieldAction('" + online::AN_ID + "', 1)").truthy());  // another's
  EXPECT_EQ(words(), "FIELD OPTIONS CHANGED. PLEASE REOPEN THE MENU.");
  lua("game.stack:pop()");
  // Both menus close, unlike after a change of order, which goes back to the start menu.
  EXPECT_TRUE(lua("return game.stack:top().authorityFieldAction('" + online::AN_ID + "', 2)").truthy());
  EXPECT_EQ(screens(), "");
  frames(1);
  EXPECT_THAT(gateway.read(), testing::HasSubstr("field_intent"));
}

TEST_F(SecondOnline, WhatAModKeepsOfAMenuDoesNothingOnceTheSessionHasEnded) {
  enter();
  choose("pack");
  // Lua keeps the function itself, so it can still be called when its menu and the session are
  // gone; it must then return false.
  lua("KEPT = game.stack:top().authorityUse game:returnToTitle()");
  frames(2);
  EXPECT_FALSE(lua("return KEPT('POTION')").truthy());
  EXPECT_EQ(screens(), "OnlineFailureMenu");
}

// The server may begin the next scene while the player still reads what came of the starters' table.
TEST_F(SecondOnline, TheLastWordsOfAServiceAreReadFirst) {
  const std::string begins = "starter_required=true; starter_choice=null; prologue.state='starter_required'; ",
                    here = "zone='FERRANDS_LAB'; players.1.zone_id='FERRANDS_LAB'; field.map_id='FERRANDS_LAB'; ";
  // Takes the last value sent under that name, up to the next comma or brace: from "seq":7, it
  // cuts out 7. A string keeps its quotes, so it can be put straight into the changes for say().
  const auto sentSince = [&](const std::string& member) {
    const std::string sent = gateway.read(), mark = "\"" + member + "\":";
    const size_t at = sent.rfind(mark) + mark.size();
    return sent.substr(at, sent.find_first_of(",}", at) - at);
  };
  for (const bool battleFollows : {false, true}) {
    start(gateway.address());
    say(HELLO, begins + "location.zone_id='FERRANDS_LAB'");
    say(PROFILE, begins);
    say(WORLD, here);
    lua("game.stack:top().onDone()");
    frames(2);
    // Throws away what was sent while entering, so that only the press below is looked at.
    gateway.read();

    hold("a", true), frames(1), hold("a", false);
    // The server names this press as input_seq and acknowledges it in each world that follows.
    const std::string pressed = sentSince("seq");
    say("{'type':'interaction','interaction_seq':1,'interaction_kind':'starter_choice','map_id':'FERRANDS_LAB',"
        "'interaction_id':'ferrands_lab_starters','species_ids':[152,155,158],'suggested_species_id':155}",
        "input_seq=" + pressed);
    say(WORLD, here + "server_tick=11; players.1.mode='dialogue'; players.1.ack_seq=" + pressed);
    ASSERT_EQ(screens(), "Gen2OnlineStarterChoice");
    for (int press = 0; press < 8; press++) tap("a"), frames(30);
    say("{'type':'starter_choice_state','interaction_seq':1,'species_id':155,'applied':false,'reason':'not_at_starter',"
        "'profile_revision':10,'idempotent':false,'starter_required':true,'prologue':{'state':'starter_required'}}",
        "operation_id=" + sentSince("operation_id"));
    // The world says that the dialogue is over, yet the refusal has not been read, so the screen
    // must stay.
    say(WORLD, here + "server_tick=12; players.1.ack_seq=" + pressed);
    EXPECT_THAT(screens(), testing::StartsWith("Gen2OnlineStarterChoice"));

    if (battleFollows) {
      // The battle is announced while the text is still open. It has to wait behind it and must
      // not be lost.
      say(BATTLE, "events=[]");
      say(WORLD,
          here + "server_tick=13; players.1.mode='battle'; players.1.encounter_id='e1'; players.1.ack_seq=" + pressed);
      EXPECT_THAT(screens(), testing::StartsWith("Gen2OnlineStarterChoice"));
    }
    for (int press = 0; press < 4; press++) tap("a"), frames(60);
    // The flag serves as the number of screens: none if nothing follows, and just the battle
    // otherwise.
    EXPECT_EQ(lua("return #game.stack.states").integer(), battleFollows) << screens();
    EXPECT_EQ(lua("return game.stack:top() and game.stack:top().isBattle").truthy(), battleFollows);
    gateway.awaitNext();
  }
}

TEST_F(SecondOnline, AReviewedModDrawsButFindsNeitherSessionNorProfile) {
  // The first hook answers without calling next, which replaces the sprite. The second passes the
  // scene on but keeps a reference to it, so the test can search it later.
  const ReviewedMod painter(files, R"(
    mod.hooks:wrap('online.follower_sprite', function()
      return {image = 'assets/generated/sprites/boy.png', frames = 6, walker = true}
    end)
    mod.hooks:wrap('battle.gen2.scene', function(next, scene)
      mod.game.scene = scene
      return next(scene)
    end))");
  enter();
  const std::string here = "zone='FERNWICK_TOWN'; players.1.zone_id='FERNWICK_TOWN'; field.map_id='FERNWICK_TOWN';";
  say(WORLD, here + "server_tick=11; players.1.x=9; players.1.y=6; followers=[{'player_id':7,'species_id':152}]");
  EXPECT_EQ(lua("return #game.world.npcs").integer(), 1);

  // Reads the first species and then spoils the table it came from. If the menu held the profile
  // itself and not a copy, the second call would return 'MINE'.
  const auto names = [&] {
    choose("kirvane");
    const std::string first = lua("return game.stack:top().party[1].species").text();
    lua("game.stack:top().party[1].species = 'MINE' game.stack:top().save.party[2] = nil game.stack:pop()");
    return first;
  };
  EXPECT_EQ(names(), names());

  say(BATTLE, "events=[]");
  say(WORLD, here +
                 "server_tick=12; players.1.x=9; players.1.y=6; players.1.mode='battle'; "
                 "players.1.encounter_id='e1'");
  picture();
  EXPECT_TRUE(lua("return game.scene").truthy());
  // Looks for these names from what the mod can reach; an empty note means that none was found.
  lua(tellSecrets("'change', 'sendBattleCommand', 'sendFieldIntent', 'requestRuntimeHandoff', 'kirvane_ids'"));
  EXPECT_EQ(told(), "");
  // The painter is a local and would go before the fixture's shell does, so the shell is closed
  // first, while the mod's files are still there.
  shell.reset();
}

}  // namespace
}  // namespace kirvane
