/*
 * Paints the black shape of a battle wipe for a given progress. Both public methods build a Figure
 * from a view and its tiles: one from a letterbox within a larger view, the other from the fixed
 * classic grid. The Figure asks WipeOrder for an order of cells and, where the style has none,
 * fills bars, edges or a cross instead.
 */
#include "display/transitions/BattleWipe.h"

#include "display/transitions/WipeOrder.h"
#include "host/graphics/Graphics.h"

namespace kirvane {
namespace {

constexpr int TILE = 8;

// The tiles along one axis.
struct Tiles {
  double start = 0, side = 1;
  int count = 1;
  double at(int index) const { return start + index * side; }
};

// Extends the box's tiles outwards until they cover the view. With a view of 0 to 400, a box of 40
// to 360 and a scale of 2, a side is 16: ceil(40 / 16) = 3 tiles go before, 20 inside and 3 after,
// so 26 tiles start at 40 - 48 = -8.
Tiles tilesAlong(double viewStart, double viewLength, double boxStart, double boxLength, double scale) {
  const double side = std::max(TILE * scale, 1.0);
  // HAIR keeps a rounding error in the gap from adding a tile.
  const auto toCover = [&](double gap) { return std::max(static_cast<int>(std::ceil(gap / side - HAIR)), 0); };
  const int before = toCover(boxStart - viewStart), after = toCover(viewStart + viewLength - boxStart - boxLength);
  const int inside = std::max(static_cast<int>(std::lround(boxLength / side)), 1);
  return {boxStart - before * side, side, before + inside + after};
}

struct Figure {
  Rect view;
  Tiles columns, rows;
  double progress = 0;
  bool wholePixels = false;

  // On whole pixels, 160 at a progress of 0.33 reaches 52, not 52.8.
  double reach(double length) const { return wholePixels ? std::floor(length * progress) : length * progress; }

  void fillCells(const std::vector<WipeCell>& order) const {
    // The small addend keeps a product just under a whole number from losing a cell. Progress is
    // below 1 here, so the count can't pass the end of the order.
    const auto count = static_cast<size_t>(static_cast<double>(order.size()) * progress + 1e-6);
    for (const WipeCell& cell : std::span(order).first(count))
      Graphics::fill(Rect{columns.at(cell.x), rows.at(cell.y), columns.side, rows.side});
  }

  void fillRows() const {
    const double width = reach(view.width);
    for (int row = 0; row < rows.count; row++)
      Graphics::fill(Rect{row % 2 == 0 ? view.x : view.right() - width, rows.at(row), width, rows.side});
  }

  void fillColumns() const {
    const double height = reach(view.height);
    for (int column = 0; column < columns.count; column++)
      Graphics::fill(Rect{columns.at(column), column % 2 == 0 ? view.y : view.bottom() - height, columns.side, height});
  }

  void fillFromEdges() const {
    const double width = reach(view.width / 2), height = reach(view.height / 2);
    for (const double y : {view.y, view.bottom() - height}) Graphics::fill(Rect{view.x, y, view.width, height});
    for (const double x : {view.x, view.right() - width}) Graphics::fill(Rect{x, view.y, width, view.height});
  }

  void fillCross() const {
    const double width = reach(view.width / 2), height = reach(view.height / 2);
    Graphics::fill(Rect{view.x, view.y + view.height / 2 - height, view.width, 2 * height});
    Graphics::fill(Rect{view.x + view.width / 2 - width, view.y, 2 * width, view.height});
  }

  void draw(const std::string& style, const Table& data) const {
    // Written this way round, the test also stops a progress that isn't a number.
    if (!(progress > 0)) return;
    Graphics::setColor(BLACK);
    // Full black must not depend on the order, which may leave cells out.
    if (progress >= 1) return Graphics::fill(view);
    if (const auto* order = WipeOrder::gridOrder(style, {columns.count, rows.count}, data)) return fillCells(*order);
    if (style == "hstripes") return fillRows();
    if (style == "vstripes") return fillColumns();
    if (style == "shrink") return fillFromEdges();
    // "split" ends here, and so does any other style that has no order and no figure of its own.
    fillCross();
  }
};

}  // namespace

void BattleWipe::draw(const Rect& view, const Placed& letterbox, const Table& data) const {
  const Rect& box = letterbox.rect;
  const Graphics::Scope scope;
  // The outer tiles may stick out beyond the view, so they are clipped to it.
  Graphics::setScissor(view);
  Figure{view, tilesAlong(view.x, view.width, box.x, box.width, letterbox.unitsPerPixel.x),
         tilesAlong(view.y, view.height, box.y, box.height, letterbox.unitsPerPixel.y), progress}
      .draw(style, data);
}

void BattleWipe::drawClassic(const Table& data) const {
  const Size grid = WipeOrder::CLASSIC_GRID;
  const Graphics::Scope scope;
  Figure{Rect::of(CLASSIC_SCREEN), {0, TILE, grid.width}, {0, TILE, grid.height}, progress, true}.draw(style, data);
}

}  // namespace kirvane
