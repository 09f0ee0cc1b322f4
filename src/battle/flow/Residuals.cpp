/*
 * Takes the HP that is lost apart from moves, and hands those who fall to Faints. Depending on the
 * ruleset, a battler suffers in a row queued after a move or in sweep; residualDone stops it from
 * suffering twice before sweep clears the flag. Mods add losses through a hook that answers with
 * requests, and through tokens whose functions run as their turns count down. faintTheUnnoticed
 * picks up those left at 0 HP whose faint was not queued.
 */
#include "battle/flow/Residuals.h"

#include <algorithm>
#include <cmath>

#include "base/Merge.h"
#include "base/Tables.h"
#include "battle/BattleState.h"
#include "battle/flow/Faints.h"
#include "battle/queue/BattleQueue.h"
#include "battle/records/LinkSide.h"
#include "hooks/RecordCall.h"
#include "hooks/Runtime.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace {

constexpr size_t DEEPEST_COPY = 128;

// Anything that isn't a number falls back to NAN, and so fails the same test that turns away
// infinities.
bool isPlainScalar(const Value& value) {
  return value.kind() == Kind::text || value.kind() == Kind::boolean || std::isfinite(value.number(NAN));
}

// Without functions and the like, and without what leads back to a table that is being copied.
Value dataOnly(const Value& value, std::vector<Value>& within) {
  if (isPlainScalar(value)) return value;
  if (value.kind() != Kind::table || within.size() >= DEEPEST_COPY) return {};
  // Only the tables around this one are compared. One that contains itself loses the inner
  // reference, while one listed twice side by side is copied twice.
  if (std::ranges::any_of(within, [&](const Value& outer) { return outer.is(value); })) return {};
  within.push_back(value);
  Table copy = Table::make();
  for (const auto& [key, entry] : Table(value).entries())
    if (isPlainScalar(key)) copy.set(key, dataOnly(entry, within));
  within.pop_back();
  return copy;
}

// The types are copied so that a mod's changes to the view don't reach the battler. Without stats,
// the current HP stands in for the maximum.
Table detachedView(const Battler& battler) {
  const Monster mon = battler.mon();
  return Table::make({{"side"_n, BattleSide::word(battler.isPlayer())},
                      {"name"_n, battler.name()},
                      {"hp"_n, mon.hp()},
                      {"maxHp"_n, mon.stats().absent() ? mon.hp() : mon.maxHp()},
                      {"types"_n, Merge::shallowCopy(battler.curTypes())},
                      {"vanished"_n, battler.invulnerable()}});
}

std::array<Battler, 2> battlersInOrder(const BattleState& battle) {
  const auto [first, second] = LinkSide(battle.face()).sidesInOrder();
  return {battle.lineup().battler(first), battle.lineup().battler(second)};
}

// Who has blacked out is spared the rest. Over the link both machines must see all of it.
bool isLostWith(const BattleState& battle, const Battler& fallen) {
  return fallen.isPlayer() && !battle.course().isLink() && !battle.playerPartyView().firstHealthy();
}

// A mod's wish that one side lose HP.
struct ResidualRequest : Record {
  using Record::Record;
  bool isFor(bool player) const { return get("side"_n).is(BattleSide::word(player)); }
  double amount() const { return get("amount"_n).finite(); }
  Value message() const { return get("message"_n); }
  // Asks for a known side, a whole amount above zero, and a message that is text or left out. An
  // amount of 3 passes; 0 and 2.5 do not.
  bool isSound() const {
    return (isFor(true) || isFor(false)) && amount() > 0 && amount() == std::floor(amount()) &&
           (message().absent() || message().kind() == Kind::text);
  }
};

}  // namespace

void Residuals::residualFor(const Battler& battler, const Battler& opponent) {
  if (battle_.byMod("residualFor"_n, battler, opponent)) return;
  // The row may run late: by then the battle can be decided, or the battler replaced by another.
  if (battle_.course().decided() || !(battler.is(battle_.player()) || battler.is(battle_.enemy()))) return;
  if (battler.mon().isFainted() || opponent.mon().isFainted() || battler.residualDone()) return;
  suffer(battler, opponent, true);
}

// The opponent may be another by then, and a seed feeds the one who is out.
void Residuals::queueResidual(const Battler& battler, const Battler& opponent) {
  if (battle_.byMod("queueResidual"_n, battler, opponent)) return;
  if (!battle_.ruleset().residualAfterMove()) return;
  battle_.queue().act([this, battler] { residualFor(battler, battle_.lineup().battler(!battler.isPlayer())); });
}

// Shared by both rulesets. The lines come first, then the animations if wanted, one drain for them
// all, and the faint last, so that its cause is told before the fall.
void Residuals::suffer(Battler battler, const Battler& opponent, bool animated) {
  BattleQueue& queue = battle_.queue();
  const BattleBasics basics = battle_.basics();
  const Monster mon = battler.mon();
  battler.residualDone(true);
  const BattleLines lines = Status::residual(battler, opponent, basics);
  for (const std::string& line : lines) queue.sayNext(battler.prefixEnemy(line));
  if (animated) {
    if (Status::recordFor(basics.statuses(), mon.status()).hasResidual())
      queue.animNext("BURN_PSN_ANIM", battler.isPlayer());
    // Asked after the residual has been worked out: one that it brought down no longer shows the
    // seed's drain.
    if (battler.leechSeeded() && !mon.isFainted()) queue.animNext("ABSORB", opponent.isPlayer());
  }
  if (!lines.empty()) queue.drainNext();
  // The counter is also kept by side in the tally, apart from the battler.
  if (const auto counter = battler.toxicCounter()) battle_.tally().sideToxic(battler.isPlayer(), *counter);
  if (mon.isFainted()) battle_.faints().onFaint(battler);
}

void Residuals::sweep() {
  const auto both = battlersInOrder(battle_);
  // Noted before anyone suffers. If both stand with 1 HP and both are poisoned, the first one's
  // fall doesn't spare the second; an opponent already down beforehand does.
  const bool stood[] = {!both[0].mon().isFainted(), !both[1].mon().isFainted()};
  for (const int side : {0, 1}) {
    Battler battler = both[side];
    if (battler.absent()) continue;
    const bool isDue = !battle_.ruleset().residualAfterMove() && !battler.residualDone();
    if (isDue && !battler.mon().isFainted() && stood[1 - side]) suffer(battler, both[1 - side], false);
    battler.skipMove(false);
    // Cleared even for the fallen, and also when the ruleset deals residuals after moves, so that
    // the next turn can deal them again.
    battler.residualDone(false);
    if (battler.trappingTurns() <= 0) battler.trappingTurns({});
  }
}

// Gives the hook copies, so that writing to them leaves the battle alone. What a mod wants changed
// has to come back as a request.
Table Residuals::residualContext() const {
  const BattleField field = battle_.lineup().field();
  std::vector<Value> within;
  const Table fieldView =
      Table::make({{"weather"_n, dataOnly(field.weather(), within)}, {"tokens"_n, dataOnly(field.tokens(), within)}});
  const Table battlers =
      Table::make({{"player"_n, detachedView(battle_.player())}, {"enemy"_n, detachedView(battle_.enemy())}});
  return Table::make({{"field"_n, fieldView}, {"battlers"_n, battlers}, {"turn"_n, battle_.tally().turnCount()}});
}

void Residuals::applyFieldResiduals() {
  static constexpr Name HOOK{"battle.field_residual"};
  if (!Runtime::wantsHook(HOOK)) return;
  const Table requests(
      Runtime::call(HOOK, [](const Values&) { return Values{Table::make()}; }, {residualContext()})[0]);

  // Falls are only noted while the requests are applied, then handled in side order, whatever
  // order the mods asked in. Further requests against a fallen side are passed over.
  bool playerFell = false, enemyFell = false;
  for (const auto& request : recordsOf<ResidualRequest>(requests)) {
    const Battler battler = battle_.lineup().battler(request.isFor(true));
    Monster mon = battler.mon();
    if (!request.isSound() || mon.isFainted()) continue;
    if (const std::string message = request.message().text(); !message.empty()) battle_.queue().sayNext(message);
    // Stops at zero: 5 HP less 8 leaves 0.
    mon.hp(static_cast<int>(std::max(0.0, mon.hp() - request.amount())));
    // The HP reached so far is passed along, so each request has its own step: from 20 HP, losses
    // of 5 and 3 drain to 15 and then to 12.
    battle_.queue().drainNext(battler, mon.hp());
    (battler.isPlayer() ? playerFell : enemyFell) = mon.isFainted();
  }
  for (const Battler& battler : battlersInOrder(battle_)) {
    if (!(battler.isPlayer() ? playerFell : enemyFell)) continue;
    battle_.faints().onFaint(battler);
    if (isLostWith(battle_, battler)) return;
  }
}

void Residuals::tickTokens() {
  if (battle_.byMod("tickTokens"_n)) return;
  const Lineup lineup = battle_.lineup();
  for (const bool isPlayer : LinkSide(lineup).sidesInOrder())
    tick(lineup.sides().at(isPlayer ? BattleSide::PLAYER : BattleSide::ENEMY));
  // The field's tokens come after those of both sides.
  tick(lineup.field());
}

// A mod may write a monster's HP down to 0 by itself. Nobody acts on such a one, so the battle could never end.
void Residuals::faintTheUnnoticed() {
  for (const Battler& battler : battlersInOrder(battle_)) {
    if (battler.absent() || !battler.mon().isFainted()) continue;
    if (!battler.faintQueued()) {
      battle_.queue().drainNext();
      battle_.faints().onFaint(battler);
    }
    // Asked for faints queued earlier as well, so a lost battle ends the walk either way.
    if (isLostWith(battle_, battler)) return;
  }
}

// Over a copy of the list, which the tokens' own functions may change.
void Residuals::tick(const TokenHolder& holder) {
  const auto tokens = holder.tokens();
  if (tokens.get(1).absent()) return;
  const auto due = recordsOf<BattleToken>(tokens);
  for (auto each = due.rbegin(); each != due.rend(); ++each) {
    BattleToken token = *each;
    // A token's function may have removed this one since the copy was made.
    if (!isListed(tokens, token)) continue;
    const auto call = [&](const Name& function) {
      callField(token, function, {battle_.face(), holder}, "token", token.id());
      for (const Battler& battler : battle_.lineup().both())
        if (!battler.absent()) battler.mon().changeHp(0);  // it may have written HP by itself
    };
    // Counted down before the function runs, so a token in its last turn sees 0 there.
    if (const auto turns = token.turns()) token.turns(*turns - 1);
    call(BattleToken::ON_RESIDUAL);
    // Read again, because the function may have changed the count. A token with 2 turns left stays
    // at 1, and the next tick brings it to 0, calls both functions and removes it. One without a
    // count stays listed.
    if (token.turns().value_or(1) > 0) continue;
    call(BattleToken::ON_EXPIRE);
    removeFrom(tokens, token);
  }
}

}  // namespace kirvane
