#pragma once
#include <string>

namespace kirvane {

// A file is written under a DiskFiles::scratchName, which tells whose it is, and then renamed. A process that is killed
// meanwhile leaves it behind.

// Removes the scratch files of dead processes from a folder of the machine. Follows no link.
enum class Sweep { folder, tree };
void sweepScratchFiles(const std::string& folder, Sweep depth);

}  // namespace kirvane
