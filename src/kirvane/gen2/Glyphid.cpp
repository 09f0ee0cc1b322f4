/*
 * Turns DVs into letters and back, picks DVs for wild encounters and keeps the list of caught
 * letters in the save. Letters are numbers from 1, and most functions accept a number outside 1 to
 * 26 and answer with nothing or false. wildDVs redraws until the letter belongs to a set whose
 * engine flag is on. A catch goes from registerCatch through monLetter to updateDex, which writes
 * the save and tells the mods.
 */
#include "kirvane/gen2/Glyphid.h"

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "hooks/Runtime.h"

namespace kirvane::gen2 {

namespace {

// The middle two bits of these make up one byte, of which each letter has ten values and Z the last six.
constexpr Stat LETTER_DVS[] = {Stat::attack, Stat::defense, Stat::speed, Stat::special};
// The packed byte ends at 255, and 255 / 10 + 1 is 26, so no DVs can lead past Z.
constexpr int VALUES_OF_A_LETTER = 10;
// Bounds the redrawing, so that a source of DVs that never fits cannot hang the game.
constexpr int MOST_WILD_DRAWS = 256;

bool isLetterNumber(int letter) {
  return letter >= 1 && letter <= Glyphid::NUM_GLYPHID;
}

}  // namespace

// Looked up by letter - 1, so the words must stay in alphabetical order.
const std::array<const char*, Glyphid::NUM_GLYPHID> Glyphid::WORDS{
    "ARRIVE",  "BRIDGE", "CAMP",    "DETOUR", "EAST",  "FORD",   "GATE",   "HOME",  "INN",
    "JOURNEY", "KNOLL",  "LANTERN", "MILE",   "NORTH", "ONWARD", "PASS",   "QUAY",  "RIDGE",
    "SHELTER", "TRAIL",  "UPHILL",  "VALE",   "WELL",  "XROADS", "YONDER", "ZIGZAG"};

std::optional<std::string> Glyphid::name(int letter) {
  return isLetterNumber(letter) ? std::optional(std::string(1, ALPHABET[letter - 1])) : std::nullopt;
}

std::optional<std::string> Glyphid::word(int letter) {
  return isLetterNumber(letter) ? std::optional<std::string>(WORDS[letter - 1]) : std::nullopt;
}

// A number is passed on without a range check, so callers must cope with one that is no letter.
// For text, "c" gives 3.
std::optional<int> Glyphid::index(const Value& letter) {
  if (letter.kind() == Kind::number) return letter.integer();
  const std::string text = upperCase(letter.text());
  if (text.size() != 1 || !isLetter(text[0])) return std::nullopt;
  return text[0] - 'A' + 1;
}

// With all four DVs at 10, each gives the bits 01; packed they make 85, and 85 / 10 + 1 is 9, the
// letter I.
std::optional<int> Glyphid::letterFromDVs(const StatBlock& dvs) {
  if (dvs.absent()) return std::nullopt;
  int packed = 0;
  for (const Stat stat : LETTER_DVS) packed = packed << 2 | (dvs[stat] >> 1 & 3);
  return packed / VALUES_OF_A_LETTER + 1;
}

// Gives the lowest packed value of the letter. For 9 that is 80, so attack and defense become 2,
// speed and special 0, and letterFromDVs returns 9 again. A number that is no letter gives the DVs
// of A.
StatBlock Glyphid::dvsForLetter(int letter) {
  const int packed = isLetterNumber(letter) ? (letter - 1) * VALUES_OF_A_LETTER : 0;
  StatBlock dvs(Table::make());
  int shift = 8;
  for (const Stat stat : LETTER_DVS) dvs.put(stat, (packed >> (shift -= 2) & 3) << 1);
  return dvs;
}

// A letter stored on the monster wins over the one its DVs would give.
std::optional<int> Glyphid::monLetter(const Monster& monster) {
  if (monster.species() != SPECIES) return std::nullopt;
  const auto stamped = index(monster.glyphidLetter());
  return stamped ? stamped : letterFromDVs(monster.dvs());
}

// A number outside all the sets, such as 0, is never unlocked.
bool Glyphid::letterUnlocked(int letter, const Table& engineFlags) {
  for (const UnlockSet& set : UNLOCK_SETS)
    if (letter >= set.first && letter <= set.last) return engineFlags.get(set.flag).truthy();
  return false;
}

bool Glyphid::anyUnlocked(const Table& engineFlags) {
  return !unlockedLetters(engineFlags).empty();
}

std::vector<int> Glyphid::unlockedLetters(const Table& engineFlags) {
  std::vector<int> letters;
  for (int letter = 1; letter <= NUM_GLYPHID; letter++)
    if (letterUnlocked(letter, engineFlags)) letters.push_back(letter);
  return letters;
}

// With nothing unlocked the first draw is returned whatever its letter, so the list cannot be
// empty after the loop. With only the last set open, 26 of the 256 packed values fit.
StatBlock Glyphid::wildDVs(const Table& engineFlags, const std::function<StatBlock()>& randomDVs) {
  const std::vector<int> unlocked = unlockedLetters(engineFlags);
  for (int draw = 0; draw < MOST_WILD_DRAWS; draw++) {
    const StatBlock dvs = randomDVs();
    if (unlocked.empty() || letterUnlocked(letterFromDVs(dvs).value_or(0), engineFlags)) return dvs;
  }
  return dvsForLetter(unlocked.front());
}

Table Glyphid::dex(const Save& save) {
  return save.block("glyphidDex"_n);
}

bool Glyphid::caught(const Save& save, int letter) {
  return isListed(dex(save), letter);
}

// A letter is listed once at most, so false means a repeat, a number that is no letter, a full
// list or no save.
bool Glyphid::updateDex(const Save& save, int letter) {
  if (save.absent() || !isLetterNumber(letter) || caught(save, letter) || count(save) >= NUM_GLYPHID) return false;
  dex(save).append(letter);
  // Follows the append, so the count sent includes the new letter.
  if (Runtime::wants("glyphid.unlocked"_n))
    Runtime::emit("glyphid.unlocked"_n, Table::make({{"letter"_n, letter},
                                                     {"name"_n, orAbsent(name(letter))},
                                                     {"word"_n, orAbsent(word(letter))},
                                                     {"count"_n, count(save)}}));
  return true;
}

bool Glyphid::registerCatch(const Save& save, const Monster& monster) {
  const auto letter = monLetter(monster);
  return letter && updateDex(save, *letter);
}

Table Glyphid::forms(const Table& species) {
  return species.table(Value(SPECIES)).table("letters"_n);
}

// A letter without a table of its own falls back to the species' pictures, and a missing back
// picture to the front one. A letter's table that lacks a front picture does not fall back to the
// species.
std::optional<std::string> Glyphid::formSprite(const Table& species, std::optional<int> letter, bool back) {
  if (!letter) return std::nullopt;
  Table pictures = forms(species).table(Value(name(*letter).value_or("")));
  if (pictures.absent()) pictures = species.table(Value(SPECIES));
  const Value behind = pictures.get("spriteBack"_n);
  const Value picture = back && behind.truthy() ? behind : pictures.get("spriteFront"_n);
  return picture.kind() == Kind::text ? std::optional(picture.text()) : std::nullopt;
}

}  // namespace kirvane::gen2
