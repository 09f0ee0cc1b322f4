#pragma once
#include "core/Game.h"
#include "core/OnlineSession.h"
#include "online/client/Roster.h"

namespace kirvane::online {

// What the menu for storage asks of the first generation's session.
class MenuAuthority {
 public:
  static MenuAuthority* of(const Game& game) { return game.online() ? game.online()->counters() : nullptr; }

  virtual const Roster& roster() const = 0;

  // False when it can't be sent now. One that the server asks to hear again goes out again when it is asked for in the
  // same words; until it is settled, no other does.
  virtual bool sendPcTransfer(const std::string& action, MonsterId kirvaneId,
                              std::optional<MonsterId> partyId = {}) = 0;
  virtual bool transferIsUnsettled() const = 0;

 protected:
  ~MenuAuthority() = default;
};

}  // namespace kirvane::online
