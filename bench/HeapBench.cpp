// What it costs that records live in the script heap, and that mods may step in.
#include <benchmark/benchmark.h>

#include "hooks/HookBus.h"
#include "hooks/Runtime.h"
#include "input/Input.h"

namespace kirvane {
namespace {

void fieldRead(benchmark::State& state) {
  const Table monster = Table::make({{"hp"_n, 20}});
  for (auto _ : state) benchmark::DoNotOptimize(monster.get("hp"_n).integer());
}
BENCHMARK(fieldRead);

void fieldWrite(benchmark::State& state) {
  Table monster = Table::make();
  for (auto _ : state) monster.set("hp"_n, 20);
}
BENCHMARK(fieldWrite);

void recordOutOfAList(benchmark::State& state) {
  const Table party = Table::list({Table::make()});
  for (auto _ : state) benchmark::DoNotOptimize(party.table(1));
}
BENCHMARK(recordOutOfAList);

// As a call site does it. The link is on this hook, or on another.
void hookCall(benchmark::State& state, const char* hooked) {
  const auto hooks = std::make_shared<HookBus>();
  hooks->wrap(hooked, Function::compile("local next = ... return next() + 1", "=mod"));
  Runtime::install(nullptr, hooks, {});
  const auto builtIn = [](const Values& given) { return given; };
  for (auto _ : state)
    benchmark::DoNotOptimize(Runtime::wantsHook("exp.gain"_n) ? Runtime::call("exp.gain"_n, builtIn, {5})[0].integer()
                                                              : 5);
  Runtime::reset();
}
BENCHMARK_CAPTURE(hookCall, withoutAMod, "another.hook");
BENCHMARK_CAPTURE(hookCall, withAMod, "exp.gain");

// A question that screens ask several times in each step.
void methodCall(benchmark::State& state, const char* mod) {
  const Input input;
  Function::compile(mod, "=mod")({input.face()});
  for (auto _ : state) benchmark::DoNotOptimize(input.wasPressed(Button::a));
}
BENCHMARK_CAPTURE(methodCall, withoutAMod, "");
BENCHMARK_CAPTURE(methodCall, withAMod,
                  "local input = ... local own = input.wasPressed function input.wasPressed(...) return own(...) end");

}  // namespace
}  // namespace kirvane
