// Mother's clock talk and her bank, and saving from a script.
#include "core/Strings.h"
#include "core/gen2/Clock.h"
#include "script/gen2/Specials.h"

namespace kirvane::gen2 {

namespace {

void chooseWeekday(const Special& special) {
  const Save save = special.save();
  if (save.absent()) return;
  // A number from the screen means a day was chosen, and this function writes no weekday of its
  // own. Any other reply falls back on the host's weekday.
  if (special.await(SpecialHooks::setDayOfWeek)[0].kind() != Kind::number)
    Clock::setWeekday(save, Clock::hostWeekday());
  // The day of the year is stored in both cases, and always from the host's clock.
  save.block("rtc"_n).set("day"_n, HostTime::local().dayOfYear);
}

// The script's own yes or no follows.
Specials::Handler confirmingTime(bool summer, const char* page) {
  // The handler outlives this call, so it holds copies of both arguments. The page is copied as a
  // pointer only and must point at text that lasts, as a literal does.
  return [=](const Special& special) {
    const Save save = special.save();
    // The flag is written before the hour is read, so the time shown is read with the player's
    // answer already in place.
    save.block("rtc"_n).set("dst"_n, summer);
    const Table world = special.world();
    // The world's own hour is preferred, and the save's clock steps in when there is no world or
    // it gives no number. The minutes come from the save's clock either way.
    const int hour = (world.absent() ? Value() : world.call("hour"_n, {})[0]).integer(Clock::hour(save));
    special.vm.showRaw(Strings::get(page, formatText("%d:%02d", hour, Clock::minute(save))));
  };
}

void readOutClock(const Special& special) {
  const Table rtc = special.save().rtc();
  special.vm.setStringBuffer(formatText("RT %d  DF %d", rtc.get("day"_n).integer(), rtc.get("dst"_n).truthy() ? 1 : 0));
}

// These are the account numbers that the money services expect.
constexpr int YOUR_MONEY = 0, MOMS_MONEY = 1;
constexpr const char* JUST_DO_WHAT_YOU_CAN = Strings::source("Just do what you\ncan, dear.");

// Both directions run through the same code, and a transfer differs only in its accounts and its
// lines.
struct BankTransfer {
  const char* kind;
  int from, to;
  const char *howMuch, *notThatMuch, *noRoom, *done;
};
constexpr BankTransfer BANK_WITHDRAWAL{"withdraw",
                                       MOMS_MONEY,
                                       YOUR_MONEY,
                                       Strings::source("How much do you\nneed?"),
                                       Strings::source("There isn't that\nmuch in the tin."),
                                       Strings::source("Your purse won't\nhold all that."),
                                       Strings::source("{PLAYER}, mind you\nspend it wisely!")};
constexpr BankTransfer BANK_DEPOSIT{"deposit",
                                    YOUR_MONEY,
                                    MOMS_MONEY,
                                    Strings::source("How much shall I\nput by?"),
                                    Strings::source("You haven't got\nthat much, dear."),
                                    Strings::source("The tin won't hold\nall that."),
                                    Strings::source("There. Safe behind\nthe flour.")};

// As on the cartridge, a sum that does not fit fills the one account and is not taken from the other.
void transferAtBank(const Special& special, const BankTransfer& transfer) {
  // The balance is asked for anew each time and never kept, so every round of the loop sees what
  // the last one stored.
  const auto held = [&](int account) -> int64_t { return special.service(SpecialHooks::money)(account).integer(); };
  const auto store = [&](int account, int64_t sum) {
    special.service(SpecialHooks::setMoney)(account, std::clamp<int64_t>(sum, 0, Save::MAX_MONEY));
  };
  // The loop ends when the player gives up or a transfer goes through. A refused sum leads back to
  // the question.
  for (;;) {
    special.say(transfer.howMuch);
    const int amount =
        special.await(SpecialHooks::bankOfMomAmount, {transfer.kind, held(MOMS_MONEY), held(YOUR_MONEY)})[0].integer();
    // Zero or less counts as changing one's mind.
    if (amount <= 0) return special.say(JUST_DO_WHAT_YOU_CAN);
    if (amount > held(transfer.from)) {
      special.say(transfer.notThatMuch);
      continue;
    }
    // The full sum is kept apart from the clamped one that is stored, because the test below must
    // still see that it went over.
    const int64_t sum = held(transfer.to) + amount;
    store(transfer.to, sum);
    if (sum > Save::MAX_MONEY) {
      special.say(transfer.noRoom);
      continue;
    }
    // The money leaves the first account only here, once the whole of it has fitted into the
    // other.
    store(transfer.from, held(transfer.from) - amount);
    special.soundAlone("Sfx_Transaction", 34);
    return special.say(transfer.done);
  }
}

void offerToSave(const Special& special, Save::Mother mother) {
  const bool wanted = special.agrees(Strings::source(
      "So you are really\ngoing, {PLAYER}.\fI knew it when you\nlaced both boots.\fThe road is long,\nand it eats "
      "cash.\f"
      "BALLS, POTIONS, a\nbun at each stop…\fYour father came\nhome in one sock.\fNow, I have a tin\nbehind the "
      "flour.\f"
      "A share of what\nyou win could go\finto it, and wait\nfor a rainy day.\fShall I save some\nmoney for you?"));
  // Mother counts as active whichever answer was given, so this talk is held once and later visits
  // go to the bank.
  mother.active(true);
  // A refusal writes nothing about saving, so that setting stays as it was.
  if (wanted) {
    mother.savingMoney(true);
    special.say(Strings::source("Good. I'll guard\nit like a goose.\fAsk for it when-\never you like."));
  }
  special.say(
      Strings::source("Off you go, before\nI find you a job.\fKeep your feet dry\nand your KIRVANE\vwell fed.\f"
                      "And ring me now\nand then!"));
}

void visitBank(const Special& special) {
  const Save save = special.save();
  if (save.absent()) return;
  Save::Mother mother(save.block("mom"_n));
  // A first visit ends with the offer, and the bank menu waits for the next one.
  if (!mother.active()) return offerToSave(special, mother);
  if (!special.agrees(
          Strings::source("{PLAYER}! Let me\nlook at you. You\vhave grown again.\fYour room is just\nas you left it.\f"
                          "Or is it the tin\nyou came to see?")))
    return special.say(JUST_DO_WHAT_YOU_CAN);
  special.say(Strings::source("What would you\nlike to do?"));
  // Menu choices count from 1 in the order of the list below, so the two must change together.
  // CANCEL has no case and falls through to the parting line, as does any other number.
  enum { GET = 1, SAVE, CHANGE };
  const Table header = Special::menuHeader(Table::list({"GET", "SAVE", "CHANGE", "CANCEL"}), 10, 10, false);
  switch (special.vm.menuChoice(header, "vertical")) {
    case GET:
      return transferAtBank(special, BANK_WITHDRAWAL);
    case SAVE:
      return transferAtBank(special, BANK_DEPOSIT);
    case CHANGE:
      // Yes and no are both stored, so this also turns saving off. Only a yes gets its own reply,
      // and a no drops out to the parting line.
      mother.savingMoney(special.agrees(Strings::source("Shall I put by a\nshare of each win?")));
      if (mother.savingMoney())
        return special.say(Strings::source("Into the tin it\ngoes, then.\f{PLAYER}, you are\nmy sensible one."));
  }
  special.say(JUST_DO_WHAT_YOU_CAN);
}

// True means the game was written. Refusing a question or failing to write gives false.
bool saveQuickly(const Special& special) {
  constexpr int SAVING_HOLD = 48, SAVED_HOLD = 60;
  // The first value asks about another player's save and the second about any saved game, which is
  // the reverse of the order in which they are tested.
  const Values file = special.service(SpecialHooks::saveFileState).answers({});
  const char *already = Strings::source("There is already a\nsaved game. Is it\vOK to replace it?"),
             *another = Strings::source("Another player has\nsaved here. Is it\vOK to replace it?");
  if (file[1].truthy() && !special.agrees(already)) return false;
  // This comes on top of the first question, so a player may have to agree twice before anything
  // is overwritten.
  if (file[0].truthy() && !special.await(SpecialHooks::mayReplaceSavedGame, {another})[0].truthy()) return false;
  // The warning has to be on screen before the write begins.
  special.vm.showRaw(Strings::get("SAVING… Don't turn\noff the power."), true, SAVING_HOLD);
  const Service write = special.service(SpecialHooks::writeSave);
  // A missing service is a failure just like a false reply. Any other reply counts as saved.
  if (!write || write().isFalse()) {
    special.service(SpecialHooks::playSfxNamed)("Sfx_Denied");
    special.say("The game could\nnot be saved!");
    return false;
  }
  special.service(SpecialHooks::playSfxNamed)("Sfx_Save");
  special.vm.showRaw(Strings::get("%s saved\nthe game.", special.save().player().name().value_or("")), true,
                     SAVED_HOLD);
  return true;
}

}  // namespace

// The two daylight handlers are built here, once, each with its own flag and page.
void addHomeSpecials(Specials& list) {
  list.add("SetDayOfWeek", chooseWeekday);
  list.add("InitialSetDSTFlag", confirmingTime(true, Strings::source("%s, in summer\ntime. Is that so?")));
  list.add("InitialClearDSTFlag", confirmingTime(false, Strings::source("%s, then.\nIs that so?")));
  list.add("MrChrono", readOutClock);
  list.add("BankOfMom", visitBank);
  list.add("TryQuickSave", [](const Special& special) { special.answer(saveQuickly(special)); });
}

}  // namespace kirvane::gen2
