/*
 * Keeps which mod has assigned which callback, and shows the one in force on the shell's table,
 * where it covers the shell's own method. `lieOn` has to come first: it sets the shell and gathers
 * its methods, bound to it, for `get` to fall back on. `set`, `undo` and `reset` then change one
 * list and bring the shell into line with it.
 */
#include "mods/vannor/HostCallbacks.h"

#include <algorithm>

#include "base/BoundTo.h"
#include "base/ModCode.h"

namespace kirvane {

namespace {

// A mod may assign every one of them, though this host never calls those of the last line.
constexpr std::string_view CALLBACK_NAMES[] = {
    "update",        "draw",        "quit",           "lowmemory",        "keypressed",      "keyreleased",
    "textinput",     "mousemoved",  "mousepressed",   "mousereleased",    "wheelmoved",      "touchpressed",
    "touchreleased", "touchmoved",  "joystickadded",  "joystickremoved",  "joystickpressed", "joystickreleased",
    "joystickaxis",  "joystickhat", "gamepadpressed", "gamepadreleased",  "gamepadaxis",     "focus",
    "visible",       "resize",      "filedropped",    "directorydropped",  //
    "start",         "threaderror", "textedited",     "mousefocus",       "displayrotated",  "audiodevicechanged",
    "localechanged"};

struct CallbackState {
  Table shell;
  Table own = Table::make();  // the shell's methods, bound to it
  struct Assigned {
    std::string modId;
    Value name;
    Function callback;
  };
  std::vector<Assigned> assigned;  // the last one under a name counts
};

CallbackState& callbackState() {
  // Each thread has its own, so what is assigned on one is not seen on another.
  static thread_local CallbackState only;
  return only;
}

// Null means that nobody has assigned the name, while a pointer to an absent function means that a
// mod has silenced it. The pointer leads into the vector and holds only until that changes.
const Function* assignedCallback(const Value& name) {
  const auto& all = callbackState().assigned;
  const auto last = std::find_if(all.rbegin(), all.rend(), [&](const auto& each) { return each.name.is(name); });
  return last == all.rend() ? nullptr : &last->callback;
}

void showOnShell(const Value& name) {
  Table& shell = callbackState().shell;
  if (shell.absent()) return;
  const Function* callback = assignedCallback(name);
  // With the field gone, a look-up on the shell reaches the method in `__index` again.
  if (!callback) return shell.set(name, {});
  // It has the mod's own globals, so that its failures are known for the mod's. Who has assigned nil wants silence.
  const Function asMethod =
      Function::compile("local callback = ... return function(_, ...) if callback then return callback(...) end end",
                        "=callback", ModCode::globalsOf(*callback));
  // The chunk runs once, here, and gives back the wrapper, which drops the shell that comes as its
  // first argument.
  shell.set(name, ModCode::run(asMethod, {*callback})[0]);
}

// Names outside the list are not reached, so `set` should get only those that pass `isOne`.
void showAllOnShell() {
  for (const std::string_view name : CALLBACK_NAMES) showOnShell(name);
}

}  // namespace

void HostCallbacks::lieOn(const Table& shellFace) {
  callbackState() = {shellFace};
  // Read from `__index` and not from the shell itself, where assigned callbacks are shown.
  for (const auto& [name, method] : shellFace.meta().table("__index"_n).entries())
    callbackState().own.set(name, boundTo(shellFace, Function(method)));
}

bool HostCallbacks::isOne(const Value& name) {
  return std::ranges::count(CALLBACK_NAMES, name.text()) > 0;
}

Function HostCallbacks::get(const Value& name) {
  const Function* assigned = assignedCallback(name);
  return assigned ? *assigned : Function(callbackState().own.get(name));
}

void HostCallbacks::set(const std::string& modId, const Value& name, const Function& callback) {
  // The new one goes to the back even if the mod had one before. If A, B and again A assign
  // `draw`, A's counts, and undoing A brings B's back.
  std::erase_if(callbackState().assigned, [&](const auto& each) { return each.modId == modId && each.name.is(name); });
  callbackState().assigned.push_back({modId, name, callback});
  showOnShell(name);
}

void HostCallbacks::undo(const std::string& modId) {
  std::erase_if(callbackState().assigned, [&](const auto& each) { return each.modId == modId; });
  showAllOnShell();
}

void HostCallbacks::reset() {
  callbackState().assigned.clear();
  showAllOnShell();
}

}  // namespace kirvane
