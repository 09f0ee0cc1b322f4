/*
 * Boots one game, advances and draws it, and ends its session when the mode goes. In ordinary play
 * an update passes the frame's own seconds through the hook runtime; with a driver or autopilot it
 * runs fixed steps instead and ignores those seconds. Both ways reach the game through its face.
 * The headset is asked for input first, and when it holds the update back, neither way runs.
 */
#include "app/GameMode.h"

#include <cstdio>

#include "app/HeadsetFrames.h"
#include "app/Shell.h"
#include "app/gen1/Gen1Game.h"
#include "app/gen2/Game2.h"
#include "core/GameSpeed.h"
#include "core/Version.h"
#include "display/headset/OpenXR.h"
#include "hooks/Runtime.h"
#include "host/sound/Sound.h"
#include "services/diagnostics/SwitchDiagnostics.h"

namespace kirvane {

static void bootLog(const char* message) {
  std::printf("QuestBoot: %s\n", message);
  std::fflush(stdout);
}

static GameOwner* makeGame(const EditionRecord& edition, const Configuration& configuration) {
  const bool developer = configuration.developer && !configuration.packaged;
  if (edition.generation == 2) return new gen2::Game2(developer, configuration.straightIntoWorld);
  return new Gen1Game(developer, configuration.autopilot);
}

// Also runs when the constructor's body raises, for instance out of `load`, because `game_` is
// already complete by then. The session has to end while the object still exists.
void GameMode::EndSession::operator()(GameOwner* game) const {
  endGameSession(*game);
  delete game;
}

GameMode::GameMode(Shell& shell, const EditionRecord& edition, const std::string& cartId)
    : shell_(shell),
      session_(edition),
      cart_(cartId, edition.id),
      game_(makeGame(edition, shell.configuration())),
      events_(*game_, shell.configuration().mouseTouch) {
  const Configuration& configuration = shell.configuration();
  SwitchDiagnostics::shared().probeAssets(GameVersion::active());
  Window::setTitle(Version::title());
  // Comes before `load`, so that the load already runs under it.
  if (configuration.driver) FrameDriver::fixLuckAndTime();
  bootLog(edition.generation == 2 ? "Gen 2 core loaded; initializing Orvo" : "Gen 1 core loaded; initializing Oxa");
  game_->load(session_.data());
  bootLog("game initialized");
  headset().init();
  if (configuration.driver) driver_.emplace(*configuration.driver);
  // Must precede the speed choice below, since `isDriven` looks at both optionals. A second
  // generation game gets no autopilot, so this setting alone leaves it undriven.
  if (configuration.autopilot && game_->generation() == 1) autopilot_.emplace();
  // A driven run is made faster by whole updates. The game's own fast-forward would multiply with that.
  if (const auto speed = isDriven() ? 1 : configuration.speedOverride) game_->face().set("speedOverride"_n, *speed);
}

void GameMode::update(double seconds) {
  game_->forgetEnded();
  if (!takeHeadsetInput(*game_, seconds)) return;
  if (isDriven()) return drive();
  // The arguments are the face and the seconds, so `given[1]` is the time as it arrives here, not
  // necessarily the value passed in below.
  const auto builtIn = [game = game_->face()](const Values& given) { return game.call("update"_n, {given[1]}); };
  Runtime::call("core.update"_n, builtIn, {game_->face(), seconds});
}

void GameMode::drive() {
  const int iterations = GameSpeed::clamp(shell_.configuration().speedOverride.value_or(0));
  for (int i = 0; i < iterations; i++) {
    // The autopilot is asked before the driver, and both before the step. Either can end the run,
    // and then the remaining iterations are dropped.
    if (autopilot_ && !autopilot_->update(game_->input())) return shell_.end(0);
    if (const auto status = driver_ ? driver_->resume(game_->face()) : std::nullopt) return shell_.end(*status);
    game_->face().call("update"_n, {FixedStep::STEP});
    // Mixes as much sound as the step just took, so that sound keeps to game time however fast the
    // steps follow each other.
    SoundOutput::mix(static_cast<int>(std::lround(SoundData::RATE * FixedStep::STEP)));
  }
}

void GameMode::draw() {
  Table game = game_->face();
  game.call("draw"_n, {});
  const Value path = game.get("capturePath"_n);
  if (path.absent()) return;
  // Cleared whether or not a capture follows, so one request serves one frame.
  game.set("capturePath"_n, {});
  // It may lie anywhere on the machine, so a mod in ordinary play gets no file by it.
  if (isDriven() && path.kind() == Kind::text) FrameDriver::capture(path.text());
}

bool GameMode::beginHeadsetFrame() {
  // `beginFrame` is called on every build, but its refusal stops the drawing only on a Quest
  // build. Elsewhere the window is still drawn.
  return headset().beginFrame() || !headset().isQuestBuild();
}

void GameMode::submitHeadsetFrame() {
  submitGameFrame(*game_);
}

}  // namespace kirvane
