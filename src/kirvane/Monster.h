#pragma once
#include <array>

#include "base/Record.h"

namespace kirvane {

enum class Stat { hp, attack, defense, speed, special };

// One number for each stat: a monster's stats, DVs or stat experience, or a species' base stats. A missing one is 0.
class StatBlock : public Record {
 public:
  using Record::Record;
  static constexpr std::array<Name, 5> KEYS{"hp"_n, "attack"_n, "defense"_n, "speed"_n, "special"_n};
  static const Name& key(Stat stat) { return KEYS[static_cast<size_t>(stat)]; }
  int operator[](Stat stat) const { return get(key(stat)).integer(); }
  void put(Stat stat, int value) { set(key(stat), value); }
};

// A move that a monster knows.
class MoveSlot : public Record {
 public:
  using Record::Record;
  static constexpr int MOST_PP_UPS = 3;
  static MoveSlot make(std::string_view move, int pp) { return MoveSlot(Table::make({{"id"_n, move}, {"pp"_n, pp}})); }
  std::string id() const { return get("id"_n).text(); }
  void id(std::string_view move) { set("id"_n, move); }
  int pp() const { return get("pp"_n).integer(); }
  void pp(int left) { set("pp"_n, left); }
  int ppUps() const { return get("ppUps"_n).integer(); }
  void ppUps(int count) { set("ppUps"_n, count); }
  bool struggle() const { return get("struggle"_n).truthy(); }  // what is left when no move has any PP
  bool mimic() const { return get("mimic"_n).truthy(); }        // borrowed for as long as the monster is out
  void mimic(bool borrowed) { mark("mimic"_n, borrowed); }
  int fullPp(int basePp) const { return Value(basePp + 1.0 * ppUps() * (basePp / 5)).integer(); }
};

// An entry of the dataset's species.
class Species : public Record {
 public:
  using Record::Record;
  struct Lesson : Record {
    using Record::Record;
    int level() const { return get("level"_n).integer(); }
    std::string move() const { return get("move"_n).text(); }
  };
  std::string name() const { return get("name"_n).text(); }
  StatBlock baseStats() const { return StatBlock(get("baseStats"_n)); }
  ListOf<Value> types() const { return ListOf<Value>(get("types"_n)); }
  int baseExp() const { return get("baseExp"_n).integer(); }
  int catchRate() const { return get("catchRate"_n).integer(); }
  std::string growthRate() const { return get("growthRate"_n).text(); }
  ListOf<Value> level1Moves() const { return ListOf<Value>(get("level1Moves"_n)); }
  ListOf<Lesson> learnset() const { return ListOf<Lesson>(get("learnset"_n)); }  // by rising level
  ListOf<Value> machineMoves() const { return ListOf<Value>(get("tmhm"_n)); }
  std::optional<int> dex() const { return optionalInteger("dex"_n); }  // its number in the catalogue
};

// A first-generation monster. Party, box, day care, battle and save all hold this one record; kirvane/Kirvane.h makes
// it.
class Monster : public Record {
 public:
  using Record::Record;
  static constexpr int MOST_MOVES = 4, HIGHEST_LEVEL = 100;

  std::string species() const { return get("species"_n).text(); }
  int level() const { return get("level"_n).integer(1); }
  void level(int level) { set("level"_n, level); }
  int exp() const { return get("exp"_n).integer(); }
  void exp(int total) { set("exp"_n, total); }
  StatBlock dvs() const { return StatBlock(get("dvs"_n)); }
  StatBlock statExp() const { return StatBlock(get("statExp"_n)); }
  StatBlock stats() const { return StatBlock(get("stats"_n)); }  // from a cartridge's box: only after Stats::ensure
  void stats(const StatBlock& stats) { set("stats"_n, stats); }
  int hp() const { return get("hp"_n).integer(); }
  void hp(int left) { set("hp"_n, left); }
  int maxHp() const { return stats()[Stat::hp]; }
  void changeHp(double by);  // to no less than 0 and no more than its most
  bool isFainted() const { return hp() <= 0; }
  // "SLP", "PSN", "BRN", "FRZ" or "PAR"; nothing when it is healthy.
  std::optional<std::string> status() const { return optionalText("status"_n); }
  void status(std::string_view status) { set("status"_n, status); }
  void cure() { set("status"_n, {}); }
  ListOf<MoveSlot> moves() const { return ListOf<MoveSlot>(get("moves"_n)); }
  bool knows(std::string_view move) const;

  std::optional<std::string> nickname() const { return optionalText("nickname"_n); }
  void nickname(std::string_view name) { set("nickname"_n, name); }
  std::optional<std::string> ot() const { return optionalText("ot"_n); }  // who first had it
  std::optional<int> otId() const { return optionalInteger("otId"_n); }
  bool traded() const { return get("traded"_n).truthy(); }

  Species speciesIn(const Table& data) const;
  std::string displayName(const Table& data) const;  // its nickname, or else what its species is called now
};

}  // namespace kirvane
