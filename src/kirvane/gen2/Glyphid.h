#pragma once
#include "kirvane/gen2/Roles.h"
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// The species that is shaped like letters. A form is a number from 1 (A) to 26 (Z) and follows from the DVs. Each of
// the ruins' puzzles lets a run of them appear, and the save lists those caught in the order in which they were.
struct Glyphid {
  static constexpr const char* SPECIES = roles::LETTER_SPECIES;
  static constexpr std::string_view ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
  static constexpr int NUM_GLYPHID = 26;
  static constexpr int ENGINE_GLYPHID_DEX = 12;  // the catalogue has its mode for letters

  struct UnlockSet {
    int flag;
    const char* flagName;
    int first, last;
  };
  static constexpr std::array<UnlockSet, 4> UNLOCK_SETS{{{42, "ENGINE_FIRST_LETTERS", 1, 11},
                                                         {43, "ENGINE_SECOND_LETTERS", 12, 18},
                                                         {44, "ENGINE_THIRD_LETTERS", 19, 23},
                                                         {45, "ENGINE_LAST_LETTERS", 24, 26}}};
  struct Puzzle {
    const char* species;
    int flag;           // of the engine
    const char* event;  // set once it is solved
  };
  // By the number that a script passes, modulo 4.
  static constexpr std::array<Puzzle, 4> PUZZLES{{{roles::PUZZLE_SPECIES[0], 42, "EVENT_FIRST_PUZZLE_SOLVED"},
                                                  {roles::PUZZLE_SPECIES[1], 43, "EVENT_SECOND_PUZZLE_SOLVED"},
                                                  {roles::PUZZLE_SPECIES[2], 44, "EVENT_THIRD_PUZZLE_SOLVED"},
                                                  {roles::PUZZLE_SPECIES[3], 45, "EVENT_PYRROW_PUZZLE_SOLVED"}}};
  static const std::array<const char*, NUM_GLYPHID> WORDS;

  static std::optional<std::string> name(int letter);
  static std::optional<std::string> word(int letter);    // what the catalogue prints under it
  static std::optional<int> index(const Value& letter);  // of a number, or of one character in either case
  static std::optional<int> letterFromDVs(const StatBlock& dvs);
  static StatBlock dvsForLetter(int letter);
  static std::optional<int> monLetter(const Monster& monster);  // nothing for any other species

  static bool letterUnlocked(int letter, const Table& engineFlags);
  static bool anyUnlocked(const Table& engineFlags);  // until then, meeting one is no encounter
  static std::vector<int> unlockedLetters(const Table& engineFlags);
  static StatBlock wildDVs(const Table& engineFlags, const std::function<StatBlock()>& randomDVs);

  static Table dex(const Save& save);
  static int count(const Save& save) { return dex(save).length(); }
  static bool caught(const Save& save, int letter);
  static bool updateDex(const Save& save, int letter);  // true when it is new
  static bool registerCatch(const Save& save, const Monster& monster);

  // `species` is the dataset's table of them. Without a letter there is no picture, rather than the wrong one.
  static Table forms(const Table& species);
  static std::optional<std::string> formSprite(const Table& species, std::optional<int> letter, bool back);
};

}  // namespace kirvane::gen2
