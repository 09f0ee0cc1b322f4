#include "ui/widgets/Widget.h"

#include "audio/Sound.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "display/Renderer.h"
#include "display/ZoneBlit.h"
#include "input/Input.h"
#include "render/color/PaletteFX.h"

namespace kirvane {

Widget::Widget(Game& game, const ObjectClass& type) : Screen(type) {
  set("game"_n, game.face());
}

void Widget::copy(const Table& options, std::initializer_list<Name> fields) {
  for (const Name& field : fields) set(field, options.get(field));
}

Game& Widget::game() const {
  Game* game = objectOf<Game>(get("game"_n));
  if (!game) throw Error("the game of this screen is gone");
  return *game;
}

bool Widget::pressed(Button button) const {
  return game().input().wasPressed(button);
}

bool Widget::held(Button button) const {
  return game().input().isDown(button);
}

void Widget::beep() const {
  if (!is("noSound"_n)) Sound::play(game().data(), "Press_AB");
}

// A widget that is not on the stack is run by the top screen, which a mod has built around it: that one goes. Ours
// never do, or a callback that has removed its widget already would cost the player the overworld.
void Widget::leave() {
  StateStack& stack = game().stack();
  if (!stack.remove(face()) && !objectOf<Screen>(stack.top())) stack.pop();
}

Values Widget::call(const Value& callback, const Values& arguments) {
  return Function(callback)(arguments);
}

void Widget::dock(const TileBox& box, std::string_view anchor) const {
  if (!anchor.empty() && game().hasRenderer()) game().renderer().setUIAnchor(box.pixels(), anchorNamed(anchor));
}

Value Widget::zonesForMods() {
  return zonesRecord(sgbPalettes(game()));
}

std::optional<PaletteZones> Widget::pageColors(Game& game) {
  return PaletteFX::wholeNamed(game.data(), "ZEZADIR");
}

}  // namespace kirvane
