#include "ui/field/growth/StatBox.h"

#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "render/font/Font.h"
#include "ui/widgets/BoxPlace.h"
#include "ui/widgets/Lettering.h"

namespace kirvane {

Held<StatBox> StatBox::make(Game& game, const Monster& monster, const Value& onDone) {
  return Held<StatBox>::make(game, monster, onDone);
}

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
  const TileBox frame = BoxPlace::of(game(), face(), {7, 2, 13, 10});
  constexpr std::pair<Stat, const char*> ROWS[] = {{Stat::attack, Strings::source("ATTACK")},
                                                   {Stat::defense, Strings::source("DEFENSE")},
                                                   {Stat::speed, Strings::source("SPEED")},
                                                   {Stat::special, Strings::source("SPECIAL")}};
  const StatBlock stats = Monster(get("mon"_n)).stats();
  frame.draw();
  int row = 0;
  for (const auto& [stat, label] : ROWS) {
    Font::draw(Strings::get(label), frame.x(1), frame.y(row += 2));
    drawEndingAt(std::to_string(stats[stat]), frame.x(frame.tw - 1), frame.y(row));
  }
  Graphics::setColor(WHITE);
}

}  // namespace kirvane
