#pragma once
#include <functional>
#include <memory>

#include "map/Overworld.h"
#include "ui/widgets/Sequence.h"
#include "world/Following.h"
#include "world/People.h"
#include "world/ScriptQueues.h"
#include "world/ScriptedMoves.h"
#include "world/Talk.h"
#include "world/Walking.h"
#include "world/Warps.h"
#include "world/WorldPicture.h"
#include "world/field/Field.h"
#include "world/fights/Encounters.h"
#include "world/fights/Fights.h"
#include "world/fights/Trainers.h"
#include "world/online/ServersMap.h"

namespace kirvane {

// How the player comes onto a map.
struct Arrival {
  static constexpr const char *BY_SERVER = "authority", *SERVERS_RELOAD = "authority_story";
  std::string via;        // for mods: "boot", "warp", "connection", "reload", "checkpoint", or one of those above
  bool seamless = false;  // without a break in the picture
  bool keepMusic = false;
  bool freshBoot = false;    // the map's song begins at once
  bool checkpoint = false;   // all is as it was left: no entry script, and nothing is written to the save
  bool throughDoor = false;  // the player steps out of a door that they land on

  static Arrival from(const Table& options);  // as scripts and mods write it
  bool byServer() const { return via == BY_SERVER || via == SERVERS_RELOAD; }
};
Table forMods(const Arrival& arrival);

// The first generation's overworld: the screen on which the player walks. It changes maps and orders what happens in a
// logic step; each subject has a class of its own beside this one. The game owns it for as long as it runs, and pushes
// its face with (map id, x, y, facing, options).
class OverworldController : public Overworld {
 public:
  explicit OverworldController(Game& game);
  ~OverworldController() override;

  void enter(const Values& given) override;
  void exit() override;
  void update(double) override;
  void updateScene() override;
  void draw() override { picture_.draw(face()); }
  bool hasZones() const override { return true; }
  std::optional<PaletteZones> sgbPalettes(Game&) override { return picture_.interfaceZones(face()); }
  std::optional<PaletteZones> sgbWorldZones() const override;

  void captureSave(Table save) const;  // writes where the player is
  bool isBusy() const;                 // a scene has the player's buttons
  bool isFree() const;                 // on top, and not busy
  bool inScene() const;                // a talk or a scene is not over, whatever it shows meanwhile
  bool isWalledIn() const { return walking_.isWalledIn(); }

  // At once, without a transition. Both raise Error for a map that the dataset lacks.
  void setMap(const std::string& mapId, Cell cell, Direction facing, const Arrival& arrival);
  Map loadMap(const std::string& mapId) const;
  Table neighbor(const std::string& mapId) const;  // its entry in `neighbors`, or absent
  bool bikeAllowed(const std::string& mapId) const override;

  ScriptRunner& runner() const override { return scripts_.runner(); }
  void queueScript(const Table& rows, const Table& extras = {}) override { scripts_.queue(rows, extras); }
  void startParallel(const Value& rowsOrName, const Table& extras = {}) override;
  void killParallel(const Table& runner) override { scripts_.killParallel(runner); }
  void play(Sequence::Body scene) override;
  void marchInPlace(const Entity& npc) override { moves_.marchInPlace(npc); }
  void scriptMove(const Entity& entity, Direction direction, int cells, const Function& onDone = {},
                  bool collide = false) override;
  bool checkLedgeHop(Direction direction) override { return walking_.checkLedgeHop(direction); }
  void startWarpTo(const std::string& mapId, Cell cell, std::optional<Direction> facing = {},
                   const Function& onDone = {}, bool keepMusic = false) override;
  void takeWarp(const Table& warp) override { warps_.take(warp); }
  void rememberOutdoor(const std::string& mapId, Cell door) override { warps_.rememberOutdoor(mapId, door); }
  void showMapText(const std::string& textConstant, const Entity& npc = {}, const Function& onDone = {}) override;
  void placeFollower() override { following_.onMapEntered(); }
  bool followerMakeWay(const Function& onDone) override { return following_.tobrinsLabMakeWay(onDone); }
  Following& following() override { return following_; }
  Field& field() override { return field_; }
  void pushBattle(const Table& battle) override { fights_.pushBattle(battle); }
  void afterBattle(const std::string& result, const Table& battle) override { fights_.afterBattle(result, battle); }
  bool restoreBattleContinuation(const Table& battle, const Table& origin) override {
    return fights_.restoreBattleContinuation(battle, origin);
  }
  void engageTrainer(const Entity& npc, const Function& onDone = {}, const Engagement& how = {}) override {
    trainers_.engageTrainer(npc, onDone, how);
  }
  bool trainerDefeated(const Entity& npc) const override { return trainers_.trainerDefeated(npc); }
  void offerGymTm(const Table& victory, const Function& onDone) override;

  // For the classes of this room.
  Game& game() const { return game_; }
  ScriptedMoves& moves() { return moves_; }
  People& people() { return people_; }
  ServersMap& serversMap() { return serversMap_; }
  Warps& warps() { return warps_; }
  Fights& fights() { return fights_; }
  Encounters& encounters() { return encounters_; }
  Trainers& trainers() { return trainers_; }
  void finishStep();  // one of the player's own
  bool pressA();      // true when something answered
  void openStartMenu();
  void runOrQueue(const Table& rows, const Table& extras);
  void showBubble(const Entity& over, int frames, const Function& onDone);  // of surprise
  void hideObject(const Value& mapId, const Value& name);                   // for good
  // Gives what the loaded map's hook answers; the game and the overworld go before these arguments.
  Value callHook(const Name& hook, const Values& arguments = {});
  // What it does at once stands. What it would have the player watch is dropped.
  void callHookWithoutScenes(const Name& hook, const Values& arguments);
  // A callback for other screens and scripts. It does nothing once the overworld has been left.
  Function later(std::function<void()> action) const;
  Function later(std::function<void(const Values&)> action) const;

 private:
  static const ObjectClass& type();
  void clearScene();
  void leaveMap(bool overSeam, bool stays = false);
  void fillMap(const Map& map, bool overSeam);
  void settleIn(const Arrival& arrival);
  void crossSeam();
  void advance(bool onTop);

  Game& game_;
  std::shared_ptr<bool> stay_;                   // from enter to exit
  std::vector<std::weak_ptr<Sequence>> scenes_;  // what they wait for keeps them
  ScriptQueues scripts_{*this};
  ScriptedMoves moves_{*this};
  People people_{*this};
  Walking walking_{*this};
  Following following_{*this};
  Warps warps_{*this};
  Talk talk_{*this};
  Field field_{*this};
  Fights fights_{*this};
  Encounters encounters_{*this};
  Trainers trainers_{*this};
  ServersMap serversMap_{*this};
  WorldPicture picture_{game_};
};

}  // namespace kirvane
