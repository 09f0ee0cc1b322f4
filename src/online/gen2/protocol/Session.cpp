/*
 * Turns the server's messages about the session into plain values, or raises Error when one
 * doesn't fit its schema. The readers keep no state between calls: whatever a message must be
 * compared with, such as the nonce of a pong, is passed in. Schemas that are the same for every
 * message are built once and kept, while those that depend on an argument are built for each call.
 * The rejection readers share readReason, which turns a word into an enumerator.
 */
#include "online/gen2/protocol/Session.h"

#include "base/text/Ascii.h"
#include "online/gen2/protocol/StarterReader.h"

namespace kirvane::gen2::wire {

namespace {

// These three lists follow the order of their enums, RequestRejection, HandoffRejection and
// HomeRecoveryResult::Reason. word sees only the names and the enum type, so a name added or moved
// here needs the same change there.
constexpr std::string_view REQUEST_REJECTIONS[] = {"interactions_not_yet_online", "authority_mutation_pending",
                                                   "authority_operation_busy"};
constexpr std::string_view HANDOFF_REJECTIONS[] = {"handoff_busy", "target_unavailable", "battle_active",
                                                   "not_safe_now"};
constexpr std::string_view RECOVERY_REASONS[] = {"applied", "busy", "not_safe_now", "backend_rejected",
                                                 "backend_unavailable"};

// Fills the Welcome itself and not a struct of its own, so readWelcome can nest it under
// "location" and still end up with one flat value. The world is checked but not kept.
Schema<Welcome> location() {
  using W = Welcome;
  return Schema<W>::exact("welcome location")
      .expect("world_id"_n, oneOf({"quenvik"}, "welcome world is not Quenvik"))
      .field("zone_id"_n, &W::zoneId, routeIdentifier("welcome zone"))
      .field("shard_id"_n, &W::shardId, routeIdentifier("welcome shard"))
      .custom("x"_n, axis(&W::cell, &Cell::x, "welcome x"))
      .custom("y"_n, axis(&W::cell, &Cell::y, "welcome y"))
      .field("facing"_n, &W::facing, directionOf("welcome facing"))
      .field("server_tick"_n, &W::serverTick, integer<Tick>("welcome server tick", 0))
      .field("travel_mode"_n, &W::travelMode, travelMode("welcome travel mode is invalid"));
}

// A message that only names one of several reasons.
template <class Enum>
Enum readReason(const Value& message, const std::string& label, std::string type,
                std::span<const std::string_view> reasons) {
  struct Rejection {
    Enum reason{};
  };
  // One text serves for a wrong type and for an unknown reason alike.
  const std::string invalid = label + " is invalid";
  return Schema<Rejection>::exact(label)
      .expect("type"_n, oneOf({std::move(type)}, invalid))
      .field("reason"_n, &Rejection::reason, word<Enum>(reasons, invalid))(message)
      .reason;
}

// The last colon parts host from port, so a host may hold colons of its own. The shortest address
// is like "a:1"; ":80" fails for want of a host and "a:" for want of a port. Spaces and the listed
// signs are barred from the host, which leaves no room for a path, a query or a user name.
bool isAddress(std::string_view address) {
  const size_t colon = address.rfind(':');
  if (address.size() < 3 || address.size() > 260 || colon == address.npos || colon == 0) return false;
  const std::string_view port = address.substr(colon + 1);
  const auto mayBeInHost = [](char c) {
    return !isSpace(c) && std::string_view("\\/?#@").find(c) == std::string_view::npos;
  };
  return !port.empty() && std::ranges::all_of(port, [](char c) { return isDigit(c); }) &&
         std::ranges::all_of(address.substr(0, colon), mayBeInHost);
}

// Base64 of exactly 32 bytes: ten groups of four characters give 30, and the last group, with its
// single "=", gives 2 more. The 43rd character may not be "=", so a key that ends in two of them
// fails.
bool isKey(std::string_view key) {
  constexpr size_t LENGTH = 44;
  const auto isBase64 = [](char c) { return isLetter(c) || isDigit(c) || c == '+' || c == '/'; };
  return key.size() == LENGTH && key.back() == '=' && std::ranges::all_of(key.substr(0, LENGTH - 1), isBase64);
}

// Tests the shape alone, where each d stands for a digit and the other characters for themselves.
// The form is 19 characters long and the text must be longer, so something has to follow the
// seconds; what that is isn't looked at.
bool isMoment(std::string_view moment) {
  constexpr std::string_view FORM = "dddd-dd-ddTdd:dd:dd";
  return moment.size() > FORM.size() && moment.size() <= 64 &&
         std::ranges::equal(moment.substr(0, FORM.size()), FORM,
                            [](char c, char form) { return form == 'd' ? isDigit(c) : c == form; });
}

}  // namespace

Welcome readWelcome(const Value& message) {
  using W = Welcome;
  static const auto schema =
      Schema<W>::exact("Gen 2 welcome")
          .expect("type"_n, oneOf({"welcome"}, "expected a Gen 2 welcome"))
          .field("player_id"_n, &W::playerId, integer<PlayerId>("welcome player id", 1))
          .field("character_name"_n, &W::characterName, playerName("welcome character name", true))
          .expect("runtime_key"_n, oneOf({"gen2"}, "welcome runtime is not Gen 2"))
          .expect("game_version"_n, oneOf({"orvo"}, "welcome game version is not Orvo"))
          .expect("resumed"_n, flag("welcome resumed flag is invalid"))
          .within("location"_n, location())
          .also(starterFields<W>("Gen 2 welcome"));
  return schema(message);
}

// The list is closed: a code that isn't in it raises Error instead of being returned, so a new one
// has to be added here before a caller can see it.
std::string readError(const Value& message) {
  struct Failure {
    std::string code;
  };
  constexpr auto INVALID = "Gen 2 server error code is invalid";
  static const auto schema =
      Schema<Failure>::exact("Gen 2 server error")
          .expect("type"_n, oneOf({"error"}, INVALID))
          .field(
              "code"_n, &Failure::code,
              oneOf({"invalid_message",      "invalid_json",          "message_too_large", "message_buffer_limit",
                     "unexpected_field",     "invalid_field",         "unknown_message",   "unsupported_game_version",
                     "admission_required",   "admission_in_progress", "admission_backlog", "route_mismatch",
                     "admission_rejected",   "connection_timeout",    "battle_timeout",    "request_backlog_limit",
                     "pvp_unavailable",      "write_backlog_limit",   "encode_failed",     "request_failed",
                     "authority_unavailable"},
                    INVALID));
  return schema(message).code;
}

void readPong(const Value& message, int64_t expectedNonce) {
  struct Pong {
    int64_t nonce = 0;
  };
  // Not static like its neighbours, because the check captures expectedNonce. A schema that was
  // kept would go on comparing with the nonce of the first call.
  Schema<Pong>::exact("Gen 2 pong")
      .expect("type"_n, oneOf({"pong"}, "expected a Gen 2 pong"))
      .field("nonce"_n, &Pong::nonce, integer<int64_t>("Gen 2 pong nonce", 0))
      .check([=](const Pong& pong) { return pong.nonce == expectedNonce; }, "Gen 2 pong nonce does not match")(message);
}

// There is a single reason, so nothing is returned: coming back without an Error means stale_seq.
// The enum is there only because readReason needs one.
void readInputRejected(const Value& message) {
  enum class Only { staleSeq };
  constexpr std::string_view REASONS[] = {"stale_seq"};
  readReason<Only>(message, "Gen 2 input rejection", "input_rejected", REASONS);
}

RequestRejection readRequestRejected(const Value& message) {
  return readReason<RequestRejection>(message, "Gen 2 request rejection", "request_rejected", REQUEST_REJECTIONS);
}

HandoffRejection readRuntimeHandoffRejected(const Value& message) {
  return readReason<HandoffRejection>(message, "Gen 2 runtime handoff rejection", "runtime_handoff_rejected",
                                      HANDOFF_REJECTIONS);
}

RuntimeHandoff readRuntimeHandoffReady(const Value& message) {
  using H = RuntimeHandoff;
  constexpr auto INVALID = "Gen 2 runtime handoff bundle is invalid";
  const auto isTicketCharacter = [](char c) { return isNamePart(c) || c == '-'; };
  static const auto schema =
      Schema<H>::exact("Gen 2 runtime handoff bundle")
          .expect("type"_n, oneOf({"runtime_handoff_ready"}, INVALID))
          .field("target"_n, &H::target, oneOf({"mobile", "skerv"}, INVALID))
          .field("target_server_id"_n, &H::targetServerId, text(1, 64, INVALID, isRouteCharacter))
          .field("address"_n, &H::address, textThat(isAddress, INVALID))
          .field("ticket"_n, &H::ticket, text(32, 256, INVALID, isTicketCharacter))
          .field("key_base64"_n, &H::keyBase64, textThat(isKey, INVALID))
          .field("expires_at"_n, &H::expiresAt, textThat(isMoment, INVALID));
  return schema(message);
}

HomeRecoveryResult readHomeRecovery(const Value& message) {
  using R = HomeRecoveryResult;
  constexpr auto INVALID = "Gen 2 home recovery state is invalid";
  // The flag must say the same as the reason, so busy with true raises. It has to be read after
  // the reason, which starts out as applied and would otherwise be compared before it was set.
  const auto agrees = [](R& result, const Value& applied) {
    require(flag(INVALID)(applied) == (result.reason == R::Reason::applied), INVALID);
  };
  static const auto schema = Schema<R>::exact("Gen 2 home recovery state")
                                 .expect("type"_n, oneOf({"home_recovery_state"}, INVALID))
                                 .field("operation_id"_n, &R::operationId, uuid(INVALID))
                                 .field("reason"_n, &R::reason, word<R::Reason>(RECOVERY_REASONS, INVALID))
                                 .custom("applied"_n, agrees);
  return schema(message);
}

SocialState readSocialState(const Value& message, PlayerId admitted) {
  const auto playerId = [](const std::string& label) { return integer<PlayerId>(label, 1); };
  // The shared reader does the work and gets this generation's label and its rule for player ids,
  // which start at 1. The plus turns the lambda into a plain function pointer.
  return online::readSocialState(message, admitted, {"Gen 2 ", +playerId});
}

}  // namespace kirvane::gen2::wire
