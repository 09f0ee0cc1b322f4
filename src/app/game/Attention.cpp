// The player turns away from the game or back to it, or a controller comes or goes.
#include "app/GameEvents.h"
#include "app/game/GameOwner.h"
#include "audio/ChipAudio.h"
#include "display/headset/OpenXR.h"
#include "host/system/Platform.h"
#include "mods/loader/Loader.h"
#include "services/diagnostics/SwitchDiagnostics.h"

namespace kirvane {

void GameOwner::focus(bool focused) {
  headset().interruptInput(*this);
  controls_.attend(focused);
  if (focused) saveSync_.resumed();
}

void GameOwner::visible(bool shown) {
  if (shown) return onResume();
  headset().interruptInput(*this);
  controls_.attend(false);
}

void GameOwner::onResume() {
  if (byMod("onResume"_n)) return;
  headset().interruptInput(*this);
  recoverInput("resume", {});
  saveSync_.resumed();
  if (Platform::isNX()) ChipAudio::stopMusic();  // it can outlive a suspend as a second stream
}

void GameOwner::joystickremoved(const Value& joystick) {
  recoverInput("joystickremoved", joystick);
  touchControls_.joystickremoved();
}

void GameOwner::recoverInput(const std::string& event, const Value& joystick) {
  if (byMod("recoverInput"_n, event, joystick)) return;
  controls_.attend(true);
  if (mods_) mods_->releaseModInput();
  SwitchDiagnostics& diagnostics = SwitchDiagnostics::shared();
  if (!diagnostics.isEnabled()) return;
  if (joystick.absent())
    diagnostics.onEvent("lifecycle", Table::make({{"event"_n, event}}));
  else
    diagnostics.onJoystickEvent(event, JoystickHandle::in(joystick));
}

}  // namespace kirvane
