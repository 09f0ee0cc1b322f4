#pragma once
#include "support/peers/GatewayPeer.h"

namespace kirvane {

// A record with more members, or with others in their place.
GatewayPeer::Json with(GatewayPeer::Json record, const GatewayPeer::Json& more);

// What a game server holds of the player whom it serves, in the words of the wire, and the messages that are made of
// it. A script changes it as it pleases: nothing is checked, and no rule of the game is known here. The species, moves,
// items and maps are the practice game's.
struct ServedPlayer {
  using Json = GatewayPeer::Json;
  static constexpr const char* TICKET = "join-ticket-of-the-tests_0123456789abcdef";

  // One of a party or of the storage. Its moves are pairs of a number and its PP.
  static Json monster(int id, int species, int level, int hp, const std::vector<std::pair<int, int>>& moves);

  static void revise(Json& monster);  // each lasting change counts

  explicit ServedPlayer(GatewayPeer& game);

  // Each takes the game's next connection.
  void admit();                          // greets it with all that is held
  void redirect(const std::string& to);  // only tells it to come again, with another ticket

  void handOff(const std::string& shard);  // to another shard, where it goes on with what it has

  void stand(const std::string& zone, int x, int y, const std::string& facing);   // without a word to the game
  void appear(const std::string& zone, int x, int y, const std::string& facing);  // wherever the player was before
  void publish(const Json& members = Json::object());                       // what has changed, with the next tick
  void publishOwn(const Json& changed, const Json& unset = Json::array());  // of the player's own state

  // From now on the server changes story and bag by itself at random moments, but never while an operation is
  // unsettled.
  void beRestless(int seed);

  // The player walks a cell: the direction is pressed, and the step ends once it is released.
  void step(const std::string& direction);
  void beginStep(const std::string& direction);
  void endStep();
  // In place of the latter: the step's lasting effects are committed as well, with whatever of them is said here. With
  // a place it was a step through a door.
  void commitStep(const Json& effects = Json::object());
  void commitStep(const std::string& toZone, int toX, int toY, const Json& effects = Json::object());
  void awaitPress();  // of A
  void awaitNod();    // a tap of B, by which a driver says that it has read what needs no answer

  Json partyEntries() const;
  Json storageEntries() const;
  Json itemEntries() const;
  Json story() const;
  Json catalogue() const;
  Json location() const;
  Json snapshot() const;
  Json own() const;
  std::string newId();  // of an operation or an offer
  static int numberOf(const std::string& item);
  int amountOf(const std::string& item) const { return items.value(item, 0); }

  GatewayPeer& game;
  int id = 7, starter = 4;  // 0 before the choice
  std::string name = "OXA";
  int money = 3000, coins = 0, repelSteps = 0, poisonSteps = 0;
  std::vector<Json> party, storage;
  Json items{{"POTION", 3}, {"VOSK_BALL", 5}}, visited = Json::array({"WISKET_TOWN"});
  int storyRevision = 1;
  Json flags = Json::object(), badges = Json::object(), visibility = Json::object(), collected = Json::object();
  Json daycare{{"revision", 1}, {"active", false}, {"steps", 0}, {"levels_grown", 0}};
  Json league{{"revision", 1}, {"stage", 0}, {"completion_count", 0}, {"awaiting_hall", false}};
  Json seen = Json::array(), caught = Json::array();
  Json friends = Json::array(), blocked = Json::array();

  std::string world = "vardel", shard = "home-1", zone = "WISKET_TOWN", facing = "down";
  int x = 12, y = 13, tick = 100, epoch = 1;
  Json movement{}, lastHeal{}, lastOutside{};
  std::vector<Json> others;    // player records
  Json more = Json::object();  // of the snapshot, such as "boulders"
  bool isUnsettled = false;    // an "authority_pending" is

 private:
  void greet(bool resumes);
  void changeByItself();
  int published_ = 0, ids_ = 0;
  bool isIn_ = false;  // between a welcome and the way to another shard
};

}  // namespace kirvane
