/*
 * Carries out HTTP transfers and waits for their end. A transfer first has its options checked and
 * its defaults filled in, then goes to a native bridge where one counts, else to curl, else it
 * fails with a message about the missing transport. For curl, one function builds the transfer
 * from address, options and request, and some callers adjust it before it runs. Downloads by
 * either way are written to a scratch file that is renamed into place at the end.
 */
#include "host/net/HostHttp.h"

#include <algorithm>
#include <mutex>

#include "base/text/Ascii.h"
#include "host/DiskFiles.h"
#include "host/net/Addresses.h"
#include "host/net/Curl.h"
#include "host/net/HttpBridges.h"
#include "host/net/HttpFailures.h"
#include "host/system/Platform.h"

namespace kirvane {

namespace {

constexpr const char *CHAT_AGENT = "quenvik-chat", *JSON_TYPE = "application/json";
constexpr const char* NO_TRANSPORT = "no network transport on this platform";
constexpr double USUAL_SECONDS = 40, REQUEST_SECONDS = 30, DOWNLOAD_SECONDS = 300, DOWNLOAD_CONNECT_SECONDS = 15;
// These are 67,108,864 and 1,073,741,824 bytes. 1 << 30 is the largest power of two that a 32-bit
// int holds, so a higher limit must be shifted as a size_t.
constexpr size_t MOST_IN_MEMORY = 64 << 20, MOST_IN_A_FILE = 1 << 30;
constexpr size_t LONGEST_REPORT = 16384, LONGEST_ACKNOWLEDGEMENT = 1024, LONGEST_ETAG = 1024;
constexpr int NOT_MODIFIED = 304;

// A line break inside an address or a header would end its line early and begin another one, so
// such text is refused before a request is built.
bool hasControl(std::string_view text) {
  return std::ranges::any_of(text, isControl);
}

// "Accept: x" passes, and so does "Accept:" with no value. "Accept" has no colon and ": x" has no
// name, so both fail.
bool isHeaderLine(std::string_view line) {
  const size_t colon = line.find(':');
  return colon != line.npos && !trimmed(line.substr(0, colon)).empty() && !hasControl(line);
}

// Both ends of the range count: 16 and 64 characters pass, 15 and 65 do not. The text goes into a
// header as it is.
bool isBearerSession(std::string_view session) {
  return session.size() >= 16 && session.size() <= 64 &&
         std::ranges::all_of(session, [](char c) { return isNamePart(c) || c == '-'; });
}

// The options must be the caller's own, before defaults are filled in. Comparing the seconds
// exactly works because the caller is to pass the same constant, not a computed value.
bool isFailureReport(const std::string& url, const std::string& body, const HttpOptions& options) {
  return url == Addresses::current().diagnosticsEndpoint && body.size() <= LONGEST_REPORT &&
         options.contentType == JSON_TYPE && options.userAgent == HostHttp::DIAGNOSTICS_AGENT &&
         options.maxSeconds == HostHttp::DIAGNOSTICS_SECONDS;
}

// Checks what every operation is given, and fills in this one's defaults.
Result<HttpOptions> settled(const std::string& url, HttpOptions options, const char* userAgent, double maxSeconds,
                            size_t maxBytes = MOST_IN_MEMORY) {
  if (url.empty()) return Failure{"missing url"};
  if (hasControl(url)) return Failure{"the address holds a control character"};
  if (hasControl(options.userAgent + options.accept + options.contentType)) return Failure{"bad request header"};
  if (options.userAgent.empty()) options.userAgent = userAgent;
  // Written as a negation so that NaN gets the default too; a test for `<= 0` would let it
  // through.
  if (!(options.maxSeconds > 0)) options.maxSeconds = maxSeconds;
  if (!options.maxBytes) options.maxBytes = maxBytes;
  return options;
}

CurlTransfer curlTransfer(const std::string& url, const HttpOptions& options, HttpRequest request = {}) {
  // Taken before the headers below are added, or each request would seem to have some. Headers
  // from the caller may hold credentials, and following a redirect could carry those to another
  // host.
  const bool mayCarrySecrets = !request.headers.empty();
  request.headers.insert(request.headers.begin(), "User-Agent: " + options.userAgent);
  if (!options.accept.empty()) request.headers.push_back("Accept: " + options.accept);
  if (!options.contentType.empty()) request.headers.push_back("Content-Type: " + options.contentType);
  return {.url = url,
          .request = std::move(request),
          .maxSeconds = options.maxSeconds,
          .maxBytes = options.maxBytes,
          .followsRedirects = !mayCarrySecrets,
          .stop = options.stop};
}

// A status such as 404 is still a reply here; only a transfer that didn't come through is a
// failure.
Result<HttpReply> replyTo(CurlTransfer transfer) {
  auto reply = runCurl(std::move(transfer));
  if (!reply) return reply.failure();
  return HttpReply(std::move(*reply));
}

Result<std::string> getByCurl(const std::string& url, const HttpOptions& options) {
  if (!HostHttp::haveCurl()) return Failure{NO_TRANSPORT};
  auto reply = runCurl(curlTransfer(url, options));
  if (!reply) return reply.failure();
  if (!isSuccess(reply->status)) return statusFailure(reply->status, url, reply->body);
  return std::move(reply->body);
}

// A download on its way: it lies beside its place, under a name of its own, until it is whole.
class Arrival {
 public:
  // The scratch file lies in the target's own folder, so the rename stays within one directory.
  // For "/saves/a/b.bin" the name is "b.bin". Without a slash, npos + 1 wraps to 0 and the whole
  // path is the name.
  explicit Arrival(const std::string& path)
      : folder_(parentOf(path)), name_(path.substr(path.rfind('/') + 1)), aside_(DiskFiles::scratchName()) {}
  ~Arrival() { (void)folder_.remove(aside_); }  // it is gone already when it has landed
  // A copy would share the scratch name, and the first of the two to be destroyed would remove the
  // other's file.
  Arrival(const Arrival&) = delete;

  std::string path() const { return folder_.folder() + "/" + aside_; }
  Result<std::unique_ptr<FileWriter>> open() { return folder_.openWrite(aside_); }
  size_t size() { return folder_.info(aside_).value_or(FileInfo()).size; }

  // Whoever asks for a stop waits for a landing that has begun, so none happens after that.
  Result<void> land(const std::stop_token& stop) {
    // The content is flushed before it gets its final name. If that fails, what lies under the
    // name stays untouched.
    if (auto flushed = folder_.flush(aside_); !flushed) return flushed;
    std::mutex landing;
    // The callback runs on the thread that requests the stop and blocks there while the landing
    // holds the mutex. If the stop came earlier, it runs right here in the constructor, so the
    // lock must be taken after this line or the thread would wait for itself.
    const std::stop_callback waitForLanding(stop, [&] { const std::lock_guard lock(landing); });
    // Being declared after the callback, the lock is released first. The callback's destructor
    // waits for a call in progress, which could never finish while the mutex was still held.
    const std::lock_guard lock(landing);
    // A stop sets its flag before it runs callbacks. If the flag is not seen here, a later request
    // has to wait until the rename is done.
    if (stop.stop_requested()) return Failure{"the transfer was stopped"};
    return folder_.rename(aside_, name_);
  }

 private:
  DiskFiles folder_;
  std::string name_, aside_;
};

// The bridge writes the scratch file itself, so the size is checked once it has ended. Neither the
// tag path nor the progress function is used on this way, and the outcome is never `notModified`.
Result<Downloaded> downloadByBridge(const std::string& url, const HttpDownload& download, const HttpOptions& options) {
  Arrival arrival(download.path);
  if (const auto done = HttpBridges::download(url, arrival.path(), options); !done) return done.failure();
  if (arrival.size() > options.maxBytes) return fetchFailed(url, HostHttp::TOO_LARGE);
  if (const auto landed = arrival.land(options.stop); !landed) return fetchFailed(url, landed.message());
  return Downloaded::written;
}

Result<Downloaded> downloadByCurl(const std::string& url, const HttpDownload& download, const HttpOptions& options) {
  Arrival arrival(download.path);
  // Declared after `arrival`, so on an early return the writer is destroyed before the scratch
  // file is removed.
  const auto file = arrival.open();
  if (!file) return Failure{"could not start download"};
  CurlTransfer transfer = curlTransfer(url, options);
  transfer.connectSeconds = DOWNLOAD_CONNECT_SECONDS;
  transfer.file = file->get();
  transfer.progress = download.progress;
  // A tag that can't be read counts as none, which makes the download unconditional. Trimming
  // takes off the line break that is written after the tag below.
  const std::string known(trimmed(readMachineFile(download.etagPath, LONGEST_ETAG).valueOr("")));
  // Added once the transfer is built, so this header doesn't turn redirects off as one from the
  // caller would.
  if (!known.empty() && !hasControl(known)) transfer.request.headers.push_back("If-None-Match: " + known);

  const auto reply = runCurl(std::move(transfer));
  if (!reply) return reply.failure();
  // Must come before the test for success, since 304 lies outside 200 to 299. The scratch file is
  // removed with `arrival`.
  if (reply->status == NOT_MODIFIED) return Downloaded::notModified;
  if (!isSuccess(reply->status))
    return statusFailure(reply->status, url,
                         "curl: (22) The requested URL returned error: " + std::to_string(reply->status));
  // Closing comes before landing, and its failure skips the landing. The tag is written after
  // both, so none is kept for a file that didn't arrive.
  auto landed = (*file)->close();
  if (landed) landed = arrival.land(options.stop);
  if (!landed) return fetchFailed(url, landed.message());
  // A tag that is lost costs one more download.
  if (!download.etagPath.empty()) (void)writeMachineFile(download.etagPath, reply->etag + "\n");
  return Downloaded::written;
}

}  // namespace

std::vector<std::string> headerLines(const std::map<std::string, std::string>& headers) {
  std::vector<std::string> lines;
  for (const auto& [name, value] : headers) lines.push_back(name + ": " + value);
  return lines;
}

bool HostHttp::haveCurl() {
  // Where no process can be started, curl isn't even asked whether it is ready.
  return Platform::canSpawnProcess() && curlIsReady();
}

bool HostHttp::canFetch() {
  return HttpBridges::counts(&NativeHost::httpDownload) || haveCurl();
}

bool HostHttp::canHttpRequest() {
  return HttpBridges::counts(&NativeHost::httpRequest) || haveCurl();
}

const char* HostHttp::httpPostTransport() {
  return HttpBridges::counts(&NativeHost::httpPostFile) ? "native" : haveCurl() ? "curl" : "none";
}

Result<std::string> HostHttp::httpGet(const std::string& url, const HttpOptions& given) {
  const auto options = settled(url, given, USER_AGENT, USUAL_SECONDS);
  if (!options) return options.failure();
  auto body = (HttpBridges::counts(&NativeHost::httpDownload) ? HttpBridges::get : getByCurl)(url, *options);
  // A success without content counts as a failure here, so callers needn't test for an empty body.
  if (body && body->empty()) return Failure{"empty response from " + withoutLogin(url)};
  return body;
}

Result<void> HostHttp::httpPost(const std::string& url, const std::string& body, const HttpOptions& given) {
  const auto options = settled(url, given, USER_AGENT, USUAL_SECONDS);
  if (!options) return options.failure();
  // The download bridge decides whether the native way counts. A host that has it but no
  // `httpPost` falls through to curl, and if that is missing too, the message tells the two cases
  // apart.
  const bool bridged = HttpBridges::counts(&NativeHost::httpDownload);
  if (bridged && nativeHost().httpPost) return HttpBridges::post(url, body, *options);
  if (!haveCurl()) return Failure{bridged ? "no POST transport on this platform" : NO_TRANSPORT};
  const auto reply = runCurl(curlTransfer(url, *options, {"POST", {}, body}));
  if (!reply) return reply.failure();
  if (!isSuccess(reply->status)) return statusFailure(reply->status, url, "log post rejected");
  return {};
}

Result<Downloaded> HostHttp::httpDownload(const std::string& url, const HttpDownload& download,
                                          const HttpOptions& given) {
  const auto options = settled(url, given, USER_AGENT, DOWNLOAD_SECONDS, MOST_IN_A_FILE);
  if (!options) return options.failure();
  if (download.path.empty()) return Failure{"missing path"};
  if (HttpBridges::counts(&NativeHost::httpDownload)) return downloadByBridge(url, download, *options);
  if (!haveCurl()) return Failure{NO_TRANSPORT};
  return downloadByCurl(url, download, *options);
}

Result<HttpReply> HostHttp::httpRequest(const std::string& url, const HttpRequest& asked, const HttpOptions& given) {
  const auto options = settled(url, given, USER_AGENT, REQUEST_SECONDS);
  if (!options) return options.failure();
  HttpRequest request = asked;
  // Upper case comes first, so that "get" is sent as "GET" and also matches the comparison further
  // down.
  request.method = upperCase(request.method);
  if (request.method.empty() || !std::ranges::all_of(request.method, isLetter)) return Failure{"bad request method"};
  if (!std::ranges::all_of(request.headers, isHeaderLine)) return Failure{"bad request header"};
  if (HttpBridges::counts(&NativeHost::httpRequest)) return HttpBridges::request(url, request, *options);
  if (haveCurl()) return replyTo(curlTransfer(url, *options, std::move(request)));
  // With neither a request bridge nor curl, only a plain GET can still be served, by way of
  // `httpGet`. A method or headers of the caller's would be lost there, so they are refused.
  if (request.method != "GET" || !request.headers.empty())
    return Failure{HttpBridges::counts(&NativeHost::httpDownload) ? CANNOT_SIGN
                                                                  : "no request transport on this platform"};
  // The options are settled already, so the limit of 30 seconds holds and not the 40 of `httpGet`.
  // An empty body or a status outside 200 to 299 becomes a failure on this path.
  auto body = httpGet(url, *options);
  if (!body) return body.failure();
  // `httpGet` returns no status, so 200 is reported for whatever success it was.
  return HttpReply{200, std::move(*body)};
}

Result<HttpReply> HostHttp::httpGetStatus(const std::string& url, const HttpOptions& given,
                                          const std::optional<std::string>& bearerSession) {
  const auto options = settled(url, given, CHAT_AGENT, USUAL_SECONDS);
  if (!options) return options.failure();
  if (bearerSession && !isBearerSession(*bearerSession)) return Failure{"invalid chat authorization"};
  const std::string authorization = bearerSession ? "Bearer " + *bearerSession : "";
  if (HttpBridges::counts(&NativeHost::httpGetFile)) return HttpBridges::getFile(url, authorization, *options);
  // On a system that has bridges, a missing one is an error, and curl is not tried in its place.
  if (HttpBridges::systemHasThem()) return Failure{"native authenticated GET transport is unavailable"};
  if (!haveCurl()) return Failure{NO_TRANSPORT};
  HttpRequest request;
  // With a session the request has a header, and `curlTransfer` therefore follows no redirect.
  // Without one the list stays empty and redirects are followed.
  if (bearerSession) request.headers = {"Authorization: " + authorization};
  return replyTo(curlTransfer(url, *options, std::move(request)));
}

Result<HttpReply> HostHttp::httpPostStatus(const std::string& url, const std::string& body, const HttpOptions& given,
                                           bool anonymousDiagnostics) {
  auto options = settled(url, given, CHAT_AGENT, USUAL_SECONDS);
  if (!options) return options.failure();
  // Judged by `given`, not by the settled options: a report has to name its agent, type and time
  // limit itself, and no default makes up for one left out.
  if (anonymousDiagnostics && !isFailureReport(url, body, given)) return Failure{"invalid diagnostic request"};
  // Replaces even a limit that the caller gave.
  if (anonymousDiagnostics) options->maxBytes = LONGEST_ACKNOWLEDGEMENT;
  if (options->contentType.empty()) options->contentType = JSON_TYPE;
  if (HttpBridges::counts(&NativeHost::httpPostFile)) return HttpBridges::postFile(url, body, *options);
  if (!haveCurl()) return Failure{"POST needs curl; this platform has no POST transport yet"};
  CurlTransfer transfer = curlTransfer(url, *options, {"POST", {}, body});
  // Needed because the request has no headers of its own, so `curlTransfer` has allowed redirects.
  transfer.followsRedirects = false;  // a chat session travels in the body
  transfer.httpsOnly = anonymousDiagnostics;
  return replyTo(std::move(transfer));
}

}  // namespace kirvane
