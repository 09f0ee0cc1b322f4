#pragma once
#include <optional>
#include <string>

#include "base/Record.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

class BoxPen;
struct ScrollMetrics;

// One row of a bordered menu. Its label is drawn as it stands: translate it first.
class MenuItem : public Record {
 public:
  using Record::Record;
  static MenuItem make(const std::string& label, const Value& onSelect = {}, bool keepOpen = false);

  std::string label() const;
  Value onSelect() const { return get("onSelect"_n); }
  bool keepOpen() const { return get("keepOpen"_n).truthy(); }
};

// The bordered box with a cursor that most menus of the game are. A row closes it before its `onSelect` runs, unless it
// is `keepOpen`; B closes it before `onCancel` runs. The list of items stays the caller's. Options, which become fields
// of its face:
//
//   tx = 10, ty = 0, tw = 10, th   in tiles; it grows to fit its labels and rows, and is kept on the screen
//   rowStep = 2, itemY             rows stand on the bottom border, unless itemY tells where the first one is
//   maxVisible, title, anchor, cancelable = true, startCloses, noSound, onCancel()
class Menu : public Widget {
 public:
  Menu(Game& game, const Table& items, const Table& options = {}, const ObjectClass& type = Menu::type());
  void update(double) override;
  void draw() override;

  ListOf<MenuItem> items() const { return ListOf<MenuItem>(get("items"_n)); }
  int index() const { return rowNumber(get("index"_n), 1); }
  void index(int row);  // and scrolls there
  int scroll() const { return rowNumber(get("scroll"_n), 0); }
  TileBox box() const { return TileBox{}.changedBy(face()); }
  void clampScroll();

  // For a headset's pointer.
  ScrollMetrics scrollMetrics() const;
  void scrollTo(int offset);
  bool onVRPointer(double x, double y);
  bool onVRPointerClick(double x, double y);

  static const ObjectClass& type();

 private:
  int visibleRows() const;
  double rowY(int row) const;  // of the visible rows, counted from 1
  void choose();
  void cancel();
  void drawTitle(const BoxPen& pen, const std::string& title) const;
};

}  // namespace kirvane
