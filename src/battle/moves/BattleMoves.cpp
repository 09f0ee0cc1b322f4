/*
 * Carries a move from its announcement to its damage or effect. performMove() settles charge and
 * PP, announces the move, and then has it call another move, start a charge or resolve; resolve()
 * chooses between a handler of the record's own, the damaging path and the primary one. The
 * announcing animation is queued early and its row kept in the queue state, so later steps can
 * hang a hit on it or cancel it. Trapping and Bide have their later turns here, and damage from
 * each of these paths goes through applyDamage().
 */
#include "battle/moves/BattleMoves.h"

#include "base/Logger.h"
#include "battle/BattleState.h"
#include "battle/flow/BattleRules.h"
#include "battle/flow/Faints.h"
#include "battle/moves/DamagingMove.h"
#include "battle/moves/MoveEffects.h"
#include "battle/picture/Hit.h"
#include "battle/queue/BattleQueue.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "kirvane/rules/Damage.h"

namespace kirvane {

namespace {

constexpr int DEEPEST_CALL = 4;  // ours go two deep; a mod's move may call itself
constexpr const char* DIGGING_MOVE = "DIG";

constexpr std::string_view ENEMY_STAT_DOWN_MISS[] = {"ATTACK_DOWN1_EFFECT", "DEFENSE_DOWN1_EFFECT",
                                                     "DEFENSE_DOWN2_EFFECT", "SPEED_DOWN1_EFFECT",
                                                     "ACCURACY_DOWN1_EFFECT"};

constexpr std::pair<std::string_view, const char*> CHARGE_TEXT[] = {
    {"SKY_ATTACK", Strings::source("%s\nis climbing high!")},
    {"FLY", Strings::source("%s\ntakes to the air!")},
    {DIGGING_MOVE, Strings::source("%s\ngoes underground!")},
};

std::string chargeLine(const MoveDef& move, const Battler& user) {
  std::string line = Strings::source("%s\nis charging up!");
  // The move's own text comes first, then the entry for its id, then the general line.
  for (const auto& [id, text] : CHARGE_TEXT)
    if (id == move.id()) line = text;
  return Strings::get(move.chargeText().value_or(line), user.displayName());
}

// Ends the charge when this is its second turn, and tells whether it is.
bool releases(Battler user, const MoveSlot& moveInst) {
  // Both must hold: a charge is ready, and it belongs to this very move. Any other move leaves the
  // charge untouched.
  if (!user.chargeReady() || !user.charging().is(moveInst)) return false;
  user.charging({});
  user.chargeReady(false);
  user.invulnerable(false);
  return true;
}

}  // namespace

void BattleMoves::performMove(Battler user, const Battler& target, MoveSlot moveInst, bool isCalled) {
  // A mod that answers takes over the whole move, PP and faints included.
  if (battle_.byMod("performMove"_n, user, target, moveInst, isCalled)) return;
  const MoveDef move = battle_.rules().moveDef(moveInst);
  if (move.absent()) return Logger::warn("unknown move instance %s", moveInst.id());
  const EffectRecord record = battle_.rules().effectRecord(move.effect());

  // Must be settled before the PP, since the first turn has already paid for the second. It also
  // clears the charge, so that the check further down does not start a new one.
  const bool released = releases(user, moveInst);
  // Stops at 0, so a slot that is already empty does not go negative.
  if (!released && !isCalled && costsPP(user, moveInst)) moveInst.pp(std::max(moveInst.pp(), 1) - 1);
  const bool thrashing = announce(user, move, moveInst, record);
  if (Runtime::wants("battle.move_used"_n))
    Runtime::emit("battle.move_used"_n, Table::make({{"battle"_n, battle_.face()},
                                                     {"user"_n, user},
                                                     {"target"_n, target},
                                                     {"move"_n, move},
                                                     {"isCalled"_n, isCalled}}));

  MoveEffectContext use = MoveEffectContext::makeCtx(battle_, user, target, move, moveInst, isCalled);
  use.thrashing(thrashing);
  if (record.has(EffectRecord::CALLS_MOVE)) {
    // The calling move is not noted as lastMove; the called one notes itself when it comes through
    // performMove().
    passOn(use, record);
  } else {
    user.lastMove(move.id());
    if (!record.charge().absent() && !released && mustCharge(use, isCalled))
      charge(use, record.charge());
    else
      resolve(use, record);
  }
  // The target is seen to first, so when both are down its faint is queued before the user's.
  faintIfDown(target);
  faintIfDown(user);
}

void BattleMoves::callMove(const Battler& user, const Battler& target, const std::string& move) {
  // The move on the outside runs at depth 0, so four calls may nest within it and a fifth fails
  // with a line.
  if (callDepth_ >= DEEPEST_CALL) return battle_.queue().sayNext(moveFailsLine(battle_.data()));
  // Its destructor lowers the depth however performMove() is left, so an early return or an
  // exception can't use up the allowance.
  struct Deeper {
    int& depth;
    ~Deeper() { depth--; }
  } deeper{++callDepth_};
  performMove(user, target, MoveSlot::make(move, 1), true);
}

bool BattleMoves::costsPP(const Battler& user, const MoveSlot& moveInst) const {
  // A rampage or a rage is paid for when it begins; once the user is locked into this same move,
  // its later turns are free.
  const bool lockedIn = (user.thrashTurns() > 0 && user.thrashMove().is(moveInst)) || user.rageMove().is(moveInst);
  // Over the link each peer plays the other's monster too, and both must count alike.
  const bool unlimited = !user.isPlayer() && !battle_.course().isLink() && battle_.ruleset().enemyUnlimitedPP();
  return !lockedIn && !unlimited && !moveInst.struggle();
}

// True on a later turn of a rampage. The animation is queued at once, so that the hit can be hung on it; whatever
// finds that the move has failed takes it back.
bool BattleMoves::announce(Battler user, const MoveDef& move, const MoveSlot& moveInst, const EffectRecord& record) {
  BattleQueue& queue = battle_.queue();
  // Needs thrashAnnounced as well, so the turn that begins the rampage still gets the ordinary
  // line.
  const bool thrashing = user.thrashTurns() && user.thrashMove().is(moveInst) && user.thrashAnnounced();
  queue.sayNextAuto(thrashing ? battle_.romText("_RampagesText", "%s's\nthrashing about!", {user.displayName()})
                              : battle_.romText("_UsesMoveText", "%s\nused %s!", {user.displayName(), move.name()}));
  // With 3 turns left this one leaves 2. With 1 left the rampage ends now, before the last blow
  // lands, and confusion follows unless the user is confused already.
  if (thrashing && user.thrashTurns() > 1) {
    user.thrashTurns(*user.thrashTurns() - 1);
  } else if (thrashing) {
    user.clearRampage();
    if (!user.confusedTurns()) user.confusedTurns(MoveEffects::confusionLength(BattleBasics(battle_.face()).rng()));
  }
  // An absent row is stored when the record wants no animation, so that nothing is hung on the row
  // of an earlier move.
  battle_.queueState().moveAnimRow(
      record.announceAnim() ? queue.animNext(thrashing ? "THRASH" : move.id(), user.isPlayer()) : QueueRow());
  return thrashing;
}

void BattleMoves::passOn(const MoveEffectContext& use, const EffectRecord& record) {
  // No answer means failure. An answer with an empty pick only takes the animation back and calls
  // nothing.
  const auto answer = use.ask(record, EffectRecord::CALLS_MOVE);
  if (!answer) return use.giveUp(moveFailsLine(use.data()));
  const Value& picked = (*answer)[0];
  if (!picked.truthy() || use.move().id() == "MIRROR_MOVE") battle_.queue().cancelMoveAnim();
  if (picked.truthy()) callMove(use.user(), use.target(), picked.shown());
}

bool BattleMoves::mustCharge(const MoveEffectContext& use, bool isCalled) const {
  // Without a hook the charge stands, and the table below is not built.
  if (!Runtime::wantsHook("battle.charge_required"_n)) return true;
  const Table asked = Table::make({{"battle"_n, battle_.face()},
                                   {"user"_n, use.user()},
                                   {"target"_n, use.target()},
                                   {"move"_n, use.move()},
                                   {"charge"_n, true},
                                   {"isCalled"_n, isCalled}});
  const auto builtIn = [](const Values& given) { return Values{Table(given[0]).get("charge"_n)}; };
  // Only an explicit false spares the charge; an answer that is merely missing does not.
  return !Runtime::call("battle.charge_required"_n, builtIn, {asked})[0].isFalse();
}

void BattleMoves::charge(const MoveEffectContext& use, const EffectRecord::Charge& how) {
  Battler user = use.user();
  const MoveDef move = use.move();
  const bool digs = move.id() == DIGGING_MOVE;
  // The animation queued by announce() belongs to the release, not to this turn.
  battle_.queue().cancelMoveAnim();
  user.charging(use.moveInst());
  user.chargeReady(true);
  // The move's own setting wins, even when it says no. Otherwise the record decides, and digging
  // counts in any case.
  if (move.semiInvulnerable().value_or(how.invulnerable() || digs)) user.invulnerable(true);
  if (const auto anim = digs ? "SLIDE_DOWN_ANIM" : how.anim(user.isPlayer()))
    battle_.queue().animNext(*anim, user.isPlayer());
  use.say(chargeLine(move, user));
}

void BattleMoves::resolve(const MoveEffectContext& use, const EffectRecord& record) {
  // A record that performs the move itself goes before the rest, whatever the move's power.
  if (record.has(EffectRecord::PERFORM)) {
    if (!use.ask(record, EffectRecord::PERFORM)) use.giveUp(moveFailsLine(use.data()));
  } else if (use.move().power() > 0 || record.kind() == EffectRecord::FULL) {
    runDamaging(use, record);
  } else if (record.kind() == EffectRecord::PRIMARY && record.has(EffectRecord::RUN)) {
    runPrimary(use, record);
  } else {
    MoveEffects::warnUnknown(use.move().effect());
    use.giveUp(moveFailsLine(use.data()));
  }
}

void BattleMoves::runPrimary(const MoveEffectContext& use, const EffectRecord& record) {
  const std::string effect = use.move().effect();
  // The fumble is asked about before accuracy, and when it happens no accuracy roll is made.
  // Effects that are not accuracyChecked get past an invulnerable target too.
  if ((std::ranges::count(ENEMY_STAT_DOWN_MISS, effect) > 0 && use.enemyFumbles()) ||
      (record.accuracyChecked() && (use.target().invulnerable() || !use.accuracyRoll())))
    return use.giveUp(use.missedLine());

  const auto answer = use.ask(record, EffectRecord::RUN);
  const EffectResult result = answer ? EffectResult::fromList((*answer)[0], use.data()) : use.failure();
  // A failed effect takes back the animation; one that worked may get a harmless hit hung on it,
  // if it still has a row.
  if (result.failed)
    battle_.queue().cancelMoveAnim();
  else if (QueueRow row = battle_.queueState().moveAnimRow(); !row.absent() && Hit::followsEffect(effect))
    row.hit(Hit::make(Hit::harmless(use.user().isPlayer())));
  for (const std::string& line : result.lines) use.say(line);
  battle_.queue().drainNext();
}

void BattleMoves::continueTrapping(Battler user, const Battler& target) {
  BattleQueue& queue = battle_.queue();
  queue.sayNext(battle_.romText("_HoldGoesOnText", "%s's\nattack continues!", {user.displayName()}));
  if (const auto move = user.trapMove())
    queue.animNext(*move, user.isPlayer()).hit(Hit::make(Hit::damaging(user.isPlayer(), true), {}, user.trapHitSfx()));
  // A 0 stays until the turn ends, so that a slower victim is held through the last blow.
  user.trappingTurns(std::max(user.trappingTurns().value_or(1), 1) - 1);
  applyDamage(target, user.trapDamage().value_or(1));
  faintIfDown(target);
}

void BattleMoves::continueBide(Battler user, const Battler& target) {
  BattleQueue& queue = battle_.queue();
  // At 2 the user stores for one more turn; at 1, or with no count, it lets go.
  if (user.bideTurns() > 1) {
    user.bideTurns(*user.bideTurns() - 1);
    return queue.sayNext(storingLine(user));
  }
  queue.sayNext(battle_.romText("_UnleashesText", "%s\nunleashed energy!", {user.displayName()}));
  // A stored 30 comes back as 60. Clamping first keeps the doubling in range, and applyDamage()
  // clamps the result again.
  const int damage = 2 * std::clamp(user.bideDamage().value_or(0), 0, Blow::MOST_DAMAGE);
  // Cleared before the check for 0, so that a Bide that fails is over as well.
  user.bideTurns({});
  user.bideDamage({});
  if (damage == 0) return queue.sayNext(moveFailsLine(battle_.data()));
  queue.animNext(BIDE, user.isPlayer());
  applyDamage(target, damage);
  faintIfDown(target);
}

void BattleMoves::selfDestruct(const Battler& user) {
  user.mon().hp(0);
  faintIfDown(user);
}

int BattleMoves::applyDamage(Battler target, int damage) {
  if (const auto dealt = battle_.byMod<int>("applyDamage"_n, target, damage))
    return std::clamp(*dealt, 0, Blow::MOST_DAMAGE);
  damage = std::clamp(damage, 0, Blow::MOST_DAMAGE);
  if (target.substituteHP()) return hitSubstitute(target, damage);

  Monster mon = target.mon();
  // No more than the HP left counts: 40 against 12 HP deals 12, and that figure goes to Bide and
  // to the caller.
  const int dealt = std::min(damage, mon.hp());
  if (dealt <= 0) return 0;
  mon.hp(mon.hp() - dealt);
  // The row is given the HP as it stands now, because further blows may lower it before the row is
  // shown.
  battle_.queue().drainNext(target, mon.hp());
  if (target.bideTurns()) target.bideDamage(std::clamp(target.bideDamage().value_or(0), 0, Blow::MOST_DAMAGE) + dealt);
  if (!target.rageMove().absent()) {
    target.shiftStage(BattleStat::attack, 1);
    battle_.queue().sayNext(battle_.romText("_RageBuildsText", "%s's\nRAGE is building!", {target.displayName()}));
  }
  return dealt;
}

int BattleMoves::hitSubstitute(Battler target, int damage) {
  // Damage equal to the doll's HP breaks it. What is left over is not passed on to the monster: 30
  // against a doll with 10 breaks it, and still 30 is returned.
  const bool stands = *target.substituteHP() > damage;
  target.substituteHP(stands ? Battler::Count(*target.substituteHP() - damage) : std::nullopt);
  const Values name{target.displayName()};
  battle_.queue().sayNext(stands ? battle_.romText("_DollTakesBlowText", "The SUBSTITUTE\ntook damage for\n%s!", name)
                                 : battle_.romText("_DollBreaksText", "%s's\nSUBSTITUTE broke!", name));
  return damage;
}

void BattleMoves::faintIfDown(const Battler& battler) {
  // Several callers may look at the same battler in one action, and faintQueued keeps the faint
  // from being queued twice.
  if (battler.mon().isFainted() && !battler.faintQueued()) battle_.faints().onFaint(battler);
}

std::string BattleMoves::storingLine(const Battler& user) {
  return Strings::get("%s\nis storing energy!", user.displayName());
}

}  // namespace kirvane
