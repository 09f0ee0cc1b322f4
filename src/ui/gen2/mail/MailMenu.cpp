/*
 * Lets the player read a party member's mail or part it from its holder. A member without mail
 * ends the talk at once; otherwise one choice is made, and taking goes through one or two
 * questions before anything changes.
 */
#include "ui/gen2/mail/MailMenu.h"

#include "core/Strings.h"
#include "inventory/gen2/Holding.h"
#include "kirvane/gen2/Mail.h"
#include "kirvane/gen2/Mon.h"

namespace kirvane::gen2 {

Value MailMenu::converse(Dialogue& then) {
  // The values follow the order of the labels, counted from 1; QUIT and backing out match neither.
  enum { READ = 1, TAKE };
  const int slot = get("slot"_n).integer();
  const Monster holder = save().party().at(slot);
  if (!Mail::monHoldsMail(holder)) return {};
  const auto row = then.choose("", {Strings::get("READ"), Strings::get("TAKE"), Strings::get("QUIT")}, {12, 10, 8});
  if (row == TAKE) take(then, slot);
  if (row == READ) {
    // Mail that is held without a stored letter can still be read: an entry is made from the item.
    const MailEntry letter = Mail::get(save(), slot);
    then.visit("Gen2MailRead", Table::make({{"entry"_n, letter.absent() ? Mail::entry(*holder.item()) : letter}}));
  }
  return {};
}

void MailMenu::take(Dialogue& then, int slot) {
  if (then.ask(then.line("_MailAskSendToPcText", Strings::source("Send the MAIL to\nyour PC?")))) {
    return then.say(Mail::sendToPc(save(), slot)
                        ? then.line("_MailSentToPcText", Strings::source("The MAIL went to\nyour PC."))
                        : then.line("_MailboxFullText", Strings::source("Your MAILBOX is\nfull.")));
  }
  if (!then.askWarily(then.line("_MailLoseMessageText", Strings::source("The message will\nbe lost. OK?")))) return;
  const Monster holder = save().party().at(slot);
  if (!Holding::take(save(), game().data(), holder))
    return then.say(then.line("_MailNoSpaceText", Strings::source("There's no room\nfor the MAIL.")));
  // The letter is cleared only once the item has been taken, so a refusal for lack of room leaves
  // the message in place.
  Mail::clear(save(), slot);
  then.say(
      then.line("_MailDetachedText", Strings::source("Took the MAIL from\n{STRBUF}."), {Mon::displayName(holder)}));
}

}  // namespace kirvane::gen2
