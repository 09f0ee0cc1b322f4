/*
 * Picks a performance tier and turns it into limits on optional drawing. applyOptions resolves the
 * stored name, with "auto" decided by the device, remembers the result as the live tier and
 * returns its caps. It limits nothing yet: the caller passes the caps to enforce once the other
 * options are live, or those would override them.
 */
#include "display/Performance.h"

#include "base/text/Ascii.h"
#include "core/Game.h"
#include "core/Ladder.h"
#include "core/Strings.h"
#include "display/DisplayOptions.h"
#include "display/ShaderFX.h"
#include "display/Tilt.h"
#include "host/Environment.h"
#include "save/Setting.h"

namespace kirvane {
namespace {

// A view that owns nothing, so whatever is put here must stay alive, as literals and the names in
// TIERS do.
std::string_view liveTier = "high";

const ActsOnSettings TIER{
    {.keys = {"performance"_n},  // put into force last of all
     .stepped =
         [](const Table&, Game* game) {
           if (game) game->applyOptions();
         },
     .steps = {[](const Value& stored) { return Strings::get(Performance::label(stored)); }, Performance::cycle}}};

}  // namespace

Performance::Device Performance::thisDevice() {
  return {operatingSystem(), armProcessor(), processorCount()};
}

std::string_view Performance::detect(const Device& device) {
  // Comes first, so an ARM Linux device is "low" with any number of processors. Elsewhere 2
  // processors give "balanced", and an unknown count of 0 doesn't count as few.
  if (device.arm && device.system == "Linux") return "low";  // a handheld
  const bool fewProcessors = device.processors > 0 && device.processors <= 2;
  return isPhoneSystem(device.system) || fewProcessors ? "balanced" : "high";
}

std::string_view Performance::normalize(const Value& stored) {
  return nameOn(TIERS, stored);
}

std::string_view Performance::resolve(const Value& stored) {
  const std::string_view chosen = normalize(stored);
  return chosen == "auto" ? detect() : chosen;
}

std::string Performance::label(const Value& stored) {
  return upperCase(normalize(stored));
}

std::string_view Performance::cycle(const Value& stored, int direction) {
  return nextOn(TIERS, stored, direction);
}

PerformanceCaps Performance::caps(const Value& stored) {
  const std::string_view resolved = resolve(stored);
  if (resolved == "low") return {.tilt = false, .survey = false, .shaderfx = std::nullopt, .fpsMax = 60};
  if (resolved == "balanced") return {.tilt = false, .shaderfx = std::nullopt};
  return {};
}

std::string_view Performance::tier() {
  return liveTier;
}

PerformanceCaps Performance::applyOptions(const Table& options) {
  liveTier = resolve(options.get("performance"_n));
  return caps(liveTier);
}

void Performance::enforce(const PerformanceCaps& caps) {
  // At once: a stored tilt was set a moment ago and has never been seen, so there is nothing to ease back from.
  if (!caps.tilt) Tilt::reset();
  if (!caps.shaderfx) ShaderFX::deactivate();
  Zoom::allowSurvey = caps.survey;
  // Negative offsets are zoomed out: -2 goes to 0, while 3 stays.
  if (!caps.survey) Zoom::offset = std::max(Zoom::offset, 0);
  // Only ever lowers the cap: under a limit of 60, 120 becomes 60 and 30 stays.
  if (caps.fpsMax && FrameCap::current() > *caps.fpsMax) FrameCap::apply(*caps.fpsMax);
}

}  // namespace kirvane
