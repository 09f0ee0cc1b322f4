#pragma once
#include "online/gen2/protocol/Starter.h"
#include "online/gen2/protocol/Wording.h"

namespace kirvane::gen2::wire {

Rule<int> starterSpecies(std::string failure);
Rule<bool> prologue(const std::string& label);  // true once the first monster is chosen

Starter readStarter(const Table& message, const std::string& label);
// The members of a message that say it, for one that keeps it as `starter`.
template <class S>
Schema<S> starterFields(const std::string& label) {
  return Schema<S>::open()
      .expect("starter_required"_n, anything)
      .expect("prologue"_n, anything)
      .expect("starter_choice"_n, anything)
      .across([=](S& into, const Table& message) { into.starter = readStarter(message, label); });
}

}  // namespace kirvane::gen2::wire
