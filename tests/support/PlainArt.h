#pragma once
#include "base/FileStore.h"

namespace kirvane {

// For tests of where things stand: while this lives, monsters and trainers are plain discs of their pictures' size. So
// the practice games' art can change, and no test of a layout with it.
class PlainArt : public MemoryStore {
 public:
  PlainArt();
  ~PlainArt() override;

  std::optional<FileInfo> info(const std::string& path) override;
  Result<std::string> read(const std::string& path) override;
  Result<std::string> read(const std::string& path, size_t most, size_t from = 0) override;
  std::vector<std::string> list(const std::string& path) override;
};

}  // namespace kirvane
