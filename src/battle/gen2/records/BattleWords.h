#pragma once
#include <algorithm>
#include <array>
#include <string_view>

#include "base/Record.h"

// The words of a second-generation battle that mods and the screen read as well.
namespace kirvane::gen2 {

enum class Camp { player, enemy };
inline constexpr std::array BOTH_CAMPS{Camp::player, Camp::enemy};
constexpr Camp opposite(Camp camp) {
  return camp == Camp::player ? Camp::enemy : Camp::player;
}
constexpr const char* wordOf(Camp camp) {
  return camp == Camp::player ? "player" : "enemy";
}
constexpr Name keyOf(Camp camp) {
  return camp == Camp::player ? "player"_n : "enemy"_n;
}

namespace battleStats {
inline constexpr const char *ATTACK = "attack", *DEFENSE = "defense", *SPEED = "speed",
                            *SPECIAL_ATTACK = "specialAttack", *SPECIAL_DEFENSE = "specialDefense",
                            *ACCURACY = "accuracy", *EVASION = "evasion";
inline constexpr std::array OF_THE_BODY{ATTACK, DEFENSE, SPEED, SPECIAL_ATTACK, SPECIAL_DEFENSE};
inline constexpr std::array ALL{ATTACK, DEFENSE, SPEED, SPECIAL_ATTACK, SPECIAL_DEFENSE, ACCURACY, EVASION};
}  // namespace battleStats

namespace weathers {
inline constexpr const char *RAIN = "rain", *SUN = "sun", *SANDSTORM = "sandstorm";
}

namespace hitKind {
inline constexpr const char *PHYSICAL = "physical", *SPECIAL = "special";
}

// The caller ends a battle with CAUGHT or DRAW. RUN is the player's escape, FLED any other.
namespace battleOutcome {
inline constexpr const char *WIN = "win", *LOSE = "lose", *RUN = "run", *FLED = "fled", *CAUGHT = "caught",
                            *DRAW = "draw";
}

// The moves that a rule knows by their id. The practice cartridge has each.
namespace knownMoves {
inline constexpr const char *STRUGGLE = "STRUGGLE", *FLY = "FLY", *DIG = "DIG", *REST = "REST", *ROAR = "ROAR";
inline constexpr const char* LATE_THROW = "SURE_THROW";       // never misses, and goes last
inline constexpr const char* SLOWING_CHILL = "COLD_DRAUGHT";  // a trainer likes to open with it
}  // namespace knownMoves

constexpr bool isAmong(std::string_view word, std::initializer_list<std::string_view> words) {
  for (const std::string_view each : words)
    if (each == word) return true;
  return false;
}

// The row of a table whose first column is `id`; null for none.
template <class Rows>
constexpr auto rowWithId(const Rows& rows, std::string_view id) -> decltype(&*std::begin(rows)) {
  for (const auto& row : rows)
    if (row.id == id) return &row;
  return nullptr;
}

// A move of the dataset. What a monster knows of one is a MoveEntry.
class BattleMove : public Record {
 public:
  using Record::Record;
  std::string id() const { return get("id"_n).text(); }
  std::string nameOr(std::string_view id) const { return get("name"_n).text(id); }
  std::string type() const { return get("type"_n).text(); }
  std::string effect() const { return get("effect"_n).text(); }
  int power() const { return std::clamp(get("power"_n).integer(), 0, 0xFFFF); }
  bool hasPower() const { return !get("power"_n).absent(); }
  int accuracy() const { return std::clamp(get("accuracy"_n).integer(), 0, 0xFFFF); }  // of 100; 0 never misses
  std::optional<int> accuracyRaw() const { return optionalInteger("accuracyRaw"_n); }  // of 255
  bool hasAccuracy() const { return !get("accuracy"_n).absent(); }
  int effectChance() const { return get("effectChance"_n).integer(); }
};

}  // namespace kirvane::gen2
