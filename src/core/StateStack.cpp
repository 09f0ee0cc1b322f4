/*
 * Keeps the screens in the face's `states` list and passes enter, exit, update and draw on to
 * them. Stack operations such as push, pop, update and draw ask byMod first and end there when it
 * answers. A mod's screen runs inside operate, which catches its error, marks the screen and
 * queues it in failedScreens. closeFailed works that queue off when push, update or draw begins
 * and again when push ends, so a failure does not shift the list under the loop that is drawing
 * it.
 */
#include "core/StateStack.h"

#include "base/ModCode.h"
#include "base/SparseLog.h"
#include "base/Tables.h"
#include "core/ModScreen.h"
#include "hooks/Runtime.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

const ObjectClass& Screen::type() {
  static thread_local const ObjectClass shown{{"enter"_n, method(&Screen::enter)},
                                              {"exit"_n, method(&Screen::exit)},
                                              {"update"_n, method(&Screen::update)},
                                              {"draw"_n, method(&Screen::draw)}};
  return shown;
}

bool flag(const Table& screen, const Name& name) {
  return screen.look(name).truthy();
}

std::optional<Values> ask(const Table& screen, const Name& operation, const Values& arguments) {
  // A field of this name that holds something other than a function counts as lacking.
  if (screen.look(operation).kind() != Kind::function) return std::nullopt;
  return screen.call(operation, arguments);
}

Screen* ownScreen(const Table& screen, const Name& operation) {
  auto* own = objectOf<Screen>(screen);
  // An operation that was replaced gives null even on a screen of ours, so that the caller goes
  // through the table and reaches the replacement.
  return own && !own->replaced(operation) ? own : nullptr;
}

static void leave(const Table& screen) {
  ask(screen, "exit"_n);
  // The event follows the exit, and its table is built only when somebody listens.
  if (Runtime::wants("screen.popped"_n)) Runtime::emit("screen.popped"_n, Table::make({{"state"_n, screen}}));
}

// Mods' screens that have failed and are still to be closed. One may have left the stack before it failed, and somebody
// waits for its end all the same.
static thread_local std::vector<Table> failedScreens;

// Has a screen enter, update or draw. One that a mod wrote has no operation of ours to take over.
static void operate(Table screen, const Name& operation, const Values& arguments = {}) {
  // An error in a screen of ours is not caught here and reaches the caller.
  if (objectOf<Screen>(screen)) return void(screen.call(operation, arguments));
  const Function theirs(screen.look(operation));
  // A marked screen does not run again until closeFailed has taken the mark off, so it is queued
  // once for each failure.
  if (theirs.absent() || screen.get(ModScreen::FAILED).truthy()) return;
  try {
    ModCode::run(theirs, argumentsOf(screen, arguments));
  } catch (const Error& failure) {
    SparseLog::error("%sa mod's screen failed in %s: %s -- it is closed", ModCode::tagOf(theirs), operation.text(),
                     failure.what());
    screen.set(ModScreen::FAILED, true);
    failedScreens.push_back(screen);
  }
}

static void closeFailed(StateStack& stack) {
  while (!failedScreens.empty()) {
    // Copied and taken off before anything is called: the calls below may append to the vector or
    // enter closeFailed again, which must not meet this screen a second time.
    Table screen = failedScreens.back();
    failedScreens.pop_back();
    // Without the mark the same table can be pushed and run again later.
    screen.set(ModScreen::FAILED, {});
    // A screen that had already left the stack gets no second exit or event.
    if (removeFrom(stack.states(), screen)) leave(screen);
    // The field holds a function up to here and that function's first result afterwards.
    screen.set(ModScreen::STAND_IN, Function(screen.get(ModScreen::STAND_IN))({screen})[0]);
  }
}

void drawScreen(const Table& screen) {
  if (Screen* own = ownScreen(screen, "draw"_n)) return own->draw();
  // Declared outside the condition so that it lasts until operate has returned. It stays empty
  // while there are no graphics to restore.
  std::optional<Graphics::Scope> scope;
  if (Graphics::ready()) scope.emplace();
  operate(screen, "draw"_n);
}

const ObjectClass& StateStack::type() {
  static thread_local const ObjectClass shown{{"init"_n, method(&StateStack::init)},
                                              {"push"_n,
                                               [](Object& stack, const Values& given) {
                                                 // Everything behind the screen goes to its enter:
                                                 // {screen, 3, 4} gives the arguments {3, 4}.
                                                 Values arguments(given.begin() + std::min<size_t>(given.size(), 1),
                                                                  given.end());
                                                 static_cast<StateStack&>(stack).push(Table(given[0]), arguments);
                                                 return Values{};
                                               }},
                                              {"pop"_n, method(&StateStack::pop)},
                                              {"remove"_n, method(&StateStack::remove)},
                                              {"top"_n, method(&StateStack::top)},
                                              {"clear"_n, method(&StateStack::clear)},
                                              {"update"_n, method(&StateStack::update)},
                                              {"draw"_n, method(&StateStack::draw)},
                                              {"renderVisible"_n, method(&StateStack::renderVisible)},
                                              {"visibleBase"_n, method(&StateStack::visibleBase)}};
  return shown;
}

StateStack::StateStack() : Object(type()) {
  init();
}

void StateStack::init() {
  failedScreens.clear();
  // A new table, not an emptied one: whoever still holds the old list keeps its contents.
  face().set("states"_n, Table::make());
}

void StateStack::push(const Table& screen, const Values& arguments) {
  if (byMod("push"_n, screen, arguments)) return;
  if (screen.absent()) throw Error("a screen is needed");
  closeFailed(*this);
  // On the list before enter runs, so that a screen which enter itself pushes comes to lie above
  // this one. The event of that inner screen then goes out first.
  states().append(screen);
  operate(screen, "enter"_n, arguments);
  if (Runtime::wants("screen.pushed"_n)) Runtime::emit("screen.pushed"_n, Table::make({{"state"_n, screen}}));
  // A screen that failed in enter is gone before push returns, and its popped event comes after
  // its pushed one.
  closeFailed(*this);
}

Table StateStack::pop() {
  if (const auto answer = byMod<Table>("pop"_n)) return *answer;
  // Taken off before leave, so that exit and the listeners find the stack without it.
  Table screen(states().remove(count()));
  if (!screen.absent()) leave(screen);
  return screen;
}

bool StateStack::remove(const Table& screen) {
  if (const auto answer = byMod<bool>("remove"_n, screen)) return *answer;
  Table list = states();
  // Searched from the top: a table that is on the stack twice loses its higher place. The loop
  // ends with the first match, so an exit that changes the list cannot disturb it.
  for (int i = list.length(); i >= 1; i--) {
    if (!list.get(i).is(screen)) continue;
    list.remove(i);
    leave(screen);
    return true;
  }
  return false;
}

Table StateStack::top() const {
  if (const auto answer = byMod<Table>("top"_n)) return *answer;
  const Table screens = states();
  return screens.table(screens.length());
}

void StateStack::clear() {
  if (byMod("clear"_n)) return;
  int most = 1000;
  // Counted anew each round, because an exit may push.
  while (const int highest = count()) {
    // After 1000 rounds the rest is dropped in one go: the list is copied and emptied, each screen
    // in the copy is told, and the last init discards whatever those exits have pushed, without
    // telling it.
    if (most-- == 0) {  // a mod opens another screen for each that leaves
      const std::vector<Table> others = recordsOf(states());
      init();
      for (const Table& other : others) leave(other);
      return init();
    }
    // Kept for the comparison after pop. The same height with the same table on top means that
    // nothing has left, and the entry is then removed here without asking, so that the loop gets
    // on.
    const Table screen = at(highest);
    pop();
    // A mod's pop may have refused.
    if (count() == highest && at(highest).is(screen)) leave(Table(states().remove(highest)));
  }
}

void StateStack::update(double step) {
  if (byMod("update"_n, step)) return;
  // Done before top is asked, so that the step goes to the screen below a failed one.
  closeFailed(*this);
  const Table screen = top();
  if (Screen* own = ownScreen(screen, "update"_n))
    own->update(step);
  else
    operate(screen, "update"_n, {step});
}

void StateStack::draw() {
  if (byMod("draw"_n)) return;
  closeFailed(*this);
  // The count is read each round, since a draw may take screens off.
  for (int i = visibleBase(); i <= count(); i++)
    if (const Table screen = at(i); renderVisible(screen)) drawScreen(screen);
}

bool StateStack::renderVisible(const Table& screen) const {
  if (const auto answer = byMod<bool>("renderVisible"_n, screen)) return *answer;
  if (screen.absent()) return false;
  if (!Runtime::wantsHook("screen.render_visible"_n)) return true;
  // What the hook's callers get when nobody objects.
  auto visible = [](const Values&) { return Values{true}; };
  // Compared with false itself, so a hook that gives no answer does not hide the screen.
  return !Runtime::call("screen.render_visible"_n, visible, {screen})[0].isFalse();
}

int StateStack::visibleBase() const {
  // A mod's answer of 0 or less becomes 1, the first index of the list.
  if (const auto base = byMod<int>("visibleBase"_n)) return std::max(*base, 1);
  // A hidden opaque screen covers nothing. With four screens of which 1 and 3 are opaque, drawing
  // starts at 3, or at 1 while 3 is hidden.
  for (int i = count(); i >= 1; i--) {
    Table screen = at(i);
    if (flag(screen, "isOpaque"_n) && renderVisible(screen)) return i;
  }
  // Also the answer for an empty stack, where the loop in draw then makes no round.
  return 1;
}

}  // namespace kirvane
