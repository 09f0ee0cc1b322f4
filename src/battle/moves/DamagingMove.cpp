/*
 * Works out a move that deals damage, from the checks before it to the effects after it. run()
 * goes through accuracy, the choice of one blow, the strikes and the side effect, and asks the
 * move's EffectRecord at each stage whether it has an answer of its own. The blow is computed once
 * and repeated for each strike, with BattleMoves::applyDamage() taking the HP. What the strikes
 * dealt is written back into the context before the later hooks run.
 */
#include "battle/moves/DamagingMove.h"

#include "battle/BattleState.h"
#include "battle/flow/BattleRules.h"
#include "battle/moves/BattleMoves.h"
#include "battle/moves/MoveEffects.h"
#include "battle/picture/Hit.h"
#include "battle/queue/BattleQueue.h"
#include "core/Timing.h"
#include "hooks/Runtime.h"
#include "kirvane/rules/Damage.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace {

constexpr int MOST_STRIKES = 255;  // whatever a mod asks for
constexpr const char *COUNTER_MOVE = "COUNTER", *HUD_SHAKE = "ENEMY_HUD_SHAKE_ANIM";

Table hitSound(int typeMult) {
  // Above and below NEUTRAL have sounds of their own; exactly NEUTRAL gets the plain one.
  if (typeMult > TypeChart::NEUTRAL) return Hit::sound("Super_Effective", 0xE0);
  return typeMult < TypeChart::NEUTRAL ? Hit::sound("Not_Very_Effective", 0x50) : Hit::sound("Damage", 0x20);
}

// Lives for one use of a move. It keeps references to the battle and its queue, so it must not
// outlast them.
class DamagingMove {
 public:
  // The queue is taken from battle_, so battle_ must stay declared ahead of queue_: members are
  // set in the order of their declaration.
  DamagingMove(const MoveEffectContext& use, const EffectRecord& record)
      : use_(use),
        record_(record),
        battle_(use.battle()),
        queue_(battle_.queue()),
        user_(use.user()),
        target_(use.target()),
        move_(use.move()) {}

  // The draws come in this order, and link peers count on it.
  void run() {
    use_.ask(record_, EffectRecord::BEFORE_ACCURACY);
    if (target_.invulnerable() && !record_.neverMiss()) return miss(MissReason::INVULNERABLE, use_.missedLine());
    // A gate without an answer lets the move through; one that answers no gives the line to fail
    // with as its second value.
    if (const auto gate = use_.ask(record_, EffectRecord::GATE); gate && !(*gate)[0].truthy())
      return use_.giveUp((*gate)[1]);
    // Drawn before the accuracy roll, so even a move that then misses has used up this draw.
    const int planned = strikeCount();
    if (!record_.neverMiss() && !use_.accuracyRoll()) {
      miss(MissReason::ACCURACY, use_.missedLine());
      return user_.trappingTurns({});
    }

    const std::optional<Blow> blow = move_.id() == COUNTER_MOVE ? counterBlow() : chosenBlow();
    // Whoever gave no blow has already said why.
    if (!blow) return;
    if (blow->typeMult == 0) return miss(MissReason::IMMUNE, use_.immuneLine());
    if (blow->missed) return miss(MissReason::FLOORED, use_.missedLine());
    // The blow's full figure is kept, not what the target's HP allowed. counterBlow() has read the
    // older one by now.
    battle_.tally().lastDamage(blow->damage);

    const MoveEffectContext::Strikes done = strike(*blow, planned);
    use_.strikes(done);
    // Struggle's usual recoil applies only if the record has not answered for what follows the
    // damage.
    if (!use_.ask(record_, EffectRecord::AFTER_DAMAGE, done.totalDealt) && use_.moveInst().struggle()) use_.recoil(2);
    // The target must be standing and something must have been dealt. A primary effect is not run
    // as a side effect.
    if (record_.kind() != EffectRecord::PRIMARY && !target_.mon().isFainted() && done.totalDealt > 0) sideEffect();
    // A move with an unknown effect still strikes as a plain one; only a warning is left.
    if (record_.absent()) MoveEffects::warnUnknown(move_.effect());
  }

 private:
  // Who blows itself up is seen to do so, hit or miss.
  void sayMissed(const std::string& line) {
    if (!record_.explode()) {
      queue_.cancelMoveAnim();
      queue_.waitNext(Timing::MOVE_STATUS_OR_MISS);
    }
    queue_.sayNext(line);
  }

  void miss(const char* reason, const std::string& line) {
    sayMissed(line);
    // The hook runs after the line is queued, and gets the reason so that it can tell one kind of
    // miss from another.
    use_.ask(record_, EffectRecord::ON_MISS, reason);
  }

  int strikeCount() {
    const auto answer = use_.ask(record_, EffectRecord::HIT_COUNT);
    const int count = answer ? (*answer)[0].integer(1) : MoveEffects::hitsFrom(move_.multiHit(), use_.rng());
    // A count of 0 is allowed, and then strike() deals nothing.
    return std::clamp(count, 0, MOST_STRIKES);
  }

  // Twice the battle's last damage, whoever took that.
  std::optional<Blow> counterBlow() {
    // A target that has not moved yet is treated as if it had used COUNTER itself, which can't be
    // countered.
    const std::string last = target_.lastMove().value_or(COUNTER_MOVE);
    const MoveDef answered = MoveDef::in(use_.data(), last);
    // The move's own setting decides if it has one, and its type only otherwise.
    const bool counterable =
        answered.counterable().value_or(answered.type() == "NORMAL" || answered.type() == "FIGHTING");
    const int damage = battle_.tally().lastDamage();
    // With a last damage of 40 the answer is 80. With 0 there is nothing to return, so the move
    // misses.
    if (last != COUNTER_MOVE && answered.power() > 0 && counterable && damage > 0)
      return Blow::fromAnswer({damage * 2.0});
    sayMissed(use_.missedLine());
    return std::nullopt;
  }

  std::optional<Blow> chosenBlow() {
    const auto answer = use_.ask(record_, EffectRecord::CHOOSE_DAMAGE);
    if (!answer)
      return battle_.rules().computeDamage(user_, target_, move_,
                                           DamageOptions::make({.rng = use_.rng(), .explode = record_.explode()}));
    const auto blow = Blow::fromAnswer(*answer);
    // An answer that holds no blow carries the line to fail with as its second value.
    if (!blow) use_.giveUp((*answer)[1]);
    return blow;
  }

  MoveEffectContext::Strikes strike(const Blow& blow, int planned) {
    MoveEffectContext::Strikes done{.rawDamage = blow.damage, .hitSfx = hitSound(blow.typeMult)};
    const bool addedEffect = !move_.effect().empty() && move_.effect() != MoveDef::PLAIN_EFFECT;
    // Ends early when the doll breaks or the target faints, so a move planned for 5 strikes may
    // stop at 2.
    while (done.hits < planned && !done.brokeSub && !target_.mon().isFainted()) {
      const bool first = done.hits++ == 0, hadSubstitute = target_.substituteHP().has_value();
      // The first strike uses the row that announce() queued, and later ones get an animation
      // each. The row is fetched before applyDamage() inserts the drain, so that the blow is seen
      // first.
      QueueRow row = first ? battle_.queueState().moveAnimRow() : queue_.animNext(move_.id(), user_.isPlayer());
      if (row.absent()) row = queue_.insert(QueueRow::ofHit());
      const int dealt = battle_.moves().applyDamage(target_, blow.damage);
      if (dealt > 0) row.hit(Hit::make(Hit::damaging(user_.isPlayer(), addedEffect), target_, done.hitSfx));
      done.totalDealt += dealt;
      // The doll has to be looked at before and after the blow, as applyDamage() returns only a
      // number.
      done.brokeSub = hadSubstitute && !target_.substituteHP();
      comment(blow, first);
      tellMods(blow, dealt);
    }
    // Counts the strikes that were made, not those planned, and a single one goes without the
    // line.
    if (done.hits > 1)
      queue_.sayNext(user_.isPlayer() ? battle_.romText("_OwnBlowsCountedText", "Hit the enemy\n%d times!", {done.hits})
                                      : battle_.romText("_FoesBlowsCountedText", "Hit %d times!", {done.hits}));
    return done;
  }

  void comment(const Blow& blow, bool first) {
    // A critical or one-hit blow is told once, with the first strike, while the lines on type come
    // with each.
    if (first && blow.crit) queue_.sayNext(battle_.romText("_CriticalHitText", "Critical hit!"));
    if (first && blow.ohko) queue_.sayNext(battle_.romText("_OneBlowText", "One-hit KO!"));
    queue_.waitNext(Timing::CRIT_OHKO_TEXT);
    if (blow.typeMult > TypeChart::NEUTRAL) queue_.sayNext(battle_.romText("_HitsHardText", "It's super\neffective!"));
    if (blow.typeMult < TypeChart::NEUTRAL)
      queue_.sayNext(battle_.romText("_HitsSoftlyText", "It's not very\neffective..."));
  }

  void tellMods(const Blow& blow, int dealt) const {
    if (!Runtime::wants("battle.damage_dealt"_n)) return;
    Runtime::emit("battle.damage_dealt"_n, Table::make({{"battle"_n, battle_.face()},
                                                        {"user"_n, user_},
                                                        {"target"_n, target_},
                                                        {"move"_n, move_},
                                                        {"damage"_n, dealt},
                                                        {"crit"_n, blow.crit},
                                                        {"typeMult"_n, blow.typeMult}}));
  }

  void sideEffect() {
    // Remembered so that a status the target already had is not animated again.
    const auto before = target_.mon().status();
    const auto answer = use_.ask(record_, EffectRecord::RUN);
    if (!answer) return;
    if (const auto now = target_.mon().status(); now && now != before) secondaryStatusFx(*now);
    for (const std::string& line : linesOf((*answer)[0])) queue_.sayNext(line);
  }

  void secondaryStatusFx(const std::string& status) {
    const bool byPlayer = user_.isPlayer(), poison = status == Status::POISON;
    // Poison is shown whichever side inflicts it; burn, freeze and paralysis only when the player
    // does, and other statuses not at all.
    if (!poison && !(byPlayer && (status == Status::BURN || status == Status::FREEZE || status == Status::PARALYSIS)))
      return;
    QueueRow row = queue_.animNext(byPlayer ? HUD_SHAKE : "SHAKE_SCREEN_ANIM", byPlayer);
    row.animDelayed(true);
    if (poison) row.hit(Hit::make(Hit::harmless(byPlayer)));
  }

  MoveEffectContext use_;
  EffectRecord record_;
  BattleState& battle_;
  BattleQueue& queue_;
  Battler user_, target_;
  MoveDef move_;
};

}  // namespace

void runDamaging(const MoveEffectContext& use, const EffectRecord& record) {
  DamagingMove(use, record).run();
}

}  // namespace kirvane
