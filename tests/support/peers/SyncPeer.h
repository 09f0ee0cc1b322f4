#pragma once
#include <mutex>
#include <optional>

#include "support/peers/HttpPeer.h"

namespace kirvane {

// A sync service for one account at a time: devices, saves with revisions and 409, and mod lists.
class SyncPeer {
 public:
  static constexpr const char *CODE1 = "12345678", *CODE2 = "87654321", *SHARE_CODE = "ABC234";
  static constexpr const char* TOKEN_START = "secret-token-";  // of every device's token

  struct Save {
    int rev = 0;
    std::string blob;
    std::string meta = "{}";  // JSON
  };

  explicit SyncPeer(HttpPeer::Speaks speaks = HttpPeer::Speaks::http);
  HttpPeer& http() { return http_; }
  std::string url() const { return http_.url(); }

  std::map<std::string, Save> saves();                                                        // by save key
  void put(const std::string& key, const std::string& blob, const std::string& meta = "{}");  // as another device would

  void restore(std::map<std::string, Save> old);  // it comes back from a copy

  // Changes the replies to these requests, after they have had their effect; an empty one ends that.
  using Tampering = std::function<void(const HttpPeer::Request&, HttpPeer::Reply&)>;
  void tamper(const std::string& method, const std::string& path, Tampering tampering);

 private:
  HttpPeer::Reply serve(const HttpPeer::Request& request);
  HttpPeer::Reply serveDevice(const HttpPeer::Request& request, const std::string& route, const std::string& device);
  HttpPeer::Reply addDevice(const std::string& label);

  std::mutex mutex_;
  int accounts_ = 0, devicesEver_ = 0;
  std::map<std::string, std::string> labels_;  // by device id
  std::map<std::string, Save> saves_;
  std::string mods_ = "{}", sharedMods_;
  std::map<std::string, Tampering> tamperings_;
  HttpPeer http_;  // last, so that it stops first
};

}  // namespace kirvane
