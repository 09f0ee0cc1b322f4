#pragma once
#include <optional>

#include "base/Method.h"
#include "core/PaletteZone.h"

namespace kirvane {

class Game;

// One thing on the screen stack: the map, a menu, a text box, a battle. A class of ours derives from this; a mod writes
// a plain table with the same names. Flags such as isOpaque, isBattle or isOverworld are fields of the face, set by the
// constructor. Queries such as bgMode, uiSize or wantsFillScale, and the raw input operations such as onKeyPressed, are
// methods that the class of a screen lists when it has them, and only then.
class Screen : public Object {
 public:
  virtual void enter(const Values&) {}
  virtual void exit() {}
  virtual void update(double) {}
  virtual void draw() {}
  // Its colour zones. None at all lets the screen below colour the picture; so a class that has zones says so with
  // hasZones.
  virtual bool hasZones() const { return false; }
  virtual std::optional<PaletteZones> sgbPalettes(Game&) { return std::nullopt; }

  // The methods that every screen has; pass it as the base of a screen's own ObjectClass.
  static const ObjectClass& type();

 protected:
  explicit Screen(const ObjectClass& type = Screen::type()) : Object(type) {}
  void set(const Name& field, const Value& value) { face().set(field, value); }
  Value get(const Name& field) const { return face().get(field); }
};

}  // namespace kirvane
