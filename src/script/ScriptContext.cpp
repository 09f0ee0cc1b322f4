/*
 * Fetches the engine's objects from a run's context. `needed` raises an Error that names the field
 * if it holds no such object, while `overworld` gives null, for verbs that can do without one.
 */
#include "script/ScriptContext.h"

#include "map/Overworld.h"
#include "script/ScriptRunner.h"

namespace kirvane {

template <class T>
static T& needed(const Table& context, const Name& field) {
  if (auto* object = objectOf<T>(context.get(field))) return *object;
  throw Error(std::string("this script has no ") + field.text());
}

Game& ScriptContext::game() const {
  return needed<Game>(*this, "game"_n);
}

Overworld* ScriptContext::overworld() const {
  return objectOf<Overworld>(get("overworld"_n));
}

Overworld& ScriptContext::neededOverworld() const {
  return needed<Overworld>(*this, "overworld"_n);
}

ScriptRunner& ScriptContext::runner() const {
  return needed<ScriptRunner>(*this, "runner"_n);
}

}  // namespace kirvane
