#pragma once
#include "world/Trail.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// Somebody who walks behind the player. No cartridge of this generation has one: it comes out only while a mod's
// predicate says so. It is the world's `follower` and one of its `npcs`, but `passable`; its way is `followerTrail`.
class Follower {
 public:
  static constexpr const char* SPRITE = "SPRITE_BRAMBLIT";
  explicit Follower(World& world) : world_(world) {}

  static Table module();  // for mods: its `SPRITE` is read, and an `update` or `onMapEntered` there stands for ours
  static Table wishes();  // holds the predicate, where no mod sees it; whoever lends `setShouldSpawn` puts it back
  static void setShouldSpawn(const Function& predicate);  // of the game and the world
  static Monster starterInParty(const Save& save);        // the first who is no egg and can fight

  Npc current() const { return Npc(world_.get("follower"_n)); }
  Npc at(Cell cell) const { return current().cell() == cell ? current() : Npc(); }
  void setVisible(bool visible);
  void onMapEntered(bool keep = false);  // puts it under the player, or away; one that is kept stays the same record
  void rebase(Cell by);
  void update();  // between the player's step and those of the people, so that both set out together

  // The same two, by way of mods.
  void enter(bool keep);
  void step();

 private:
  Trail trail() const { return Trail(world_.get("followerTrail"_n)); }
  bool doneByMod(const Name& operation, const Value& options = {});
  bool shouldSpawn();
  void putAway();

  World& world_;
  bool visible_ = true;
};

}  // namespace kirvane::gen2
