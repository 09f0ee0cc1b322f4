// The third edition's radio quiz, and the counter at which its points are spent.
#include "core/Strings.h"
#include "core/gen2/ClockStamp.h"
#include "core/gen2/Data.h"
#include "core/gen2/WorldNumbers.h"
#include "inventory/Bag.h"
#include "script/gen2/Specials.h"

namespace kirvane::gen2 {

namespace {

constexpr int POINTS_VARIABLE = numberNamed(SCRIPT_VARIABLES, "VAR_BLUECARDBALANCE");
constexpr int PASSWORD_VARIABLE = numberNamed(SCRIPT_VARIABLES, "VAR_MARIVELSPASSWORD");

struct PasswordCategory {
  std::string (Data::*nameOf)(const std::string&) const;  // null where the words are texts of ours
  int width;
  std::array<const char*, 3> words;
};
constexpr PasswordCategory PASSWORD_CATEGORIES[] = {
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
constexpr int NUM_PASSWORD_CATEGORIES = std::size(PASSWORD_CATEGORIES), NUM_PASSWORDS_PER_CATEGORY = 3;

// Its category above and its word below. It is drawn when it is first asked for on a day.
int todaysPassword(const Special& special) {
  if (special.save().absent()) return 0;
  Table kept = special.save().belmireState().marivelPassword();
  if (const int today = ClockStamp::now().day; kept.get("word"_n).absent() || !kept.get("day"_n).is(today)) {
    const int category = special.vm.dice.below(NUM_PASSWORD_CATEGORIES);
    kept.set("word"_n, category * 16 + special.vm.dice.below(NUM_PASSWORDS_PER_CATEGORY));
    kept.set("day"_n, today);
  }
  const int packed = byteOf(kept.get("word"_n).integer());
  special.vm.hook(VmHooks::writeVar)(PASSWORD_VARIABLE, packed);
  return packed;
}

void guessPassword(const Special& special) {
  const int packed = todaysPassword(special);
  const auto& [nameOf, width, ids] = PASSWORD_CATEGORIES[packed / 16 < NUM_PASSWORD_CATEGORIES ? packed / 16 : 0];
  const Data data(special.data());
  Table words = Table::make();
  for (const char* id : ids) words.append(nameOf ? (data.*nameOf)(id) : Strings::get(id));
  const Value row = special.screen("Gen2MarivelPassword",
                                   Table::make({{"mode"_n, "password"}, {"words"_n, words}, {"width"_n, width}}));
  special.answer(row.is(packed % 4));
}

struct QuizPrize {
  const char* item;
  int cost;
};
constexpr QuizPrize QUIZ_PRIZES[] = {{"ULTRA_BALL", 2}, {"FULL_RESTORE", 2}, {"NUGGET", 3},
                                     {"RARE_CANDY", 3}, {"PROTEIN", 5},      {"IRON", 5},
                                     {"CARBOS", 5},     {"CALCIUM", 5},      {"HP_UP", 5}};

int quizPoints(const Special& special) {
  constexpr int BLUE_CARD_POINT_CAP = 30;
  return std::clamp(special.vm.hook(VmHooks::readVar)(POINTS_VARIABLE).integer(), 0, BLUE_CARD_POINT_CAP);
}

// Points go only for a prize that is in the bag.
void buyQuizPrize(const Special& special, const QuizPrize& prize) {
  const int points = quizPoints(special);
  if (points < prize.cost) return special.say(Strings::source("Oh! You're a few\npoints short."));
  if (special.save().absent() || !Bag(special.save(), special.data()).add(prize.item))
    return special.say(Strings::source("But wherever would\nyou put it?"));
  special.vm.hook(VmHooks::writeVar)(POINTS_VARIABLE, points - prize.cost);
  special.service(SpecialHooks::playSfxNamed)("Sfx_Transaction");
  special.say(Strings::source("Here you go, with\nlove from MARIVEL!"));
}

void runPrizeCounter(const Special& special) {
  if (!special.service(SpecialHooks::pushScreen)) return;
  const Data data(special.data());
  Table prizes = Table::make();
  for (const auto& [item, cost] : QUIZ_PRIZES)
    prizes.append(Table::make({{"item"_n, item}, {"cost"_n, cost}, {"name"_n, data.itemName(item)}}));
  for (;;) {
    special.showRawHeld(Strings::get("Which prize takes\nyour fancy?"));
    const Table options = Table::make({{"mode"_n, "prize"}, {"prizes"_n, prizes}, {"balance"_n, quizPoints(special)}});
    const int row = special.screen("Gen2MarivelPassword", options).integer();
    if (row < 1 || row > std::ssize(QUIZ_PRIZES)) break;
    special.vm.setStringBuffer(data.itemName(QUIZ_PRIZES[row - 1].item));
    if (special.agrees(Strings::source("{STRBUF}?\nIs that the one?"))) buyQuizPrize(special, QUIZ_PRIZES[row - 1]);
  }
  special.say(Strings::source("Stay tuned, and\ncome back soon!"));
}

}  // namespace

void addPasswordSpecials(Specials& list) {
  list.add("AskRememberPassword", [](const Special& special) { special.answer(special.vm.yesOrNo()); });
  list.add("MarivelsPassword", guessPassword);
  list.add("MarivelPrize", runPrizeCounter);
}

}  // namespace kirvane::gen2
