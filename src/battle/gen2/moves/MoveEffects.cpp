/*
 * Builds the registry that ties an effect's name to what a move of that effect does, and looks
 * records up in it. A record carries a kind and either a status to land or a run function that
 * wraps a native handler. MoveUse may ask for the record twice in one use: in ranHandler for the
 * function, and later in landStatus for the status.
 */
#include "battle/gen2/moves/MoveEffects.h"

#include "battle/gen2/moves/Handlers.h"
#include "battle/gen2/rules/Hits.h"

namespace kirvane::gen2 {

namespace {

struct StatusEffect {
  const char *effect, *status;
};
constexpr StatusEffect STATUS_EFFECTS[] = {{"EFFECT_SLEEP", Status::SLEEP},    {"EFFECT_POISON", Status::POISON},
                                           {"EFFECT_TOXIC", Status::TOXIC},    {"EFFECT_PARALYZE", Status::PARALYZE},
                                           {"EFFECT_BURN", Status::BURN},      {"EFFECT_FREEZE", Status::FREEZE},
                                           {"EFFECT_CONFUSE", Status::CONFUSE}};
constexpr StatusEffect SECONDARY_EFFECTS[] = {
    {"EFFECT_POISON_HIT", Status::POISON}, {"EFFECT_BURN_HIT", Status::BURN},
    {"EFFECT_FREEZE_HIT", Status::FREEZE}, {"EFFECT_PARALYZE_HIT", Status::PARALYZE},
    {"EFFECT_SLEEP_HIT", Status::SLEEP},   {"EFFECT_CONFUSE_HIT", Status::CONFUSE},
    {"EFFECT_SACRED_FIRE", Status::BURN}};

BuiltInRecords makeMoveEffects() {
  BuiltInRecords records("move effect");
  for (const auto handlers : {stateHandlers(), actionHandlers()}) {
    for (const EffectHandler& handler : handlers) {
      // The positions are a contract with MoveUse::ranHandler, which passes battle, attacker,
      // defender, move, id and the sure-hit mark in this order; change both together.
      const Function run([handler](const Values& given) {
        handler.run({Battle::of(given[0]), Monster(given[1]), Monster(given[2]), BattleMove(given[3]), given[4].text(),
                     given[5].truthy()});
        return Values{};
      });
      records.add(handler.effect, Table::make({{"kind"_n, MoveEffects::PRIMARY}, {"run"_n, run}}));
    }
  }
  for (const auto& [effect, status] : STATUS_EFFECTS)
    records.add(effect, Table::make({{"kind"_n, MoveEffects::PRIMARY}, {"status"_n, status}}));
  for (const auto& [effect, status] : SECONDARY_EFFECTS)
    records.add(effect, Table::make({{"kind"_n, MoveEffects::SECONDARY}, {"status"_n, status}}));
  return records;
}

}  // namespace

bool HandledMove::hits(std::optional<int> accuracy) const {
  // A sure hit settles the question before the roll, so it draws no dice.
  return sureHit || Hits(battle).accuracyRoll(move, user, target, accuracy);
}

const BuiltInRecords& MoveEffects::builtIn() {
  // Built on a thread's first call and kept for that thread, so the reference handed out stays
  // good between calls.
  static thread_local const BuiltInRecords records = makeMoveEffects();
  return records;
}

Table MoveEffects::recordFor(const Table& data, std::string_view effect) {
  return builtIn().findOrOurs(data.table("gen2MoveEffects"_n), effect);
}

}  // namespace kirvane::gen2
