#pragma once
#include <string>

#include "base/Value.h"

namespace kirvane::online {

// What the session of either generation does for the menu below.
class HandoffAuthority {
 public:
  // Asks the server to move the player there. False when that can't be now; otherwise its answer comes later.
  virtual bool requestRuntimeHandoff(const std::string& target) = 0;

 protected:
  ~HandoffAuthority() = default;
};

// The screen "RuntimeHandoffMenu": the maps of the separate 3D client, to which the player may move. Its options are
// {page = "root" or "maps", onCancel()}, and `onCancel` runs once B has left it. To be called at a boot.
void provideRuntimeHandoffMenu();

}  // namespace kirvane::online
