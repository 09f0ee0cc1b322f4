#include "host/net/HttpBridges.h"

#include <atomic>
#include <charconv>
#include <cstdio>
#include <random>

#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "host/Clock.h"
#include "host/Environment.h"
#include "host/Files.h"
#include "host/net/HttpFailures.h"
#include "host/system/Platform.h"

namespace kirvane {

namespace {

std::string stagingFolder() {
  if (Files::game().isOpen()) return Files::game().saveFolder();
  for (const char* variable : {"TEMP", "TMP", "TMPDIR"})
    if (const std::string folder = environment(variable).value_or(""); !folder.empty()) return folder;
  return "/tmp";
}

// A file in which a body goes to a bridge or comes from one. It belongs to one call, and goes with it.
class StagedFile {
 public:
  explicit StagedFile(const char* kind) : folder_(stagingFolder(), DiskFiles::Readers::owner) {
    constexpr int MILLION = 1000000;
    static std::atomic<int> count = 0;
    name_ = formatText("dravelin-req-%s-%d-%d-%d.tmp", kind, wallClockSeconds() % MILLION, ++count,
                       std::random_device()() % MILLION);
    (void)folder_.createFolder("");  // when it cannot be made, writing says so
  }
  ~StagedFile() { std::remove(path().c_str()); }
  StagedFile(const StagedFile&) = delete;

  std::string path() const { return folder_.folder() + "/" + name_; }
  Result<void> write(std::string_view bytes) { return folder_.write(name_, bytes); }
  Result<std::string> read(size_t most) { return folder_.read(name_, most); }

 private:
  DiskFiles folder_;
  std::string name_;
};

// A bridge that raises has answered false, 0 or nothing.
template <class Bridge, class... Given>
typename Bridge::result_type callBridge(const Bridge& bridge, const Given&... given) {
  try {
    return bridge(given...);
  } catch (const std::exception&) {
    return {};
  }
}

int bridgeSeconds(const HttpOptions& options) {
  return static_cast<int>(std::clamp(options.maxSeconds, 1.0, 120.0));
}

Result<HttpReply> withinLimit(const std::string& url, HttpReply reply, const HttpOptions& options) {
  if (reply.body.size() > options.maxBytes) return fetchFailed(url, HostHttp::TOO_LARGE);
  return reply;
}

Result<HttpReply> replyIn(StagedFile& response, int status, const std::string& url, const HttpOptions& options,
                          const char* otherwise) {
  auto body = response.read(options.maxBytes + 1);
  if (status < 100 || status > 599 || !body) return fetchFailed(url, otherwise);
  return withinLimit(url, {status, std::move(*body)}, options);
}

Result<HttpReply> parseBridgeReply(const std::string& url, std::string_view reply, const HttpOptions& options) {
  constexpr std::string_view STATUS = "STATUS ", COMPLAINT = "ERROR ";
  if (reply.empty()) return Failure{CANNOT_SIGN};
  const size_t end = reply.find('\n');
  if (end == reply.npos) return fetchFailed(url, "unreadable reply from the network bridge");
  const std::string_view line = reply.substr(0, end), digits = line.substr(std::min(STATUS.size(), end));
  int status = 0;
  if (line.starts_with(STATUS) && std::ranges::all_of(digits, isDigit) &&
      std::from_chars(digits.begin(), digits.end(), status).ec == std::errc())
    return withinLimit(url, {status, std::string(reply.substr(end + 1))}, options);
  return fetchFailed(url, line.starts_with(COMPLAINT) ? line.substr(COMPLAINT.size()) : line);
}

}  // namespace

bool HttpBridges::systemHasThem() {
  const PlatformCaps caps = Platform::detect();
  return caps.mobile || caps.uwp;
}

Result<void> HttpBridges::download(const std::string& url, const std::string& path, const HttpOptions& options) {
  if (callBridge(nativeHost().httpDownload, url, path, options.userAgent, options.accept)) return {};
  return Failure{"download failed for " + withoutLogin(url)};
}

Result<std::string> HttpBridges::get(const std::string& url, const HttpOptions& options) {
  if (!Files::game().isOpen()) return Failure{"no save directory"};
  StagedFile response("get-response");
  if (const auto done = download(url, response.path(), options); !done) return done.failure();
  std::string body = response.read(options.maxBytes + 1).valueOr("");
  if (body.size() > options.maxBytes) return fetchFailed(url, HostHttp::TOO_LARGE);
  return body;
}

Result<void> HttpBridges::post(const std::string& url, const std::string& body, const HttpOptions& options) {
  if (callBridge(nativeHost().httpPost, url, body, options.contentType, options.userAgent)) return {};
  return Failure{"log post rejected"};
}

Result<HttpReply> HttpBridges::request(const std::string& url, const HttpRequest& request, const HttpOptions& options) {
  const std::string& method = request.method;
  if (method != "GET" && method != "POST" && method != "PUT" && method != "DELETE")
    return Failure{"no request transport for " + method + " on this platform"};
  std::vector<std::string> headers;
  for (const std::string_view line : request.headers) {
    const size_t colon = line.find(':');
    headers.emplace_back(trimmed(line.substr(0, colon)));
    headers.emplace_back(trimmed(line.substr(colon + 1)));
  }
  return parseBridgeReply(
      url, callBridge(nativeHost().httpRequest, url, method, headers, request.body, options.userAgent), options);
}

Result<HttpReply> HttpBridges::postFile(const std::string& url, const std::string& body, const HttpOptions& options) {
  StagedFile sent("chat-body"), response("chat-response");
  if (const auto staged = sent.write(body); !staged)
    return Failure{"could not write the request chat-body: " + staged.message()};
  const int status = callBridge(nativeHost().httpPostFile, url, sent.path(), response.path(), options.contentType,
                                options.userAgent, bridgeSeconds(options));
  return replyIn(response, status, url, options, "native POST failed");
}

Result<HttpReply> HttpBridges::getFile(const std::string& url, const std::string& authorization,
                                       const HttpOptions& options) {
  StagedFile response("chat-get-response");
  const int status = callBridge(nativeHost().httpGetFile, url, response.path(), options.userAgent, options.accept,
                                authorization, bridgeSeconds(options));
  return replyIn(response, status, url, options, "native GET failed");
}

}  // namespace kirvane
