// What the shell, mods and drivers call on a game of either generation.
#include "app/game/GameOwner.h"
#include "app/game/Hotkeys.h"

namespace kirvane {

// Builds the table of operations by which a game is called through its face, each name leading to
// a method of the owner, its controls, its pointers or its hotkeys. `callWith` turns the arguments
// of a call into the parameters of the method. Hotkeys have an adapter of their own because they
// are reached through a virtual function, not a member that `by` could point to. The cast to
// `GameOwner` is unchecked, so the table fits only objects of that class.
template <class... Given>
static ObjectClass::Method byHotkeys(void (Hotkeys::*operation)(Given...)) {
  // Just the pointer to the operation is captured, by value, so the closure outlives this call.
  // The game comes in with each call, and its own hotkeys answer.
  return [=](Object& game, const Values& arguments) {
    return callWith<Given...>(
        arguments, [&](const auto&... given) { (static_cast<GameOwner&>(game).hotkeys().*operation)(given...); });
  };
}

// Being a member, this may name the private `controls_` and `pointers_`, which a free function
// could not.
const ObjectClass& GameOwner::type() {
  // These point to members of the class, not to the parts of one game, so one table can serve
  // several games.
  constexpr auto CONTROLS = &GameOwner::controls_;
  constexpr auto POINTERS = &GameOwner::pointers_;
  // Built at a thread's first call and kept until that thread ends. The names are what callers
  // use, so renaming one cuts them off; `Controls::gamepadpressed` itself calls "keypressed" and
  // "keyreleased" this way.
  static thread_local const ObjectClass shown{{"restartWithMods"_n, method(&GameOwner::restartWithMods)},
                                              {"adoptSave"_n, method(&GameOwner::adoptSave)},
                                              {"writeSave"_n, method(&GameOwner::writeSave)},
                                              {"writeOptions"_n, method(&GameOwner::writeOptions)},
                                              {"_cycleSpeed"_n, byHotkeys(&Hotkeys::cycleSpeed)},
                                              {"keypressed"_n, by(CONTROLS, &Controls::keypressed)},
                                              {"keyreleased"_n, by(CONTROLS, &Controls::keyreleased)},
                                              {"textinput"_n, by(CONTROLS, &Controls::textinput)},
                                              {"wheelmoved"_n, by(CONTROLS, &Controls::wheelmoved)},
                                              {"gamepadpressed"_n, by(CONTROLS, &Controls::gamepadpressed)},
                                              {"gamepadreleased"_n, by(CONTROLS, &Controls::gamepadreleased)},
                                              {"gamepadaxis"_n, by(CONTROLS, &Controls::gamepadaxis)},
                                              {"joystickpressed"_n, by(CONTROLS, &Controls::joystickpressed)},
                                              {"joystickreleased"_n, by(CONTROLS, &Controls::joystickreleased)},
                                              {"joystickaxis"_n, by(CONTROLS, &Controls::joystickaxis)},
                                              {"joystickhat"_n, by(CONTROLS, &Controls::joystickhat)},
                                              {"joystickadded"_n, method(&GameOwner::joystickadded)},
                                              {"joystickremoved"_n, method(&GameOwner::joystickremoved)},
                                              {"recoverInput"_n, method(&GameOwner::recoverInput)},
                                              {"onResume"_n, method(&GameOwner::onResume)},
                                              {"focus"_n, method(&GameOwner::focus)},
                                              {"visible"_n, method(&GameOwner::visible)},
                                              {"touchpressed"_n, by(POINTERS, &Pointers::touchpressed)},
                                              {"touchmoved"_n, by(POINTERS, &Pointers::touchmoved)},
                                              {"touchreleased"_n, by(POINTERS, &Pointers::touchreleased)},
                                              {"mousepressed"_n, by(POINTERS, &Pointers::mousepressed)},
                                              {"mousemoved"_n, by(POINTERS, &Pointers::mousemoved)},
                                              {"mousereleased"_n, by(POINTERS, &Pointers::mousereleased)},
                                              {"pointerEvent"_n, by(POINTERS, &Pointers::pointerEvent)},
                                              {"cancelPointers"_n, by(POINTERS, &Pointers::cancelPointers)}};
  // The reference is to this thread's own table and must not be kept beyond the thread.
  return shown;
}

}  // namespace kirvane
