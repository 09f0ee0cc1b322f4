// The first generation's overworld controller, as a table of calls into the second's world and three seams out of it.
#include "base/BoundForMods.h"
#include "base/ModCode.h"
#include "base/SparseLog.h"
#include "base/Tables.h"
#include "core/FixedStep.h"
#include "core/Game.h"
#include "core/gen2/Clock.h"
#include "mods/gen2/Facade.h"
#include "world/Connections.h"
#include "world/ModRequests.h"
#include "world/gen2/Entry.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/ModObjects.h"
#include "world/gen2/Movements.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/People.h"
#include "world/gen2/Presses.h"
#include "world/gen2/Routines.h"
#include "world/gen2/ScriptBoxes.h"
#include "world/gen2/Steps.h"
#include "world/gen2/Trainers.h"
#include "world/gen2/Walking.h"
#include "world/gen2/Warps.h"
#include "world/gen2/WorldAPI.h"
#include "world/gen2/field/Field.h"

namespace kirvane::gen2 {

namespace {

// One call of a member, with a world that shows a map.
struct OverworldCall {
  Facade facade;
  World& world;
  // A reference that holds only for the length of the call. Work that runs later has to copy what
  // it needs, as callback() does.
  const Values& given;

  const Value& operator[](size_t index) const { return given[index]; }
  Cell cell(size_t at) const { return Cell::from(given[at], given[at + 1]); }
  int collisionAhead() const { return world.entry().cellCollisionAcross(world.player().facingCell()); }
  // None while the player is in a step, which a second would tear.
  std::optional<Direction> way() const {
    // A word that names no direction also ends as none, so callers test the result before they use
    // it.
    return world.player().moving() ? std::nullopt : directionNamed(given[0].text());
  }
  void warnIf(bool asked, const char* key, std::string_view warning) const {
    if (asked) facade.warnOnce(key, warning);
  }
  // The function is copied out of the arguments, which are gone by the time it runs. An absent one
  // is allowed and does nothing, so a member can pass this on without asking whether a callback
  // was given.
  Function callback(size_t at) const {
    return world.later([done = Function(given[at])](const Values&) { done.absent() ? Values{} : done({}); });
  }
};
using Ow = const OverworldCall&;

// Who is where.

Values pushableAtCell(Ow ow) {
  for (const Npc& npc : ow.world.npcs())
    if (npc.isStrengthBoulder() && npc.covers(ow.cell(0))) return {npc};
  return {};
}

Values npcByIndex(Ow ow) {
  // Index 1 asks for entity 2. The upper bound keeps index + 1 below LAST_TALKED, so that number
  // is never looked up as an object. An index above the range answers absent without a warning,
  // one below 1 warns first.
  if (const int index = ow[0].integer(); index >= 1 && index < Npc::LAST_TALKED - 1)
    return {ow.world.people().objectEntity(index + 1)};
  if (ow[0].number() < 1)
    ow.facade.warnOnce("ow.npcByIndex.range",
                       "[%s] OverworldState.npcByIndex(%s): object indices start at 1 on both generations; the player "
                       "is objectId 0 on Orvo and is world.player, not an entry in this list",
                       ow[0].shown());
  return {};
}

Values pooledNpc(Ow ow) {
  // Passing the world's own pool is correct use and stays silent; only a different one is worth a
  // warning. The second argument is not read at all.
  ow.warnIf(!ow[0].absent() && !ow[0].is(ow.world.get("npcPool"_n)), "ow.pooledNPC.pool",
            "[%s] OverworldState.pooledNPC ignores the pool argument: Orvo pools on the World (World:pooledNpc)");
  const ObjectDef object(ow[3]);
  return object.absent() ? Values{} : Values{ow.world.people().pooledNpc(ow[2].text(), object)};
}

// (maps, id, hops)
Values computeNeighbors(const Values& given) {
  // Works on the maps it is given and needs no world, which is why it is set directly in
  // buildOverworld() and not through the member table. Corners come in cells and leave in pixels:
  // a corner at x = 10 gives ox = 10 * Cell::PIXELS.
  Table neighbors = Table::make();
  for (const auto& [id, corner] :
       Connections::around(Table(given[0]), given[1].text(), given[2].integer(Entry::NEIGHBOR_HOPS)))
    neighbors.append(Table::make({{"id"_n, id}, {"ox"_n, corner.x * Cell::PIXELS}, {"oy"_n, corner.y * Cell::PIXELS}}));
  return {neighbors};
}

// From map to map.

Values setMapForMod(Ow ow) {
  const Table options(ow[4]);
  const auto asks = [&](const Name& option) { return options.get(option).truthy(); };
  // keepFollower decides whenever it is given, even as false; keepBramblit counts only if it is
  // absent. With keepFollower = false and keepBramblit = true the follower is not kept.
  const bool keep = asks(options.get("keepFollower"_n).absent() ? "keepBramblit"_n : "keepFollower"_n);
  ow.world.entry().setMap({ow[0].text(), ow.cell(1), directionNamed(ow[3].text())},
                          asks("seamless"_n) ? EntryMethod::connection : EntryMethod::warp,
                          {.via = options.get("via"_n).text(), .music = asks("keepMusic"_n), .follower = keep});
  return {true};
}

Values reloadMapForMod(Ow ow) {
  // No id means the current map. The id of another map reloads nothing and still answers true.
  if (ow[0].absent() || ow[0].is(ow.world.map().id())) ModObjects(ow.world).reloadMap();
  return {true};
}

Values takeGivenWarp(Ow ow) {
  World& world = ow.world;
  const WarpDef warp(ow[0]);
  if (warp.absent() || world.isBusy()) return {};
  // The warp that the player stands on goes through takeUnderfoot(). Any other is resolved from
  // its destination alone, wherever the player is.
  if (warp.is(world.map().def().warps().at(world.map().warpAt(world.player().cell()))))
    return {world.warps().takeUnderfoot()};
  // A warp whose destination is BACK names no fixed place, so the place comes from wayBack().
  const auto place = warp.destWarp() == WarpDef::BACK ? world.warps().wayBack()
                                                      : world.warps().ofWarp(warp.destMap(), warp.destWarp());
  // The place is copied into the sequence, since the local one ends with this call. True therefore
  // means that a place was found and the travel handed over, not that the player has arrived.
  if (place) world.play([&world, place](Sequence& then) { world.warps().travel(then, *place, EntryMethod::door); });
  return {place.has_value()};
}

Values startWarpTo(Ow ow) {
  ow.warnIf(!ow[4].absent(), "ow.startWarpTo.onDone",
            "[%s] OverworldState.startWarpTo drops onDone on Orvo (World:warpToMapId has no completion callback); a "
            "mod chaining off it stalls");
  return ow.world.face().call("warpToMapId"_n, {ow[0], ow[1], ow[2], ow[3]});
}

Values healPointForMod(Ow ow) {
  const auto place = ow.world.warps().healPoint();
  if (!place) return {};
  return {Table::make({{"map"_n, place->map}, {"x"_n, place->cell.x}, {"y"_n, place->cell.y}})};
}

Values warpToHealPoint(Ow ow) {
  ow.warnIf(
      !ow[0].absent(), "ow.warpToHealPoint.onDone",
      "[%s] OverworldState.warpToHealPoint drops onDone and opts.arrive on Orvo (World:warpToSpawn takes neither)");
  ow.world.warps().warpToSpawn();
  return {};
}

// Steps.

Values crossEdge(Ow ow) {
  // Serves both checkEdgeExit and crossConnection. It moves only when the next cell lies off the
  // map: on a map 20 cells wide, a player at x = 19 who goes right would reach x = 20. Inside the
  // map it answers false and leaves the player alone, and movePlayer() is not reached when
  // canStep() refuses.
  const auto way = ow.way();
  Walking& walking = ow.world.walking();
  return {way && !ow.world.map().inBounds(ow.world.player().cell().toward(*way)) && walking.canStep(*way) &&
          walking.movePlayer(*way)};
}

// The side may be named by the compass as well. The landing is the cell over there that is nearest to the player.
Values connectionLanding(Ow ow) {
  const MapDef here = ow.world.map().def();
  // byCompass is what the map's connections hold under the word given. The loop compares it with
  // each side's connection, so a word that is not a direction name still finds its side.
  const Table maps = ow.world.data().maps(), byCompass = here.table("connections"_n).table(ow[0]);
  for (const Direction side : DIRECTIONS) {
    const Table connection = kirvane::Map::connection(here, side);
    const auto neighbor = Connections::at(maps, here, side);
    if (!neighbor || !(ow[0].is(directionName(side)) || connection.is(byCompass))) continue;
    const MapDef there(maps.get(Value(neighbor->id)));
    const Table tileset = ow.world.data().tilesets().table(there.tileset());
    // The side was found but its tileset was not, so looking at further sides is pointless and the
    // answer is absent.
    if (tileset.absent()) break;
    const Cell from = ow.world.player().cell(), size = kirvane::Map::sizeOf(there);
    // Holds a coordinate within 0 and count - 1.
    const auto within = [](int at, int count) { return std::max(0, std::min(at, count - 1)); };
    // The player's cell is moved into the neighbor's own coordinates and then clamped. With the
    // neighbor's corner at x = 5 and a width of 10, a player at x = 18 lands at 13, clamped to 9,
    // and one at x = 3 lands at -2, clamped to 0.
    return {there, tileset, within(from.x - neighbor->corner.x, size.x), within(from.y - neighbor->corner.y, size.y),
            connection};
  }
  return {};
}

Values leaveOverMat(Ow ow) {
  const Npc player = ow.world.player();
  // takeUnderfoot() stands last because it acts, while the tests before it only read. The player
  // must be facing the way that the mat under them points.
  return {!ow.world.isBusy() && !player.moving() &&
          Permissions::mat(ow.world.map().cellCollision(player.cell())) == player.facing() &&
          ow.world.warps().takeUnderfoot()};
}

Values scriptMove(Ow ow) {
  return ModObjects(ow.world).walk(Npc(ow[0]), ow[1], ow[2], Function(ow[3]), Table(ow[4]).get("collide"_n).truthy());
}

// The state of the map.

Values setDark(Ow ow) {
  ow.warnIf(true, "ow.setDark",
            "[%s] OverworldState.setDark only has an effect on maps whose palset is DARKNESS; elsewhere it is a no-op "
            "(Orvo's dimming is a palette set, not a state boolean)");
  // The flag is the reverse of the argument: setDark(true) clears flashUsed. The palettes are
  // applied after it, so that they are worked out from the new flag.
  ow.world.routines().flashUsed = !ow[0].truthy();
  return {ow.world.entry().applyPalettes()};
}

Values bikeAllowed(Ow ow) {
  const MapDef def(ow.world.data().maps().get(ow[0]));
  // An unknown map id answers false and never reaches the test of the environment.
  return {!def.absent() && Walking::environmentAllows(def.environment())};
}

// Presses and field moves.

Values tryHiddenObject(Ow ow) {
  // Tells which item lies at the cell. Nothing here picks it up or marks it as found, and an item
  // already found is not in the list.
  for (const BgEvent& event : ow.world.presses().unfoundItems())
    if (event.cell() == ow.cell(0)) return {event.hiddenItem()};
  return {};
}

Values trySurf(Ow ow) {
  ow.warnIf(!ow[2].absent(), "ow.trySurf.onClose",
            "[%s] OverworldState.trySurf drops onClose on Orvo: World:trySurfOW takes the faced cell from the player "
            "and has no callback");
  return {!ow.world.isBusy() && ow.world.field().offerFor(collision("WATER"))};
}

Values tryCut(Ow ow) {
  constexpr int SAPLING = collision("SAPLING");
  // The faced cell has to be a sapling before anything is offered; the arguments of the call play
  // no part.
  return {!ow.world.isBusy() && ow.collisionAhead() == SAPLING && ow.world.field().offerFor(SAPLING)};
}

Values goFishing(Ow ow) {
  // A name is turned away before the lookup by item number. The empty answer reaches the mod as
  // absent, while a rod that cannot be used now gives false.
  if (ow[0].kind() == Kind::text) {
    ow.facade.warnOnce("ow.goFishing.rod",
                       "[%s] OverworldState.goFishing takes a Gen 2 ITEM ID on Orvo, not a Gen 1 rod name like %s",
                       ow[0]);
    return {};
  }
  const FieldMoves::Action* rod = FieldMoves::byMeans(ow.world.numbers().item(ow[0]));
  Field& field = ow.world.field();
  // The comparison rests on the order of Field::Id: whatever stands at oldRod or after it is taken
  // for a rod. An action for another item has to stay before oldRod, or it could be started from
  // here.
  if (!rod || rod->id < Field::Id::oldRod || ow.world.isBusy() || field.verdict(rod->id) != Field::Verdict::available)
    return {false};
  field.use(rod->id);
  return {true};
}

Values flyToMap(Ow ow) {
  World& world = ow.world;
  // The sorted order makes the choice repeatable when several spawns land on the same map: the
  // first that matches is taken.
  for (const auto& [key, spawn] : sortedEntries(world.data().landmarks().table("spawns"_n))) {
    const auto place = world.warps().spawn(key.text());
    if (!place || !ow[0].is(place->map)) continue;
    // Asked only once a spawn has matched, so false means not now, while a map without a spawn
    // gives the warning and an absent answer.
    if (world.isBusy()) return {false};
    const Monster knower = FieldMoves::partyMoveUser(world.save(), FieldMoves::of(Field::Id::fly).means);
    // The one who flies is the party member that knows the move, or else the first in the party.
    // With an empty party there is nobody to show, and the player travels directly with the flight
    // entry. Both values are copied, because the sequence may outlive this call.
    world.play([&world, place, flyer = knower.absent() ? world.save().party().at(1) : knower](Sequence& then) {
      flyer.absent() ? world.warps().travel(then, *place, EntryMethod::flight) : world.field().fly(then, *place, flyer);
    });
    return {true};
  }
  ow.facade.warnOnce("ow.flyTo." + ow[0].shown(),
                     "[%s] OverworldState.flyTo(%s): no landmark spawn lands on that map, so Orvo has no fly "
                     "destination for it",
                     ow[0].shown());
  return {};
}

Values openPcForMod(Ow ow) {
  ow.world.open("Gen2CenterPcMenu", Table::make(), {"onClose"_n}, ow.callback(0));
  return {true};
}

Values nurseHeal(Ow ow) {
  // The world is captured by reference and the callback by value, because ow and its arguments do
  // not last beyond this call.
  ow.world.play([&world = ow.world, done = ow.callback(0)](Sequence& then) {
    world.effects().playHealMachine(then, MapEffects::Healing::center);
    healParty(world.save());
    done({});
  });
  return {true};
}

Values trainerDefeated(Ow ow) {
  // The argument may be an object that carries a trainer, or something whose definition is itself
  // the trainer. The first is preferred and the second used when it is absent.
  const Table def = Entity(ow[0]).def(), trainer = Npc(ow[0]).def().trainer();
  return {ow.world.trainers().trainerBeaten(trainer.absent() ? def : trainer)};
}

Values engageTrainer(Ow ow) {
  ow.warnIf(!ow[2].absent() || !ow[3].absent(), "ow.engageTrainer.text",
            "[%s] OverworldState.engageTrainer drops endBattleText / skipBattleText on Orvo: the trainer flow is an "
            "extracted SCRIPT and there is nowhere to put them");
  const Npc npc(ow[0]);
  // Someone without trainer data is still engaged, through their ordinary script.
  const bool started = npc.def().trainer().absent() ? ow.world.startScript(npc.def().script())
                                                    : ow.world.trainers().startTrainerScript(npc, false);
  // Called at once, with whether the script has started. It says nothing of how a battle ends, and
  // it also runs with false when nothing started.
  if (const Function done(ow[1]); !done.absent()) done({started});
  return {started};
}

Values checkTrainerSight(Ow ow) {
  return {!ow.world.isBusy() && ow.world.trainers().checkTrainerBattle()};
}

Values startTrainerApproach(Ow ow) {
  ow.warnIf(!ow[0].absent(), "ow.startTrainerApproach.npc",
            "[%s] OverworldState.startTrainerApproach drops its npc and distance on Orvo: World:trainerApproach takes "
            "them from the World's own sight scan, so a specific object cannot be approached");
  return checkTrainerSight(ow);
}

Values showMapText(Ow ow) {
  const Value body = Table(ow.world.get("text"_n)).get(ow[0]);
  // Only an entry of kind text is printed. The comma runs showText() first and then makes true the
  // answer.
  if (body.kind() == Kind::text) return ow.world.boxes().showText(body.text(), ow.callback(2), false, 0), Values{true};
  ow.facade.warnOnce("ow.showMapText." + ow[0].shown(),
                     "[%s] OverworldState.showMapText(%s): Orvo's text ids are ROM pointer strings, so a TEXT_* "
                     "constant resolves to nothing; printing nothing rather than the key",
                     ow[0].shown());
  return {};
}

Values applyFieldPoison(Ow ow) {
  // No value becomes an absent answer, so a mod sees a table only when poisonStep() has returned a
  // list.
  const auto fainted = Steps::poisonStep(ow.world.save().party());
  return fainted ? Values{Table::make({{"fainted"_n, listFrom(*fainted)}})} : Values{};
}

// What a member answers without a world, and for the world's own no.
enum class No { absent, isFalse, reason, asItIs };
struct OverworldMember {
  const char* name;
  // Chooses what a falsy first value becomes. With absent it is turned into nothing, with isFalse
  // into false, and with reason into nothing while later values such as a message are kept. With
  // asItIs the member's own answer passes unchanged, so false and absent can mean different
  // things.
  No no;
  // A plain function pointer, so an entry's lambda cannot capture; whatever it needs comes through
  // the call.
  Values (*run)(Ow);
};
// overworldFunction() keeps a reference to its entry, so the table must last as long as the
// functions built from it.
constexpr OverworldMember OVERWORLD_MEMBERS[] = {
    {"npcAtCell", No::absent, [](Ow ow) { return Values{ow.world.npcAt(ow.cell(0))}; }},
    {"pushableAtCell", No::absent, pushableAtCell},
    {"npcByIndex", No::absent, npcByIndex},
    {"pooledNPC", No::absent, pooledNpc},

    {"setMap", No::absent, setMapForMod},
    {"rebuildNeighbors", No::absent, [](Ow ow) { return ow.world.entry().refreshNeighbors(), Values{}; }},
    {"reloadMap", No::absent, reloadMapForMod},
    {"takeWarp", No::absent, takeGivenWarp},
    {"startWarpTo", No::asItIs, startWarpTo},
    {"canCollisionWarp", No::isFalse, [](Ow ow) { return Values{!ow.world.isBusy()}; }},
    {"refreshStandingOnWarp", No::absent, [](Ow ow) { return ow.world.warps().armWarpCheck(), Values{}; }},
    {"healPoint", No::absent, healPointForMod},
    {"warpToHealPoint", No::absent, warpToHealPoint},

    {"dirHeld", No::absent, [](Ow ow) { return Values{ow.world.get("heldDir"_n)}; }},
    {"handleInput", No::absent, [](Ow ow) { return ow.world.pollInput(ow.world.game().input()), Values{}; }},
    {"stepForwardOrCrossEdge", No::absent,
     [](Ow ow) { return Values{ow.way() && ow.world.walking().movePlayer(*ow.way())}; }},
    {"checkLedgeHop", No::isFalse,
     [](Ow ow) { return Values{ow.way() && ow.world.walking().tryLedgeJump(*ow.way())}; }},
    {"checkEdgeExit", No::isFalse, crossEdge},
    {"crossConnection", No::isFalse, crossEdge},
    {"connectionLanding", No::absent, connectionLanding},
    {"checkBoulderPush", No::isFalse,
     [](Ow ow) { return Values{ow.way() && ow.world.walking().tryPushBoulder(*ow.way())}; }},
    {"checkForcedMovement", No::absent, leaveOverMat},
    {"scriptMove", No::reason, scriptMove},
    {"updateScriptMoves", No::absent, [](Ow ow) { return ow.world.movements().update(), Values{}; }},

    {"timeOfDay", No::absent, [](Ow ow) { return Values{daytimeWord(Clock::daytime(ow.world.save()))}; }},
    {"setDark", No::asItIs, setDark},
    {"bikeAllowed", No::isFalse, bikeAllowed},
    {"replaceBlock", No::asItIs,
     [](Ow ow) {
       // A missing coordinate becomes -1, so that it is not mistaken for column or row 0.
       return Values{ModObjects(ow.world).replaceBlock(ow[0].integer(-1), ow[1].integer(-1), ow[2].integer())};
     }},
    {"addRuntimeObject", No::absent, [](Ow ow) { return ModObjects(ow.world).add(ow[0], Table(ow[1]), ow[2].text()); }},
    {"removeRuntimeObject", No::absent, [](Ow ow) { return ModObjects(ow.world).remove(ow[0], ow[1].text()); }},

    {"tryHiddenObject", No::absent, tryHiddenObject},
    {"hasHiddenItemLeft", No::isFalse, [](Ow ow) { return Values{!ow.world.presses().unfoundItems().empty()}; }},
    {"facingIsShoreOrWater", No::isFalse, [](Ow ow) { return Values{Permissions::surfable(ow.collisionAhead())}; }},
    {"facingIsLandDismount", No::isFalse,
     [](Ow ow) { return Values{ow.world.player().surfing() && Permissions::isLand(ow.collisionAhead())}; }},
    {"trySurf", No::asItIs, trySurf},
    {"tryCut", No::absent, tryCut},
    {"partyKnows", No::isFalse,
     [](Ow ow) { return Values{!FieldMoves::partyMoveUser(ow.world.save(), ow[0].text()).absent()}; }},
    {"goFishing", No::asItIs, goFishing},
    {"flyTo", No::asItIs, flyToMap},
    {"openPC", No::absent, openPcForMod},
    {"nurseHeal", No::absent, nurseHeal},
    {"trainerDefeated", No::isFalse, trainerDefeated},
    {"engageTrainer", No::asItIs, engageTrainer},
    {"checkTrainerSight", No::isFalse, checkTrainerSight},
    {"startTrainerApproach", No::absent, startTrainerApproach},
    {"showMapText", No::absent, showMapText},
    {"applyFieldPoison", No::absent, applyFieldPoison},
    {"queueScript", No::reason,
     [](Ow ow) {
       return Held<WorldAPI>::make(ow.world.game(), ow.facade.name()).face().call("queueScript"_n, ow.given);
     }},
};

// It may be called with a dot, or as a method of the facade or of the world.
Function overworldFunction(Facade facade, const Table& self, const OverworldMember& member) {
  return boundForMods(self, [facade, &member](const Values& bound) {
    // The facade comes first in bound and is dropped here. The next line drops a second receiver:
    // for a facade F, a call with a dot arrives as (F, 3, 4) and one with a colon as (F, F, 3, 4),
    // and both leave (3, 4). A world in that place is dropped too.
    Values given = withoutFirst(bound);
    if (given[0].is(bound[0]) || objectOf<World>(given[0])) given = withoutFirst(given);
    World* world = facade.liveWorld(member.name);
    // Answers before the general rule below, so the mod gets the reason and not a bare absent
    // value.
    if (!world && member.no == No::reason) return ModRequests::notDone("no overworld");
    Values answer = world ? member.run({facade, *world, given}) : Values{};
    // Gives the answer a first value, which the lines below read and may replace.
    if (answer.empty()) answer.emplace_back();
    if (!answer[0].truthy() && member.no != No::asItIs)
      answer.front() = member.no == No::isFalse ? Value(false) : Value();
    return answer;
  });
}

constexpr std::string_view LIVE_FIELDS[] = {"map", "player", "npcs", "entities", "ghosts", "npcPool", "camera"};

Value readOfOverworld(Facade facade, const Value& key) {
  const std::string name = key.text();
  if (std::ranges::count(LIVE_FIELDS, name)) {
    const Value field = facade.liveWorldFace(name).get(key);
    // A false field reads as absent too.
    return field.truthy() ? field : Value();
  }
  if (name == "neighbors")
    facade.warnOnce("ow.neighbors",
                    "[%s] OverworldState.neighbors has no Gen 2 backing with the Gen 1 shape: Orvo's entries carry "
                    "`id`, not `map`.  world.neighbors plus world.maps[nb.id] is the honest route");
  if (name != "isOverworld") return {};
  facade.warnOnce("ow.isOverworld",
                  "[%s] OverworldController.isOverworld exists on this facade so a module compare works, but Orvo's "
                  "world is NOT on the state stack: a scan of game.stack.states finds nothing.  Use "
                  "mod.world:overworld()");
  return true;
}

void writeToOverworld(Facade facade, Table self, const Value& key, const Value& value) {
  // Other keys go into the facade's own table, which is where OverworldSeam looks for a mod's
  // function.
  if (!std::ranges::count(LIVE_FIELDS, key.text())) return self.set(key, value);
  // Without a world the value is dropped and not kept for later.
  if (Table world = facade.liveWorldFace(key.text()); !world.absent()) world.set(key, value);
}

// One member of the facade that the world calls, once a mod has put a function of its own there.
struct OverworldSeam {
  Table self;
  Name name;
  // Read once, when the seam is made, so the defaults must already be in the table. A function put
  // there earlier by someone else would count as the default and never be called.
  Value byDefault = self.get(name);

  // None when the world's own is due.
  template <class... Given>
  std::optional<Values> call(World& world, const Given&... given) const {
    // Looked up anew at each call, so a patch takes effect at once and so does its removal.
    const Function theirs(self.get(name));
    if (theirs.absent() || theirs.is(byDefault)) return std::nullopt;
    try {
      // The mod's function gets the world's face as its first argument, not the facade.
      return ModCode::run(theirs, {world.face(), given...});
    } catch (const std::exception& failure) {
      SparseLog::error("%sa mod's OverworldController.%s failed: %s", ModCode::tagOf(theirs), name.text(),
                       failure.what());
      // A failure counts as no answer, so the caller goes on as if nothing had been patched.
      return std::nullopt;
    }
  }
};

World::Seams seamsOf(const Table& self) {
  // The answer of the mod's update is dropped; it is passed the length of one fixed step.
  const auto worldTick = [seam = OverworldSeam{self, "update"_n}](World& world) { seam.call(world, FixedStep::STEP); };
  // One that has failed may have begun something all the same.
  const auto interactWrapper = [seam = OverworldSeam{self, "interact"_n}](World& world) {
    // Whatever the mod returns counts as handled, even false, because only the presence of an
    // answer is tested.
    return seam.call(world) || !world.acceptsMenuInput();
  };
  const auto talkToWrapper = [seam = OverworldSeam{self, "talkTo"_n}](World& world, const Npc& npc) {
    // Here the value itself decides: only a truthy first value counts, and no answer is the same
    // as false.
    return seam.call(world, npc).value_or(Values{})[0].truthy();
  };
  // The order has to match the fields of World::Seams.
  return {worldTick, interactWrapper, talkToWrapper};
}

}  // namespace

Table buildOverworld(Facade facade) {
  const Function interact([facade](const Values& given) {
    // A world passed as the receiver is used as it is; otherwise the live one is looked up. A mod
    // that wraps interact and calls the function it replaced comes through here.
    World* world = objectOf<World>(given[0]);
    if (!world) world = facade.liveWorld("interact");
    return world ? world->face().call("interactBody"_n, {}) : Values{};
  });
  // update and talkTo do nothing by default. They are there so that a mod finds a function to
  // wrap, and so that the seams have something to compare with.
  Table self = Table::make({{"update"_n, Function([](const Values&) { return Values{}; })},
                            {"interact"_n, interact},
                            {"talkTo"_n, Function([](const Values&) { return Values{false}; })},
                            {"computeNeighbors"_n, Function(computeNeighbors)}});
  for (const OverworldMember& member : OVERWORLD_MEMBERS)
    self.set(Value(member.name), overworldFunction(facade, self, member));
  // Has to follow the filling of the table, since each seam reads its default now. Only update,
  // interact and talkTo get one; replacing another member changes what callers of the facade get.
  World::seams() = seamsOf(self);
  return intercepted(
      [facade](const Values& given) { return Values{readOfOverworld(facade, given[1])}; },
      [facade](const Values& given) { return writeToOverworld(facade, Table(given[0]), given[1], given[2]), Values{}; },
      self);
}

}  // namespace kirvane::gen2
