#pragma once
#include "base/Value.h"

namespace kirvane {

// Tells whose a function is. Mod code is known by its global names, which all code of one mod shares and no other has.
//
// Mod code is called through Function and Table, and there its failures end: a plain call logs one with the mod's id
// and answers nothing, so that it costs the mod its turn and never the game. What ours raises comes out as Error.
struct ModCode {
  // For who puts something in a failure's place, and who calls on a mod's behalf. Raises Error, whosever code it is.
  static Values run(const Function& function, const Values& arguments);
  // Code of ours as a callback. Any other Function may be one that mods are handed, and that they pass on as a callback
  // of their own: when it fails there, that counts as theirs.
  static Function ours(Function::Native native);

  static bool isOurs(const Function& function);  // a callback of ours, or one made by `boundTo`
  static Table ourGlobals();                     // for code in the mod language that only passes on to ours

  static void claim(const Function& chunk, const std::string& modId);
  static Table globalsOf(const Function& function);
  // "[id] ", for the start of a line in the log; empty for a function that is no mod's.
  static std::string tagOf(const Function& function);
  static std::string caller();  // the mod whose code has called ours; empty for none
};

}  // namespace kirvane
