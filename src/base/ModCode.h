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
  // A function that mods are given to call. When the engine finds it among a mod's callbacks, its failures are the
  // mod's.
  static Function offer(Function::Native native);

  // Native code, and what `boundTo` has made of it; but not what mods are offered.
  static bool isOurs(const Function& function);
  static Table ourGlobals();  // for code in the mod language that only passes on to ours

  static void claim(const Function& chunk, const std::string& modId);
  // "[id] ", for the start of a line in the log; empty for a function that is no mod's.
  static std::string tagOf(const Function& function);
  static std::string caller();  // the mod whose code has called ours; empty for none
};

}  // namespace kirvane
