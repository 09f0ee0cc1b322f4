#pragma once
#include "base/Record.h"
#include "ui/gen2/Panel.h"
#include "ui/gen2/pack/ItemList.h"

namespace kirvane::gen2 {

// A page with one list of items: a shop's shelf, or what the PC keeps. It knows no rules, and shows the list as it is
// in each frame. Options: title, `items` of Entry, `shop` to show the save's money, onChoose(row), onClose. Its face
// tells the cursor's `index`.
class ItemCounter : public Page {
 public:
  class Entry : public Record {
   public:
    using Record::Record;
    static Entry counted(const std::string& item, int count);
    static Entry priced(const std::string& item, int price, bool soldOut = false);
    std::string item() const { return get("item"_n).text(); }
    ListRow row(const Data& data) const;
  };

  ItemCounter(Game& game, const Table& options) : Page(game, options) {}
  void update(double) override;
  void draw() override;

 private:
  ListOf<Entry> entries() const { return ListOf<Entry>(get("items"_n)); }
  ScrollList list_{ItemList::VISIBLE};
};

}  // namespace kirvane::gen2
