#pragma once
#include <map>
#include <set>

#include "script/gen2/routines/RoutineContext.h"

namespace kirvane::gen2 {

// Where a script calls machine code of the cartridge, this finds what does its work here. No routine waits. One that
// answers nothing leaves the script variable as it was. The world keeps one, and serves the hook `callAsm` with it.
class CallAsm {
 public:
  using Answer = std::optional<int>;
  using Routine = std::function<Answer(RoutineContext&)>;
  static const std::map<std::string, Routine, std::less<>>& all();

  // By its label, else by its place in any edition; empty for none.
  static std::string nameFor(const std::string& label, int bank, int address);
  // A routine that fails answers nothing. Its first failure is logged.
  Answer run(RoutineContext& world, const std::string& name);
  Answer dispatch(RoutineContext& world, const std::string& label, int bank, int address) {
    return run(world, nameFor(label, bank, address));
  }

 private:
  std::set<std::string> failed_;
};

}  // namespace kirvane::gen2
