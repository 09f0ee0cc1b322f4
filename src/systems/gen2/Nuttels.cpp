/*
 * Pairs each fruit with the ball made from it and follows an order from the fruit leaving the bag
 * to the ball being ready. The constructor fills one sorted list of rows, from the merged data or
 * else from the built-in pairs, and lookups, menu and orders read that list. An order lives in the
 * save alone: `give` raises the row's event flag and the engine flag, `readyBall` names a ball
 * once the engine flag is down and the event flag still up, and `collect` lowers the event flag.
 */
#include "systems/gen2/Nuttels.h"

#include <algorithm>

#include "core/gen2/Data.h"
#include "hooks/Runtime.h"
#include "inventory/Bag.h"
#include "kirvane/gen2/EventFlags.h"

namespace kirvane::gen2 {

namespace {

constexpr int FIRST_NUTTEL_EVENT = 600;
// The order is data too: a pair's position gives its event flag and index, so inserting a pair in
// the middle would shift the flags of those after it.
constexpr std::pair<const char*, const char*> BALLS[] = {
    {"RED_NUTTEL", "LEVEL_BALL"},    {"BLUE_NUTTEL", "LURE_BALL"},  {"YELLOW_NUTTEL", "MOON_BALL"},
    {"GREEN_NUTTEL", "FRIEND_BALL"}, {"WHITE_NUTTEL", "FAST_BALL"}, {"BLACK_NUTTEL", "HEAVY_BALL"},
    {"PINK_NUTTEL", "LOVE_BALL"}};

// The search runs from the back, so of several rows with the same id the one sorted last wins. The
// pointer leads into the vector and holds only while that is unchanged.
const Nuttels::Row* lastRowWith(const std::vector<Nuttels::Row>& rows, std::string Nuttels::Row::*field,
                                std::string_view id) {
  const auto found = std::find_if(rows.rbegin(), rows.rend(), [&](const auto& row) { return row.*field == id; });
  return found == rows.rend() ? nullptr : &*found;
}

}  // namespace

const BuiltInRecords& Nuttels::builtIn() {
  static thread_local const BuiltInRecords records = [] {
    BuiltInRecords all;
    // `before` counts the pairs already added: the first gets event 600 and index 1, the seventh
    // event 606 and index 7.
    for (int before = 0; const auto& [nuttel, ball] : BALLS) {
      all.add(nuttel, Table::make({{"nuttel"_n, nuttel},
                                   {"ball"_n, ball},
                                   {"event"_n, FIRST_NUTTEL_EVENT + before},
                                   {"index"_n, before + 1}}));
      before++;
    }
    return all;
  }();
  return records;
}

Nuttels::Nuttels(const Table& data) {
  const Table merged = Data(data).nuttels();
  // The built-in rows stand in only when the merged table is absent; one that is there but empty
  // leaves no rows.
  for (const auto& [id, value] : (merged.absent() ? builtIn().byId() : merged).entries()) {
    const Table record(value);
    const Row row{record.get("nuttel"_n).text(), record.get("ball"_n).text(), record.get("event"_n).integer(-1),
                  record.get("index"_n).integer()};
    if (!row.nuttel.empty() && !row.ball.empty()) rows_.push_back(row);
  }
  // Names break ties between equal indices, so the menu does not depend on the order in which the
  // table yields its entries.
  std::ranges::sort(rows_, {}, [](const Row& row) { return std::tie(row.index, row.nuttel, row.ball); });
}

const Nuttels::Row* Nuttels::row(std::string_view nuttel) const {
  return lastRowWith(rows_, &Row::nuttel, nuttel);
}

std::optional<std::string> Nuttels::ballFor(std::string_view nuttel) const {
  const Row* found = row(nuttel);
  return found ? std::optional(found->ball) : std::nullopt;
}

std::optional<std::string> Nuttels::nuttelFor(std::string_view ball) const {
  const Row* found = lastRowWith(rows_, &Row::ball, ball);
  return found ? std::optional(found->nuttel) : std::nullopt;
}

std::vector<std::string> Nuttels::bagList(const Table& inventory) const {
  std::vector<std::string> held;
  for (const Row& row : rows_)
    if (inventory.get(Value(row.nuttel)).integer() > 0) held.push_back(row.nuttel);
  return held;
}

std::optional<std::string> Nuttels::select(const Table& inventory, int choice) const {
  const std::vector<std::string> held = bagList(inventory);
  // Choices count from 1. With two kinds held, 1 and 2 pick one, and 3, the cancel row, gives
  // nothing, as does 0.
  return choice >= 1 && choice <= std::ssize(held) ? std::optional(held[choice - 1]) : std::nullopt;
}

bool Nuttels::takeNuttel(const Save& save, const std::string& nuttel) const {
  Bag bag(save, {});
  // Both checks come before the removal, so a refusal leaves the bag as it was.
  if (!isNuttel(nuttel) || bag.count(nuttel) <= 0) return false;
  bag.remove(nuttel);
  return true;
}

std::optional<std::string> Nuttels::give(Save save, const std::string& nuttel) const {
  if (!takeNuttel(save, nuttel)) return std::nullopt;
  // `row` cannot be null here, because `takeNuttel` has turned down every item without a row.
  EventFlags(save).set(row(nuttel)->event);
  save.engineFlag(ENGINE_PEMMICK_MAKING_BALLS, true);
  return ballFor(nuttel);
}

const Nuttels::Row* Nuttels::pending(const Save& save) const {
  for (const Row& row : rows_)
    if (EventFlags(save).get(row.event)) return &row;
  return nullptr;
}

std::optional<std::string> Nuttels::readyBall(const Save& save) const {
  const Row* given = pending(save);
  return given && !isWorking(save) ? std::optional(given->ball) : std::nullopt;
}

const Nuttels::Row* Nuttels::collect(const Save& save) const {
  if (!readyBall(save)) return nullptr;
  // The row must be found before its flag is cleared, since `pending` finds it by that flag.
  const Row* made = pending(save);
  EventFlags(save).set(made->event, false);
  if (Runtime::wants("nuttel.converted"_n))
    Runtime::emit("nuttel.converted"_n,
                  Table::make({{"nuttel"_n, made->nuttel}, {"ball"_n, made->ball}, {"event"_n, made->event}}));
  return made;
}

}  // namespace kirvane::gen2
