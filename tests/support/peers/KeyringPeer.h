#pragma once
#include "support/TempFolder.h"

namespace kirvane {

// A real, unlocked keyring on a session bus of its own. A run of the game reaches it by DBUS_SESSION_BUS_ADDRESS.
class KeyringPeer {
 public:
  KeyringPeer();
  ~KeyringPeer();
  const std::string& busAddress() const { return address_; }

 private:
  TempFolder home_;
  std::string address_;
};

}  // namespace kirvane
