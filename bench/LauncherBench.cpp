#include <benchmark/benchmark.h>

#include "app/LauncherMode.h"
#include "app/Shell.h"
#include "app/Start.h"
#include "launcher/view/View.h"
#include "support/Practice.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

// The shell with the launcher in it, in a window of its own.
class LauncherOnShow {
 public:
  explicit LauncherOnShow(Size size) {
    must(Window::open({.title = "bench", .size = size, .verticalSync = false}));
    must(GameVersion::readRevisions(Files::game()));
    chooseFirstScreen(shell_.emplace(Configuration{}));
  }
  ~LauncherOnShow() {
    shell_.reset();
    SyncEngine::forgetShared();
    Window::close();
  }

  launcher::Launcher& app() { return dynamic_cast<LauncherMode&>(*shell_->mode()).launcher(); }
  void frame() {
    shell_->update(1.0 / 60);
    Graphics::reset();
    Graphics::clear(BLACK);
    shell_->draw();
    Graphics::present();
  }

 private:
  std::optional<Shell> shell_;
};

// From no window to the pixels of the first picture, with all six editions imported. It must stay within 0.5 s.
void firstPicture(benchmark::State& state) {
  const TempGameFiles files;
  must(Files::game().mount(practice::cacheFolder(), "", Files::Order::last));
  for (auto _ : state) {
    LauncherOnShow launcher({1024, 768});
    launcher.frame();
    benchmark::DoNotOptimize(Graphics::readWindow());
    if (!launcher.app().roms.allReady()) return state.SkipWithError("an edition is not imported");
  }
}
BENCHMARK(firstPicture)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(1)->Repetitions(3);

// Update and draw of the mods tab while the wheel turns, without the graphics card's share. It must stay within 2 ms.
void frameWithAThousandMods(benchmark::State& state) {
  constexpr size_t MODS = 1000;
  // Mesa's thread would hoard the vertices of every order that is dropped, and the bench would measure page faults.
  const TempVariable withoutPixels("GALLIUM_NOOP", "true"), withoutThread("GALLIUM_THREAD", "0");
  TempGameFiles files;
  for (size_t number = 0; number < MODS; number++) {
    files.saves.put(formatText("mods/m%d/main.lua", number), "return function() end");
    files.saves.put(formatText("mods/m%d/manifest.json", number),
                    formatText(R"({"id": "m%d", "name": "Lanterns %d", "version": "1.0.0", "entry": "main.lua",
                                   "description": "Adds a little something to every town and road."})",
                               number, number));
  }
  LauncherOnShow launcher({1920, 1080});
  launcher.app().tabs.show("mods");
  launcher.frame();  // lists them, and makes the fonts
  if (launcher.app().mods.rows().size() != MODS) return state.SkipWithError("not every mod is listed");
  for (auto _ : state) {
    launcher.app().handle(event::WheelMoved{0, -1});
    launcher.frame();
  }
}
BENCHMARK(frameWithAThousandMods)->Unit(benchmark::kMillisecond)->Iterations(1500);

}  // namespace
}  // namespace kirvane
