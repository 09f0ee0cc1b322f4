/*
 * Runs HTTP transfers through libcurl and follows redirects one request at a time. For each hop
 * `runCurl` makes a CurlExchange, whose constructor sets the options and whose `run` drives the
 * transfer until it ends, fails or is stopped; curl hands the body to `take` meanwhile. The
 * exchange refers to the caller's CurlTransfer, which must outlive it and stay unchanged while it
 * runs.
 */
#include "host/net/Curl.h"

#include <curl/curl.h>

#include <cmath>
#include <cstdlib>

#include "base/text/Ascii.h"
#include "host/Clock.h"
#include "host/net/Addresses.h"
#include "host/net/HttpFailures.h"

namespace kirvane {

namespace {

constexpr int MOST_REDIRECTS = 20, SEE_OTHER = 303;
constexpr size_t LONGEST_REFUSAL = 1024 * 1024;  // of a body that comes in a download's place

bool isHttps(const std::string& url) {
  return lowerCase(url).starts_with("https:");
}

long curlMilliseconds(double seconds) {
  constexpr double DAY = 24 * 60 * 60;
  // A deadline that passed 2 seconds ago arrives as -2 and becomes 1 ms, so the transfer times out
  // instead of running without a limit.
  return std::lround(std::clamp(seconds, 0.001, DAY) * 1000);  // to curl 0 means no limit
}

// One request and its reply.
class CurlExchange {
 public:
  CurlExchange(const CurlTransfer& transfer, double seconds) : transfer_(transfer) {
    describeConnection(seconds);
    describeRequest();
  }
  ~CurlExchange() {
    // The easy handle has to leave the multi handle before either is freed, and the header list
    // has to outlast the easy handle that uses it.
    curl_multi_remove_handle(multi_, easy_);
    curl_easy_cleanup(easy_);
    curl_multi_cleanup(multi_);
    curl_slist_free_all(headers_);
  }
  CurlExchange(const CurlExchange&) = delete;

  Result<CurlReply> run() {
    if (!easy_ || !multi_ || curl_multi_add_handle(multi_, easy_) != CURLM_OK) return Failure{"could not run curl"};
    // Wakes the poll below from the stopping thread, so a stop need not wait out its 1000 ms. It
    // is gone when `run` returns, before the destructor frees the multi handle.
    const std::stop_callback wake(transfer_.stop, [this] { curl_multi_wakeup(multi_); });
    for (int running = 1; running;) {
      if (transfer_.stop.stop_requested()) return Failure{"the transfer was stopped"};
      CURLMcode code = curl_multi_perform(multi_, &running);
      if (code == CURLM_OK && running) code = curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
      if (code != CURLM_OK) return Failure{curl_multi_strerror(code)};
    }
    // Comes before curl's own result, which would only report a failed write and hide the reason
    // that `take` noted.
    if (!refusal_.empty()) return Failure{refusal_};
    int unread = 0;
    const CURLMsg* end = curl_multi_info_read(multi_, &unread);
    if (const CURLcode code = end ? end->data.result : CURLE_GOT_NOTHING; code != CURLE_OK)
      return Failure{"curl: (" + std::to_string(code) + ") " + (*complaint_ ? complaint_ : curl_easy_strerror(code))};
    reply_.status = status();
    if (curl_header* tag = nullptr; curl_easy_header(easy_, "ETag", 0, CURLH_HEADER, -1, &tag) == CURLHE_OK)
      reply_.etag = tag->value;
    return std::move(reply_);
  }

  // Curl is left at its default of not following redirects, and then reports here where one would
  // lead. Call it after `run`.
  std::string redirectsTo() const {
    const char* url = nullptr;
    curl_easy_getinfo(easy_, CURLINFO_REDIRECT_URL, &url);
    return url ? url : "";
  }

 private:
  template <class Setting>
  void set(CURLoption option, Setting value) {
    curl_easy_setopt(easy_, option, value);
  }

  void describeConnection(double seconds) {
    set(CURLOPT_URL, transfer_.url.c_str());
    set(CURLOPT_PROTOCOLS_STR, transfer_.httpsOnly ? "https" : "http,https");
    set(CURLOPT_PROXY, "");
    if (const std::string trusted = Addresses::current().trustedCertificate; !trusted.empty())
      set(CURLOPT_CAINFO, trusted.c_str());
    set(CURLOPT_TIMEOUT_MS, curlMilliseconds(seconds));
    set(CURLOPT_CONNECTTIMEOUT_MS, curlMilliseconds(transfer_.connectSeconds));
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L);  // or a stop would wait for a name that is being looked up
    set(CURLOPT_ERRORBUFFER, complaint_);
    set(CURLOPT_WRITEDATA, this);
    set(
        CURLOPT_WRITEFUNCTION, +[](char* bytes, size_t, size_t count, void* exchange) -> size_t {
          return static_cast<CurlExchange*>(exchange)->take({bytes, count}) ? count : CURL_WRITEFUNC_ERROR;
        });
  }

  void describeRequest() {
    const HttpRequest& request = transfer_.request;
    set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
    // A custom method changes only the word that is sent; without this curl would wait for a body
    // that a HEAD reply never has.
    if (request.method == "HEAD") set(CURLOPT_NOBODY, 1L);
    // Curl does not copy this body, so it must stay in place during the transfer. The explicit
    // size lets it contain zero bytes.
    if (request.body) {
      set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body->size()));
      set(CURLOPT_POSTFIELDS, request.body->data());
    }
    headers_ = curl_slist_append(nullptr, "Expect:");  // the body goes out without waiting for leave
    for (const std::string& line : request.headers) curl_slist_append(headers_, line.c_str());
    set(CURLOPT_HTTPHEADER, headers_);
  }

  int status() const {
    long status = 0;
    curl_easy_getinfo(easy_, CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int>(status);
  }

  // Called from inside curl, which nothing may be raised through.
  bool take(std::string_view bytes) try {
    // Only a success is written to the file. The body of a redirect or an error goes into the
    // reply, so a 404 in place of a download is held to 1 MiB, whatever `maxBytes` says.
    const bool toFile = transfer_.file && isSuccess(status());
    received_ += bytes.size();
    if (received_ > (transfer_.file && !toFile ? LONGEST_REFUSAL : transfer_.maxBytes))
      throw std::runtime_error(HostHttp::TOO_LARGE);
    if (!toFile) {
      reply_.body += bytes;
      return true;
    }
    must(transfer_.file->write(bytes));
    curl_off_t announced = 0;
    curl_easy_getinfo(easy_, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &announced);
    // Curl gives -1 for a length that the server did not announce; progress then gets 0.
    if (transfer_.progress) transfer_.progress(received_, std::max<curl_off_t>(announced, 0));
    return true;
  } catch (const std::exception& failure) {
    refusal_ = failure.what();
    return false;
  }

  const CurlTransfer& transfer_;
  CURL* easy_ = curl_easy_init();
  CURLM* multi_ = curl_multi_init();
  curl_slist* headers_ = nullptr;
  char complaint_[CURL_ERROR_SIZE] = {};
  std::string refusal_;  // why we ourselves broke off
  size_t received_ = 0;
  CurlReply reply_;
};

}  // namespace

bool curlIsReady() {
  // Set up once, even when several threads ask first; later calls get the same answer.
  static const bool ready = [] {
    ::unsetenv("SSLKEYLOGFILE");  // curl would write the keys of every connection there
    return curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
  }();
  return ready;
}

// We follow redirects ourselves: curl cannot be told that a chain which has reached https must stay there.
Result<CurlReply> runCurl(CurlTransfer transfer) {
  const std::string asked = transfer.url;
  // One deadline covers the whole chain: if the first hop takes 4 of 10 seconds, the next gets
  // about 6.
  const double deadline = monotonicSeconds() + transfer.maxSeconds;
  // The first request and up to 20 redirects make at most 21 exchanges.
  for (int redirects = 0; redirects <= MOST_REDIRECTS; redirects++) {
    CurlExchange exchange(transfer, deadline - monotonicSeconds());
    auto reply = exchange.run();
    if (!reply) return fetchFailed(asked, reply.message());
    const std::string next = transfer.followsRedirects ? exchange.redirectsTo() : "";
    if (next.empty()) return reply;
    if (isHttps(transfer.url) && !isHttps(next)) return fetchFailed(asked, "a redirect away from https was refused");
    transfer.url = next;
    // After a 303 the next request is a GET without a body; other redirects repeat the method and
    // the body.
    if (reply->status == SEE_OTHER) transfer.request = {"GET", transfer.request.headers};
  }
  return fetchFailed(asked, "too many redirects");
}

}  // namespace kirvane
