/*
 * Helps fetch a list over the network and read it: it ends or drains a pooled job, picks the
 * addresses that a list may lead to, and turns a reply into a table or a `Failure`. A `FetchJob`
 * that `poll` reports as ended fits `bodyOf`, whose text fits `decodeList`.
 */
#include "mods/releases/Transfers.h"

#include "base/text/Ascii.h"
#include "base/text/Json.h"

namespace kirvane {

AwaitedJob::~AwaitedJob() {
  if (!running()) return;
  Fetch::cancel(id_);
  Fetch::release(id_);
}

FetchJob AwaitedJob::poll() {
  FetchJob job = Fetch::poll(id_);
  // Zeroing the id as it is released keeps the destructor from cancelling or releasing the same
  // job again.
  if (!job.pending()) Fetch::release(std::exchange(id_, 0));
  return job;
}

bool isWebAddress(std::string_view text) {
  return text.starts_with("http://") || text.starts_with("https://");
}

std::string followable(const std::string& address, std::string_view listAddress) {
  // An http address passes only from an http list; an https one passes from either.
  return address.starts_with("https://") || (isWebAddress(address) && listAddress.starts_with("http://")) ? address
                                                                                                          : "";
}

Result<std::string> getBlocking(const std::string& url, const HttpOptions& options) {
  if (!HostHttp::canFetch()) return Failure{NO_TRANSPORT};
  return HostHttp::httpGet(url, options);
}

Result<std::string> bodyOf(const FetchJob& ended, const char* whenItSaysNothing) {
  if (ended.ok() && !ended.body.empty()) return ended.body;
  return Failure{ended.err.empty() ? whenItSaysNothing : ended.err};
}

Result<Table> decodeList(std::string_view body, const char* whenNoTable) {
  if (const auto unexpected = Json::describeUnexpected(body)) return Failure{*unexpected};
  const Result<Value> decoded = Json::decode(body);
  if (!decoded) return decoded.failure();
  if (decoded->kind() != Kind::table) return Failure{whenNoTable};
  return Table(*decoded);
}

std::string_view leadingRuns(std::string_view text, char separator) {
  size_t at = 0;
  for (int run = 0; run < 3; run++) {
    // With '.', "1.20.3-beta" gives "1.20.3", as text after the third run is ignored; "1.20" ends
    // before its second separator and gives nothing.
    if (run > 0 && (at == text.size() || text[at++] != separator)) return {};
    const size_t from = at;
    while (at < text.size() && isDigit(text[at])) at++;
    if (at == from) return {};
  }
  return text.substr(0, at);
}

}  // namespace kirvane
