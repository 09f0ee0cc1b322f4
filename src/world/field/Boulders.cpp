/*
 * Lets the player push boulders, one cell at a time, once Strength is in use. Using it sets
 * `strengthActive` on the world, and a push is refused without that mark. A permitted push plays
 * as a sequence: the boulder moves, dust shows, a hole may swallow it, and then the hook is
 * called. Each Boulders method first offers the call to a mod and does nothing more if one
 * answers.
 */
#include "world/field/Boulders.h"

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/FieldDefaults.h"
#include "core/Flags.h"
#include "core/RomText.h"
#include "core/StateStack.h"
#include "display/transitions/Transition.h"
#include "world/CallBack.h"
#include "world/OverworldController.h"
#include "world/field/FieldAnimation.h"
#include "world/field/MapRecords.h"

namespace kirvane {

static Table holeAt(const OverworldController& world, Cell cell) {
  return recordAt(ofThisMap(world, "wavrel"_n).table("holes"_n), cell);
}

void Boulders::useStrength(const Table& member, const Function& onDone) {
  if (world_.byMod("useStrengthFieldMove"_n, member, onDone)) return;
  // Set before the sequence starts, so the ability doesn't depend on the messages being finished.
  world_.face().set("strengthActive"_n, true);
  world_.play([user = Monster(member), onDone](Sequence& then) {
    Game& game = then.game();
    const std::string name = user.displayName(game.data());
    // Holds its own copies of the data and species, because the text box calls it later.
    const Function cry([data = game.data(), species = user.species()](const Values&) {
      return Values{Sound::playCry(data, species).face()};
    });
    then.say(romText(game.data(), "_UsedStrengthText", "%s used\nSTRENGTH.", {name}),
             Table::make({{"auto"_n, Table::make({{"sound"_n, cry}})}}));
    then.say(romText(game.data(), "_MovesBouldersText", "%s can\nmove boulders.", {name}));
    then.await([&](const Function& done) { game.stack().push(Transition::whiteFlash(game, std::nullopt, done)); });
    callBack(onDone);
  });
}

// Gives an empty entity when nobody stands there or the sprite isn't listed as a boulder in the
// game's data.
Entity Boulders::pushableAtCell(Cell cell) const {
  if (const auto answer = world_.byMod<Entity>("pushableAtCell"_n, cell)) return *answer;
  const Entity npc = world_.npcAtCell(cell);
  const Table sprites(FieldDefaults::field(world_.game().data(), "boulderSprites"_n));
  return !npc.absent() && isListed(sprites, npc.spriteId()) ? npc : Entity();
}

// True means that a push has begun, not that it has ended. A boulder still moving is refused, so
// two pushes can't overlap on it.
bool Boulders::checkBoulderPush(Direction direction) {
  if (const auto answer = world_.byMod<bool>("checkBoulderPush"_n, direction)) return *answer;
  if (!world_.face().get("strengthActive"_n).truthy()) return false;
  const Entity boulder = pushableAtCell(world_.player().cell().toward(direction));
  if (boulder.absent() || boulder.moving()) return false;
  const Map map = world_.map();
  const Cell beyond = boulder.cell().toward(direction);
  // On a door or on stairs it would shut the way for good. A hole is no warp.
  const bool shutsWay = map.isWarpTileCell(beyond) && !map.warpAtCell(beyond).absent();
  if (shutsWay || !Collision::canMove(map, world_.entities(), boulder, direction)) return false;
  Sound::play(world_.game().data(), "Boulder_Slide");
  world_.play([this, boulder, direction](Sequence& then) {
    // Read before the move, because the dust belongs to the cell that was left. Pushed right from
    // (5, 4), the boulder leaves dust there, and the hole is looked up at (6, 4).
    const Cell from = boulder.cell();
    then.await([&](const Function& done) { world_.scriptMove(boulder, direction, 1, done); });
    then.await([&](const Function& done) { startDustAnim(from, done); });
    boulderIntoHole(boulder);
    world_.callHook("onBoulderMoved"_n, {boulder});
  });
  return true;
}

// Only one boulder waits below each hole. A second that went the same way would be missed at its own.
bool Boulders::boulderIntoHole(const Entity& boulder) {
  if (const auto answer = world_.byMod<bool>("boulderIntoHole"_n, boulder)) return *answer;
  const Table hole = holeAt(world_, boulder.cell()), save = world_.game().save();
  // The flag marks a hole as used. Once it is set, another boulder on that cell stays where it is.
  const std::string flag = hole.get("flag"_n).text();
  if (hole.absent() || Flags::get(save, flag)) return false;
  Sound::play(world_.game().data(), "Fall_Through");
  Flags::set(save, flag);
  world_.hideObject(world_.map().id(), boulder.name());
  // The boulder hidden on this map reappears as another object on the map below. Both the flag and
  // this toggle are kept in the save, so they outlast the visit.
  Table(save).ensure("objectToggles"_n).ensure(hole.get("toMap"_n)).set(hole.get("object"_n), true);
  return true;
}

void Boulders::startDustAnim(Cell cell, const Function& onDone) {
  constexpr int DUST_FRAMES = 16;
  if (world_.byMod("startDustAnim"_n, cell, onDone)) return;
  world_.play([this, cell, onDone](Sequence& then) {
    Showing(world_.face(), FieldAnimation::DUST, cell).play(then, DUST_FRAMES);
    callBack(onDone);
  });
}

}  // namespace kirvane
