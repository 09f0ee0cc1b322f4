/*
 * Lists a monster's moves with type and PP, and reports the one picked. The cursor lives in the
 * face as `index`, and reads go through index(), which wraps it to the present number of moves.
 * Update and draw look the monster up anew, so a move lost in between shortens the list.
 */
#include "ui/gen2/party/MoveDeleter.h"

#include "base/text/Format.h"
#include "kirvane/rules/TypeChart.h"
#include "ui/gen2/party/Marks.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane::gen2 {

MoveDeleter::MoveDeleter(Game& game, const Table& options) : Panel(game, options) {
  set("index"_n, 1);
}

int MoveDeleter::index() const {
  return wrapped(rowNumber(get("index"_n), 1), count());
}

void MoveDeleter::update(double) {
  set("index"_n, wrapped(index() + pressed(Button::down) - pressed(Button::up), count()));
  if (!pressedAOrB()) return;
  beep();
  // Without canChoose a slot is accepted outright. A on an empty list counts as cancel, like B.
  if (pressed(Button::a) && count() > 0)
    tell(!is("canChoose"_n) || tell("canChoose"_n, {index()})[0].truthy() ? "onChoose"_n : "onRefuse"_n, {index()});
  else
    tell("onCancel"_n);
}

void MoveDeleter::draw() {
  const Table records = is("moves"_n) ? Table(get("moves"_n)) : data().moves();
  const MoveList moves = monster().moves();
  Chrome::box(0, 0, 20, 12);
  Chrome::print(Marks::name(monster()), 1, 1);
  Marks::drawLevel(monster().level(), 15, 1);
  Chrome::fill({8, 17, 144, 1}, Chrome::DEFAULT_BOX_PALETTE, 2);
  for (int slot = 1; slot <= MoveList::MAX; slot++) {
    // Each slot takes two lines: slot 1 prints at 2.5 and 3.5, and slot 2 at 4.625 and 5.625.
    const double ty = 0.375 + 2.125 * slot;
    const Table record = records.table(Value(moves.idAt(slot)));
    // A record without a name shows the move's id, and a slot without a move shows a dash.
    Chrome::print(slot <= count() ? record.get("name"_n).text(moves.idAt(slot)) : "-", 2, ty);
    if (slot > count()) continue;
    Chrome::print(TypeChart::displayName(record.get("type"_n).text()), 4, ty + 1);
    Chrome::printRight(formatText("%2d/%2d", moves.at(slot).pp(), moves.at(slot).maxPp()), 19, ty + 1);
    if (slot == index()) Chrome::cursor(1, ty);
  }
}

}  // namespace kirvane::gen2
