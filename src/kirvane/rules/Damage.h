#pragma once
#include "kirvane/rules/BattleBasics.h"
#include "kirvane/rules/MoveDef.h"
#include "kirvane/rules/TypeChart.h"

namespace kirvane {

// How a blow differs from a plain one. Mods see it as `opts`; an absent one is plain.
class DamageOptions : public Record {
 public:
  using Record::Record;
  struct Fields {
    Rng rng;
    std::optional<bool> forceCrit;  // in place of the roll
    bool explode = false;           // halves the defence
    bool typeless = false;          // neither types nor luck count
    Battler screens;                // whose count, in place of the defender's
  };
  static DamageOptions make(const Fields& fields);
  DamageOptions withRng(const Rng& rng) const;  // this one if it has any, else a copy that draws from that

  Rng rng() const { return Rng(get("rng"_n)); }
  std::optional<bool> forceCrit() const { return optionalFlag("forceCrit"_n); }
  bool explode() const { return get("explode"_n).truthy(); }
  bool typeless() const { return get("typeless"_n).truthy(); }
  Battler screens() const { return Battler(get("screens"_n)); }
};

// What one strike would do.
struct Blow {
  static constexpr int MOST_DAMAGE = 65535;
  int damage = 0;
  bool crit = false;
  int typeMult = TypeChart::NEUTRAL;
  bool missed = false;  // resisted down to nothing
  bool ohko = false;
  bool operator==(const Blow&) const = default;

  Values answer() const;  // as mods have it: the damage, and a record of the rest
  // Nothing unless the damage is a number. It is rounded down and kept between 0 and the most.
  static std::optional<Blow> fromAnswer(const Values& answer);
};

// The arithmetic of hitting and hurting, which rounds down at every step as the cartridge does.
struct Damage {
  static constexpr int SURE_HIT = 256;

  static int applyBadgeBoost(const Battler& battler, BattleStat stat, int value);
  // The cartridge's slip: when one stage changes, the badges boost all other stats once more.
  static void reapplyBadgeBoosts(Battler battler, BattleStat changed);
  // What follows when a move or an item of the player's has changed a stage: a haze's lull ends, and that slip happens
  // where this battle has it.
  static void stageChanged(const BattleBasics& battle, Battler battler, BattleStat changed);

  static bool critRoll(const Ruleset& ruleset, const Battler& attacker, std::string_view moveId, const Rng& rng,
                       std::optional<bool> highCrit = {});

  // How many of 256 draws hit, and the same in percent.
  static int accuracyThreshold(const Ruleset& ruleset, const MoveDef& move, const Battler& attacker,
                               const Battler& defender);
  static double accuracyChance(const Ruleset& ruleset, const MoveDef& move, const Battler& attacker,
                               const Battler& defender);
  static bool accuracyRoll(const Ruleset& ruleset, const MoveDef& move, const Battler& attacker,
                           const Battler& defender, const Rng& rng);

  static bool isSpecial(std::string_view type);
  static Blow compute(const Ruleset& ruleset, const Battler& attacker, const Battler& defender, const MoveDef& move,
                      const DamageOptions& options = {});
};

}  // namespace kirvane
