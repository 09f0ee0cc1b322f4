#pragma once
#include "core/Screen.h"

namespace kirvane {

// The screens of a running game, the bottom one first. Only the top one updates and takes presses; the picture is drawn
// from the highest opaque one up. Its list `states` is what mods and owners read: screens of ours and of mods alike, as
// faces.
class StateStack : public Object {
 public:
  StateStack();
  void init();  // forgets all screens without telling them
  void push(const Table& screen, const Values& arguments = {});
  template <class T>
  T* push(const Held<T>& screen, const Values& arguments = {}) {
    push(screen.face(), arguments);
    return screen.operator->();
  }
  Table pop();  // absent on an empty stack
  // Takes a screen out from wherever it stands, with the same exit and event as pop; false when it is not there.
  bool remove(const Table& screen);
  Table top() const;
  void clear();  // pops until nothing is left
  void update(double step);
  void draw();

  bool renderVisible(const Table& screen) const;
  int visibleBase() const;  // where drawing starts, counted from 1
  Table states() const { return face().table("states"_n); }
  int count() const { return states().length(); }
  Table at(int index) const { return states().table(index); }

  static const ObjectClass& type();
};

// What any screen answers, ours or a mod's.
bool flag(const Table& screen, const Name& name);
// Calls an operation that the screen may lack: nothing at all then, otherwise what it gave. One of a mod's that fails
// gives nothing either.
std::optional<Values> ask(const Table& screen, const Name& operation, const Values& arguments = {});
// The screen when this operation is ours, so that there is no need to ask; otherwise null.
Screen* ownScreen(const Table& screen, const Name& operation);
void drawScreen(const Table& screen);  // what a mod leaves set in the drawing state is undone

}  // namespace kirvane
