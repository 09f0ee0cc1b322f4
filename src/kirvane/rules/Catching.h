#pragma once
#include <algorithm>

#include "kirvane/Monster.h"
#include "kirvane/rules/BuiltInRecords.h"
#include "kirvane/rules/Rng.h"

namespace kirvane {

// How well a ball catches, and how it flies. Mods change ours and add their own in the dataset's `balls`.
class BallRecord : public Record {
 public:
  using Record::Record;
  static constexpr Name ATTEMPT = "attempt"_n;  // (context) -> caught, shakes: in place of the whole formula
  int randMax() const { return std::clamp(get("randMax"_n).integer(255), 0, 255); }
  int hpFactor() const { return std::max(1, get("hpFactor"_n).integer(12)); }
  int wobbleFactor() const { return std::max(1, get("wobbleFactor"_n).integer(150)); }
  bool autoCatch() const { return get("autoCatch"_n).truthy(); }
  std::optional<std::string> tossAnim() const { return optionalText("tossAnim"_n); }
  bool flicker() const { return get("flicker"_n).truthy(); }
};

// How a throw ends.
struct CatchResult {
  static constexpr int MOST_SHAKES = 3;
  bool caught = false;
  int shakes = 0;
  bool operator==(const CatchResult&) const = default;

  Values answer() const { return {caught, shakes}; }  // as mods have it
  static CatchResult fromAnswer(const Values& answer) {
    const bool caught = answer[0].truthy();
    return {caught, std::clamp(answer[1].integer(caught ? MOST_SHAKES : 0), 0, MOST_SHAKES)};
  }
};

// A ball on its way to a wild monster.
struct BallThrow {
  std::string ball;
  Monster targetMon;
  Species targetDef;
  std::optional<int> rateOverride;  // in place of the species' catch rate
  BallRecord ballDef;               // absent: the built-in one of that id
  Table statuses;                   // the dataset's
  Table battle;
};

struct Catching {
  static const BuiltInRecords& builtIn();
  static BallRecord ballDef(const Table& data, std::string_view ball);  // the dataset's, else ours, else absent

  static CatchResult attempt(const BallThrow& thrown, const Rng& rng = {});
  static std::optional<double> chance(const BallThrow& thrown);  // in percent; unknown where a mod's function decides
};

}  // namespace kirvane
