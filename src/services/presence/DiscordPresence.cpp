/*
 * Shows the player's whereabouts and any join offer in the local presence client, and turns
 * invitations from there into a join event and a join screen. After init, game events fill
 * whereabouts_ and set dirty_. Each update first runs tendLink, which connects, reads one step and
 * sends what has changed, and then retries a held invitation. game_ doubles as the on switch:
 * shutdown nulls it, and update, event notes and join requests do nothing without it.
 */
#include "services/presence/DiscordPresence.h"

#include <algorithm>

#include "base/Logger.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "base/text/Json.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "hooks/EventBus.h"
#include "hooks/Runtime.h"
#include "host/Environment.h"
#include "host/net/Addresses.h"
#include "host/system/Platform.h"

namespace kirvane {

namespace {

using LinkStage = PresenceLink::State;

// The last two are tested for presence only, not for their content.
bool disabledByEnv() {
  return environmentSwitch("OSTREVAN_NO_DISCORD") || environment("OSTREVAN_AUTOPILOT") ||
         environment("OSTREVAN_DRIVER");
}

}  // namespace

// Never deleted, so its destructor does not run at process exit, when other statics may already be
// gone. The game therefore has to call shutdown itself.
DiscordPresence& DiscordPresence::shared() {
  static auto& presence = *new DiscordPresence(Surroundings());
  return presence;
}

void DiscordPresence::init(Game& game, std::function<bool()> isFree) try {
  // Makes a second init start clean, with no doubled listeners. It also drops an offer made
  // earlier, so setJoinCode has to follow init.
  shutdown();
  if (disabledByEnv() || !Platform::canSpawnProcess() || Addresses::current().presenceApplication.empty()) return;
  game_ = &game;
  isFree_ = std::move(isFree);
  startedAt_ = wallClockSeconds();
  whereabouts_ = {};
  // Already due, so the tendLink below tries to connect at once and not after RECONNECT_INTERVAL.
  nextReconnectAt_ = surroundings_.now();
  loggedAbsent_ = false;
  subscribe();
  tendLink();
} catch (const std::exception& failure) {
  shutdown();
  Logger::info("discord: rich presence disabled (%s)", failure.what());
}

void DiscordPresence::subscribe() {
  const auto events = Runtime::events();
  if (!events) return;
  for (const auto& [name, note] : {std::pair{"map.entered", &Whereabouts::mapEntered},
                                   {"battle.started", &Whereabouts::battleStarted},
                                   {"battle.ended", &Whereabouts::battleEnded},
                                   {"screen.pushed", &Whereabouts::screenPushed}}) {
    // The listener holds a bare this, so it must be cancelled before the object goes; unsubs_
    // keeps the means for shutdown.
    const Function listener([this, note = note](const Values& given) {
      if (game_) (whereabouts_.*note)(*game_, Table(given[0]));
      dirty_ = true;
      return Values{};
    });
    unsubs_.push_back(events->on(name, listener, 0, "discord"));
  }
}

// A failure is logged and costs the rest of this frame only; the presence stays on and the next
// frame tries again.
void DiscordPresence::update() try {
  if (!game_) return;
  tendLink();
  acceptInvitation();
} catch (const std::exception& failure) {
  Logger::warn("discord: %s", failure.what());
}

void DiscordPresence::tendLink() {
  const double now = surroundings_.now();
  // Taken before connect and advance can change the state, so that the lines below can tell a new
  // connection from a standing one.
  const bool wasConnected = link_.state() == LinkStage::connected;
  if (link_.state() == LinkStage::closed) {
    if (now < nextReconnectAt_) return;
    link_.connect(surroundings_.endpoints(), Addresses::current().presenceApplication, now);
  }
  const auto secret = link_.advance(now);
  if (link_.state() == LinkStage::connected && !wasConnected) {
    Logger::info("discord: rich presence connected");
    loggedAbsent_ = false;
  }
  // A new connection knows nothing of what was sent before, so its first flush is forced past both
  // the interval and the comparison with lastSent_.
  if (link_.state() == LinkStage::connected) flush(!wasConnected);
  // Looked at after flush, since a failed write there closes the line too. A try that fails at 100
  // s is repeated from 130 s on.
  if (link_.state() == LinkStage::closed) {
    nextReconnectAt_ = now + RECONNECT_INTERVAL;
    if (!wasConnected && !std::exchange(loggedAbsent_, true))
      Logger::info("discord: rich presence unavailable (Discord not running)");
  }
  if (secret) handleJoinRequest(*secret);
}

void DiscordPresence::flush(bool force) {
  const double now = surroundings_.now();
  // A change that comes too soon stays dirty and is not lost: after a send at 10 s, one at 10.5 s
  // goes out from 12 s on, with whatever is true by then.
  if (!force && (!dirty_ || now - lastSendAt_ < MIN_UPDATE_INTERVAL)) return;
  dirty_ = false;
  const Table activity = buildActivity();
  const std::string text = Json::encode(activity);
  // Many events leave both lines as they were. Equal text is not sent again, and lastSendAt_
  // stays, so the next real change need not wait for it.
  if (!force && text == lastSent_) return;
  link_.setActivity(activity);
  lastSent_ = text;
  lastSendAt_ = now;
}

Table DiscordPresence::buildActivity() const {
  Table activity =
      Table::make({{"details"_n, whereabouts_.details()},
                   {"state"_n, whereabouts_.state()},
                   {"timestamps"_n, Table::make({{"start"_n, startedAt_}})},
                   {"assets"_n, Table::make({{"large_image"_n, "logo"}, {"large_text"_n, "Quenvik Vardel"}})}});
  if (!offer_) return activity;
  // The secret comes back through the client when a friend joins: "join:t:AB12" is sent,
  // PresenceLink strips "join:", and acceptInvitation splits "t:AB12" into kind and code.
  const std::string secret = (offer_->kind == JoinKind::tournament ? "join:t:" : "join:m:") + offer_->code;
  activity.set("party"_n, Table::make({{"id"_n, "ostrevan-" + offer_->code},
                                       {"size"_n, Table::list({offer_->size, offer_->max})}}));
  activity.set("secrets"_n, Table::make({{"join"_n, secret}}));
  return activity;
}

void DiscordPresence::setJoinCode(const std::optional<std::string>& code, JoinKind kind, int size, int max) {
  offer_ = code ? std::optional(Offer{*code, kind, size, max}) : std::nullopt;
  dirty_ = true;
}

void DiscordPresence::handleJoinRequest(const std::string& secret) {
  if (secret.empty() || !game_) return;
  invitation_ = secret;
  invitedAt_ = surroundings_.now();
  acceptInvitation();
}

// Runs on arrival and again each frame. The invitation is dropped when it is too old, when link
// play is open or in a battle; while isFree_ says no it is kept for a later frame.
void DiscordPresence::acceptInvitation() {
  if (invitation_.empty()) return;
  if (surroundings_.now() - invitedAt_ > INVITATION_LASTS) return invitation_.clear();
  const bool isLinked =  // perhaps under a monster's pages or the mod manager
      std::ranges::any_of(recordsOf(game_->stack().states()), [](const Table& screen) {
        return screen.get("stage"_n).truthy() && screen.get("net"_n).truthy();
      });
  if (isLinked || whereabouts_.inBattle()) return invitation_.clear();
  if (!isFree_()) return;
  // Emptied before the event and the screen, so neither a listener that calls back nor one that
  // raises can make it run twice.
  const std::string secret = std::exchange(invitation_, "");
  // "t:AB12" gives kind t and code AB12; a bare "AB12" counts as a match with the whole text as
  // its code.
  const bool hasKind = secret.size() > 2 && isLetter(secret[0]) && secret[1] == ':';
  const std::string kind = hasKind ? secret.substr(0, 1) : "m", code = hasKind ? secret.substr(2) : secret;
  Runtime::emit("discord.join_requested"_n, Table::make({{"code"_n, code}, {"kind"_n, kind}}));
  const JoinScreen& open = joinScreens_[static_cast<int>(kind == "t" ? JoinKind::tournament : JoinKind::match)];
  if (open) open(*game_, code);
}

void DiscordPresence::shutdown() {
  // The list is moved out first, so a second shutdown finds nothing left to cancel.
  for (const Function& cancel : std::exchange(unsubs_, {})) cancel({});
  link_.leave();
  game_ = nullptr;
  invitation_.clear();
  offer_.reset();
}

}  // namespace kirvane
