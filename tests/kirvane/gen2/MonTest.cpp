// Through the face, with tables of a mod's own making.
#include "Menagerie.h"
#include "kirvane/gen2/Glyphid.h"
#include "support/Logged.h"

namespace kirvane::gen2 {
namespace {

using Gen2Mon = Menagerie;

TEST_F(Gen2Mon, IsBuiltOfItsSpeciesAndAdoptsWhatItIsGiven) {
  // The HP value given as 2 is replaced: it comes from the lowest bits of the other four, all odd
  // here, which makes 15. An `hp` of 0 is kept and not taken for missing. Levels are held between
  // 1 and 100, with 5 when none is given. Tables handed in become the monster's own, not copies.
  // Only the last four moves stay: at level 20 E pushes out A, and A, learned again at 17, pushes
  // out B, which leaves CDEA.
  expect({
      {"return Mon.new(data, 'PUP', 10, {dvs = {attack = 1, defense = 3, speed = 5, special = 7, hp = 2}, hp = 0})",
       R"({species = 'PUP', name = 'Pup', level = 10, experience = 1000, hp = 0, maxHp = 33, types = {'NORMAL', 'NORMAL'},
           dvs = {hp = 15, attack = 1, defense = 3, speed = 5, special = 7}, voskrus = 0, happiness = 70,
           statExp = {hp = 0, attack = 0, defense = 0, speed = 0, special = 0}, caughtLevel = 10, shiny = false,
           stats = {hp = 33, attack = 15, defense = 15, speed = 16, specialAttack = 18, specialDefense = 20},
           moves = {{id = 'A', pp = 40, maxPp = 40}, {id = 'B', pp = 10, maxPp = 10}, {id = 'C', pp = 15, maxPp = 15},
                    {id = 'D', pp = 0, maxPp = 0}}, gender = 'female'})"},
      {"local function at(level) return Mon.new(data, 'PUP', level).level end return at(0), at(150), at(), at(1e300)",
       "1, 100, 5, 100"},
      {"return Mon.new(data, 'growth'), Mon.new(), Mon.new({}, 'PUP'), 1", "nil, nil, nil, 1"},
      {"local o = {dvs = {}, statExp = {}, moves = {}, item = 'BELL', happiness = 0, voskrus = 3, caughtTime = 2} "
       "local m = Mon.new(data, 'WOLF', 5, o) "
       "return m.dvs == o.dvs, m.statExp == o.statExp, m.moves == o.moves, m.item, m.happiness, m.voskrus, "
       "m.caughtTime",
       "true, true, true, 'BELL', 0, 3, 2"},
      {"local known = '' for _, move in ipairs(Mon.movesAtLevel(data.kirvane.PUP, 20)) do known = known .. move.id end "
       "return known, Mon.randomDVs().hp",
       "'CDEA'"},
      {"return Mon.displayName({nickname = 'N', name = 'M'}), Mon.displayName({species = 'S'}), Mon.displayName(3)",
       "'N', 'S', '?'"},
  });
}

TEST_F(Gen2Mon, StatsShininessAndGenderFollowFromDVs) {
  // Stat experience adds a quarter of its root, the root rounded up first: 10 gives 4 and so 1,
  // and 65026 gives 256 and so 64. A missing base counts as 1, hence defense 7. The HP value of 0
  // is ignored again. For shininess, attack needs the bit worth 2, which 15 has and 9 lacks.
  // Gender compares attack and speed as one byte with the ratio: 30 is below 31 and female, 31 is
  // not. 254 is female even for 255.
  expect({
      {"local function attack(word) return Mon.stats({attack = 0}, {}, 100, {attack = word}).attack - 5 end "
       "return attack(1), attack(10), attack(65025), attack(65026)",
       "0, 1, 63, 64"},
      {"return Mon.stats({hp = 100, attack = 100}, {attack = 15, defense = 1, speed = 1, specialAttack = 15, hp = 0}, "
       "50,"
       " {specialDefense = 6400})",
       "{hp = 175, attack = 120, defense = 7, speed = 7, specialAttack = 21, specialDefense = 31}"},
      {"local function shiny(attack, speed) return Mon.isShiny{attack = attack, defense = 10, speed = speed, special = "
       "10}"
       " end return shiny(2, 10), shiny(15, 10), shiny(9, 10), shiny(2, 11), Mon.isShiny()",
       "true, true, false, false, false"},
      {"local function of(ratio, attack, speed) return Mon.gender({genderRatio = ratio}, {attack = attack, speed = "
       "speed})"
       " end return of(255), of(), of(254, 15, 15), of(0), of(31, 1, 14), of(31, 1, 15)",
       "'unknown', 'unknown', 'female', 'male', 'female', 'male'"},
  });
}

TEST_F(Gen2Mon, HooksDecideShininessFirstButNeverAgainstAForcedOne) {
  // The hook answers 1, which has to become `true` in the record.
  wrap("shiny.roll",
       "function(_, c) heard[#heard + 1] = 'shiny ' .. c.species .. c.level return c.level == 9 and 1 end");
  // 'none' is no gender, so the monster keeps the one its species gives. Otherwise the ratio
  // passed to `next` decides, and DOELET turns male.
  wrap("gender.roll", R"(function(next, c)
    heard[#heard + 1] = 'gender ' .. c.ratio
    if c.level == 9 then return 'none' end
    return next{def = {genderRatio = 0}} end)");
  // `heard` runs on into the second case. Of its four lines two come from the first, and the other
  // two are gender rolls, by `new` and by `syncIdentity`. A given shininess asks no hook.
  expect({
      {"local m = Mon.new(data, 'DOELET', 9) return m.shiny, m.gender, unpack(heard)",
       "true, 'female', 'shiny DOELET9', 'gender 254'"},
      {"local m = Mon.syncIdentity(Mon.new(data, 'DOELET', 5, {shiny = true}), data) return m.shiny, m.gender, #heard",
       "true, 'male', 4"},
  });
}

TEST_F(Gen2Mon, TakesTheIdentityOfItsSpeciesWhereverTheSaveHoldsIt) {
  // Six monsters are found: one each in the party and box 9, and four in the two daycare tables.
  // The 5 in box 2 is skipped. Becoming DOG also removes the letter. An unknown species or a value
  // that is no table comes back unchanged. Refreshed HP is cut to the maximum of 12, kept at 3,
  // and filled when missing. A traded monster keeps its trainer's name and gets no id, and a
  // player without an id is given one that stays in the save.
  expect({
      {R"(local function edited() local m = Mon.new(data, 'GLYPHID', 5, {dvs = {}}) m.species = 'DOG' return m end
          local held = {party = {edited()}, boxes = {[9] = {edited()}, [2] = 5}, daycare = {mon = edited()},
                        dayCare = {man = {mon = edited()}, lady = {mon = edited()}, egg = edited()}}
          Mon.syncSaveIdentity(held, data)
          local synced = 0
          Mon.eachSaveMon(held, function(m)
            if m.name == 'Dog' and m.types[2] == 'DARK' and m.gender == 'female' and not m.glyphidLetter then
              synced = synced + 1
            end
          end)
          return synced)",
       "6"},
      {"return Mon.refreshStats({species = 'GONE', hp = 9}, data), Mon.refreshStats(4), Mon.stampOT(save, 'x')",
       "{species = 'GONE', hp = 9}, 4, 'x'"},
      {"local function hp(m) m.species = 'PUP' return Mon.refreshStats(m, data).hp end return hp{hp = 99}, hp{hp = 3}, "
       "hp{}",
       "12, 3, 12"},
      {"return Mon.stampOT(save, {}), Mon.stampOT(save, {traded = true, ot = 'HOB'})",
       "{ot = 'WREN', otName = 'WREN', otId = 7}, {traded = true, ot = 'HOB', otName = 'HOB'}"},
      {"local new = {player = {}} return Mon.stampOT(new, {}).otId == new.player.id, type(new.player.id)",
       "true, 'number'"},
  });
}

TEST_F(Gen2Mon, CaughtDataPacksAsTheCartridgeHasIt) {
  // Times given as numbers are rounded down and raised by one, at most to 3, so 2.5 gives 3, while
  // 4 and -1 give 0. The first byte holds the time in its top two bits and the level in six: 70 is
  // stored as 6, which with time 2 makes 0x86. The second holds the place in seven bits and the
  // girl's mark on top: 133 becomes 5, so 0x85. Unpacking looks at the low byte only, so -1 reads
  // as 0xFF.
  expect({
      {"local at = Mon.caughtTimeOf return at'MORN', at'DARK', at'NOON', at(0), at(2.5), at(3), at(4), at(-1), at()",
       "1, 3, 0, 1, 3, 3, 0, 0, 0"},
      {"return Mon.packCaughtData(Mon.setCaughtData({level = 70}, {timeOfDay = 'DAY', landmark = 133, playerGender = "
       "'Female'}))",
       "0x86, 0x85"},
      {"return Mon.unpackCaughtData(0x186, -1)",
       "{caughtTime = 2, caughtLevel = 6, caughtLocation = 127, caughtByGender = 'girl'}"},
      {"local function gift(by) return select(2, Mon.packCaughtData(Mon.setGiftCaughtData({}, by))) end "
       "return gift'BOY', gift'girl', gift'anybody'",
       "0x7F, 0xFE, 0x7E"},
      {"return Mon.hasCaughtData'belmire', Mon.hasCaughtData'orvo', Mon.hasCaughtData'none'", "true, false, false"},
  });
}

TEST_F(Gen2Mon, GrowsOnAModsCurveBeforeTheCartridges) {
  // Has to exist before the curves are called, as it counts the lines logged from here on.
  const LogWatch log;
  // For BENT at level 2 the sum is 9 - 60 + 200 - 140 = 9, with 9.6 rounded down. Level 1 would be
  // negative and gives 0. No curve at all means the cube. A mod's result is rounded down too, 10.4
  // to 10, and nil or a result that is not a number counts as 0. Only an error brings back the
  // cartridge's curve, which is 64 for level 4.
  expect({
      {"bent = Mon.growthFor(data, 'BENT') local total = Mon.experienceForLevel "
       "return total(bent, 1), total(bent, 2), total(bent, 100), total(nil, 3), total({denominator = 0}, 0)",
       "0, 9, 1059860, 27, 0"},
      {"local level = Mon.levelForExperience return level(bent, 8), level(bent, 9), level(bent, 2e9)", "1, 2, 100"},
      {R"(data.growth_rates = {}
          Mon.registerInto({register = function(_, id, record) data.growth_rates[id] = record end}, data)
          return Mon.growthFor(data, 'BENT').expForLevel(2))",
       "9"},
      {R"(local function on(curve)
            data.growth_rates.CUBE = {expForLevel = curve}
            return Mon.new(data, 'PUP', 4).experience
          end
          return on(function(n) return n * 2.6 end), on(function() end), on(function() return 0 / 0 end), on(error))",
       "10, 0, 0, 64"},
      {"data.growth_rates.BENT = {expForLevel = error} data.kirvane.PUP.growthRate = 'BENT' return Mon.new(data, "
       "'PUP', 2).experience",
       "9"},
  });
  EXPECT_EQ(log.lines().size(), 1u) << "a curve that always fails is told of once";
}

TEST_F(Gen2Mon, EarnsExperienceInTheCartridgesOrderOfRounding) {
  // Each factor is rounded down before the next: 640 / 7 gives 91, then 136, 204 and 306, where a
  // single multiplication would give 308. Stat experience is halved, shared by two and then
  // doubled: 255 goes to 127, 63 and 126. The answer is the amount earned, even where the total is
  // cut off at 65535. Special takes the base of special attack, not the 99.
  expect({
      {"local function worth(...) return Mon.experienceGain({baseExp = 64}, 10, ...) end return worth(), "
       "worth(1, false, {traded = true}), worth(1, true, {traded = true, luckyEgg = true}), worth(2, false, {halved = "
       "true})",
       "91, 136, 306, 22"},
      {"return Mon.experienceGain(), Mon.gainStatExp()", "1"},
      {"local m = {statExp = {hp = 65500}} "
       "return Mon.gainStatExp(m, {baseStats = {hp = 255, specialAttack = 8, specialDefense = 99}}, 2, true, true), m",
       "{hp = 126, attack = 0, defense = 0, speed = 0, special = 4}, "
       "{statExp = {hp = 65535, attack = 0, defense = 0, speed = 0, special = 4}}"},
  });
}

TEST_F(Gen2Mon, LevelsUpWithoutBeingRefilledAndTellsEachLevel) {
  listen("kirvane.level_up");
  // 64 + 279 = 343 is exactly level 7. The maximum grows from 18 to 24, so HP goes from 3 to 9 and
  // is not filled up. A negative gain changes nothing. `m` is a global so that the next sources
  // can go on with it.
  expect({
      {"m = Mon.new(data, 'PUP', 4, {dvs = {}, hp = 3}) return Mon.gainExperience(m, -5, data), m.experience",
       "{levels = 0, learned = {}}, 64"},
      {"return Mon.gainExperience(m, 279, data), m.hp, m.maxHp",
       "{levels = 3, from = 4, to = 7, learned = {'C'}}, 9, 24"},
  });
  // Three levels at once tell three events, and the move learned at 5 belongs to the first alone.
  EXPECT_EQ(each(heard, "prevLevel"_n), "4 5 6");
  EXPECT_EQ(each(heard, "learnable"_n), spelled(literal("{'C'}")) + " {} {}");
  // The total stops at what level 100 needs, 100 cubed.
  expect({{"return Mon.gainExperience(m, 1e30, data).to, m.experience", "100, 1000000"}});
}

TEST_F(Gen2Mon, LearnsAMoveOnlyIntoAFreeSlot) {
  listen("kirvane.move_learned");
  // At level 5 PUP knows three moves, so X takes the last slot. A full monster is left alone, and
  // the answer includes the entry that would have been added, for the caller to place. Evolution
  // by level finds nothing at 15, nor for DOG, which evolves by a stone only.
  expect({
      {"m = Mon.new(data, 'PUP') return Mon.learnMove(m, 'X', data)", "true"},
      {"return Mon.learnMove(m, 'A', data)", "false, 'known'"},
      {"return #m.moves, Mon.learnMove(m, 'Y', data)", "4, false, 'full', {id = 'Y', pp = 0, maxPp = 0}"},
      {"local at = Mon.evolutionAtLevel return at(data.kirvane.PUP, 16).into, at(data.kirvane.PUP, 15), "
       "at(data.kirvane.DOG, 99)",
       "'DOG'"},
  });
  // Neither refusal told an event.
  EXPECT_EQ(each(heard, "moveId"_n), "X");
}

TEST_F(Gen2Mon, OfTheLetterSpeciesHasItsFormInItsDVs) {
  // The two middle bits of each value are joined into a byte, which is divided by ten. 0x6642
  // gives 3, 3, 2 and 1, so 249 and letter 25; 0x6644 gives 250 and letter 26. In 0x9999 those
  // bits are all 0.
  for (const auto& [dvs, letter] : {std::pair{0x0000, 1}, {0x9999, 1}, {0x6642, 25}, {0x6644, 26}, {0xFFFF, 26}})
    EXPECT_EQ(make("GLYPHID", 5, dvs).glyphidLetter().integer(), letter);
  for (int letter = 1; letter <= 26; letter++) {
    EXPECT_EQ(Glyphid::letterFromDVs(Glyphid::dvsForLetter(letter)), letter);
    EXPECT_EQ(Glyphid::word(letter)->substr(0, 1), Glyphid::name(letter));
  }
  EXPECT_EQ(Glyphid::monLetter(changed(make("GLYPHID"), "glyphidLetter = 'c'")), 3);
  // B has a picture of its own for one side only, and that is used for the other too. D has none
  // and takes the species'.
  EXPECT_EQ(Glyphid::formSprite(data.table("kirvane"_n), 2, true), "b");
  EXPECT_EQ(Glyphid::formSprite(data.table("kirvane"_n), 4, true), "a-back");
  EXPECT_EQ(Glyphid::formSprite(data.table("kirvane"_n), Glyphid::index("AB"), false), std::nullopt);
}

TEST_F(Gen2Mon, OfTheLetterSpeciesIsMetOnlyInUnlockedFormsAndListedOnce) {
  EXPECT_THAT(Glyphid::unlockedLetters(literal("{[43] = true, [45] = 1}")),
              testing::ElementsAre(12, 13, 14, 15, 16, 17, 18, 24, 25, 26));
  int draws = 0;
  const auto wild = [&](const char* flags, int step) {
    // `wild` starts the count again, so `draws` tells of the latest call only. Step 1 offers the
    // letters in turn, and step 0 offers A forever.
    draws = 0;
    return Glyphid::letterFromDVs(
        Glyphid::wildDVs(literal(flags), [&] { return Glyphid::dvsForLetter(1 + draws++ * step); }));
  };
  // Without a flag nothing is refused, so the first draw stands. With flag 43 the letters 1 to 11
  // are drawn again.
  EXPECT_EQ(wild("{}", 1), 1);
  EXPECT_EQ(wild("{[43] = true}", 1), 12);
  EXPECT_EQ(wild("{[45] = true}", 0), 24);
  // A is never unlocked here, so the drawing gives up after 256 tries and makes values for 24, the
  // first letter allowed. Without that end it would loop forever.
  EXPECT_EQ(draws, 256);

  listen("glyphid.unlocked");
  for (const Monster& caught : {make("GLYPHID", 5, 0xFFFF), make("PUP"), make("GLYPHID"), make("GLYPHID", 5, 0x6644)})
    Glyphid::registerCatch(save, caught);
  // The list keeps the order of catching, not of the alphabet. PUP and the second Z add nothing
  // and tell no event.
  EXPECT_EQ(spelled(Glyphid::dex(save)), spelled(literal("{26, 1}")));
  EXPECT_EQ(each(heard, "name"_n) + " " + each(heard, "count"_n), "Z A 1 2");
}

}  // namespace
}  // namespace kirvane::gen2
