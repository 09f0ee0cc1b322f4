/*
 * Works through the letters in the PC until the player cancels or none is left. Each pass picks a
 * letter by its index, counted from 1, and then what to do with it. putAway and attach may remove
 * it, so the list is read afresh on every pass.
 */
#include "ui/gen2/mail/MailboxMenu.h"

#include "core/Strings.h"
#include "inventory/Bag.h"
#include "kirvane/gen2/Mail.h"

namespace kirvane::gen2 {

Value MailboxMenu::converse(Dialogue& then) {
  enum { READ = 1, PUT_AWAY, ATTACH };
  if (Mail::mailboxCount(save()) == 0)
    then.say(then.line("_MailboxEmptyText", Strings::source("There's no MAIL\nhere.")));
  for (int index = 1; Mail::mailboxCount(save()) > 0;) {
    std::vector<std::string> authors;
    for (const MailEntry& letter : Mail::mailbox(save()))
      authors.push_back(letter.author().empty() ? data().itemName(letter.type()) : letter.author());
    authors.push_back(Strings::get("CANCEL"));
    index = then.choose(Strings::get("Whose MAIL?"), authors, {7, 0, 13, index}).value_or(0);
    // Backing out gives 0, and CANCEL one more than the number of letters, such as 4 for 3 of
    // them. No letter has either index, so both end the loop.
    const MailEntry letter = Mail::mailbox(save()).at(index);
    if (letter.absent()) break;

    const auto row = then.choose(
        Strings::get("MAIL from\n%s.", authors[index - 1]),
        {Strings::get("READ MAIL"), Strings::get("PUT IN PACK"), Strings::get("ATTACH MAIL"), Strings::get("CANCEL")},
        {6, 2, 14});
    if (row == READ) then.visit("Gen2MailRead", Table::make({{"entry"_n, letter}}));
    if (row == PUT_AWAY) putAway(then, index);
    if (row == ATTACH) attach(then, index);
  }
  return {};
}

void MailboxMenu::putAway(Dialogue& then, int index) {
  if (!then.askWarily(then.line("_MailMessageLostText", Strings::source("Its message will\nbe lost. OK?")))) return;
  // The item is added before the letter is deleted, so a full pack leaves the letter in the
  // mailbox.
  if (!Bag(save(), game().data()).add(Mail::mailbox(save()).at(index).type()))
    return then.say(then.line("_MailPackFullText", Strings::source("The PACK is full.")));
  Mail::deleteFromPc(save(), index);
  then.say(then.line("_MailClearedPutAwayText", Strings::source("The MAIL was wiped\nand put away.")));
}

void MailboxMenu::attach(Dialogue& then, int index) {
  // The handler returns false only once the letter has moved; an egg, a member with an item or a
  // failed move returns true.
  then.browse("Gen2PartyMenu", Table::make({{"prompt"_n, "give"}}), [&](const Values& picked) {
    const int slot = picked[0].integer();
    const Monster member = save().party().at(slot);
    if (member.isEgg()) {
      then.say(then.line("_MailEggCannotHoldText", Strings::source("An EGG can't hold\nMAIL.")));
    } else if (member.item()) {
      then.say(then.line("_MailAlreadyHoldingText", Strings::source("It's holding an\nitem already.")));
    } else if (Mail::moveFromPcToParty(save(), index, slot)) {
      then.say(then.line("_MailMovedFromBoxText", Strings::source("The MAIL left the\nMAILBOX.")));
      return false;
    }
    return true;
  });
}

}  // namespace kirvane::gen2
