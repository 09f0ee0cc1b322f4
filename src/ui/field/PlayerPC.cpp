#include "ui/field/PlayerPC.h"

#include <algorithm>

#include "audio/Sound.h"
#include "base/Fields.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "inventory/Bag.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/ListMenu.h"
#include "ui/widgets/QuantityBox.h"

namespace kirvane {

namespace {

constexpr int CAPACITY = 50;  // in kinds of items, unless the dataset tells another
constexpr const char *WITHDRAW = Strings::source("WITHDRAW ITEM"), *DEPOSIT = Strings::source("DEPOSIT ITEM"),
                     *TOSS = Strings::source("TOSS ITEM");

Table silent() {
  return Table::make({{"noSound"_n, true}});
}

struct Place {
  Name field;                    // of the save: counts by item id
  std::vector<std::string> ids;  // in the order of its list
};

Place theStore(const Game& game) {
  Place place{"pcItems"_n};
  for (const auto& [id, count] : game.save().table(place.field).entries()) place.ids.push_back(id.text());
  std::ranges::sort(place.ids);
  return place;
}

Place theBag(const Game& game) {
  Place place{"inventory"_n};
  for (const Value& id : Bag(game.save(), game.data()).order()) place.ids.push_back(id.text());
  return place;
}

Table rowsOf(const Game& game, const Place& place) {
  Table rows = Table::make();
  for (const std::string& id : place.ids) {
    const int count = game.save().table(place.field).get(Value(id)).integer();
    rows.append(ListMenuItem::make(Data(game.data()).itemName(id), formatText("x%d", count), id));
  }
  return rows;
}

// The items of one place, with a box for what became of the last one chosen.
class ItemList : public ListMenu {
 protected:
  ItemList(Game& game, const char* title, const char* kind, const Place& source)
      : ListMenu(game, title, rowsOf(game, source), with(silent(), {{"kind"_n, kind}, {"messageBox"_n, true}})),
        source_(source.field) {
    set("onChoose"_n, boundTo(*this, &ItemList::chosen));
  }
  virtual void move(int count) = 0;
  virtual void choose() {
    if (isKeyItem()) return move(1);
    footer(Strings::get("How many?"));
    askHowMany();
  }
  virtual void cancelled() { set("footer"_n, {}); }

  void askHowMany() {
    game().stack().push(QuantityBox::make(
        game(), Table::make({{"max"_n, countLeft()}, {"onDone"_n, boundTo(*this, &ItemList::counted)}})));
  }
  void addToStore(int count) {
    const double now = store().get(Value(item_)).number() + count;
    store().set(Value(item_), now > 0 ? Value(now) : Value());
  }
  // Once the item has moved.
  void report(const char* wording) {
    refreshRow();
    footer(Strings::get(wording, itemName()));
  }

  Table store() const { return game().save().ensure("pcItems"_n); }
  Bag bag() const { return Bag(game().save(), game().data()); }
  std::string itemName() const { return Data(game().data()).itemName(item_); }
  bool isKeyItem() const { return bag().isKeyItem(item_); }

  std::string item_;  // the one chosen

 private:
  int countLeft() const { return game().save().table(source_).get(Value(item_)).integer(); }
  // A mod may choose a row that the cursor is not on.
  void refreshRow() {
    for (int position = 1; position <= items().length(); position++) {
      ListMenuItem row = items().at(position);
      if (row.value().text() != item_) continue;
      return countLeft() > 0 ? row.right(formatText("x%d", countLeft())) : removeRow(position);
    }
  }
  void chosen(const ListMenuItem& row) {
    item_ = row.value().text();
    choose();
  }
  void counted(const Value& count) { count.integer() < 1 ? cancelled() : move(count.integer()); }

  Name source_;
};

class WithdrawList : public ItemList {
 public:
  explicit WithdrawList(Game& game) : ItemList(game, WITHDRAW, "pc_item_withdraw", theStore(game)) {}

 private:
  void move(int count) override {
    if (!bag().add(item_, count)) return footer(Strings::get("You can't carry\nany more items."));
    addToStore(-count);
    Sound::play(game().data(), "Withdraw_Deposit");
    report(Strings::source("Withdrew\n%s."));
  }
};

class DepositList : public ItemList {
 public:
  explicit DepositList(Game& game) : ItemList(game, DEPOSIT, "pc_item_deposit", theBag(game)) {}

 private:
  void move(int count) override {
    const int capacity = FieldDefaults::field(game().data(), "pcItemCap"_n).integer(CAPACITY);
    if (store().get(Value(item_)).absent() && std::ssize(store().entries()) >= capacity)
      return footer(Strings::get("No room left to\nstore items."));
    bag().remove(item_, count);
    addToStore(count);
    Sound::play(game().data(), "Withdraw_Deposit");
    report(Strings::source("%s was\nstored via PC."));
  }
};

class TossList : public ItemList {
 public:
  explicit TossList(Game& game) : ItemList(game, TOSS, "pc_item_toss", theStore(game)) {}

 private:
  void choose() override { isKeyItem() ? footer(Strings::get("That's too impor-\ntant to toss!")) : askHowMany(); }
  void cancelled() override {}
  void move(int count) override {
    count_ = count;
    footer(Strings::get("Toss %s?", itemName()));
    game().stack().push(ChoiceBox::make(game(), boundTo(*this, &TossList::answered), silent()));
  }
  void answered(bool yes) {
    if (!yes) return ItemList::cancelled();
    addToStore(-count_);
    report(Strings::source("Threw away %s."));
  }

  int count_ = 0;
};

Table entries() {
  Table all = Table::make();
  for (const char* list : {WITHDRAW, DEPOSIT, TOSS}) all.append(MenuItem::make(Strings::get(list), {}, true));
  all.append(MenuItem::make(Strings::get("LOG OFF")));
  return all;
}

Table corner() {
  Table options = silent();
  TileBox{0, 0, 16, 10}.writeTo(options);
  return options;
}

}  // namespace

template <class List>
void PlayerPC::open() {
  game().stack().push(Held<List>::make(game()));
}

Held<PlayerPC> PlayerPC::make(Game& game, const Table& options) {
  return Held<PlayerPC>::make(game, options);
}

PlayerPC::PlayerPC(Game& game, const Table& options) : Menu(game, entries(), corner()) {
  game.save().ensure("pcItems"_n);
  copy(options, {"direct"_n});
  int row = 0;
  for (const auto choice :
       {&PlayerPC::open<WithdrawList>, &PlayerPC::open<DepositList>, &PlayerPC::open<TossList>, &PlayerPC::logOff})
    items().at(++row).set("onSelect"_n, boundTo(*this, choice));
  set("onCancel"_n, boundTo(*this, &PlayerPC::logOff));
}

void PlayerPC::logOff() {
  if (is("direct"_n)) Sound::play(game().data(), "Turn_Off_PC");
}

}  // namespace kirvane
