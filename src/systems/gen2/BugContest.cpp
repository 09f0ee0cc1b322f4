/*
 * Keeps the contest's progress in one block of the save, which state() fetches anew for each call.
 * The gate stashes all but the lead, then start sets clock, balls and catch afresh. Wild picks,
 * throws and timer polls work on those values until stop. The catch and the stash outlast stop,
 * because judging and the two hand-backs still read them.
 */
#include "systems/gen2/BugContest.h"

#include "base/Tables.h"
#include "core/gen2/Data.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/Mon.h"

namespace kirvane::gen2 {

namespace {

constexpr Name PODIUM_PLACES[] = {"first"_n, "second"_n, "third"_n};

const std::vector<BugContest::WildRow> MONS = {
    {20, "NIBBIN", 7, 18}, {20, "MOTHLIT", 7, 18}, {10, "PECKIT", 9, 18},   {10, "BUBBIT", 9, 18},
    {5, "GLUBBO", 12, 15}, {5, "GUSTREL", 12, 15}, {10, "MOTHLIT", 10, 16}, {10, "BRAMBLIT", 10, 17},
    {5, "DOELET", 13, 14}, {5, "BUCKLET", 13, 14}, {255, "MOTHLIT", 30, 40}};

}  // namespace

BugContest::Podium::Entry BugContest::Podium::at(int place) const {
  const Table entry = place >= 1 && place <= PLACES ? table(PODIUM_PLACES[place - 1]) : Table();
  return {entry.get("id"_n).integer(), entry.get("species"_n).text(), entry.get("score"_n).integer()};
}

void BugContest::Podium::put(int place, const Entry& entry) {
  // Places past the third and empty entries are dropped here, so placeEntry can push entries down
  // one without checking.
  if (place < 1 || place > PLACES || entry.id == 0) return;
  set(PODIUM_PLACES[place - 1],
      Table::make({{"id"_n, entry.id}, {"species"_n, orAbsent(entry.species)}, {"score"_n, entry.score}}));
}

void BugContest::State::timeLeft(int minutes, int seconds) {
  set("minutes"_n, minutes);
  set("seconds"_n, seconds);
}

void BugContest::State::verdict(const Podium& results, std::optional<int> playerScore, std::optional<int> place) {
  set("results"_n, results);
  put("playerScore"_n, playerScore);
  put("place"_n, place);
}

bool BugContest::isContestDay(const ClockStamp& now) {
  const int day = now.weekday();
  return day == TUESDAY || day == THURSDAY || day == SATURDAY;
}

BugContest::DropOff BugContest::dropOffMons() {
  // A stash still in the save goes back first, or the one stored below would replace it and its
  // monsters would be lost.
  returnMons();
  Party party = save_.party();
  if (party.at(1).isFainted()) return LEAD_CANNOT_FIGHT;
  Table waiting = Table::make();
  while (party.length() > 1) waiting.append(party.remove(2));
  state().stash(waiting);
  return DROPPED_OFF;
}

void BugContest::returnMons() {
  Party party = save_.party();
  if (party.absent()) return;
  for (const Table& member : recordsOf(state().stash())) party.append(member);
  // Emptied at once, so that a second call adds nobody twice.
  state().stash({});
}

void BugContest::start(const ClockStamp& now) {
  State contest = state();
  contest.active(true);
  contest.caught({});
  contest.balls(BALLS);
  contest.timeLeft(MINUTES, SECONDS);
  contest.verdict({}, {}, {});
  contest.startTime(now.writeTo(Table::make()));
}

void BugContest::stop() {
  State contest = state();
  contest.active(false);
  contest.timeLeft(0, 0);
  contest.startTime({});
}

bool BugContest::tickTimer(const ClockStamp& now) {
  State contest = state();
  if (!contest.active() || contest.startTime().absent()) return false;
  Elapsed gone = elapsedSince(contest.startTime(), now);
  if (gone.days == ClockStamp::DAY_WRAP - 1) gone = {};  // the clock was set back a little
  // Worked in seconds so that minutes lend to seconds: 5:10 less 0:15 is 295, stored as 4:55.
  // Exactly 0 still counts as in time, -1 does not.
  const int64_t left = (int64_t{contest.minutes()} - gone.minutes) * 60 + contest.seconds() - gone.seconds;
  const bool up = gone.days != 0 || gone.hours != 0 || left < 0;
  up ? contest.timeLeft(0, 0) : contest.timeLeft(left / 60, left % 60);
  return up;
}

int BugContest::useBall() {
  state().balls(isOver() ? 0 : ballsLeft() - 1);
  return ballsLeft();
}

std::vector<BugContest::WildRow> BugContest::contestMons(const Table& data) {
  std::vector<WildRow> rows;
  for (const Table& row : recordsOf(Data(data).encounters().table("bugContest"_n))) {
    const int min = row.get("min"_n).integer(1);
    rows.push_back({row.get("chance"_n).integer(), row.get("species"_n).text(), min, row.get("max"_n).integer(min)});
  }
  return rows.empty() ? MONS : rows;
}

bool BugContest::triggers(bool superTallGrass, const Dice& dice) {
  return dice.byte() < (superTallGrass ? ENCOUNTER_RATE_SUPER_TALL : ENCOUNTER_RATE_GRASS);
}

WildPick BugContest::chooseWild(const Table& data, const Dice& dice) {
  const std::vector<WildRow> rows = contestMons(data);
  auto row = rows.begin();
  // The roll is 0 to 99 and loses each share it passes. With the built-in rows, 45 passes 20 and
  // 20, and the 5 left falls to PECKIT.
  for (int64_t roll = dice.byteBelow(200) / 2; roll >= row->chance && row + 1 != rows.end(); ++row) roll -= row->chance;
  const int64_t levels = int64_t{row->max} - row->min + 1;
  // Levels 7 to 18 make 12, so a byte of 255 gives 7 + 3 = 10. The test on levels also keeps the
  // modulo from a zero when max is below min.
  return {row->species, row->min + static_cast<int>(levels > 1 ? dice.byte() % levels : 0)};
}

BugContest::Catch BugContest::catchMon(const Monster& monster) {
  useBall();
  if (!caughtMon().absent()) return ASK_SWITCH;
  switchCaught(monster);
  return KEEP_FIRST;
}

std::pair<BugContest::Destination, Monster> BugContest::collectCaughtMon() {
  const Monster monster = caughtMon();
  if (monster.absent()) return {NO_CATCH, monster};
  // Let go before it is handed out, so that asking again gives NO_CATCH and not a second one.
  state().caught({});
  Mon::stampOT(save_, monster);
  Party party(save_.block("party"_n));
  // returnMons has to come before this: it appends without asking for room, so a catch that took a
  // place early could push the party over its size.
  if (!party.full()) {
    party.append(monster);
    return {CAUGHT_MON, monster};
  }
  Boxes::depositAnywhere(save_, monster);
  return {BOXED_MON, monster};
}

}  // namespace kirvane::gen2
