#pragma once
#include <initializer_list>
#include <string_view>

#include "core/Screen.h"
#include "input/Button.h"
#include "ui/widgets/Callback.h"
#include "ui/widgets/TileBox.h"

namespace kirvane {

// What the boxes, menus and pages of the interface share: their game, its buttons, and callbacks that are fields of
// the face. Each is made by `make` and pushed by its caller; its options are a record, because mods pass the same one.
class Widget : public Screen {
 public:
  using Screen::get;
  using Screen::set;

 protected:
  explicit Widget(Game& game, const ObjectClass& type = Screen::type());
  void copy(const Table& options, std::initializer_list<Name> fields);

  Game& game() const;  // raises when a mod has kept the screen longer than its game
  bool pressed(Button button) const;
  bool pressedAOrB() const { return pressed(Button::a) || pressed(Button::b); }
  bool held(Button button) const;
  bool is(const Name& field) const { return get(field).truthy(); }

  void beep() const;  // the sound of a press, unless the field `noSound` is set
  void leave();       // off the stack; the widget lives on until its step ends
  static Values call(const Value& callback, const Values& arguments = {});  // nothing, if it is no function

  void dock(const TileBox& box, std::string_view anchor) const;  // to an edge of the view; "" leaves it in place
  Value zonesForMods();                                       // `sgbPalettes` of the face, in classes that have zones
  static std::optional<PaletteZones> pageColors(Game& game);  // of a page that covers the screen
};

}  // namespace kirvane
