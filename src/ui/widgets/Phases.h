#pragma once
#include <array>

#include "base/Value.h"

namespace kirvane {

// The phases of a screen, which mods read and write by name: a name for each value of the enum, in its order.
template <class Phase, size_t COUNT>
struct Phases {
  std::array<const char*, COUNT> names;

  const char* nameOf(Phase phase) const { return names[static_cast<size_t>(phase)]; }
  Phase named(const Value& name, Phase otherwise) const {
    const std::string text = name.text();
    for (size_t at = 0; at < COUNT; at++)
      if (text == names[at]) return static_cast<Phase>(at);
    return otherwise;
  }
};

}  // namespace kirvane
