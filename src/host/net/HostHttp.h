#pragma once
#include <functional>
#include <map>
#include <optional>
#include <stop_token>
#include <string>
#include <vector>

#include "base/Result.h"

namespace kirvane {

// What is left empty or 0 is the operation's own default, or is not sent.
struct HttpOptions {
  std::string userAgent, accept, contentType;
  double maxSeconds = 0;  // for the whole transfer, with its redirects
  size_t maxBytes = 0;    // of the reply: 64 MiB in memory, 1 GiB in a file
  std::stop_token stop;   // ends the transfer at once, unless a native bridge carries it
};

struct HttpRequest {
  std::string method = "GET";
  std::vector<std::string> headers;  // "name: value"; with any, no redirect is followed
  std::optional<std::string> body;
};
std::vector<std::string> headerLines(const std::map<std::string, std::string>& headers);

struct HttpDownload {
  std::string path;      // absolute, in a folder that exists
  std::string etagPath;  // keeps the server's tag, and makes the next download conditional
  std::function<void(size_t received, size_t announced)> progress;
};
enum class Downloaded { written, notModified };

struct HttpReply {
  int status = 0;
  std::string body;
};

// Every transfer of the game, through libcurl on a desktop and through the NativeHost's bridges elsewhere. Each waits
// for its end, so a frame asks `Fetch` instead. Any thread may call. Only http and https are spoken, and the
// environment has no say in proxies or in whom we trust.
class HostHttp {
 public:
  static constexpr const char* USER_AGENT = "dravelin";
  static constexpr const char* TOO_LARGE = "the reply was too large";  // ends the message of that failure
  static constexpr const char* DIAGNOSTICS_AGENT = "quenvik-client-diagnostics";
  static constexpr double DIAGNOSTICS_SECONDS = 4;

  static bool haveCurl();
  static bool canFetch();
  static bool canHttpRequest();
  static const char* httpPostTransport();  // "native", "curl" or "none"

  // For these three a status outside 200 to 299 is a failure.
  static Result<std::string> httpGet(const std::string& url, const HttpOptions& options = {});  // never empty
  static Result<void> httpPost(const std::string& url, const std::string& body, const HttpOptions& options = {});
  // The file appears whole or not at all, and not after a stop was asked for.
  static Result<Downloaded> httpDownload(const std::string& url, const HttpDownload& download,
                                         const HttpOptions& options = {});

  // These leave it to the caller to judge the status.
  static Result<HttpReply> httpRequest(const std::string& url, const HttpRequest& request,
                                       const HttpOptions& options = {});
  static Result<HttpReply> httpGetStatus(const std::string& url, const HttpOptions& options = {},
                                         const std::optional<std::string>& bearerSession = {});
  // Follows no redirect. An anonymous one is refused unless it is exactly the request of a failure report.
  static Result<HttpReply> httpPostStatus(const std::string& url, const std::string& body,
                                          const HttpOptions& options = {}, bool anonymousDiagnostics = false);
};

}  // namespace kirvane
