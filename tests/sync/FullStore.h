#pragma once
#include "base/FileStore.h"

namespace kirvane {

// Files in memory, of which those whose path starts in a certain way cannot be written.
struct FullStore : MemoryStore {
  Result<void> write(const std::string& path, std::string_view bytes) override {
    if (fullAt && path.starts_with(*fullAt)) return Failure{"the disk is full"};
    return MemoryStore::write(path, bytes);
  }
  std::optional<std::string> fullAt;
};

}  // namespace kirvane
