/*
 * Runs the talks for leaving a KIRVANE, fetching it back and receiving an egg. Breeding works on
 * the save and decides whether a step is possible, while the functions here ask, call it, and say
 * what came of it. A refusal travels as a key, for which partWithout finds the line.
 */
#include "ui/gen2/services/DayCareMenu.h"

#include "audio/Sound.h"
#include "core/Strings.h"
#include "kirvane/gen2/Breeding.h"

namespace kirvane::gen2 {

namespace {

// Ties a refusal's key to the label of its line and to the wording handed over along with it.
struct DayCareRefusal {
  std::string_view key;
  const char *label, *own;
};
constexpr DayCareRefusal DAY_CARE_REFUSALS[] = {
    {Breeding::REFUSE_LAST_MON, "_DayCareOnlyOneText", Strings::source("But that's your\nonly KIRVANE!")},
    {Breeding::REFUSE_EGG, "_DayCareNoEggsText", Strings::source("Sorry, but I can't\naccept an EGG.")},
    {Breeding::REFUSE_LAST_ALIVE, "_DayCareLastHealthyText", Strings::source("What will you\nbattle with?")},
    {Breeding::REFUSE_MAIL, "_DayCareRemoveMailText", Strings::source("Please remove the\nMAIL first.")},
    {Breeding::REFUSE_PARTY_FULL, "_DayCareNoRoomText", Strings::source("You have no room\nfor it.")},
    {Breeding::REFUSE_NO_MONEY, "_DayCareNotEnoughMoneyText", Strings::source("You don't have\nenough money.")}};

// Without a reason it is the player who has said no.
void partWithout(Dialogue& then, std::string_view reason = "") {
  // A reason that is not in the table, the empty one included, falls through to the line for a
  // player who said no.
  for (const auto& [key, label, own] : DAY_CARE_REFUSALS)
    if (key == reason) return then.say(then.line(label, own));
  then.say(then.line("_DayCareOhFineText", Strings::source("Oh, fine then.")));
}

}  // namespace

Value DayCareMenu::converse(Dialogue& then) {
  const std::string side = get("side"_n).text();
  if (side == "outside") return offerEgg(then) ? 1 : 0;
  // What the side holds decides the talk: a guest is offered back, and an empty place is offered
  // for a new one. A successful takeIn returns at once because it has already said its own
  // farewell.
  if (!Breeding::side(save(), side).mon().absent())
    handBack(then, side);
  else if (takeIn(then, side))
    return 0;
  then.say(then.line("_DayCareComeAgainText", Strings::source("Come again.")));
  return 0;
}

bool DayCareMenu::takeIn(Dialogue& then, const std::string& side) {
  const auto notToday = [&](std::string_view reason) {
    partWithout(then, reason);
    return false;
  };
  // The first visit tells of eggs.
  const std::string intro = std::string(side == "lady" ? "_DayCareLadyIntro" : "_DayCareManIntro") +
                            (Breeding::takeIntro(save(), side) ? "EggText" : "Text");
  if (!then.ask(then.line(intro, Strings::source("Shall I raise a\nKIRVANE for you?")))) return notToday("");
  // This check comes before the party is shown, so a player who can't leave anything is not made
  // to pick first. deposit can still refuse the chosen slot.
  if (const auto enough = Breeding::canOpenDeposit(save()); !enough) return notToday(enough.message());
  then.say(then.line("_DayCareWhichOneText", Strings::source("Which one shall I\nraise?")));
  const auto slot = then.pickMember();
  if (!slot) return notToday("");
  // The deposit is made before the clerk confirms it, and the name and the cry come from the guest
  // it returns.
  const auto guest = Breeding::deposit(game().data(), save(), side, *slot);
  if (!guest) return notToday(guest.message());

  then.say(
      then.line("_DayCareWillRaiseText", Strings::source("I'll raise your\n{STRBUF}."), {Mon::displayName(*guest)}));
  Sound::playCry(game().data(), guest->species());
  then.say(then.line("_DayCareComeBackLaterText", Strings::source("Come back for it\nlater.")));
  return true;
}

void DayCareMenu::handBack(Dialogue& then, const std::string& side) {
  const DayCareSide kept = Breeding::side(save(), side);
  // The name is kept as a string of its own, since the last line needs it after withdraw has
  // changed the save.
  const std::string name = Mon::displayName(kept.mon());
  // With no level gained a single question names the price. Otherwise there are two, and a no to
  // the first skips the one with the growth and the price.
  const int levels = Breeding::levelGrowth(game().data(), kept).levels();
  const bool wanted =
      levels == 0
          ? then.ask(then.line("_DayCareBackAlreadyText",
                               Strings::source("Back already for\n{STRBUF}?\fThat will be ¥100.\nTake it back?"),
                               {name}))
          : then.ask(then.line("_DayCareAreWeGeniusesText", Strings::source("Want to see your\n{STRBUF}?"), {name})) &&
                then.ask(then.line("_DayCareHasGrownText",
                                   Strings::source("It has grown by\n{NUM}.\fThat will be\n¥{NUM}. OK?"),
                                   {std::to_string(levels), std::to_string(Breeding::retrievePrice(levels))}));
  if (!wanted) return partWithout(then);
  // The player's yes does not settle it: withdraw may still refuse, and its reason then picks the
  // line.
  const Breeding::Withdrawal back = Breeding::withdraw(game().data(), save(), side);
  if (!back) return partWithout(then, back.refusal);

  then.sayAfter("Sfx_Transaction", then.line("_DayCarePerfectText", Strings::source("Perfect! Here it\nis.")));
  Sound::playCry(game().data(), back.mon.species());
  then.say(then.line("_DayCareGotBackText", Strings::source("{PLAYER} got back\n{STRBUF}."), {name}));
}

bool DayCareMenu::offerEgg(Dialogue& then) {
  // Both the flag and the egg itself must be there before anything is offered.
  if (const DayCareRecord record = Breeding::dayCare(save()); !record.hasEgg() || record.egg().absent()) {
    then.say(then.line("_DayCareNotYetText", Strings::source("Not yet…")));
    return false;
  }
  // A no is written to the save through declineEgg, and counts as a finished talk, not as an egg
  // left waiting for room.
  if (!then.ask(then.line("_DayCareFoundAnEggText", Strings::source("We found an EGG!\nDo you want it?")))) {
    Breeding::declineEgg(game().data(), save());
    then.say(then.line("_DayCareWillKeepItText", Strings::source("Then I'll keep it.\nThanks!")));
    return false;
  }
  // Only this way out returns true, which converse turns into the answer 1.
  if (!Breeding::collectEgg(game().data(), save())) {
    then.say(then.line("_DayCareNoRoomForEggText", Strings::source("You have no room.\nCome back later.")));
    return true;
  }
  then.sequence().sayWithJingle(then.line("_DayCareReceivedEggText", Strings::source("{PLAYER} received\nthe EGG!")),
                                "Sfx_Item");
  then.say(then.line("_DayCareTakeGoodCareText", Strings::source("Take good care of\nit.")));
  return false;
}

}  // namespace kirvane::gen2
