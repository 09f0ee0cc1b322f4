#pragma once
#include <deque>
#include <memory>

#include "base/Method.h"
#include "script/ScriptContext.h"

namespace kirvane {

class Fiber;

// Runs one script at a time, row by row, while the game goes on around the rows that wait. Made with Held::make. A run
// that fails is logged and ends; whoever started or resumed it notices nothing.
//
// A verb waits for a callback, for a number of steps or for a condition:
//
//   ctx.runner().await([&](const Function& done) { overworld.scriptMove(npc, Direction::up, 2, done); });
class ScriptRunner : public Object {
 public:
  ScriptRunner(const Table& game, const Table& overworld);

  // Runs until the first wait. The extras, such as `npc`, `source` and `onDone`, go into the context. Raises Error
  // while another run is going, its `onDone` included. Follows one that a listener of its start has run meanwhile.
  void run(const Table& rows, const Table& extras = {}, const Value& startRow = {});
  bool isRunning() const;
  bool isParallel() const { return face().get("parallel"_n).truthy(); }
  void update();  // once a logic step: counts `waitingFrames` down and polls `waitingCheck`
  // Ends the run where it is, without its callbacks. A run that waits holds its runner, so an owner calls this before
  // it lets go.
  void stop();

  unsigned failedRuns() const { return failedRuns_; }

  // The rows, as a part of the run that is going: for its verbs only, like the waits below.
  void exec(const Table& rows, const ScriptContext& ctx, const Value& startRow = {});
  Values yield();  // gives what `resume` is given
  void resume(const Values& given = {});
  // Begins something with a callback and waits for it. The callback counts once, and only for this run.
  Values await(const std::function<void(const Function& done)>& begin);
  Values awaitIf(const std::function<bool(const Function& done)>& begins);  // waits only when it has begun
  void waitFrames(double frames);
  void waitUntil(std::function<bool()> done);  // asked from the next update on

  // For a battle that the present row begins: {kind, map, script, pc, ...} as plain data, from which the run can be
  // begun anew. Absent when it can't: a row holds a callback, or `onDone` is not declared as `checkpointOnDone`.
  static constexpr const char* RELEASE_NPC = "release_npc";
  Table battleCheckpointOrigin(const Table& battle) const;
  bool isCheckpointBattle(const Table& battle) const;  // the one that the run waits for

  ScriptContext makeContext(const Table& extras) const;

 private:
  static const ObjectClass& type();
  void perform(const Table& rows, const ScriptContext& ctx, const Value& startRow);
  void needOwnRun() const;
  Value runRow(const Table& row, int number, const ScriptContext& ctx) const;
  void fail(const std::string& message);
  void poll();
  void rest();

  std::shared_ptr<Fiber> fiber_;
  std::deque<std::function<void()>> overtaken_;
  unsigned runs_ = 0;  // changes when a run begins or is stopped
  unsigned stops_ = 0;
  unsigned failedRuns_ = 0;
  Values handedOver_;
};

}  // namespace kirvane
