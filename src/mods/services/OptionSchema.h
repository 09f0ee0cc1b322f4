#pragma once
#include "base/FileStore.h"
#include "mods/manifest/ModManifest.h"
#include "mods/services/ScriptRun.h"

namespace kirvane {

// The rows of a mod's `options_schema` file, for the launcher. It runs as a job does, so that nothing in it can hold up
// whoever shows them. One that took too long is not run again before the next start.
class OptionSchema {
 public:
  OptionSchema(FileStore& files, const ModManifest& manifest);
  std::optional<Table> poll();  // nothing while it runs; an absent table when there are no rows

  static constexpr std::string_view TYPES[] = {"toggle", "choice", "number", "text"};

 private:
  std::string modId_, text_;
  std::unique_ptr<ScriptRun> run_;
};

}  // namespace kirvane
