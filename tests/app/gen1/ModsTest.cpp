// Mods in the real game's boot, saves and end.
#include <filesystem>

#include "app/Booted.h"
#include "audio/Music.h"
#include "carts/CartStore.h"
#include "core/GameSpeed.h"
#include "hooks/Runtime.h"
#include "mods/installed/LauncherMods.h"
#include "save/CartInPlay.h"
#include "save/ProgressFile.h"
#include "support/Lua.h"
#include "support/Outline.h"

namespace kirvane {
namespace {

class WithMods : public Booted {
 protected:
  // The mod puts itself in game.mod before its own source runs, so that the tests can reach it
  // from outside. A second install writes over the first, which is how a new version comes in.
  void install(const std::string& version, const std::string& source) {
    files.saves.put("mods/m/manifest.json",
                    R"({"id": "m", "name": "M", "entry": "main.lua", "version": ")" + version + "\"}");
    files.saves.put("mods/m/main.lua", "local mod = ... mod.game.mod = mod " + source);
  }
};

TEST_F(WithMods, TheSamplesGiveTheIsleItsTuneAndItsRule) {
  std::filesystem::copy("samples", files.saves.pathOf("mods"), std::filesystem::copy_options::recursive);
  play();
  const auto fireDamage = [] {
    // Stands for the game's own rule and gives 10, so whatever differs from it comes from the
    // mods: 10 elsewhere, 15 on the isle.
    const auto ten = [](const Values&) { return Values{10}; };
    return Runtime::call("battle.damage"_n, ten, {literal("{move = {type = 'FIRE'}}")})[0].integer();
  };
  EXPECT_EQ(fireDamage(), 10);
  lua("game.overworld:setMap('LANTERN_ISLE', 9, 10, 'up')");
  EXPECT_EQ(fireDamage(), 15);
  EXPECT_EQ(Music::mapSong(), "Music_LanternIsle");
}

TEST_F(WithMods, TheNextBootWithoutThemIsAFreshStart) {
  // Boots anew each time and takes the data before the map changes. It runs without mods, with the
  // samples and without them again, and the third must equal the first, so nothing of a mod may
  // outlive its boot.
  const auto townAndData = [&] {
    play();
    const auto data = outline(lua("return game.data"));
    lua("game.overworld:setMap('WISKET_TOWN', 8, 16, 'down')");
    return std::tuple(data, picture(), lua("return #game.modStatus.available").integer());
  };
  const auto [freshData, freshPicture, none] = townAndData();

  const std::string folder = files.saves.pathOf("mods");
  std::filesystem::copy("samples", folder, std::filesystem::copy_options::recursive);
  const auto [moddedData, moddedPicture, some] = townAndData();
  EXPECT_EQ(spelled(lua("return game.modStatus.errors")), "{}");
  EXPECT_GE(some, 2);
  EXPECT_NE(moddedData, freshData);
  EXPECT_FALSE(moddedPicture == freshPicture);

  std::filesystem::remove_all(folder);
  const auto [data, shown, found] = townAndData();
  EXPECT_THAT(data, testing::ContainerEq(freshData));
  EXPECT_TRUE(shown == freshPicture);
  EXPECT_EQ(found, none);
}

TEST_F(WithMods, TheirValuesTravelWithTheSaveAndAreMigrated) {
  install("1.0.0", "mod.save:set('early', true)");
  boot();
  EXPECT_TRUE(lua("return game.save.modData.m.early").isTrue());
  // The new game has a new save, so the 'early' set at boot is gone and only the coins are stored.
  lua("game:startNewGame({intro = false}) game.mod.save:set('coins', 3) game:writeSave()");
  const Save stored = ProgressFile().load()->save;
  EXPECT_EQ(spelled(stored.get("modData"_n)), spelled(literal("{m = {coins = 3}}")));
  EXPECT_EQ(spelled(stored.stamp().get("mods"_n)), spelled(literal("{{id = 'm', version = '1.0.0', api = 1}}")));

  install("1.1.0", "mod.migrations:add('1.1.0', function(bucket) bucket.coins = bucket.coins * 10 end)");
  boot();
  // The save still bears the stamp of 1.0.0, so the migration to 1.1.0 runs on its values and 3
  // coins become 30.
  Table(lua("return game")).call("restoreSave"_n, {stored});
  EXPECT_EQ(lua("return game.mod.save:get('coins')").integer(), 30);
  EXPECT_EQ(lua("return game.saveReport.modsDiff.changed[1].to").text(), "1.1.0");
}

TEST_F(WithMods, TheirHoldsEndWhenAControllerComesOrGoes) {
  // The controller event has ended the hold already, so there is nothing left to release and the
  // answer is false.
  install("1.0.0", "");
  play();
  EXPECT_TRUE(lua("local hold = game.mod.input:press(game, 'a') game:recoverInput('joystickadded')"
                  "return game.mod.input:release(hold)")
                  .isFalse());
}

TEST_F(WithMods, ACartOfTheSamplesBootsInAnotherHomeWithItsOwnSlotsSpeedsAndMods) {
  std::filesystem::copy("samples", files.saves.pathOf("mods"), std::filesystem::copy_options::recursive);
  const Table identity = literal(R"({id = 'isle', title = 'Isle', version = '1', author = 'Ann', shell = '#ffcc00',
                                     base = 'oxa', speeds = {2, 4}, options = {textSpeed = 1}})");
  std::vector<CartStore::Available> available;
  // The last field decides what goes into the cart: every sample but field-notes.
  for (const LauncherModRow& row : LauncherMods::list("oxa"))
    available.push_back({row.manifest.id, row.manifest.name, row.manifest.version, row.manifest.id != "field-notes"});
  const CartRecord captured = CartStore::capture(identity, available, literal("{['new-friends'] = {k = 0.1}}"))->cart;
  // A second store plays the author's home. The cart goes from there to the player's store by
  // export, and the equal hash shows that nothing changed on the way.
  MemoryStore authorsHome;
  ASSERT_TRUE(CartStore(authorsHome).install(CartManifest::encode(captured)));
  EXPECT_EQ(CartStore().install(*CartStore(authorsHome).export_("isle"))->hash, CartManifest::hash(captured));

  // This mod is in the player's home but not in the cart, so the cart must boot without it.
  install("1.0.0", "");
  const auto standing = [&](const std::string& cart) {
    boot({}, "oxa", cart);
    return lua("return table.concat(game.modStatus.order, ' ') .. ', text ' .. game.save.options.textSpeed").text() +
           ", speeds " + std::to_string(GameSpeed::allowed().size());
  };
  EXPECT_EQ(standing("isle"), "lantern-isle new-friends, text 1, speeds 2");
  lua("game:startNewGame({intro = false}) game:writeSave()");
  EXPECT_EQ(ProgressFile().load()->save.stamp().get("cartHash"_n).text(), CartManifest::hash(captured));
  // A cart that is not installed boots as the plain game, with all four mods, text speed 3 and
  // eleven speeds. The cart's save is not found then, since it lies in slots of its own.
  EXPECT_EQ(standing("not-installed"), "field-notes lantern-isle m new-friends, text 3, speeds 11");
  EXPECT_FALSE(ProgressFile().load());

  ASSERT_TRUE(LauncherMods::uninstall("new-friends"));
  // One missing mod keeps the cart's other mod out as well, while its options and speeds still
  // hold.
  EXPECT_EQ(standing("isle"), ", text 1, speeds 2");
  EXPECT_EQ(lua("return game.modStatus.errors[1]").text(), "Isle: new-friends 1.0.0 is not installed");
  shell.reset();
  // The cart ends with the shell: its id adds no text, and the eleven speeds are back.
  EXPECT_EQ(CartInPlay().id() + std::to_string(GameSpeed::allowed().size()), "11");
}

// An older mod's records are taken unchecked.
TEST_F(WithMods, NoRecordThatAnOlderModAddsKeepsTheGameFromStarting) {
  // Each kind of junk goes into every registry, under a plain id and one with a > in it. The mod
  // must still be loaded, and a picture drawn, because a record may do its harm only when it is
  // used.
  for (const char* junk : {"5", "'x'", "{}", "{5, {}}", "function() error('no') end"}) {
    install("1.0.0", std::string("for name, registry in pairs(mod.content) do for _, id in ipairs({'X', 'A>B'}) do ") +
                         "registry:override(id, " + junk + ") end end mod.content.audio:override('sfx', " + junk + ")");
    play();
    picture();
    EXPECT_EQ(lua("return game.modStatus.order[1]").text(), "m") << junk;
  }
}

}  // namespace
}  // namespace kirvane
