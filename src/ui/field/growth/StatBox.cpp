/*
 * Shows four stats in a framed window until A or B is pressed. The monster and the callback are
 * kept as the widget's own values, and the stats are read from the monster again at each draw. On
 * a press the window leaves the stack first and calls back second, so a screen that the callback
 * pushes isn't the one removed.
 */
#include "ui/field/growth/StatBox.h"

#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"

namespace kirvane {

StatBox::StatBox(Game& game, const Monster& monster, const Value& onDone) : Widget(game) {
  set("mon"_n, monster);
  set("onDone"_n, onDone);
}

void StatBox::update(double) {
  if (!pressedAOrB()) return;
  leave();
  call(get("onDone"_n));
}

void StatBox::draw() {
  constexpr TileBox FRAME{9, 2, 11, 10};
  constexpr std::pair<Stat, const char*> ROWS[] = {{Stat::attack, Strings::source("ATTACK")},
                                                   {Stat::defense, Strings::source("DEFENSE")},
                                                   {Stat::speed, Strings::source("SPEED")},
                                                   {Stat::special, Strings::source("SPECIAL")}};
  const StatBlock stats = Monster(get("mon"_n)).stats();
  FRAME.draw();
  // Each stat takes two rows, its label and below it the number, so `row` runs from 1 to 8.
  int row = 1;
  for (const auto& [stat, label] : ROWS) {
    Font::draw(Strings::get(label), FRAME.x(2), FRAME.y(row++));
    drawEndingAt(std::to_string(stats[stat]), FRAME.x(FRAME.tw - 1), FRAME.y(row++));
  }
  Graphics::setColor(WHITE);
}

}  // namespace kirvane
