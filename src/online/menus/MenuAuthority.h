#pragma once
#include "core/Game.h"
#include "core/OnlineSession.h"
#include "online/client/Roster.h"

namespace kirvane::online {

// What the menus for storage and shops ask of the first generation's session.
class MenuAuthority {
 public:
  // Null while nobody is admitted. A menu may outlive the session, so it asks each time.
  static MenuAuthority* of(const Game& game) { return game.online() ? game.online()->menus() : nullptr; }

  virtual const Roster& roster() const = 0;

  // Each false when it can't be sent now. One that the server asks to hear again goes out again when it is asked for in
  // the same words; until it is settled, no other does.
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
