/*
 * Turns each sync operation into an HTTP request and each finished fetch into a `SyncReply`. The
 * public operations check and clean their arguments, then go through `send`, which adds the JSON
 * body and credentials and starts the fetch. The caller keeps the handle it gets, polls it until
 * the reply is no longer pending, and releases it. What can be refused locally comes back as a
 * `Failure` with no handle to release, while later trouble arrives as an error reply. The client
 * holds only its base address and the credentials, which must be set before a signed request.
 */
#include "sync/SyncClient.h"

#include <algorithm>

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "base/text/Json.h"
#include "base/text/PercentEncoded.h"
#include "base/text/Utf8.h"
#include "host/net/Addresses.h"
#include "host/net/Fetch.h"

namespace kirvane {

namespace {

constexpr size_t LINK_CODE_DIGITS = 8, SHARE_CODE_LENGTH = 6;
constexpr int FIRST_REFUSAL = 400;
constexpr const char* JSON_MEDIA = "application/json";

// JSON carries only UTF-8. In saved-state text other bytes stand inside quotes, where the escape means the same.
std::string withByteEscapes(std::string_view text) {
  // Valid text passes unchanged, so the walk below is only for text with stray bytes.
  if (isUtf8(text)) return std::string(text);
  std::string escaped;
  // `nextCharacter` moves `at` past one character, and the piece between `start` and `at` is
  // tested by itself. Valid pieces are copied; in others each byte becomes a backslash and its
  // decimal value, so 0xE9 turns into \233, four characters for one byte.
  for (size_t at = 0; at < text.size();) {
    const size_t start = at;
    nextCharacter(text, at);
    if (const std::string_view bytes = text.substr(start, at - start); isUtf8(bytes))
      escaped += bytes;
    else
      for (const unsigned char byte : bytes) escaped += formatText("\\%03d", byte);
  }
  return escaped;
}

std::string deviceName(const std::string& label) {
  return label.empty() ? "device" : withByteEscapes(label);
}

// A code of 0 means that there was no HTTP answer, as when the fetch itself failed.
SyncReply refusedReply(std::string why, int code = 0, const Table& data = {}) {
  return {SyncReply::Status::error, code, data, std::move(why)};
}

// A reply is an error if its code is 400 or more, or if it carries an "error" field whatever the
// code. The service's own words are preferred: a 503 without any becomes "the server answered
// 503". The decoded data goes along, so the caller can still read details of a refusal.
SyncReply readReply(const std::string& body, int code) {
  const auto decoded = Json::decode(body, SyncClient::MAX_RESPONSE);
  const Table data(decoded.valueOr({}));
  const Value error = data.get("error"_n);
  if (code >= FIRST_REFUSAL || !error.absent())
    return refusedReply(error.text().empty() ? formatText("the server answered %d", code) : error.text(), code, data);
  // A body that gives no table is described as well as possible: first by what it looks like, then
  // by the decoder's message.
  if (data.absent())
    return refusedReply(Json::describeUnexpected(body).value_or(decoded ? "unreadable reply" : decoded.message()),
                        code);
  return {SyncReply::Status::ok, code, data};
}

}  // namespace

// Trailing slashes are dropped because the targets given to `send` begin with one. An address that
// is still empty is allowed here, and `send` then refuses each request.
SyncClient::SyncClient(std::string baseUrl) : baseUrl_(std::move(baseUrl)) {
  if (const Addresses addresses = Addresses::current(); addresses.packaged || baseUrl_.empty())
    baseUrl_ = addresses.syncOrigin;
  while (baseUrl_.ends_with('/')) baseUrl_.pop_back();
}

// Keeps the digits and ignores the rest, so "1234-5678" and "12 34 56 78" both give 12345678.
// Seven or nine digits give nothing.
std::optional<std::string> SyncClient::normalizeCode(std::string_view code) {
  std::string digits;
  std::ranges::copy_if(code, back_inserter(digits), isDigit);
  return digits.size() == LINK_CODE_DIGITS ? std::optional(digits) : std::nullopt;
}

std::optional<std::string> SyncClient::formatCode(std::string_view code) {
  auto digits = normalizeCode(code);
  if (digits) digits->insert(LINK_CODE_DIGITS / 2, "-");
  return digits;
}

// Every local check comes before the fetch, so a failure here means that nothing was sent.
// Requests are signed unless the caller says otherwise.
SyncClient::Started SyncClient::send(const char* method, const std::string& target, const Table& body,
                                     Signed sign) const {
  HttpRequest request{method};
  std::map<std::string, std::string> headers{{"Accept", JSON_MEDIA}};
  // A request without a body, such as a GET, gets no content type either.
  if (!body.absent()) {
    // An encoding error is turned into a `Failure`, so callers have this one way of refusal to
    // handle.
    try {
      request.body = Json::encode(body);
    } catch (const Error&) {
      return Failure{"could not encode the request"};
    }
    headers["Content-Type"] = JSON_MEDIA;
  }
  if (sign == Signed::yes) {
    if (!isLinked()) return Failure{"this device is not linked"};
    headers["x-sync-account"] = auth_.account;
    headers["x-sync-token"] = auth_.deviceToken;
  }
  if (baseUrl_.empty()) return Failure{"no network transport"};
  request.headers = headerLines(headers);
  return Fetch::request(baseUrl_ + target, request, {.maxSeconds = TIMEOUT, .maxBytes = MAX_RESPONSE});
}

SyncClient::Started SyncClient::create(const std::string& deviceLabel) const {
  // Unsigned, since a device that is creating an account has no credentials yet.
  return send("POST", "/sync/create", Table::make({{"device"_n, deviceName(deviceLabel)}}), Signed::no);
}

SyncClient::Started SyncClient::link(const std::string& code1, const std::string& code2,
                                     const std::string& deviceLabel) const {
  const auto first = normalizeCode(code1), second = normalizeCode(code2);
  if (!first || !second) return Failure{"both codes are 8 digits"};
  return send("POST", "/sync/link",
              Table::make({{"code1"_n, *first}, {"code2"_n, *second}, {"device"_n, deviceName(deviceLabel)}}),
              Signed::no);
}

SyncClient::Started SyncClient::unlink(const std::string& device) const {
  return send("POST", "/sync/unlink", Table::make({{"device"_n, orAbsent(device)}}));
}

SyncClient::Started SyncClient::fetchState() const {
  return send("GET", "/sync/state");
}

SyncClient::Started SyncClient::putSave(const SyncSaveEntry& entry, std::optional<double> baseRev) const {
  // Escaping comes before the size check because it makes the text longer: 600,000 stray bytes
  // grow to 2,400,000, over the limit of 2,097,152.
  const std::string blob = withByteEscapes(entry.blob);
  if (blob.empty()) return Failure{"missing save data"};
  if (blob.size() > MAX_BLOB) return Failure{"this save is too large to sync"};
  // The service sends these back with every state, which one stray byte would make unreadable.
  SyncMeta meta = entry.meta;
  // A save without a name is sent with an empty one.
  meta.summary.name = withByteEscapes(meta.summary.name.value_or(""));
  meta.engine = withByteEscapes(meta.engine);
  return send("PUT", "/sync/save",
              Table::make({{"version"_n, entry.version},
                           {"slot"_n, entry.slot},
                           {"meta"_n, meta.record()},
                           {"blob"_n, blob},
                           {"baseRev"_n, orAbsent(baseRev)}}));
}

SyncClient::Started SyncClient::getSave(const std::string& version, const std::string& id) const {
  // Both values are encoded so that a character such as & in them can't be read as part of the
  // query.
  return send("GET", "/sync/save?id=" + percentEncoded(id) + "&version=" + percentEncoded(version));
}

SyncClient::Started SyncClient::putMods(const Table& manifest) const {
  return send("PUT", "/sync/mods", Table::make({{"manifest"_n, manifest}}));
}

SyncClient::Started SyncClient::getMods() const {
  return send("GET", "/sync/mods");
}

SyncClient::Started SyncClient::shareMods(const Table& manifest) const {
  return send("POST", "/sync/modshare", Table::make({{"manifest"_n, manifest}}));
}

// Case and spaces don't matter: "ab c2 3d" becomes ABC23D. The digits 0 and 1 are refused. What
// passes is only letters and digits, so it goes into the query without encoding.
SyncClient::Started SyncClient::fetchShare(const std::string& code) const {
  std::string cleaned = upperCase(code);
  std::erase_if(cleaned, isSpace);
  const auto fits = [](char c) { return isLetter(c) || (c >= '2' && c <= '9'); };
  if (cleaned.size() != SHARE_CODE_LENGTH || !std::ranges::all_of(cleaned, fits))
    return Failure{"share codes are 6 characters"};
  return send("GET", "/sync/modshare?code=" + cleaned, {}, Signed::no);
}

// A default reply has the status pending, which is what an unfinished job returns. A job that
// completed may still be a refusal by the service, and `readReply` decides that.
SyncReply SyncClient::poll(Handle handle) const {
  const FetchJob job = Fetch::poll(handle);
  if (job.pending()) return {};
  if (job.ok()) return readReply(job.body, job.code);
  if (job.status == FetchJob::Status::cancelled) return refusedReply("sync request cancelled");
  // Only the end of the message is compared, so text before it doesn't matter. The flag lets the
  // caller tell this case from other errors without reading the message.
  if (job.err.ends_with(HostHttp::TOO_LARGE))
    return {.status = SyncReply::Status::error, .err = HostHttp::TOO_LARGE, .tooLarge = true};
  return refusedReply(job.err.empty() ? "sync request failed" : job.err);
}

// Serves both a settled request and one that is dropped midway, so it cancels before it gives the
// handle back.
void SyncClient::release(Handle handle) const {
  Fetch::cancel(handle);
  Fetch::release(handle);
}

}  // namespace kirvane
