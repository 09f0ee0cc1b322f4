/*
 * Starts the game with a join ticket and an address in the environment, then lets the test write
 * the gateway's messages. Each goes out as one line of JSON, followed by two frames in which the
 * game can take it up. To enter is to start and then send hello, profile and world in that order.
 */
#pragma once
#include "app/gen2/SecondGame.h"
#include "online/gen2/LetIn.h"
#include "online/launch/OnlineRuntime.h"

namespace kirvane {

// The second generation's game, started with a ticket. Its gateway is worked by hand.
class SecondOnline : public SecondGame {
 protected:
  void start(const std::string& address) {
    online::OnlineRuntime::shared() = {};
    // Both last until start returns, so boot has to run within this scope.
    const TempVariable ticket("QUENVIK_GEN2_JOIN_TOKEN", "0123456789-one-use-ticket-0123456789"),
        where("QUENVIK_GEN2_ADDRESS", address);
    boot({}, "orvo");
  }
  void say(const std::string& message, const std::string& changes = "") {
    gateway.write(Json::encode(online::changed(message, changes)) + "\n");
    frames(2);
  }
  void enter(const std::string& intents = "[]") {
    start(gateway.address());
    letIn(intents);
  }
  void letIn(const std::string& intents = "[]") {
    say(gen2::wire::HELLO, "location.zone_id='FERNWICK_TOWN'; location.x=9; location.y=6");
    say(gen2::wire::PROFILE);
    say(gen2::wire::WORLD,
        "zone='FERNWICK_TOWN'; players.1.zone_id='FERNWICK_TOWN'; players.1.x=9; players.1.y=6; "
        "field.map_id='FERNWICK_TOWN'; field.intents=" +
            intents);
    gateway.read();
  }
  void choose(const std::string& row) { lua("game:openStartMenuItem('" + row + "')"); }
  // The outer parentheses drop gsub's second result, the count of replacements.
  std::string words() { return lua("return (table.concat(game.stack:top().pages[1], ' '):gsub('  ', ' '))").text(); }

  TcpPeer gateway;
};

}  // namespace kirvane
