/*
 * Lists the bag, remembers the cursor between openings, reorders items and leads a chosen one to
 * its use. A use goes to the online handler, straight to ItemDispatch, or first through the party
 * menu and perhaps a list of moves, each step calling back with the item it is about. What must
 * last between steps, such as the battle and the row marked for a swap, sits on the list's face.
 * The rows are a copy made from the bag, so a change to the bag has to be followed by rebuildRows.
 */
#include "ui/field/bag/BagMenu.h"

#include <algorithm>

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "inventory/Bag.h"
#include "inventory/Owner.h"
#include "kirvane/rules/MoveDef.h"
#include "ui/Screens.h"
#include "ui/field/bag/ItemDispatch.h"
#include "ui/field/bag/OnlineItems.h"
#include "ui/widgets/Dialogue.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

constexpr Name SAVED_SCROLL = "bagListScrollOffset"_n, SAVED_ROW = "bagSavedMenuItem"_n;

Table bagRows(Game& game) {
  Bag bag(game.save(), game.data());
  Table rows = Table::make();
  for (const Value& id : bag.order()) {
    const std::string item = id.text();
    const Value count = bag.isKeyItem(item) ? Value() : Value("x" + std::to_string(bag.count(item)));
    rows.append(ListMenuItem::make(Data(game.data()).itemName(item), count, item));
  }
  // There is thus at least one row even for an empty bag, which the clamps to the number of rows
  // rely on.
  rows.append(with(ListMenuItem::make(Strings::get("CANCEL")), {{"cancel"_n, true}}));
  return rows;
}

// A member of the bag as a callback about one item.
template <class... Given>
Function about(BagMenu& bag, const std::string& item, void (BagMenu::*member)(const std::string&, const Given&...)) {
  // The bound owner arrives as the first value. The exchange takes it out and puts the item in its
  // place, so the member gets the item first and then whatever the caller gave.
  return boundTo(bag.face(), [item, run = method(member)](Values given) {
    const Value owner = std::exchange(given.front(), item);
    return run(*Object::of(owner), given);
  });
}

std::string machineQuestion(const Table& data, const Item::Machine& machine) {
  const std::string move = MoveDef::nameIn(data, machine.move());
  return (machine.isHidden() ? romText(data, "_HiddenMachineText", "Booted up an HM!")
                             : romText(data, "_MachineText", "Booted up a TM!")) +
         "\f" + romText(data, "_TeachItText", "It contained\n%s!\fTeach %s\nto a KIRVANE?", {move, move});
}

Table moveRows(const Table& data, const Monster& monster) {
  Table rows = Table::make();
  for (const MoveSlot& slot : monster.moves())
    rows.append(ListMenuItem::make(MoveDef::nameIn(data, slot.id()), std::to_string(slot.pp()), rows.length() + 1));
  return rows;
}

}  // namespace

const ObjectClass& BagMenu::type() {
  static thread_local const ObjectClass shown({{"refreshInventory"_n, method(&BagMenu::refreshInventory)}},
                                              &ListMenu::type());
  return shown;
}

BagMenu::BagMenu(Game& game, const Table& options)
    : ListMenu(game, Strings::source("ITEMS"), bagRows(game),
               Table::make({{"kind"_n, "bag"}, {"itemBox"_n, true}, {"onCancel"_n, options.get("onCancel"_n)}}),
               type()) {
  with(face(), {{"battle"_n, options.table("battle"_n)},
                {"closeStartMenu"_n, options.get("onClose"_n)},
                {"holdsUIAnchors"_n, true},
                {"onChoose"_n, boundTo(*this, &BagMenu::choose)},
                {"onSelectKey"_n, boundTo(*this, &BagMenu::select)}});
  // Last, because it reads the rows and sizes that the base constructor has set up.
  restoreCursor();
}

// The bag may have shrunk since the cursor was saved, so both numbers are fitted to the present
// rows. With scroll 4 and row 2 saved, the cursor wants row 4 + 2 + 1 = 7; if only 5 rows are left
// and 4 fit, it lands on row 5 with scroll 1.
void BagMenu::restoreCursor() {
  const Table memory = game().face();
  const int count = items().length(), reach = rowNumber(get("cursorRows"_n), rows());
  const int saved = rowNumber(memory.get(SAVED_SCROLL), 0);
  const int row = std::clamp(saved + rowNumber(memory.get(SAVED_ROW), 0) + 1, 1, count);
  set("index"_n, row);
  set("scroll"_n, std::max({0, std::min({saved, row - 1, count - reach}), row - reach}));
}

void BagMenu::update(double step) {
  ListMenu::update(step);
  // The saved row counts from 0 within the visible part, which is why restoreCursor adds 1 again.
  with(game().face(), {{SAVED_SCROLL, scroll()}, {SAVED_ROW, index() - scroll() - 1}});
}

// Resets the live list along with the memory; otherwise the next update would write the old place
// back.
void BagMenu::forgetCursor() {
  with(game().face(), {{SAVED_SCROLL, 0}, {SAVED_ROW, 0}});
  with(face(), {{"index"_n, 1}, {"scroll"_n, 0}});
}

// The index is clamped because the item under the cursor may have been the last row to go. The
// scroll is left to the caller.
void BagMenu::rebuildRows() {
  set("items"_n, bagRows(game()));
  set("index"_n, std::clamp(index(), 1, items().length()));
}

void BagMenu::refreshInventory() {
  if (byMod("refreshInventory"_n)) return;
  // Read before the rows are replaced, since afterwards the same index may be another item. If the
  // item is gone, the cursor stays at its clamped index.
  const Value item = current().value();
  rebuildRows();
  for (int row = 1; row <= items().length() && !item.absent(); row++)
    if (items().at(row).value().is(item)) set("index"_n, row);
  set("scroll"_n, std::clamp(scroll(), 0, std::max(0, items().length() - rows())));
}

void BagMenu::closeToMap() {
  // The bag must go first: StartMenu::closeIn does nothing unless the START menu is on top.
  close();
  call(get("closeStartMenu"_n));
}

void BagMenu::select(const ListMenuItem& row) {
  if (row.absent() || row.cancel()) return;
  // The first SELECT marks a row, the second swaps it with the current one.
  is("swapIndex"_n) ? completeSwap() : set("swapIndex"_n, index());
}

void BagMenu::completeSwap() {
  ListOf<Value> order = Bag(game().save(), game().data()).order();
  const int from = get("swapIndex"_n).integer();
  // Rows and order share their places, as bagRows adds one row per id. Both ids are read before
  // either is written, and a place outside the order leaves it as it was; the mark is cleared in
  // either case.
  if (const Value first = order.at(from), second = order.at(index()); !first.absent() && !second.absent()) {
    order.set(from, second);
    order.set(index(), first);
  }
  set("swapIndex"_n, {});
  Sound::play(game().data(), "Swap");
  rebuildRows();
}

void BagMenu::choose(const ListMenuItem& row) {
  // Tested before a pending swap, so CANCEL still leaves the bag while a row is marked. For other
  // rows A completes the swap and uses nothing.
  if (row.cancel()) {
    close();
    call(get("onCancel"_n));
    return;
  }
  if (row.absent()) return;
  if (is("swapIndex"_n)) return completeSwap();
  const std::string item = row.value().text();
  if (is("battle"_n) || item == "BICYCLE") return use(item);
  Dialogue::run(game(), face(), [this, item](Dialogue& then) {
    enum { USE = 1, TOSS };
    const auto choice =
        then.choose("", {Strings::get("USE"), Strings::get("TOSS")}, {.tx = 13, .ty = 10, .tw = 7, .th = 5});
    if (choice == USE) use(item);
    if (choice == TOSS) toss(then, item);
  });
}

void BagMenu::toss(Dialogue& then, const std::string& item) {
  const Bag bag(game().save(), game().data());
  // An item without a record is refused just like a key item.
  if (Item::of(game().data(), item).absent() || bag.isKeyItem(item))
    return then.say(Strings::get("That's too impor-\ntant to toss!"));
  const int held = bag.count(item);
  // Online one toss is limited to a single stack, however many are held.
  const auto count = then.howMany("", game().online() ? std::min(held, Bag::STACK) : held);
  if (!count || !then.yesOrNo()) return;
  const Owner::Answer answer = Owner::of(game()).discard(game(), item, *count);
  if (answer == Owner::Answer::busy) then.say(Strings::get(BUSY));
  // Only a finished discard changes the rows; any other answer ends here with the list untouched.
  if (answer != Owner::Answer::done) return;
  rebuildRows();
  then.say(Strings::get("Threw away\n%s.", Data(game().data()).itemName(item)));
}

void BagMenu::use(const std::string& item) {
  isDone = false;  // what the player chooses is no second answer
  // The BICYCLE goes on to ItemDispatch even online, where mountOrDismount sends the request to
  // the server itself.
  if (game().online() && item != "BICYCLE") return OnlineItems::use(game(), *this, item);
  const Table data = game().data();
  const Item record = Item::of(data, item);
  const bool isMachine = !record.machine().absent();
  // These are dispatched without a member. The rest need one: a machine first asks whether to
  // teach its move, and other items go to the party menu at once.
  if ((isMachine && is("battle"_n)) || ItemEffects::isBall(item) || !ItemEffects::needsTarget(item, record, data))
    return ItemDispatch::use(*this, item);
  if (!isMachine) return pickTarget(item, true);
  TextBox::ask(game(), machineQuestion(data, record.machine()), about(*this, item, &BagMenu::pickTarget));
}

void BagMenu::pickTarget(const std::string& item, const bool& wanted) {
  if (!wanted) return;
  const Item::Machine machine = Item::of(game().data(), item).machine();
  // In a battle the party menu is never asked to stay open.
  const bool keepOpen = !is("battle"_n) && (ItemEffects::keepsPartyMenuOpen(item) || !machine.absent());
  Screens::push(game(), "PartyMenu",
                {Table::make({{"pickOnly"_n, true},
                              {"itemUse"_n, true},
                              {"battle"_n, get("battle"_n)},
                              {"keepOpen"_n, keepOpen},
                              {"tmhm"_n, machine},
                              {"evoStone"_n, machine.absent() && ItemEffects::isStone(item) ? Value(item) : Value()},
                              {"onSwitch"_n, about(*this, item, &BagMenu::picked)}})});
}

void BagMenu::picked(const std::string& item, const Monster& member, const Table& picker) {
  if (!ItemEffects::needsMove(item)) return ItemDispatch::use(*this, item, member, std::nullopt, picker);
  // The values are the bag's face, the chosen row and the list of moves. The list is closed before
  // the item is used, and no picker is handed on in this case.
  const Function chosen = boundTo(face(), [item, member](const Values& given) {
    ask(Table(given[2]), "close"_n);
    ItemDispatch::use(*objectOf<BagMenu>(given[0]), item, member, ListMenuItem(given[1]).value().integer());
    return Values{};
  });
  askForMove(game(), member, chosen);
}

void BagMenu::askForMove(Game& game, const Monster& monster, const Function& onChoose) {
  game.stack().push(Held<ListMenu>::make(game, Strings::source("Which move?"), moveRows(game.data(), monster),
                                         Table::make({{"onChoose"_n, onChoose}})));
}

}  // namespace kirvane
