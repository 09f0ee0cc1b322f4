#pragma once
#include <set>

#include "kirvane/gen2/Happiness.h"
#include "kirvane/gen2/Roles.h"
#include "kirvane/rules/BuiltInRecords.h"

namespace kirvane::gen2 {

// What is going on while a monster is asked whether it evolves.
struct EvolutionContext {
  std::optional<std::string> timeOfDay{};
  bool link = false, timeCapsule = false;  // it is being traded; with a game of the first generation
  bool force = false;                      // a stone has just been used on it
  std::optional<std::string> item{};       // that stone
};

// Whether a monster evolves, into what, and what its record becomes. The screen only shows it, on the schedule below.
struct Evolution {
  static constexpr const char *LEVEL = "EVOLVE_LEVEL", *ITEM = "EVOLVE_ITEM", *TRADE = "EVOLVE_TRADE",
                              *HAPPINESS = "EVOLVE_HAPPINESS", *STAT = "EVOLVE_STAT";
  static constexpr const char *ANYTIME = "ANYTIME", *MORNDAY = "MORNDAY", *NITE = "NITE";
  static constexpr const char *ATK_GT_DEF = "ATK_GT_DEF", *ATK_LT_DEF = "ATK_LT_DEF", *ATK_EQ_DEF = "ATK_EQ_DEF";
  static constexpr int HAPPINESS_TO_EVOLVE = Happiness::TO_EVOLVE;

  static const BuiltInRecords& methods();                          // ours, as records of `evolution_methods`
  static Table methodFor(const Table& data, const Value& method);  // a mod's before ours
  static const char* statComparison(const Monster& monster);

  struct Verdict {
    bool fires = false;
    std::string reason{};  // a word for why not
    bool consumesHeldItem = false;
  };
  static Verdict rowMatches(const EvolutionRow& row, const Monster& monster, const EvolutionContext& context,
                            const Table& data);

  // The first row that fires, through "evolution.check".
  struct Match {
    EvolutionRow entry;
    bool consumesHeldItem;
  };
  static std::optional<Match> check(const Species& species, const Monster& monster, const EvolutionContext& context,
                                    const Table& data);
  static std::optional<Match> checkMon(const Table& data, const Monster& monster, const EvolutionContext& context = {});

  struct Planned {
    int index;  // in the party
    Monster mon;
    EvolutionRow entry;
    std::string into;
    bool consumesHeldItem;
  };
  static bool runsAfterBattle(std::string_view outcome) { return outcome != "lose" && outcome != "draw"; }
  // Of the members at these positions, or else of all.
  static std::vector<Planned> plan(const Table& data, const Party& party, const std::optional<std::set<int>>& eligible,
                                   const EvolutionContext& context);

  // The record to put in the old one's place; absent when the dataset lacks the species. The caller then marks the
  // catalogue (Save::markVoskdex) and teaches what it learns.
  static Monster apply(const Table& data, const Monster& monster, const EvolutionRow& row);
  static std::optional<std::string> keptNickname(const Table& data, const Monster& monster);
  static std::vector<std::string> learnedOnEvolve(const Table& data, const std::string& species, int level,
                                                  const Monster& monster);

  // In frames, and in pixels of the screen.
  static constexpr int EVOLVING_FRAMES = 50, MUSIC_FRAMES = 80, SWAP_FRAMES = 1, CONGRATS_FRAMES = 40;
  static constexpr int BALL_SPAWN_FRAMES = 32, BALL_TAIL_FRAMES = 32;
  static constexpr int BALL_RADIUS_START = 0x10, BALL_RADIUS_STEP = 0x08, BALL_RADIUS_END = 0x80;
  static constexpr int BALL_ORIGIN_X = 80, BALL_ORIGIN_Y = 56;
  struct FlashRound {
    int wait;     // on the old picture; only now can it be cancelled
    int flashes;  // to the new picture and back
  };
  static std::vector<FlashRound> flashRounds();
  static int flashFrames();
};

}  // namespace kirvane::gen2
