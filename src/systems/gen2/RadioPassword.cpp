/*
 * Draws the quiz password of the day and turns it into words. `today` keeps one number in the save
 * and draws another only when there is none or the kept day is past; the other methods unpack it.
 * The number is category * 16 + row, so 33 is category 2, row 1, which is ANTIDOTE.
 */
#include "systems/gen2/RadioPassword.h"

#include "core/Strings.h"
#include "core/gen2/ClockStamp.h"

namespace kirvane::gen2 {

namespace {

struct PasswordCategory {
  std::string (Data::*nameOf)(const std::string&) const;  // null where the words are texts of ours
  int width;
  std::array<const char*, 3> words;
};
constexpr PasswordCategory PASSWORD_CATEGORIES[RadioPassword::NUM_PASSWORD_CATEGORIES] = {
    {&Data::speciesName, 10, {"FERNYX", "EMBLAMB", "TARNLET"}},
    {&Data::itemName, 12, {"FRESH_WATER", "SODA_POP", "LEMONADE"}},
    {&Data::itemName, 12, {"POTION", "ANTIDOTE", "PARLYZ_HEAL"}},
    {&Data::itemName, 12, {"VOSK_BALL", "GREAT_BALL", "ULTRA_BALL"}},
    {&Data::speciesName, 10, {"BRAMBLIT", "NIBBIN", "PEBBREL"}},
    {&Data::speciesName, 10, {"GUSTREL", "MOTHLIT", "MIMZEL"}},
    {nullptr,
     16,
     {Strings::source("FERNWICK TOWN"), Strings::source("ARDMOOR CITY"), Strings::source("TUSKWELL TOWN")}},
    {nullptr, 6, {Strings::source("FIRE"), Strings::source("WATER"), Strings::source("GRASS")}},
    {&Data::moveName, 12, {"BUMP", "GROWL", "SAND_TOSS"}},
    {&Data::itemName, 12, {"X_ATTACK", "X_DEFEND", "X_SPEED"}},
    {nullptr, 13, {Strings::source("LUCKY NUMBER"), Strings::source("FLUTE HOUR"), Strings::source("NEVRA TUNES")}}};

const PasswordCategory& categoryOf(int packed) {
  // A category past the end of the table falls back to the first, so any packed byte can be looked
  // up: 200 / 16 is 12, which becomes 0.
  return PASSWORD_CATEGORIES[packed / 16 < RadioPassword::NUM_PASSWORD_CATEGORIES ? packed / 16 : 0];
}

}  // namespace

RadioPassword RadioPassword::today(const Save& save, const Dice& dice) {
  if (save.absent()) return {};
  Table kept = save.belmireState().marivelPassword();
  const int today = ClockStamp::now().day;
  if (kept.get("word"_n).absent() || daysBetween(kept.get("day"_n).integer(), today) > 0) {
    const int category = dice.below(NUM_PASSWORD_CATEGORIES);
    kept.set("word"_n, category * 16 + dice.below(NUM_PASSWORDS_PER_CATEGORY));
  }
  // The day is written even when the word stays, so the next comparison starts from the latest
  // call.
  kept.set("day"_n, today);
  // The largest number drawn is 10 * 16 + 2 = 162, so the mask changes only a stored value that
  // was not drawn here.
  return {kept.get("word"_n).integer() & 0xFF};
}

std::vector<std::string> RadioPassword::words(const Data& data) const {
  const auto& [nameOf, width, ids] = categoryOf(packed);
  std::vector<std::string> all;
  for (const char* id : ids) all.push_back(nameOf ? (data.*nameOf)(id) : Strings::get(id));
  return all;
}

std::string RadioPassword::word(const Data& data) const {
  // `row` can be 0 to 3 but there are three words, so a 3 has to be caught before the index is
  // used.
  return row() < NUM_PASSWORDS_PER_CATEGORY ? words(data)[row()] : "?";
}

int RadioPassword::width() const {
  return categoryOf(packed).width;
}

}  // namespace kirvane::gen2
