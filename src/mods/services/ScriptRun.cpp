/*
 * Runs a script on a thread of its own and passes its outcome back through a shared channel.
 * `start` sets the deadline, then the worker compiles, runs and copies the answer in `carryOut`,
 * where exceptions become error outcomes. `poll` takes the outcome once, or reports the budget as
 * spent.
 */
#include "mods/services/ScriptRun.h"

#include "base/ClockLimit.h"
#include "base/ModCode.h"
#include "base/text/Format.h"
#include "host/Clock.h"
#include "host/Thread.h"
#include "mods/sandbox/Sandbox.h"

namespace kirvane {

namespace {

ScriptRun::Outcome failedWith(std::string why) {
  return {"error", {}, std::move(why)};
}

ScriptRun::Outcome carryOut(const ScriptRun::Script& script, double deadline) try {
  if (!script.source) return failedWith(script.source.message());
  const auto chunk = Sandbox::compile(*script.source, "@" + script.path, Sandbox::jobEnv(script.modId));
  if (!chunk) return failedWith(chunk.message());
  // A describing script is held to what is left of the budget after compiling, while a job runs
  // without a limit here and is merely given up by `poll`.
  const Values answer = script.describes ? callWithin(deadline - monotonicSeconds(), *chunk)
                                         : ModCode::run(*chunk, {script.argument.value()});
  auto result = PlainData::of(answer[0], script.describes ? PlainData::Code::leftOut : PlainData::Code::refused);
  const auto* refused = std::get_if<PlainData::Refused>(&result);
  if (!refused) return {"ok", std::get<PlainData>(std::move(result))};
  // Data that is merely too deep or oddly keyed ends as ok without a result.
  return refused->shapeOnly ? ScriptRun::Outcome{"ok"} : failedWith(refused->message);
} catch (const std::exception& failure) {
  return {"error", {}, failure.what(), monotonicSeconds() >= deadline};
}

}  // namespace

ScriptRun::ScriptRun(double seconds) : seconds_(seconds), deadline_(monotonicSeconds() + seconds) {}

std::unique_ptr<ScriptRun> ScriptRun::start(Script script, double seconds) {
  std::unique_ptr<ScriptRun> run(new ScriptRun(seconds));
  // The thread gets copies and a share of the channel, nothing of `run` itself, which may be gone
  // before the script ends.
  const bool begun =
      Thread::startUnwatched("mod job", [results = run->results_, script = std::move(script),
                                         deadline = run->deadline_] { results->push(carryOut(script, deadline)); });
  return begun ? std::move(run) : nullptr;
}

std::optional<ScriptRun::Outcome> ScriptRun::poll() {
  // Looks before checking the clock, so an outcome that is already there counts even past the
  // deadline.
  auto outcome = results_->pop();
  if (outcome || monotonicSeconds() <= deadline_) return outcome;
  return Outcome{"error", {}, formatText("job exceeded its %gs budget", seconds_), true};
}

}  // namespace kirvane
