#pragma once
#include "support/FaultyDisk.h"

namespace kirvane {

// Files in memory, of which those whose path starts in a certain way cannot be written.
struct FullStore : FaultyDisk {
  Result<void> write(const std::string& path, std::string_view bytes) override {
    if (fullAt && path.starts_with(*fullAt)) return Failure{"the disk is full"};
    return FaultyDisk::write(path, bytes);
  }
  std::optional<std::string> fullAt;
};

}  // namespace kirvane
