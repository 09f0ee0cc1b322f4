// The map: its blocks, its light, the bedroom's things, and the ways to another.
#include "base/Logger.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "save/gen2/Decorations.h"
#include "world/gen2/EngineFlags.h"
#include "world/gen2/Entry.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/ModScripts.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/People.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/StoneTable.h"
#include "world/gen2/Warps.h"
#include "world/gen2/hooks/Hooks.h"

namespace kirvane::gen2 {

namespace {

// The script goes on when the new map can be seen, or its next text would stand on the white.
void enterFromScript(World& world, const Place& place, EntryMethod method) {
  world.warps().jump(place, method);
  world.scripts().hold(MapEffects::FADE_FRAMES);
}

// Enters the current map anew on the cell where the player stands, with the fade and the wait of
// any other warp.
void enterAgain(World& world, EntryMethod method) {
  enterFromScript(world, {world.map().id(), world.player().cell()}, method);
}

void reloadFromScript(World& world, bool withSetup) {
  world.reloadMap(withSetup);
  // The fade is lifted only after a reload with setup, and the script waits only if there was one
  // to lift. Without setup the reload is over at once.
  if (withSetup && world.effects().liftFade()) world.scripts().hold(MapEffects::FADE_FRAMES);
}

void addWarpHooks(World& world, Hooks& hooks) {
  hooks.script(VmHooks::warpTo, [&world](int group, const Value& number, const Value& x, const Value& y,
                                         const std::string& facing) {
    const std::string map = world.numbers().map(group, number);
    // An unknown map leaves the player where they are. The script is not held either, as no fade
    // has begun.
    if (map.empty())
      return Logger::warn("gen2 world: a script warps to map %s of group %d, which there is not", number, group);
    enterFromScript(world, {map, Cell::from(x, y), directionNamed(facing)}, EntryMethod::warp);
  });
  hooks.script(VmHooks::badWarp, [&world] { enterAgain(world, EntryMethod::warp); });
  hooks.script(VmHooks::newLoadMap, [&world](int byte) {
    // A byte below the first entry method counts as a plain warp. Higher ones are taken as they
    // come.
    const bool known = byte >= static_cast<int>(EntryMethod::warp);
    const EntryMethod method = known ? static_cast<EntryMethod>(byte) : EntryMethod::warp;
    // A reload stays on this map, so it returns before the armed place is taken and leaves that
    // for a later entry.
    if (method == EntryMethod::reload) return reloadFromScript(world, true);
    // A ride ends where the warp under the player leads, which "warpcheck" has noted.
    const std::optional<Place> beyond = world.warps().takeArmedPlace();
    // With nothing armed by "warpcheck", the player comes in again on the same cell.
    beyond ? enterFromScript(world, *beyond, method) : enterAgain(world, method);
  });
  hooks.script(VmHooks::reloadMap, [&world](bool withSetup) { reloadFromScript(world, withSetup); });
  hooks.script(VmHooks::warpCheck, [&world] { world.warps().armWarpCheck(); });
  hooks.script(VmHooks::setWarpMod, [&world](int warp, int group, int number) {
    world.warps().setBackupWarp(world.numbers().map(group, number), warp);
  });
  hooks.script(VmHooks::setBlackoutMap,
               [&world](int group, int number) { world.warps().setBlackoutMap(world.numbers().map(group, number)); });
  hooks.script(VmHooks::warpToSpawn, [&world] {
    world.warps().warpToSpawn();
    // This warp does not go through `enterFromScript`, so it has to hold the script for the fade
    // itself.
    world.scripts().hold(MapEffects::FADE_FRAMES);
  });
}

void addDecorationHooks(World& world, Hooks& hooks) {
  hooks.special(SpecialHooks::toggleDecorationsVisibility, [&world] {
    for (const auto& figure : Decorations(world.game().data()).visibility(Decorations::state(world.save()))) {
      // The flag is the reverse of the figure's presence: a figure with a byte has its flag
      // cleared and its sprite put in, and one without has the flag set and keeps its old sprite.
      world.events().set(figure.flag, !figure.byte);
      if (figure.byte) world.people().setVariableSprite(figure.sprite, *figure.byte);
    }
    // Asked for once after the loop, when all flags and sprites are in place.
    world.people().rebuildLater();
  });
  hooks.special(SpecialHooks::toggleMaptileDecorations, [&world] {
    const Decorations::Placement placed = Decorations::state(world.save());
    for (const auto& [x, y, block] : Decorations(world.game().data()).tiles(placed)) world.map().setBlock(x, y, block);
    // The poster's sign follows the same placement as the blocks, so that the two agree.
    world.events().set(Decorations::POSTER_SIGN_FLAG, Decorations::posterVisible(placed));
  });
  hooks.script(VmHooks::decorationSlot, [&world](const std::string& description) {
    for (const auto& described : Decorations::DESC_SLOTS) {
      // Looks for the slot by its key. A description that no slot has ends the loop and gives an
      // empty answer.
      if (described.key != description) continue;
      const int id = Decorations::state(world.save()).in(described.slot);
      // Answers with two values, the decoration's id and its name; the name is absent for a slot
      // that is not marked as named.
      return Values{id, described.named ? Value(Decorations(world.game().data()).name(id)) : Value()};
    }
    return Values{};
  });
}

void addEffectHooks(World& world, Hooks& hooks) {
  hooks.script(VmHooks::earthquake, [&world](int force, int frames) { world.effects().earthquake(force, frames); });
  hooks.special(SpecialHooks::fade, [&world](const std::string& kind) {
    // The word holds both direction and colour: "outWhite" fades out to white. Any other ending
    // means black, and any other beginning means fading in.
    const auto tint = kind.ends_with("White") ? MapEffects::Tint::white : MapEffects::Tint::black;
    kind.starts_with("out") ? world.effects().fadeOut(tint) : world.effects().fadeIn(tint);
    world.scripts().hold(MapEffects::FADE_FRAMES);
  });
  hooks.script(VmHooks::healAnim, [&world](int machine, const Function& done) {
    // `play` is given `done` along with the sequence, so the script waits for the machine's
    // animation and needs no hold.
    world.play(done, [&world, machine](Sequence& then) {
      world.effects().playHealMachine(then, machine);
      return Values{};
    });
  });
}

// The chamber's name becomes part of an event's name: "NORTH" asks for EVENT_NORTH_WALL_OPEN. A
// name without an event gives -1.
int wallFlag(World& world, const std::string& chamber) {
  return world.engineFlags().names().event("EVENT_" + chamber + "_WALL_OPEN").value_or(-1);
}

}  // namespace

void addMapHooks(World& world, Hooks& hooks) {
  addWarpHooks(world, hooks);
  addDecorationHooks(world, hooks);
  addEffectHooks(world, hooks);
  hooks.script(VmHooks::mapId, [&world] { return world.map().id(); });
  hooks.script(VmHooks::rowsOfVerb, [&world](const Table& row) { return ModScripts::rowsOnMap(world, row); });
  hooks.script(VmHooks::changeBlock, [&world](int x, int y, int block) { world.map().setBlock(x, y, block); });
  hooks.script(VmHooks::changeMapBlocks, [&world](int bank, int address) {
    // The script knows the blocks only by bank and address, so each map's record is compared with
    // them. The blocks found are laid on the current map, which stays the same map otherwise. If
    // nothing matches, nothing changes, and if several match, the last one stays.
    for (const auto& [id, def] : world.data().maps().entries()) {
      const Table place = Table(def).table("blockdata"_n);
      if (place.get("bank"_n).is(bank) && place.get("address"_n).is(address))
        world.map().setBlocks(MapDef(def).blocks());
    }
  });
  hooks.script(VmHooks::writeCmdQueue, [&world](const Value&, const Table& entry) { world.stoneTable().write(entry); });
  hooks.script(VmHooks::delCmdQueue, [&world](int type) { return world.stoneTable().remove(type); });

  // Here a map without a scene answers 0, while `getMapScene` gives an absent value, so that a
  // script can tell the two apart.
  hooks.script(VmHooks::getScene, [&world] { return world.entry().scene(world.map().id()).value_or(0); });
  hooks.script(VmHooks::setScene, [&world](int scene) { world.entry().setScene(world.map().id(), scene); });
  hooks.script(VmHooks::getMapScene, [&world](int group, int number) {
    return orAbsent(world.entry().scene(world.numbers().map(group, number)));
  });
  hooks.script(VmHooks::setMapScene, [&world](int group, int number, int scene) {
    world.entry().setScene(world.numbers().map(group, number), scene);
  });

  hooks.special(SpecialHooks::magnetTrain, [&world](bool toMerrick, const Function& done) {
    world.open("Gen2MagnetTrainRide", Table::make({{"toMerrick"_n, toMerrick}}), {"onDone"_n}, done);
  });
  hooks.special(SpecialHooks::wallOpened,
                [&world](const std::string& chamber) { return world.events().get(wallFlag(world, chamber)); });
  hooks.special(SpecialHooks::openWall,
                [&world](const std::string& chamber) { world.events().set(wallFlag(world, chamber)); });
}

}  // namespace kirvane::gen2
