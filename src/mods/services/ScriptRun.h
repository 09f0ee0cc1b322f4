#pragma once
#include <memory>

#include "base/Result.h"
#include "host/Channel.h"
#include "mods/services/PlainData.h"

namespace kirvane {

// One script of a mod's on a worker, in a heap of its own: plain data goes in and comes out. Nothing waits for it
// longer than its time.
class ScriptRun {
 public:
  struct Script {
    std::string modId, path;
    Result<std::string> source;  // read beforehand: the worker may run on while the program ends
    PlainData argument = {};
    // It only describes something. What is no data in its answer is left out, and what can be stopped of it ends with
    // its time; any other worker runs on.
    bool describes = false;
  };
  struct Outcome {
    std::string_view status;  // "ok" or "error"
    PlainData result;
    std::string err;
    bool late = false;  // its time was over first
  };

  static std::unique_ptr<ScriptRun> start(Script script, double seconds);  // null when the machine has no thread left
  std::optional<Outcome> poll();                                           // nothing while it runs

 private:
  explicit ScriptRun(double seconds);

  std::shared_ptr<Channel<Outcome>> results_ = std::make_shared<Channel<Outcome>>();
  double seconds_, deadline_;
};

}  // namespace kirvane
