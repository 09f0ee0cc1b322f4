/*
 * Answers which move a monster is bound to and which ones it may pick. Three separate rules each
 * name a move or give an empty id, and the forced move is the first that isn't empty. The list of
 * usable moves combines that with PP and disabling. State is only read, except that asking for an
 * encored move can end the encore.
 */
#include "battle/gen2/turn/MoveLocks.h"

#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

std::string MoveLocks::lockedInMove(const Monster& monster) {
  const Volatile state = Volatile::peek(monster);
  const std::string rampage = state.rampageTurns().positive() ? state.rampageMove().value() : "";
  // Each fallback applies only when the one before is missing: the charging move wins over the
  // rollout, and that over a rampage with turns left.
  return state.chargeMove().value(state.rolloutLock().value(rampage));
}

std::string MoveLocks::fightLockedMove(const Monster& monster) {
  const Volatile state = Volatile::peek(monster);
  return state.bideTurns().present() ? state.bideMove().value() : "";
}

std::string MoveLocks::encoredMove(const Monster& monster) {
  const Volatile state = Volatile::peek(monster);
  const std::string move = state.encore().value();
  if (move.empty() || Battle::findMove(monster, move).pp() > 0) return move;
  state.endEncore();
  return "";
}

std::string MoveLocks::forcedMove(const Monster& monster) {
  // The order is the priority: a locked move beats an encore, and an encore beats stored energy.
  for (const auto rule : {lockedInMove, encoredMove, fightLockedMove})
    if (std::string move = rule(monster); !move.empty()) return move;
  return "";
}

bool MoveLocks::moveDisabled(const Monster& monster, const std::string& move) {
  return Volatile::peek(monster).disabled().is(move);
}

bool MoveLocks::hasUsableMoves(const Monster& monster) {
  for (const MoveEntry& entry : monster.moves())
    if (entry.pp() > 0 && !moveDisabled(monster, entry.id())) return true;
  return false;
}

MoveList MoveLocks::usableMoves(const Monster& monster) {
  const std::string forced = forcedMove(monster);
  std::string locked = lockedInMove(monster);
  if (locked.empty()) locked = fightLockedMove(monster);
  MoveList usable(Table::make());
  for (const MoveEntry& entry : monster.moves()) {
    const std::string move = entry.id();
    // A locked move stays usable with no PP or while disabled, but an encored one gets no such
    // pass. An encored move that is also disabled therefore leaves the list empty.
    const bool free = (!locked.empty() && move == locked) || (entry.pp() > 0 && !moveDisabled(monster, move));
    if (free && (forced.empty() || move == forced)) usable.append(entry);
  }
  return usable;
}

}  // namespace kirvane::gen2
