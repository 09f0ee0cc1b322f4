/*
 * Asks SDL for the battery's state and turns its answer into texts and optional amounts.
 */
#include "host/system/Power.h"

#include <SDL_power.h>

namespace kirvane {

PowerInfo PowerInfo::now() {
  constexpr const char* STATES[] = {"unknown", "battery", "nobattery", "charging", "charged"};  // as SDL numbers them
  // Below zero means that SDL can't tell, which known() turns into nothing; 0 stays a real amount.
  int percent = -1, seconds = -1;
  const SDL_PowerState state = SDL_GetPowerInfo(&seconds, &percent);
  const auto known = [](int amount) { return amount < 0 ? std::nullopt : std::optional(amount); };
  return {STATES[state], known(percent), known(seconds)};
}

}  // namespace kirvane
