#pragma once
#include <memory>

#include "base/Value.h"

namespace kirvane {

class EventBus;
class HookBus;

// The one way from the engine to its mods: it raises events, and lets mods change built-in behaviour through hooks.
// Without mods it does nothing and costs nothing. Ask `wants` and `wantsHook` before building a payload.
class Runtime {
 public:
  static void install(std::shared_ptr<EventBus> events, std::shared_ptr<HookBus> hooks, const Table& errors);
  static void reset();

  static bool wants(const Name& event);
  static void emit(const Name& event, const Value& payload);

  // True whenever a chain stands, also one that has been emptied.
  static bool wantsHook(const Name& hook);
  // Gives what the outermost link gives. The built-in behaviour runs when no link keeps it from running, and what it
  // raises comes out here. What mods answer is unchecked: look at it before it enters the rules.
  static Values call(const Name& hook, const Function::Native& builtIn, const Values& arguments);
  static Values unchanged(const Values& given) { return {given[0]}; }  // the built-in behaviour of most hooks

  // Shows in the mod manager that this mod's content failed. Nothing happens for "base", the engine's own.
  static void reportError(const Value& owner, const std::string& message);

  static std::shared_ptr<EventBus> events();  // none while no loader has installed any
  static std::shared_ptr<HookBus> hooks();

  static Value currentMod;  // the mod whose entry code runs now
  static bool safeMode;     // survives a reset
};

}  // namespace kirvane
