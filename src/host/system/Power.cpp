#include "host/system/Power.h"

#include <SDL_power.h>

namespace kirvane {

PowerInfo PowerInfo::now() {
  constexpr const char* STATES[] = {"unknown", "battery", "nobattery", "charging", "charged"};  // as SDL numbers them
  int percent = -1;
  const SDL_PowerState state = SDL_GetPowerInfo(nullptr, &percent);
  return {STATES[state], percent < 0 ? std::nullopt : std::optional(percent)};
}

}  // namespace kirvane
