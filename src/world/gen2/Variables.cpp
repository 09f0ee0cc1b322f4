/*
 * Gives scripts their numbered variables. A range of them is kept in the save under its own table
 * and the battle type in a member; read works the others out at the moment of asking from the
 * save, the map, the player or the script machine. write takes the kept ones, the battle type, the
 * caller and the player's state, and ignores other numbers. A new day counts one of the variables
 * down.
 */
#include "world/gen2/Variables.h"

#include <algorithm>

#include "core/gen2/Clock.h"
#include "kirvane/gen2/Badges.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/CatalogueRating.h"
#include "kirvane/gen2/Glyphid.h"
#include "systems/gen2/BugContest.h"
#include "systems/gen2/phone/PhoneState.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Walking.h"

namespace kirvane::gen2 {

namespace {

constexpr Name KEPT_VARIABLES = "scriptVars"_n;  // of the save, by their numbers

bool isKeptVariable(int variable) {
  // Relies on the order of the numbers: whatever lies between these two, both included, is read
  // from the save and written to it without reaching the cases below.
  return variable >= scriptVariable("VAR_FRUIT_HANDED_IN") && variable <= scriptVariable("VAR_MARIVELSPASSWORD");
}

int badgesWon(const Save& save) {
  int count = 0;
  // Badge numbers start at 1. Each number is looked up in both sets, so it adds 0, 1 or 2; three
  // badges of one set and one of the other give 4.
  for (int number = 1; number <= std::ssize(Badges::NEVRA_BADGE_ORDER); number++)
    count += Badges::hasNevra(save, number) + Badges::hasAmbrel(save, number);
  return count;
}

}  // namespace

int Variables::timeOfDay() const {
  const Daytime now = world_.timeOfDay();
  // The numbers are what scripts compare with: morning 0, day 1, night 2, and 3 for whatever else
  // the world may give.
  return now == Daytime::morning ? 0 : now == Daytime::day ? 1 : now == Daytime::night ? 2 : 3;
}

std::optional<int> Variables::read(int variable) const {
  const Save save = world_.save();
  if (isKeptVariable(variable)) return save.table(KEPT_VARIABLES).get(variable).integer();
  switch (variable) {
    case scriptVariable("VAR_PARTY_COUNT"):
      return save.party().length();
    case scriptVariable("VAR_BATTLE_RESULT"): {
      const Value outcome = world_.scripts().state().battleOutcome();
      // Only "lose" and "draw" have numbers of their own, 1 and 2. Any other outcome, also an
      // absent one, reads as 0.
      return outcome.is("lose") ? 1 : outcome.is("draw") ? 2 : 0;
    }
    case scriptVariable("VAR_BATTLETYPE"):
      return battleType_;
    case scriptVariable("VAR_FACING"):
      // The order of the Direction values is what scripts see, so reordering them would change
      // what this variable means.
      return static_cast<int>(world_.player().facing());
    case scriptVariable("VAR_X"):
      return world_.player().cell().x;
    case scriptVariable("VAR_Y"):
      return world_.player().cell().y;
    case scriptVariable("VAR_PLAYER_STATE"):
      // The place of the state in the array; write turns the same number back into a state, so the
      // array's order must stay as it is.
      return std::ranges::find(Save::PLAYER_STATES, world_.playerState()) - Save::PLAYER_STATES.begin();
    case scriptVariable("VAR_TIME_OF_DAY"):
      return timeOfDay();
    case scriptVariable("VAR_HOUR"):
      return Clock::hour(save);
    case scriptVariable("VAR_WEEKDAY"):
      return Clock::weekday(save);
    case scriptVariable("VAR_ENVIRONMENT"):
      return world_.map().def().get("environmentId"_n).integer();
    case scriptVariable("VAR_MAPGROUP"):
      return world_.map().def().group();
    case scriptVariable("VAR_MAPNUMBER"):
      return world_.map().def().number();
    case scriptVariable("VAR_BADGES"):
      return badgesWon(save);
    case scriptVariable("VAR_SPECIES_SEEN"):
      return CatalogueRating::dexCounts(save).first;
    case scriptVariable("VAR_SPECIES_CAUGHT"):
      return CatalogueRating::dexCounts(save).second;
    case scriptVariable("VAR_LETTERS_CAUGHT"):
      return Glyphid::count(save);
    case scriptVariable("VAR_BOX_ROOM"):
      // Room left in the box, held at 0 if the count should exceed the capacity.
      return std::max(0, Boxes::MONS_PER_BOX - Boxes::count(save));
    case scriptVariable("VAR_CONTEST_MINUTES"):
      return BugContest(save).timeLeft().first;
    case scriptVariable("VAR_SPECIALPHONECALL"):
      return PhoneState(save).specialCallVar();
    case scriptVariable("VAR_CALLER"):
      return world_.scripts().state().curPhoneCaller();
    default:
      // No value tells the caller that the number is unknown, which a 0 could not.
      return std::nullopt;
  }
}

void Variables::write(int variable, int byte) {
  // Kept variables take the value as it comes, with no check of its range.
  if (isKeptVariable(variable))
    world_.save().block(KEPT_VARIABLES).set(variable, byte);
  else if (variable == scriptVariable("VAR_BATTLETYPE"))
    battleType_ = byte;
  else if (variable == scriptVariable("VAR_CALLER"))
    world_.scripts().state().curPhoneCaller(byte);
  else if (variable == scriptVariable("VAR_PLAYER_STATE") && byte >= 0 && byte < std::ssize(Save::PLAYER_STATES))
    world_.walking().setState(Save::PLAYER_STATES[byte]);
}

void Variables::newDay() {
  constexpr int BREAK = scriptVariable("VAR_TAMSEL_BREAK");
  // From 3 it goes to 2 and from 1 to 0, where it stays, so it never turns negative.
  if (const int days = read(BREAK).value_or(0); days > 0) write(BREAK, days - 1);
}

}  // namespace kirvane::gen2
