// The verbs that move, turn, show and hide the player and the people of a map.
#include "base/Logger.h"
#include "base/Tables.h"
#include "map/Overworld.h"
#include "map/Path.h"
#include "script/Commands.h"
#include "script/ScriptRunner.h"

namespace kirvane {

namespace {

// Walks, turns, places, shows and hides the player and the people of the current map. Rows name
// people by number, or by the word "player" where both are allowed, and an entity that cannot be
// found makes the row do nothing. Walks are queued on the overworld, and the script resumes when
// the last step reports back. Before most of them claimMove settles who may move the entity,
// through a table of locks shared by all running scripts. Showing and hiding is also written to
// the save.
constexpr int EMOTE_FRAMES = 60;

// Gives an absent entity when there is no overworld or the index is not a number, so callers must
// test for it.
Entity npcOf(const ScriptContext& ctx, const Value& index) {
  const Overworld* overworld = ctx.overworld();
  return overworld && index.kind() == Kind::number ? overworld->npcByIndex(index.integer()) : Entity();
}

Entity playerOf(const ScriptContext& ctx) {
  return ctx.overworld() ? ctx.overworld()->player() : Entity();
}

Entity playerOrNpc(const ScriptContext& ctx, const Value& who) {
  return who.text() == "player" ? playerOf(ctx) : npcOf(ctx, who);
}

// A script in the background borrows whom it moves, and is ended when the foreground wants them back.
void claimMove(const ScriptContext& ctx, const Entity& entity) {
  Overworld& overworld = ctx.neededOverworld();
  Table locks = overworld.face().ensure("npcMoveLocks"_n);
  // The lock maps the entity to the background runner that moves it. The player can never be
  // claimed this way.
  if (ctx.runner().isParallel()) {
    if (entity.is(overworld.player())) throw Error("parallel scripts cannot move the player");
    return locks.set(entity, ctx.runner().face());
  }
  const Table holder = locks.table(entity);
  if (holder.absent()) return;
  Logger::warn("script: foreground move preempts a parallel runner");
  // The holder is ended first and its queued moves are removed after that, so none of its steps
  // run ahead of the new walk.
  overworld.killParallel(holder);
  for (const Table& move : recordsOf(overworld.scriptMoves()))
    if (move.get("entity"_n).is(entity)) removeFrom(overworld.scriptMoves(), move);
}

void move(const ScriptContext& ctx, const Entity& entity, const Value& direction, const Value& cells) {
  const Direction way = neededDirection(direction);
  claimMove(ctx, entity);
  ctx.runner().await([&](const Function& done) { ctx.overworld()->scriptMove(entity, way, cells.integer(1), done); });
}

// Each step is a move of one cell, and only the last carries onDone: of three steps, the third. An
// empty path calls nobody, so a caller that waits must deal with it beforehand.
void follow(Overworld& overworld, const Entity& entity, const std::vector<Direction>& path, const Function& onDone) {
  for (size_t i = 0; i < path.size(); i++)
    overworld.scriptMove(entity, path[i], 1, i + 1 == path.size() ? onDone : Function());
}

void movePlayer(ScriptContext ctx, Value direction, Value cells) {
  move(ctx, ctx.neededOverworld().player(), direction, cells);
}

void moveNpc(ScriptContext ctx, Value index, Value direction, Value cells) {
  if (const Entity npc = npcOf(ctx, index); !npc.absent()) move(ctx, npc, direction, cells);
}

void moveNpcTo(ScriptContext ctx, Value index, int x, int y) {
  const Entity npc = npcOf(ctx, index);
  if (npc.absent()) return;
  Overworld& overworld = ctx.neededOverworld();
  const auto path = findPath(overworld.map(), overworld.entities(), npc, {x, y});
  // An unreachable cell is only reported, and the script goes on with the next row.
  if (!path) return Logger::warn("move_npc_to: no path to (%d,%d)", x, y);
  // Already there: follow would never call done, so a single frame is waited instead.
  if (path->empty()) return ctx.runner().waitFrames(1);
  ctx.runner().await([&](const Function& done) { follow(overworld, npc, *path, done); });
}

void walkNpc(ScriptContext ctx, Value who, ListOf<Value> directions, Table options) {
  const Entity entity = playerOrNpc(ctx, who);
  if (entity.absent()) return;
  std::vector<Direction> path;
  // The whole path is read before the claim, so the walk is complete when it is queued.
  for (const Value& direction : directions) path.push_back(neededDirection(direction));
  claimMove(ctx, entity);
  // With wait set to false the steps are queued and the script goes on beside them. An empty path
  // goes the same way, because waiting for it would never end.
  if (path.empty() || options.get("wait"_n).isFalse()) return follow(ctx.neededOverworld(), entity, path, {});
  ctx.runner().await([&](const Function& done) { follow(ctx.neededOverworld(), entity, path, done); });
}

// Does nothing for an absent entity, which spares the callers the test.
void turn(Entity entity, const Value& direction) {
  if (!entity.absent()) entity.face(neededDirection(direction));
}

void turnToward(Entity entity, const Entity& other) {
  if (!entity.absent() && !other.absent()) entity.faceToward(other);
}

void face(ScriptContext ctx, Value direction) {
  turn(ctx.npc(), direction);
}

void faceObject(ScriptContext ctx, Value index, Value direction) {
  turn(npcOf(ctx, index), direction);
}

void facePlayerDir(ScriptContext ctx, Value direction) {
  turn(playerOf(ctx), direction);
}

void facePlayer(ScriptContext ctx) {
  if (!ctx.npc().absent() && !playerOf(ctx).absent()) ctx.npc().facePlayer(playerOf(ctx));
}

void faceNpc(ScriptContext ctx) {
  turnToward(playerOf(ctx), ctx.npc());
}

void placeNpc(ScriptContext ctx, Value index, int x, int y, Value facing) {
  Entity npc = npcOf(ctx, index);
  if (npc.absent()) return;
  npc.place({x, y});
  // Without a facing, the one from before is kept.
  if (facing.truthy()) turn(npc, facing);
}

void marchInPlace(ScriptContext ctx, Value index, bool on) {
  const Entity npc = npcOf(ctx, index);
  // Stopping stores an empty value instead of false, which takes the entity out of the table.
  if (!npc.absent()) ctx.overworld()->face().ensure("marchers"_n).set(npc, on ? Value(true) : Value());
}

// The two named bubbles are 2 and 3; a number stands for itself, and anything else gives 1.
int bubbleNumber(const Value& bubble) {
  if (bubble.text() == "question") return 2;
  return bubble.text() == "happy" ? 3 : bubble.integer(1);
}

void emote(ScriptContext ctx, Value who, Value bubble, Value frames) {
  // Neither the player nor a number means the person whose script this is.
  const Entity entity = who.text() == "player" || who.kind() == Kind::number ? playerOrNpc(ctx, who) : ctx.npc();
  if (entity.absent() || !ctx.overworld()) return;
  Table overworld = ctx.overworld()->face();
  // There is one bubble at a time, and the run that shows it waits for its end.
  auto isFree = [overworld] { return !overworld.get("emote"_n).truthy(); };
  if (!isFree()) ctx.runner().waitUntil(isFree);
  ctx.runner().await([&](const Function& done) {
    // As long as this record is there, other runs wait in isFree. The script resumes through its
    // onDone.
    overworld.set("emote"_n, Table::make({{"npc"_n, entity},
                                          {"frames"_n, frames.number(EMOTE_FRAMES)},
                                          {"bubble"_n, bubbleNumber(bubble)},
                                          {"onDone"_n, done}}));
  });
}

// Gives the overworld when it shows that map.
Overworld* rememberToggle(const ScriptContext& ctx, const Value& mapId, const Value& name, bool shown) {
  // Saved even when another map is on screen, so the choice is not lost.
  ctx.save().ensure("objectToggles"_n).ensure(mapId).set(name, shown);
  Overworld* overworld = ctx.overworld();
  return overworld && overworld->map().get("id"_n).is(mapId) ? overworld : nullptr;
}

void showObject(ScriptContext ctx, Value mapId, Value name) {
  Overworld* overworld = rememberToggle(ctx, mapId, name, true);
  if (!overworld) return;
  // Someone of that name is already on the map, and adding them again would make a double.
  for (const Entity& npc : recordsOf<Entity>(overworld->npcs()))
    if (npc.def().get("name"_n).is(name)) return;
  // Only an object from the map's own definition can be shown; the first of that name is taken.
  for (const Table& object : recordsOf(overworld->map().def().table("objects"_n)))
    if (object.get("name"_n).is(name)) return overworld->addNpc(NPC::make(mapId.text(), object));
}

void hideObject(ScriptContext ctx, Value mapId, Value name) {
  Overworld* overworld = rememberToggle(ctx, mapId, name, false);
  if (!overworld) return;
  // Both lists are searched, so that an entity found in only one of them is removed too.
  for (const Table& list : {overworld->npcs(), overworld->entities()})
    for (const Entity& npc : recordsOf<Entity>(list))
      if (npc.def().get("name"_n).is(name)) overworld->removeNpc(npc);
}

}  // namespace

// The verbs that can suspend the script are the ones marked blocking.
void addPeopleVerbs(VerbList& verbs) {
  verbs.add("move_player"_n, movePlayer, VerbList::blocking);
  verbs.add("move_npc"_n, moveNpc, VerbList::blocking);
  verbs.add("move_npc_to"_n, moveNpcTo, VerbList::blocking);
  verbs.add("walk_npc"_n, walkNpc, VerbList::blocking);
  verbs.add("face"_n, face);
  verbs.add("face_object"_n, faceObject);
  verbs.add("face_player"_n, facePlayer);
  verbs.add("face_npc"_n, faceNpc);
  verbs.add("face_player_dir"_n, facePlayerDir);
  verbs.add("place_npc"_n, placeNpc);
  verbs.add("march_in_place"_n, marchInPlace);
  verbs.add("emote"_n, emote, VerbList::blocking);
  verbs.add("show_object"_n, showObject);
  verbs.add("hide_object"_n, hideObject);
}

}  // namespace kirvane
