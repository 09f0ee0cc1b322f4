// A save of 1 MiB is encoded, written and verified within 20 ms, not counting the wait for the disk.
#include <benchmark/benchmark.h>

#include "base/text/SaveSerializer.h"
#include "kirvane/Kirvane.h"
#include "save/ProgressFile.h"

namespace kirvane {
namespace {

constexpr size_t SIZE = 1024 * 1024;

Table largeSave() {
  const Table data = *SaveSerializer::decode(
      R"(return {kirvane = {SPRIGGLE = {level1Moves = {"BUMP", "GROWL", "LEAF_FLICK", "GLARE_DOWN"}}}})",
      {.allowArray = true});
  Table save = Table::make({{"player"_n, Table::make()}});
  while (SaveSerializer::encode(save).size() < SIZE) {
    Table box = Table::make();
    for (int level = 1; level <= 20; level++) box.append(Kirvane::make(data, "SPRIGGLE", level));
    save.ensure("boxes"_n).append(box);
  }
  return save;
}

void encodeOneMebibyte(benchmark::State& state) {
  const Table save = largeSave();
  for (auto _ : state) benchmark::DoNotOptimize(SaveSerializer::encode(save));
}
BENCHMARK(encodeOneMebibyte)->Unit(benchmark::kMillisecond);

void decodeOneMebibyte(benchmark::State& state) {
  const std::string text = SaveSerializer::encode(largeSave());
  for (auto _ : state) benchmark::DoNotOptimize(SaveSerializer::decode(text));
}
BENCHMARK(decodeOneMebibyte)->Unit(benchmark::kMillisecond);

// The whole recipe, over an earlier save that becomes the backup.
void saveOneMebibyte(benchmark::State& state) {
  MemoryStore files;
  SaveState run{&files};
  Save save(largeSave());
  for (auto _ : state) {
    save.money(save.money() + 1);
    if (!ProgressFile(run).save(save)) state.SkipWithError("the write failed");
  }
}
BENCHMARK(saveOneMebibyte)->Unit(benchmark::kMillisecond)->Iterations(20);  // each is a line of the log

}  // namespace
}  // namespace kirvane
