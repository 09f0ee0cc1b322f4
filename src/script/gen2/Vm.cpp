// The life of a run: its start, its waits and its end.
#include "script/gen2/Vm.h"

#include "base/Fiber.h"
#include "base/ForAWhile.h"
#include "base/Logger.h"
#include "base/Tables.h"
#include "hooks/Runtime.h"
#include "script/AwaitedAnswer.h"

namespace kirvane::gen2 {

// Carries each script in a fiber of its own, so that a row can wait for an answer while the game
// goes on. begin() sets up a Run and drive() steps it until it waits or is done. A wait is left by
// an answer, from a hook's `done`, resume() or update(), which leads back to drive(). A callback
// is stacked on the run it interrupts through `outer`, and end() puts the interrupted state back.
// All ways out, whether done, raised, abandoned or closed, pass through end().
struct Vm::Run : std::enable_shared_from_this<Run> {
  Table machine;  // so that the collector never deletes one whose run waits
  std::unique_ptr<Fiber> fiber;
  // Points at a local of wait(), on the fiber's own stack, so it means something only while that
  // wait lasts.
  const AwaitedAnswer* awaited = nullptr;
  Service cleanUp{{}};
  int calls = 0;
  bool over = false;

  // Of a callback: what it interrupts, and that one's fields.
  bool isCallback = false;
  std::shared_ptr<Run> outer;
  // In the order of VmState::OF_ONE_RUN: begin() fills it and end() reads it back by position.
  Values outerFields;

  // `over` must be asked first, since release() may have emptied `fiber`. A running fiber is
  // refused, so an answer given from inside the run does not resume it a second time.
  bool mayGoOn() const { return !over && !fiber->running() && (!awaited || awaited->answer()); }
  // One that is running ends itself, at its next row or wait: whoever gives it up has work of their own to finish.
  void release() {
    if (fiber && !fiber->running()) fiber.reset();
  }
};

namespace {

// update() looks at waitLeft before waitSfx, so a count left over from one wait would cut short
// the next.
void forgetWait(VmState state) {
  state.pending({});
  state.waitLeft({});
  state.waitSfx(false);
  state.waitSfxLeft({});
}

Table requestOf(const char* kind, std::initializer_list<std::pair<Name, Value>> fields = {}) {
  return with(Table::make(fields), {{"kind"_n, kind}});
}

}  // namespace

Table Vm::listOf(const Value& script) const {
  return script.kind() == Kind::text ? state().scripts().table(script) : Table(script);
}

bool Vm::running() const {
  return byMod<bool>("running"_n).value_or(run_ != nullptr);
}

bool Vm::start(const Value& script) {
  if (const auto started = byMod<bool>("start"_n, script)) return *started;
  const auto run = begin(script, false);
  drive(run);
  return run != nullptr;
}

bool Vm::runDeferred() {
  if (const auto started = byMod<bool>("runDeferred"_n)) return *started;
  const auto run = beginDeferred();
  drive(run);
  return run != nullptr;
}

// The field is emptied first, so that the script can defer another one without being repeated
// itself. After an aborted run the deferred script is dropped.
std::shared_ptr<Vm::Run> Vm::beginDeferred() {
  const Value script = state().deferred();
  state().deferred({});
  return state().aborted() ? nullptr : begin(script, false);
}

std::shared_ptr<Vm::Run> Vm::begin(const Value& script, bool callback) {
  const Table rows = listOf(script);
  if (closed_ || rows.absent() || (run_ && !callback)) return nullptr;
  VmState state = this->state();
  const auto run = std::make_shared<Run>();
  run->machine = state;
  run->fiber = std::make_unique<Fiber>([this, rows] { runRows(rows); });
  run->isCallback = callback;
  run->outer = std::exchange(run_, run);
  // A callback saves these fields before the lines below overwrite them. A plain run has nothing
  // to give back and starts from cleared results.
  if (callback) {
    for (const Name& field : VmState::OF_ONE_RUN) run->outerFields.push_back(state.get(field));
  } else {
    state.scriptVar(0);
    state.justBattled(false);
    state.battleOutcome({});
    state.winLossTexts(false);
  }
  forgetWait(state);
  state.busy(true);
  state.aborted(false);
  state.ctx({});
  state.ctxKey(script);
  state.ctxKind(callback ? "callback" : "script");
  try {
    if (Runtime::wants("script.started"_n)) Runtime::emit("script.started"_n, Table::make({{"ctx"_n, scriptCtx()}}));
  } catch (const std::exception&) {
    // The run is already in run_ and marked busy; without this the machine would refuse every
    // later start.
    fail(*run);
    throw;
  }
  return run;
}

// Deferred scripts follow from this loop, so that a chain of them takes no stack.
void Vm::drive(std::shared_ptr<Run> run) {
  // `run` is held by value because end() lets go of run_. The comparison keeps an outer run still
  // while a callback is on top of it, even if its answer has come.
  while (run && run == run_ && run->mayGoOn()) {
    step(*run);
    // Either the run was ended from within, or it waits, and its answer will call drive() again.
    if (run->over || !run->fiber->done()) return;
    end(*run, !state().aborted());
    run = beginDeferred();
  }
}

void Vm::step(Run& run) {
  try {
    const ForAWhile<Run*> executing(executing_, &run);
    run.fiber->resume();
  } catch (const std::exception&) {
    fail(run);
    throw;
  }
  // A run given up while its fiber was running could not be released then; now the fiber has
  // stopped.
  if (run.over) run.release();
}

void Vm::fail(Run& run) {
  if (run.over) return;
  // A callback that fails leaves the deferred script to the run around it.
  if (!run.isCallback) state().deferred({});
  end(run, false);
}

void Vm::end(Run& run, bool completed) {
  VmState state = this->state();
  // Set before any foreign code is called, so that an answer given during the clean-up cannot move
  // this run on. A plain run also leaves run_ here, which lets a hook at its end start another
  // script.
  run.over = true;
  run.release();
  if (!run.isCallback) {
    run_ = nullptr;
    state.busy(false);
    forgetWait(state);
  }
  try {
    std::exchange(run.cleanUp, Service({}))();
    emitScriptEnded(completed);
  } catch (const std::exception& error) {
    Logger::error("gen2 script: a hook failed at the end of a run: %s", error.what());
  }
  // The clean-up or a hook may have closed the machine, and then run_ is no longer this callback
  // and nothing is restored.
  if (!run.isCallback || run_.get() != &run) return;
  for (size_t at = 0; const Name& field : VmState::OF_ONE_RUN) state.set(field, run.outerFields[at++]);
  run_ = run.outer;
}

bool Vm::runCallback(const Value& script) {
  if (const auto finished = byMod<bool>("runCallback"_n, script)) return *finished;
  const auto run = begin(script, true);
  // A hook told of the start may already have closed the machine.
  if (!run || run->over) return false;
  step(*run);
  if (run->over) return false;
  // Noted before end(), which takes the request away with the restored fields.
  if (!run->fiber->done()) noteBlockedCallback(script, state().pending());
  const bool finished = run->fiber->done() && !state().aborted();
  end(*run, finished);
  // What the outer run waits for may have come meanwhile.
  if (run_ && !run_->isCallback && run_->awaited) drive(run_);
  return finished;
}

void Vm::noteBlockedCallback(const Value& script, const Table& request) {
  const std::string name = script.text("(rows)");
  Table ledger = state().blockedCallbacks();
  if (!ledger.get(Value(name)).absent()) return;
  const Value kind = request.get("kind"_n);
  ledger.set(Value(name), kind.absent() ? Value(true) : kind);
  Logger::warn("gen2 map callback '%s' blocked on '%s'; abandoned", name, kind.text("?"));
}

// closed_ is set first, so that hook() gives nothing and begin() refuses while the runs end. They
// end from the innermost outwards, each made the current one for its own end().
void Vm::close() {
  if (std::exchange(closed_, true)) return;
  VmState state = this->state();
  for (auto run = run_; run; run = run->outer)
    if (!run->over) {
      run_ = run;
      end(*run, false);
    }
  run_ = nullptr;
  state.busy(false);
  state.deferred({});
  state.specials({});
}

// The run whose row is being carried out. One that was given up meanwhile ends here.
Vm::Run& Vm::ownRun() const {
  if (Fiber::ends()) throw RunEnded{};
  if (!executing_) throw Error("this is possible only in a running script");
  if (!executing_->over) return *executing_;
  executing_->fiber.reset();
  throw RunEnded{};
}

void Vm::runList(const Value& script) {
  Run& run = ownRun();
  // With 32 calls open the next one is refused. Nothing is raised: the aborted mark makes drive()
  // end the run as not completed.
  if (run.calls >= MOST_NESTED_CALLS) {
    Logger::error("gen2 script: calls nest deeper than %d at '%s'; the run is ended", MOST_NESTED_CALLS,
                  script.text("(rows)"));
    return state().aborted(true);
  }
  const ForAWhile<int> deeper(run.calls, run.calls + 1);
  runRows(listOf(script));
}

void Vm::whenRunEnds(const Service& cleanUp) {
  ownRun().cleanUp = cleanUp;
}

// Finds what the constructor stored: "showText" is kept as "showTextFn", while onFlagsChanged
// keeps its plain key.
Service Vm::hook(const Name& name) const {
  const std::string key = name.text();
  if (closed_) return Service({});
  return Service(face().get(Value(key == VmHooks::onFlagsChanged.text() ? key : key + "Fn")));
}

// The work is begun from inside the run, so an answer that comes at once needs no wait and takes no stack.
Values Vm::wait(Run& run, const Table& request, const Begin& begin) {
  // An answer does not drive a callback, because runCallback() steps it just once and then
  // abandons it.
  const AwaitedAnswer awaited([this, &run](const Values&) {
    if (!run.isCallback) drive(run.shared_from_this());
  });
  // In place before `begin` is called, so that a resume() from inside the hook finds something to
  // answer.
  const ForAWhile<const AwaitedAnswer*> waiting(run.awaited, &awaited);
  state().pending(request);
  if (begin) begin(awaited.callback());
  // The hook may have closed the machine; the run must then unwind instead of waiting.
  endIfGivenUp();
  if (!awaited.answer()) Fiber::wait();
  forgetWait(state());
  return awaited.answer().value_or(Values{});
}

// In a callback the work is never begun, so no answer comes and the run is abandoned at the wait.
// block() does begin it.
Values Vm::await(const Table& request, const Begin& begin) {
  Run& run = ownRun();
  return wait(run, request, run.isCallback ? nullptr : begin);
}

Values Vm::block(const Begin& begin) {
  return wait(ownRun(), requestOf("specialwait"), begin);
}

Value Vm::ask(const Name& name, const char* kind, std::initializer_list<std::pair<Name, Value>> fields,
              const Value& whenFailed) {
  const Service service = hook(name);
  if (!service) return {};
  // The hook gets the field values in their order and `done` last: for a menu that is header,
  // style, done. If it cannot be begun, whenFailed is the answer.
  return await(requestOf(kind, fields), [&](const Function& done) {
    Values arguments;
    for (const auto& field : fields) arguments.push_back(field.second);
    arguments.push_back(done);
    if (!service.begins(arguments)) done({whenFailed});
  })[0];
}

void Vm::resume(const Values& answer) {
  if (byMod("resume"_n, answer)) return;
  if (run_ && run_->awaited) run_->awaited->give(answer);
}

void Vm::waitFrames(double frames) {
  // Written as a negation so that a NaN is turned away too.
  if (byMod("waitFrames"_n, frames) || !(frames > 0)) return;
  Run& run = ownRun();
  state().waitLeft(frames);
  wait(run, requestOf("wait", {{"frames"_n, frames}}), nullptr);
}

void Vm::pauseFrames(double length) {
  if (!byMod("pauseFrames"_n, length)) waitFrames(pauseLength(length));
}

void Vm::waitForSounds() {
  Run& run = ownRun();
  state().waitSfx(true);
  state().waitSfxLeft(LONGEST_SOUND_WAIT);
  wait(run, requestOf("waitsfx"), nullptr);
}

bool Vm::yesOrNo() {
  return ask(VmHooks::yesorno, "yesorno").truthy();
}

int Vm::menuChoice(const Value& header, const char* style) {
  const Value choice = ask(VmHooks::openMenu, "menu", {{"header"_n, header}, {"style"_n, style}});
  return Value(choice.numeric().value_or(0)).integer();
}

void Vm::update() {
  if (byMod("update"_n) || !run_) return;
  VmState state = this->state();
  // A wait of 3 frames goes 3, 2, 1 and resumes in the third update; 2.5 also takes three.
  if (const double left = state.waitLeft().number(); left > 0) {
    state.waitLeft(left - 1);
    if (left <= 1) resume();
  } else if (state.waitSfx()) {
    // Held here because the hook may close the machine and empty run_, while fail() still needs
    // the run.
    const auto run = run_;
    bool quiet = true;
    try {
      if (const Service ask = hook(VmHooks::waitSfx)) quiet = ask().truthy();
    } catch (const std::exception&) {
      fail(*run);
      throw;
    }
    // Counts from 180, so a sound that does not fall silent holds the script for 180 updates at
    // most. Without the hook `quiet` stays true and the first update resumes.
    const double patience = state.waitSfxLeft().number(LONGEST_SOUND_WAIT) - 1;
    state.waitSfxLeft(patience);
    if (quiet || patience <= 0) resume();
  }
}

}  // namespace kirvane::gen2
