/*
 * Times the import of a cartridge dump for three editions, and the loading of the practice data
 * set. Imports work on temporary game files, and start only once the known revisions have been
 * read.
 */
#include <benchmark/benchmark.h>

#include "import/RomImporter.h"
#include "support/Practice.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

// From the dump's bytes to the marker on the disk. It must stay within 2 s.
void importCartridge(benchmark::State& state, const char* edition) {
  const TempGameFiles files(practice::packageFolder());
  if (auto known = GameVersion::readRevisions(Files::game()); !known)
    return state.SkipWithError(known.message().c_str());
  RomImporter importer;
  for (auto _ : state) {
    importer.startData(practice::cartridge(edition));
    importer.finish();
  }
  // One importer serves all rounds, and its state is looked at once, after the last.
  if (importer.card().workState == RomImporter::WorkState::error) state.SkipWithError(importer.card().detail.c_str());
}
// Measured by the clock on the wall, so time spent waiting counts too.
BENCHMARK_CAPTURE(importCartridge, oxa, "oxa")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(importCartridge, orvo, "orvo")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(importCartridge, belmire, "belmire")->Unit(benchmark::kMillisecond)->UseRealTime();

void loadDataset(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(practice::dataset());
}
BENCHMARK(loadDataset)->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace
}  // namespace kirvane
