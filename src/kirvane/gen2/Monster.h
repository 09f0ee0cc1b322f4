#pragma once
#include <algorithm>

#include "kirvane/Monster.h"

// The views of the second generation's monsters and species. DVs and stat experience are a StatBlock, as in the first:
// one special DV and one special word feed both special stats.
namespace kirvane::gen2 {

// A monster's six stats, or a species' base stats. A missing one is 0.
class StatSet : public Record {
 public:
  using Record::Record;
  int hp() const { return get("hp"_n).integer(); }
  int attack() const { return get("attack"_n).integer(); }
  int defense() const { return get("defense"_n).integer(); }
  int speed() const { return get("speed"_n).integer(); }
  int specialAttack() const { return get("specialAttack"_n).integer(); }
  int specialDefense() const { return get("specialDefense"_n).integer(); }
};

// A move that a monster knows.
class MoveEntry : public Record {
 public:
  using Record::Record;
  static constexpr int MOST_PP_UPS = 3;
  static MoveEntry fresh(const Table& moves, const std::string& move);  // with all its PP; none if `moves` lacks it
  std::string id() const { return get("id"_n).text(); }
  int pp() const { return get("pp"_n).integer(); }
  void pp(int left) { set("pp"_n, left); }
  int maxPp() const { return get("maxPp"_n).integer(pp()); }
  void maxPp(int most) { set("maxPp"_n, most); }
  int ppUps() const { return get("ppUps"_n).integer(); }
  void ppUps(int count) { set("ppUps"_n, count); }
};

class MoveList : public ListOf<MoveEntry> {
 public:
  using ListOf::ListOf;
  static constexpr int MAX = 4;
  std::string idAt(int slot) const { return get(slot).text(at(slot).id()); }  // a mod may have listed the bare id
  bool has(std::string_view move) const;
  void push(const MoveEntry& entry);  // the oldest one makes room
};

// One way in which a species evolves.
class EvolutionRow : public Record {
 public:
  using Record::Record;
  Value method() const { return get("method"_n); }  // an id, or a number that no method answers for
  std::string into() const { return get("into"_n).text(); }
  int level() const { return get("level"_n).integer(); }
  std::optional<std::string> item() const { return optionalText("item"_n); }  // the stone, or what a trade asks for
  std::string time() const { return get("time"_n).text("ANYTIME"); }
  std::string comparison() const { return get("comparison"_n).text(); }
};

// An entry of the dataset's species.
class Species : public Record {
 public:
  using Record::Record;
  using Lesson = kirvane::Species::Lesson;
  static Species of(const Table& data, std::string_view id);  // absent when the dataset lacks it

  std::string id() const { return get("id"_n).text(); }
  std::optional<int> index() const { return optionalInteger("index"_n); }  // its number in the catalogue
  std::optional<std::string> name() const { return optionalText("name"_n); }
  ListOf<Value> types() const { return ListOf<Value>(get("types"_n)); }
  StatSet baseStats() const { return StatSet(get("baseStats"_n)); }
  int baseExp() const { return get("baseExp"_n).integer(); }
  int catchRate() const { return get("catchRate"_n).integer(); }
  std::optional<int> genderRatio() const { return optionalInteger("genderRatio"_n); }
  std::string growthRate() const { return get("growthRate"_n).text(); }
  ListOf<Lesson> levelMoves() const { return ListOf<Lesson>(get("levelMoves"_n)); }
  // The moves of the levels above `from` and up to `to`, as the species lists them: one may be there twice.
  std::vector<std::string> movesBetween(int64_t from, int to) const;
  std::vector<std::string> movesAt(int level) const { return movesBetween(level - int64_t{1}, level); }
  ListOf<Value> machineMoves() const { return ListOf<Value>(get("tmhm"_n)); }
  ListOf<EvolutionRow> evolutions() const { return ListOf<EvolutionRow>(get("evolutions"_n)); }

  ListOf<Value> eggGroups() const { return ListOf<Value>(get("eggGroups"_n)); }
  std::optional<int> eggGroupsRaw() const { return optionalInteger("eggGroupsRaw"_n); }
  ListOf<Value> eggMoves() const { return ListOf<Value>(get("eggMoves"_n)); }
  int eggSteps() const { return get("eggSteps"_n).integer(); }  // in rounds of 256 steps
};

inline constexpr const char *MALE = "male", *FEMALE = "female", *NO_GENDER = "unknown";

// Party, box, day care, battle and save all hold this one record; kirvane/gen2/Mon.h makes it. Evolving, hatching and
// coming back from the day care put a new record in its place.
class Monster : public Record {
 public:
  using Record::Record;

  std::string species() const { return get("species"_n).text(); }
  Species speciesIn(const Table& data) const { return Species::of(data, species()); }
  std::optional<std::string> name() const { return optionalText("name"_n); }  // a copy of its species' name
  std::optional<std::string> nickname() const { return optionalText("nickname"_n); }
  void nickname(const std::optional<std::string>& name) { put("nickname"_n, name); }
  ListOf<Value> types() const { return ListOf<Value>(get("types"_n)); }
  bool shiny() const { return get("shiny"_n).isTrue(); }
  std::string gender() const { return get("gender"_n).text(NO_GENDER); }
  Value glyphidLetter() const { return get("glyphidLetter"_n); }  // see Glyphid::monLetter

  int level() const { return get("level"_n).integer(1); }
  void level(int level) { set("level"_n, level); }
  int experience() const { return get("experience"_n).integer(); }
  void experience(int total) { set("experience"_n, total); }
  StatBlock dvs() const { return StatBlock(get("dvs"_n)); }
  StatBlock statExp() const { return StatBlock(get("statExp"_n)); }
  void statExp(const StatBlock& words) { set("statExp"_n, words); }
  StatSet stats() const { return StatSet(get("stats"_n)); }
  void stats(const StatSet& stats);  // and its most HP with them

  int hp() const { return get("hp"_n).integer(); }
  int hpOr(int otherwise) const { return get("hp"_n).integer(otherwise); }
  void hp(int left) { set("hp"_n, left); }
  int maxHp() const { return maxHpOr(0); }
  int maxHpOr(int otherwise) const { return get("maxHp"_n).integer(stats().get("hp"_n).integer(otherwise)); }
  void hpAfterGrowing(int mostBefore);          // it gains what its most has gained, and is not refilled
  bool isFainted() const { return hp() <= 0; }  // as an egg always is
  // "sleep", "poison", "toxic", "paralyze", "burn", "freeze" or a mod's; nothing when it is healthy.
  std::optional<std::string> status() const { return optionalText("status"_n); }
  void status(std::string_view status) { set("status"_n, status); }
  void cure();  // the status goes, and its counters with it
  int sleepTurns() const { return std::max(get("statusTurns"_n).integer(), 0); }
  void sleepTurns(int left) { set("statusTurns"_n, left); }
  int toxicCounter() const { return std::clamp(get("toxicCounter"_n).integer(1), 0, 1'000'000); }
  void toxicCounter(int times) { set("toxicCounter"_n, times); }

  MoveList moves() const { return MoveList(get("moves"_n)); }
  MoveList ensureMoves() { return MoveList(ensure("moves"_n)); }
  void restorePp();
  std::optional<std::string> item() const { return optionalText("item"_n); }
  void item(const std::optional<std::string>& item) { put("item"_n, item); }
  int happiness() const { return get("happiness"_n).integer(); }
  void happiness(int value) { set("happiness"_n, value); }
  Value voskrus() const { return get("voskrus"_n); }  // see Voskrus::byteOf
  void voskrus(int byte) { set("voskrus"_n, byte); }

  // Its species is the one that will hatch.
  bool isEgg() const { return get("isEgg"_n).isTrue(); }
  int eggSteps() const { return get("eggSteps"_n).integer(); }
  void eggSteps(int rounds) { set("eggSteps"_n, rounds); }
  void makeEgg(int rounds);

  // Who first had it: breeding reads `ot`, the summary prints `otName`.
  std::optional<std::string> ot() const { return optionalText("ot"_n); }
  void ot(const std::optional<std::string>& name) { put("ot"_n, name); }
  std::optional<std::string> otName() const { return optionalText("otName"_n); }
  void otName(const std::optional<std::string>& name) { put("otName"_n, name); }
  std::optional<int> otId() const { return optionalInteger("otId"_n); }
  void otId(std::optional<int> id) { put("otId"_n, id); }
  bool traded() const { return get("traded"_n).isTrue(); }

  // Where and when it was met. Only the third edition keeps more than the level.
  struct Caught {
    std::optional<int> time{}, level{}, location{};
    std::optional<std::string> byGender{};  // "boy" or "girl"
  };
  Caught caught() const;
  void caught(const Caught& caught);

  // For a new record in an old one's place: takes every field of that one, mods' too, but for these and for those
  // that follow from species and level.
  void takeOver(const Monster& old, std::initializer_list<std::string_view> apartFrom);
};

// The monsters that the player has along. Letters go by position: whoever takes one out calls Mail::removeSlot.
class Party : public ListOf<Monster> {
 public:
  using ListOf::ListOf;
  static constexpr int MAX = 6;
  bool full() const { return length() >= MAX; }
  int healthyCount(int apartFrom = 0) const;  // those with HP left, but for the one at that position
};

}  // namespace kirvane::gen2
