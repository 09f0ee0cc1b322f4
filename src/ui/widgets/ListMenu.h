#pragma once
#include <optional>
#include <string>

#include "base/Record.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

struct ScrollMetrics;

// One row of a list. Its owner may add fields; `value` is the usual place for what the row stands for.
class ListMenuItem : public Record {
 public:
  using Record::Record;
  static ListMenuItem make(const std::string& label, const Value& right = {}, const Value& value = {});

  std::string label() const;
  std::optional<std::string> right() const;  // a second column: a price, a count, a key
  void right(const std::string& text) { set("right"_n, text); }
  Value value() const { return get("value"_n); }
  bool muted() const { return get("muted"_n).truthy(); }
  bool ball() const { return get("ball"_n).truthy(); }  // the catalogue's mark of what is owned
  bool cancel() const { return get("cancel"_n).truthy(); }
};

// The scrolling list of bag, shops and storage: a page with a title, or with `itemBox` a box over the map. A hands the
// row to its owner and leaves the list open; B closes it. Options, which become fields of its face:
//
//   onChoose(item, list), onSelectKey(item, list), onCancel()
//   wrap, pageJump, keyRepeat, repeatDelay = 16, repeatRate = 4   mods change these through "ui.list_menu", by `kind`
//   footer; messageBox puts it into a dialogue box, dialogue adds a box with money()
//   script(list)   runs at each step in place of the buttons
//   rows, itemBox, noSound
//
// Owners also write items, index, scroll, footer, swapIndex and hollowIndex; the next step scrolls to the cursor.
class ListMenu : public Widget {
 public:
  static constexpr int ROWS = 7, ITEM_ROWS = 4, REPEAT_DELAY = 16, REPEAT_RATE = 4;

  ListMenu(Game& game, const std::string& title, const Table& items, const Table& options = {},
           const ObjectClass& type = ListMenu::type());
  void update(double) override;
  void draw() override;
  bool hasZones() const override { return !get("sgbPalettes"_n).isFalse(); }
  std::optional<PaletteZones> sgbPalettes(Game& game) override { return pageColors(game); }

  ListOf<ListMenuItem> items() const { return ListOf<ListMenuItem>(get("items"_n)); }
  ListMenuItem current() const { return items().at(index()); }
  int index() const { return rowNumber(get("index"_n), 1); }
  int scroll() const { return rowNumber(get("scroll"_n), 0); }
  int rows() const { return rowNumber(get("rows"_n), ROWS); }
  void footer(const std::string& text) { set("footer"_n, text); }
  void removeCurrent();
  void close();  // only while it is the top screen; calls nobody

  // For a headset's pointer.
  ScrollMetrics scrollMetrics() const;
  void scrollTo(int offset);
  bool onVRPointer(double x, double y);

  static const ObjectClass& type();

 protected:
  void removeRow(int position);  // the cursor stays inside the list

 private:
  void takeNavigation(const Table& options);
  std::optional<Button> pressedDirection() const;
  void move(Button direction);
  void hold(const Value& direction);
  void repeatHeld();
  void followCursor();
  void cancel();

  void drawPage() const;
  void drawPageRow(const ListMenuItem& item, int y) const;
  void drawFooter() const;
  void drawItemBox() const;
  void drawCursor(int position, int x, int y) const;
};

}  // namespace kirvane
