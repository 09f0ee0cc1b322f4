#pragma once
#include "core/Game.h"
#include "core/OnlineSession.h"
#include "online/client/Roster.h"
#include "online/protocol/Snapshot.h"
#include "online/social/SocialLayer.h"

namespace kirvane::online {

// What the online menus ask of the session, beside what every room may. The first generation's session implements both.
class MenuAuthority : public SocialSession {
 public:
  // Null while nobody is admitted. A menu may outlive the session, so it asks each time.
  static MenuAuthority* of(const Game& game) { return dynamic_cast<MenuAuthority*>(game.online()); }

  virtual PlayerId playerId() const = 0;
  virtual const Snapshot& snapshot() const = 0;  // the last one
  virtual const Roster& roster() const = 0;

  // Each false when it can't be sent now.
  virtual bool sendPvpChallenge(PlayerId target, const std::string& battleStyle) = 0;
  virtual bool sendPvpSpectateJoin(const std::string& encounterId) = 0;

  // The same for what lasts. One that the server asks to hear again goes out again when it is asked for in the same
  // words; until it is settled, no other does.
  virtual bool sendPcTransfer(const std::string& action, MonsterId kirvaneId,
                              std::optional<MonsterId> partyId = {}) = 0;
  virtual bool sendShopPurchase(const std::string& item, int quantity) = 0;
  virtual bool sendShopSale(const std::string& item, int quantity) = 0;
  struct Deal {
    std::string item;
    int quantity = 0;
    bool isSale = false;
  };
  virtual std::optional<Deal> unsettledDeal() const = 0;
  virtual bool transferIsUnsettled() const = 0;

 protected:
  ~MenuAuthority() = default;
};

}  // namespace kirvane::online
