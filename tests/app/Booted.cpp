/*
 * Runs a whole shell within the test process. The constructor clears what may be left from an
 * earlier test, such as waiting events and the shared save state, and builds the table of globals
 * that every lua() call shares. boot() installs the fixture's buses and then starts the shell,
 * which frames(), key() and picture() work on, so one of boot() and play() has to come before
 * them.
 */
#include "app/Booted.h"

#include "base/ModCode.h"
#include "core/FixedStep.h"
#include "hooks/Runtime.h"
#include "host/Files.h"
#include "render/color/PaletteFX.h"
#include "save/OptionsFile.h"
#include "support/Practice.h"
#include "support/TestWindow.h"

namespace kirvane {

Booted::Booted() {
  TestWindow::open();
  while (nextEvent()) continue;
  SaveState::shared().reset();
  EXPECT_TRUE(Files::game().mount(practice::cacheFolder(), "", Files::Order::last));
  EXPECT_TRUE(OptionsFile().save(Table::make({{"performance"_n, "high"}})));
  // A name that is not in this table is looked up among the usual globals, while what a test
  // assigns stays in the table.
  globals_.meta(Table::make({{"__index"_n, globalNames()}}));
  globals_.set("hook"_n, Function([this](const Values& given) { return Values{hooks_->wrap(given[0], given[1])}; }));
  globals_.set("on"_n, Function([this](const Values& given) { return Values{events_->on(given[0], given[1])}; }));
  lua(R"(
    all = {}
    function tell(...)
      local words = {...}
      for at = 1, select('#', ...) do words[at] = tostring(words[at]) end
      table.insert(all, table.concat(words, ' '))
    end
    function push(screen) game.stack:push(screen) return screen end
    on('game.ready', function(event) game = event.game end))");
}

Booted::~Booted() {
  // The buses and globals are declared below the shell and would be destroyed before it, so it has
  // to end here.
  shell.reset();
  PaletteFX::applyOptions({});  // others compare pictures
}

void Booted::boot(const Configuration& configuration, const std::string& edition, const std::string& cartId) {
  // The old shell is gone before the next is made. The buses stay the same, so the constructor's
  // listener sets `game` at each boot.
  shell.reset();
  Runtime::install(events_, hooks_, Table::make());
  shell.emplace(configuration).bootGame(*GameVersion::info(edition), cartId);
}

void Booted::play() {
  boot();
  lua("game:startNewGame({intro = false})");
  frames(1);
}

Value Booted::lua(const std::string& source) {
  return ModCode::run(Function::compile(source, "=test", globals_), {})[0];
}

std::string Booted::told() {
  return lua("local text = table.concat(all, '; ') all = {} return text").text();
}

void Booted::frames(int count) {
  while (count-- > 0) shell->update(FixedStep::STEP);
}

void Booted::key(const std::string& key) {
  shell->handle(event::KeyPressed{key});
  shell->handle(event::KeyReleased{key});
}

void Booted::deliverEvents() {
  while (const auto event = nextEvent()) shell->handle(*event);
}

PixelData Booted::picture(Size window) {
  return TestWindow::frame(window, [this] { shell->draw(); });
}

Table Booted::storedOptions() const {
  return OptionsFile().load();
}

}  // namespace kirvane
