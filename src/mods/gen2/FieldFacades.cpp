// Maps, people and the rules of a step. The aliases are the classes that the world itself runs, with what only a
// module has added to them for the session.
#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "base/text/Join.h"
#include "core/Game.h"
#include "map/gen2/NpcFace.h"
#include "mods/gen2/Facade.h"
#include "mods/gen2/Gen2Compat.h"
#include "systems/gen2/wild/Nests.h"
#include "world/gen2/Entry.h"
#include "world/gen2/Follower.h"
#include "world/gen2/ModObjects.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/People.h"
#include "world/gen2/Walking.h"
#include "world/gen2/WorldAPI.h"

namespace kirvane::gen2 {

namespace {

// Maps.

Table stepsByDirection() {
  Table steps = Table::make();
  for (const Direction way : DIRECTIONS)
    steps.set(Value(directionName(way)), Table::list({Cell().toward(way).x, Cell().toward(way).y}));
  return steps;
}

// (definition, tileset, x, y, surfing), without a loaded map.
template <class Question>
Function ofDefinedCell(Question question) {
  // A map is made from the definition and the tileset for each question and dropped afterwards. A
  // missing coordinate becomes -1 and not 0, so it can't pass for the corner cell.
  return Function([question](const Values& given) {
    const Map map = Map::of(MapDef(given[0]), Table(given[1]));
    return Values{Value(question(map, Cell{given[2].integer(-1), given[3].integer(-1)}, given[4].truthy()))};
  });
}

bool liesInRegion(MapDef def, const std::string& region, const std::string& idPrefix) {
  // A definition with its own `region` settles the matter both ways: on a mismatch the answer is
  // false, and neither the landmark nor the prefix is consulted.
  if (const Value own = def.get("region"_n); !own.absent()) return own.is(region);
  const auto found = Nests::regionOf(def.landmark());
  // A landmark region other than nevra counts as ambrel, and the asked name is lowered first, so
  // its case doesn't matter here.
  if (found && lowerCase(region) == (*found == Nests::Region::nevra ? "nevra" : "ambrel")) return true;
  // The prefix is the last resort. Every id starts with an empty text, so without the first test a
  // call that gives no prefix would match every map.
  return !idPrefix.empty() && def.id().starts_with(idPrefix);
}

// People.

// (dataset, map id, object) as on the first generation, or (map id, object, sprite).
Values newNpcForMod(const Values& given) {
  // A table in first place marks the first generation's form. The flag then serves as an index as
  // well: the map id is at 1 in that form and at 0 in the other, with the object right after it.
  // The dataset that was passed is not used, since the live one is read in both forms.
  const bool firstForm = given[0].kind() == Kind::table;
  const Table data = Facade::live().table("data"_n), object(given[firstForm ? 2 : 1]);
  if (object.absent()) throw Error("NPC.new needs an object");
  const ObjectDef def = ModObjects::translated(data, object);
  Npc npc = Npc::make(given[firstForm].text(), def);
  // In the first form the third argument is the object, so it must not be taken for a sprite and
  // the definition's sprite is looked up instead. In the other form a given sprite wins over the
  // definition's.
  npc.dress(firstForm || given[2].absent() ? Numbers(data).sprite(def.sprite()) : Table(given[2]));
  npc.set(People::GUEST, true);
  NpcFace::giveSprite(npc);
  return {npc};
}

// The follower.

// Each of these may be given the game and the world first, as on the first generation. There is only one of each.
template <class Run>
Function ofFollower(Facade facade, const char* member, Run run) {
  // Leading arguments are dropped while they are engine objects or tables whose metatable has
  // `__newindex`, as those made by `intercepted` have. A plain table lacks one, so the options of
  // `onMapEntered(game, world, options)` survive while the first two go. The follower is reached
  // through the live world on each call, so a function that a mod keeps doesn't hold on to an old
  // one.
  return Function([=](Values given) {
    while (!given.empty() && (Object::of(given[0]) || !Table(given[0]).meta().get("__newindex"_n).absent()))
      given = withoutFirst(given);
    World* world = facade.liveWorld(member);
    return world ? callWith<Values>(given, [&](const Values& rest) { return run(world->follower(), rest); }) : Values{};
  });
}

// Steps.

Values stepTarget(const Value& x, const Value& y, const Value& direction) {
  // The offsets are read at each call and not captured, so a change to `DELTA` takes effect at
  // once. With an entry of {-1, 0}, x 5 and y 7 become 4 and 7. A direction without an entry gives
  // x and y back as they came.
  const Table step = Map::methods().table("DELTA"_n).table(direction);
  return step.absent() ? Values{x, y} : Values{x.number() + step.get(1).number(), y.number() + step.get(2).number()};
}

// The map is asked as mods would, as it may be one of theirs.
Collision::Verdict judgeStepOn(const Table& map, const Table& entities, const Entity& mover, const Value& direction,
                               Cell to) {
  const auto asked = [&](const Name& question) { return map.call(question, {to.x, to.y})[0]; };
  // The first test to fail names the reason, so a blocked cell that is also occupied reports
  // "tile". Bounds come first, so the later questions are put only for cells that the map has.
  if (!asked("inBounds"_n).truthy()) return {false, "bounds"};
  // A cell that can't be walked on still passes for a surfing mover if its collision is surfable.
  // An answer that is no number is judged as -1.
  if (!asked("isWalkableCell"_n).truthy() &&
      !(mover.surfing() && Permissions::surfable(asked("cellCollision"_n).integer(-1))))
    return {false, "tile"};
  // This question takes the cell being left and the direction, unlike the others, which take the
  // target. No answer at all counts as consent; only a false or nil first value refuses the step.
  const Values permitted = map.call("stepPermitted"_n, {mover.cell().x, mover.cell().y, direction});
  if (!permitted.empty() && !permitted[0].truthy()) return {false, "tile"};
  if (!Collision::occupied(entities, to, mover).absent()) return {false, "entity"};
  return {};
}

Values canMoveForMod(const Table& map, const Table& entities, const Entity& mover, const Value& direction) {
  const Values target = stepTarget(mover.cell().x, mover.cell().y, direction);
  Collision::Verdict verdict = judgeStepOn(map, entities, mover, direction, Cell::from(target[0], target[1]));
  // Mods are asked after a refusal too, and their verdict replaces the one reached so far. A
  // direction text that names none of the known ones skips them, as there is no direction to hand
  // over.
  if (const auto way = directionNamed(direction.text())) verdict = Collision::askMods(verdict, map, mover, *way);
  // A refusal without a reason gives nil in second place, because an empty string would count as
  // true in a mod's test.
  return verdict ? Values{true} : Values{false, verdict.reason.empty() ? Value() : Value(verdict.reason)};
}

// The defaults of the field.

Value fieldLeaf(Facade facade, const Values& path) {
  if (path[0].is("playerSprites") && path[1].is("walk")) return Walking::PLAYER_SPRITE;
  // Only a request for the whole table stops here. Another leaf of `playerSprites` goes on to the
  // general warning below.
  if (path[0].is("playerSprites") && path.size() == 1) {
    facade.warnOnce("fieldDefaults.fieldValue.playerSprites",
                    "[%s] FieldDefaults.fieldValue(data, 'playerSprites') returns the whole Gen 1 table; Orvo can "
                    "answer only the 'walk' leaf");
    return {};
  }
  std::vector<std::string> parts;
  for (const Value& part : path) parts.push_back(part.shown());
  const std::string joined = joinedBy(".", parts);
  // The dotted path is part of the key, so each path warns once by itself: the parts "a" and "b"
  // give a key that ends in "a.b".
  facade.warnOnce("fieldDefaults.fieldValue." + joined, "[%s] src.world.FieldDefaults: Orvo has no data.field %s",
                  joined);
  return {};
}

}  // namespace

Table buildMap(Facade facade) {
  // Takes a loaded map, which carries its definition in `def`, or the bare definition. Both
  // `isOutdoor` and `isOutside` are this one function.
  const Function isOutdoor = plainFunction(
      +[](Table def) { return MapDef(def.table("def"_n).absent() ? def : def.table("def"_n)).isOutdoor(); });
  return with(
      facade.borrow(Map::methods()),
      {{"DELTA"_n, stepsByDirection()},
       {"new"_n, plainFunction(Map::of)},
       {"isOutdoor"_n, isOutdoor},
       {"isOutside"_n, isOutdoor},
       {"inRegion"_n, plainFunction(liesInRegion)},
       {"isPushable"_n, plainFunction(+[](ObjectDef object) { return object.movement() == movementType("BOULDER"); })},
       {"defIsWalkableCell"_n, ofDefinedCell([](const Map& map, Cell cell, bool) { return map.isWalkableCell(cell); })},
       {"defIsWaterCell"_n, ofDefinedCell([](const Map& map, Cell cell, bool) { return map.isWaterCell(cell); })},
       {"defPassable"_n, ofDefinedCell([](const Map& map, Cell cell, bool surfing) {
          return map.isWalkableCell(cell) || (surfing && map.isWaterCell(cell));
        })},
       {"defCellTile"_n, ofDefinedCell([facade](const Map& map, Cell cell, bool) {
          facade.warnOnce("map.defCellTile", "[%s] Map.defCellTile answers a collision byte on Gen 2, and no tile id");
          // A cell out of bounds gives nil, so a mod can tell it from any collision byte.
          return map.inBounds(cell) ? map.cellCollision(cell) : Value();
        })}});
}

Table buildNpc(Facade facade) {
  Table movements = Table::make();
  for (const auto& [name, number] : MOVEMENT_TYPES) movements.set(Value(name), number);
  const Function update([facade](const Values& given) {
    // The busy state is read on each call, and the people's step is told whether the world is
    // free. An argument that is no table is passed over silently, while a missing world brings the
    // warning.
    if (World* world = facade.liveWorld("update"); world && given[0].kind() == Kind::table)
      world->people().step(Npc(given[0]), !world->isBusy());
    return Values{};
  });
  const Function fallbackSpriteDef =
      plainFunction(+[] { return Npc(Facade::live().table("world"_n).get("player"_n)).spriteDef(); });
  // `__index` points to the methods themselves, so the served table can be the metatable of a
  // person and supply its members.
  return with(facade.borrow(Npc::methods()), {{"__index"_n, Npc::methods()},
                                              {"MOVE"_n, movements},
                                              {"new"_n, Function(newNpcForMod)},
                                              {"update"_n, update},
                                              {"fallbackSpriteDef"_n, fallbackSpriteDef}});
}

Table buildWorldApi(Facade facade) {
  // The first argument is ignored in favour of the live game, and the second is taken as text.
  // Without a game the result is nil and no object is made.
  const Function make([](const Values& given) {
    kirvane::Game* game = objectOf<kirvane::Game>(Facade::live());
    return Values{game ? Held<WorldAPI>::make(*game, given[1].text()).face() : Table()};
  });
  const Table methods = WorldAPI::type().methods();
  return with(facade.borrow(methods), {{"__index"_n, methods}, {"new"_n, make}});
}

Table buildFollower(Facade facade) {
  using Given = const Values&;
  const auto enter = [](Follower& follower, Given given) {
    const Table options(given[0]);
    follower.onMapEntered(options.get("keepFollower"_n).truthy() || options.get("keepBramblit"_n).truthy());
  };
  // The wishes are a table of their own, apart from the module returned below, so borrowing the
  // module alone would not bring them back at the end of the session.
  facade.borrow(Follower::wishes());
  // `talk` answers false without asking for a world. The members made by `ofFollower` need one,
  // and give no values until it is up.
  return with(
      facade.borrow(Follower::module()),
      {{"setShouldSpawn"_n, plainFunction(Follower::setShouldSpawn)},
       {"starterInParty"_n, plainFunction(Follower::starterInParty)},
       {"talk"_n, plainFunction(+[] { return false; })},
       {"onMapEntered"_n, ofFollower(facade, "onMapEntered", enter)},
       {"update"_n, ofFollower(facade, "update", [](Follower& follower, Given) { follower.update(); })},
       {"current"_n, ofFollower(facade, "current", [](Follower& follower, Given) { return follower.current(); })},
       {"at"_n,
        ofFollower(facade, "at", [](Follower& follower, Given at) { return follower.at(Cell::from(at[0], at[1])); })},
       {"rebase"_n,
        ofFollower(facade, "rebase", [](Follower& follower, Given by) { follower.rebase(Cell::from(by[0], by[1])); })},
       {"setVisible"_n,
        ofFollower(facade, "setVisible", [](Follower& follower, Given on) { follower.setVisible(on[0].truthy()); })}});
}

Table buildCollision(Facade facade) {
  const Function load([facade](const Values&) {
    facade.warnOnce("collision.load",
                    "[%s] Collision.load: Orvo has no data.field.tilePairs; ledges and side walls come from "
                    "src/world/gen2/Permissions, which is not data-driven");
    return Values{Value()};
  });
  // The offsets come from the served map module and are not built a second time, so both modules
  // agree on them.
  return Table::make({{"DELTA"_n, Gen2Compat::resolve("src.world.Map").get("DELTA"_n)},
                      {"target"_n, plainFunction(stepTarget)},
                      {"occupied"_n, plainFunction(+[](Table entities, Value x, Value y, Entity ignored) {
                         return Collision::occupied(entities, Cell::from(x, y), ignored);
                       })},
                      {"canMove"_n, plainFunction(canMoveForMod)},
                      {"load"_n, load}});
}

Table buildFieldDefaults(Facade facade) {
  // One table is both `CONSTANTS.world` and the fallback of the two lookups below, so a change
  // that a mod makes to it shows in all three.
  const Table ofWorld = Table::make({{"stepFrames"_n, Npc::STEP_FRAMES},
                                     {"turnFrames"_n, Walking::TURN_FRAMES},
                                     {"neighborHops"_n, Entry::NEIGHBOR_HOPS},
                                     {"bikeStepFrames"_n, Walking::stepFramesFor(Npc::STEP_FRAMES)}});
  // (data, key). What the two give in place of nothing is a warning.
  const auto lookUp = [facade](const char* member, const char* warning, auto find) {
    // `find` gets the `constants` table of the dataset that was passed, not of the live one. The
    // warning key joins the member and the asked key, so each missing key warns once for each
    // member.
    return Function([=](const Values& given) {
      const Value found = find(Table(given[0]).table("constants"_n), given[1]);
      if (found.absent())
        facade.warnOnce(formatText("fieldDefaults.%s.%s", member, given[1].shown()), warning, given[1].shown());
      return Values{found};
    });
  };
  // Only the key "world" has a default, and it is all or nothing: a dataset with a `world` table
  // of its own gets that table back without missing entries filled in.
  const auto constant = [ofWorld](const Table& constants, const Value& key) -> Value {
    return constants.get(key).absent() && key.is("world") ? Value(ofWorld) : constants.get(key);
  };
  // Here the fallback works entry by entry. If the dataset's `world` holds just `stepFrames`, that
  // number wins, while `turnFrames` still comes from the defaults.
  const auto worldConstant = [ofWorld](const Table& constants, const Value& key) {
    const Value own = constants.table("world"_n).get(key);
    return own.absent() ? ofWorld.get(key) : own;
  };
  // The finder of `field` gives nothing for any key, so that member goes through the same lookup
  // just for its warning.
  return Table::make(
      {{"CONSTANTS"_n, Table::make({{"world"_n, ofWorld}})},
       {"field"_n, lookUp("field", "[%s] src.world.FieldDefaults.field(%s): Orvo has no data.field",
                          [](const Table&, const Value&) { return Value(); })},
       {"constant"_n,
        lookUp("constant",
               "[%s] FieldDefaults.constant(%s): Orvo's cache does not carry it and the Gen 1 default is Ambrel",
               constant)},
       {"world"_n, lookUp("world",
                          "[%s] FieldDefaults.world(%s): Orvo's step events do not read a shared constant table, so "
                          "the Gen 1 number would be a guess",
                          worldConstant)},
       {"fieldValue"_n,
        Function([facade](const Values& given) { return Values{fieldLeaf(facade, withoutFirst(given))}; })},
       {"seed"_n, facade.unbacked("seed",
                                  "seeding Ambrel's field record into a Gen 2 dataset would put Gen 1 town palettes "
                                  "and item rules into data.field")}});
}

}  // namespace kirvane::gen2
