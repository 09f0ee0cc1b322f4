#pragma once
#include "online/protocol/Outbound.h"

namespace kirvane::online {

// All that a battle's screen asks of the session. The screen holds it weakly and in C++ alone, so no mod that is handed
// the battle finds a way to the server.
class BattleAuthority {
 public:
  virtual ~BattleAuthority() = default;

  // False when it could not go out now. The menu then stays as it was.
  virtual bool sendBattleCommand(const std::string& encounterId, const outbound::BattleCommand& command) = 0;
  virtual bool sendPvpSpectateLeave(const std::string& encounterId) = 0;
  // The player has left this screen: the session forgets it, and the last state of a battle that is over.
  virtual void battleLeft(const std::string& encounterId, bool isOver) = 0;
  // For when a finished battle is out of sight. False when the player has earned none.
  virtual bool presentLeagueCeremony() = 0;
  virtual void fail(const std::string& reason) = 0;
};

}  // namespace kirvane::online
