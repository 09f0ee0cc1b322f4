/*
 * Runs a hook while keeping what the built-in behaviour last gave, so that a misfit or failing
 * answer can be replaced without a second run.
 */
#include "hooks/AskMods.h"

#include "base/SparseLog.h"
#include "hooks/ModTag.h"
#include "hooks/Runtime.h"

namespace kirvane {

Values askMods(const Name& hook, const Function::Native& builtIn, const Values& arguments,
               const std::function<bool(const Values&)>& fits) {
  std::optional<Values> own;
  try {
    Values answer = Runtime::call(
        hook, [&](const Values& given) { return *(own = builtIn(given)); }, arguments);
    if (!fits || fits(answer)) return answer;
    SparseLog::warn("%shook %s answered %s; the built-in answer counts", ModTag::hook(hook), hook.text(),
                    answer[0].shown());
  } catch (const std::exception& failure) {
    SparseLog::warn("%shook %s failed on what a mod handed on: %s", ModTag::hook(hook), hook.text(), failure.what());
  }
  // The kept result may stem from arguments that a mod has changed, so it must fit too; otherwise
  // the built-in runs on the original ones.
  return own && (!fits || fits(*own)) ? *own : builtIn(arguments);
}

}  // namespace kirvane
