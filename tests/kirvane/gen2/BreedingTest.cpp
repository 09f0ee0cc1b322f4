/*
 * Follows breeding from the match of two parents to the hatched monster. Parents go from the party
 * into the day care, where the egg is decided as soon as both are there; steps make it due,
 * collecting moves it to the party, and further steps hatch it. Nearly every test works on one
 * shared save, so the order of calls matters. Scripted rolls fix each random choice, and their
 * order is part of what is tested.
 */
#include "kirvane/gen2/Breeding.h"

#include "Menagerie.h"
#include "kirvane/gen2/Mail.h"

namespace kirvane::gen2 {
namespace {

struct Gen2Breeding : Menagerie {
  // Four DVs of four bits each: attack, defense, speed, special. The attack digit, 15 or 0, sets
  // the gender; defense and special differ, so the pair does not pass for relatives.
  static constexpr int HE = 0xF304, SHE = 0x060B;

  // Replaces the moves with one for each letter.
  static Monster knowing(Monster monster, std::string_view moves) {
    monster.set("moves"_n, Table::make());
    for (const char move : moves) monster.moves().append(MoveEntry::fresh({}, std::string(1, move)));
    return monster;
  }
  // A pair that gets on well, and one who stays with the player.
  void leavePair(const Dice& dice) {
    // Both deposits take position 1, since the party closes up after the first. The rolls go to
    // the second, which completes the pair and decides the egg.
    for (const Monster& member : {changed(make("PUP", 5, HE), "otId = 1"), make("PUP", 5, SHE), make("EEL")})
      join(member);
    ASSERT_TRUE(Breeding::deposit(data, save, "man", 1, {Rolls{}}) && Breeding::deposit(data, save, "lady", 1, {dice}));
  }
  // A view onto the save: the tests write guests through it and see what the steps change.
  DayCareRecord dayCare = Breeding::dayCare(save);
};

TEST_F(Gen2Breeding, CompatibilityGoesByGroupsGendersDVsAndTrainers) {
  const struct {
    const char* first;
    int firstDVs;
    const char* second;
    int secondDVs, value;
    const char* verdict;
    int chance = 10;
    const char* trainer = "otId = 1";
  } PAIRS[] = {
      {"PUP", HE, "PUP", SHE, 254, "cares", 80},
      {"PUP", HE, "PUP", SHE, 177, "friendly", 40, ""},
      {"EEL", HE, "SEAL", SHE, 128, "friendly", 30},
      {"SEAL", SHE, "PUP", HE, 51, "interest", 10, ""},
      {"PUP", 0xF603, "PUP", SHE, 255, "brimming", 80},
      {"PUP", HE, "PUP", 0xF000, 0, "none"},
      {"PUP", HE, "EEL", SHE, 0, "none"},
      {"MOTH", HE, "EEL", SHE, 0, "none"},
      {"ROCK", HE, "PUP", SHE, 0, "none"},
      {"ROCK", HE, "MIMZEL", SHE, 128, "friendly", 30},
      {"MIMZEL", HE, "MIMZEL", SHE, 0, "none"},
      {"MIMZEL", HE, "GLYPHID", SHE, 0, "none"},
  };
  for (const auto& pair : PAIRS) {
    const int value = Breeding::compatibility(data, changed(make(pair.first, 5, pair.firstDVs), pair.trainer),
                                              make(pair.second, 5, pair.secondDVs));
    EXPECT_EQ(std::tuple(value, std::string(Breeding::compatibilityText(value)), Breeding::eggChance(value)),
              std::tuple(pair.value, pair.verdict, pair.chance))
        << pair.first << " and " << pair.second;
  }
  wrap("breeding.compatibility", "function(_, asked) return asked.mon1.answer end");
  // Whatever a mod answers is brought into 0 to 255: numeric text is read and rounded down, and
  // anything that is not a number becomes 0.
  for (const auto& [answer, value] : {std::pair{"300", 255}, {"-4", 0}, {"'12.9'", 12}, {"{}", 0}, {"0/0", 0}})
    EXPECT_EQ(Breeding::compatibility(data, changed(make("PUP"), std::string("answer = ") + answer), {}), value);
}

TEST_F(Gen2Breeding, AnEggIsOfTheMothersLineWithTheFathersMovesAndAParentsDVs) {
  const Monster wolf = knowing(make("WOLF", 50, SHE), "EA"), seal = knowing(make("SEAL", 50, HE), "DEXA"),
                shifter = knowing(make("MIMZEL", 5, 0x0902), "Z");
  const struct {
    Monster first, second;
    std::vector<int> bytes;
    const char *species, *moves;
    int dvs;
  } EGGS[] = {
      // A level move needs both parents. The A that it knew is pushed out, and then inherited.
      {seal, wolf, {0xF0, 0x10}, "PUP", "C E X A", 0xF613},
      {wolf, seal, {0x00, 0x1F}, "PUP", "C E X A", 0x031C},
      {wolf, shifter, {0xF0, 0x10}, "PUP", "A B C Z", 0xF912},
      {shifter, knowing(make("DOG", 50, HE), "YD"), {0x00, 0x18}, "PUP", "A B C Y", 0x091A},
      {make("ROCK"), seal, {0x12, 0x34}, "ROCK", "", 0x1234},
      {seal, make("DOELET"), {127, 0x12, 0x30}, "DOELET", "", 0x1334},
      {seal, make("DOELET"), {128, 0x12, 0x34}, "BUCKLET", "", 0x1030},
  };
  for (const auto& each : EGGS) {
    const Monster egg = Breeding::makeEgg(data, each.first, each.second, {Rolls(each.bytes), "WREN", 7});
    SCOPED_TRACE(each.first.species() + " and " + each.second.species());
    EXPECT_EQ(egg.species(), each.species);
    EXPECT_EQ(Menagerie::each(egg.moves(), "id"_n), each.moves);
    EXPECT_EQ(spelled(egg.dvs()), spelled(Mon::dvsOfBytes(each.dvs >> 8, each.dvs)));
    // The egg is compared with a copy of itself on which these fields are set, so they must
    // already hold these values. Copying through text leaves the egg unchanged.
    EXPECT_EQ(spelled(egg), spelled(changed(Monster(literal(spelled(egg))), R"(isEgg = true, nickname = 'EGG', hp = 0,
      level = 5, experience = 125, happiness = 120, eggSteps = 2, ot = 'WREN', otId = 7)")));
  }
  EXPECT_TRUE(Breeding::makeEgg(data, {}, {}, {Rolls{}}).absent());
}

TEST_F(Gen2Breeding, TheDayCareRefusesInItsOrderAndLettersStayWithTheirHolders) {
  const auto refusal = [&](int index) { return Breeding::deposit(data, save, "outside", index).message(); };
  const Monster holder = join(changed(make("PUP"), "item = 'FERN_MAIL'"));
  EXPECT_EQ(refusal(1), "lastMon");
  // Both go in front, so the party is now a fainted monster, an egg and the holder of the letter.
  save.party().insert(1, changed(make("PUP"), "isEgg = true, hp = 0"));
  save.party().insert(1, changed(make("EEL"), "hp = 0"));
  Mail::compose(save, 3, "MINE", holder, "FERN_MAIL");
  EXPECT_EQ(refusal(4), "noMon");
  EXPECT_EQ(refusal(2), "cantAcceptEgg");
  // The holder is the last one able to fight. Only when another joins does the letter become the
  // reason.
  EXPECT_EQ(refusal(3), "lastAliveMon");
  join(make("SEAL"));
  EXPECT_EQ(refusal(3), "removeMail");
  EXPECT_EQ(Breeding::engineFlag(save, 6), false);
  EXPECT_EQ(refusal(1), "");
  // There is no ninth member, yet the occupied place is reported first.
  EXPECT_EQ(refusal(9), "occupied");
  // The first member has left, so the letter moved from position 3 to 2 with its holder.
  EXPECT_EQ(Mail::get(save, 2).message(), "MINE");
  EXPECT_EQ(Breeding::engineFlag(save, 6), true);
  EXPECT_TRUE(Breeding::takeIntro(save, "man") && Breeding::takeIntro(save, "lady") &&
              !Breeding::takeIntro(save, "man"));
}

TEST_F(Gen2Breeding, TheEggIsDecidedAtOnceAndDueWhenARollSucceeds) {
  listen("breeding.egg_created");
  // 149 and 12 are too low for the first wait and are drawn again; 150 is taken. The last two
  // bytes are the egg's DVs.
  leavePair(Rolls{149, 12, 150, 0x12, 0x34});
  const Monster egg = dayCare.egg();
  EXPECT_TRUE(heard.table(1).get("egg"_n).is(egg) && heard.table(1).get("mother"_n).is(dayCare.lady().mon()));
  // Takes all steps but the last without rolls, and hands the dice to the last one.
  const auto dueAfter = [&](int steps, const Dice& dice) {
    while (--steps) Breeding::dayCareStep(data, save, Rolls{});
    return Breeding::dayCareStep(data, save, dice);
  };
  // The first roll sets the next wait, with 0 meaning 256 steps. The second must be below the
  // chance of 80, so 80 fails here and 79 succeeds later.
  EXPECT_FALSE(dueAfter(150, Rolls{0, 80}));
  EXPECT_EQ(Breeding::collectEgg(data, save).message(), "noMon");
  EXPECT_TRUE(dueAfter(256, Rolls{1, 79}));
  // With an egg already due, further steps do not announce it again.
  EXPECT_FALSE(dueAfter(300, Rolls{}));

  while (!save.party().full()) join(make("EEL"));
  EXPECT_EQ(Breeding::collectEgg(data, save).message(), "partyFull");
  save.party().remove(1);
  // The pair is still together, so the next egg is decided at once; the rolls are its wait and its
  // DVs.
  EXPECT_TRUE(Breeding::collectEgg(data, save, {Rolls{200, 0, 0}})->is(egg));
  EXPECT_TRUE(save.party().at(6).is(egg) && dayCare.compatible() && !dayCare.hasEgg() && !dayCare.egg().is(egg));
}

TEST_F(Gen2Breeding, AGuestComesBackGrownAndHealedForItsPrice) {
  leavePair(Rolls{255, 0, 0});
  // 2300 experience is level 13, as 13 cubed is 2197 and 14 cubed 2744. Eight levels gained cost
  // 100 + 8 * 100 = 900.
  const Monster guest = changed(dayCare.man().mon(), R"(experience = 2300, hp = 0, status = 'sleep', statusTurns = 2,
    statExp = {hp = 6400}, voskrus = 48, shiny = true, extra = 1)");
  guest.moves().at(3).pp(0);
  const auto refused = [&](const char* which) {
    const auto told = Breeding::withdraw(data, save, which);
    return std::string(told ? "" : told.refusal) + std::to_string(told.price);
  };
  save.player().money(899);
  // Money is checked before room in the party, and a refusal changes neither.
  EXPECT_EQ(refused("man"), "notEnoughMoney900");
  save.player().money(1000);
  while (!save.party().full()) join(make("EEL"));
  EXPECT_EQ(refused("man"), "partyFull900");
  save.party().remove(1);
  EXPECT_EQ(refused("man"), "900");
  EXPECT_EQ(refused("man"), "noMon0");
  EXPECT_FALSE(dayCare.compatible());
  // Experience falls back to the start of level 13, and the status goes together with its turns.
  // Fields the day care does not know, such as extra, survive.
  expect(
      {{"local m = save.party[6] return save.player.money, m.level, m.experience, m.hp, m.status or m.statusTurns, "
        "m.voskrus, m.shiny, m.extra, m.otId, m.caughtLevel",
        "100, 13, 2197, 41, nil, 48, true, 1, 1, 5"}});
  // D and E were learned on leaving and pushed out A. C, emptied above, has its PP back.
  EXPECT_EQ(each(save.party().at(6).moves(), "id"_n) + each(save.party().at(6).moves(), "pp"_n), "B C D E10 15 0 0");
}

TEST_F(Gen2Breeding, GuestsEarnAPointAStepUpToTheirCeilings) {
  dayCare.man().mon(make("PUP", 100));
  // One point below the ceiling, so the second and third steps must add nothing. The price counts
  // a single level, from 99 to 100.
  dayCare.lady().mon(changed(make("PUP", 99), "experience = 0x50FFFE"));
  for (int step = 0; step < 3; step++) Breeding::step(data, save);
  EXPECT_EQ(dayCare.man().mon().experience(), 1000000);
  EXPECT_EQ(dayCare.lady().mon().experience(), 0x50FFFF);
  EXPECT_EQ(Breeding::canWithdraw(data, save, "lady").price, 200);
}

TEST_F(Gen2Breeding, EggsHatchOneAtATimeIntoNewRecords) {
  dayCare.man().mon(make("PUP"));
  for (const char* species : {"PUP", "ZIPPET"})
    join(changed(make(species), "isEgg = true, eggSteps = 1, hp = 0, voskrus = 17, nickname = 'EGG'"));
  const auto stepsUntilHatching = [&] {
    int steps = 1;
    while (!Breeding::step(data, save)) steps++;
    return steps;
  };
  // Both eggs have one count left, but the step that readies the first ends there. The second
  // waits for the next count, 256 steps later.
  EXPECT_EQ(stepsUntilHatching(), 128);
  // The hatching step gives the guest no point: 128 steps earn 127.
  EXPECT_EQ(dayCare.man().mon().experience(), 125 + 127);
  EXPECT_THAT(Breeding::readyToHatch(save), testing::ElementsAre(1));
  EXPECT_FALSE(Breeding::hatch(data, save, 1, std::nullopt, {"DAY", 4})->ofStorySpecies);
  // Position 1 no longer holds an egg, so nothing hatches.
  EXPECT_FALSE(Breeding::hatch(data, save, 1, std::nullopt));

  EXPECT_EQ(stepsUntilHatching(), 256);
  save.set("version"_n, "belmire");
  const auto hatched = Breeding::hatch(data, save, 2, "Zip", {"DAY", 4});
  // The party holds a new record, while the old one is still an egg.
  EXPECT_TRUE(hatched->ofStorySpecies && hatched->egg.isEgg() && hatched->mon.is(save.party().at(2)));
  expect({
      {"local m = save.party[1] return m.isEgg or m.nickname, m.hp, m.happiness, m.voskrus, m.otId, "
       "Mon.packCaughtData(m)",
       "nil, 20, 120, 0, 7, 5, 0"},
      {"return save.party[2].nickname, Mon.packCaughtData(save.party[2])", "'Zip', 0x81, 0x84"},
      {"return save.voskdex.caught", "{PUP = true, ZIPPET = true}"},
  });
}

}  // namespace
}  // namespace kirvane::gen2
