// A save of 1 MiB is encoded, written and verified within 20 ms, not counting the wait for the disk.
#include <benchmark/benchmark.h>

#include "base/SaveSerializer.h"
#include "kirvane/Kirvane.h"
#include "save/GuardedFile.h"

namespace kirvane {
namespace {

constexpr size_t SIZE = 1024 * 1024;

Table largeSave() {
  const Table data = *SaveSerializer::decode(
      R"(return {kirvane = {SPRIGGLE = {level1Moves = {"BUMP", "GROWL", "LEAF_FLICK", "GLARE_DOWN"}}}})",
      {.allowArray = true});
  Table save = Table::make();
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
  Table save = largeSave();
  for (auto _ : state) {
    save.set("playTime"_n, save.get("playTime"_n).integer() + 1);
    if (GuardedFile(files, "save.lua").write(*GuardedFile::encode(save), GuardedFile::Backup::previous))
      state.SkipWithError("the write failed");
  }
}
BENCHMARK(saveOneMebibyte)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kirvane
