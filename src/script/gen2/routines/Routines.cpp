// What the cartridge's routines do to the game and answer its scripts.
#include "core/StateStack.h"
#include "core/gen2/WorldNumbers.h"
#include "kirvane/gen2/EventFlags.h"
#include "kirvane/gen2/Roles.h"
#include "script/gen2/routines/CallAsm.h"
#include "systems/gen2/phone/PhoneState.h"

namespace kirvane::gen2 {

namespace {

// The box is looked for each time, so that no other world or save ever meets an old one.
constexpr Name CALLER_BOX_TAG{"gen2CallerBox"};

// Positions count from 1, and the search runs from the top down. With three states and the tag on
// the second it returns 2; with no tagged state it runs down to 0, which callers read as "no box".
int callerBoxPosition(const StateStack& stack) {
  int at = stack.count();
  while (at > 0 && !stack.at(at).get(CALLER_BOX_TAG).truthy()) at--;
  return at;
}

void ringAndShowCaller(RoutineContext& world) {
  world.playSfxNamed("Sfx_Call", 106);
  StateStack* stack = world.stack();
  // The sound above is played at each ring, but the box is pushed only once: at the second ring it
  // is found on the stack and the function returns.
  if (!stack || !world.contacts() || callerBoxPosition(*stack)) return;
  Table box = world.callerBox(world.contacts()->contactName(world.curPhoneCaller()));
  if (box.absent()) return;
  // The tag has to be on the box before it is pushed, since callerBoxPosition knows it by nothing
  // else.
  box.set(CALLER_BOX_TAG, true);
  stack->push(box);
}

void hideCallerAndRest(RoutineContext& world) {
  StateStack* stack = world.stack();
  // The box need not be on top when the call ends. If it is, it is popped; if something lies over
  // it, it is removed from its place and the states above stay.
  if (const int at = stack ? callerBoxPosition(*stack) : 0)
    at == stack->count() ? stack->pop() : stack->states().remove(at);
  // The delay until the next call starts anew even when no box was found. Only an absent save
  // prevents it.
  if (const Save save = world.save(); !save.absent()) PhoneState(save).initReceiveDelay(ClockStamp::now());
}

void soundItemfinder(RoutineContext& world) {
  for (int beep = 0; beep < 4; beep++) {
    world.playSfxNamed("Sfx_SecondPartOfItemfinder", 18);
    world.playSfxNamed("Sfx_Transaction", 34);
  }
}

void nameMoveUser(RoutineContext& world) {
  // When no field move has found a user, the first of the party lends its name.
  world.setNickname(world.curPartyMon.absent() ? world.save().party().at(1) : world.curPartyMon);
}

void switchStrengthOn(RoutineContext& world) {
  world.strengthActive = true;
  // With no known user the species set earlier stays, though strength is switched on all the same.
  if (!world.curPartyMon.absent()) world.strengthSpecies = world.curPartyMon.species();
  nameMoveUser(world);
}

void clearObstacle(RoutineContext& world) {
  // Both the block's index and its replacement must have been left by the world; with either one
  // empty the map is not touched.
  if (world.cutWhirlpoolBlockIndex && world.cutWhirlpoolReplacement)
    world.replaceBlock(*world.cutWhirlpoolBlockIndex, *world.cutWhirlpoolReplacement);
}

int lacksRockSmash(RoutineContext& world) {
  const Monster user = world.partyMoveUser("ROCK_SMASH");
  if (!user.absent()) world.curPartyMon = user;
  // The answer is turned round: 0 when someone in the party knows the move and 1 when no one does.
  // A user that was found is kept in curPartyMon for the routines that follow, such as
  // nameMoveUser.
  return user.absent();
}

int facesDisguisedTree(RoutineContext& world) {
  constexpr int DISGUISED_TREE = numberNamed(MOVEMENT_TYPES, "DISGUISED_TREE");
  // An empty movement type equals no number, so facing a cell without an object answers 0.
  return world.mapId() == roles::DISGUISED_TREE_ROUTE && world.facedMovementType() == DISGUISED_TREE;
}

void findWhiteoutSpawn(RoutineContext& world) {
  const Value map = world.save().get("blackoutMap"_n);
  const Table spawns = world.landmarks().table("spawns"_n);
  // Set before the search, so it stands when the save names no map or no spawn matches. The loop
  // does not stop at a match, so the last of several would win.
  world.defaultSpawnpoint = "SPAWN_HOME";
  if (map.absent()) return;
  for (const auto& [spawn, row] : spawns.entries())
    if (Table(row).get("map"_n).is(map)) world.defaultSpawnpoint = spawn.text();
}

std::map<std::string, CallAsm::Routine, std::less<>> listRoutines() {
  using World = RoutineContext;
  std::map<std::string, CallAsm::Routine, std::less<>> all;
  // Wraps a routine that has nothing to tell the script, giving an empty answer in its place. The
  // stored function holds its own copy of `run`; only `act` itself refers to the local map, and it
  // is not used after listRoutines returns.
  const auto act = [&all](const char* name, std::function<void(World&)> run) {
    all[name] = [run](World& world) {
      run(world);
      return CallAsm::Answer();
    };
  };
  // The routine's number becomes the answer, and a bool becomes 1 or 0. Even a 0 is an answer and
  // overwrites the script variable, so routines that should leave it alone belong to `act`.
  const auto answer = [&all](const char* name, std::function<int(World&)> run) { all[name] = run; };

  act("SelectMenu", &World::useSelectItem);
  act("OverworldHatchEgg", &World::hatchEggs);
  act("ItemfinderSound", soundItemfinder);
  act("PlayPoisonSFX", [](World& world) {
    world.playSfxNamed("Sfx_Poison", 11);
    world.poisonBGFlash();
  });
  act("SetMemEvent", [](World& world) {
    if (world.hiddenItemEvent) EventFlags(world.save()).set(*world.hiddenItemEvent);
  });

  // These two belong together: the first puts up the caller's box and the second takes it down.
  act("RingTwice_StartCall", ringAndShowCaller);
  act("InitCallReceiveDelay", hideCallerAndRest);

  // The world must have set curFruitTree beforehand. The fruit is left in curFruit rather than
  // answered.
  act("GetCurTreeFruit", [](World& world) { world.curFruit = world.fruitTreeItem(world.curFruitTree); });
  act("TryResetFruitTrees", &World::fruitTreeReset);
  answer("CheckFruitTree", [](World& world) { return world.fruitTreePicked(world.curFruitTree); });
  act("PickedFruitTree", [](World& world) { world.fruitTreePick(world.curFruitTree); });

  act("GetPartyNickname", nameMoveUser);
  act("SetStrengthFlag", switchStrengthOn);
  answer("TryStrengthOW", [](World& world) {
    constexpr int ALREADY_ON = 0, CANNOT = 1, MAY = 2;
    // The world is asked first, so a yes gives 2 even if strength is on already. After a no,
    // strength that is on gives 0 and strength that is off gives 1.
    return world.tryStrengthOW() ? MAY : world.strengthActive ? ALREADY_ON : CANNOT;
  });
  answer("AskCutScript_CheckMap", &World::somethingToCut);
  act("CutDownTreeOrGrass", clearObstacle);
  act("DisappearWhirlpool", [](World& world) {
    clearObstacle(world);
    world.playWhirlpoolSound();
  });
  act("BlindingFlash", [](World& world) {
    world.flashUsed = true;
    // The map's images are redrawn only when applyPalettes reports true.
    if (world.applyPalettes()) world.refreshMapImages();
  });
  answer("CheckContinueWaterfall", &World::waterfallContinues);
  answer("HasRockSmash", lacksRockSmash);
  act("PutTheRodAway", [](World& world) { world.fishing = false; });
  answer("Fishing_CheckFacingUp", [](World& world) { return world.facing() == Direction::up; });
  answer("CheckCanUseWateringBottle", facesDisguisedTree);

  // Without a cell the second half is not evaluated, so the empty optional is never read and the
  // answer is 0.
  answer("TreeMonEncounter",
         [](World& world) { return world.curHeadbuttCell && world.tryHeadbutt(*world.curHeadbuttCell); });
  act("RockMonEncounter", &World::rockMonEncounter);
  answer("SweetScentEncounter", &World::sweetScentEncounter);
  act("TrainerWalkToPlayer", &World::trainerApproach);

  // The answer is 1 while at least one of the party is healthy and 0 when none is, so here 0 is
  // the whiteout.
  answer("CheckWhitedOut", [](World& world) { return world.save().party().healthyCount() > 0; });
  act("HalveMoney", [](World& world) {
    if (Save::Player player = world.save().player(); !player.absent()) player.money(player.money() / 2);
  });
  act("GetWhiteoutSpawn", findWhiteoutSpawn);

  // Nothing is left for these to do: the world's own fades, flight, rod, menus, calls and item balls have done it.
  for (const char* name :
       {"GiveItemScript_DummyFunction", "OverworldBGMap", "BattleBGMap", "HideSprites", "FlyFromAnim", "FlyToAnim",
        "SkipUpdateMapSprites", "LoadWalkingSpritesGFX", "LoadFishingGFX", "ShakeHeadbuttTree", "StartMenu", "HangUp",
        "LoadTavishScript", "LoadFerrandScript", "MomTriesToBuySomething_ASMFunction", "EnableWildEncounters",
        "TryReceiveItem"})
    act(name, [](World&) {});
  return all;
}

}  // namespace

const std::map<std::string, CallAsm::Routine, std::less<>>& CallAsm::all() {
  // Built at the first call and kept until the program ends, so the reference stays good and
  // nameFor and run see the same table.
  static const auto routines = listRoutines();
  return routines;
}

}  // namespace kirvane::gen2
