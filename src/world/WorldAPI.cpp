/*
 * Carries out what mods ask of the overworld through mod.world. worldApiClass() ties the names to
 * functions, and inWorld() looks up the entered overworld anew at each call before it runs one of
 * them with a WorldCall. The flag methods go through onFlag() instead, which asks for a save.
 * Requests that can't be met answer through notDone() or unknownMap(), so the checks stand before
 * the first change to the world. People are handed out as NpcHandle objects, which check again at
 * each use that their person is still there.
 */
#include "world/WorldAPI.h"

#include "base/Logger.h"
#include "base/Merge.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "core/Flags.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "script/Commands.h"
#include "script/MapScripts.h"
#include "script/ScriptRunner.h"
#include "world/CallBack.h"
#include "world/ModRequests.h"
#include "world/OnWorld.h"

namespace kirvane {

namespace {

// What one request works on. It holds references to the caller's arguments, so nothing that runs
// later may capture it; warpTo() copies what its callback needs.
struct WorldCall {
  OverworldController& world;
  const std::string& modId;
  const Values& given;
  Table data() const { return world.game().data(); }
  Table mapDef(const Value& mapId) const { return Data(data()).maps().table(mapId); }
  bool shows(const Value& mapId) const { return mapId.is(world.map().id()); }
};

using ModRequests::notDone, ModRequests::unknownMap;

// Reads the game from the object's face, which is why NpcHandle sets the same "game" field and can
// use this too. Callers must expect null.
Game* gameOfApi(const Object& api) {
  return objectOf<Game>(api.face().get("game"_n));
}

OverworldController* enteredWorld(const Game* game) {
  return game ? dynamic_cast<OverworldController*>(Overworld::entered(*game)) : nullptr;
}

// The cast holds because these methods are registered for WorldAPI objects alone. Don't wrap a
// method of another class with this; NpcHandle has whileThere() for that.
ObjectClass::Method inWorld(Values (*run)(const WorldCall&)) {
  return [run](Object& api, const Values& given) {
    OverworldController* world = enteredWorld(gameOfApi(api));
    return world ? run({*world, static_cast<WorldAPI&>(api).modId(), given}) : notDone("no overworld");
  };
}

// Places.

Values currentPlace(const WorldCall& call) {
  return {ModRequests::placeOf(call.world.map().id(), call.world.player())};
}

// Warps and signs come from the map's definition, but people from the loaded world, so they are
// marked where they stand now and not where the definition puts them.
Values mapOverview(const WorldCall& call) {
  const Map map = call.world.map();
  ModRequests::Overview overview(map, [&](Cell cell) { return !map.warpAtCell(cell).absent(); });
  overview.markAll("warp", map.def().table("warps"_n));
  overview.markAll("sign", map.def().table("signs"_n));
  for (const Entity& npc : recordsOf<Entity>(call.world.npcs()))
    overview.mark(npc.def().get("item"_n).truthy() ? "item" : "npc", npc.cell());
  return {overview};
}

Values warpTo(const WorldCall& call) {
  const Map there = Map::load(call.data(), call.given[0].text());
  if (there.absent()) return unknownMap(call.given[0]);
  // The cell takes arguments 1 and 2; the facing follows as 3 and the options as 4.
  const Cell cell = cellAt(call.given, 1);
  if (!there.inBounds(cell)) return notDone("outside the map");
  OverworldController& world = call.world;
  const Table options(call.given[4]);
  const std::string arrival = options.get("arrive"_n).text();
  const Function onDone(options.get("onDone"_n));
  // Runs after this call has returned, so the arrival and the callback are captured by value.
  const auto comeDown = [&world, arrival, onDone] {
    world.play([&world, arrival, onDone](Sequence& then) {
      world.field().travel.arrive(then, arrival == "fly");
      callBack(onDone);
    });
  };
  // Flying and teleporting put the player's descent between the fade and onDone; with another or
  // no "arrive", onDone is called straight after the fade. The true below means that the warp was
  // asked for, not that the player has arrived.
  world.startWarpTo(there.id(), cell, directionNamed(call.given[3].text()),
                    arrival == "fly" || arrival == "teleport" ? world.later(comeDown) : onDone,
                    options.get("keepMusic"_n).truthy());
  return {true};
}

Values replaceBlockForMod(const WorldCall& call) {
  // Blocks are two cells wide and high: block 3, 1 begins at cell 6, 2. A missing coordinate
  // becomes -1, thus cell -2, and is refused as outside.
  const int bx = call.given[0].integer(-1), by = call.given[1].integer(-1);
  if (!call.world.map().inBounds({2 * bx, 2 * by})) return notDone("outside the map");
  call.world.replaceBlock(bx, by, call.given[2].integer());
  return {true};
}

// Other maps are read from the dataset whenever they come into sight.
Values invalidateMap(const WorldCall& call) {
  const Value& mapId = call.given[0];
  if (Map::load(call.data(), mapId.text()).absent()) return unknownMap(mapId);
  MapScripts::invalidate(mapId.text());
  const Entity player = call.world.player();
  // A neighbour is loaded along with the current map, so a change to either reloads the current
  // one. The player is put back on the same cell with the same facing, and the music goes on.
  if (call.shows(mapId) || !call.world.neighbor(mapId.text()).absent())
    call.world.setMap(call.world.map().id(), player.cell(), player.facing(),
                      {.via = "reload", .keepMusic = true, .checkpoint = true});
  return {true};
}

// People.

Values toggleObject(const WorldCall& call) {
  const Value &mapId = call.given[0], &name = call.given[1];
  if (call.mapDef(mapId).absent()) return unknownMap(mapId);
  const auto isNamed = [&](const Table& object) { return object.get("name"_n).is(name); };
  // An empty name is refused before its answer could depend on objects that have no name
  // themselves.
  if (name.text().empty() || std::ranges::none_of(recordsOf(call.mapDef(mapId).table("objects"_n)), isNamed))
    return notDone("no such object: " + name.shown());
  // The scripts' own verbs do the work, so a mod's call has the same effect as a row in a script.
  const Function verb(Commands::table().get(call.given[2].truthy() ? "show_object"_n : "hide_object"_n));
  verb({call.world.runner().makeContext({}), mapId, name});
  return {true};
}

// Told now, and not first to the player who speaks to them.
void checkBroughtScript(const WorldCall& call, const Table& script) {
  // A person without a script is fine. Slips are logged under the mod's id and don't stop the
  // spawning.
  if (script.absent()) return;
  const auto isVerb = [&](const std::string& verb) { return !Commands::resolve(call.data(), verb).run.absent(); };
  for (const std::string& slip : ScriptRows::validate(script, isVerb))
    Logger::warn("[%s] mod.world:spawnNpc: scriptKey, %s", call.modId, slip);
}

Values spawnNpc(const WorldCall& call) {
  const Value& mapId = call.given[0];
  if (call.mapDef(mapId).absent()) return unknownMap(mapId);
  if (call.given[1].kind() != Kind::table) return notDone("an object is needed");
  // The object goes into the map's definition first, even when that map is not loaded. Someone is
  // put on the map at once just when it is the current one; the id answered is worked out from map
  // and object, so it is the same in both cases.
  const Table object = ModRequests::addObject(call.mapDef(mapId), Table(call.given[1]), call.modId);
  checkBroughtScript(call, object.table("scriptKey"_n));
  if (call.shows(mapId)) call.world.addNpc(NPC::make(mapId.text(), object));
  return {NPC::idOf(mapId.text(), object)};
}

Values removeNpc(const WorldCall& call) {
  const Result<Table> object = ModRequests::removeObject(Data(call.data()).maps(), call.given[0], call.modId);
  if (!object) return notDone(object.message());
  // The definition has lost the object by now, but whoever was made from it may still stand on the
  // loaded map. They are found by their definition being that very object, not by name.
  for (const Entity& npc : recordsOf<Entity>(call.world.npcs()))
    if (npc.def().is(*object)) call.world.removeNpc(npc);
  return {true};
}

// Someone on the loaded map, for as long as they are there.
class NpcHandle : public Object {
 public:
  NpcHandle(const Game& game, const Entity& npc) : Object(type()) {
    with(face(), {{"game"_n, game.face()}, {"npc"_n, npc}, {"id"_n, npc.id()}});
  }

 private:
  // Mods may keep a handle for longer than its person lasts. The list of people is searched before
  // each use, so a handle kept over a change of map answers a reason instead of moving someone who
  // has gone.
  template <class Run>
  static ObjectClass::Method whileThere(Run run) {
    return [run](Object& handle, const Values& given) {
      OverworldController* world = enteredWorld(gameOfApi(handle));
      const Entity npc(handle.face().get("npc"_n));
      return world && isListed(world->npcs(), npc) ? run(*world, npc, given) : notDone("no longer on the map");
    };
  }

  static const ObjectClass& type() {
    using World = OverworldController&;
    using Given = const Values&;
    static thread_local const ObjectClass shown{{"position"_n, whileThere([](World, Entity npc, Given) {
                                                   return Values{npc.cell().x, npc.cell().y};
                                                 })},
                                                {"face"_n, whileThere([](World, Entity npc, Given given) {
                                                   npc.face(neededDirection(given[0]));
                                                   return Values{true};
                                                 })},
                                                {"scriptMove"_n, whileThere([](World world, Entity npc, Given given) {
                                                   // A missing number counts as 1.
                                                   world.scriptMove(npc, neededDirection(given[0]), given[1].integer(1),
                                                                    Function(given[2]));
                                                   return Values{true};
                                                 })},
                                                {"marchInPlace"_n, whileThere([](World world, Entity npc, Given) {
                                                   world.moves().marchInPlace(npc);
                                                   return Values{true};
                                                 })}};
    return shown;
  }
};

Values npcHandle(const WorldCall& call) {
  if (!call.shows(call.given[0])) return notDone("map is not active");
  const Value& wanted = call.given[1];
  for (const Entity& npc : recordsOf<Entity>(call.world.npcs()))
    for (const Value& key : {npc.def().get("index"_n), npc.def().get("name"_n), npc.get("id"_n)})
      if (!key.absent() && key.is(wanted)) return {Held<NpcHandle>::make(call.world.game(), npc).face()};
  return notDone("no such object: " + wanted.shown());
}

// Scripts and flags.

Values queueScriptOfMod(const WorldCall& call) {
  if (call.given[0].kind() != Kind::table) return notDone("a script is a list of rows");
  const Table source = ModRequests::sourceOf(call.modId, call.world.map().id(), "queueScript");
  // The options are copied before the source is added, so the mod's own table stays as it was and
  // can be used again.
  call.world.queueScript(Table(call.given[0]), with(Merge::shallowCopy(Table(call.given[1])), {{"source"_n, source}}));
  return {true};
}

// These need a save, but no map.
ObjectClass::Method onFlag(Value (*run)(const Table& save, const std::string& name, bool on)) {
  return [run](Object& api, const Values& given) {
    const Game* game = gameOfApi(api);
    if (!game || game->save().absent()) return notDone("no save");
    if (given[0].text().empty()) return notDone("a flag's name is needed");
    return Values{run(game->save(), given[0].text(), given[1].truthy())};
  };
}

// The bool is there to fit the signature that onFlag() expects.
Value readFlag(const Table& save, const std::string& name, bool) {
  return Flags::get(save, name);
}

// A value left out counts as false: setFlag("X") clears X, and setFlag("X", true) sets it. The
// answer is true either way.
Value writeFlag(const Table& save, const std::string& name, bool on) {
  on ? Flags::set(save, name) : Flags::clear(save, name);
  return true;
}

// What the party menu and the bag would do here, without opening them.

struct FieldOffer {
  std::string id, label;
  // Refers to the world's Field, so offers are built and used within one call and not kept.
  std::function<void()> use;
};

// The listing and the use both build their offers here, so an action can't be used under looser
// conditions than it is listed under. There are none while the world is busy or the player is
// between two cells.
std::vector<FieldOffer> fieldOffers(OverworldController& world) {
  std::vector<FieldOffer> offers;
  if (!world.isFree() || world.player().moving()) return offers;
  Field& field = world.field();
  const Table data = world.game().data();
  const Cell ahead = world.player().facingCell();
  // An offer needs both the right place and someone in the party who knows the move. `use` is
  // merely stored here; nothing happens until useFieldAction() calls it.
  const auto offer = [&](const char* id, const char* move, bool here, std::function<void()> use) {
    if (here && field.partyKnows(move)) offers.push_back({id, Strings::get(move), std::move(use)});
  };
  using Surf = FieldActions::SurfVerdict;
  // The verdict decides whether cutting is offered; the cut itself is left to tryCut(), on the
  // cell that was ahead when the offers were made.
  offer("cut", "CUT", field.useCutFieldMove() == FieldActions::CutVerdict::ok, [=, &field] { field.tryCut(ahead); });
  offer("surf", "SURF", field.useSurfFieldMove() == Surf::ok, [=, &field] { field.trySurf(ahead, {}); });
  offer("strength", "STRENGTH", !world.face().get("strengthActive"_n).truthy(),
        [&field] { field.useStrengthFieldMove(field.knowerOf("STRENGTH"), {}); });
  offer("flash", "FLASH", world.face().get("dark"_n).truthy(), [&field] { field.useFlashFieldMove({}); });
  // Teleport and dig leave the same way and differ in where they are offered: out of doors, or on
  // maps that can be escaped from.
  offer("teleport", "TELEPORT", world.map().isOutside(data), [&field] { field.beginTeleportOut(); });
  offer("dig", "DIG", world.map().canBeEscaped(data), [&field] { field.beginTeleportOut(); });
  if (world.player().surfing() || !field.facingIsShoreOrWater()) return offers;
  // The set puts the rods in the order of their ids, whatever order the table gives them in, so
  // the list doesn't change between calls.
  std::set<std::string> rods;
  for (const auto& [rod, catches] : Table(FieldDefaults::field(data, "rods"_n)).entries()) rods.insert(rod.text());
  for (const std::string& rod : rods)
    if (world.game().save().table("inventory"_n).get(rod).number() > 0)
      offers.push_back({rod, Data(data).itemName(rod), [=, &field] { field.goFishing(rod); }});
  return offers;
}

Values availableFieldActions(const WorldCall& call) {
  Table list = Table::make();
  for (const FieldOffer& offer : fieldOffers(call.world))
    list.append(Table::make({{"id"_n, offer.id}, {"label"_n, offer.label}}));
  return {list};
}

Values useFieldAction(const WorldCall& call) {
  // The offers are made anew, so an id from an earlier listing is refused once its conditions no
  // longer hold. The true tells that the action was begun, not how it ends.
  for (const FieldOffer& offer : fieldOffers(call.world))
    if (call.given[0].is(offer.id)) return offer.use(), Values{true};
  return notDone("field action unavailable");
}

// A method added here belongs in inWorld() if it touches the map, and in onFlag() if a save is
// enough. The table is built at the first use in a thread and shared from then on.
const ObjectClass& worldApiClass() {
  static thread_local const ObjectClass shown{
      {"overworld"_n, inWorld([](const WorldCall& call) { return Values{call.world.face()}; })},
      {"current"_n, inWorld(currentPlace)},
      {"mapOverview"_n, inWorld(mapOverview)},
      {"warpTo"_n, inWorld(warpTo)},
      {"replaceBlock"_n, inWorld(replaceBlockForMod)},
      {"invalidateMap"_n, inWorld(invalidateMap)},
      {"toggleObject"_n, inWorld(toggleObject)},
      {"spawnNpc"_n, inWorld(spawnNpc)},
      {"removeNpc"_n, inWorld(removeNpc)},
      {"npc"_n, inWorld(npcHandle)},
      {"queueScript"_n, inWorld(queueScriptOfMod)},
      {"getFlag"_n, onFlag(readFlag)},
      {"setFlag"_n, onFlag(writeFlag)},
      {"availableFieldActions"_n, inWorld(availableFieldActions)},
      {"useFieldAction"_n, inWorld(useFieldAction)}};
  return shown;
}

}  // namespace

WorldAPI::WorldAPI(Game& game, std::string modId) : Object(worldApiClass()), modId_(std::move(modId)) {
  // gameOfApi() reads this field; without it the methods would find neither world nor save.
  face().set("game"_n, game.face());
}

}  // namespace kirvane
