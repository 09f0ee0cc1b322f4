/*
 * Turns the on-screen keyboard into a letter editor: one text is typed through and shown as two
 * rows, the second starting right after MAIL_LINE_LENGTH characters, in the colours of the mail
 * item.
 */
#include "ui/gen2/mail/MailCompose.h"

#include "core/Strings.h"
#include "kirvane/gen2/Mail.h"
#include "ui/gen2/mail/Stationery.h"

namespace kirvane::gen2 {

MailCompose::MailCompose(Game& game, const Table& options) : Keyboard(game, options) {
  set("title"_n, Strings::get("MAIL"));
  begin(Mail::MAIL_MSG_LENGTH, "");
}

void MailCompose::drawHeader() const {
  drawEntry(1, Mail::MAIL_LINE_LENGTH, 2, 1.5);
  drawEntry(1 + Mail::MAIL_LINE_LENGTH, Mail::MAIL_LINE_LENGTH, 2, 3.5);
}

ShadePalette MailCompose::colors() const {
  return Stationery::colors(Mail::indexOf(get("item"_n).text()).value_or(0));
}

}  // namespace kirvane::gen2
