#pragma once
#include "support/peers/ServedPlayer2.h"

namespace kirvane {

// A battle of the second generation that the server fights for a player: what the two sides show, and what the player
// may answer. Nothing is reckoned here; a script says what happens.
struct Encounter2 {
  using Json = GatewayPeer::Json;
  using Events = std::vector<Json>;

  Encounter2(ServedPlayer2& player, const std::string& kind, Json enemy, Json trainer = false);

  static Json fighter(int species, int level, int hp, int mostHp);
  static Json trainer(const std::string& id, const std::string& ofClass, const std::string& name);
  static Json text(const std::string& text) { return {{"kind", "text"}, {"text", text}}; }
  static Json hp(const char* side, const Json& of) {
    return {{"kind", "hp"}, {"side", side}, {"hp", of["hp"]}, {"max_hp", of["max_hp"]}};
  }
  static Json animation(const char* side, const std::string& move) {
    return {{"kind", "animation"}, {"side", side}, {"move_key", move}, {"parameter", 0}, {"hit_sound", "normal"}};
  }

  // The next revision, which for the first time puts the player into the battle.
  void ask(const Events& events = {});  // for the next action
  void askOf(const std::string& prompt, const Json& choices, const Events& events = {});
  void reject();  // the last answer
  void hear(const std::string& choice);
  void end(const std::string& result, const Events& events = {});  // until the player has left it

  ServedPlayer2& player;
  GatewayPeer& game;
  std::string id, kind, pack;  // a ball that can be thrown
  Json enemy, foe;
  int active = 1, revision = 0;

 private:
  void say(const std::string& state, const std::string& prompt, const Json& choices, const Events& events,
           const Json& result = false);
  Json last_;
};

}  // namespace kirvane
