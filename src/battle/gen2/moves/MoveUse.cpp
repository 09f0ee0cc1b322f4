/*
 * Carries one use of a move through a fixed chain of steps: paying PP, announcing, recording,
 * charging, reaching the target, then either a handler or the ordinary path of accuracy, damage,
 * stat changes and status. run() holds the order, and many steps can end the use early. What must
 * outlast the use, such as locks, ramps and charges, lives in the Volatile records of the two
 * monsters, while secondHalf_, sureHit_ and dealt_ hand results to later steps. Moves that call
 * others come back in through useMove, with copyDepth raised so that the inner use knows it was
 * called.
 */
#include "battle/gen2/moves/MoveUse.h"

#include "base/ForAWhile.h"
#include "base/Tables.h"
#include "battle/gen2/moves/MoveEffects.h"
#include "battle/gen2/rules/BattleStats.h"
#include "battle/gen2/rules/Effects.h"
#include "battle/gen2/rules/Hits.h"
#include "battle/gen2/rules/Statuses.h"
#include "battle/gen2/turn/MoveLocks.h"
#include "core/Strings.h"
#include "core/gen2/Data.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"

namespace kirvane::gen2 {

namespace {

constexpr int MOST_MOVES_UNDER_WAY = 6;  // the game needs two; a mod's handler may call for ever

// While it lives, moves count as called by another.
struct CallingMove {
  // The destructor takes back exactly the one added here, also when the inner move leaves by an
  // exception.
  explicit CallingMove(CountSlot of) : depth(std::move(of)) { depth.add(1); }
  ~CallingMove() { depth.add(-1); }
  CountSlot depth;
};

std::string trapLine(const std::string& move, const std::string& user, const std::string& target) {
  if (move == "BIND") return user + " used BIND on " + target + "!";
  if (move == "WRAP") return target + " was WRAPPED by " + user + "!";
  if (move == "CLAMP") return target + " was CLAMPED by " + user + "!";
  return target + " was trapped!";
}

}  // namespace

void MoveUse::useMove(Battle& battle, const Monster& attacker, const Monster& defender, const std::string& moveId) {
  if (battle.byMod("useMove"_n, attacker, defender, moveId)) return;
  // The count is 0 to 5 on entry for six nested uses; a seventh finds 6 and throws.
  if (battle.movesUnderWay >= MOST_MOVES_UNDER_WAY) throw Error("moves call one another without end");
  const ForAWhile deeper(battle.movesUnderWay, battle.movesUnderWay + 1);
  MoveUse(battle, attacker, defender, moveId).run();
}

MoveUse::MoveUse(Battle& battle, const Monster& attacker, const Monster& defender, const std::string& moveId)
    : battle_(battle),
      attacker_(attacker),
      defender_(defender),
      own_(Volatile::of(attacker)),
      theirs_(Volatile::of(defender)),
      id_(moveId),
      move_(battle.moveDef(moveId)),
      effect_(move_.effect()) {}

void MoveUse::run() {
  // The previous use's event must go first: isReady() marks whatever event is kept here, and that
  // has to be the one that announce() puts.
  battle_.fields().moveEvent().clear();
  if (move_.absent()) return battle_.sayOf(attacker_, " has no move to use!");
  if (!pay()) return;
  // Paying for a move without EFFECT_RAGE ends the rage here, even if that move then misses.
  own_.rage() = is("EFFECT_RAGE");
  announce();
  // The calling move leaves before record(), so turnsTaken goes up once, in the use of the move
  // that it calls.
  if (is("EFFECT_METRONOME") || is("EFFECT_MIRROR_MOVE") || is("EFFECT_SLEEP_TALK")) return callAnother();
  record();
  if (!isReady() || !hasItsOpening() || !reachesTarget() || ranHandler()) return;
  if (is("EFFECT_DREAM_EATER") && defender_.status() != Status::SLEEP) return battle_.miss(attacker_);

  // Power comes before the accuracy roll, so a magnitude is announced even when the move then
  // misses.
  const int power = powerOfThisUse();
  const bool hits = hitsByAccuracy();
  // The user pays whether the move hits or not. reachesTarget() pays on its own early exits, which
  // never get here, so nobody pays twice.
  paySelfdestruct();
  if (!hits) {
    own_.endRamp();
    return battle_.miss(attacker_);
  }
  if (is("EFFECT_SUBSTITUTE")) return makeSubstitute();
  if (const auto fixed = Effects::fixedDamage(move_, attacker_, defender_, battle_.dice())) return dealFixed(*fixed);
  // A move without power skips the blow but goes on to stats and status; an immune target ends the
  // use before both.
  if (power > 0 && !strike(ramp(power))) return;
  if (dealt_ > 0) afterHits();
  if (is("EFFECT_DEFENSE_CURL")) own_.curled() = true;
  changeStats();
  landStatus();
}

// Settles whether this use costs PP, and moves the locks of moves that last several turns along.
// On false the PP are gone and the move has not been announced.
bool MoveUse::pay() {
  secondHalf_ = own_.chargeMove().is(id_);
  if (secondHalf_) own_.endCharge();
  const bool rampaging = is("EFFECT_RAMPAGE") && own_.rampageMove().is(id_) && own_.rampageTurns().positive();
  // The flag was read before the lock is cleared, so the last turn of a rampage is still free. It
  // leaves the user with a confusion count of 2 or 3, unless it is confused already.
  if (rampaging && own_.rampageTurns().runsOut()) {
    own_.rampageMove().clear();
    if (!own_.confuseCount().present()) own_.confuseCount() = 2 + battle_.dice().below(2);
  }
  const bool storing = is("EFFECT_BIDE") && own_.bideTurns().present();
  // Turns that continue something already paid for are free, and so is a called move, whose caller
  // went through pay() itself.
  if (secondHalf_ || rampaging || own_.rolloutLock().is(id_) || storing || isCalled()) return true;
  if (id_ == knownMoves::STRUGGLE) return true;  // also for one that has it among its moves, or the battle has no end

  // A move that the attacker does not have among its own finds no entry and goes on without cost.
  if (MoveEntry entry = Battle::findMove(attacker_, id_); !entry.absent()) {
    if (entry.pp() <= 0) {
      battle_.say(Strings::get("There's no PP left\nfor this move!"));
      return false;
    }
    entry.pp(entry.pp() - 1);
  }
  // Free uses have returned above, so a called rampage does not lock the user. The count of 1 or 2
  // is for the turns after this one.
  if (is("EFFECT_RAMPAGE") && attacker_.status() != Status::SLEEP) {
    own_.rampageMove() = id_;
    own_.rampageTurns() = battle_.dice().oneTo(2);
  }
  return true;
}

void MoveUse::announce() {
  const std::string text = Strings::get("%s\nused %s!", Battle::monName(attacker_), move_.nameOr(id_));
  battle_.fields().moveEvent().put(battle_.tell(BattleEvent::MOVE, attacker_, {{"move"_n, id_}, {"text"_n, text}}));
  if (Runtime::wants("battle.move_used"_n))
    Runtime::emit("battle.move_used"_n, battle_.payload({{"user"_n, attacker_},
                                                         {"target"_n, defender_},
                                                         {"move"_n, move_},
                                                         {"isCalled"_n, isCalled()},
                                                         {"moveId"_n, id_},
                                                         {"side"_n, wordOf(battle_.sideOf(attacker_))}}));
}

std::string MoveUse::pickToCall() {
  if (is("EFFECT_MIRROR_MOVE")) {
    // A last move that the attacker knows itself is not copied; the empty answer makes
    // callAnother() fail.
    const std::string last = theirs_.lastMove().value();
    return attacker_.moves().has(last) ? "" : last;
  }
  if (is("EFFECT_METRONOME")) {
    // The order is looked for in the constants, then in the move data, and last in the battle's
    // own list.
    Table order = battle_.data().table("constants"_n).table("moveOrder"_n);
    if (order.absent()) order = Data(battle_.data()).moves().table("order"_n);
    return Effects::metronomePick(order.absent() ? battle_.moveOrder() : order, attacker_.moves(), battle_.dice());
  }
  if (attacker_.status() != Status::SLEEP || isCalled()) return "";
  std::vector<std::string> pool;
  for (const MoveEntry& entry : attacker_.moves()) {
    const std::string id = entry.id(), effect = battle_.moveDef(id).effect();
    // Charging moves, EFFECT_BIDE, disabled moves and this move itself stay out of the pool. With
    // three ids in it, below(3) gives an index from 0 to 2.
    if (id != id_ && !MoveLocks::moveDisabled(attacker_, id) && !Effects::charge(effect) && effect != "EFFECT_BIDE")
      pool.push_back(id);
  }
  return pool.empty() ? "" : pool[battle_.dice().below(pool.size())];
}

void MoveUse::callAnother() {
  const std::string picked = pickToCall();
  // A called move may not call another in its turn, so METRONOME picking MIRROR_MOVE ends in
  // failure here.
  if (picked.empty() || isCalled()) return battle_.fail();
  // record() keeps no last move for a called one, so the user is left with none for the target's
  // Encore, Disable or Spite to find.
  if (is("EFFECT_SLEEP_TALK")) own_.lastMove().clear();
  const CallingMove calling(battle_.fields().copyDepth());
  useMove(battle_, attacker_, defender_, picked);
}

void MoveUse::record() {
  if (!isCalled()) own_.lastMove() = id_;
  own_.turnsTaken().add(1);
  if (Table used = own_.usedMoves().ensure(); !isListed(used, id_)) used.append(id_);
  // Protect and Endure share this count of uses in a row; another move that gets this far breaks
  // the row.
  if (!is("EFFECT_PROTECT") && !is("EFFECT_ENDURE")) own_.protectCount().clear();
}

// Not on the first turn of a move that takes two.
bool MoveUse::isReady() {
  const Effects::Charge* charge = Effects::charge(effect_);
  if (!charge || secondHalf_ || (is("EFFECT_SOLARBEAM") && battle_.fields().weather().is(weathers::SUN))) return true;
  if (Runtime::wantsHook("battle.charge_required"_n)) {
    // Unless a mod changes it, the charge of true comes back and the move charges; an answer of
    // false skips the first turn.
    const auto asGiven = [](const Values& given) { return Values{Table(given[0]).get("charge"_n)}; };
    const Table context = battle_.payload({{"user"_n, attacker_},
                                           {"target"_n, defender_},
                                           {"move"_n, move_},
                                           {"charge"_n, true},
                                           {"isCalled"_n, isCalled()}});
    if (askMods("battle.charge_required"_n, asGiven, {context})[0].isFalse()) return true;
  }
  // pay() compares this id at the next use to recognise the second half, and lets that half go
  // free.
  own_.chargeMove() = id_;
  own_.vanished() = charge->vanish;
  // The event has already been told by announce(), so the first half is marked on it afterwards.
  if (const BattleEvent event(battle_.fields().moveEvent().raw()); !event.absent()) event.animParam() = 1;
  battle_.say(Strings::get(id_ == knownMoves::DIG ? Strings::source("%s dug a hole!") : charge->text,
                           Battle::monName(attacker_)));
  return false;
}

// Snoring needs sleep, and paying back a blow of the right kind; nothing turns that aside.
bool MoveUse::hasItsOpening() {
  if (is("EFFECT_SNORE") && attacker_.status() != Status::SLEEP) return battle_.fail(), false;
  if (!is("EFFECT_COUNTER") && !is("EFFECT_MIRROR_COAT")) return true;
  // A blow that took 30 is answered with 60. Both branches end in false, because the damage is
  // dealt here and no ordinary hit may follow.
  if (own_.tookThisTurn().positive() && own_.tookKind().is(is("EFFECT_COUNTER") ? hitKind::PHYSICAL : hitKind::SPECIAL))
    Hits(battle_).dealDamage(attacker_, defender_, 2 * own_.tookThisTurn().value(), {move_, id_});
  else
    battle_.fail();
  return false;
}

bool MoveUse::reachesTarget() {
  // Protection is asked first, so the lock-on mark is left alone when the move is turned aside.
  if (theirs_.protect()) {
    paySelfdestruct();
    battle_.refuse(Battle::monName(defender_) + " protected itself!");
    return false;
  }
  const bool aimed = theirs_.lockOn().take();
  sureHit_ = aimed || own_.xAccuracy() || is("EFFECT_ALWAYS_HIT");
  const std::string hiding = theirs_.chargeMove().value();
  // Aim reaches a vanished target, except with a ground move against one in the middle of FLY. The
  // other two reasons for a sure hit do not by themselves reach one that has vanished.
  const bool carried = aimed && !(hiding == knownMoves::FLY && Effects::isGroundMove(id_));
  if (!theirs_.vanished() || carried || Effects::hitsVanished(hiding, id_)) return true;
  paySelfdestruct();
  battle_.miss(attacker_);
  return false;
}

bool MoveUse::ranHandler() {
  const Table record = MoveEffects::recordFor(battle_.data(), effect_);
  if (record.get("run"_n).kind() != Kind::function) return false;
  if (MoveEffects::builtIn().call(record, effect_, "run"_n,
                                  {battle_.face(), attacker_, defender_, move_, id_, sureHit_}))
    return true;
  // A mod's handler has failed. An effect of the cartridge's goes on without it; one of the mod's does nothing.
  return !isListed(Data(battle_.data()).constants().table("moveEffectOrder"_n), effect_);
}

int MoveUse::powerOfThisUse() {
  if (is("EFFECT_RETURN") || is("EFFECT_FRUSTRATION"))
    return Effects::happinessPower(attacker_.happiness(), is("EFFECT_FRUSTRATION"));
  if (!is("EFFECT_MAGNITUDE")) return move_.power();
  const Effects::Magnitude rolled = Effects::magnitudePower(battle_.dice());
  battle_.say(Strings::get("Magnitude %d!", rolled.number));
  return rolled.power;
}

bool MoveUse::hitsByAccuracy() {
  return sureHit_ || Hits(battle_).accuracyRoll(move_, attacker_, defender_);
}

bool MoveUse::chanceComesUp() const {
  // A chance of 30 comes up on 0 to 29 out of 0 to 99; a chance of 0 draws no dice.
  return move_.effectChance() > 0 && battle_.dice().below(100) < move_.effectChance();
}

void MoveUse::paySelfdestruct() {
  if (is("EFFECT_SELFDESTRUCT")) Hits(battle_).selfdestructUser(attacker_);
}

void MoveUse::makeSubstitute() {
  const int cost = Effects::part(attacker_.maxHp(), 4);
  // The user must keep some HP: with a cost of 25 it fails at 25 HP, and at 26 it is left with 1.
  if (attacker_.hp() <= cost || own_.substitute().positive()) return battle_.fail();
  own_.substitute() = cost;
  Hits(battle_).hurt(attacker_, cost);
  battle_.sayOf(attacker_, " made a SUBSTITUTE!");
}

void MoveUse::dealFixed(int damage) {
  // The type chart does not scale fixed damage, but a multiplier of 0 still stops it.
  if (battle_.matchupsAgainst(defender_).multiplier(move_.type(), battle_.typesOf(defender_)) == 0)
    return battle_.noEffectOn(defender_);
  Hits(battle_).dealDamage(attacker_, defender_, damage, {move_, id_});
}

// Gives the power for the current step of a growing move, and ends the growth when another kind of
// move is used. Steps count from 0 and stop rising at LAST_RAMP_STEP. Reaching it releases the
// Rollout lock, so the next Rollout starts at 0, while Fury Cutter stays at the top until a miss
// or another move.
int MoveUse::ramp(int power) {
  const bool rolling = is("EFFECT_ROLLOUT");
  if (!rolling && !is("EFFECT_FURY_CUTTER")) return own_.endRamp(), power;
  const bool continues = rolling ? own_.rolloutLock().is(id_) : own_.rampMove().is(id_);
  const int count = continues ? std::min(own_.rampCount().value() + 1, Effects::LAST_RAMP_STEP) : 0;
  own_.rampMove() = id_;
  own_.rampCount() = count;
  if (rolling) own_.rolloutLock() = count < Effects::LAST_RAMP_STEP ? id_ : "";
  return Effects::rampedPower(power, count, rolling && own_.curled());
}

// False when the target is immune.
bool MoveUse::strike(int power) {
  const bool kicks = is("EFFECT_TRIPLE_KICK");
  const int planned = Effects::hitCount(effect_, battle_.dice());
  int landed = 0;
  for (; landed < planned && !defender_.isFainted(); landed++) {
    // The first kick was rolled for in run(), the later ones are rolled for here. From a power of
    // 10 the kicks get 10, 20 and 30.
    if (kicks && landed > 0 && !hitsByAccuracy()) break;
    const DamageInfo hit =
        Hits(battle_).hitOnce(attacker_, defender_, move_, kicks ? power * (landed + 1) : power, id_);
    // Immunity also releases the Rollout lock, or the user would stay tied to a move that does
    // nothing.
    if (hit.effectiveness == 0) return own_.rolloutLock().clear(), false;
    dealt_ += hit.damage;
  }
  if (landed > 1) battle_.say(Strings::get("Hit %d times!", landed));
  return true;
}

// Works from dealt_, the sum over the hits of this use: 40 dealt means 10 of recoil, or 20
// drained.
void MoveUse::afterHits() {
  if (is("EFFECT_PAY_DAY")) {
    battle_.fields().payDay().add(2 * amountOf(attacker_.level()));
    battle_.say(Strings::get("Coins scattered\neverywhere!"));
  } else if (is("EFFECT_RECOIL_HIT")) {
    Hits(battle_).hurt(attacker_, Effects::part(dealt_, 4));
    battle_.sayOf(attacker_, " is hit with recoil!");
  } else if (is("EFFECT_LEECH_HIT") || is("EFFECT_DREAM_EATER")) {
    Hits(battle_).heal(attacker_, Effects::part(dealt_, 2));
    battle_.sayOf(defender_, "'s energy was drained!");
  } else if (is("EFFECT_HYPER_BEAM")) {
    own_.recharge() = true;
  }
  // What befalls the user stands above and happens even when the target has fainted; what follows
  // needs a target still standing.
  if (defender_.isFainted()) return;
  const BattleStats stats(battle_);
  const auto held = stats.heldEffect(attacker_, "flinch");
  // A substitute keeps off both flinching and trapping.
  if (theirs_.substitute().positive()) return;
  if (stats.heldEffectStrikes(held, "HELD_FLINCH")) theirs_.flinched() = true;
  if (is("EFFECT_FLINCH_HIT") && chanceComesUp()) theirs_.flinched() = true;
  if (is("EFFECT_TRAP_TARGET") && !theirs_.wrapCount().present()) trap();
}

void MoveUse::trap() {
  theirs_.wrapCount() = 3 + battle_.dice().below(4);  // one more than the turns that it hurts
  theirs_.wrapMove() = move_.nameOr(id_);
  theirs_.wrapMoveId() = id_;
  battle_.say(trapLine(id_, Battle::monName(attacker_), Battle::monName(defender_)));
}

void MoveUse::changeStats() {
  Hits hits(battle_);
  const auto apply = [&](const Effects::StatChange& change) {
    // The sign picks the monster: a rise goes to the user, a drop to the target.
    return hits.changeStageAgainstMist(attacker_, change.stages > 0 ? attacker_ : defender_, change.stat,
                                       change.stages);
  };
  if (const auto* change = Effects::statChange(effect_)) {
    // Under mist the random failure is not asked for, which leaves the answer to
    // changeStageAgainstMist().
    if (change->stages < 0 && !theirs_.mist() && hits.aiRandomFail(attacker_, defender_)) return battle_.fail();
    if (!apply(*change)) battle_.markMissed();
  } else if (const auto* onHit = Effects::statChangeOnHit(effect_)) {
    if (dealt_ > 0 && chanceComesUp()) apply(*onHit);
  } else if (is("EFFECT_ALL_UP_HIT") && dealt_ > 0 && chanceComesUp()) {
    // One roll decides for the whole set of stats, not one for each.
    for (const char* stat : battleStats::OF_THE_BODY) hits.changeStage(attacker_, stat, 1);
  }
}

void MoveUse::landStatus() {
  Table record = MoveEffects::recordFor(battle_.data(), effect_);
  // Had the handler succeeded, ranHandler() would have ended the use. The built-in record for the
  // same effect supplies the status in its place.
  if (record.get("run"_n).truthy()) record = MoveEffects::builtIn().byId().table(Value(effect_));  // it has failed
  const std::string status = record.get("status"_n).text(), kind = record.get("kind"_n).text();
  if (status.empty()) return;
  Statuses statuses(battle_);
  const bool refused = statuses.statusRefusedByType(defender_, move_.type(), status);
  // Here the status is the whole point of the move, so a refusal is reported or marked as a miss.
  if (kind == MoveEffects::PRIMARY && move_.power() == 0) {
    if (refused) return battle_.noEffectOn(defender_);
    const bool mayFail = isAmong(status, {Status::SLEEP, Status::POISON, Status::TOXIC, Status::PARALYZE});
    if (mayFail && Hits(battle_).aiRandomFail(attacker_, defender_)) return battle_.fail();
    if (!statuses.applyStatus(defender_, status, attacker_)) battle_.markMissed();
  } else if (kind == MoveEffects::SECONDARY) {
    // As a side effect the status fails without a word. The chance comes last, so no dice are
    // drawn when something else already prevents it.
    if (!defender_.isFainted() && !statuses.safeguarded(defender_) && !refused && chanceComesUp())
      statuses.applyStatus(defender_, status, attacker_);
  }
}

}  // namespace kirvane::gen2
