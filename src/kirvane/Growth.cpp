/*
 * Gives the total experience for a level, from a mod's curve if that yields a number and from the
 * built-in table if not. levelFor searches upwards through expFor, so both directions follow the
 * same curve.
 */
#include "kirvane/Growth.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <set>

#include "base/Logger.h"
#include "base/ModCode.h"
#include "hooks/ModTag.h"

namespace kirvane {

namespace {

struct Curve {
  const char* name;
  double cubed, dividedBy, squared = 0, linear = 0, constant = 0;
  // Only the cubic part is rounded down. MEDIUM_SLOW at level 5: 150 + (-75 + 100) * 5 - 140 =
  // 135.
  double at(double n) const {
    return std::floor(cubed * n * n * n / dividedBy) + (squared * n + linear) * n + constant;
  }
};

constexpr Curve CURVES[] = {
    {"MEDIUM_FAST", 1, 1},
    {"SLIGHTLY_FAST", 3, 4, 10, 0, -30},
    {"SLIGHTLY_SLOW", 3, 4, 20, 0, -70},
    {"MEDIUM_SLOW", 6, 5, -15, 100, -140},
    {"FAST", 4, 5},
    {"SLOW", 5, 4},
};

// An empty name gets MEDIUM_FAST without a warning.
const Curve& builtIn(const std::string& name) {
  for (const Curve& curve : CURVES)
    if (name == curve.name) return curve;
  static std::set<std::string> warned;
  if (!name.empty() && warned.insert(name).second) Logger::warn("unknown growth rate %s; using MEDIUM_FAST", name);
  return CURVES[0];
}

// Nothing comes back when the curve is missing, throws or gives no number, and expFor then takes
// the built-in one.
std::optional<double> ofMod(const Table& rates, const std::string& name, int level) {
  const Function curve(rates.table(name).get("expForLevel"_n));
  if (curve.absent()) return std::nullopt;
  try {
    const double total = ModCode::run(curve, {level})[0].number(NAN);
    if (!std::isnan(total)) return total;
    Logger::error("%sgrowth rate %s gave no number for level %d", ModTag::record(name), name, level);
  } catch (const std::exception& failure) {
    Logger::error("%sgrowth rate %s failed: %s", ModTag::record(name), name, failure.what());
  }
  return std::nullopt;
}

}  // namespace

int Growth::expFor(int level) const {
  const auto given = ofMod(rates_, rate_, level);
  // The lower bound matters: MEDIUM_SLOW comes to -54 at level 1, which becomes 0.
  return static_cast<int>(std::clamp<double>(given ? *given : builtIn(rate_).at(level), 0, INT_MAX));
}

// Stops at the first level that costs more than exp, so it counts on a curve that never falls.
int Growth::levelFor(int exp, int cap) const {
  int level = 1;
  while (level < cap && expFor(level + 1) <= exp) level++;
  return level;
}

Table Growth::curves() {
  Table records = Table::make();
  for (const Curve& curve : CURVES) {
    const Function total(
        [&curve](const Values& given) { return Values{Growth({}, curve.name).expFor(given[0].integer())}; });
    records.set(Value(curve.name), Table::make({{"expForLevel"_n, total}}));
  }
  return records;
}

}  // namespace kirvane
