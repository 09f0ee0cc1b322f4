/*
 * Builds the table that the stages of a move's effect receive, and does what they ask of it: say
 * lines, deal damage, take recoil, roll for accuracy. The table holds the battle's basics, and
 * battle() looks up the BattleState behind them on each call, so whatever needs the queue or the
 * moves goes through that check. ask() runs one stage and has a step ready that puts the fixed
 * entries back. The strikes' totals travel in the same table, so they must be stored before a
 * stage such as recoil reads them.
 */
#include "battle/moves/MoveEffectContext.h"

#include "battle/BattleState.h"
#include "battle/flow/BattleRules.h"
#include "battle/moves/BattleMoves.h"
#include "battle/moves/MoveEffects.h"
#include "battle/queue/BattleQueue.h"
#include "core/RomText.h"

namespace kirvane {

namespace {

constexpr int FUMBLE_CHANCE = 64;

}  // namespace

MoveEffectContext MoveEffectContext::makeCtx(BattleState& battle, const Battler& user, const Battler& target,
                                             const MoveDef& move, const MoveSlot& moveInst, bool isCalled) {
  const BattleBasics basics(battle.face());
  MoveEffectContext context(Table::make({{"battle"_n, basics},
                                         {"data"_n, basics.data()},
                                         {"rng"_n, basics.rng()},
                                         {"ruleset"_n, basics.ruleset()},
                                         {"user"_n, user},
                                         {"target"_n, target},
                                         {"move"_n, move},
                                         {"moveInst"_n, moveInst},
                                         {"isCalled"_n, isCalled},
                                         {"field"_n, battle.lineup().field()}}));
  // Lets a mod's ctx.damage and the like resolve through `__index`, although the table itself has
  // no such entry at first.
  context.meta(operations());
  return context;
}

BattleState& MoveEffectContext::battle() const {
  BattleState* battle = objectOf<BattleState>(basics());
  if (!battle) throw Error("a move's context has no battle");
  return *battle;
}

BattleQueue& MoveEffectContext::queue() const {
  return battle().queue();
}

MoveEffectContext::Strikes MoveEffectContext::strikes() const {
  return {get("rawDamage"_n).integer(), get("totalDealt"_n).integer(), get("hits"_n).integer(),
          get("brokeSub"_n).truthy(), get("hitSfx"_n)};
}

void MoveEffectContext::strikes(const Strikes& done) {
  set("rawDamage"_n, done.rawDamage);
  set("totalDealt"_n, done.totalDealt);
  set("hits"_n, done.hits);
  set("brokeSub"_n, done.brokeSub);
  set("hitSfx"_n, done.hitSfx);
}

std::optional<Values> MoveEffectContext::ask(const EffectRecord& record, const Name& stage, const Value& more) const {
  // A missing stage gives nullopt, which callers can tell from a stage that ran and answered with
  // no values.
  if (!record.has(stage)) return std::nullopt;
  Values arguments{*this};
  if (!more.absent()) arguments.push_back(more);
  // A mod's function may write HP by itself, and anything at all into this context. What the move is stays as it was.
  const Name FIXED[] = {"battle"_n, "data"_n, "user"_n, "target"_n, "move"_n, "moveInst"_n};
  // Filled in the order of FIXED, since restore pairs the two by index.
  Values before;
  for (const Name& key : FIXED) before.push_back(get(key));
  const auto restore = [&](const Values&) {
    // ask() is const, so the entries are set through a Table copy, which has to refer to the same
    // table for this to work.
    Table context = *this;
    for (size_t at = 0; at < before.size(); at++) context.set(FIXED[at], before[at]);
    // Must follow the loop: user() and target() read the entries just put back. A change of 0 adds
    // nothing itself but takes HP that a mod wrote directly through changeHp().
    for (const Battler& battler : {user(), target()}) battler.mon().changeHp(0);
    return true;
  };
  return MoveEffects::builtIn().call(record, move().effect(), stage, arguments, restore);
}

std::string MoveEffectContext::lineOn(const Battler& who, const std::string& label, std::string_view fallback) const {
  return romText(data(), label, fallback, {who.displayName()});
}

std::string MoveEffectContext::missedLine() const {
  return lineOn(user(), "_MoveMissesText", "%s's\nattack missed!");
}

std::string MoveEffectContext::immuneLine() const {
  return lineOn(target(), "_ImmuneToMoveText", "It doesn't affect\n%s!");
}

void MoveEffectContext::say(const std::string& line) const {
  queue().sayNext(line);
}

void MoveEffectContext::giveUp(const Value& line) const {
  queue().cancelMoveAnim();
  // Anything but text, such as the absent default, cancels the animation and says nothing.
  if (line.kind() == Kind::text) say(line.text());
}

int MoveEffectContext::damage(const Battler& who, int amount) const {
  const int dealt = battle().moves().applyDamage(who, amount);
  // Has to come after the damage, as it looks at what that has left.
  battle().moves().faintIfDown(who);
  return dealt;
}

void MoveEffectContext::recoil(int share) const {
  say(lineOn(user(), "_RecoilsText", "%s's\nhit with recoil!"));
  // Rounded down but at least 1: a quarter of 3 HP is 0 and still costs 1. Unlike damage(), this
  // does not call faintIfDown() itself.
  battle().moves().applyDamage(user(), std::max(1, strikes().totalDealt / share));
}

bool MoveEffectContext::accuracyRoll() const {
  return battle().rules().accuracyRoll(move(), user(), target());
}

bool MoveEffectContext::enemyFumbles() const {
  // The roll stands last so that the player's moves and link play use up no random number.
  return !user().isPlayer() && !basics().isLink() && rng().below(FUMBLE_CHANCE);
}

}  // namespace kirvane
