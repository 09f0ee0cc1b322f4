#pragma once
#include "base/FileStore.h"
#include "host/net/HostHttp.h"

namespace kirvane {

// One transfer through libcurl, with every value checked and filled in already. For HostHttp only.
struct CurlTransfer {
  std::string url;
  HttpRequest request;
  double maxSeconds = 0, connectSeconds = 10;
  size_t maxBytes = 0;
  bool followsRedirects = true;
  bool httpsOnly = false;
  std::stop_token stop;
  FileWriter* file = nullptr;  // takes the body of a success, in the reply's place
  std::function<void(size_t received, size_t announced)> progress;
};

struct CurlReply : HttpReply {
  std::string etag;
};

constexpr bool isSuccess(int status) {
  return status >= 200 && status <= 299;
}

bool curlIsReady();
Result<CurlReply> runCurl(CurlTransfer transfer);  // a reply that was cut off is a failure

}  // namespace kirvane
