/*
 * Checks the routines that scripts call by label or by place, from the lookup of a name to their
 * effect on a world. FieldOfRoutines stands in for that world and writes down in one string what
 * it is asked to do, so the tests can compare calls and their order. The first tests need no world
 * or an empty one, and the last one lets a real script machine reach the routines through its
 * callAsm hook.
 */
#include "kirvane/gen2/EventFlags.h"
#include "kirvane/gen2/Roles.h"
#include "save/gen2/NewGame.h"
#include "script/gen2/routines/CallAsm.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/Practice.h"
#include "support/ScriptWorld.h"
#include "support/TempTime.h"
#include "support/TestGame.h"
#include "systems/gen2/phone/PhoneRing.h"

namespace kirvane::gen2 {
namespace {

// Overrides what the tests need from the context. The recording methods add a word and a space to
// done, so its text is the order of the calls.
struct FieldOfRoutines : RoutineContext {
  Save save() const override { return playthrough; }
  Table landmarks() const override { return literal("{ spawns = { SPAWN_LAKE = { map = 'LAKE' } } }"); }
  StateStack* stack() const override { return screens; }
  const PhoneContacts* contacts() const override { return book; }
  // The same contact number that the ringing test loads its call for.
  int curPhoneCaller() const override { return 5; }
  Table callerBox(const PhoneContacts::CallerName& caller) override { return Table::make({{"name"_n, caller.name}}); }
  void playSfxNamed(const char* label, int) override { done += label + std::string(" "); }
  void setNickname(const Monster& mon) override { done += mon.species() + " "; }
  void replaceBlock(int index, int block) override { done += formatText("%d=%d ", index, block); }
  void rockMonEncounter() override { done += "rock "; }
  // Fails on purpose, so that a test can see what becomes of an error inside a routine.
  void hatchEggs() override { throw Error("cracked"); }
  // Gives the second member whatever move is asked about, which is why B turns up as the strength
  // species.
  Monster partyMoveUser(const char*) override { return playthrough.party().at(2); }
  bool tryStrengthOW() override { return mayPush; }
  std::string mapId() const override { return map; }
  std::optional<int> facedMovementType() const override { return 0x17; }

  // One fainted member and one with a single hit point, and an odd sum of money to show how
  // halving rounds.
  Save playthrough{
      literal("{ player = { money = 7 }, party = { { species = 'A', hp = 0 }, { species = 'B', hp = 1 } } }")};
  // Both pointers are borrowed. They stay null except in the ringing test, which sets them to
  // objects that live as long as the field.
  StateStack* screens = nullptr;
  const PhoneContacts* book = nullptr;
  std::string done, map;
  bool mayPush = false;
};

// A known label wins even when the numbers belong to another routine, as with HalveMoney at the
// place of TryStrengthOW. An unknown or empty label falls back to the numbers, and an unknown
// place gives an empty name.
TEST(Gen2Routines, AreFoundByLabelThenByThePlaceOfAnyEdition) {
  EXPECT_EQ(CallAsm::nameFor("HalveMoney", 3, 0x4d79), "HalveMoney");
  EXPECT_EQ(CallAsm::nameFor("Unheard", 3, 0x4d79), "TryStrengthOW");
  EXPECT_EQ(CallAsm::nameFor("", 0x125, 0x16f76), "GiveItemScript_DummyFunction");
  EXPECT_EQ(CallAsm::nameFor("", 0, 0), "");
}

// An empty optional means that the script variable stays as it was, so just the routines that
// answer enter the map. Once the zeros are dropped, two are left with 1.
TEST(Gen2Routines, WithoutAWorldTenAnswerAndTheOthersLeaveTheVariable) {
  const LogWatch log;
  std::map<std::string, int> answers;
  for (const auto& [name, routine] : CallAsm::all()) {
    // A new context for each routine keeps what one sets from reaching the next.
    RoutineContext nothing;
    if (const auto answer = CallAsm().run(nothing, name)) answers[name] = *answer;
  }
  EXPECT_EQ(answers.size(), 10u);
  std::erase_if(answers, [](const auto& entry) { return entry.second == 0; });
  EXPECT_EQ(answers, (std::map<std::string, int>{{"HasRockSmash", 1}, {"TryStrengthOW", 1}}));
  EXPECT_THAT(log.lines(), testing::IsEmpty());
}

// The calls build on one another: names, flags and block numbers set by earlier lines are read by
// later ones.
TEST(Gen2Routines, WorkOnTheWorldAndItsSave) {
  FieldOfRoutines world;
  CallAsm routines;
  routines.run(world, "GetPartyNickname");
  EXPECT_EQ(routines.run(world, "HasRockSmash"), 0);
  routines.run(world, "SetStrengthFlag");
  EXPECT_EQ(routines.run(world, "TryStrengthOW"), 0);
  world.mayPush = true;
  EXPECT_EQ(routines.run(world, "TryStrengthOW"), 2);
  // Index 0 has to count as a real block. The first routine has an index but no replacement yet
  // and must change nothing, since 0=4 is recorded once.
  world.cutWhirlpoolBlockIndex = 0;
  routines.run(world, "CutDownTreeOrGrass");
  world.cutWhirlpoolReplacement = 4;
  routines.run(world, "DisappearWhirlpool");
  routines.run(world, "RockMonEncounter");
  // The recorded text ends with the space after rock, and the final B is strengthSpecies.
  EXPECT_EQ(world.done + world.strengthSpecies, "A B 0=4 rock B");

  EXPECT_EQ(routines.run(world, "CheckCanUseWateringBottle"), 0);
  world.map = roles::DISGUISED_TREE_ROUTE;
  EXPECT_EQ(routines.run(world, "CheckCanUseWateringBottle"), 1);
  EXPECT_EQ(routines.run(world, "CheckWhitedOut"), 1);
  world.hiddenItemEvent = 200;
  for (const char* name : {"HalveMoney", "SetMemEvent", "GetWhiteoutSpawn"}) routines.run(world, name);
  // Half of 7 is rounded down to 3.
  EXPECT_EQ(world.save().player().money(), 3);
  EXPECT_TRUE(EventFlags(world.save()).get(200));
  EXPECT_EQ(world.defaultSpawnpoint, "SPAWN_HOME");
  // Without a blackoutMap the spawn was SPAWN_HOME; now LAKE matches the map of the one entry in
  // landmarks().
  world.save().set("blackoutMap"_n, "LAKE");
  routines.run(world, "GetWhiteoutSpawn");
  EXPECT_EQ(world.defaultSpawnpoint, "SPAWN_LAKE");

  const LogWatch log;
  // The right side runs because the left gives an empty optional. Two failures with one log line
  // mean that a repeated error is told once.
  EXPECT_FALSE(routines.run(world, "OverworldHatchEgg") || routines.run(world, "OverworldHatchEgg"));
  EXPECT_THAT(log.lines(), testing::ElementsAre(testing::HasSubstr("cracked")));
}

// Runs the script of an incoming call on a real machine, while the routines it calls work on the
// field's stack and contacts.
TEST(Gen2Routines, AnIncomingCallRingsTwiceUnderOneBoxAndTakesItDown) {
  const TempTime monday;
  TestGame game;
  ScriptWorld world(practice::dataset("orvo"), newGame());
  world.serveAll();
  world.late = true;
  const PhoneContacts contacts(world.data);
  FieldOfRoutines field;
  field.playthrough = world.save;
  field.screens = &game.stack();
  field.book = &contacts;
  // Passes the label and the two numbers of the place on to dispatch and hands nothing back to the
  // script.
  world.vm.face().set("callAsmFn"_n, Function([&](const Values& given) {
                        CallAsm().dispatch(field, given[0].text(), given[1].integer(), given[2].integer());
                        return Values{};
                      }));
  // Starts above zero, so that the 0 at the end shows that the call cleared it.
  PhoneState(world.save).set("timeCycles"_n, 2);
  const CallDescriptor call = Phone(contacts, world.save).loadCallerScript(5, Phone::Direction::incoming);
  world.vm->start(PhoneRing::script(call, contacts.contactName(5)));
  // Updates without finishing, so that the caller's box is still up when it is counted.
  for (int frame = 0; frame < 200; frame++) world.vm->update();
  EXPECT_EQ(field.done, "Sfx_Call Sfx_Call ");
  ASSERT_EQ(game.stack().count(), 1);
  EXPECT_EQ(game.stack().top().get("name"_n).text(), "PIP");

  // Another screen now lies over the box. Finishing must take down the box itself and not whatever
  // is on top, so the one screen left has no name.
  game.stack().push(Table::make());
  world.finish();
  EXPECT_TRUE(game.stack().count() == 1 && game.stack().top().get("name"_n).absent());
  const auto pages = world.pages();
  EXPECT_TRUE(pages.size() > 2 && pages.front().starts_with("RING!") && pages.back() == "Click!");
  EXPECT_EQ(PhoneState(world.save).timeCycles(), 0);
}

}  // namespace
}  // namespace kirvane::gen2
