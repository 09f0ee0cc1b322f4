/*
 * Answers questions about move effects from constant tables and small rolls: stat changes,
 * charging turns, weather, healing, hit counts, special powers and accuracies. The functions keep
 * no state and don't call on the battle; callers pass in what they know and carry out the answer.
 * Of these functions, applyStage alone writes anything, namely the stages it is given. Lookups
 * give null, and fixedDamage and ohkoAccuracy give nullopt, when there is no answer, so callers
 * must check.
 */
#include "battle/gen2/rules/Effects.h"

#include "core/Strings.h"

namespace kirvane::gen2 {

namespace {

namespace st = battleStats;

// An effect listed here has no row in the on-hit table below, so a lookup finds it in one of them
// at most.
constexpr Effects::StatChange STAT_CHANGES[] = {
    {"EFFECT_ATTACK_UP", st::ATTACK, 1},         {"EFFECT_DEFENSE_UP", st::DEFENSE, 1},
    {"EFFECT_SP_ATK_UP", st::SPECIAL_ATTACK, 1}, {"EFFECT_EVASION_UP", st::EVASION, 1},
    {"EFFECT_ATTACK_UP_2", st::ATTACK, 2},       {"EFFECT_DEFENSE_UP_2", st::DEFENSE, 2},
    {"EFFECT_SPEED_UP_2", st::SPEED, 2},         {"EFFECT_SP_DEF_UP_2", st::SPECIAL_DEFENSE, 2},
    {"EFFECT_DEFENSE_CURL", st::DEFENSE, 1},     {"EFFECT_ATTACK_DOWN", st::ATTACK, -1},
    {"EFFECT_DEFENSE_DOWN", st::DEFENSE, -1},    {"EFFECT_SPEED_DOWN", st::SPEED, -1},
    {"EFFECT_ACCURACY_DOWN", st::ACCURACY, -1},  {"EFFECT_EVASION_DOWN", st::EVASION, -1},
    {"EFFECT_ATTACK_DOWN_2", st::ATTACK, -2},    {"EFFECT_DEFENSE_DOWN_2", st::DEFENSE, -2},
    {"EFFECT_SPEED_DOWN_2", st::SPEED, -2}};

constexpr Effects::StatChange STAT_CHANGES_ON_HIT[] = {{"EFFECT_ATTACK_UP_HIT", st::ATTACK, 1},
                                                       {"EFFECT_DEFENSE_UP_HIT", st::DEFENSE, 1},
                                                       {"EFFECT_ATTACK_DOWN_HIT", st::ATTACK, -1},
                                                       {"EFFECT_DEFENSE_DOWN_HIT", st::DEFENSE, -1},
                                                       {"EFFECT_SPEED_DOWN_HIT", st::SPEED, -1},
                                                       {"EFFECT_ACCURACY_DOWN_HIT", st::ACCURACY, -1},
                                                       {"EFFECT_SP_DEF_DOWN_HIT", st::SPECIAL_DEFENSE, -1}};

constexpr struct {
  std::string_view id;
  const char* label;
} STAT_NAMES[] = {{st::ATTACK, "ATTACK"},           {st::DEFENSE, "DEFENSE"},          {st::SPEED, "SPEED"},
                  {st::SPECIAL_ATTACK, "SPCL.ATK"}, {st::SPECIAL_DEFENSE, "SPCL.DEF"}, {st::ACCURACY, "ACCURACY"},
                  {st::EVASION, "EVASION"}};

constexpr Effects::Charge CHARGE[] = {{"EFFECT_RAZOR_WIND", Strings::source("%s made a whirlwind!")},
                                      {"EFFECT_SOLARBEAM", Strings::source("%s took in sunlight!")},
                                      {"EFFECT_SKULL_BASH", Strings::source("%s lowered its head!")},
                                      {"EFFECT_SKY_ATTACK", Strings::source("%s is glowing!")},
                                      {"EFFECT_FLY", Strings::source("%s flew up high!"), true}};

// Thresholds are inclusive upper bounds for a drawn byte and must stay in rising order, as the
// first row that fits wins. A draw of 13 gives power 10, a draw of 14 gives power 30.
constexpr Effects::Magnitude MAGNITUDE_POWER[] = {{13, 10, 4},  {38, 30, 5},   {89, 50, 6},   {166, 70, 7},
                                                  {217, 90, 8}, {242, 110, 9}, {255, 150, 10}};

// A number is taken as the index itself, without a range check; a word gives its place in the
// list, and anything else gives no index.
std::optional<int> timeOfDayIndex(const Value& timeOfDay) {
  if (timeOfDay.kind() == Kind::number) return timeOfDay.integer();
  constexpr const char* WORDS[] = {"MORN", "DAY", "NITE", "DARK"};
  for (int index = 0; index < 4; index++)
    if (timeOfDay.text() == WORDS[index]) return index;
  return std::nullopt;
}

}  // namespace

const std::array<Effects::Weather, 3> Effects::WEATHER{{
    {weathers::RAIN, "It started to rain!", "Rain continues to fall.", "The rain stopped."},
    {weathers::SUN, "The sunlight got bright!", "The sunlight is strong.", "The sunlight faded."},
    {weathers::SANDSTORM, "A sandstorm brewed!", "The sandstorm rages.", "The sandstorm subsided."},
}};

const Effects::StatChange* Effects::statChange(std::string_view effect) {
  return rowWithId(STAT_CHANGES, effect);
}

const Effects::StatChange* Effects::statChangeOnHit(std::string_view effect) {
  return rowWithId(STAT_CHANGES_ON_HIT, effect);
}

// Returns the change that really took place, which may be less than asked: one stage below the
// limit, a raise of 2 applies 1. At the limit, or without stages or a stat, it returns 0 and
// writes nothing.
int Effects::applyStage(StatStages stages, const std::string& stat, int delta) {
  if (stages.absent() || stat.empty()) return 0;
  const int before = stages.of(stat);
  const int applied = std::clamp(delta, -StatStages::MOST - before, StatStages::MOST - before);
  if (applied) stages.set(Value(stat), before + applied);
  return applied;
}

// A stat without a row, such as one a mod adds, is shown by its id.
std::string Effects::statName(const std::string& stat) {
  const auto* row = rowWithId(STAT_NAMES, stat);
  return row ? row->label : stat;
}

// Expects the applied change, not the requested one: a raise of 2 that was cut to 1 reads "rose",
// not "sharply rose".
std::string Effects::stageMessage(const std::string& name, const std::string& stat, int applied) {
  return formatText("%s's %s %s%s!", name, statName(stat), std::abs(applied) >= 2 ? "sharply " : "",
                    applied > 0 ? "rose" : "fell");
}

const Effects::Charge* Effects::charge(std::string_view effect) {
  return rowWithId(CHARGE, effect);
}

bool Effects::isGroundMove(std::string_view move) {
  return isAmong(move, {"EARTHQUAKE", "FISSURE", "MAGNITUDE"});
}

// Decided by the move that made the target vanish, not by its effect, since the two hiding places
// are open to different moves.
bool Effects::hitsVanished(std::string_view chargeMove, std::string_view move) {
  if (chargeMove == knownMoves::FLY) return isAmong(move, {"GUST", "WHIRLWIND", "THUNDER", "TWISTER"});
  return chargeMove == knownMoves::DIG && isGroundMove(move);
}

// The result goes into DamageOptions as weatherPercent, so 15 is half as much again and 5 is half.
// Weather other than rain or sun is neutral. The type is looked at first, so the rain penalty on
// EFFECT_SOLARBEAM counts only for moves that are neither water nor fire.
int Effects::weatherModifier(std::string_view weather, std::string_view moveType, std::string_view effect) {
  constexpr int BOOST = 15, CUT = 5, NONE = 10;
  const bool rain = weather == weathers::RAIN;
  if (!rain && weather != weathers::SUN) return NONE;
  if (moveType == "WATER") return rain ? BOOST : CUT;
  if (moveType == "FIRE") return rain ? CUT : BOOST;
  return rain && effect == "EFFECT_SOLARBEAM" ? CUT : NONE;
}

// The favoured time heals 4 eighths and other times 2; sun doubles that and any other weather
// halves it, so the range is 1 to 8. A time that can't be read counts as favoured.
int Effects::timeBasedHealEighths(std::string_view weather, int favoured, const Value& timeOfDay) {
  const int eighths = timeOfDayIndex(timeOfDay).value_or(favoured) == favoured ? 4 : 2;
  return weather.empty() ? eighths : weather == weathers::SUN ? eighths * 2 : eighths / 2;
}

int Effects::hitCount(std::string_view effect, const Dice& dice) {
  if (effect == "EFFECT_MULTI_HIT") {
    // A first draw of 0 or 1 settles on 2 or 3 hits; otherwise a second draw picks 2 to 5. That
    // makes 2 and 3 hits three in eight each, and 4 and 5 one in eight each.
    const int first = dice.below(4);
    return 2 + (first < 2 ? first : dice.below(4));
  }
  if (effect == "EFFECT_TRIPLE_KICK") return 3;
  return isAmong(effect, {"EFFECT_DOUBLE_HIT", "EFFECT_POISON_MULTI_HIT"}) ? 2 : 1;
}

// Damage that bypasses the formula, or nullopt if the effect has no such figure.
std::optional<int> Effects::fixedDamage(const BattleMove& move, const Monster& attacker, const Monster& defender,
                                        const Dice& dice) {
  const std::string effect = move.effect();
  const int level = std::clamp(attacker.level(), 1, 0xFFFF);
  if (effect == "EFFECT_LEVEL_DAMAGE") return level;
  if (effect == "EFFECT_SUPER_FANG") return part(defender.hp(), 2);
  // At level 50 this draws from 1 to 74. The lower bound of 2 keeps the range from being empty at
  // level 1, where the damage is 1.
  if (effect == "EFFECT_PSYWAVE") return dice.oneTo(std::max(2, level * 3 / 2) - 1);
  if (effect == "EFFECT_STATIC_DAMAGE") return std::max(1, move.power());
  return std::nullopt;
}

// Power doubles with each step, and once more if curled: a base of 30 at step 4 is 480, or 960
// curled. The clamp stops the growth and keeps the shift from being negative.
int Effects::rampedPower(int base, int count, bool curled) {
  return base << (std::clamp(count, 0, LAST_RAMP_STEP) + curled);
}

Effects::Magnitude Effects::magnitudePower(const Dice& dice) {
  const int drawn = dice.byte();
  // The search stops before the last row, so that row is the answer when no earlier one fits and
  // the result can always be dereferenced.
  return *std::find_if(std::begin(MAGNITUDE_POWER), std::end(MAGNITUDE_POWER) - 1,
                       [&](const Magnitude& row) { return row.threshold >= drawn; });
}

// Full fondness gives 255 * 10 / 25 = 102. For frustration the scale is turned round, so 102
// belongs to a happiness of 0.
int Effects::happinessPower(int happiness, bool frustration) {
  const int fondness = std::clamp(happiness, 0, 255);
  return (frustration ? 255 - fondness : fondness) * 10 / 25;
}

// Gives 2 to 8 turns. A draw of 0 is thrown away and drawn again, and the bound on tries ends the
// loop even if the dice keep giving 0.
int Effects::disableTurns(const Dice& dice) {
  for (int tried = 0; tried < 8; tried++)
    if (const int drawn = dice.below(8)) return drawn + 1;
  return 2;
}

bool Effects::protectSucceeds(int timesRunning, const Dice& dice) {
  // The threshold halves with each use in a row: 255 can't fail against draws of 0 to 254, then
  // come 127 and 63. From the eighth on it is 0, which fails without a draw.
  const int threshold = 255 >> std::clamp(timesRunning, 0, 8);
  return threshold > 0 && dice.below(255) < threshold;
}

// Each level of advantage adds 2: accuracy 30 at level 50 against level 40 gives 50. Equal levels
// leave the accuracy as it is.
std::optional<int> Effects::ohkoAccuracy(int accuracy, int userLevel, int targetLevel) {
  if (targetLevel > userLevel) return std::nullopt;
  return static_cast<int>(std::min<int64_t>(255, accuracy + 2 * (int64_t{userLevel} - targetLevel)));
}

// Draws from the list, whose places count from 1, until a move is neither barred nor already
// known. Returns an empty string if the list is empty or the tries run out, so the caller must be
// ready for no move.
std::string Effects::metronomePick(const Table& order, const MoveList& known, const Dice& dice) {
  constexpr int TRIES = 64;
  const int count = order.length();
  for (int tried = 0; count > 0 && tried < TRIES; tried++) {
    const std::string move = order.get(dice.oneTo(count)).text();
    bool barred = isAmong(move, {"", "METRONOME", "STRUGGLE", "SKETCH", "MIMIC", "COUNTER", "MIRROR_COAT", "PROTECT",
                                 "DETECT", "ENDURE", "DESTINY_BOND", "SLEEP_TALK", "THIEF"});
    for (int slot = 1; slot <= known.length(); slot++) barred |= known.idAt(slot) == move;
    if (!barred) return move;
  }
  return "";
}

}  // namespace kirvane::gen2
