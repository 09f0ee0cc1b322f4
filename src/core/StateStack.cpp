#include "core/StateStack.h"

#include "hooks/Runtime.h"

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
  Function function(screen.look(operation));
  if (function.absent()) return std::nullopt;
  Values all{screen};
  all.insert(all.end(), arguments.begin(), arguments.end());
  return function(all);
}

const ObjectClass& StateStack::type() {
  static thread_local const ObjectClass shown{{"init"_n, method(&StateStack::init)},
                                              {"push"_n,
                                               [](Object& stack, const Values& given) {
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
  face().set("states"_n, Table::make());
}

void StateStack::push(const Table& screen, const Values& arguments) {
  if (screen.absent()) throw Error("a screen is needed");
  states().append(screen);
  ask(screen, "enter"_n, arguments);
  if (Runtime::wants("screen.pushed"_n)) Runtime::emit("screen.pushed"_n, Table::make({{"state"_n, screen}}));
}

static void leave(const Table& screen) {
  ask(screen, "exit"_n);
  if (Runtime::wants("screen.popped"_n)) Runtime::emit("screen.popped"_n, Table::make({{"state"_n, screen}}));
}

Table StateStack::pop() {
  Table screen(states().remove(count()));
  if (!screen.absent()) leave(screen);
  return screen;
}

bool StateStack::remove(const Table& screen) {
  Table list = states();
  for (int i = list.length(); i >= 1; i--) {
    if (!list.get(i).is(screen)) continue;
    list.remove(i);
    leave(screen);
    return true;
  }
  return false;
}

Table StateStack::top() const {
  return at(count());
}

void StateStack::clear() {
  while (!top().absent()) pop();
}

// Our own screens are called directly, unless a mod has replaced the method.
void StateStack::update(double step) {
  Table screen = top();
  if (screen.absent()) return;
  auto* own = objectOf<Screen>(screen);
  if (own && !own->replaced("update"_n))
    own->update(step);
  else
    ask(screen, "update"_n, {step});
}

void StateStack::draw() {
  for (int i = visibleBase(); i <= count(); i++) {
    Table screen = at(i);
    if (!renderVisible(screen)) continue;
    auto* own = objectOf<Screen>(screen);
    if (own && !own->replaced("draw"_n))
      own->draw();
    else
      ask(screen, "draw"_n);
  }
}

bool StateStack::renderVisible(const Table& screen) const {
  if (screen.absent()) return false;
  if (!Runtime::wantsHook("screen.render_visible"_n)) return true;
  auto visible = [](const Values&) { return Values{true}; };
  return !Runtime::call("screen.render_visible"_n, visible, {screen})[0].isFalse();
}

int StateStack::visibleBase() const {
  for (int i = count(); i >= 1; i--) {
    Table screen = at(i);
    if (flag(screen, "isOpaque"_n) && renderVisible(screen)) return i;
  }
  return 1;
}

}  // namespace kirvane
