#pragma once
#include "host/Clock.h"
#include "services/presence/PresenceLink.h"
#include "services/presence/Whereabouts.h"

namespace kirvane {

// Shows the player's friends where a first-generation game stands, and lets them ask to join a link room. It stays off
// without an application id, under a driver, and where there is no desktop. No call waits or raises. Main thread only.
class DiscordPresence {
 public:
  static constexpr double MIN_UPDATE_INTERVAL = 2, RECONNECT_INTERVAL = 30, INVITATION_LASTS = 300;
  enum class JoinKind { match, tournament };

  struct Surroundings {
    std::function<double()> now = monotonicSeconds;
    std::function<std::vector<std::string>()> endpoints = PresenceLink::endpoints;
  };
  static DiscordPresence& shared();
  explicit DiscordPresence(Surroundings surroundings) : surroundings_(std::move(surroundings)) {}
  ~DiscordPresence() { shutdown(); }
  DiscordPresence(const DiscordPresence&) = delete;

  // Once the mods are loaded; `shutdown` comes before the game's end. At the title and in a scene an invitation
  // waits, for some minutes.
  void init(
      Game& game, std::function<bool()> isFree = [] { return true; });
  void update();  // once a frame
  void shutdown();

  // Offers the relay's code to friends; nothing takes it back.
  void setJoinCode(const std::optional<std::string>& code, JoinKind kind = JoinKind::match, int size = 1, int max = 2);
  void handleJoinRequest(const std::string& secret);  // "m:CODE" or "t:CODE"; the latest counts

  // Link play tells here, once for the process, how it opens the screen that joins with a code.
  using JoinScreen = std::function<void(Game& game, const std::string& code)>;
  void registerJoinScreen(JoinKind kind, JoinScreen open) { joinScreens_[static_cast<int>(kind)] = std::move(open); }

 private:
  struct Offer {
    std::string code;
    JoinKind kind;
    int size, max;
  };
  void subscribe();
  void tendLink();
  void flush(bool force);
  void acceptInvitation();
  Table buildActivity() const;

  Surroundings surroundings_;
  JoinScreen joinScreens_[2];
  Game* game_ = nullptr;  // while it is on
  std::function<bool()> isFree_;
  std::string invitation_;
  double invitedAt_ = 0;
  std::vector<Function> unsubs_;
  PresenceLink link_;
  Whereabouts whereabouts_;
  std::optional<Offer> offer_;
  int64_t startedAt_ = 0;
  std::string lastSent_;
  double lastSendAt_ = 0, nextReconnectAt_ = 0;
  bool dirty_ = false, loggedAbsent_ = false;
};

}  // namespace kirvane
