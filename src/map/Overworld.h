#pragma once
#include "core/Screen.h"
#include "map/Entity.h"
#include "map/Map.h"

namespace kirvane {

class FieldActions;
class FollowerScenes;
class Game;
class ScriptRunner;
class Sequence;

// How a script wants a trainer's fight to differ from the one that the header describes.
struct Engagement {
  std::string endBattleText;  // what the beaten trainer says on the battle's screen
  bool skipBattleText = false;
  std::string endBattleSound;
  bool endTextIsDialogue = true;  // it stands for the `dialogue` of the victory's record, which is then not shown again
};

// The screen on which the player walks, as menus, battles and scripts know it; world/OverworldController.h is the
// screen itself. What stands still is read and written in fields of its face, by scripts, mods and us alike:
//
//   map, player, npcs, entities, npcPool    who and what is there; `entities` are those that block a cell
//   follower                                the third edition's, while it is out; one of the `npcs` as well
//   neighbors                               the maps around, each {map, ox, oy, npcs} with its corner in our pixels
//   emote                                   {npc, frames, bubble, onDone}; without an npc a bare pause
//   cameraPan                               {ox, oy, fromX, fromY, toX, toY, frames, t, onDone}
//   scriptMoves, marchers, npcMoveLocks     who walks at a script's bidding
//   runner, pendingScripts, parallelRunners, parallelQueue
//   transitioning, doorWarp, keepMusicOnce, whiteFadeOnce, lastOutdoor, fadeOverlay, tileAnimOverride
//   healAnim                                {balls, lit} while the healing machine works
//   engaging                                from a trainer's first look to the last reward
//   cutAnim, dustAnim, fishPose, flyAnim, flyArrive, teleportOut   world/field/FieldAnimation.h
//   shipAnim, shake                         the ship as she leaves; the pixels by which a lift shakes the picture
//   dark, strengthActive
//   poisonFlash                             steps for which the picture is darkened
class Overworld : public Screen {
 public:
  static Overworld* entered(const Game& game);  // null until the game's overworld shows a map

  Map map() const { return Map(get("map"_n)); }  // absent before the first entry
  Entity player() const { return Entity(get("player"_n)); }
  Table npcs() const { return Table(get("npcs"_n)); }
  Table entities() const { return Table(get("entities"_n)); }
  Table scriptMoves() const { return Table(get("scriptMoves"_n)); }
  Entity npcByIndex(int index) const;  // absent while it is hidden
  Entity npcAtCell(Cell cell) const;   // standing there, or walking in

  // Someone joins or leaves the loaded map, and everyone else stays where they are.
  void addNpc(const Entity& npc);
  void removeNpc(const Entity& npc);
  void replaceBlock(int bx, int by, int block);

  virtual ScriptRunner& runner() const = 0;
  // Runs once the runner is idle and no warp is under way, in the order of asking.
  virtual void queueScript(const Table& rows, const Table& extras = {}) = 0;
  // Rows, or a named script as "MAP_ID/name". It waits for its turn when all slots are taken.
  virtual void startParallel(const Value& rowsOrName, const Table& extras = {}) = 0;
  virtual void killParallel(const Table& runner) = 0;
  // Texts and waits outside the runner. They end where they are when the overworld is left, and a failure is logged.
  virtual void play(std::function<void(Sequence&)> scene) = 0;

  // Walks through everything unless it is to `collide`; then it ends at the first blocked cell. Fires no step hook and
  // no warp. `onDone` comes once, in a later step.
  virtual void scriptMove(const Entity& entity, Direction direction, int cells, const Function& onDone = {},
                          bool collide = false) = 0;
  virtual void marchInPlace(const Entity& npc) = 0;     // for one step
  virtual bool checkLedgeHop(Direction direction) = 0;  // true when the player hops now

  // Without a facing the player keeps theirs. Raises Error for a map that the dataset lacks.
  virtual void startWarpTo(const std::string& mapId, Cell cell, std::optional<Direction> facing = {},
                           const Function& onDone = {}, bool keepMusic = false) = 0;
  virtual void takeWarp(const Table& warp) = 0;  // one of the map's `warps`
  virtual void rememberOutdoor(const std::string& mapId, Cell door) = 0;

  // The talk of this text constant, as if the player had begun it. A sign has no npc.
  virtual void showMapText(const std::string& textConstant, const Entity& npc = {}, const Function& onDone = {}) = 0;

  // The third edition's follower: put beside the player now, and sent out of the rival's way in the lab. `onDone` comes
  // only after a true.
  virtual void placeFollower() = 0;
  virtual bool followerMakeWay(const Function& onDone) = 0;
  virtual FollowerScenes& following() = 0;

  virtual FieldActions& field() = 0;
  virtual bool bikeAllowed(const std::string& mapId) const = 0;

  // Battles are given by their faces. The push plays the theme and the wipe first; whoever pushes one calls
  // `afterBattle` from its `onFinish`, which after a loss takes the player to be healed.
  virtual void pushBattle(const Table& battle) = 0;
  virtual void afterBattle(const std::string& result, const Table& battle) = 0;
  // Gives a battle that was rebuilt from a checkpoint the ending that its origin describes. False when it can't.
  virtual bool restoreBattleContinuation(const Table& battle, const Table& origin) = 0;
  // A trainer's line, the battle, and after a win all that battle/Victories.h holds for it.
  virtual void engageTrainer(const Entity& npc, const Function& onDone = {}, const Engagement& how = {}) = 0;
  virtual bool trainerDefeated(const Entity& npc) const = 0;
  virtual void offerGymTm(const Table& victory, const Function& onDone) = 0;

  // One step of what scripts may wait for, their runner included: for a screen that stands over the map meanwhile.
  virtual void updateScene() = 0;

  // Those of the world canvas, once it has been drawn in this frame.
  virtual std::optional<PaletteZones> sgbWorldZones() const = 0;

 protected:
  using Screen::Screen;
};

}  // namespace kirvane
