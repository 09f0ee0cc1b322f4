#pragma once
#include "hooks/EventBus.h"
#include "hooks/HookBus.h"

namespace kirvane {

// What mods have of a run, for the tests of rules. One at a time: its buses are those of the runtime.
//
//   TestMods mods;
//   mods.hooks->wrap("exp.gain", mods.lua("return function(next, ctx) return 5 end"));
class TestMods {
 public:
  TestMods();
  ~TestMods();
  TestMods(const TestMods&) = delete;

  // Runs source as a mod would, and gives what it returns. It sees whatever is in `globals`.
  Value lua(const std::string& source);

  Table globals = Table::make();
  Table modErrors = Table::make();  // what was reported to the mod manager
  std::shared_ptr<EventBus> events = std::make_shared<EventBus>();
  std::shared_ptr<HookBus> hooks = std::make_shared<HookBus>();
};

}  // namespace kirvane
