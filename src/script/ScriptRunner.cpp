/*
 * Runs a script's rows in a fiber, so that a verb can wait in the middle of its own code. `run`
 * starts the fiber, `exec` goes from row to row, and a wait parks it in `yield` until `resume`,
 * called by a callback or by `update`. `runs_` rises with each start and each stop of a live run,
 * and code that has waited compares it to learn whether its run is still the current one. Each way
 * out passes through `rest`, which leaves the runner idle.
 */
#include "script/ScriptRunner.h"

#include <cmath>

#include "base/Fiber.h"
#include "base/Logger.h"
#include "base/Merge.h"
#include "base/ModCode.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "script/AwaitedAnswer.h"
#include "script/Commands.h"
#include "script/ScriptRows.h"

namespace kirvane {

namespace {

void tellEnded(const Value& ctx, bool completed) {
  if (Runtime::wants("script.ended"_n))
    Runtime::emit("script.ended"_n, Table::make({{"ctx"_n, ctx}, {"completed"_n, completed}}));
}

Value callVerb(const Function& verb, const Value& ctx, Values arguments) {
  arguments.insert(arguments.begin(), ctx);
  return ModCode::run(verb, arguments)[0];
}

Value callThroughMods(const Function& verb, const Value& ctx, const Value& name, const Values& arguments) {
  Table list = Table::make();
  for (size_t i = 0; i < arguments.size(); i++) list.set(static_cast<int>(i) + 1, arguments[i]);
  // Mods may pass on other arguments than they got, so the list is read back here. It has no
  // verb's name in front, hence the start at 1.
  auto builtIn = [verb](const Values& given) {
    return Values{callVerb(verb, given[0], ScriptRows::arguments(Table(given[2]), 1))};
  };
  return Runtime::call("script.command"_n, builtIn, {ctx, name, list})[0];
}

// What a verb returns decides the next row. After row 4, nothing leads to 5, the number 9 to 9,
// and the name of a label at row 2 to 2. The word `end` is tested before the labels, so a label of
// that name is never reached by it.
double nextRow(const Value& result, int row, const Table& labels) {
  if (result.kind() == Kind::number) return result.number();
  if (result.kind() != Kind::text) return row + 1;
  if (result.text() == "end") return Commands::HALT;
  const Value labelled = labels.get(result);
  if (labelled.absent()) throw Error(formatText("jump to missing label '%s' at row %d", result, row));
  return labelled.number();
}

}  // namespace

const ObjectClass& ScriptRunner::type() {
  static thread_local const ObjectClass shown{
      {"run"_n, method(&ScriptRunner::run)},
      {"isRunning"_n, method(&ScriptRunner::isRunning)},
      {"update"_n, method(&ScriptRunner::update)},
      {"yield"_n, method(&ScriptRunner::yield)},
      {"resume"_n, method(&ScriptRunner::resume)},
      {"makeContext"_n, method(&ScriptRunner::makeContext)},
      {"exec"_n, method(&ScriptRunner::exec)},
      {"battleCheckpointOrigin"_n, method(&ScriptRunner::battleCheckpointOrigin)},
      {"isCheckpointBattle"_n, method(&ScriptRunner::isCheckpointBattle)}};
  return shown;
}

ScriptRunner::ScriptRunner(const Table& game, const Table& overworld) : Object(type()) {
  face().set("game"_n, game);
  face().set("overworld"_n, overworld);
}

ScriptContext ScriptRunner::makeContext(const Table& extras) const {
  if (const auto answer = byMod<ScriptContext>("makeContext"_n, extras); answer && !answer->absent()) return *answer;
  const Table game = face().table("game"_n);
  ScriptContext ctx(Table::make({{"game"_n, game},
                                 {"overworld"_n, face().get("overworld"_n)},
                                 {"save"_n, game.get("save"_n)},
                                 {"runner"_n, face()}}));
  // The extras go on last, so a caller can replace even the game or the save of the context.
  Merge::layOver(ctx, extras);
  return ctx;
}

// A mod's answer is for those who ask. The runner itself goes by its fiber.
bool ScriptRunner::isRunning() const {
  return byMod<bool>("isRunning"_n).value_or(fiber_ || !overtaken_.empty());
}

void ScriptRunner::run(const Table& rows, const Table& extras, const Value& startRow) {
  if (byMod("run"_n, rows, extras, startRow)) return;
  if (fiber_) throw Error("script already running");
  const ScriptContext ctx = makeContext(extras);
  face().set("ctx"_n, ctx);
  // Remembered because listeners run in the middle of this method and may call `stop`, which has
  // to cancel this run as well.
  const unsigned stops = stops_;
  if (Runtime::wants("script.started"_n)) Runtime::emit("script.started"_n, Table::make({{"ctx"_n, ctx}}));
  if (stops_ != stops) return;  // a listener has begun another game
  // A listener may also have started a script of its own. The fiber is then taken, and this start
  // waits in `overtaken_` for `update`. The context is set again inside because the other run has
  // put its own there.
  const auto begin = [=, this] {
    face().set("ctx"_n, ctx);
    runs_++;
    fiber_ = std::make_shared<Fiber>([this, rows, ctx, startRow] { perform(rows, ctx, startRow); });
    face().set("co"_n, true);
    resume();
  };
  fiber_ ? overtaken_.push_back(begin) : begin();
}

void ScriptRunner::perform(const Table& rows, const ScriptContext& ctx, const Value& startRow) {
  const unsigned run = runs_;
  exec(rows, ctx, startRow);
  // A verb may have stopped the run, which has then been reported as ended. What follows a
  // completed script must not happen for it.
  if (runs_ != run) return;
  // The length is read again each time round, so functions that an earlier one appends are called
  // too. These and `onDone` still run inside the fiber, where starting another script with `run`
  // raises.
  for (int i = 1; i <= ctx.table("afterScript"_n).length(); i++)
    ModCode::run(Function(ctx.table("afterScript"_n).get(i)), {});
  if (const Value onDone = ctx.get("onDone"_n); onDone.truthy()) ModCode::run(Function(onDone), {});
  tellEnded(ctx, true);
}

// Waiting parks the fiber that is executing, so it has to be this runner's own.
void ScriptRunner::needOwnRun() const {
  if (!fiber_ || !fiber_->running()) throw Error("this is possible only in a verb of the running script");
}

void ScriptRunner::exec(const Table& rows, const ScriptContext& ctx, const Value& startRow) {
  if (byMod("exec"_n, rows, ctx, startRow)) return;
  needOwnRun();
  const unsigned run = runs_;
  const Table labels = ScriptRows::scanLabels(rows);
  face().set("script"_n, rows);
  // The condition is negated so that a NaN enters the loop and is refused by the check below, as 0
  // and 2.5 are. A row past the last one simply ends the script.
  for (double row = startRow.number(1); runs_ == run && !(row > rows.length());) {
    face().set("script"_n, rows);  // the last verb may have run rows of its own
    face().set("pc"_n, row);
    if (!(row >= 1) || row != std::floor(row)) throw Error("the script has no row " + Value(row).shown());
    const int number = static_cast<int>(row);
    row = nextRow(runRow(rows.table(number), number, ctx), number, labels);
  }
}

Value ScriptRunner::runRow(const Table& row, int number, const ScriptContext& ctx) const {
  const Value name = row.get(1);
  const Commands::Verb verb = Commands::resolve(face().table("game"_n).table("data"_n), name);
  if (verb.run.absent()) {
    // Only a strict source fails on an unknown verb. Otherwise the absent result lets `nextRow` go
    // on with the following row.
    if (ctx.source().get("strict"_n).truthy())
      throw Error(formatText("unknown command '%s' at row %d", name.shown(), number));
    Logger::warn("script: unknown command '%s' (skipped)", name.shown());
    return {};
  }
  if (verb.foreground && isParallel())
    throw Error(formatText("'%s' is a foreground command; illegal in a parallel script", name));
  const Values arguments = ScriptRows::arguments(row);
  if (Runtime::wantsHook("script.command"_n)) return callThroughMods(verb.run, ctx, name, arguments);
  return callVerb(verb.run, ctx, arguments);
}

Values ScriptRunner::yield() {
  if (auto resumedWith = byMod<Values>("yield"_n)) return std::move(*resumedWith);
  Fiber::wait();
  // Emptied as it is handed out, so the next wait doesn't receive old values.
  return std::exchange(handedOver_, {});
}

void ScriptRunner::resume(const Values& given) {
  if (byMod("resume"_n, given)) return;
  // A callback may come after the run has ended, and then there is nothing to wake. If the fiber
  // is still executing it can't be resumed from within, so a wait of one frame lets `update` do it
  // once the verb has yielded.
  if (!fiber_) return;
  // What the verb began was over before the verb could wait for it.
  if (fiber_->running()) return face().set("waitingFrames"_n, 1);
  const Table kept = face();
  // Code in the fiber may stop the run and drop `fiber_`. This copy keeps the fiber alive until it
  // returns, and shows afterwards whether it is still the current one, so an old run can't fail or
  // end a newer one.
  const auto fiber = fiber_;
  handedOver_ = given;
  try {
    fiber->resume();
  } catch (const std::exception& error) {
    if (fiber_ == fiber) fail(error.what());
  }
  if (fiber_ == fiber && fiber->done()) rest();
}

Values ScriptRunner::await(const std::function<void(const Function&)>& begin) {
  return awaitIf([&](const Function& done) {
    begin(done);
    return true;
  });
}

Values ScriptRunner::awaitIf(const std::function<bool(const Function&)>& begins) {
  needOwnRun();
  const AwaitedAnswer awaited([kept = face(), this, run = runs_](const Values& given) {
    // A callback left over from an earlier run must not wake the present one.
    if (run == runs_) resume(given);
  });
  if (!begins(awaited.callback())) return {};
  const Values resumedWith = yield();
  // An answer that came before the yield is taken from `awaited`, because the wake-up from
  // `update` then brings no values.
  return awaited.answer().value_or(resumedWith);
}

void ScriptRunner::waitFrames(double frames) {
  needOwnRun();
  face().set("waitingFrames"_n, frames);
  yield();
}

void ScriptRunner::waitUntil(std::function<bool()> done) {
  needOwnRun();
  // First asked by the next `update`, so even a condition that already holds waits until then.
  face().set("waitingCheck"_n, Function([done = std::move(done)](const Values&) { return Values{done()}; }));
  yield();
}

void ScriptRunner::update() {
  if (byMod("update"_n)) return;
  if (!fiber_ && !overtaken_.empty()) {
    // Taken off the queue before it is called, since the new run's code may change the queue.
    const auto begin = std::move(overtaken_.front());
    overtaken_.pop_front();
    return begin();
  }
  if (!fiber_) return;
  Table self = face();
  if (const Value frames = self.get("waitingFrames"_n); frames.truthy()) {
    const double left = frames.number() - 1;
    // Waiting 3 frames leaves 2, then 1, and the third update clears the field and resumes. It is
    // cleared first because the resumed verb may set a new wait.
    self.set("waitingFrames"_n, left > 0 ? Value(left) : Value());
    if (!(left > 0)) resume();
  }
  // The resume above may have ended the run, so the fiber is looked at again.
  if (fiber_) poll();
}

void ScriptRunner::poll() {
  const Function check(face().get("waitingCheck"_n));
  if (check.absent()) return;
  Values found;
  try {
    found = ModCode::run(check, {});
  } catch (const std::exception& error) {
    return fail(error.what());
  }
  if (!found[0].truthy()) return;
  // Cleared before resuming, or it would wipe out a check that the next verb sets. A second value
  // from the check becomes what the wait returns.
  face().set("waitingCheck"_n, {});
  resume({found[1]});
}

void ScriptRunner::fail(const std::string& message) {
  const ScriptContext ctx(face().get("ctx"_n));
  const Table source = ctx.source();
  const std::string whose = source.absent()
                                ? ""
                                : Strings::get(" [%s %s.%s]", source.get("modId"_n).text("engine"),
                                               source.get("mapId"_n).text("?"), source.get("hook"_n).text("?"));
  Logger::error("script error%s: %s", whose, message);
  Runtime::reportError(source.get("modId"_n), message);
  failedRuns_++;
  // The runner is idle before listeners hear of the end, so one of them can start the next script.
  rest();
  tellEnded(ctx, false);
}

void ScriptRunner::stop() {
  // Counted even when nothing runs, for a `run` that is still telling its listeners.
  stops_++;
  overtaken_.clear();
  if (!fiber_) return;
  // Makes callbacks of the old run go unheeded and lets `exec` leave its loop if a verb of that
  // run made this call.
  runs_++;
  rest();
  tellEnded(face().get("ctx"_n), false);
}

void ScriptRunner::rest() {
  for (const Name& field : {"co"_n, "waitingFrames"_n, "waitingCheck"_n}) face().set(field, {});
  handedOver_.clear();
  // `fiber_` is null before the fiber is released, so code that runs while it is torn down finds
  // no current fiber.
  std::exchange(fiber_, nullptr).reset();
}

}  // namespace kirvane
