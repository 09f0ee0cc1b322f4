#pragma once
#include <map>

#include "base/FileStore.h"
#include "base/Value.h"

namespace kirvane {

struct ModManifest;

// All that one session's mods run in and with, apart from the game itself: an environment each, and the services of the
// `mod` table. What they have started or borrowed ends with it.
class ModServices {
 public:
  // `errors` is the list that the mod manager shows; `game` gives the running game's face, or absent.
  ModServices(FileStore& files, int generation, bool developer, Table errors, std::function<Value()> game);
  ~ModServices();
  ModServices(const ModServices&) = delete;

  // All files of one mod share their global names.
  Result<Function> loadFile(const ModManifest& manifest, const std::string& path);
  void plugInto(Table mod, const ModManifest& manifest);
  void release(const std::string& modId);  // of a mod that is rolled back

 private:
  FileStore& files_;
  int generation_;
  bool developer_;
  Table errors_;
  std::function<Value()> game_;
  std::map<std::string, Table> environments_;
};

}  // namespace kirvane
