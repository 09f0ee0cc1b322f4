/*
 * Holds the actions of pressed controls until the next run and tracks which deletion awaits its
 * second press. Both use the shared clock, and an ordinary action that runs disarms a pending
 * deletion.
 */
#include "launcher/ActionQueue.h"

#include <algorithm>

#include "base/Logger.h"

namespace kirvane::launcher {

void ActionQueue::queueAction(const std::string& key, Action fn, bool aside) {
  // A press at 1.0 blocks its key until 1.35. Repeats in between don't extend that.
  std::erase_if(actAt_, [&](const auto& last) { return now_ - last.second >= ACT_DEDUP; });
  if (fn && actAt_.emplace(key, now_).second) queue_.push_back({key, std::move(fn), aside});
}

void ActionQueue::runActions() {
  // Emptied first, so actions queued meanwhile wait for the next run.
  const std::vector<LauncherAction> batch = std::exchange(queue_, {});
  for (const LauncherAction& action : batch) {
    if (std::ranges::any_of(batch, [&](const auto& other) { return other.key.starts_with(action.key + "-"); }))
      continue;
    if (!action.aside && waits_.any()) continue;
    if (!action.aside) armed_.reset();
    notices_.beginStep();
    try {
      action.fn();
    } catch (const std::exception& failure) {
      Logger::error("launcher action error: %s", failure.what());
    }
  }
}

bool ActionQueue::pressDelete(const Target& target, const Action& commit) {
  const bool second = deleteArmed(target);
  armed_ = second ? std::nullopt : std::optional(target);
  armedAt_ = now_;
  if (second) commit();
  return second;
}

}  // namespace kirvane::launcher
