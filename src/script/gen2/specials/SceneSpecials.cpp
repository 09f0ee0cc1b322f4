// Specials that hand one job to the world: fades, sprites, music, boxes, screens and small checks.
#include "script/gen2/Specials.h"
#include "systems/gen2/wild/Roamers.h"
#include "systems/gen2/wild/Swarm.h"

namespace kirvane::gen2 {

namespace {

// Ties script names to jobs that the world, the machine or a screen carries out. Many entries just
// pass fixed arguments to a service, and several names may share one; others call a machine hook
// or wait for a scene to end. A few small checks work out an answer from the music, the player's
// cell or the colour mode. Entries that need a save do nothing without one.
void addPresentation(Specials& list) {
  using S = SpecialHooks;
  list.pass({"FadeOutToWhite"}, S::fade, {"outWhite"});
  // A cleared screen is the black of a fade that is down.
  list.pass({"FadeOutToBlack", "ClearBGPalettes", "ClearBGPalettesBufferScreen", "ClearTilemap"}, S::fade,
            {"outBlack"});
  list.pass({"FadeInFromWhite", "BattleTowerFade"}, S::fade, {"inWhite"});
  list.pass({"FadeInFromBlack"}, S::fade, {"inBlack"});
  // Both groups use the same service, and the flag is what parts them: true here, false for the
  // names that leave the palettes alone.
  list.pass({"UpdateTimePals", "UpdateSprites", "LoadMapPalettes"}, S::reloadSprites, {true});
  list.pass({"ReloadSpritesNoPalettes", "LoadUsedSpritesGFX", "RefreshSprites"}, S::reloadSprites, {false});
  list.pass({"UpdatePlayerSprite"}, S::updatePlayerSprite);
  list.pass({"ToggleDecorationsVisibility"}, S::toggleDecorationsVisibility);
  list.pass({"ToggleMaptileDecorations"}, S::toggleMaptileDecorations);
  list.add("SetPlayerPalette", [](const Special& special) {
    // Bit 7 says that a palette is given at all, and bits 4 to 6 hold its number. So 0x90 sets
    // palette 1, while 0x10 does nothing.
    if (special.asked() & 0x80) special.service(S::setPlayerPalette)(special.asked() >> 4 & 7);
  });
  list.add("SurfStartStep", [](const Special& special) { special.service(S::surfStartStep)(special.party().at(1)); });

  list.pass({"PlayMapMusic"}, S::playMapMusic);
  list.pass({"RestartMapMusic"}, S::restartMapMusic);
  list.pass({"FadeOutMusic"}, S::fadeOutMusic);
  list.add("WaitSFX", [](const Special& special) { special.vm.waitForSounds(); });
  for (const char* name : {"PlayCurMonCry", "PlaySlowCry"})
    list.add(name, [](const Special& special) {
      // An argument of 0 means the monster in the party's first place. That one may have no
      // number, in which case no cry is played.
      const auto species = special.asked() ? special.asked() : special.numberOf(special.party().at(1));
      if (species) special.vm.hook(VmHooks::cry)(*species);
    });
}

// Makes a handler that calls one hook with fixed arguments. The hook name and the arguments are
// captured by value because the handler outlives this call.
Specials::Handler callingHook(Name hook, Values given = {}) {
  return [=](const Special& special) { special.vm.hook(hook)(given); };
}

// The script loads the room anew when a decoration has moved.
void useBedroomPc(const Special& special) {
  special.answer(special.await(SpecialHooks::playersHousePc)[0].truthy());
  // Where the world has no bedroom PC of its own, the ordinary PC is opened instead.
  if (!special.service(SpecialHooks::playersHousePc)) special.vm.hook(VmHooks::openPc)();
}

void checkSleeperWakes(const Special& special) {
  constexpr std::string_view VOSK_FLUTE_SONG = "Music_FluteChannel";
  // These are the cells, as pairs of coordinates, from which the sleeper can hear the tune.
  constexpr std::pair<int, int> DOZMUND_PROXIMITY[] = {{33, 8}, {34, 10}, {35, 10}, {36, 8}, {36, 9}};
  // The answer is false until both tests pass, so the early return for the wrong music needs no
  // answer of its own.
  special.answer(false);
  if (special.service(SpecialHooks::currentMusic)().text() != VOSK_FLUTE_SONG) return;
  const Values cell = special.service(SpecialHooks::playerCell).answers({});
  // No cell is listed twice, so the count is 1 on a listed cell and 0 elsewhere, which serves as
  // the yes or no.
  special.answer(std::ranges::count(DOZMUND_PROXIMITY, std::pair(cell[0].integer(), cell[1].integer())));
}

// The console is whichever the player's choice of colours looks like.
void checkConsole(const Special& special) {
  constexpr int GBCHECK_GB = 0, GBCHECK_SGB = 1, GBCHECK_CGB = 2;
  const std::string mode = special.service(SpecialHooks::colorMode)().text("gbc");
  // Any mode other than gbc and classic answers as the SGB. A world that gives no mode counts as
  // gbc.
  special.answer(mode == "gbc" ? GBCHECK_CGB : mode == "classic" ? GBCHECK_GB : GBCHECK_SGB);
}

}  // namespace

void addSceneSpecials(Specials& list) {
  using S = SpecialHooks;
  addPresentation(list);
  list.add("DisplayCoinCaseBalance", callingHook(VmHooks::showCoins));
  list.add("DisplayMoneyAndCoinBalance", callingHook(VmHooks::showMoney, {"moneycoins"}));
  list.add("PlaceMoneyTopRight", callingHook(VmHooks::showMoney, {"money"}));
  list.add("WarpToSpawnPoint", callingHook(VmHooks::warpToSpawn));
  list.add("HealParty", callingHook(VmHooks::healParty));
  list.add("KirvaneCenterPC", callingHook(VmHooks::openPc));
  list.add("PlayersHousePC", useBedroomPc);
  list.pass({"Reset"}, S::softReset);

  // The hook is awaited rather than just called, so the script stands still until the animation
  // reports back.
  list.add("HealMachineAnim",
           [](const Special& special) { special.await(special.vm.hook(VmHooks::healAnim), {special.asked()}); });
  list.add("NameRival", [](const Special& special) { special.await(special.vm.hook(VmHooks::nameRival)); });
  // The argument is a direction flag for the service: 0 becomes false and anything else true.
  list.add("MagnetTrain", [](const Special& special) { special.await(S::magnetTrain, {special.asked() != 0}); });
  for (const char* name : {"Diploma", "PrintDiploma"})
    list.add(name, [](const Special& special) { special.await(S::showDiploma); });
  list.add("MapRadio", [](const Special& special) {
    special.screen("Gen2MapRadio", Table::make({{"channel"_n, special.asked()}}));
  });
  list.add("OverworldTownMap", [](const Special& special) {
    special.screen("Gen2Dozirive", Table::make({{"townMap"_n, true}}), "onClose"_n);
  });

  list.add("DozmundAwake", checkSleeperWakes);
  list.add("GameboyCheck", checkConsole);
  list.add("TrainerHouse", [](const Special& special) {
    special.answer(special.service(S::hasCustomTrainer)(special.save()).truthy());
  });
  list.add("InitRoamMons", [](const Special& special) {
    // The save is fetched and tested in one step, since the roamers are written into it.
    if (const Save save = special.save(); !save.absent()) Roamers(save, special.data()).init(true);
  });
  list.add("ActivateFishingSwarm", [](const Special& special) {
    if (const Save save = special.save(); !save.absent()) Swarm(save).setFishing(special.asked());
  });

  // The cartridge's own do no more than this.
  list.answer({"StubbedTrainerRankings_Healings", "UnusedBattleTowerDummySpecial1", "UnusedBattleTowerDummySpecial2",
               "UnusedDummySpecial"},
              {});
  // These two answer 0, so a script that tests the result takes its no branch.
  list.answer({"CheckMobileAdapterStatusSpecial", "UnusedCheckUnusedTwoDayTimer"}, 0);
}

}  // namespace kirvane::gen2
