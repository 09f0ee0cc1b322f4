/*
 * Runs the item PC: a menu whose rows withdraw, deposit or toss items, or visit the mailbox and
 * decoration screens. Withdrawing and tossing share one browser, which is given the action as a
 * function and lists the stock again after each pick. The item functions ask for a count first and
 * change the stock only once they have one.
 */
#include "ui/gen2/pc/ItemPcMenu.h"

#include "core/Strings.h"
#include "inventory/Bag.h"
#include "inventory/gen2/PcItems.h"
#include "kirvane/gen2/Item.h"
#include "ui/BuiltInScreens.h"
#include "ui/gen2/pack/ItemCounter.h"

namespace kirvane::gen2 {

namespace {

PcItems pcItemsOf(const Dialogue& then) {
  return PcItems(then.save(), then.game().data());
}

// Nobody is asked how many of what there is only one of, and nothing moves by more than a stack.
std::optional<int> countToMove(Dialogue& then, const std::string& question, int there) {
  // An empty result means that the player backed out, so callers must test it before they move
  // anything.
  return there == 1 ? 1 : then.howMany(question, std::min(there, Bag::STACK));
}

void browseStored(Dialogue& then, const std::string& title, void (*act)(Dialogue&, const std::string&)) {
  ListOf<ItemCounter::Entry> entries(Table::make());
  // The list is emptied and filled in place because the browsing screen was handed this same list;
  // a new one would leave it showing old counts. Rows are removed from the end, so none has to
  // shift.
  const auto refill = [&] {
    while (entries.length() > 0) entries.remove(entries.length());
    const PcItems stored = pcItemsOf(then);
    for (const std::string& item : stored.order())
      entries.append(ItemCounter::Entry::counted(item, stored.count(item)));
    return entries.length() > 0;
  };
  if (!refill()) return then.say(Strings::get("No items here!"));
  then.browse(made<ItemCounter, Table>, Table::make({{"title"_n, title}, {"items"_n, entries}}),
              [&](const Values& picked) {
                act(then, entries.at(picked[0].integer()).item());
                // The answer is whether anything is left, so browsing ends once the last item is
                // gone.
                return refill();
              });
}

void withdrawItem(Dialogue& then, const std::string& item) {
  const auto count = countToMove(then, Strings::get("How many do you\nwant to withdraw?"), pcItemsOf(then).count(item));
  if (!count) return;
  // The stock is looked up afresh here, and a failed withdrawal is reported as a lack of room.
  if (!pcItemsOf(then).withdraw(item, *count)) return then.say(Strings::get("There's no room\nfor more items."));
  then.sayAfter("Sfx_Deposit", Strings::get("Withdrew %d\n%s.", *count, then.data().itemName(item)));
}

void tossStoredItem(Dialogue& then, const std::string& item) {
  if (!Item::of(then.data(), item).canToss()) return then.say(Strings::get("That's too impor-\ntant to toss out!"));
  const std::string name = then.data().itemName(item);
  const auto count = countToMove(then, Strings::get("Throw away how\nmany?"), pcItemsOf(then).count(item));
  // Backing out of the count and refusing the warning both leave the stock as it was.
  if (!count || !then.askWarily(Strings::get("Throw away %d\n%s?", *count, name))) return;
  pcItemsOf(then).remove(item, *count);
  then.say(Strings::get("Threw away\n%s.", name));
}

void depositItems(Dialogue& then) {
  const Bag bag(then.save(), then.game().data());
  if (bag.slots() == 0) return then.say(Strings::get("No items here!"));
  then.browse("Gen2PackMenu", Table::make({{"pickOnly"_n, true}}), [&](const Values& picked) {
    const std::string item = picked[0].text();
    const auto count = countToMove(then, Strings::get("How many do you\nwant to deposit?"), bag.count(item));
    // There are three endings: a deposit that worked, one that found no room, and no count at all,
    // which goes back to the pack without a word.
    if (count && pcItemsOf(then).deposit(item, *count))
      then.sayAfter("Sfx_Deposit", Strings::get("Deposited %d\n%s.", *count, then.data().itemName(item)));
    else if (count)
      then.say(Strings::get("There's no room to\nstore items."));
    return true;
  });
}

}  // namespace

Value ItemPcMenu::converse(Dialogue& then) {
  enum { WITHDRAW = 1, DEPOSIT, TOSS, MAILBOX, DECORATION };
  const bool home = is("home"_n);
  std::vector labels{Strings::get("WITHDRAW ITEM"), Strings::get("DEPOSIT ITEM"), Strings::get("TOSS ITEM"),
                     Strings::get("MAIL BOX")};
  if (home) labels.push_back(Strings::get("DECORATION"));
  labels.push_back(home ? Strings::get("TURN OFF") : Strings::get("LOG OFF"));
  if (home) then.sayAfter("Sfx_BootPc", Strings::get("{PLAYER} turned on\nthe PC."));

  // A room that has changed is shown at once.
  bool changed = false;
  for (int row = 1; !changed;) {
    row = then.choose(Strings::get("What do you want\nto do?"), labels, {0, 0, 16, row}).value_or(labels.size());
    // This test has to come before the others. Away from home there are five labels, so LOG OFF is
    // row 5, the same number as DECORATION.
    if (row == std::ssize(labels)) break;
    if (row == WITHDRAW) browseStored(then, labels[row - 1], withdrawItem);
    if (row == DEPOSIT) depositItems(then);
    if (row == TOSS) browseStored(then, labels[row - 1], tossStoredItem);
    if (row == MAILBOX) then.visit("Gen2MailboxMenu");
    // The first value that comes back is the decoration menu's own changed flag. When it is true
    // the loop ends, and the flag is passed on as this menu's result.
    if (row == DECORATION) changed = then.visit("Gen2DecorationMenu")[0].truthy();
  }
  if (home) then.play("Sfx_ShutDownPc");
  return changed;
}

}  // namespace kirvane::gen2
