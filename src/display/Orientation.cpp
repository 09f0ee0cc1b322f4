/*
 * Maps the stored orientation to what the system understands and asks for it. A stored value is
 * first normalized to a name of MODES, whose position picks the row of TURNINGS with its label,
 * hint and Android request. The settings entry calls applyOptions both when options are applied
 * and when the player steps through them.
 */
#include "display/Orientation.h"

#include "core/Ladder.h"
#include "core/Strings.h"
#include "display/headset/OpenXR.h"
#include "host/Environment.h"
#include "host/system/NativeHost.h"
#include "host/system/Sensors.h"
#include "save/Setting.h"

namespace kirvane {
namespace {

struct Turning {
  const char *label, *hint;
  int androidRequest;  // the variants that respect the player's own rotation lock
};
// The rows must keep the order of Orientation::MODES, since turningOf looks up by position:
// "landscape" is at index 2 and so gets the third row.
constexpr std::array<Turning, 4> TURNINGS{{{"AUTO", "", 13},
                                           {"PORTRAIT", "Portrait", 1},
                                           {"LANDSCAPE", "LandscapeLeft LandscapeRight", 11},
                                           {"REVERSE LANDSCAPE", "LandscapeRight", 8}}};

const Turning& turningOf(const Value& stored) {
  return TURNINGS[std::ranges::find(Orientation::MODES, Orientation::normalize(stored)) - Orientation::MODES.begin()];
}

const ActsOnSettings ORIENTATION{
    {.keys = {"orientation"_n},
     .apply = Orientation::applyOptions,
     .stepped = [](const Table& options, Game*) { Orientation::applyOptions(options); },
     .steps = {[](const Value& stored) { return Strings::get(Orientation::modeLabel(stored)); }, Orientation::cycle},
     .offered = [] { return isPhoneSystem(operatingSystem()); }}};

}  // namespace

std::string_view Orientation::normalize(const Value& stored) {
  return nameOn(MODES, stored);
}

std::string Orientation::modeLabel(const Value& stored) {
  return turningOf(stored).label;
}

std::string_view Orientation::cycle(const Value& stored, int direction) {
  return nextOn(MODES, stored, direction);
}

bool Orientation::canTurn() {
  return isPhoneSystem(operatingSystem()) && !headset().isQuestBuild();
}

bool Orientation::apply(const Value& stored) {
  if (!canTurn()) return false;
  const Turning& turning = turningOf(stored);
  // The hint goes first on both systems and is all that iOS needs. Elsewhere the native host must
  // take the request too; when it lacks the function, refuses or throws, the answer is false.
  hintOrientations(turning.hint);
  if (operatingSystem() == std::string_view("iOS")) return true;
  // A fullscreen window of Android never reads the hint again.
  try {
    return nativeHost().setRequestedOrientation && nativeHost().setRequestedOrientation(turning.androidRequest);
  } catch (const std::exception&) {
    return false;
  }
}

}  // namespace kirvane
