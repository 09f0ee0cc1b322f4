/*
 * Brings one edition's session up and takes it down again, and ends what the process runs beside
 * it. A MountedSession makes its edition active and mounts the cache when it is built, and lets go
 * of them when it is destroyed. endGameSession and endProcess work through a fixed order of
 * endings, with steps wrapped in despiteFailure so that one that fails doesn't keep the next from
 * running.
 */
#include "app/Sessions.h"

#include "app/game/GameOwner.h"
#include "audio/ChipAudio.h"
#include "audio/Music.h"
#include "base/Logger.h"
#include "core/Assets.h"
#include "display/headset/OpenXR.h"
#include "display/second/SecondScreen.h"
#include "hooks/Runtime.h"
#include "host/net/Fetch.h"
#include "host/sound/Sound.h"
#include "import/CacheMounts.h"
#include "import/DatasetLoader.h"
#include "online/chat/ChatWorkers.h"
#include "online/launch/OnlineRuntime.h"
#include "save/SaveState.h"
#include "services/diagnostics/ClientDiagnostics.h"
#include "services/presence/DiscordPresence.h"
#include "sync/SyncEngine.h"

namespace kirvane {

MountedSession::MountedSession(const EditionRecord& edition) : edition_(GameVersion::set(edition.id)) {
  // When this throws the object was never built, so the destructor doesn't run.
  if (auto mounted = mountVersion(edition_); !mounted) throw Error(mounted.message());
}

MountedSession::~MountedSession() {
  Assets::releaseSession();
  unmountVersion(edition_);
  // The destructor's body runs before the members are destroyed, so data_ is still whole here.
  DatasetLoader::unloadGenerated(data_);
  Runtime::reset();
  SaveState::shared().endGame();
  // A flat file that was played becomes a slot when the launcher next looks, and not only in the next run.
  std::erase_if(SaveState::shared().slotInUse, [](const auto& scope) { return !scope.second; });
  Assets::installLoader();
}

void endGameSession(GameOwner& game) {
  despiteFailure("stopping the music", Music::stop);
  despiteFailure("stopping the sounds", SoundOutput::stopAll);
  despiteFailure("ending presence", [] { DiscordPresence::shared().shutdown(); });
  despiteFailure("ending the second screen", [] { SecondScreen::setEnabled(false); });
  // The game goes last, so the steps above still run while it exists.
  despiteFailure("ending the game", [&] { game.reset(); });
}

void endProcess() {
  despiteFailure("ending the headset's session", [] { headset().shutdown(); });
  online::OnlineRuntime::finish();
  despiteFailure("stopping the music's worker", ChipAudio::shutdown);
  despiteFailure("ending save sync", SyncEngine::forgetShared);
  despiteFailure("leaving the chat service", online::ChatWorkers::awaitLeaves);
  despiteFailure("stopping the transfers", Fetch::shutdown);
  despiteFailure("stopping the report's upload", [] { ClientDiagnostics::shared().shutdown(); });
}

// Catches just what derives from std::exception. Anything else that a step throws passes through
// and skips the caller's later steps.
void despiteFailure(const char* what, const std::function<void()>& step) {
  try {
    step();
  } catch (const std::exception& failure) {
    Logger::warn("%s failed: %s", what, failure.what());
  }
}

}  // namespace kirvane
