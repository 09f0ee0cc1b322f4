// The third edition's radio quiz, and the counter at which its points are spent.
#include "core/Strings.h"
#include "core/gen2/Data.h"
#include "core/gen2/WorldNumbers.h"
#include "inventory/Bag.h"
#include "script/gen2/Specials.h"
#include "systems/gen2/RadioPassword.h"

namespace kirvane::gen2 {

namespace {

// Runs a password quiz and the counter where its points buy prizes. The quiz draws the day's
// password, shows its words on a screen and answers whether the right row was picked. It does not
// touch the points, which the counter reads from a script variable. The counter loops over choice,
// confirmation and purchase until the screen returns no valid row. Quiz and counter share one
// screen, told apart by its mode option.
constexpr int POINTS_VARIABLE = numberNamed(SCRIPT_VARIABLES, "VAR_BLUECARDBALANCE");
constexpr int PASSWORD_VARIABLE = numberNamed(SCRIPT_VARIABLES, "VAR_MARIVELSPASSWORD");

void guessPassword(const Special& special) {
  const RadioPassword password = RadioPassword::today(special.save(), special.vm.dice);
  // The packed password goes into a script variable only when there is a save; without one the
  // quiz still runs on the password just drawn.
  if (!special.save().absent()) special.vm.hook(VmHooks::writeVar)(PASSWORD_VARIABLE, password.packed);
  Table words = Table::make();
  for (const std::string& word : password.words(Data(special.data()))) words.append(word);
  const Table options = Table::make({{"mode"_n, "password"}, {"words"_n, words}, {"width"_n, password.width()}});
  special.answer(special.screen("Gen2MarivelPassword", options).is(password.row()));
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
  // Clamping on every read keeps a stray value out of the shop: a stored 45 counts as 30 and a
  // negative balance as 0. A purchase then writes back from the clamped figure, so 45 points less
  // a cost of 5 leaves 25.
  return std::clamp(special.vm.hook(VmHooks::readVar)(POINTS_VARIABLE).integer(), 0, BLUE_CARD_POINT_CAP);
}

// Points go only for a prize that is in the bag.
void buyQuizPrize(const Special& special, const QuizPrize& prize) {
  const int points = quizPoints(special);
  if (points < prize.cost) return special.say(Strings::source("Oh! You're a few\npoints short."));
  // Adding to the bag is itself the test for room, so it must come before the points are written.
  // A failed add returns here with the balance untouched.
  if (special.save().absent() || !Bag(special.save(), special.data()).add(prize.item))
    return special.say(Strings::source("But wherever would\nyou put it?"));
  special.vm.hook(VmHooks::writeVar)(POINTS_VARIABLE, points - prize.cost);
  special.service(SpecialHooks::playSfxNamed)("Sfx_Transaction");
  special.say(Strings::source("Here you go! With\nlove, MARIVEL."));
}

void runPrizeCounter(const Special& special) {
  if (!special.service(SpecialHooks::pushScreen)) return;
  const Data data(special.data());
  Table prizes = Table::make();
  for (const auto& [item, cost] : QUIZ_PRIZES)
    prizes.append(Table::make({{"item"_n, item}, {"cost"_n, cost}, {"name"_n, data.itemName(item)}}));
  for (;;) {
    special.showRawHeld(Strings::get("Which prize takes\nyour fancy?"));
    // The balance is read anew on each pass, so the screen shows what is left after a purchase.
    const Table options = Table::make({{"mode"_n, "prize"}, {"prizes"_n, prizes}, {"balance"_n, quizPoints(special)}});
    const int row = special.screen("Gen2MarivelPassword", options).integer();
    // Rows count from 1, hence the row - 1 below. Anything outside the list, such as 0, ends the
    // visit.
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
