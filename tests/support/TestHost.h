#pragma once
#include <utility>

#include "host/Clock.h"
#include "host/net/Addresses.h"
#include "host/net/Fetch.h"
#include "host/system/NativeHost.h"
#include "support/TempFolder.h"

namespace kirvane {

// Plays another system, with its native functions, until the test ends.
class TempHost {
 public:
  explicit TempHost(NativeHost host) : before_(std::exchange(nativeHost(), std::move(host))) {}
  ~TempHost() { nativeHost() = before_; }
  TempHost(const TempHost&) = delete;

 private:
  NativeHost before_;
};

// Sets the addresses until the test ends, and then stops whatever is still on its way to them. The
// developer's own keyring stays out of reach.
class TempAddresses {
 public:
  explicit TempAddresses(Addresses addresses = {}) { Addresses::use(std::move(addresses)); }
  ~TempAddresses() {
    Fetch::shutdown();
    Addresses::use({});
  }
  TempAddresses(const TempAddresses&) = delete;

 private:
  TempVariable noSessionBus_{"DBUS_SESSION_BUS_ADDRESS", "disabled:"};
};

// Asks again and again for what another thread or process brings about. False when it never comes.
inline bool eventually(const std::function<bool()>& happened) {
  constexpr int MOST_TRIES = 30000;
  for (int tries = 0; tries < MOST_TRIES; tries++) {
    if (happened()) return true;
    sleepSeconds(0.002);
  }
  return false;
}

}  // namespace kirvane
