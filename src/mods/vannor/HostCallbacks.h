#pragma once
#include "base/Value.h"

namespace kirvane {

// The callbacks of `vannor`, such as `draw` and `keypressed`. They are the methods of the shell's face, shown to mods
// as plain functions, and one that a mod assigns holds for the whole process until `reset`. Main thread only.
struct HostCallbacks {
  static void lieOn(const Table& shellFace);

  static bool isOne(const Value& name);
  static Function get(const Value& name);  // absent where there is none
  // An absent one takes it away.
  static void set(const std::string& modId, const Value& name, const Function& callback);
  static void undo(const std::string& modId);
  static void reset();
};

}  // namespace kirvane
