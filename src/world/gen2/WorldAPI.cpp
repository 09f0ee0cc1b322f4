/*
 * Answers the calls that a mod makes on the overworld. The table at the end of the file names the
 * methods and gives each a wrapper, which finds the game through the face of the called object and
 * from there the running world. Handlers for the map get that world together with the arguments
 * and the mod's id, while those for event flags need no more than a save. A handler checks its
 * arguments first and gives a refusal with its reason, so nothing in the world changes before the
 * checks have passed. Field actions go through the same checks when they are listed and when they
 * are used.
 */
#include "world/gen2/WorldAPI.h"

#include "base/Logger.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "world/ModRequests.h"
#include "world/gen2/Entry.h"
#include "world/gen2/ModObjects.h"
#include "world/gen2/ModScripts.h"
#include "world/gen2/People.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/field/Field.h"

namespace kirvane::gen2 {

namespace {

using ModRequests::notDone;

// One call in progress. All members are references, the arguments among them, so it must not
// outlive the handler. What is to happen in a later step needs copies of its own.
struct ApiCall {
  World& world;
  const std::string& modId;
  const Values& given;
  MapDef mapDef(const Value& mapId) const { return MapDef(world.data().maps().get(mapId)); }
  bool shows(const Value& mapId) const { return mapId.is(world.map().id()); }
};

// Null when the face has no game, which the callers turn into a refusal.
kirvane::Game* gameHeldBy(const Object& api) {
  return objectOf<kirvane::Game>(api.face().get("game"_n));
}

// The cast is unchecked: it relies on the overworld of this game being one of the second
// generation. A game without an overworld gives null.
World* worldHeldBy(const Object& api) {
  const kirvane::Game* game = gameHeldBy(api);
  return game ? static_cast<World*>(Overworld::of(*game)) : nullptr;
}

// The world is looked up anew in each call and not kept, so a mod may hold on to the object while
// worlds come and go. Handlers are plain functions without captures, and whatever they need comes
// in through the call.
ObjectClass::Method onMap(Values (*run)(const ApiCall&)) {
  return [run](Object& api, const Values& given) {
    World* world = worldHeldBy(api);
    return world ? run({*world, static_cast<WorldAPI&>(api).modId(), given}) : notDone("no overworld");
  };
}

// Places.

Values overviewOfMap(const ApiCall& call) {
  const Map map = call.world.map();
  // Warps are marked in two ways: the callback tells for a single cell whether it is one, and the
  // list below marks them by kind.
  ModRequests::Overview overview(map, [&](Cell cell) { return map.warpAt(cell) != 0; });
  overview.markAll("warp", map.def().warps());
  for (const BgEvent& event : map.def().bgEvents())
    if (event.hiddenItem().absent()) overview.mark("sign", event.cell());
  // Walks the people who are there now, not the definitions of the map, so somebody hidden gets no
  // mark. An item lying on the ground is also one of them, and is told apart by its itemball.
  for (const Npc& npc : call.world.npcs()) overview.mark(npc.def().itemball().absent() ? "npc" : "item", npc.cell());
  return {overview};
}

Values warpForMod(const ApiCall& call) {
  const Values& given = call.given;
  const auto place = ModScripts::placeable(call.world, given[0], Cell::from(given[1], given[2]));
  if (!place) return notDone(place.message());
  // Called by name through the face, the same entry that mods see. True means that the journey has
  // begun, not that the player has arrived.
  const bool begun = call.world.face().call("warpToMapId"_n, {given[0], given[1], given[2], given[3]})[0].truthy();
  return begun ? Values{true} : notDone("the world is busy");
}

// Other maps are read from the dataset whenever they come into sight.
Values reloadForMod(const ApiCall& call) {
  const Value& mapId = call.given[0];
  // Loads the map once just to learn whether there is one by that id.
  if (Map::load(call.world.game().data(), mapId.text()).absent()) return ModRequests::unknownMap(mapId);
  if (call.shows(mapId))
    ModObjects(call.world).reloadMap();
  else
    call.world.entry().refreshNeighbors();
  return {true};
}

// People.

// One of the loaded map's, present or not.
Npc objectWanted(World& world, const Value& indexOrName) {
  // Goes through the definitions and not through those present, so that somebody hidden can be
  // found and shown again. The key may be an index or a name, and the first match wins. An absent
  // key is turned away first, as it could otherwise equal the missing name of an object.
  for (const ObjectDef& object : world.map().def().objects())
    if (!indexOrName.absent() && (object.get("index"_n).is(indexOrName) || object.get("name"_n).is(indexOrName)))
      return world.people().pooledNpc(world.map().id(), object);
  return {};
}

Values toggleForMod(const ApiCall& call) {
  if (call.mapDef(call.given[0]).absent()) return ModRequests::unknownMap(call.given[0]);
  // An id that is in the dataset but not loaded gets an answer of its own, so a mod can tell a
  // wrong id from a wrong moment.
  if (!call.shows(call.given[0])) return notDone("map is not active");
  const Npc npc = objectWanted(call.world, call.given[1]);
  if (npc.absent()) return notDone("no such object: " + call.given[1].shown());
  call.world.people().show(npc, call.given[2].truthy());
  return {true};
}

// Someone on the loaded map, for as long as they are there.
class PersonHandle : public Object {
 public:
  // Keeps the game and the person, but not the world, which is looked up again in each call.
  PersonHandle(const kirvane::Game& game, const Npc& npc) : Object(type()) {
    with(face(), {{"game"_n, game.face()}, {"npc"_n, npc}, {"id"_n, npc.id()}});
  }

 private:
  // Wraps each method with the test that the person is still listed. A handle kept past a change
  // of map or a removal thus gives a refusal, and the handler never sees a person who has gone.
  static ObjectClass::Method present(Values (*run)(World&, Npc, const Values&)) {
    return [run](Object& handle, const Values& given) {
      World* world = worldHeldBy(handle);
      const Npc npc(handle.face().get("npc"_n));
      return world && isListed(world->npcs(), npc) ? run(*world, npc, given) : notDone("no longer on the map");
    };
  }
  static Values position(World&, Npc npc, const Values&) { return argumentsOf(npc.cell()); }
  static Values turn(World&, Npc npc, const Values& given) { return npc.face(neededDirection(given[0])), Values{true}; }
  static Values walk(World& world, Npc npc, const Values& given) {
    return ModObjects(world).walk(npc, given[0], given[1], Function(given[2]));
  }
  static Values march(World&, Npc, const Values&) { return notDone("marchInPlace has no Gen 2 movement"); }

  static const ObjectClass& type() {
    static thread_local const ObjectClass shown{{"position"_n, present(position)},
                                                {"face"_n, present(turn)},
                                                {"scriptMove"_n, present(walk)},
                                                {"marchInPlace"_n, present(march)}};
    return shown;
  }
};

Values handleForMod(const ApiCall& call) {
  if (!call.shows(call.given[0])) return notDone("map is not active");
  const Npc npc = objectWanted(call.world, call.given[1]);
  // Being defined is not enough here, unlike for toggling: a handle is given out just for somebody
  // who is present.
  if (!isListed(call.world.npcs(), npc)) return notDone("no such object: " + call.given[1].shown());
  return {Held<PersonHandle>::make(call.world.game(), npc).face()};
}

// Scripts and flags.

Values queueForMod(const ApiCall& call) {
  // Must come before the conversion to a table in the next line.
  if (call.given[0].kind() != Kind::table) return notDone("a script is a list of rows");
  const Result<Table> script = ModScripts::translated(call.world, Table(call.given[0]), call.modId);
  if (!script) return notDone(script.message());
  // The script waits in the queue, so the true that follows tells that it was accepted, not that
  // it has run.
  call.world.scripts().queue(*script);
  return {true};
}

// These need a save, but no map.
ObjectClass::Method onEventFlag(bool writes) {
  return [writes](Object& api, const Values& given) {
    const kirvane::Game* game = gameHeldBy(api);
    if (!game || game->save().absent()) return notDone("no save");
    const Result<int> flag = ModScripts::flagNumbered(given[0]);
    // Both flag methods are made from this one lambda and share the static, so one warning is
    // logged for all mods together. The exchange is reached only with a bad flag, so a good one
    // does not use the warning up. Later callers still get the message in their answer.
    if (static bool warned = false; !flag && !std::exchange(warned, true))
      Logger::warn("[%s] mod.world: %s", static_cast<WorldAPI&>(api).modId(), flag.message());
    if (!flag) return notDone(flag.message());
    EventFlags flags{Save(game->save())};
    if (!writes) return Values{flags.get(*flag)};
    flags.set(*flag, given[1].truthy());
    // The flag is in the save by now, so the rebuilding finds the new value. Without a world the
    // flag is set all the same.
    if (World* world = worldHeldBy(api)) world->people().rebuildLater();
    return Values{true};
  };
}

// What the party menu and the pack would do here, without opening them.

std::vector<Field::Id> actionsAtHand(World& world) {
  // Nothing is at hand while the player moves, while something has their buttons, or while any
  // screen is on the stack.
  if (!world.acceptsMenuInput() || world.game().stack().count() > 0) return {};
  return world.field().available();
}

Values listActionsAtHand(const ApiCall& call) {
  Table list = Table::make();
  const Data data = call.world.data();
  for (const Field::Id id : actionsAtHand(call.world)) {
    const FieldMoves::Action& action = FieldMoves::of(id);
    list.append(
        Table::make({{"id"_n, action.word},
                     {"label"_n, action.byItem() ? data.itemName(action.means) : data.moveName(action.means)}}));
  }
  return {list};
}

Values useActionAtHand(const ApiCall& call) {
  const FieldMoves::Action* action = FieldMoves::named(call.given[0].text());
  // Asks again instead of relying on an earlier list, since a single step can change what is
  // possible. An unknown word gives null, which is caught before its id is read.
  if (!action || !std::ranges::count(actionsAtHand(call.world), action->id)) return notDone("field action unavailable");
  call.world.field().use(action->id);
  return {true};
}

}  // namespace

const ObjectClass& WorldAPI::type() {
  using Call = const ApiCall&;
  static thread_local const ObjectClass shown{
      {"overworld"_n, onMap([](Call call) { return Values{call.world.face()}; })},
      {"current"_n,
       onMap([](Call call) { return Values{ModRequests::placeOf(call.world.map().id(), call.world.player())}; })},
      {"mapOverview"_n, onMap(overviewOfMap)},
      {"warpTo"_n, onMap(warpForMod)},
      {"replaceBlock"_n, onMap([](Call call) {
         const Values& given = call.given;
         // A coordinate that cannot be read becomes -1, which is no cell, and not 0, which would
         // change the first column or row.
         const bool changed =
             ModObjects(call.world).replaceBlock(given[0].integer(-1), given[1].integer(-1), given[2].integer());
         return changed ? Values{true} : notDone("outside the map");
       })},
      {"invalidateMap"_n, onMap(reloadForMod)},
      {"toggleObject"_n, onMap(toggleForMod)},
      {"spawnNpc"_n,
       onMap([](Call call) { return ModObjects(call.world).add(call.given[0], Table(call.given[1]), call.modId); })},
      {"removeNpc"_n, onMap([](Call call) { return ModObjects(call.world).remove(call.given[0], call.modId); })},
      {"npc"_n, onMap(handleForMod)},
      {"queueScript"_n, onMap(queueForMod)},
      {"getFlag"_n, onEventFlag(false)},
      {"setFlag"_n, onEventFlag(true)},
      {"availableFieldActions"_n, onMap(listActionsAtHand)},
      {"useFieldAction"_n, onMap(useActionAtHand)}};
  return shown;
}

// The game has to be in the face, because the methods find it there. Without it those for the map
// would answer that there is no overworld, and those for flags that there is no save.
WorldAPI::WorldAPI(kirvane::Game& game, std::string modId) : Object(type()), modId_(std::move(modId)) {
  face().set("game"_n, game.face());
}

}  // namespace kirvane::gen2
