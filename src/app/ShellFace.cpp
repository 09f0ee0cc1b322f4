// The shell's callbacks, which older mods replace through `vannor`.

#include "app/Shell.h"
#include "base/Method.h"
#include "input/EventCalls.h"

namespace kirvane {

// Makes one entry of the table below. Calling `name` on the shell turns the given values into an
// event and sends it through handle, the same way as one from the run loop. The lambda keeps its
// own copy of the name, because it outlives this call.
static std::pair<Name, ObjectClass::Method> eventCallback(const Name& name) {
  return {name, [name](Object& shell, const Values& given) {
            // Values that make no event are dropped without an error. The cast relies on this
            // table belonging to Shell objects alone.
            if (const auto event = eventFor(name.text(), given)) static_cast<Shell&>(shell).handle(*event);
            return Values{};
          }};
}

// The names don't all lead to the public method of the same name. `update` runs advance, so a
// mod's call moves the mode on but doesn't count the quit chord or look for launch intents again.
// `quit` runs holdsQuitBack, which does its built-in work just while mayQuit has quitWaits_ set.
const ObjectClass& Shell::type() {
  // Built on the first call in each thread and kept until that thread ends, so the reference stays
  // valid that long.
  static thread_local const ObjectClass shown{{"update"_n,
                                               [](Object& shell, const Values& given) {
                                                 // A mod can't turn time back: -0.5 becomes 0.0,
                                                 // while 0.016 goes through as it is.
                                                 static_cast<Shell&>(shell).advance(std::max(given[0].finite(), 0.0));
                                                 return Values{};
                                               }},
                                              {"draw"_n, method(&Shell::draw)},
                                              {"quit"_n, method(&Shell::holdsQuitBack)},
                                              eventCallback("keypressed"_n),
                                              eventCallback("keyreleased"_n),
                                              eventCallback("textinput"_n),
                                              eventCallback("mousepressed"_n),
                                              eventCallback("mousereleased"_n),
                                              eventCallback("mousemoved"_n),
                                              eventCallback("wheelmoved"_n),
                                              eventCallback("touchpressed"_n),
                                              eventCallback("touchmoved"_n),
                                              eventCallback("touchreleased"_n),
                                              eventCallback("gamepadpressed"_n),
                                              eventCallback("gamepadreleased"_n),
                                              eventCallback("gamepadaxis"_n),
                                              eventCallback("joystickpressed"_n),
                                              eventCallback("joystickreleased"_n),
                                              eventCallback("joystickaxis"_n),
                                              eventCallback("joystickhat"_n),
                                              eventCallback("joystickadded"_n),
                                              eventCallback("joystickremoved"_n),
                                              eventCallback("focus"_n),
                                              eventCallback("visible"_n),
                                              eventCallback("resize"_n),
                                              eventCallback("lowmemory"_n),
                                              eventCallback("filedropped"_n),
                                              eventCallback("directorydropped"_n)};
  return shown;
}

}  // namespace kirvane
