/*
 * Decides whether the player's monster ignores its order, and plays out what it does instead. The
 * badges set a level cap, and only a monster with another owner's id and a level above the cap is
 * rolled for. True means that the order was disobeyed and the turn is used up; false lets the
 * chosen move go ahead.
 */
#include "battle/gen2/turn/Obedience.h"

#include "battle/gen2/moves/MoveUse.h"
#include "battle/gen2/rules/Statuses.h"
#include "battle/gen2/turn/MoveLocks.h"
#include "kirvane/gen2/Badges.h"
#include "kirvane/gen2/Mon.h"

namespace kirvane::gen2 {

int Obedience::obedienceLevel() const {
  if (const auto theirs = battle.byMod<int>("obedienceLevel"_n)) return amountOf(*theirs);
  // Runs from the highest badge down, so the first one owned gives the best cap. The top entry
  // lies one above the highest level, which no monster exceeds.
  for (const auto& [badge, level] : {std::pair{8, Mon::MAX_LEVEL + 1}, {6, 70}, {4, 50}, {2, 30}})
    if (Badges::hasNevra(battle.save(), badge)) return level;
  return 10;
}

bool Obedience::useAnotherMove(const std::string& chosen) {
  const Monster monster = battle.player();
  std::vector<std::string> others;
  for (const MoveEntry& entry : monster.moves())
    if (entry.id() != chosen && entry.pp() > 0 && !MoveLocks::moveDisabled(monster, entry.id()))
      others.push_back(entry.id());
  if (others.empty()) return false;
  MoveUse::useMove(battle, monster, battle.enemy(), others[battle.dice().below(others.size())]);
  return true;
}

bool Obedience::checkObedience(const std::string& move) {
  if (const auto theirs = battle.byMod<bool>("checkObedience"_n, move)) return *theirs;
  const Monster monster = battle.player();
  const auto owner = monster.otId(), player = battle.save().player().id();
  if (Volatile::peek(monster).chargeMove().present() || !owner || !player || owner == player) return false;
  const int cap = obedienceLevel(), level = amountOf(monster.level());
  if (level <= cap) return false;

  // With cap 30 and level 50 the limit is 80, so the first roll obeys on 0 to 29. The same chance
  // then picks another move, and if there is none, the code falls through to the moods.
  const int limit = std::min(255, cap + level);
  if (battle.rollBelow(limit) < cap) return false;
  if (battle.rollBelow(limit) < cap && useAnotherMove(move)) return true;

  // In that example the margin is 20: a byte below 20 brings a nap, 20 to 39 a hit on itself, and
  // the rest only loafing.
  const int margin = level - cap, mood = battle.dice().byte();
  if (mood < margin) {
    Statuses(battle).fallAsleep(monster, battle.dice().oneTo(7), " began to nap!");
  } else if (mood < 2 * margin) {
    battle.sayOf(monster, " won't obey!");
    Statuses(battle).confusionSelfHit(monster);
  } else {
    constexpr const char* LOAFING[] = {" is loafing around.", " won't obey!", " turned away!", " ignored orders!"};
    battle.sayOf(monster, LOAFING[battle.dice().below(std::size(LOAFING))]);
  }
  return true;
}

}  // namespace kirvane::gen2
