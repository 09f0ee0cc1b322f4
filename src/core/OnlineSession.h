#pragma once
#include <string>
#include <vector>

#include "base/Value.h"

namespace kirvane {

class Game;
class Input;
class Owner;
namespace online {
class HandoffAuthority;
class MenuAuthority;
class NearbySession;
class SocialLayer;
}  // namespace online

// The map of an online game, which the server keeps.
class OnlineOverworld {
 public:
  static OnlineOverworld* of(const Game& game);  // null offline, and where the game doesn't ask for it

  // The overworld calls it once in each step in which it is on top.
  virtual void captureOverworldInput(const Input& input) = 0;
  // The other players and their followers on the map in sight, as entities.
  virtual std::vector<Table> drawPlayers() const = 0;

  // Who answers a talk. The server's may have a line to show at once.
  struct Talk {
    bool isServers = false;
    std::string line;
  };
  virtual Talk talk(const std::string& mapId, const std::string& textConstant) const = 0;

 protected:
  ~OnlineOverworld() = default;
};

// What the player wants of the server, where `Owner` has no word for it. The answer, which comes later, shows itself.
// False when it can't be sent now, and then nothing has happened. Members of the party and their moves are counted from
// 1, and 0 is none.
class OnlineRequests {
 public:
  static OnlineRequests* of(const Game& game);  // as above

  virtual bool sendFieldItem(const std::string& item, int member, int moveSlot = 0, int forgetSlot = 0) = 0;
  virtual bool sendMachineTeach(const std::string& machine, int member, int forgetSlot = 0) = 0;
  virtual bool sendWorldItem(const std::string& item) = 0;
  virtual bool sendVuzedarure(int source, int target) = 0;  // the move that shares HP
  // "cut", "surf", "strength", "flash", "bicycle", "vosk_flute", or "fish" with a rod.
  virtual bool sendFieldAction(const std::string& action, const std::string& rod = "") = 0;
  // "fly" to a map, "dig" and "teleport" by a member; "elevator" to a floor and "home" by none.
  virtual bool sendFieldMove(const std::string& kind, int member = 0, const std::string& targetMap = "") = 0;

 protected:
  ~OnlineRequests() = default;
};

// Online play as the rooms before `online` see it; `Game::online()` has it. The server owns the game then. What a
// session can do is asked for by subject, and null where its generation has no such thing.
class OnlineSession {
 public:
  virtual ~OnlineSession() = default;
  virtual bool isAdmitted() const = 0;  // `Game::online()` has asked

  virtual OnlineOverworld* overworld() { return nullptr; }
  virtual OnlineRequests* requests() { return nullptr; }
  virtual Owner* owner() { return nullptr; }                  // see inventory/Owner.h
  virtual online::MenuAuthority* menus() { return nullptr; }  // for storage and shops
  virtual online::NearbySession* nearby() { return nullptr; }
  virtual online::SocialLayer* friends() { return nullptr; }
  virtual online::HandoffAuthority* handoff() { return nullptr; }
};

}  // namespace kirvane
