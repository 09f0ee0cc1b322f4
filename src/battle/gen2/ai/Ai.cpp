/*
 * Chooses for a computer-led trainer: a move, whether to switch, and which item to use. For a
 * move, choose drops the entries without PP, candidatesOf estimates the damage of each one left,
 * and scoresOf passes each through the scoring layers that the trainer's flags turn on. The lowest
 * score wins, and ties are drawn by lot. Entries, candidates and scores share one index
 * throughout, so none of them may be reordered or filtered alone. Switching and items are separate
 * questions that use no scores.
 */
#include "battle/gen2/ai/Ai.h"

#include "base/Tables.h"
#include "battle/gen2/moves/MoveEffects.h"
#include "battle/gen2/records/ModRecords.h"
#include "battle/gen2/rules/Damage.h"
#include "kirvane/gen2/Monster.h"

namespace kirvane::gen2 {

namespace {

// Larger than a monster's hit points, so that std::min in chooseItem cuts it down to the maximum.
constexpr int ALL_HP = 100'000'000;
// The order is the preference, as chooseItem takes the first entry that is both due and held. An
// entry without heals or cures is meant for the first turn.
constexpr Ai::Item ITEM_ORDER[] = {{"FULL_RESTORE", ALL_HP, true},
                                   {"MAX_POTION", ALL_HP},
                                   {"HYPER_POTION", 200},
                                   {"SUPER_POTION", 50},
                                   {"POTION", 20},
                                   {"X_ACCURACY"},
                                   {"FULL_HEAL", 0, true},
                                   {"GUARD_SPEC"},
                                   {"DIRE_HIT"},
                                   {"X_ATTACK"},
                                   {"X_DEFEND"},
                                   {"X_SPEED"},
                                   {"X_SPECIAL"}};

// In percent, by the bit of the switch word (often, rarely, sometimes) and by the weight of the wish.
constexpr int SWITCH_CHANCES[3][3] = {{50, 79, 96}, {8, 12, 21}, {20, 50, 80}};

int attributeWord(const Table& attributes, int low) {
  // The low byte comes first and each is cut to eight bits: 3 followed by 2 gives 2 * 256 + 3 =
  // 515. Read as layer flags, that sets bits 0, 1 and 9, which are BASIC, SETUP and RISKY.
  return (attributes.get(low).integer() & 0xFF) | (attributes.get(low + 1).integer() & 0xFF) << 8;
}

using AiLayers = std::vector<std::pair<std::string, Table>>;

// Ours in their order, then the mods' by their ids.
AiLayers layersFor(const Table& data, int flags) {
  // A mod's record under one of our ids is offered to findOrOurs in the first loop, in our place
  // in the order. The second loop therefore skips those ids, or such a layer would score twice.
  const Table merged = data.table("gen2AiClasses"_n);
  AiLayers layers;
  for (const auto& own : Ai::builtIn().inOrder())
    if (Ai::has(flags, own.first)) layers.emplace_back(own.first, Ai::builtIn().findOrOurs(merged, own.first));
  for (const auto& [id, record] : sortedEntries(merged)) {
    const Table layer(record);
    // A mod's layer without a flag runs for each trainer that gets as far as scoring. With a flag
    // it runs along with the built-in layer of that name, and a name that has() does not know
    // keeps it off.
    const Value flag = layer.get("flag"_n);
    if (Ai::builtIn().byId().get(id).absent() && layer.get("kind"_n).text("layer") == "layer" &&
        (flag.absent() || Ai::has(flags, flag.text())))
      layers.emplace_back(id.text(), layer);
  }
  return layers;
}

struct Candidate {
  MoveEntry entry;
  BattleMove move;
  DamageInfo expected;
};

// The damage is the least that a plain hit would do.
std::vector<Candidate> candidatesOf(const AiChoiceContext& context, const std::vector<MoveEntry>& entries) {
  const AiFighter attacker(context.attacker().raw()), defender(context.defender().raw());
  const StatSet own(attacker.stats().raw()), other(defender.stats().raw());
  const Table chart(context.typeChart().raw());
  // One set of options serves all the moves. The loop sets power, type and defenseHalved anew each
  // time, and any further field that depends on the move must be set there too, or it would carry
  // over to the next.
  DamageOptions hit{.level = attacker.level().value(1),
                    .attacker = {own.attack(), own.specialAttack(), typeIds(Table(attacker.types().raw())),
                                 StatStages(context.attackerStages().raw())},
                    .defender = {other.defense(), other.specialDefense(), typeIds(Table(defender.types().raw())),
                                 StatStages(context.defenderStages().raw())},
                    .types = chart.table("types"_n),
                    .matchups = Matchups(chart.table("matchups"_n)),
                    .variation = Damage::MIN_VARIATION};
  const Function moveDef(context.moveDef().raw());
  std::vector<Candidate> candidates;
  for (const MoveEntry& entry : entries) {
    // Without a moveDef function the move stays absent. The candidate is kept all the same, so
    // that the indexes still match the entries.
    const BattleMove move(moveDef.absent() ? Value() : moveDef({entry.id()})[0]);
    hit.power = move.power();
    hit.moveType = move.type();
    hit.defenseHalved = move.effect() == "EFFECT_SELFDESTRUCT";
    candidates.push_back(
        {entry, move, {Damage::calc(hit).damage, hit.matchups.multiplier(hit.moveType, hit.defender.types)}});
  }
  return candidates;
}

std::vector<double> scoresOf(const AiChoiceContext& context, const std::vector<Candidate>& candidates,
                             const Dice& dice) {
  const AiLayers layers = layersFor(Table(context.data().raw()), context.flags().value());
  // One view is shared by all moves and layers. The fields above the loop hold for the whole
  // choice, while those inside it are rewritten for each move.
  const AiLayerView view(Table::make());
  view.context().put(context);
  view.random().put(functionOf(dice));
  view.flags() = context.flags().value();
  view.attacker().put(context.attacker().ensure());
  view.defender().put(context.defender().ensure());
  // std::ranges::max needs at least one candidate, which choose makes sure of by returning early
  // when no entry is left.
  view.best() =
      std::ranges::max(candidates, {}, [](const Candidate& each) { return each.expected.damage; }).expected.damage;

  std::vector<double> scores;
  for (const auto& [entry, move, expected] : candidates) {
    // The reference stays good for this round because the vector grows only at the start of the
    // next one. A move without data keeps BASE_SCORE and no layer sees it.
    double& score = scores.emplace_back(Ai::BASE_SCORE);
    if (move.absent()) continue;
    const Table effect = MoveEffects::builtIn().byId().table(Value(move.effect()));
    view.move().put(entry);
    view.damage() = expected.damage;
    view.effectiveness() = expected.effectiveness;
    view.damaging().put(move.power() > 0);
    // A status is named only where it is the move's primary effect; one that merely may come along
    // with damage is left blank.
    view.status() = effect.get("kind"_n).text() == MoveEffects::PRIMARY ? effect.get("status"_n).text() : "";
    // The layers form a chain: each is handed the score so far and may answer with a new one. An
    // answer of nothing keeps the old, so a later layer builds on the earlier ones.
    for (const auto& [id, layer] : layers)
      if (const auto answer = Ai::builtIn().call(layer, id, "score"_n, {view, move, score}, isNumberOrNothing))
        score = (*answer)[0].number(score);
  }
  return scores;
}

// Having taken aim, it favours the moves that would miss otherwise.
void lockOnPostPass(std::vector<double>& scores, const std::vector<Candidate>& candidates) {
  const auto aiming =
      std::ranges::count(candidates, "EFFECT_LOCK_ON", [](const Candidate& each) { return each.move.effect(); });
  for (size_t at = 0; at < scores.size(); at++) {
    const BattleMove& move = candidates[at].move;
    // Accuracy in percent is brought to the scale of 255, so 70 becomes 178, and a move without
    // accuracy counts as 255. Each candidate with EFFECT_LOCK_ON takes off 2, so two of them take
    // off 4 and none leaves the scores as they were.
    if (move.accuracyRaw().value_or(move.hasAccuracy() ? move.accuracy() * 255 / 100 : 255) < Ai::LOCK_ON_ACCURACY)
      scores[at] -= 2 * aiming;
  }
}

}  // namespace

int Ai::flagsOf(const Table& attributes) {
  return attributeWord(attributes, 4);
}

bool Ai::has(int flags, std::string_view layer) {
  constexpr std::string_view BY_BIT[] = {"BASIC",       "SETUP",      "TYPES",    "OFFENSIVE", "SMART",
                                         "OPPORTUNIST", "AGGRESSIVE", "CAUTIOUS", "STATUS",    "RISKY"};
  const auto found = std::ranges::find(BY_BIT, layer);
  // The place in BY_BIT is the bit number, so a name must not be moved or put in between. An
  // unknown name gives false.
  return found != std::end(BY_BIT) && (flags >> (found - std::begin(BY_BIT)) & 1);
}

Ai::Choice Ai::choose(const AiChoiceContext& context) {
  std::vector<MoveEntry> entries = recordsOf<MoveEntry>(Table(context.moves().raw()));
  std::erase_if(entries, [](const MoveEntry& entry) { return entry.pp() <= 0; });
  if (entries.empty()) return {};
  // Without a random source each draw is 0, so the first of the equal moves is chosen and the
  // result can be repeated.
  const Dice dice = context.random().present() ? diceOf(context.random().raw()) : Dice([](int) { return 0; });
  const int flags = context.flags().value();
  // With no flags a move is drawn evenly and the choice carries no scores.
  if (flags == 0) return {entries[dice.below(entries.size())].id()};

  const std::vector<Candidate> candidates = candidatesOf(context, entries);
  std::vector<double> scores = scoresOf(context, candidates, dice);
  // This must follow the layers and come before the lowest score is sought, as it alters the
  // finished scores in place.
  if (has(flags, "SMART") && SmartAiState(context.smart().raw()).playerLockOn()) lockOnPostPass(scores, candidates);
  const double lowest = std::ranges::min(scores);
  std::vector<std::string> best;
  for (size_t at = 0; at < scores.size(); at++)
    if (scores[at] == lowest) best.push_back(entries[at].id());
  return {best[dice.below(best.size())], scores};  // it draws also where one is best
}

Ai::SwitchWish Ai::switchScore(const std::vector<BenchEntry>& bench, int perishCount, int matchupScore) {
  if (bench.empty()) return {};
  // At a count of 1 the first on the bench is taken, whatever its matchup, before the matchup
  // score is looked at.
  if (perishCount == 1) return {SwitchWish::urgent, bench.front().index};
  if (matchupScore >= BASE_SWITCH_SCORE) return {};
  // The whole bench is searched for a strong answer before a slight one is accepted. If the first
  // entry only resists and the third also hits hard, the third is chosen.
  for (const BenchEntry& entry : bench)
    if (entry.resists && entry.superEffective) return {SwitchWish::strong, entry.index};
  for (const BenchEntry& entry : bench)
    if (entry.resists) return {SwitchWish::slight, entry.index};
  return {};
}

bool Ai::shouldSwitch(const Table& attributes, SwitchWish::Weight weight, const Dice& dice) {
  if (weight == SwitchWish::none) return false;
  for (int bit = 0; bit < 3; bit++)
    if (attributeWord(attributes, 6) >> bit & 1) return dice.below(100) < SWITCH_CHANCES[bit][weight - 1];
  return false;
}

const Ai::Item* Ai::chooseItem(const ItemState& state) {
  const int hp = amountOf(state.hp), most = amountOf(state.maxHp);
  for (const Item& item : ITEM_ORDER) {
    // Healing is judged before curing, so FULL_RESTORE waits for low hit points and not for a
    // status. At 40 of 100 hit points 80 <= 100 holds and healing is due, at 60 it is not.
    const bool due = item.heals   ? 2 * hp <= most && 2 * (most - hp) >= std::min(item.heals, most)
                     : item.cures ? state.hasStatus
                                  : state.turnsTaken == 0;
    // The pointer leads into the constant table, so it stays good and the caller must not free it.
    // Null means that no item is both due and held.
    if (due && isListed(state.items, item.id)) return &item;
  }
  return nullptr;
}

}  // namespace kirvane::gen2
