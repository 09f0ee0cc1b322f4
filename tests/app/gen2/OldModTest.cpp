/*
 * Runs a mod written for the first generation inside the second generation's game, and checks what
 * it may reach there, what it changes and what is left once it is off. ship() makes it a bundled
 * mod with a row of served names, beginBeforeSomebody() sets up a monster and a person to talk to,
 * and the tests then read back from Lua what the mod did. ship() has to come before the game
 * begins, as the mod is loaded with the game.
 */
#include "app/gen2/SecondGame.h"
#include "base/Method.h"
#include "host/DiskFiles.h"
#include "kirvane/gen2/Mon.h"
#include "mods/gen2/Served.h"
#include "mods/installed/BundledMods.h"
#include "mods/installed/LauncherMods.h"
#include "mods/loader/Loader.h"
#include "support/Zip.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

class OldModInSecondGame : public SecondGame {
 protected:
  // The shipped mods are shared by the whole process; without this the next test would still find
  // the old one.
  ~OldModInSecondGame() override { BundledMods::shipped() = BundledMods(); }

  static constexpr const char* MANIFEST =
      R"({"id": "old", "name": "Old", "version": "1.0.0", "entry": "main.lua", "api": 2, "games": ["oxa", "orvo"]})";
  static std::string source() { return *readMachineFile("tests/app/mods/first-generation.lua"); }

  // As a release would, with every served name in its row.
  void ship(const std::string& entry = source()) {
    // The order counts: the archive must lie in the saves before mountAvailable() looks for it,
    // and the mod must be mounted before it is switched on.
    ShippedSeed seed{"old", "1.0.0"};
    for (const gen2::ServedName& served : gen2::ServedName::all()) seed.reviewedModules.push_back(served.name);
    files.saves.put(seed.archive(), zipOf({{"old/manifest.json", MANIFEST}, {"old/main.lua", entry}}));
    BundledMods::shipped() = BundledMods({seed});
    BundledMods::shipped().mountAvailable();
    ASSERT_TRUE(LauncherMods::setEnabled("old", true));
  }

  // With a monster, and before somebody who says hello.
  void beginBeforeSomebody() {
    begin();
    // The person stands one cell to the right, where the player is made to look, so a single tap
    // of a starts the talk. The index 20 comes back as _obj_20 in what the mod shows.
    lua(R"(local world, me = game.world, game.world.player
      me.facing = 'right'
      world.map.def.objects = {{index = 20, sprite = 'SPRITE_BOY', x = me.cellX + 1, y = me.cellY,
                                scriptKey = {{op = 'rawtext', text = 'Hello'}}}}
      world.vm:start{{op = 'end'}})");
    Table(lua("return game.save.party")).append(gen2::Mon::make(Table(lua("return game.data")), "PECKIT", 5));
    frames(2);
  }
  bool framesUntil(const std::string& holds) {
    // Takes a Lua expression and looks before each frame, so nothing is run if it holds already.
    // After 3000 frames it gives up and returns false.
    for (int count = 0; count < 3000 && !lua("return " + holds).truthy(); count++) frames(1);
    return lua("return " + holds).truthy();
  }
};

TEST_F(OldModInSecondGame, ItsHooksWorkAndNoWayLeadsPastTheGate) {
  ship();
  // An unpacked copy under the same id now lies beside the shipped one. With it game.refusal is
  // set, whereas after ship() alone there is none.
  files.saves.put("mods/old/manifest.json", MANIFEST);
  files.saves.put("mods/old/main.lua", source());
  beginBeforeSomebody();
  tap("start"), tap("a");
  EXPECT_TRUE(lua("return game.wasAt == game.world.map.id").truthy());

  // From here on the test asks through the mod's own require, so it meets the same gate as the
  // mod.
  lua("require = game.requireOfMod Compat = require('src.mods.Gen2Compat')");
  for (const char* way : {"game.refusal", "select(2, pcall(Compat.resolve, 'src.core.Game', 'old'))",
                          "select(2, pcall(Compat.ADAPTERS['src.world.NPC']))"})
    EXPECT_THAT(lua(std::string("return ") + way).text(), HasSubstr("is private engine code")) << way;
  EXPECT_TRUE(lua("return Compat.bind == nil and Compat.serves('src.core.Game')").truthy());
  EXPECT_TRUE(lua("return require('src.core.Game2').cameraInputAllowed(game)").truthy());

  // The map gets a grass table borrowed from another entry, so that randomwildmon has something to
  // draw from. next() promises no order, so the expected foe must not depend on which table was
  // taken.
  lua(R"(local tables = game.data.gen2Encounters.grass
    tables[game.world.map.id], game.world.map.def.environment = select(2, next(tables)), 'CAVE'
    game.world.vm:start{{op = 'randomwildmon'}, {op = 'startbattle'}})");
  ASSERT_TRUE(framesUntil("(game.stack:top() or {}).isBattle"));
  EXPECT_EQ(lua("local foe = game.stack:top().battle.enemy return foe.species .. foe.level").text(), "PECKIT42");
}

TEST_F(OldModInSecondGame, WithAReviewedRowItWrapsTheTalkForAsLongAsItRuns) {
  ship();
  beginBeforeSomebody();
  tap("a");
  EXPECT_TRUE(lua("return game.stack:top().party == game.save.party").truthy());
  // The first tap brought up the party in place of the greeting; this one picks the monster, and
  // the talk ends without a screen left open.
  tap("a");
  EXPECT_THAT(lua("return game.shown").text(), testing::MatchesRegex("PECKIT to .*_obj_20"));
  EXPECT_EQ(screens(), "");

  ASSERT_EQ(objectOf<Loader>(lua("return game.mods"))->setEnabled("old", false), Loader::Toggled::stored);
  // The switch takes effect with a new beginning: the mod's require is gone from the game, and the
  // same tap gives the person's own words.
  beginBeforeSomebody();
  ASSERT_TRUE(lua("return game.requireOfMod").absent());
  tap("a");
  EXPECT_EQ(lua("return game.stack:top().pages[1][1]").text(), "Hello");
}

TEST_F(OldModInSecondGame, OneThatFailsLeavesNoPatch) {
  // The patch is made by the last statement before the error, so it is already in place when the
  // mod fails and has to be taken back, along with the wrapped talk.
  ship(source() + " require('src.world.BramblitFollower').setShouldSpawn(function() return true end) error('late')");
  beginBeforeSomebody();
  EXPECT_TRUE(lua("return game.world.follower").absent());
  tap("a");
  EXPECT_EQ(lua("return game.stack:top().pages[1][1]").text(), "Hello");
}

TEST_F(OldModInSecondGame, AGameOfTheFirstGenerationAfterwardsIsServedNothing) {
  ship();
  begin();
  ASSERT_TRUE(lua("return game.requireOfMod and not game.refusal").truthy());
  // The same mod, still enabled, now meets a game of the first generation.
  play();
  EXPECT_THAT(lua("return game.refusal").text(), HasSubstr("not found"));
}

// Each module's listed members form a set, and seen() strikes out whatever a holder has, following
// dotted names part by part. A member that is false counts as there; only nil is lacking. Members
// that are not backed are struck out at once. What remains is joined into one string, so a failure
// names the missing members.
TEST_F(OldModInSecondGame, EveryBackedMemberIsThere) {
  ship();
  // The Lua below needs both things this sets up: the monster fills the party menu, and the person
  // is the one moved by a script.
  beginBeforeSomebody();
  // Fields that are set only at times are looked for at such a time.
  EXPECT_EQ(lua(R"(
    local require, world = game.requireOfMod, game.world
    local Compat = require('src.mods.Gen2Compat')
    local function stepUntil(done) for _ = 1, 600 do if not done() then game:update(1 / 60) end end end
    local function press(button)
      game.input:sourcePress(button, 'test') game:update(1 / 60)
      game.input:sourceRelease(button, 'test') game:update(1 / 60)
    end
    local instances = {
      ['src.world.Map'] = function(seen) seen(world.map) end,
      ['src.core.Game'] = function(seen, Game)
        game.speedOverride, game.capturePath = 1, 'picture.png'
        hook('input.pointer', function() end)
        game:mousepressed(1, 1, 1)
        seen(Game)
        game.capturePath = nil
      end,
      ['src.world.NPC'] = function(seen, NPC)
        local npc = NPC.new(game.data, 'HERE', {index = 7, sprite = 'SPRITE_BOY', x = 1, y = 1})
        npc.passable, npc.marching = true, true
        npc:update()
        assert(npc.moving) seen(npc)
        require('src.world.OverworldController').scriptMove(world.npcs[1], 'up')
        game:update(1 / 60)
        seen(world.npcs[1])
        stepUntil(function() return world:acceptsMenuInput() end)
      end,
      ['src.ui.OptionsMenu'] = function(seen, Menu) seen(Menu.new()) end,
      ['src.ui.PartyMenu'] = function(seen, Menu)
        local menu = push(Menu.new(game, {party = {game.save.party[1], game.save.party[1]}}))
        press('a') seen(menu) press('down') press('a') seen(menu)
        menu:close()
      end,
      ['src.script.ScriptRunner'] = function(seen, Runner)
        local runner = Runner.new()
        runner:run{{op = 'pause', frames = 1}}
        world.vm:scriptCtx()
        seen(runner)
        stepUntil(function() return world:acceptsMenuInput() end)
      end,
    }
    local lacking = {}
    for _, name in ipairs(Compat.modules()) do
      local wanted = Compat.coverage(name).members
      local function seen(holder)
        for member, status in pairs(wanted) do
          local found = status == 'backed' and holder
          for key in member:gmatch('[^.]+') do found = found and found[key] end
          if status ~= 'backed' or found ~= nil then wanted[member] = nil end
        end
      end
      seen(require(name))
      if instances[name] then instances[name](seen, require(name)) end
      for member in pairs(wanted) do table.insert(lacking, name .. '.' .. member) end
    end
    return table.concat(lacking, ' '))")
                .text(),
            "");
}

}  // namespace
}  // namespace kirvane
