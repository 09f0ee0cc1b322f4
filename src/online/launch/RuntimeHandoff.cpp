/*
 * Checks the bundle that moves the player into another client, and delivers it there. The rule
 * from bundle() reads the server's message member by member with the small tests defined first,
 * and launchUe() writes the result as JSON. On Windows that goes to a bootstrap process, on
 * Android to a function of the host. Only a delivery that succeeded queues the Quit event, so
 * after a failure the caller still has a running game to show it in.
 */
#include "online/launch/RuntimeHandoff.h"

#include "base/text/Ascii.h"
#include "base/text/Json.h"
#include "core/ReleaseRuntime.h"
#include "host/Event.h"
#include "host/Process.h"
#include "host/net/Endpoint.h"
#include "host/system/NativeHost.h"
#include "host/system/Platform.h"
#include "online/wire/Forms.h"
#include "online/wire/Schema.h"

namespace kirvane::online {

namespace {

// Counted in bytes of the finished JSON, member names and escapes included. A payload of exactly
// 2048 still passes.
constexpr size_t LONGEST_PAYLOAD = 2048;

bool isBase64Character(char c) {
  return isLetter(c) || isDigit(c) || c == '+' || c == '/';
}

// Base64 writes 32 bytes as 44 characters: ten full groups give 40, the last two bytes give three
// more and one '='. A second '=' fails, as it isn't in the alphabet. The size is compared first,
// so back() never meets an empty text.
bool isKey(std::string_view key) {
  constexpr size_t LENGTH = 44;
  return key.size() == LENGTH && key.back() == '=' && std::ranges::all_of(key.substr(0, LENGTH - 1), isBase64Character);
}

// What follows the seconds is the server's affair.
bool beginsWithTime(std::string_view text) {
  // A '0' stands for any digit and the other characters for themselves. This tests the shape and
  // not the calendar: month 13 would pass. At least one character must follow the seconds.
  constexpr std::string_view FORM = "0000-00-00T00:00:00";
  return text.size() > FORM.size() && text.size() <= 64 &&
         std::ranges::equal(text.substr(0, FORM.size()), FORM,
                            [](char c, char form) { return form == '0' ? isDigit(c) : c == form; });
}

bool isHostName(std::string_view host) {
  return !host.empty() && (isLetter(host[0]) || isDigit(host[0])) &&
         std::ranges::all_of(host, [](char c) { return isLetter(c) || isDigit(c) || c == '.' || c == '-'; });
}

bool isBracketedAddress(std::string_view host) {
  return host.size() > 2 && host.front() == '[' && host.back() == ']' &&
         std::ranges::all_of(host.substr(1, host.size() - 2),
                             [](char c) { return isHexDigit(c) || c == ':' || c == '.'; });
}

bool isGateway(std::string_view address) {
  constexpr size_t LONGEST_HOST = 253;
  const int port = Endpoint::parse(address, 0).port;
  if (port < 1 || port > 65535 || address.size() > 260) return false;
  // The last colon parts host and port, since a bracketed address has colons of its own:
  // "[::1]:7777" gives the host "[::1]".
  const std::string_view host = address.substr(0, address.rfind(':'));
  // The brackets don't count towards the longest host, so a bracketed one may have 255 characters
  // in all.
  const size_t brackets = host.starts_with('[') ? 2 : 0;
  return (isHostName(host) || isBracketedAddress(host)) && host.size() <= LONGEST_HOST + brackets &&
         host.find("..") == host.npos;
}

std::string payloadOf(const RuntimeHandoffBundle& bundle) {
  return Json::encode(Table::make({{"version"_n, 1},
                                   {"target"_n, bundle.target},
                                   {"target_server_id"_n, bundle.targetServerId},
                                   {"address"_n, bundle.address},
                                   {"ticket"_n, bundle.ticket},
                                   {"key_base64"_n, bundle.keyBase64},
                                   {"expires_at"_n, bundle.expiresAt}}));
}

// By way of its input, as other programs can read command lines.
Result<void> handToBootstrap(const std::string& payload) {
  const auto bootstrap = ReleaseRuntime::bootstrapPath();
  if (!bootstrap) return Failure{"Quenvik bootstrap is unavailable"};
  // No status means that the process could not be run. Any status but zero is its refusal, and
  // then the game must not quit.
  const auto status = feedProcess({*bootstrap, "--handoff-ue"}, payload);
  if (!status) return Failure{"Quenvik bootstrap could not be opened"};
  if (*status != 0) return Failure{"Quenvik bootstrap rejected the runtime handoff"};
  return {};
}

Result<void> handToShell(const std::string& payload) {
  // The host may have left this function unset, so it is tested before the call.
  const auto& launch = nativeHost().launchQuenvikUeRuntimeHandoff;
  if (!launch) return Failure{"Android runtime handoff is unavailable"};
  if (!launch(payload)) return Failure{"Quenvik UE could not be opened"};
  return {};
}

}  // namespace

Rule<RuntimeHandoffBundle> RuntimeHandoff::bundle(std::string failure) {
  using B = RuntimeHandoffBundle;
  // Each member fails with the same text, so the message doesn't tell which of them was unsound.
  return Schema<B>::open(failure)
      .field("target"_n, &B::target, oneOf({MOBILE, SKERV}, failure))
      .field("target_server_id"_n, &B::targetServerId, text(1, 64, failure, isRouteCharacter))
      .field("address"_n, &B::address, textThat(isGateway, failure))
      .field("ticket"_n, &B::ticket, text(32, 256, failure, [](char c) { return isNamePart(c) || c == '-'; }))
      .field("key_base64"_n, &B::keyBase64, textThat(isKey, failure))
      .field("expires_at"_n, &B::expiresAt, textThat(beginsWithTime, failure));
}

// The menu asks this before it sends a request, and launchUe() asks it again before it delivers.
bool RuntimeHandoff::isPossible() {
  const std::string system = Platform::detect().os;
  return system == "Windows" || system == "Android";
}

Result<void> RuntimeHandoff::launchUe(const RuntimeHandoffBundle& bundle) {
  const std::string payload = payloadOf(bundle);
  if (payload.size() > LONGEST_PAYLOAD) return Failure{"Runtime handoff is too large"};
  if (!isPossible()) return Failure{"This Quenvik map is not available on this platform"};
  // isPossible() has left two systems, so whatever isn't Windows here is Android.
  const auto handed = Platform::detect().os == "Windows" ? handToBootstrap(payload) : handToShell(payload);
  if (handed) pushEvent(event::Quit{});
  return handed;
}

}  // namespace kirvane::online
