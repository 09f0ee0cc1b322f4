#pragma once
#include "kirvane/gen2/Happiness.h"

namespace kirvane::gen2 {

// What a new monster is given. The tables are adopted, not copied: the DVs get their `hp` and become its own.
struct MonOptions {
  StatBlock dvs{}, statExp{};
  MoveList moves{};
  std::optional<int> hp{};
  std::optional<std::string> item{}, nickname{};
  int happiness = Happiness::BASE, voskrus = 0;
  Monster::Caught caught{};
  bool shiny = false;  // whatever its DVs say

  static MonOptions of(const Monster& monster);  // to build it anew: all but its HP, virus and caught data
};

// A record of `growth_rates`, or the cartridge's row of coefficients. An absent one is the level cubed.
class GrowthCurve : public Record {
 public:
  using Record::Record;
  Table standIn;  // the cartridge's row, for when a mod's function raises
};

// Makes second-generation monsters, and does what concerns one of them alone. Every road by which a monster arrives
// leads through `make`, so mods' hooks hold on all of them. `data` is the dataset. An absent monster is left alone.
struct Mon {
  static constexpr int DEFAULT_LEVEL = 5, MAX_LEVEL = 100, PARTY_SIZE = Party::MAX, MAX_DV = 15, MAX_STAT_EXP = 65535;
  static constexpr std::array<Stat, 5> STAT_EXP_ORDER{Stat::hp, Stat::attack, Stat::defense, Stat::speed,
                                                      Stat::special};

  // Absent when the dataset lacks the species. It has no owner yet: see stampOT.
  static Monster make(const Table& data, const std::string& species, int level = DEFAULT_LEVEL,
                      const MonOptions& options = {});
  static StatBlock randomDVs();  // four, without `hp`
  static int hpDV(const StatBlock& dvs);
  static StatBlock dvsOfBytes(int first, int second);  // all five, as the cartridge packs them
  static StatBlock newStatExp();
  static StatSet stats(const StatSet& base, const StatBlock& dvs, int level, const StatBlock& statExp = {});
  static MoveList movesAtLevel(const Species& species, int level, const Table& moves);  // the last four it has learnt

  // What hooks are told besides the DVs, as far as the caller knows it.
  struct Roll {
    Value species{};
    Species def{};
    Value level{};
  };
  static bool vanillaShiny(const StatBlock& dvs);
  static bool isShiny(const StatBlock& dvs, const Roll& roll);  // through "shiny.roll"
  static std::string vanillaGender(const Species& species, const StatBlock& dvs);
  static std::string gender(const Species& species, const StatBlock& dvs, const Roll& roll);  // through "gender.roll"

  // Name, types, gender, shininess and letter follow from species and DVs again. A shiny one stays so.
  static void syncIdentity(Monster monster, const Table& data);
  static void refreshStats(Monster monster, const Table& data);  // and its identity; HP stay within the new most
  static std::vector<Monster> partyAndBoxes(const Save& save);
  static std::vector<Monster> saveMons(const Save& save);  // those, and whoever is at the day care
  static void syncSaveIdentity(const Save& save, const Table& data);
  static std::string displayName(const Monster& monster);
  // Makes the player the first owner of a monster that has none. A traded one never gets the player's id.
  static void stampOT(const Save& save, Monster monster);

  // Caught data.
  static constexpr int CAUGHT_TIME_MASK = 0xC0, CAUGHT_LEVEL_MASK = 0x3F;
  static constexpr int CAUGHT_GENDER_MASK = 0x80, CAUGHT_LOCATION_MASK = 0x7F;
  static constexpr int CAUGHT_EGG_LEVEL = 1, LANDMARK_EVENT = 0x7F, LANDMARK_GIFT = 0x7E;
  static constexpr std::array<const char*, 3> CAUGHT_BY{"unknown", "girl", "boy"};  // by their codes
  struct CatchSite {
    Value timeOfDay{};  // "MORN", "DAY", "NITE" or "DARK", or their number from 0
    Value landmark{};
    Value playerGender{};
    std::optional<int> level{};  // the monster's own, unless given
  };
  static bool hasCaughtData(std::string_view edition = "");  // the active one, unless given
  static int caughtTimeOf(const Value& timeOfDay);
  static std::optional<std::string> caughtGenderOf(const Value& gender);
  static int landmarkByte(const Value& landmark);
  static void setCaughtData(Monster monster, const CatchSite& site);
  static void setGiftCaughtData(Monster monster, std::string_view catcher);
  static std::array<int, 2> packCaughtData(const Monster& monster);
  static Monster::Caught unpackCaughtData(int first, int second);

  // Growing.
  static GrowthCurve growthFor(const Table& data, const std::string& curve);  // a mod's before the cartridge's
  static GrowthCurve growthOf(const Table& data, const Monster& monster);
  static Table curves(const Table& data);  // the cartridge's as records of `growth_rates`, by their ids
  static int experienceForLevel(const GrowthCurve& curve, int level);
  static int levelForExperience(const GrowthCurve& curve, int experience);

  struct Boosts {
    bool halved = false;  // somebody in the party holds the sharing item
    bool traded = false;
    bool luckyEgg = false;
  };
  struct LevelUp {
    int from = 0, to = 0;                // both 0 when no level was gained
    std::vector<std::string> learned{};  // what the species learns on the way, known or not
    int levels() const { return to - from; }
  };
  struct Learning {
    enum class Outcome { learned, known, full } outcome;
    MoveEntry entry{};  // when full: what the caller may write over an old move
  };
  // Gives what was gained, before any word stopped at its most.
  static StatBlock gainStatExp(Monster monster, const Species& defeated, int participants, bool doubled, bool halved);
  static int experienceGain(const Species& defeated, int level, int participants, bool trainer, const Boosts& boosts);
  static LevelUp gainExperience(Monster monster, int amount, const Table& data);
  static Learning learnMove(Monster monster, const std::string& move, const Table& data);
  static void tellMoveLearned(const Monster& monster, const std::string& move);  // after writing over an old one
  static EvolutionRow evolutionAtLevel(const Species& species, int level);       // by level alone; see Evolution

  static Table face();  // the same for mods, where `make` is `new`
};

}  // namespace kirvane::gen2
