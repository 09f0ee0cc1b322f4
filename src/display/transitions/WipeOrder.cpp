/*
 * Works out the order in which a wipe's cells turn black and keeps it by style. On the classic
 * grid, a record's own order goes before the built-in one; other grids use the built-in orders
 * alone. A style without an order is remembered as such, and gridOrder answers null for it. The
 * pointer it returns leads into the caches, so it holds only until forget is called or the style
 * is asked for on another unclassic grid.
 */
#include "display/transitions/WipeOrder.h"

#include <map>
#include <numbers>
#include <set>

#include "base/ModCode.h"
#include "display/transitions/TransitionStyles.h"

namespace kirvane {
namespace {

using Cells = std::vector<WipeCell>;
constexpr Size GRID = WipeOrder::CLASSIC_GRID;

// Entries stay until forget, so a record's changed order has no effect before that.
std::map<std::string, std::optional<Cells>> classicOrders;
// One for each style is enough: the grid changes only with the window.
std::map<std::string, std::pair<Size, std::optional<Cells>>> otherOrders;

// The run lengths come from the height alone and fit only a grid that is two cells wider than
// high.
Cells inwardWalk() {
  Cells cells;
  WipeCell at;
  const auto run = [&](int right, int down, int length) {
    // Each run lists a cell before it steps on, so a corner belongs to the run that leaves it. The
    // cell where the last run stops isn't listed, and turns black only when the wipe is complete.
    for (; length > 0; length--, at = {at.x + right, at.y + down}) cells.push_back(at);
  };
  run(0, 1, GRID.height - 1);
  for (int side = GRID.height; side > 0; side -= 2) {
    run(1, 0, side + 1);
    run(0, -1, side - 1);
    run(-1, 0, side);
    run(0, 1, side - 2);
  }
  return cells;
}

// The cartridge walks its screen's memory, not a grid, so the outermost ring runs off the screen.
Cells outwardWalk() {
  static constexpr int STEPS[] = {1, -GRID.width, -1, GRID.width};  // each one is the left turn of the one before
  static constexpr int COUNT = GRID.width * GRID.height;
  Cells cells;
  std::set<int> filled;
  int at = 10 * GRID.width + 10, heading = 0;
  for (int step = 0; step < COUNT; step++) {
    // Turning left whenever that cell is free winds the walk outwards. The start isn't marked, so
    // from 210 it goes to 190, 189, 209 and back to 210 before it moves on to 211.
    if (const int left = (heading + 1) % 4; !filled.contains(at + STEPS[left])) heading = left;
    at += STEPS[heading];
    // Cells off the screen are marked too, since later turns depend on them, but they aren't
    // listed.
    if (filled.insert(at).second && at >= 0 && at < COUNT) cells.push_back({at % GRID.width, at / GRID.width});
  }
  return cells;
}

Cells inwardSpiral(Size grid) {
  Cells cells;
  int left = 0, top = 0, right = grid.width - 1, bottom = grid.height - 1;
  while (left <= right && top <= bottom) {
    for (int y = top; y <= bottom; y++) cells.push_back({left, y});
    // When the sides have met, the remaining runs would list cells twice. A grid of 1 by 3 is done
    // after its left column.
    if (++left > right) break;
    for (int x = left; x <= right; x++) cells.push_back({x, bottom});
    if (top > --bottom) break;
    for (int y = bottom; y >= top; y--) cells.push_back({right, y});
    if (left > --right) break;
    for (int x = right; x >= left; x--) cells.push_back({x, top});
    top++;
  }
  return cells;
}

// Counterclockwise from the middle of the right edge.
Cells sweep(Size grid, int arms) {
  const double turn = 2 * std::numbers::pi / arms;
  // Many cells share an angle, and a plain map would keep one of them. Equal angles stay in the
  // order of insertion.
  std::multimap<double, WipeCell> byAngle;
  for (int y = 0; y < grid.height; y++)
    for (int x = 0; x < grid.width; x++) {
      // Measured from the grid's middle to the cell's, with y turned round because rows count
      // downwards.
      const double angle = std::atan2(grid.height / 2.0 - (y + 0.5), x + 0.5 - grid.width / 2.0);
      // Folds the angle into one arm's share. With two arms, a turn is pi, so a cell straight
      // below at -pi/2 becomes pi/2 and darkens along with those straight above.
      byAngle.emplace(angle - std::floor(angle / turn) * turn, WipeCell{x, y});
    }
  Cells cells;
  for (const auto& [angle, cell] : byAngle) cells.push_back(cell);
  return cells;
}

std::optional<Cells> builtInOrder(const std::string& style, Size grid) {
  if (style == "circle") return sweep(grid, 1);
  if (style == "doublecircle") return sweep(grid, 2);
  if (style == "spiralin") return grid == GRID ? inwardWalk() : inwardSpiral(grid);
  if (style != "spiralout") return std::nullopt;
  if (grid == GRID) return outwardWalk();
  Cells cells = inwardSpiral(grid);
  std::ranges::reverse(cells);
  return cells;
}

std::optional<Cells> recordOrder(const std::string& style, const Table& data) {
  Value order = TransitionStyles::find(data, style).get("order"_n);
  try {
    if (order.kind() == Kind::function) order = ModCode::run(Function(order), {})[0];
  } catch (const std::exception& raised) {
    TransitionStyles::reportFailure(data, style, raised.what());
  }
  const Table list(order);
  if (list.absent()) return std::nullopt;
  Cells cells;
  for (int index = 1; index <= list.length(); index++) {
    const Table cell = list.table(index);
    // A cell may be a pair or have the fields x and y. Lists count from 1, but coordinates count
    // from 0.
    cells.push_back({cell.get(1).integer(cell.get("x"_n).integer()), cell.get(2).integer(cell.get("y"_n).integer())});
  }
  return cells;
}

const std::optional<Cells>& classicOrder(const std::string& style, const Table& data) {
  if (const auto known = classicOrders.find(style); known != classicOrders.end()) return known->second;
  const auto own = recordOrder(style, data);
  // The test is whether the record gave a list, not whether it holds cells: an empty one still
  // replaces the built-in order.
  return classicOrders[style] = own ? own : builtInOrder(style, GRID);
}

const std::optional<Cells>& otherOrder(const std::string& style, Size grid) {
  auto& [madeFor, cells] = otherOrders[style];
  // The exchange stores the new grid and yields the old one, so the order is made again only when
  // the size differs.
  if (std::exchange(madeFor, grid) != grid) cells = builtInOrder(style, grid);
  return cells;
}

}  // namespace

const std::vector<WipeCell>* WipeOrder::gridOrder(const std::string& style, Size grid, const Table& data) {
  if (grid.width < 1 || grid.height < 1) return nullptr;
  const auto& cells = grid == GRID ? classicOrder(style, data) : otherOrder(style, grid);
  return cells ? &*cells : nullptr;
}

void WipeOrder::forget() {
  classicOrders.clear();
  otherOrders.clear();
}

int WipeOrder::inwardWalkLength() {
  static const int length = static_cast<int>(inwardWalk().size());
  return length;
}

}  // namespace kirvane
