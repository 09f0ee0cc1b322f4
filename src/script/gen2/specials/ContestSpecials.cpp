// The gate of the catching contest.
#include "core/Strings.h"
#include "script/gen2/Specials.h"
#include "systems/gen2/ContestJudging.h"

namespace kirvane::gen2 {

namespace {

// Without a save the machine keeps the contest, for as long as it lives.
Save contestRecord(const Special& special) {
  // Save is a handle here: the functions below fetch it afresh and still find what an earlier
  // special wrote.
  Save record = special.save();
  if (record.absent()) record = Save(special.vm.state().ensure("contestSave"_n));
  // The judged party must come from somewhere, so a record without one borrows the script's party.
  // One that is already there stays.
  if (record.party().absent()) record.set("party"_n, special.party());
  return record;
}

void pickContestants(const Special& special) {
  const Save record = contestRecord(special);
  const Table away = ContestJudging::pickContestants(record, special.vm.dice);
  // The draw above is made even without event flags, so the record and the dice have moved on by
  // this point.
  if (special.vm.state().events().absent()) return;
  ContestJudging::applyContestantFlags(EventFlags(record), away, special.vm.state().eventTables());
  // Listeners hear of the change once, after the flags are written.
  special.vm.hook(VmHooks::onFlagsChanged)();
}

void announcePodium(const Special& special) {
  // Third and second place share this line, while the winner has one of its own.
  constexpr const char* SCORE = Strings::source("The judges gave it\n%d points.");
  constexpr struct {
    int place;
    const char *page, *jingle, *score;
  } PLACES[] = {{3, Strings::source("In third place is\n%s,\fwho netted a fine\n%s!"), "Sfx_ThirdPlace", SCORE},
                {2, Strings::source("In second place is\n%s,\fwho netted a fine\n%s!"), "Sfx_SecondPlace", SCORE},
                {1, Strings::source("And the winner of\ntoday's Contest…\f%s,\nwho netted a rare\v%s!"),
                 "Sfx_FirstPlace", Strings::source("It won the day on\n%d points!")}};
  const Save record = contestRecord(special);
  // Judging must come first, since the loop reads the results it leaves in the record.
  const int players = ContestJudging::runJudging(record, special.vm.dice);
  // The table's order is the order of the ceremony, from third place up to first.
  for (const auto& [place, page, jingle, score] : PLACES) {
    const auto entry = BugContest(record).state().results().at(place);
    // A place without an entry is passed over whole, with no page, jingle or score.
    if (!entry.id) continue;
    special.vm.showRaw(Strings::get(page,
                                    ContestJudging::contestantName(special.data(), entry.id, record.player().name()),
                                    special.service(SpecialHooks::monName)(entry.species).text(entry.species)));
    special.service(SpecialHooks::playSfxNamed)(jingle);
    special.vm.showRaw(Strings::get(score, entry.score));
  }
  // The script gets the judging's own return value, and only after the last page has been shown.
  special.answer(players);
}

void handOverCatch(const Special& special) {
  const auto [destination, mon] = BugContest(contestRecord(special)).collectCaughtMon();
  // With no monster to hand over there is nothing to name, but the script still gets its
  // destination.
  if (!mon.absent()) special.askNickname(mon);
  special.answer(destination);
}

}  // namespace

// Each handler goes through contestRecord, so all of them work on the same contest with or without
// a save.
void addContestSpecials(Specials& list) {
  list.add("ContestDropOffMons",
           [](const Special& special) { special.answer(BugContest(contestRecord(special)).dropOffMons()); });
  list.add("GiveParkBalls", [](const Special& special) { BugContest(contestRecord(special)).start(); });
  list.add("SelectRandomBugContestContestants", pickContestants);
  list.add("BugContestJudging", announcePodium);
  list.add("ContestReturnMons", [](const Special& special) { BugContest(contestRecord(special)).returnMons(); });
  list.add("CheckPartyFullAfterContest", handOverCatch);
}

}  // namespace kirvane::gen2
