#pragma once
#include <map>

#include "base/FileStore.h"
#include "base/Value.h"

namespace kirvane {

class StepCounts;
struct ModManifest;

// All that one session's mods run in and with, apart from the game itself: an environment each, and the services of the
// `mod` table. What they have started or borrowed ends with it, so one session ends before the next begins.
class ModServices {
 public:
  // `errors` is the list that the mod manager shows; `game` gives the running game's face, or absent.
  ModServices(FileStore& files, int generation, bool developer, Table errors, std::function<Value()> game);
  ~ModServices();
  ModServices(const ModServices&) = delete;

  // All files of one mod share their global names.
  Result<Function> loadFile(const ModManifest& manifest, const std::string& path);
  // Sets ui, storage, imports, cache, job, fetch, postLog and steps, each as far as the manifest permits it.
  void plugInto(Table mod, const ModManifest& manifest);
  void release(const std::string& modId);  // of a mod that is rolled back

  void runTransform(const ModManifest& manifest);  // a failure goes into the errors
  // What a mod has used of the things that the sandbox took away; without an id, that of every mod by its id.
  Table legacyReport(const Value& modId) const;

 private:
  struct Holdings;
  Holdings& holdingsOf(const ModManifest& manifest);

  FileStore& files_;
  int generation_;
  bool developer_;
  Table errors_;
  std::function<Value()> game_;
  std::unique_ptr<StepCounts> steps_;
  std::map<std::string, std::unique_ptr<Holdings>> mods_;
};

}  // namespace kirvane
