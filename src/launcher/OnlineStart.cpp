/*
 * Starts online play and takes up what the login leaves behind. On Windows playOnline starts the
 * program beside ours, hands off and quits. On Android it asks the shell for a login or, when
 * ProcessTrust wants a fresh process, writes a request and restarts. On phones update then looks
 * for marker files, in the order of restart request, error and ready. A marker that can't be
 * removed goes into passedOver_, so that it stays unseen until the next login.
 */
#include "launcher/OnlineStart.h"

#include "core/ProcessTrust.h"
#include "core/ReleaseRuntime.h"
#include "host/Event.h"
#include "host/Files.h"
#include "host/Process.h"
#include "host/system/HostShell.h"
#include "host/system/NativeHost.h"
#include "online/launch/OnlineRuntime.h"

namespace kirvane::launcher {

namespace {

constexpr const char* FRESH_REQUEST = "quenvik-online-fresh-request.flag";
constexpr const char *ONLINE_READY = "quenvik-online-ready.flag", *ONLINE_ERROR = "quenvik-online-error.flag";
constexpr const char* INVALID_RESTART = "Quenvik Vardel rejected an invalid online restart request.";
constexpr const char* HANDOFF_FAILED = "Quenvik Vardel could not finish the secure handoff.";

// The first stands for every code that isn't known.
constexpr std::pair<std::string_view, const char*> LOGIN_ERRORS[] = {
    {"secure_transport_unavailable", "Quenvik Vardel: the secure game connection is unavailable."},
    {"secure_transport_timeout", "Quenvik Vardel: the secure game connection timed out."},
    {"secure_transport_verification_failed", "Quenvik Vardel: the game server identity could not be verified."},
    {"secure_transport_configuration_failed", "Quenvik Vardel: secure game transport is not configured correctly."},
    {"secure_transport_unreachable", "Quenvik Vardel: the game server is unreachable on the private network."},
    {"local_transport_unavailable", "Quenvik Vardel: the local secure bridge is unavailable."},
    {"local_transport_timeout", "Quenvik Vardel: the game took too long to open its secure connection."},
    {"runtime_configuration_invalid", "Quenvik Vardel: the runtime handoff was rejected."},
    {"runtime_unavailable", "Quenvik Vardel: the game runtime is unavailable."},
    {"launcher_handoff_failed", HANDOFF_FAILED}};

}  // namespace

// A file that is there but can't be read yields an empty text, not nullopt, so that the callers
// still clear it.
std::optional<std::string> OnlineStart::marker(const char* name) const {
  constexpr size_t LONGEST = 65;
  if (passedOver_.contains(name) || !Files::game().info(name)) return std::nullopt;
  return Files::game().read(name, LONGEST).valueOr("");
}

// One that stays would be found again in each frame.
bool OnlineStart::clear(const char* marker) {
  const bool gone = !Files::game().info(marker) || Files::game().remove(marker);
  if (!gone) passedOver_.insert(marker);
  return gone;
}

// The shell's word may come at any moment, and takes the place of what was told before.
void OnlineStart::tell(Notice notice) {
  uses_.notices.end(Notices::ONLINE);
  uses_.notices.tell(Notices::ONLINE, std::move(notice));
}

bool OnlineStart::refuse(std::string why) {
  tell({false, std::move(why)});
  return false;
}

// The edition may come from a file. Testing capable first limits the lookup of its display name to
// "oxa" and "orvo".
bool OnlineStart::admits(const std::string& edition, const char* whenInvalid) {
  if (!capable(edition)) return refuse(whenInvalid);
  return uses_.roms.ready(edition) ||
         refuse("Quenvik Vardel needs an imported " + GameVersion::info(edition)->displayName + " ROM.");
}

bool OnlineStart::playOnline(const std::string& edition) {
  if (uses_.waits.any() || !capable(edition) || !uses_.roms.ready(edition)) return false;
  if (uses_.traits.android()) {
    if (ProcessTrust::requiresFreshOnline()) return scheduleFreshAndroidOnline(edition);
    passedOver_.clear();
    tell({});
    const auto& begin = nativeHost().beginQuenvikOnline;
    return (begin && begin(edition)) || refuse("Quenvik Vardel could not open the secure login.");
  }
  if (uses_.traits.os != "Windows") return refuse("Online play is not available on this platform yet.");
  const auto bootstrap = ReleaseRuntime::bootstrapPath();
  if (!bootstrap) return refuse("Online play is available in the complete Quenvik Vardel package.");
  if (!startDetached({*bootstrap, "--online", edition}))
    return refuse("Quenvik Vardel could not start the secure login.");
  // The launcher is stilled before the quit event is queued, so it starts nothing more in the
  // frames until then.
  uses_.handOff();
  pushEvent(event::Quit{});
  return true;
}

bool OnlineStart::scheduleFreshAndroidOnline(const std::string& edition) {
  online::OnlineRuntime::finish();
  // Emptied first, or a request passed over earlier would be invisible to the read-back below, and
  // the restart would be refused.
  passedOver_.clear();
  // Old answers go before the request is written, or the new process would take them for its own.
  if (!clear(ONLINE_READY) || !clear(ONLINE_ERROR)) return refuse("Quenvik Vardel could not prepare a secure restart.");
  if (!admits(edition, INVALID_RESTART)) return false;
  if (!Files::game().write(FRESH_REQUEST, edition) || marker(FRESH_REQUEST) != edition) {
    discardFile(FRESH_REQUEST);
    return refuse("Quenvik Vardel could not save the secure restart request.");
  }
  tell({false, "Restarting Quenvik Vardel for secure online play..."});
  HostShell::restart();
  return true;
}

// An error makes this false, so the frame goes on and the ready marker is not looked at; one that
// starts a game makes it true.
bool OnlineStart::update() {
  if (!uses_.traits.mobile || uses_.waits.any()) return false;
  return (uses_.traits.android() && consumeFreshOnlineRequest()) || (!consumeOnlineError() && consumeOnlineReady());
}

// True whenever a request was found, even if it is then refused. While a fresh process is still
// required the file stays, and the launcher is held in each frame.
bool OnlineStart::consumeFreshOnlineRequest() {
  const auto edition = marker(FRESH_REQUEST);
  if (!edition) return false;
  if (ProcessTrust::requiresFreshOnline()) return true;  // it is for the process that replaces this one
  if (!clear(FRESH_REQUEST))
    refuse("Quenvik Vardel could not clear the secure restart request.");
  else if (admits(*edition, INVALID_RESTART))
    playOnline(*edition);
  return true;
}

bool OnlineStart::consumeOnlineError() {
  const auto code = marker(ONLINE_ERROR);
  if (!code) return false;
  // A failed login must not start a game through a ready marker left beside the error.
  passedOver_.insert(ONLINE_READY);
  online::OnlineRuntime::finish();
  // A code such as "other" matches no row and so keeps this first text.
  const char* why = LOGIN_ERRORS[0].second;
  for (const auto& [known, text] : LOGIN_ERRORS)
    if (known == *code) why = text;
  refuse(clear(ONLINE_ERROR) ? why : "Quenvik Vardel could not clear the failed secure handoff.");
  return true;
}

bool OnlineStart::consumeOnlineReady() {
  const auto content = marker(ONLINE_READY);
  if (!content) return false;
  // A marker of "1" names no edition and stands for "oxa"; "orvo" is taken as it is.
  const std::string edition = *content == "1" ? "oxa" : *content;
  if (ProcessTrust::requiresFreshOnline()) return scheduleFreshAndroidOnline(edition), true;
  // Its removal is our claim: a marker that stays starts nothing.
  const bool claimed = clear(ONLINE_READY) || refuse(HANDOFF_FAILED);
  // The runtime is ended on a refusal, and false lets the frame go on to show why.
  if (!claimed || !admits(edition, "Quenvik Vardel rejected an invalid online handoff."))
    return online::OnlineRuntime::finish(), false;
  tell({});
  uses_.play(edition);
  return true;
}

}  // namespace kirvane::launcher
