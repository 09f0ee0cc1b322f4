#pragma once
#include "support/peers/ServedPlayer.h"

namespace kirvane {

// A battle as the server tells it to one player: each boundary with the view after it, its texts and what is to be
// seen. It fights nothing: the script says what has happened.
struct Encounter {
  using Json = GatewayPeer::Json;
  static Json opponent(int species, int level, int hp);

  // A duel's opponent is a player, of whom the name is known.
  Encounter(ServedPlayer& player, Json enemy, std::string kind = "wild", std::string name = "");

  // At "command", "choice" and so on. What is said besides is the message's, and `view` changes the view.
  void say(const std::string& boundary, const Json& members = Json::object(), const Json& view = Json::object());
  void hear(const Json& command);
  // With all that is settled then, and whom the player has caught.
  void end(const std::string& result, const Json& members = Json::object(), const Json& caught = nullptr);

  Json shown() const;  // the party as the view has it

  ServedPlayer& player;
  GatewayPeer& game;
  std::string id, kind, name;
  Json enemy;
  int revision = 0, active = 1;  // whose turn it is, from 1
  Json evolutions = Json::array();
};

}  // namespace kirvane
