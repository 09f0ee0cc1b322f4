/*
 * Turns touches and mouse events into calls of one hook, once the pad, the game or the chat has
 * passed them up. A press leaves a record under its id, a move updates it and the last release
 * removes it, so a finger without a record is dropped. All phases go through `pointerEvent`, which
 * a mod may replace.
 */
#include "app/game/Pointers.h"

#include "app/game/GameOwner.h"
#include "base/Tables.h"
#include "display/GameViewport.h"
#include "hooks/Runtime.h"
#include "input/touch/TouchControls.h"
#include "online/chat/Chat.h"

namespace kirvane {

using online::ChatOverlay;

namespace {
constexpr Name HOOK{"input.pointer"}, RECORDS{"modPointers"};
constexpr const char* MOUSE = "mouse";
}  // namespace

Table Pointers::recordOf(const Value& id) const {
  return game_.face().table(RECORDS).table(id);
}

void Pointers::remember(const Value& id, const Table& record) {
  game_.face().ensure(RECORDS).set(id, record);
}

void Pointers::forget(const Value& id) {
  Table records = game_.face().table(RECORDS);
  records.set(id, {});
  // The field goes with its last record, so it is absent, not empty, while nothing is pressed.
  if (records.empty()) game_.face().set(RECORDS, {});
}

bool Pointers::pointerEvent(const std::string& phase, const Value& source, const Value& id, double x, double y,
                            double dx, double dy, const Value& pressure, const Value& button) {
  if (const auto answer = game_.byMod<bool>("pointerEvent"_n, phase, source, id, x, y, dx, dy, pressure, button))
    return *answer;
  // Without a listener no event is built, and it counts as not consumed.
  if (!Runtime::wantsHook(HOOK)) return false;
  const auto local = GameViewport::toLocal({x, y});
  Table event = Table::make({{"phase"_n, phase}, {"source"_n, source}, {"id"_n, id}, {"button"_n, button}});
  with(event, {{"x"_n, x}, {"y"_n, y}, {"dx"_n, dx}, {"dy"_n, dy}, {"pressure"_n, pressure}});
  with(event, {{"gameX"_n, local.x}, {"gameY"_n, local.y}, {"insideGame"_n, local.inside}});
  return Runtime::call(HOOK, [](const Values&) { return Values{false}; }, {game_.face(), event})[0].truthy();
}

void Pointers::touchpressed(const Value& id, double x, double y, const Value& dx, const Value& dy,
                            const Value& pressure) {
  // The order matters: the game is asked only if the pad declines. With no listener there is no
  // record either, so the later moves and the release of this finger are dropped as well.
  if (pad_.touchpressed(id, x, y) || game_.takesPress({x, y}, 1) || !Runtime::wantsHook(HOOK)) return;
  const Value source = id.text() == MOUSE ? MOUSE : "touch";
  remember(id, Table::make({{"source"_n, source}, {"x"_n, x}, {"y"_n, y}, {"pressure"_n, pressure}}));
  pointerEvent("pressed", source, id, x, y, dx.number(), dy.number(), pressure, {});
}

void Pointers::touchmoved(const Value& id, double x, double y, const Value& dx, const Value& dy,
                          const Value& pressure) {
  pad_.touchmoved(id, x, y);
  Table record = recordOf(id);
  if (record.absent()) return;
  // A missing distance is worked out from the recorded place: from x 10 to 14 is 4. This must come
  // before the record gets the new place.
  const double right = dx.number(x - record.get("x"_n).number()), down = dy.number(y - record.get("y"_n).number());
  with(record, {{"x"_n, x}, {"y"_n, y}});
  if (!pressure.absent()) record.set("pressure"_n, pressure);
  pointerEvent("moved", record.get("source"_n), id, x, y, right, down, pressure, {});
}

void Pointers::touchreleased(const Value& id, double x, double y, const Value& dx, const Value& dy,
                             const Value& pressure) {
  pad_.touchreleased(id, x, y);
  const Table record = recordOf(id);
  if (record.absent()) return;
  // Forgotten before mods are told, so one that cancels all pointers in response doesn't end this
  // press twice.
  forget(id);
  pointerEvent("released", record.get("source"_n), id, x, y, dx.number(), dy.number(), pressure, {});
}

void Pointers::mousepressed(double x, double y, const Value& button, bool fromTouch) {
  if (fromTouch || game_.takesPress({x, y}, button.integer(1)) ||
      chat_.takes(&ChatOverlay::mousepressed, Point{x, y}, button.integer(1)))
    return;
  if (!Runtime::wantsHook(HOOK)) return;
  Table record = recordOf(MOUSE);
  // One record serves all mouse buttons and keeps the button that was pressed first, which a
  // cancel will report.
  if (record.absent()) remember(MOUSE, record = Table::make({{"source"_n, MOUSE}, {"button"_n, button}}));
  // `held` counts the buttons: with two down it is 2, the first release makes it 1, and the second
  // makes it 0 and removes the record.
  with(record, {{"x"_n, x}, {"y"_n, y}, {"held"_n, record.get("held"_n).integer() + 1}});
  pointerEvent("pressed", MOUSE, MOUSE, x, y, 0, 0, {}, button);
}

void Pointers::mousemoved(double x, double y, double dx, double dy, bool fromTouch) {
  if (fromTouch || chat_.takes(&ChatOverlay::mousemoved, Point{x, y})) return;
  // Unlike a finger, the mouse is reported with no button down; then there is just no record to
  // update.
  if (const Table record = recordOf(MOUSE); !record.absent()) with(record, {{"x"_n, x}, {"y"_n, y}});
  pointerEvent("moved", MOUSE, MOUSE, x, y, dx, dy, {}, {});
}

void Pointers::mousereleased(double x, double y, const Value& button, bool fromTouch) {
  if (fromTouch || chat_.takes(&ChatOverlay::mousereleased)) return;
  Table record = recordOf(MOUSE);
  if (record.absent()) return;
  const int held = record.get("held"_n).integer() - 1;
  record.set("held"_n, held);
  if (held <= 0) forget(MOUSE);
  pointerEvent("released", MOUSE, MOUSE, x, y, 0, 0, {}, button);
}

void Pointers::cancelPointers() {
  if (game_.byMod("cancelPointers"_n)) return;
  const Table records = game_.face().table(RECORDS);
  // The list is emptied before mods are told, so a press or cancel they cause in response starts
  // from a fresh one.
  game_.face().set(RECORDS, {});
  for (const auto& [id, value] : records.entries()) {
    const Table last(value);
    pointerEvent("cancelled", last.get("source"_n), id, last.get("x"_n).number(), last.get("y"_n).number(), 0, 0,
                 last.get("pressure"_n), last.get("button"_n));
  }
}

}  // namespace kirvane
