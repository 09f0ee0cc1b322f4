#pragma once
#include <map>

#include "launcher/Notices.h"
#include "launcher/Waits.h"

namespace kirvane::launcher {

// No control acts while it is drawn. It queues its action under its key, and the next update runs the batch. A control
// inside a row has the row's key, "-" and a word.
class ActionQueue {
 public:
  static constexpr double ACT_DEDUP = 0.35, CONFIRM_WINDOW = 4;
  ActionQueue(const double& clock, Notices& notices, const Waits& waits)
      : now_(clock), notices_(notices), waits_(waits) {}

  // `aside` is one that isn't yet the player's next step: a first press stays.
  void queueAction(const std::string& key, Action fn, bool aside = false);  // not twice within ACT_DEDUP
  // A row's action yields to that of a control inside it. One that raises doesn't stop the others; one that makes the
  // launcher wait does.
  void runActions();

  // Nothing here can be undone, so what deletes takes two presses, both of them `aside`.
  struct Target {
    std::string kind, id, scope;
    bool operator==(const Target&) const = default;
  };
  bool pressDelete(const Target& target, const Action& commit);              // true when this was the second
  bool pressedLast(const Target& target) const { return armed_ == target; }  // however long ago
  bool deleteArmed(const Target& target) const { return pressedLast(target) && now_ - armedAt_ <= CONFIRM_WINDOW; }

 private:
  struct LauncherAction {
    std::string key;
    Action fn;
    bool aside;
  };
  const double& now_;
  Notices& notices_;
  const Waits& waits_;
  std::vector<LauncherAction> queue_;
  std::map<std::string, double> actAt_;
  std::optional<Target> armed_;
  double armedAt_ = 0;
};

}  // namespace kirvane::launcher
