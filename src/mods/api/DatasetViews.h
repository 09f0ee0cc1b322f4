#pragma once
#include <map>
#include <memory>

#include "base/FileStore.h"
#include "base/Value.h"

namespace kirvane {

// Lets mods read the dataset of any imported edition, straight from its cache and shaped as a boot would shape it,
// under the registries' names. They get copies of plain data, and nothing of the running game changes.
//
//   local view = mod.datasets:open("orvo")
//   for id, species in view.content.kirvane:each() do ... end
class DatasetViews {
 public:
  explicit DatasetViews(FileStore& files) : files_(files) {}
  ~DatasetViews();  // its views answer nothing from then on
  DatasetViews(const DatasetViews&) = delete;

  // The view; or absent and "unknown_version", "not_imported" or "invalid_cache".
  Values open(const Value& version);

 private:
  FileStore& files_;
  std::map<std::string, std::shared_ptr<class ViewedDataset>> editions_;
};

}  // namespace kirvane
