#include <benchmark/benchmark.h>

#include <thread>

#include "audio/ChipAudio.h"
#include "audio/Music.h"
#include "audio/MusicWorker.h"
#include "audio/Sound.h"
#include "audio/chip/ChipSynth.h"
#include "host/sound/Sound.h"
#include "support/Practice.h"

namespace kirvane {
namespace {

constexpr const char* BUSIEST_SONG = "Music_Title";

// Four channels on one core. It must be at least 200 times faster than it plays.
void synthesizeSong(benchmark::State& state) {
  const Table data = practice::dataset();
  const Table song = data.table("audio"_n).table("songs"_n).table(Value(BUSIEST_SONG));
  chip::Engine engine = ChipAudio::synth().newEngine(data, song);
  for (auto _ : state) benchmark::DoNotOptimize(engine.render({}, MusicWorker::BUFFER_FRAMES));
  state.counters["times real time"] = {static_cast<double>(MusicWorker::BUFFER_FRAMES) / chip::SAMPLE_RATE,
                                       benchmark::Counter::kIsIterationInvariantRate};
}
BENCHMARK(synthesizeSong)->Unit(benchmark::kMicrosecond);

// Ten minutes from the worker through the mixer, at thirty times their pace. Every sample must be the one that the
// synthesizer gives when asked directly: a gap would shift all that follow.
void tenMinutesThroughTheThread(benchmark::State& state) {
  constexpr int TICKS = 10 * 60 * 60;
  constexpr std::chrono::microseconds TICK(1'000'000 / 60 / 30);
  constexpr double MUSIC_VOLUME = 0.7, ROUNDING = 2;
  const Table data = practice::dataset();
  SoundOutput::openByHand();
  ChipAudio::startWorker();
  int ticksAmiss = 0;
  for (auto _ : state) {
    const Table song = data.table("audio"_n).table("songs"_n).table(Value(BUSIEST_SONG));
    chip::Engine direct = ChipAudio::synth().newEngine(data, song);
    Music::play(data, BUSIEST_SONG);
    while (ChipAudio::awaitingFirstBuffer()) Music::update(data);
    const auto start = std::chrono::steady_clock::now();
    for (int tick = 0; tick < TICKS; tick++) {
      std::this_thread::sleep_until(start + tick * TICK);
      Music::update(data);
      const SoundData heard = SoundOutput::mix(chip::FRAME_SAMPLES),
                      meant = direct.render({}, chip::FRAME_SAMPLES).mono;
      ticksAmiss += !std::ranges::equal(heard.samples(), meant.samples(), [](int one, int other) {
        return std::abs(one - other * MUSIC_VOLUME) <= ROUNDING;
      });
    }
    Music::stop();
  }
  ChipAudio::shutdown();
  SoundOutput::close();
  state.counters["ticks amiss"] = ticksAmiss;
  if (ticksAmiss > 0) state.SkipWithError("the music had a gap");
}
BENCHMARK(tenMinutesThroughTheThread)->Unit(benchmark::kSecond)->Iterations(1)->UseRealTime();

// What a fast-forwarded text box asks for on every step.
void restartEffect(benchmark::State& state) {
  const Table data = practice::dataset();
  SoundOutput::openByHand();
  for (auto _ : state) benchmark::DoNotOptimize(Sound::play(data, "Press_AB").isPlaying());
  SoundOutput::close();
}
BENCHMARK(restartEffect)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace kirvane
