#pragma once
#include <cstdint>
#include <string>

namespace kirvane::gen2::wire {

// All that a battle's screen asks of the session. The screen holds it weakly and in C++ alone, so no mod that is handed
// the screen finds a way to the server. The first three are false when nothing went out.
class BattleHost {
 public:
  virtual ~BattleHost() = default;
  virtual bool sendBattleCommand(const std::string& encounterId, int64_t revision, const std::string& choiceId) = 0;
  virtual bool closeBattle(const std::string& encounterId, int64_t revision) = 0;
  virtual bool sendPvpSpectateLeave(const std::string& encounterId) = 0;
  virtual bool isFailed() const = 0;
  virtual void fail(const std::string& reason) = 0;
};

}  // namespace kirvane::gen2::wire
