#pragma once
#include "base/Value.h"

namespace kirvane {

// One of our functions that mod code may call only for as long as this lives, so that it can refer to what lies on the
// stack. A mod may keep it: a later call raises `afterwards`, and no other run may call it. Much cheaper to make than a
// Function.
class LentFunction {
 public:
  LentFunction(Function::Native native, const Name& afterwards);
  ~LentFunction();
  LentFunction(const LentFunction&) = delete;
  // Calls the borrower with this function before the arguments. Raises Error.
  Values lendTo(const Function& borrower, const Values& arguments) const;

 private:
  friend bool isNative(lua_State* lua, int index);
  static int enterLent(lua_State* lua);
  Function::Native native_;
  Name afterwards_;
  const char* stack_;  // tells the run that lent it from others
  Value function_;
};

}  // namespace kirvane
