/*
 * A menu of four rows, three of which push an `ItemList` over the PC's or the bag's items. Each
 * list is given a function, `withdraw`, `deposit` or `toss`, that runs as a `Dialogue` when a row
 * is chosen. The function asks, changes the stored items and then has the list report, which
 * brings the row up to date. The counts are read from the save each time, so nothing here keeps a
 * second tally.
 */
#include "ui/field/PlayerPC.h"

#include "audio/Sound.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "inventory/Bag.h"
#include "inventory/PcItems.h"
#include "ui/widgets/Dialogue.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {

namespace {

// Kept as source wording because each serves twice: translated as a row of the menu, and handed on
// untranslated as the title of its list.
constexpr const char *WITHDRAW = Strings::source("WITHDRAW ITEM"), *DEPOSIT = Strings::source("DEPOSIT ITEM"),
                     *TOSS = Strings::source("TOSS ITEM");

PcItems stored(const Game& game) {
  return PcItems(game.save(), game.data());
}

Bag carried(const Game& game) {
  return Bag(game.save(), game.data());
}

// The items of the PC or of the bag, with a box for what becomes of the one chosen.
class ItemList : public ListMenu {
 public:
  enum class Place { pc, bag };
  using About = void (*)(Dialogue& then, ItemList& list, const std::string& item);
  ItemList(Game& game, const char* title, const char* kind, Place place, About about)
      : ListMenu(game, title, rowsOf(game, place),
                 Table::make({{"kind"_n, kind}, {"messageBox"_n, true}, {"noSound"_n, true}})),
        place_(place),
        about_(about) {
    set("onChoose"_n, boundTo(*this, &ItemList::choose));
  }

  int countOf(const std::string& item) const { return countIn(game(), place_, item); }
  void clearFooter() { set("footer"_n, {}); }
  // Once some of the item have gone.
  void report(const char* wording, const std::string& item) {
    // Counts again, so the items must have been moved or removed before `report` is called.
    refreshRow(item);
    footer(Strings::get(wording, Data(game().data()).itemName(item)));
  }

 private:
  static int countIn(const Game& game, Place place, const std::string& item) {
    return place == Place::pc ? stored(game).count(item) : carried(game).count(item);
  }
  static std::string countText(int count) { return formatText("x%d", count); }
  static Table rowsOf(const Game& game, Place place) {
    Table rows = Table::make();
    const auto add = [&](const std::string& item) {
      rows.append(ListMenuItem::make(Data(game.data()).itemName(item), countText(countIn(game, place, item)), item));
    };
    if (place == Place::pc)
      for (const std::string& item : stored(game).order()) add(item);
    else
      for (const Value& item : carried(game).order()) add(item.text());
    return rows;
  }

  void choose(const ListMenuItem& row) {
    // The item's id is taken out of the row first, because `about_` may remove that very row while
    // the dialogue still needs the id.
    Dialogue::run(game(), face(), [this, item = row.value().text()](Dialogue& then) { about_(then, *this, item); });
  }
  // A mod may choose a row that the cursor is not on.
  void refreshRow(const std::string& item) {
    // Positions count from 1. Of 5 with 3 withdrawn the row turns to x2; with all 5 gone it is
    // removed. Returning at once keeps the loop from going on over rows that have shifted.
    for (int position = 1; position <= items().length(); position++) {
      ListMenuItem row = items().at(position);
      if (row.value().text() != item) continue;
      return countOf(item) > 0 ? row.right(countText(countOf(item))) : removeRow(position);
    }
  }

  Place place_;
  About about_;
};

// Key items move one at a time.
void move(Dialogue& then, ItemList& list, const std::string& item, bool (PcItems::*way)(const std::string&, int),
          const char* refusal, const char* report) {
  // Stays 1 for a key item, which skips the question. For others it becomes empty when the player
  // backs out.
  std::optional<int> count = 1;
  if (!carried(then.game()).isKeyItem(item)) {
    list.footer(Strings::get("How many?"));
    count = then.howMany("", list.countOf(item));
  }
  if (!count) return list.clearFooter();
  // The move itself is the test: false means that it was refused, and then neither the sound nor
  // the report follows.
  if (!(stored(then.game()).*way)(item, *count)) return list.footer(Strings::get(refusal));
  then.play("Withdraw_Deposit");
  list.report(report, item);
}

void withdraw(Dialogue& then, ItemList& list, const std::string& item) {
  move(then, list, item, &PcItems::withdraw, Strings::source("You can't carry\nany more items."),
       Strings::source("Withdrew\n%s."));
}

void deposit(Dialogue& then, ItemList& list, const std::string& item) {
  move(then, list, item, &PcItems::deposit, Strings::source("No room left to\nstore items."),
       Strings::source("%s was\nstored via PC."));
}

void toss(Dialogue& then, ItemList& list, const std::string& item) {
  // The bag is asked about key items even though the item lies in the PC.
  if (carried(then.game()).isKeyItem(item)) return list.footer(Strings::get("That's too impor-\ntant to toss!"));
  const std::optional<int> count = then.howMany("", list.countOf(item));
  // No question has been put in the footer yet, so it is left alone here, while a "no" to the next
  // question has to clear it.
  if (!count) return;
  list.footer(Strings::get("Toss %s?", Data(then.game().data()).itemName(item)));
  if (!then.yesOrNo()) return list.clearFooter();
  stored(then.game()).remove(item, *count);
  list.report(Strings::source("Threw away %s."), item);
}

// The constructor ties its handlers to these rows by position, so a change of order here needs the
// same change there.
Table entries() {
  Table all = Table::make();
  for (const char* list : {WITHDRAW, DEPOSIT, TOSS}) all.append(MenuItem::make(Strings::get(list), {}, true));
  all.append(MenuItem::make(Strings::get("LOG OFF")));
  return all;
}

Table corner() {
  Table options = Table::make({{"noSound"_n, true}});
  TileBox{0, 0, 16, 10}.writeTo(options);
  return options;
}

}  // namespace

PlayerPC::PlayerPC(Game& game, const Table& options) : Menu(game, entries(), corner()) {
  // Makes sure that the save has the table before a list reads or changes it.
  game.save().ensure("pcItems"_n);
  // Only `direct` is taken over; other options are ignored.
  copy(options, {"direct"_n});
  int row = 0;
  // `row` is raised before use, so the handlers go to rows 1 to 4. Cancelling ends in `logOff`
  // just as the last row does.
  for (const auto choice : {&PlayerPC::withdrawItems, &PlayerPC::depositItems, &PlayerPC::tossItems, &PlayerPC::logOff})
    items().at(++row).set("onSelect"_n, boundTo(*this, choice));
  set("onCancel"_n, boundTo(*this, &PlayerPC::logOff));
}

void PlayerPC::withdrawItems() {
  game().stack().push(Held<ItemList>::make(game(), WITHDRAW, "pc_item_withdraw", ItemList::Place::pc, withdraw));
}

// The one list that shows the bag; the other two show what the PC holds.
void PlayerPC::depositItems() {
  game().stack().push(Held<ItemList>::make(game(), DEPOSIT, "pc_item_deposit", ItemList::Place::bag, deposit));
}

void PlayerPC::tossItems() {
  game().stack().push(Held<ItemList>::make(game(), TOSS, "pc_item_toss", ItemList::Place::pc, toss));
}

// Without `direct` this is silent, since the sound belongs to switching the computer off.
void PlayerPC::logOff() {
  if (is("direct"_n)) Sound::play(game().data(), "Turn_Off_PC");
}

}  // namespace kirvane
