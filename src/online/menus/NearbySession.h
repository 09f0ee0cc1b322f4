#pragma once
#include "core/Cell.h"
#include "core/Game.h"
#include "core/OnlineSession.h"
#include "online/wire/Forms.h"

namespace kirvane::online {

// The session of either generation, as the lists of other players see it.
class NearbySession {
 public:
  // Null while nobody is admitted. A list may outlive the session, so it asks each time.
  static NearbySession* of(const Game& game) { return game.online() ? game.online()->nearby() : nullptr; }

  struct Seen {
    PlayerId id = 0;
    std::string name;  // as it came; may be empty
    Cell cell;
    std::optional<std::string> encounterId{};  // of the fight that they are in; empty for one that can't be watched
  };
  // On the player's own map, and the player first. Nobody while there is no such map.
  virtual std::vector<Seen> playersInSight() const = 0;

  // Each false when it can't be sent now. The style is "legacy" or "experimental".
  virtual bool sendPvpChallenge(PlayerId target, const std::string& battleStyle) = 0;
  virtual bool sendPvpSpectateJoin(const std::string& encounterId) = 0;

 protected:
  ~NearbySession() = default;
};

}  // namespace kirvane::online
