/*
 * Sends one mod's web requests and log posts through the shared `Fetch` pool and maps the pool's
 * ids to tables that the mod holds. `get` and `postLog` both pass `denial` before anything is sent
 * and draw on one limit of 4 pending requests. Each adds an entry that stays until `release`, even
 * after the request has ended. The destructor stops what is left.
 */
#include "mods/services/ModNet.h"

#include <algorithm>

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "base/text/Json.h"
#include "host/Clock.h"
#include "host/net/Fetch.h"
#include "mods/services/Lend.h"
#include "mods/services/TimeLimit.h"

namespace kirvane {

namespace {

bool isScheme(std::string_view text) {
  return !text.empty() && isLetter(text[0]) && std::ranges::all_of(text, [](char c) {
    return isLetter(c) || isDigit(c) || c == '+' || c == '.' || c == '-';
  });
}

}  // namespace

std::optional<std::string> ModNet::urlDenial(const std::string& url) {
  constexpr std::string_view SEPARATOR = "://";
  if (url.empty()) return "url must be a string";
  const size_t schemeEnd = url.find(SEPARATOR), host = schemeEnd + SEPARATOR.size();
  const std::string scheme = lowerCase(url.substr(0, schemeEnd));
  // Without a separator `schemeEnd` is npos and `host` has wrapped round to 2, so this must come
  // before `host` is used.
  if (schemeEnd == url.npos || !isScheme(scheme)) return "url must start with http:// or https://";
  if (scheme != "http" && scheme != "https")
    return formatText("%s:// is not allowed; mod.fetch speaks http and https only", scheme);
  if (host == url.size() || url[host] == '/') return "url has no host";
  if (std::ranges::any_of(url, isControl)) return "url must not hold control characters";
  return std::nullopt;
}

ModNet::~ModNet() {
  for (const Request& request : requests_) {
    Fetch::cancel(request.id);
    Fetch::release(request.id);
  }
}

std::optional<std::string> ModNet::denial(const std::string& url) const {
  if (auto denied = urlDenial(url)) return denied;
  // Ended requests don't count, even if the mod has not released them.
  if (std::ranges::count_if(requests_, Fetch::isPending, &Request::id) < MAX_INFLIGHT) return std::nullopt;
  return formatText("too many requests in flight (limit %d); poll and release the ones you have", MAX_INFLIGHT);
}

FetchOptions ModNet::ownOptions(double seconds) const {
  return {.userAgent = "dravelin-mod/" + modId_, .maxSeconds = seconds};
}

Values ModNet::get(const std::string& url, const Table& options) {
  if (const auto denied = denial(url)) return nothingBecause(*denied);
  FetchOptions fetch = ownOptions(timeLimitIn(options, MAX_SECONDS));
  fetch.accept = options.get("accept"_n).text();
  // A line break in it could add headers to the request.
  if (std::ranges::any_of(fetch.accept, isControl)) return nothingBecause("accept must not hold control characters");
  return {requests_.emplace_back(Table::make(), Fetch::get(url, fetch), true).handle};
}

Values ModNet::postLog(const std::string& body, const Table& options) {
  if (body.empty()) return nothingBecause("log body must be a non-empty string");
  // Measures the body as given: the JSON form adds fields and escapes, so what is sent can be
  // longer than 524288 bytes.
  if (body.size() > MAX_BODY)
    return nothingBecause(formatText("log body too large (%d bytes, limit %d)", body.size(), MAX_BODY));
  for (const auto& [key, value] : options.entries())
    if (!key.is("format"))
      return nothingBecause(formatText("unknown log option %q (format is the only switch)", key.shown()));
  const Value format = options.get("format"_n);
  const bool json = format.is("json");
  // Absent and false both mean plain text, while true or "xml" is refused.
  if (!json && format.truthy() && !format.is("text"))
    return nothingBecause(formatText("unknown log format %q (text and json only)", format.shown()));
  if (const auto denied = denial(logUrl_)) return nothingBecause(*denied);

  FetchOptions fetch = ownOptions(MAX_SECONDS);
  fetch.contentType = json ? "application/json" : "text/plain";
  const std::string sent =
      json ? Json::encode(
                 Table::make({{"ts"_n, wallClockSeconds()}, {"mod"_n, modId_}, {"format"_n, format}, {"body"_n, body}}))
           : body;
  return {requests_.emplace_back(Table::make(), Fetch::post(logUrl_, sent, fetch), false).handle};
}

std::vector<ModNet::Request>::iterator ModNet::find(const Value& handle) {
  return std::ranges::find_if(requests_, [&](const Request& request) { return request.handle.is(handle); });
}

Table ModNet::poll(const Value& handle) {
  // Indexed by the pool's status, so the order must follow that enum.
  constexpr const char* STATUS_NAMES[] = {"pending", "ok", "error", "cancelled"};
  const auto request = find(handle);
  if (request == requests_.end()) return Table::make({{"status"_n, "error"}, {"err"_n, "unknown request"}});
  const FetchJob job = Fetch::poll(request->id);
  return Table::make({{"status"_n, STATUS_NAMES[static_cast<int>(job.status)]},
                      {"body"_n, job.ok() && request->answers ? Value(job.body) : Value()},
                      {"err"_n, orAbsent(job.err)},
                      {"progress"_n, job.progress}});
}

// True means that the handle is known, not that something was still running; the entry stays for
// `poll`.
bool ModNet::cancel(const Value& handle) {
  const auto request = find(handle);
  if (request != requests_.end()) Fetch::cancel(request->id);
  return request != requests_.end();
}

// One that is still pending is stopped: left to run, it would let a mod fill the launcher's pool beyond its limit.
bool ModNet::release(const Value& handle) {
  if (!cancel(handle)) return false;
  const auto request = find(handle);
  // The pool's id is lost with the entry, so it is given back first.
  Fetch::release(request->id);
  requests_.erase(request);
  return true;
}

}  // namespace kirvane
