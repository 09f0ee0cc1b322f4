#pragma once
#include "base/FileStore.h"
#include "base/Value.h"

namespace kirvane {

// The global names that a mod's code runs with. They lead to no file, process or private part of the engine, and what a
// mod changes in them stays its own.
class Sandbox {
 public:
  // What answers in place of some things that are refused.
  struct Compat {
    Table vannor;                                                      // services, by name
    std::function<bool(const Value& key, const Value& value)> assign;  // of `vannor`: true when it has taken the write
    std::function<Value(const Value& name)> module;                    // absent leaves the name to the policy
  };
  struct Options {
    std::string modId = "mod";
    bool mayUseNetwork = false;
    std::function<void(const std::string& name)> gate;  // is told of a module that the policy lets pass, and may raise
    Compat compat;
    std::vector<std::string> reviewedModules{};  // private ones: it gets them as they are, and no copies
  };
  static Table envFor(const Options& options);
  static Table jobEnv(const std::string& modId);  // on any thread: no module, and of `vannor` only the timer

  // The part of an environment that only computes.
  static Table pureEnv();

  static Result<Function> compile(std::string_view source, const std::string& chunkName, const Table& env);
  static Result<Function> loadFile(FileStore& files, const std::string& path, const Table& env);
};

}  // namespace kirvane
