#pragma once
#include <algorithm>
#include <vector>

#include "input/GamepadMap.h"

namespace kirvane {

// The player's own bindings over those that a controller has by itself. Whichever button they leave without any takes
// one that they have freed, for no screen shows those; where there is none, the own one that took its place doesn't
// count.
template <class Map>
Map laidOver(const Map& ours, Map own) {
  const auto has = [](const Map& map, Button button) {
    return std::ranges::any_of(map, [&](const auto& entry) { return entry.second == button; });
  };
  while (true) {
    Map laid = own;
    laid.insert(ours.begin(), ours.end());
    std::vector<Button*> freed;
    for (auto& [trigger, button] : laid)
      if (!own.contains(trigger) && has(own, button)) freed.push_back(&button);
    const auto bereft = std::ranges::find_if(ours, [&](const auto& entry) {
      if (has(laid, entry.second)) return false;
      if (freed.empty()) return true;
      *freed.back() = entry.second;
      freed.pop_back();
      return false;
    });
    if (bereft == ours.end()) return laid;
    own.erase(bereft->first);
  }
}

}  // namespace kirvane
