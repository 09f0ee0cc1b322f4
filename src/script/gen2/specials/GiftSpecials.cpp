// The third edition's gifts: the tutor's moves, the dragon's, the odd egg, and the shrine.
#include "battle/gen2/Battle.h"
#include "core/gen2/Data.h"
#include "core/gen2/WorldNumbers.h"
#include "kirvane/gen2/Mon.h"
#include "kirvane/gen2/Roles.h"
#include "script/gen2/Specials.h"

namespace kirvane::gen2 {

namespace {

// The answer is 0 for a move learnt and 255 for everything else, including a choice without a
// move, for which the screen is never opened.
void tutorMove(const Special& special) {
  constexpr int TAUGHT = 0, NOT_TAUGHT = 255;
  const Data data(special.data());
  // Any choice other than 1 or 2 counts as the third.
  const int which = special.asked() == 1 || special.asked() == 2 ? special.asked() : 3;
  const std::string move = data.species().table("tutorMoves"_n).get(which).text();
  const bool taught =
      !move.empty() &&
      special.screen("Gen2MoveTutor", Table::make({{"move"_n, move}, {"moveName"_n, data.moveName(move)}})).truthy();
  special.answer(taught ? TAUGHT : NOT_TAUGHT);
}

// The gift is the last of its kind in the party.
void setDragonsMoves(const Special& special) {
  constexpr std::array<const char*, MoveList::MAX> MOVESETS[] = {{"COIL_UP", "STUN_POLLEN", "TWISTER", "QUICK_ATTACK"},
                                                                 {"COIL_UP", "GLARE_DOWN", "STUN_POLLEN", "TWISTER"}};
  // The asked number is used directly as an index, so it has to be 0 or 1. Anything else leaves
  // the party alone.
  if (special.asked() < 0 || special.asked() >= std::ssize(MOVESETS)) return;
  // The search has no early exit, so a later match replaces an earlier one.
  Monster dragon;
  for (const Monster& mon : special.party())
    if (mon.species() == roles::GIFT_DRAGON) dragon = mon;
  if (dragon.absent()) return;
  // Move slots count from 1, and all four are overwritten with fresh entries.
  for (int slot = 1; const char* move : MOVESETS[special.asked()])
    dragon.ensureMoves().set(slot++, MoveEntry::fresh(Data(special.data()).moves(), move));
}

// One row holds a species with its own moves and two finished forms, so the stats are looked up
// and not worked out.
struct OddEgg {
  struct Move {
    const char* id = nullptr;
    int pp = 0;
  };
  struct Form {
    // The chances are whole percents, and over both forms of all the rows they add up to 100. Keep
    // that sum when changing one.
    int percent, otId;
    // The order is hp, attack, defense, speed, special attack, special defense, as layOddEgg
    // unpacks it.
    std::array<int, 6> stats;
  };
  const char* species;
  std::array<Move, 2> moves;
  Form plain, shiny;
};
// Every odd egg gets this move after those of its species.
constexpr OddEgg::Move ODD_EGGS_OWN_MOVE{"CONFUSING_HUM", 10};
// clang-format off
constexpr OddEgg ODD_EGGS[] = {
    {"ZIPPET",   {{{"CRACKLE", 30}, {"GROWL", 20}}},           {8, 2048, {17, 9, 6, 11, 8, 8}},     {1, 256, {17, 9, 7, 12, 9, 9}}},
    {"DOELET",   {{{"BUMP", 35}, {"GROWL", 20}}},              {16, 4096, {20, 7, 7, 6, 9, 10}},    {3, 768, {20, 7, 8, 7, 10, 11}}},
    {"BUBBIT",   {{{"SPORE_PUFF", 15}, {"GROWL", 20}}},        {16, 4096, {24, 8, 6, 6, 9, 7}},     {3, 768, {24, 8, 7, 7, 10, 8}}},
    {"MOTHLIT",  {{{"BUMP", 35}, {"DUSK_NIP", 30}}},           {14, 3584, {19, 8, 6, 11, 13, 11}},  {2, 512, {19, 8, 7, 12, 14, 12}}},
    {"EMBLAMB",  {{{"EMBER_PUFF", 25}}},                       {10, 2560, {19, 12, 8, 13, 12, 10}}, {2, 512, {19, 12, 9, 14, 13, 11}}},
    {"NIBBIN",   {{{"QUICK_ATTACK", 30}, {"GLARE_DOWN", 30}}}, {12, 3072, {19, 11, 8, 14, 11, 10}}, {2, 512, {19, 11, 9, 15, 12, 11}}},
    {"BUCKLET",  {{{"BUMP", 35}}},                             {10, 2560, {18, 8, 8, 8, 8, 8}},     {1, 256, {18, 8, 9, 9, 9, 9}}}};
// clang-format on

Monster layOddEgg(const Table& data, const OddEgg& kind, bool shiny) {
  constexpr int LEVEL = 5, EXPERIENCE = 125, EGG_STEPS = 20;
  MoveList moves(Table::make());
  // A species with one move leaves its second entry without an id. That entry is skipped, so
  // EMBLAMB has EMBER_PUFF and then this move, with no gap between.
  for (const auto& [id, pp] : {kind.moves[0], kind.moves[1], ODD_EGGS_OWN_MOVE})
    if (id) moves.append(Table::make({{"id"_n, id}, {"pp"_n, pp}, {"maxPp"_n, pp}}));
  const StatBlock dvs = shiny ? Mon::dvsOfBytes(0x2a, 0xaa) : Mon::dvsOfBytes(0, 0);
  // The maker may fail, and then the empty result goes straight back to the caller.
  Monster egg = Mon::make(data, kind.species, LEVEL, {.dvs = dvs, .moves = moves, .hp = 0, .nickname = "EGG"});
  if (egg.absent()) return egg;
  const auto& [percent, otId, stats] = shiny ? kind.shiny : kind.plain;
  egg.experience(EXPERIENCE);
  // The table's stats replace whatever Mon::make gave, so they must be set after it.
  egg.stats(StatSet(Table::make({{"hp"_n, stats[0]},
                                 {"attack"_n, stats[1]},
                                 {"defense"_n, stats[2]},
                                 {"speed"_n, stats[3]},
                                 {"specialAttack"_n, stats[4]},
                                 {"specialDefense"_n, stats[5]}})));
  egg.makeEgg(EGG_STEPS);
  // The egg is left with no hp, whatever the stats above say.
  egg.hp(0);
  egg.ot("ODD");
  egg.otName("ODD");
  egg.otId(otId);
  return egg;
}

// One roll picks both the species and the form, by walking the table and adding up the chances.
Monster drawOddEgg(const Table& data, const Dice& dice) {
  constexpr int HIGHEST = 0xffff;
  const int roll = dice.below(HIGHEST + 1);
  int percent = 0;
  for (const OddEgg& kind : ODD_EGGS)
    for (const bool shiny : {false, true}) {
      percent += (shiny ? kind.shiny : kind.plain).percent;
      // Each form owns the rolls above the previous bound up to its own. The plain ZIPPET has 8
      // percent, so 0 to 5242, and the shiny one ends at 9 percent, so 5243 to 5898. The last
      // bound is 65535, the highest roll.
      if (roll <= percent * HIGHEST / 100) return layOddEgg(data, kind, shiny);
    }
  // With chances that add up to 100 the loop has always returned by now.
  return {};
}

void giveOddEgg(const Special& special) {
  const Save save = special.save();
  if (save.absent() || special.data().absent()) return;
  Party party(save.block("party"_n));
  // A full party gets no egg, and the dice are not rolled for it.
  const Monster egg = party.full() ? Monster() : drawOddEgg(special.data(), special.vm.dice);
  if (egg.absent()) return;
  Mon::stampOT(save, egg);
  // The ticket is taken only once there is an egg to give, so a player turned away above keeps it.
  if (const Value ticket = special.service(SpecialHooks::itemIndex)(roles::EGG_TICKET); ticket.truthy())
    special.service(SpecialHooks::takeItem)(ticket, 1);
  party.append(egg);
}

// The mark lives in the machine's state and ties the battle to the check that follows it.
constexpr Name SHRINE_ARMED{"verdelleArmed"};

void armShrine(const Special& special) {
  constexpr int BATTLE_TYPE = numberNamed(SCRIPT_VARIABLES, "VAR_BATTLETYPE");
  // The battle type is set ahead of the battle, which the script starts on its own.
  special.vm.hook(VmHooks::writeVar)(BATTLE_TYPE, Battle::BATTLETYPE_VERDELLE);
  special.vm.state().set(SHRINE_ARMED, true);
}

void checkShrineCatch(const Special& special) {
  VmState machine = special.vm.state();
  // A catch counts only if the shrine was armed, so one from another battle is not taken for it.
  const bool caught = machine.get(SHRINE_ARMED).truthy() && machine.battleOutcome().text() == "caught";
  // The mark is cleared whatever the outcome, so a second check answers false until the shrine is
  // armed again.
  machine.set(SHRINE_ARMED, {});
  if (caught) special.save().belmireState().verdelleCaught(true);
  special.answer(caught);
}

}  // namespace

void addGiftSpecials(Specials& list) {
  list.add("MoveTutor", tutorMove);
  list.add("GiveDragon", setDragonsMoves);
  list.add("GiveOddEgg", giveOddEgg);
  list.add("VerdelleShrineEvent", armShrine);
  list.add("CheckCaughtVerdelle", checkShrineCatch);
}

}  // namespace kirvane::gen2
