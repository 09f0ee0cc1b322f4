#pragma once
#include <string>

#include "base/Result.h"

namespace kirvane {

// Reads a whole ZIP archive of the machine and holds each file to the checksum that the archive has of it, since what
// opens archives doesn't. For those that are about to replace something.
Result<void> checkZip(const std::string& path);

}  // namespace kirvane
