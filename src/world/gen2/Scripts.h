#pragma once
#include <deque>

#include "script/gen2/Vm.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// One row of a script that the world writes itself.
Table scriptRow(const char* op, std::initializer_list<std::pair<Name, Value>> operands = {});

// The world's one script machine, and the scripts that wait for it. A world that only shows a map has no machine: then
// nothing starts.
class Scripts {
 public:
  explicit Scripts(World& world) : world_(world) {}
  void open();  // makes the machine
  void close();
  Vm* vm() const { return vm_ ? vm_->operator->() : nullptr; }
  VmState state() const { return vm_ ? vm()->state() : VmState(Table::make()); }

  bool busy() const;  // from a script's start until it has been tidied up after
  bool running() const { return vm_ && vm()->running(); }
  bool start(const Value& script);  // a key or rows; false while another runs
  bool startStandard(const std::string& label);
  void queue(const Value& script);  // for the next moment at which the player is free
  bool anyQueued() const { return !queued_.empty(); }
  bool startQueued();
  void runCallbacks(const char* kind);  // the map's: "MAPCALLBACK_NEWMAP" and the like
  void update();

  // For a hook that is no wait of the machine's: keeps its script back while something is seen. Not a map's callback.
  void hold(int frames);

 private:
  World& world_;
  std::optional<Held<Vm>> vm_;
  std::deque<Value> queued_;
};

}  // namespace kirvane::gen2
