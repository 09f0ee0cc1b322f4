#pragma once
#include <random>

#include "support/peers/GatewayPeer.h"

namespace kirvane {

// What a game server of the second generation holds of the player whom it serves, in the words of the wire, and the
// messages that are made of it. A script changes it as it pleases: nothing is checked, and no rule of the game is known
// here. The maps, species, moves and texts are the practice game's.
struct ServedPlayer2 {
  using Json = GatewayPeer::Json;
  static constexpr const char* TICKET = "join-ticket-of-the-tests_0123456789abcdef";
  using Moves = std::vector<std::pair<int, int>>;  // a number and its PP

  // `texts` is the file of the texts that the players' own games have.
  ServedPlayer2(GatewayPeer& game, const std::string& texts);

  // One of the party. `gen2` is its state.
  static Json monster(int id, int species, int level, int hp, const Moves& moves);
  static Json stored(int id, int species, int level, int slot);
  static void setHp(Json& monster, int hp);
  static void change(Json& monster) { monster["runtime_revision"] = monster["runtime_revision"].get<int>() + 1; }

  void beVeteran();  // with two monsters, and the means to use their moves
  // From the admission on the server changes the profile by itself, at moments that depend on the number. What was
  // asked for the profile before is refused then, and who turns away from a counter may come back to it.
  void changeAtRandom(unsigned seed);

  void admit();        // takes the game's connection, and greets it with all that is held
  void tellProfile();  // which is a revision later then
  void changeUnasked();
  void publish();      // the next tick's world
  void changeField();  // likewise, with a new revision of what the player can do there
  void stand(const std::string& zone, int x, int y, const std::string& facing);  // without a word to the game
  // Once the player is free, which the game tells by its next input.
  void appear(const std::string& zone, int x, int y, const std::string& facing);
  void step(const std::string& direction);  // pressed, shown, and over once it is released
  void stepTo(const std::string& direction, const std::string& toZone, int toX, int toY, const std::string& transition);
  void awaitPress();  // of A

  // Something that the last press of A opens, and then what it holds. The other two are over once the game asks to end
  // them.
  void open(const std::string& kind, const std::string& id, const Json& members = Json::object());
  void awaitClose(const Json& members = Json::object());
  void hearClose(const Json& members = Json::object());  // without their end
  void closes();                                         // of its own accord
  int interactions() const { return interactions_; }     // so many, which is the number of the last
  void read(const std::string& beginning);               // a sign, all of it

  // A scene: its texts by how they begin, and the labels of its answers. "trigger" may be changed.
  void tellStory(const std::vector<std::string>& texts, const std::vector<std::string>& labels,
                 const Json& changes = Json::object());
  Json hearAnswer(const std::string& label);
  void resolve(const Json& command, const std::string& reason = "applied");

  // Any of the operations on the profile. What was put off must come again as it was, unless the profile is another by
  // then. The result echoes the request.
  Json hearOperation(const std::string& type, const Json& members = Json::object(),
                     const Json& ofRefusal = Json::object());
  void settle(const Json& request, const Json& members = Json::object());
  void refuse(const Json& request, const std::string& reason, const Json& members = Json::object());

  static Json bare(Json request);  // as it was asked for, without its type and number

  Json& member(int id);
  Json own() const;
  Json snapshot() const;
  Json field() const;
  Json profile() const;
  std::string newId();
  std::string textRef(const std::string& beginning) const;

  GatewayPeer& game;
  int id = 7, revision = 1, money = 3000, storyRevision = 1;
  std::string name = "ORVA";
  Json starter;  // null before the choice
  std::vector<Json> party, storage;
  std::map<std::string, int> balls, items;
  Json seen = Json::array(), caught = Json::array(), beaten = Json::array();
  Json flags = Json::object(), badges = Json::object();

  std::string shard = "home-1", zone = "FERNWICK_TOWN", facing = "down", mode = "world", travelMode = "walk", encounter;
  int x = 12, y = 8, tick = 1000;
  Json movement = false;
  std::vector<Json> others, followers, standing, walking;  // player records, and what the map shows
  Json clock{{"weekday", 1}, {"hour", 12}, {"minute", 0}, {"time_of_day", "DAY"}};
  int fieldRevision = 1;
  bool isLit = false, isStrong = false;
  Json edits = Json::array(), objects = Json::array(), intents = Json::array();
  struct Revisions {
    int profile = 1, story = 1;
    bool operator==(const Revisions&) const = default;
  };
  Revisions reached;  // with the last request, or what it has changed

 private:
  std::map<std::string, std::string> texts_;  // what the game shows, without breaks, by its key
  int ids_ = 0, interactions_ = 0, storyStep_ = 0;
  Revisions scene_;              // when it was told
  std::function<void()> again_;  // opens what was opened last
  Json putOff_;
  std::optional<std::minstd_rand> dice_;
  std::string epoch_;
};

}  // namespace kirvane
