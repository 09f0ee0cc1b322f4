#pragma once
#include <string>

namespace kirvane {

// A file is written under a DiskFiles::scratchName, which tells whose it is, and then renamed. A process that is killed
// meanwhile leaves it behind. A folder may have such a name too.

// Removes what dead processes have left of these in a folder of the machine. Follows no link.
enum class Sweep { folder, tree };
void sweepScratchFiles(const std::string& folder, Sweep depth);

}  // namespace kirvane
