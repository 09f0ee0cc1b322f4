/*
 * Talks the player through giving an item to a party member or taking one back. The menu can start
 * from the member, and then browses the pack for an item; the pack can also call give directly
 * with an item in hand. Holding does the exchange between bag and member, and this code asks the
 * questions before it and reports the outcome after it.
 */
#include "ui/gen2/party/HeldItemMenu.h"

#include "core/Strings.h"
#include "inventory/gen2/Holding.h"
#include "kirvane/gen2/Item.h"
#include "kirvane/gen2/Mail.h"
#include "kirvane/gen2/Mon.h"

namespace kirvane::gen2 {

namespace {

void sayLetterStays(Dialogue& then) {
  then.say(then.line("_MailRemoveFirstText", Strings::source("Please remove the\nMAIL first.")));
}

}  // namespace

Value HeldItemMenu::converse(Dialogue& then) {
  // The answers count from 1, and leaving the menu matches neither.
  enum { GIVE = 1, TAKE };
  const Monster member = save().party().at(get("slot"_n).integer());
  if (member.absent()) return {};
  const auto row = then.choose("", {Strings::get("GIVE"), Strings::get("TAKE")}, {12, 12, 8});
  if (row == GIVE) offerItems(then, member);
  if (row == TAKE) take(then, member);
  return {};
}

void HeldItemMenu::offerItems(Dialogue& then, const Monster&) {
  // The pack stays open until give reports that the matter is settled.
  then.browse("Gen2PackMenu", Table::make({{"pickOnly"_n, true}}),
              [&](const Values& picked) { return !give(then, get("slot"_n).integer(), picked[0].text()); });
}

void HeldItemMenu::take(Dialogue& then, const Monster& member) {
  const std::string name = Mon::displayName(member);
  const auto held = member.item();
  if (!held) return then.say(Strings::get("%s isn't\nholding anything.", name));
  // Mail is refused before Holding::take is tried, so the letter stays with its member.
  if (Mail::monHoldsMail(member)) return sayLetterStays(then);
  if (!Holding::take(then.save(), then.game().data(), member))
    return then.say(Strings::get("The PACK has no\nroom for it."));
  then.say(Strings::get("Took %s\nfrom %s.", then.data().itemName(*held), name));
}

bool HeldItemMenu::mayReplace(Dialogue& then, const Monster& member) {
  const auto held = member.item();
  return !held || then.ask(Strings::get("%s is\nalready holding\v%s.\fSwitch items?", Mon::displayName(member),
                                        then.data().itemName(*held)));
}

// False asks the caller for another pick: the slot is empty, the member is an egg or holds mail,
// or the item can't be held. True ends the browsing, even if the player declined the swap or the
// bag had no room.
bool HeldItemMenu::give(Dialogue& then, int slot, const std::string& item) {
  const Monster member = then.save().party().at(slot);
  if (member.absent()) return false;
  if (member.isEgg() || !Item::of(then.data(), item).canToss()) {
    then.say(member.isEgg() ? Strings::get("An EGG can't hold\nan item.") : Strings::get("This item can't be\nheld."));
    return false;
  }
  if (Mail::monHoldsMail(member)) {
    sayLetterStays(then);
    return false;
  }

  const std::string name = Mon::displayName(member), given = then.data().itemName(item);
  const auto held = member.item();
  // The old item's name is taken now, because the member holds the new one by the time of the last
  // message.
  const std::string old = held ? then.data().itemName(*held) : "";
  if (!mayReplace(then, member)) return true;
  if (!Holding::give(then.save(), then.game().data(), member, item)) {
    then.say(Strings::get("The PACK has no\nroom for it."));
    return true;
  }
  // The letter is written after the exchange has worked, so a refused one asks for no text.
  if (Mail::isMail(item))
    Mail::compose(then.save(), slot, then.visit("Gen2MailCompose", Table::make({{"item"_n, item}}))[0].text(), member,
                  item);
  then.say(held ? Strings::get("Took %s\nfrom %s\fand made it hold\n%s.", old, name, given)
                : Strings::get("Made %s\nhold %s.", name, given));
  return true;
}

}  // namespace kirvane::gen2
