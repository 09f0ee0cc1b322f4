#pragma once
#include "host/net/HostHttp.h"
#include "host/system/NativeHost.h"

namespace kirvane {

// Transfers through the NativeHost, with every value checked and filled in already. For HostHttp only, which asks
// `counts` before each.
class HttpBridges {
 public:
  static bool systemHasThem();
  template <class Bridge>
  static bool counts(Bridge NativeHost::*bridge) {
    return systemHasThem() && nativeHost().*bridge;
  }

  static Result<void> download(const std::string& url, const std::string& path, const HttpOptions& options);
  static Result<std::string> get(const std::string& url, const HttpOptions& options);
  static Result<void> post(const std::string& url, const std::string& body, const HttpOptions& options);
  static Result<HttpReply> request(const std::string& url, const HttpRequest& request, const HttpOptions& options);
  static Result<HttpReply> postFile(const std::string& url, const std::string& body, const HttpOptions& options);
  static Result<HttpReply> getFile(const std::string& url, const std::string& authorization,
                                   const HttpOptions& options);
};

}  // namespace kirvane
