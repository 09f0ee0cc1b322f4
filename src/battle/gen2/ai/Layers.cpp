/*
 * Holds the built-in layers, small rules that each look at one move and return what to add to its
 * score, where less speaks for the move. Ai::builtIn wraps them as records in the order of
 * LAYER_ORDER, and each record takes the running score and hands back the changed one. The rules
 * keep no state but may draw from the dice, so both their order and the conditions before a draw
 * affect later draws.
 */
#include "battle/gen2/ai/Ai.h"
#include "battle/gen2/ai/Scoring.h"
#include "battle/gen2/rules/Matchups.h"
#include "kirvane/gen2/Status.h"

namespace kirvane::gen2 {

namespace {

// Whether the effect is one that moves a stage that way by one or two, and does nothing else.
bool movesStage(const std::string& effect, const char* way) {
  // The match is on the whole name: EFFECT_SPEED_DOWN and EFFECT_SPEED_DOWN_2 pass, while
  // EFFECT_SPEED_DOWN_HIT does not.
  for (const char* stat : {"ATTACK", "DEFENSE", "SPEED", "SP_ATK", "SP_DEF", "ACCURACY", "EVASION"}) {
    const std::string byOne = std::string("EFFECT_") + stat + way;
    if (effect == byOne || effect == byOne + "_2") return true;
  }
  return false;
}

// The effects shared by the two lists below; adding one here changes both the opportunist and the
// cautious layer.
bool stallsAndLingers(std::string_view effect) {
  return isAmong(effect, {"EFFECT_TOXIC", "EFFECT_LEECH_SEED", "EFFECT_LIGHT_SCREEN", "EFFECT_REFLECT",
                          "EFFECT_SAFEGUARD", "EFFECT_STAT_GUARD", "EFFECT_PERISH_SONG", "EFFECT_MEAN_LOOK",
                          "EFFECT_SPIKES", "EFFECT_INFATUATE", "EFFECT_DISABLE", "EFFECT_ENCORE"});
}

bool stalls(std::string_view effect) {
  return stallsAndLingers(effect) ||
         isAmong(effect, {"EFFECT_HEAL", "EFFECT_CONFUSE", "EFFECT_SUBSTITUTE", "EFFECT_RAIN_DANCE", "EFFECT_SUNNY_DAY",
                          "EFFECT_SANDSTORM", "EFFECT_MORNING_SUN", "EFFECT_SYNTHESIS", "EFFECT_MOONLIGHT"});
}

bool lingers(std::string_view effect) {
  return stallsAndLingers(effect) || isAmong(effect, {"EFFECT_BAD_DREAMS", "EFFECT_CURSE"});
}

AiFighter targetOf(const Scoring& at) {
  return AiFighter(at.view.defender().raw());
}

// Speaks against a status move on a target that already has a status, whichever it is. Confusion
// is held apart from the status and so is tested by itself.
int basicLayer(const Scoring& at) {
  const bool afflicted =
      targetOf(at).status().present() || (at.view.status().is(Status::CONFUSE) && targetOf(at).confused());
  return at.view.status().present() && afflicted ? 5 : 0;
}

int typesLayer(const Scoring& at) {
  const int multiplier = at.view.effectiveness().value(Matchups::NEUTRAL);
  if (!at.view.damaging() || multiplier == Matchups::NEUTRAL) return 0;
  return multiplier == 0 ? 10 : multiplier > Matchups::NEUTRAL ? -1 : 1;
}

int offensiveLayer(const Scoring& at) {
  return at.view.damaging() ? 0 : 1;
}

// Only damage that reaches the best gets -1, ties included. If there is no best, every damaging
// move gets 1.
int aggressiveLayer(const Scoring& at) {
  if (!at.view.damaging()) return 0;
  return at.view.best().positive() && at.view.damage().value() >= at.view.best().value() ? -1 : 1;
}

int statusLayer(const Scoring& at) {
  return at.view.status().is(targetOf(at).status().value()) ? 10 : 0;
}

int riskyLayer(const Scoring& at) {
  return at.view.damage().positive() && at.view.damage().value() >= targetOf(at).hp().value() ? -5 : 0;
}

// Raising looks at the enemy's own turns, lowering at the player's. The coin is tossed only on a
// first turn; later the answer is 2 without a draw.
int setupLayer(const Scoring& at) {
  const bool raises = movesStage(at.move.effect(), "_UP");
  if (!raises && !movesStage(at.move.effect(), "_DOWN")) return 0;
  const bool fresh = !(raises ? at.context.enemyTurns() : at.context.playerTurns()).positive();
  return fresh && at.coin() ? -2 : 2;
}

// Of 100 HP, 51 gives 0, 50 down to 26 tosses a coin, and 25 or less gives 1 without a toss.
int opportunistLayer(const Scoring& at) {
  const auto hp = at.context.enemyHp().known(), most = at.context.enemyMaxHp().known();
  if (!stalls(at.move.effect()) || !hp || !most || *hp * 2 > *most) return 0;
  return *hp * 4 <= *most || at.coin() ? 1 : 0;
}

int cautiousLayer(const Scoring& at) {
  return at.context.enemyTurns().positive() && lingers(at.move.effect()) ? at.roll(90, 1, 0) : 0;
}

// Some draw, so their order is part of the rules.
constexpr struct {
  const char* id;
  int (*adds)(const Scoring&);
} LAYER_ORDER[] = {{"BASIC", basicLayer},         {"TYPES", typesLayer},
                   {"OFFENSIVE", offensiveLayer}, {"AGGRESSIVE", aggressiveLayer},
                   {"STATUS", statusLayer},       {"RISKY", riskyLayer},
                   {"SETUP", setupLayer},         {"OPPORTUNIST", opportunistLayer},
                   {"CAUTIOUS", cautiousLayer},   {"SMART", smartScore}};

}  // namespace

// Built once per thread on first use, then shared by reference.
const BuiltInRecords& Ai::builtIn() {
  static thread_local const BuiltInRecords layers = [] {
    BuiltInRecords made("AI layer");
    for (const auto& layer : LAYER_ORDER) {
      // The arguments are the layer view, the move and the score so far; a score that is not a
      // number counts as BASE_SCORE.
      const Function score([adds = layer.adds](const Values& given) {
        return Values{given[2].number(BASE_SCORE) + adds(Scoring(given[0], given[1]))};
      });
      made.add(layer.id, Table::make({{"kind"_n, "layer"}, {"flag"_n, layer.id}, {"score"_n, score}}));
    }
    return made;
  }();
  return layers;
}

}  // namespace kirvane::gen2
