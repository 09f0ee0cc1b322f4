/*
 * Builds the monsters that a trainer brings into a fight. The members come from the trainer's own
 * record, mods may answer with others, and each one is then built at its level with the DVs that
 * trainers share. Two passes over the finished party settle the moves: signature moves go in
 * first, and a member's own move list, where it has one, replaces the whole set afterwards. Both
 * passes find monsters by position, so the party has to keep the order of its members.
 */
#include "battle/TrainerParty.h"

#include <algorithm>

#include "base/Merge.h"
#include "base/text/Format.h"
#include "core/Data.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"
#include "kirvane/Kirvane.h"

namespace kirvane {

namespace {

using Members = ListOf<Trainer::Member>;

// The slot counts from 1, as do positions in a party.
constexpr int SIGNATURE_SLOT = 3, HIGHEST_LEVEL_IN_A_BYTE = 255;

// A rule applies when all its conditions hold. An `onlyInParty` of 0 stands for every party of the
// class, and a null `onlyFor` for every species.
struct SignatureMove {
  const char* oppClass;
  int position;  // in the party
  const char* move;
  int onlyInParty = 0;
  const char* onlyFor = nullptr;  // a species
};

// Rows are tested independently, so one class may have several. The last three share class and
// position but name different species, so one monster matches at most one of them. FISSURE for
// OPP_MORDECK is limited to party 3.
constexpr SignatureMove SIGNATURE_MOVES[] = {{"OPP_ROWDEN", 2, "BIDE"},
                                             {"OPP_MARISSE", 2, "BUBBLEBEAM"},
                                             {"OPP_VOLLEN", 3, "THUNDERBOLT"},
                                             {"OPP_IVERNE", 3, "MEGA_DRAIN"},
                                             {"OPP_NOXLEY", 4, "TOXIC"},
                                             {"OPP_SEREVA", 4, "PSYWAVE"},
                                             {"OPP_ASHGAR", 4, "FIRE_BLAST"},
                                             {"OPP_MORDECK", 5, "FISSURE", 3},
                                             {"OPP_ISMELDE", 5, "BLIZZARD"},
                                             {"OPP_BRUGOR", 5, "FISSURE"},
                                             {"OPP_OMBRINE", 5, "TOXIC"},
                                             {Trainer::LAST_OF_LEAGUE, 5, "BARRIER"},
                                             {Trainer::FINAL_RIVAL, 1, "SKY_ATTACK"},
                                             {Trainer::FINAL_RIVAL, 6, "MEGA_DRAIN", 0, "SPRIGGORN"},
                                             {Trainer::FINAL_RIVAL, 6, "FIRE_BLAST", 0, "KINDLORN"},
                                             {Trainer::FINAL_RIVAL, 6, "BLIZZARD", 0, "RIPPLARN"}};

// Changes the monsters of `party` in place. A rule whose position lies beyond the end of a short
// party finds an absent monster and is skipped.
void teachSignatureMoves(const Table& data, const Party& party, const std::string& oppClass, int partyIndex) {
  for (const SignatureMove& rule : SIGNATURE_MOVES) {
    const Monster mon = party.at(rule.position);
    if (oppClass != rule.oppClass || mon.absent() || (rule.onlyInParty && partyIndex != rule.onlyInParty)) continue;
    if (rule.onlyFor && mon.species() != rule.onlyFor) continue;
    // Never leaves a gap in the list: with one move the new one goes to slot 2, with two to slot
    // 3, and with three or four it replaces the third.
    mon.moves().set(std::min(SIGNATURE_SLOT, mon.moves().length() + 1), Kirvane::freshSlot(data, rule.move));
  }
}

// The dataset's own values win over the built-in ones. They are copied, so that a change to one
// monster's DVs doesn't reach the dataset or the next monster.
StatBlock trainerDvs(const Table& data) {
  const Table own = Data(data).constants().table("trainerDvs"_n);
  if (!own.absent()) return StatBlock(Merge::shallowCopy(own));
  return StatBlock(Table::make({{"attack"_n, 9}, {"defense"_n, 8}, {"speed"_n, 8}, {"special"_n, 8}, {"hp"_n, 8}}));
}

// The order matters: stats are calculated from the DVs, so these are set first, and HP is filled
// last, from the new maximum. A level of 0 becomes 1, and one of 300 becomes 255.
Monster trainedMonster(const Table& data, const Trainer::Member& member) {
  const int level = std::clamp(member.level().integer(1), 1, HIGHEST_LEVEL_IN_A_BYTE);
  Monster mon = Kirvane::make(data, member.species(), level);
  mon.set("dvs"_n, trainerDvs(data));
  mon.stats(Stats::calc(mon.speciesIn(data), level, mon.dvs()));
  mon.hp(mon.maxHp());
  return mon;
}

// Gives back the trainer's own members when no mod listens, when the answer is absent, or when it
// fails the check below. A faulty answer thus costs the mod its say, but doesn't stop the fight.
Members membersAfterMods(const Table& data, const Members& own, const std::string& oppClass, int partyIndex) {
  static constexpr Name HOOK{"trainer.party"};
  if (!Runtime::wantsHook(HOOK)) return own;
  // An absent answer passes, as it means no change. A list passes only if it has members and the
  // dataset knows the species of each.
  const auto canFight = [&](const Values& answer) {
    const Members members(answer[0]);
    for (const Trainer::Member member : members)
      if (Data(data).species().table(Value(member.species())).absent()) return false;
    return answer[0].absent() || members.length() > 0;
  };
  // Mods change what they get in place, and the next fight begins with the trainer's own party again.
  const Values answer = askMods(
      HOOK, [](const Values& given) { return Values{given[2]}; }, {oppClass, partyIndex, Merge::deepCopy(own)},
      canFight);
  // An absent answer passes `canFight` too, so it has to be caught here before it is taken for a
  // list.
  return answer[0].absent() || !canFight(answer) ? own : Members(answer[0]);
}

}  // namespace

Party buildTrainerParty(const Table& data, const Trainer& trainer, const std::string& oppClass, int partyIndex) {
  const Members own = trainer.party(partyIndex);
  if (own.absent()) throw Error(formatText("trainer %s has no party %s", oppClass, partyIndex));
  const Members members = membersAfterMods(data, own, oppClass, partyIndex);
  // Checked after the mods had their turn, so a mod may fill a party that is empty in the data.
  if (members.length() == 0) throw Error(formatText("party %s of trainer %s is empty", partyIndex, oppClass));

  Party party(Table::make());
  for (const Trainer::Member member : members) party.append(trainedMonster(data, member));
  teachSignatureMoves(data, party, oppClass, partyIndex);
  // Runs after the signature moves, and so a member with a list of its own keeps none of them
  // unless the list names it. Members without a list keep what they have.
  for (int position = 1; position <= party.length(); position++) {
    const auto moves = members.at(position).moves();
    if (moves.absent()) continue;
    Table slots = Table::make();
    for (const Value move : moves) slots.append(Kirvane::freshSlot(data, move.shown()));
    party.at(position).set("moves"_n, slots);
  }
  return party;
}

}  // namespace kirvane
