#pragma once
#include "base/Object.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

// Object::byMod for a method that draws: what the mod leaves set in the drawing state is undone, also before ours takes
// over from one that has failed.
template <class... Given>
bool drawnByMod(const Object& object, const Name& method, const Given&... given) {
  if (!object.replaced(method)) return false;
  const Graphics::Scope scope;
  return object.byMod(method, given...);
}

}  // namespace kirvane
