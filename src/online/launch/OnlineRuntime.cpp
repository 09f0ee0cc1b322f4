/*
 * Hands the launch settings for an online session to the game, once per edition. On Android they
 * come from functions of the native shell, elsewhere from environment variables that are erased as
 * soon as they are read. has() only asks whether a ticket is there, take() uses it up, and
 * finish() tells the shell that the session is over. Whatever the source, a bundle passes through
 * validated() before the caller gets it.
 */
#include "online/launch/OnlineRuntime.h"

#include <algorithm>

#include "base/Logger.h"
#include "base/Value.h"
#include "host/Environment.h"
#include "host/EraseVariable.h"

namespace kirvane::online {

namespace {

struct OnlineEdition {
  const char *id, *ticket, *address, *zone, *shard;
  const char *defaultAddress, *defaultZone;
};
// The second edition has no default zone: its route may stay open, while the first can't do
// without a zone.
constexpr OnlineEdition EDITIONS[] = {{"oxa", "QUENVIK_GEN1_JOIN_TOKEN", "QUENVIK_GEN1_ADDRESS", "QUENVIK_GEN1_ZONE",
                                       "QUENVIK_GEN1_SHARD", "127.0.0.1:7780", "WISKET_TOWN"},
                                      {"orvo", "QUENVIK_GEN2_JOIN_TOKEN", "QUENVIK_GEN2_ADDRESS", "QUENVIK_GEN2_ZONE",
                                       "QUENVIK_GEN2_SHARD", "127.0.0.1:7790", ""}};
constexpr const char *HANDOFF = "QUENVIK_RUNTIME_HANDOFF", *CHAT_TICKET = "QUENVIK_CHAT_TOKEN",
                     *CHAT_URL = "QUENVIK_CHAT_URL";
// Older launchers set these too. They are never read.
constexpr const char* OUTDATED[] = {"QUENVIK_GEN2_ONLINE", "QUENVIK_GEN2_JOIN_TICKET", "QUENVIK_GEN2_TARGET_ZONE",
                                    "QUENVIK_GEN2_TARGET_SHARD"};
// The way into the game, which is used up with its ticket.
constexpr const char* WAY_IN[] = {"OSTREVAN_GAME", "QUENVIK_VARDEL_OXA_ONLY"};

constexpr const char *MISSING = "Quenvik Online credentials are missing.",
                     *USED_UP = "Quenvik Online credentials are missing or already consumed.";

const OnlineEdition* onlineEdition(const std::string& id) {
  const auto* found = std::ranges::find(EDITIONS, id, &OnlineEdition::id);
  return found == std::end(EDITIONS) ? nullptr : found;
}

// A variable set to an empty text counts as not set, so the default applies to it too.
std::string given(const char* variable, const char* otherwise = "") {
  const std::string value = environment(variable).value_or("");
  return value.empty() ? otherwise : value;
}

OnlineLaunchBundle readVariables(const OnlineEdition& edition) {
  return {.runtimeHandoff = given(HANDOFF),
          .gameVersion = edition.id,
          .ticket = given(edition.ticket),
          .address = given(edition.address, edition.defaultAddress),
          .zone = given(edition.zone, edition.defaultZone),
          .shard = given(edition.shard),
          .chatTicket = given(CHAT_TICKET),
          .chatUrl = given(CHAT_URL)};
}

// Those of the other generation as well.
bool clearVariables() {
  bool cleared = true;
  // Uses &= and not a short-circuiting test, so one variable that can't be erased doesn't keep the
  // rest from being tried.
  const auto clear = [&](const char* variable) { cleared &= eraseVariable(variable); };
  for (const OnlineEdition& edition : EDITIONS)
    for (const char* variable : {edition.ticket, edition.address, edition.zone, edition.shard}) clear(variable);
  for (const char* variable : {HANDOFF, CHAT_TICKET, CHAT_URL}) clear(variable);
  std::ranges::for_each(OUTDATED, clear);
  std::ranges::for_each(WAY_IN, clear);
  return cleared;
}

// Ticket and address are required, and the bundle must be for the edition asked for. For "orvo"
// zone and shard come together or not at all: a zone without a shard fails, both empty passes.
Result<OnlineLaunchBundle> validated(OnlineLaunchBundle bundle, const std::string& edition) {
  const bool needsZone = edition == "oxa";
  if (bundle.gameVersion != edition || bundle.ticket.empty() || bundle.address.empty() ||
      (needsZone && bundle.zone.empty()))
    return Failure{"Quenvik Online runtime configuration is invalid."};
  if (const std::string& by = bundle.runtimeHandoff; !by.empty() && by != "ue" && by != "standalone")
    return Failure{"Quenvik Online runtime handoff is invalid."};
  if (!needsZone && bundle.zone.empty() != bundle.shard.empty())
    return Failure{"Quenvik Gen 2 route needs both target zone and target shard."};
  // Chat needs its ticket and its URL; with one missing both are emptied, and the game still
  // starts without chat.
  if (bundle.chatTicket.empty() || bundle.chatUrl.empty()) bundle.chatTicket = bundle.chatUrl = "";
  return bundle;
}

bool onAndroid() {
  return std::string_view(operatingSystem()) == "Android";
}

// What a function of the shell answers; nothing when it isn't there or raises.
template <class Answer, class... Given>
std::optional<Answer> fromShell(const std::function<Answer(Given...)>& function,
                                const std::type_identity_t<Given>&... given) {
  if (!function) return std::nullopt;
  try {
    return function(given...);
  } catch (const std::exception&) {
    return std::nullopt;  // its text may hold what must not be logged
  }
}

}  // namespace

OnlineRuntime& OnlineRuntime::shared() {
  static OnlineRuntime runtime;
  return runtime;
}

bool OnlineRuntime::has(const std::string& edition) const {
  const OnlineEdition* known = onlineEdition(edition);
  if (!known) return false;
  // A shell function that is absent or raises counts as having no session.
  if (onAndroid()) return fromShell(nativeHost().hasQuenvikOnlineRuntime, edition).value_or(false);
  return !given(known->ticket).empty();
}

Result<OnlineLaunchBundle> OnlineRuntime::take(const std::string& edition) {
  const OnlineEdition* known = onlineEdition(edition);
  if (!known) return Failure{"Unsupported Quenvik Online product."};
  if (onAndroid()) {
    const auto& take = nativeHost().takeQuenvikOnlineRuntime;
    if (!take) return Failure{"Quenvik Online runtime is unavailable."};
    // The shell's answer is itself optional, so value_or folds a raised exception and an empty
    // answer into the same missing bundle.
    auto bundle = fromShell(take, edition).value_or(std::nullopt);
    return bundle ? validated(std::move(*bundle), edition) : Failure{USED_UP};
  }
  // Tells a second take of this edition apart from a ticket that was never given.
  if (taken_.contains(edition)) return Failure{USED_UP};
  if (given(known->ticket).empty()) return Failure{MISSING};
  // Marked before the variables are cleared, so the edition counts as used even if clearing raises
  // below.
  taken_.insert(edition);
  // Has to be read before clearVariables(), which erases the variables of both editions: after
  // "oxa" is taken, "orvo" finds no ticket either.
  OnlineLaunchBundle bundle = readVariables(*known);
  if (!clearVariables()) throw Error("Quenvik Online could not clear its desktop credentials.");
  return validated(std::move(bundle), edition);
}

// Does nothing where the shell offers no such function. An exception ends here with a warning that
// leaves out its text, so closing the game goes on.
void OnlineRuntime::finish() {
  if (const auto& end = nativeHost().endQuenvikOnlineRuntime) try {
      end();
    } catch (const std::exception& failure) {
      Logger::warn("the online runtime could not be ended");
    }
}

}  // namespace kirvane::online
