/*
 * Decides what the enemy does in a turn and carries out its use of an item. classAction() follows
 * the habits of the trainer's class and may give an item, a switch or nothing. chooseMove() picks
 * a move: usableMoves() filters the slots, bestOf() keeps those with the lowest score, and a draw
 * settles ties. Scores come from the trainer's layers, each of which sees the score left by the
 * one before it. Both choices only return an action; useItem() is what changes the battler.
 */
#include "battle/moves/TrainerAI.h"

#include "battle/moves/MoveEffects.h"
#include "battle/records/Lineup.h"
#include "core/Data.h"
#include "core/RomText.h"
#include "core/Strings.h"
#include "kirvane/ItemClass.h"
#include "kirvane/rules/MoveDef.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace {

// Each move starts from the same score, and a lower one is better, so layers discourage a move by
// raising it.
constexpr double FIRST_SCORE = 10;

struct TrainersItem {
  std::string_view id;  // heals as much as a player's does
  bool cures = false;
  std::optional<BattleStat> raises;
  bool guards = false;
};

// An item that is not listed here still gets its "used" line in useItem(), but has no effect.
constexpr TrainersItem TRAINERS_ITEMS[] = {
    {.id = "FULL_HEAL", .cures = true},
    {.id = "FULL_RESTORE", .cures = true},
    {.id = "POTION"},
    {.id = "SUPER_POTION"},
    {.id = "HYPER_POTION"},
    {.id = "X_ATTACK", .raises = BattleStat::attack},
    {.id = "X_DEFEND", .raises = BattleStat::defense},
    {.id = "X_SPEED", .raises = BattleStat::speed},
    {.id = "GUARD_SPEC", .guards = true},
};

bool hasLessThan(const Monster& mon, int share) {
  // The threshold is rounded down: with a maximum of 100 and a share of 3 it is 33, so 32 HP
  // counts as less and 33 does not. The lower bound of 1 prevents a division by zero.
  return mon.hp() < mon.maxHp() / std::max(1, share);
}

std::vector<MoveSlot> usableMoves(const Battler& battler, const Ruleset& ruleset) {
  std::vector<MoveSlot> usable;
  // Positions count from 1, as the disabled slot does. A slot without PP still counts when the
  // ruleset gives the enemy unlimited PP.
  const ListOf<MoveSlot> moves = battler.curMoves();
  for (int position = 1; position <= moves.length(); position++)
    if (const MoveSlot slot = moves.at(position);
        !slot.absent() && battler.disabledSlot() != position && (slot.pp() > 0 || ruleset.enemyUnlimitedPP()))
      usable.push_back(slot);
  return usable;
}

double scoreOf(const MoveSlot& slot, const Table& layers, const ScoringView& view) {
  const MoveDef move = MoveDef::in(view.data(), slot.id());
  double score = FIRST_SCORE;
  for (const Value& entry : ListOf<Value>(layers)) {
    // A text entry is an id by itself; a number such as 1 becomes "LAYER_1".
    const std::string id = entry.kind() == Kind::text ? entry.text() : "LAYER_" + entry.shown();
    Table layer = view.data().table("ai_classes"_n).table(Value(id));
    // The data's layer wins if it has a score function; without one, the built-in layer of the
    // same id takes its place.
    if (layer.get(AiClass::SCORE).absent()) layer = AiClass::builtIn().byId().table(Value(id));
    if (const auto answer = AiClass::builtIn().call(layer, id, AiClass::SCORE, {view, move, score}))
      score = (*answer)[0].finite(score);
  }
  return score;
}

std::vector<MoveSlot> bestOf(const std::vector<MoveSlot>& usable, const Table& layers, const ScoringView& view) {
  std::vector<MoveSlot> best;
  double lowest = 0;
  for (const MoveSlot& slot : usable) {
    const double score = scoreOf(slot, layers, view);
    // The order of these three tests matters. For scores 10, 9, 9 and 11, the first sets the mark
    // at 10, the second empties the list and sets it at 9, the third joins, and the fourth is left
    // out. A list that was not empty therefore never yields an empty one.
    if (score < lowest) best.clear();
    if (best.empty()) lowest = score;
    if (score == lowest) best.push_back(slot);
  }
  return best;
}

}  // namespace

AiClass TrainerAI::classFor(const BattleBasics& battle) {
  const Trainer trainer = Lineup(battle).trainer();
  return trainer.absent() ? AiClass() : AiClass::in(battle.data(), trainer.aiClass());
}

TurnAction TrainerAI::classAction(const BattleBasics& battle) {
  const AiClass habits = classFor(battle);
  if (!battle.isTrainer() || habits.absent() || Lineup(battle).aiUses().value_or(0) <= 0) return {};
  const Monster mon = battle.enemy().mon();
  const auto item = [&] { return habits.item() ? TurnAction::ofItem(*habits.item()) : TurnAction(); };

  // One draw serves both chances below. It is made before any habit is looked at, so it is used up
  // even if nothing comes of it.
  const int draw = battle.rng()(0, 255);
  if (draw < habits.switchChance()) return switchAction(battle);
  // A class that acts on status stops here either way, and its chance and HP limits are not
  // consulted.
  if (habits.onStatus()) return mon.status() ? item() : TurnAction();
  // A chance of 64 lets the draws 0 to 63 pass, a quarter of them.
  if (habits.chance() && draw >= *habits.chance()) return {};
  if (habits.switches()) return switchAction(battle);
  // Without an HP limit the item is used at any health. With limits of 10 and 5 and a maximum of
  // 100 HP, 9 HP brings the item, 19 a switch, and 20 nothing.
  if (!habits.hpBelow() || hasLessThan(mon, *habits.hpBelow())) return item();
  return habits.switchBelow() && hasLessThan(mon, *habits.switchBelow()) ? switchAction(battle) : TurnAction();
}

TurnAction TrainerAI::switchAction(const BattleBasics& battle) {
  const Party party = battle.enemyParty();
  // Takes the lowest position that is neither in battle nor fainted. If there is none, the absent
  // action leaves the enemy to its moves.
  for (int position = 1; position <= party.length(); position++)
    if (position != Lineup(battle).enemyIndex() && !party.at(position).isFainted())
      return TurnAction::ofSwitch(position);
  return {};
}

BattleLines TrainerAI::useItem(const BattleBasics& battle, const std::string& item) {
  Battler enemy = battle.enemy();
  // The fallback has no place for the monster.
  BattleLines lines{romText(battle.data(), "_FoeUsesItemText", "%s\nused %s!",
                            {Lineup(battle).trainer().name(), Data(battle.data()).itemName(item), enemy.name()})};
  const auto* does = std::ranges::find(TRAINERS_ITEMS, item, &TrainersItem::id);
  if (does == std::end(TRAINERS_ITEMS)) return lines;
  // The amount is looked up for each listed item, not only for the potions.
  enemy.mon().changeHp(ItemClass::of(item).amount);
  if (does->cures) Status::cure(enemy);
  if (does->raises) {
    enemy.shiftStage(*does->raises, 1);
    lines.push_back(MoveEffects::stageLine(enemy, *does->raises, 1));
  }
  if (does->guards) {
    enemy.mist(true);
    lines.push_back(Strings::get("%s's\nprotected against\nstat changes!", enemy.displayName()));
  }
  return lines;
}

TurnAction TrainerAI::chooseMove(Battler battler, const Rng& rng, const BattleBasics& battle) {
  std::vector<MoveSlot> moves = usableMoves(battler, battle.ruleset());
  if (moves.empty()) return TurnAction::ofStruggle();
  const int earlierChoices = battler.aiLayer2().value_or(0);
  // Counts the choices made by this battler; a turn that ended in the last resort above is not
  // counted. Adding in floating point keeps the sum itself from overflowing an int.
  battler.aiLayer2(Value(earlierChoices + 1.0).integer());

  if (const Table layers = Lineup(battle).enemyAIMods(); layers.length() > 0) {
    // The flag is true only on the second choice, when exactly one came before it.
    moves = bestOf(moves, layers, ScoringView::make(battle, battler, rng, earlierChoices == 1));
    if (moves.size() == 1) return TurnAction(moves[0]);  // without a draw, unlike a blind pick among one
  }
  return TurnAction(moves[rng(1, std::ssize(moves)) - 1]);
}

}  // namespace kirvane
