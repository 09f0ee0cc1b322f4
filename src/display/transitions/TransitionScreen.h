#pragma once
#include "core/Screen.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

class Renderer;

// What all transitions share: they count logic steps in the field `t`, and leave the stack by themselves before they
// call `onDone`.
class TransitionScreen : public Screen {
 protected:
  TransitionScreen(const Game& game, const Function& onDone, const ObjectClass& type = Screen::type());
  double elapsed() const { return get("t"_n).number(); }
  bool stepReaches(double length);  // counts one step
  void beginPhase(const char* phase);
  bool inPhase(std::string_view phase) const { return get("phase"_n).text() == phase; }
  void leaveStack();
  void call(const Name& callback);
  void leaveAndGoOn();

  Table data() const;
  Renderer* renderer() const;  // the second generation has none
  static void fillScreen(const Color& color);
  void veil(double shade, double alpha) const;  // over all that the player sees
};

}  // namespace kirvane
