#pragma once
#include "script/ScriptRunner.h"

namespace kirvane {

class OverworldController;

// The overworld's runners: the one in the foreground with the scripts that wait for it, and those in the background.
class ScriptQueues {
 public:
  static constexpr int PARALLEL_SLOTS = 4;

  explicit ScriptQueues(OverworldController& world);
  ~ScriptQueues();
  ScriptRunner& runner() const { return *runner_.operator->(); }

  void queue(const Value& rowsOrName, const Table& extras);
  bool anyPending() const { return list("pendingScripts"_n).length() > 0; }
  void startPending();  // the first one, if the runner is idle

  void startParallel(const Value& rowsOrName, const Table& extras);
  void killParallel(const Table& runner);
  void updateParallel();
  void endParallel();  // all of them, with those that wait for a slot
  void endAll();

 private:
  Table list(const Name& name) const;
  Table entryFor(const Value& rowsOrName, const Table& extras) const;
  void fillSlots();

  OverworldController& world_;
  Held<ScriptRunner> runner_;
};

}  // namespace kirvane
