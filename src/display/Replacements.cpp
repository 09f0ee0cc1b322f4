/*
 * Calls a mod's function in place of a built-in method, bars it after an exception, and leaves
 * requests for the same method during the call to the built-in one.
 */
#include "display/Replacements.h"

#include "base/Logger.h"
#include "host/Graphics.h"

namespace kirvane {

bool Replacements::has(const Name& method) const {
  return object_.replaced(method) && !aside_.contains(method.text()) && !failed_.contains(method.text());
}

std::optional<Values> Replacements::call(const Name& method, const Values& arguments) try {
  if (!has(method)) return std::nullopt;
  // It may ask for something that is worked out from this very method.
  const SetAside meanwhile(*this, method);
  std::optional<Graphics::Scope> scope;
  if (Graphics::ready()) scope.emplace();
  return object_.face().call(method, arguments);
} catch (const std::exception& raised) {
  // The locals of the body are gone by now, so the drawing state is already restored.
  failed_.insert(method.text());
  Logger::error("a mod's %s failed: %s -- the built-in one takes over", method.text(), raised.what());
  return std::nullopt;
}

}  // namespace kirvane
