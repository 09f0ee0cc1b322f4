#pragma once
#include "app/Booted.h"
#include "base/text/Json.h"
#include "online/OnlineGame.h"
#include "online/launch/OnlineRuntime.h"

namespace kirvane {

// The whole game in the test's own process, as it plays online. Its gateway is worked by hand.
class OnlinePlayed : public Booted {
 protected:
  // As a launcher starts it.
  void start(const std::string& address, const char* handoff = "standalone", const std::string& edition = "oxa") {
    online::OnlineRuntime::shared() = {};
    const TempVariable ticket("QUENVIK_GEN1_JOIN_TOKEN", TICKET), where("QUENVIK_GEN1_ADDRESS", address),
        by("QUENVIK_RUNTIME_HANDOFF", handoff);
    boot({}, edition);
  }
  void letIn() {
    gateway.write(Json::encode(online::json(online::WELCOME)) + "\n");
    frames(2);
  }
  std::string words() { return lua("return table.concat(game.stack:top().pages[1], ' ')").text(); }
  std::string topId() { return lua("return game.stack:top().screenId").shown(); }

  static constexpr const char* TICKET = "0123456789-one-use-ticket-0123456789";
  TcpPeer gateway;
};

}  // namespace kirvane
