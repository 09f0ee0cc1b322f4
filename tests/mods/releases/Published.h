#pragma once
#include <thread>

#include "mods/installed/Shelf.h"
#include "support/TestHost.h"
#include "support/peers/HttpPeer.h"

namespace kirvane {

// A home for mods, and one peer on loopback that stands for every host.
class Published : public Shelf {
 protected:
  template <class Handle>
  static typename Handle::Answer ended(Handle& handle) {
    while (!handle.pump()) std::this_thread::yield();
    return *handle.pump();
  }
  template <class Handle>
  static typename Handle::Answer ended(Handle&& handle) {
    return ended(handle);
  }

  std::optional<HttpPeer> peer{std::in_place};
  const std::string origin = peer->url();
  TempAddresses hosts{
      {.githubApi = origin, .githubWeb = "web.test", .githubPages = "pages.test", .githubRaw = "raw.test"}};
};

}  // namespace kirvane
