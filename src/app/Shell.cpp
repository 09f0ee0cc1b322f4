/*
 * Passes events, time and drawing to the one active mode, and asks the mods first, who may answer
 * in its place. A mode may bring in its successor from inside its own call, so handle, advance and
 * draw hold it by a local shared_ptr until that call returns. A quit goes through mayQuit, where
 * quitting_ and quitWaits_ help decide between ending the process and going back to the launcher.
 */
#include "app/Shell.h"

#include <cstdio>

#include "app/ControllerLog.h"
#include "app/GameMode.h"
#include "app/HeadsetFrames.h"
#include "app/HostDisplay.h"
#include "app/LauncherMode.h"
#include "audio/ChipAudio.h"
#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Logger.h"
#include "base/text/Ascii.h"
#include "core/Strings.h"
#include "core/Version.h"
#include "display/Console.h"
#include "display/Orientation.h"
#include "hooks/AskMods.h"
#include "host/Clock.h"
#include "host/Files.h"
#include "host/SystemEnd.h"
#include "host/graphics/DrawnByMod.h"
#include "host/sound/Sound.h"
#include "host/system/HostShell.h"
#include "host/system/NativeHost.h"
#include "host/system/Platform.h"
#include "import/CacheContract.h"
#include "import/RomImporter.h"
#include "input/EventCalls.h"
#include "mods/installed/LauncherMods.h"
#include "mods/vannor/HostCallbacks.h"
#include "online/launch/OnlineRuntime.h"
#include "save/OptionsFile.h"
#include "services/diagnostics/ClientDiagnostics.h"
#include "services/diagnostics/SwitchDiagnostics.h"

namespace kirvane {

static void suspendAudio() {
  ChipAudio::setSuspended(true);
  Sound::onDeviceReset();
}

static void resetAudio() {
  SoundOutput::reopen();
  ChipAudio::setSuspended(false);
  Music::onDeviceReset();
  Sound::onDeviceReset();
}

// Or the screen would turn freely until a game applies its options.
static void lockOrientation() {
  if (Orientation::canTurn()) Orientation::applyOptions(OptionsFile().load());
}

Shell::Shell(Configuration configuration) : Object(type()), configuration_(std::move(configuration)) {
  HostCallbacks::lieOn(face());
  lockOrientation();
}

void Shell::enter(std::unique_ptr<Mode> mode) {
  mode_ = std::move(mode);
}

void Shell::bootGame(const EditionRecord& edition, const std::string& cartId) {
  parked_.reset();
  // Mods run while the game is made and can call the shell. The mode that is being left must not hear of that.
  auto left = std::exchange(mode_, nullptr);
  try {
    enter(std::make_unique<GameMode>(*this, edition, cartId));
  } catch (...) {
    // A failed boot puts the mode that was left back in its place, so whoever catches the error
    // still has a screen to show.
    mode_ = std::move(left);
    throw;
  }
}

void Shell::openLauncher(const std::string& pendingTab) {
  if (mode_ && mode_->isGame()) online::OnlineRuntime::finish();
  // The old mode is let go before its successor is made. bootGame keeps it longer, for the case
  // that the boot fails.
  mode_.reset();
  Strings::load(Table::make({{"strings"_n, LauncherMods::translationStrings()}}));
  Window::setTitle(Version::title());
  lockOrientation();
  enter(std::make_unique<LauncherMode>(*this, pendingTab));
}

void Shell::openTool(std::unique_ptr<Mode> tool) {
  // Needs an active mode, for mode_ isn't checked here. It is parked while it is still the active
  // one.
  mode_->park();
  parked_ = std::exchange(mode_, std::move(tool));
}

void Shell::closeTool() {
  if (!parked_) return;
  // The move leaves parked_ null, so a second call returns at once and launchIntent is open again.
  mode_ = std::move(parked_);
  mode_->resume();
}

void Shell::launchIntent(std::string_view id) {
  // Case and outer spaces of the id don't matter. The result can be null, so offers has to turn
  // that down before isReady dereferences it.
  const EditionRecord* edition = GameVersion::info(lowerCase(trimmed(id)));
  // A tool may hold work that isn't saved.
  if (parked_ || !games_.offers(edition) || !CacheContract::isReady(*edition)) return;
  if (mode_ && mode_->isGame()) {
    if (edition == &GameVersion::active()) return;
    openLauncher();
  }
  bootGame(*edition);
}

void Shell::end(int status) {
  // Set before the quit is queued, so that mayQuit lets it through without asking the mode or the
  // mods.
  quitting_ = true;
  pushEvent(event::Quit{status});
}

void Shell::handle(const Event& event) {
  if (const auto call = callFor(event); call && byMod(call->name, call->arguments)) return;
  logControllerEvent(event);
  if (std::holds_alternative<event::AudioSuspend>(event)) return suspendAudio();
  if (std::holds_alternative<event::AudioReset>(event)) return resetAudio();
  if (takenByHeadset(event, mode_.get())) return;
  if (const auto mode = mode_) mode->handle(event);
}

void Shell::update(double seconds) {
  ClientDiagnostics::shared().update();
  // Stands outside advance, so a mod that replaces `update` doesn't keep the chord from being
  // counted. Unlike end, this quit leaves quitting_ as it is, so the mode and the mods may still
  // be asked.
  if (emergencyQuit_.due(EmergencyQuit::chordHeld(), seconds)) {
    std::puts("[EMERGENCY QUIT] Quit chord held for 5 seconds.");
    pushEvent(event::Quit{});
  }
  HostDisplay::update(seconds);
  SwitchDiagnostics::shared().maybeFlush(false, monotonicSeconds());
  // Comes before advance, so a game started here can have its first update in this same frame.
  if (const auto asked = nativeHost().takeLaunchIntent ? nativeHost().takeLaunchIntent() : std::nullopt)
    launchIntent(*asked);
  NxDisplay::sync();
  advance(seconds);
}

void Shell::advance(double seconds) {
  if (byMod("update"_n, seconds)) return;
  if (const auto mode = mode_) mode->update(seconds);
}

void Shell::draw() {
  if (drawnByMod(*this, "draw"_n)) return;
  const auto mode = mode_;
  if (!mode || !mode->beginHeadsetFrame()) return;
  HostDisplay::beginFrame(*mode);
  mode->draw();
  HostDisplay::endFrame(*mode);
  mode->submitHeadsetFrame();
}

bool Shell::closesToLauncher() const {
  // In a run that isn't scripted, a desktop game opened from the launcher gives true, and one
  // started straight from the launch options gives false. On mobile both give true. This is the
  // answer mods start from.
  const bool builtIn =
      mode_ && mode_->isGame() && !configuration_.scripted() && (!launchedIntoGame || Platform::detect().mobile);
  return askMods("core.quit_to_launcher"_n, [=](const Values&) { return Values{builtIn}; }, {})[0].truthy();
}

bool Shell::mayQuit(const event::Quit& quit) {
  const bool bySystem = takeSystemEnd();
  if (!quitting_ && mode_ && mode_->holdsQuitBack()) return false;
  // Once the process is on its way out mods are not asked again, or one could catch the restart for ever.
  if (std::exchange(quitting_, true) || quit.restart) return true;
  quitWaits_ = !bySystem;  // who ends the process doesn't want the launcher in its place
  const bool heldBack = holdsQuitBack();
  // A mod may have answered without using the flag up, and a later call of `quit` must find it
  // false.
  quitWaits_ = false;
  return !heldBack;
}

bool Shell::holdsQuitBack() {
  if (const auto answer = byMod<bool>("quit"_n)) return *answer;
  // The exchange uses the flag up, so what follows runs at most once for a quit, however often a
  // mod calls `quit`.
  if (!std::exchange(quitWaits_, false) || !closesToLauncher()) return false;
  if (Platform::detect().mobile) {
    openLauncher();
    // The process lives on, so the next quit has to be asked about anew.
    quitting_ = false;
    return true;
  }
  if (auto marked = Files::game().write(RELAUNCH_MARKER, "1"); !marked)
    Logger::warn("could not write %s: %s", RELAUNCH_MARKER, marked.message());
  // Runs even when the marker couldn't be written. quitting_ stays true, so the quit that follows
  // isn't held back again.
  HostShell::restart();
  return true;
}

}  // namespace kirvane
