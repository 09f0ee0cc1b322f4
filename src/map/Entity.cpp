/*
 * Keeps the record behind each figure on a map: where it is, where it is heading, and what its
 * picture needs. standing() builds a record that inherits the script methods, and NPC::make() and
 * makePlayer() add their own fields to it. The position is held both as a cell and in pixels, so
 * place() writes the two together. Missing fields are read with defaults, as scripts and mods
 * write to the same record.
 */
#include "map/Entity.h"

#include <algorithm>

#include "base/Merge.h"
#include "core/FieldDefaults.h"
#include "hooks/ReplacedMethod.h"

namespace kirvane {

namespace {

// Heights over one whole hop, from the ground and back to it.
constexpr int HOP_HEIGHTS[] = {0, 4, 6, 8, 10, 11, 12, 12, 12, 11, 10, 9, 8, 6, 4, 0};

// facePlayer here calls faceToward() and not Entity::facePlayer(), which would look for a replaced
// method again.
const Table& entityMethods() {
  static thread_local const Table methods = Table::make({{"facePlayer"_n, Function([](const Values& given) {
                                                            Entity(given[0]).faceToward(Entity(given[1]));
                                                            return Values{};
                                                          })},
                                                         {"facingCell"_n, Function([](const Values& given) {
                                                            const Cell ahead = Entity(given[0]).facingCell();
                                                            return Values{ahead.x, ahead.y};
                                                          })}});
  return methods;
}

Entity standing(Cell cell, Direction facing) {
  // A copy, as mods may replace a method for all.
  static thread_local const Table inherited = Table::make({{"__index"_n, Merge::shallowCopy(entityMethods())}});
  Entity entity(Table::make());
  entity.meta(inherited);
  entity.place(cell);
  entity.face(facing);
  return entity;
}

// Any other range, an empty one too, faces down.
Direction firstFacing(const std::string& range) {
  if (range == "UP") return Direction::up;
  if (range == "LEFT") return Direction::left;
  return range == "RIGHT" ? Direction::right : Direction::down;
}

}  // namespace

Direction neededDirection(const Value& name) {
  if (const auto direction = directionNamed(name.text())) return *direction;
  throw Error("unknown direction '" + name.shown() + "'");
}

// targetX alone decides whether there is a target, so it must be cleared when a step ends.
std::optional<Cell> Entity::target() const {
  const Value x = get("targetX"_n);
  if (x.absent()) return std::nullopt;
  return Cell::from(x, get("targetY"_n));
}

Direction Entity::facing() const {
  return directionNamed(get("facing"_n).text()).value_or(Direction::down);
}

void Entity::facePlayer(const Entity& player) {
  if (!callReplaced(*this, "facePlayer"_n, entityMethods(), {player})) faceToward(player);
}

void Entity::place(Cell cell) {
  set("cellX"_n, cell.x);
  set("cellY"_n, cell.y);
  set("px"_n, double{Cell::PIXELS} * cell.x);
  set("py"_n, double{Cell::PIXELS} * cell.y);
  set("moving"_n, false);
  set("progress"_n, 0);
  // An absent value clears a field. A targetX left behind would keep a second cell taken in
  // Collision::occupied().
  for (const Name& field : {"targetX"_n, "targetY"_n, "stepFramesCur"_n, "hopping"_n}) set(field, {});
}

bool Entity::ledByServer() const {
  return get("authorityVisualMoving"_n).truthy();
}

int Entity::strideClock() const {
  return std::max(0, get(ledByServer() ? "animClock"_n : "strideClock"_n).integer()) % STRIDE_FRAMES;
}

bool Entity::midStride() const {
  if (!moving() && !get("bumping"_n).truthy() && !ledByServer()) return false;
  const int clock = strideClock();
  // Of 16 frames, 4 to 11 show the foot forward. Someone at rest never gets here, whatever his
  // clock was left at.
  return clock >= STRIDE_FRAMES / 4 && clock < STRIDE_FRAMES * 3 / 4;
}

// A hop lasts two steps: with 16 frames to a step, a progress of 16 is half way, which gives entry
// 8, a height of 12. On a server's path, 4 frames left of 16 make 0.75, entry 12, a height of 8.
std::optional<int> Entity::hopHeight() const {
  double progress;
  if (get("hopping"_n).truthy())
    progress = get("progress"_n).number() / (2 * get("stepFramesCur"_n).number(1));
  else if (const double left = get("hopFrames"_n).number(); left > 0)
    progress = 1 - left / get("hopTotal"_n).number(left);
  else
    return std::nullopt;
  constexpr int COUNT = std::size(HOP_HEIGHTS);
  // A finished hop would give entry 16, one past the end, so it is held at the last.
  return HOP_HEIGHTS[std::clamp(Value(progress * COUNT).integer(), 0, COUNT - 1)];
}

// Index 3 on map "M" gives "M_obj_3". Saves hold these keys, so another format would lose what
// they record.
std::string NPC::idOf(const std::string& mapId, const Table& object) {
  return mapId + "_obj_" + object.get("index"_n).shown();
}

Entity NPC::make(const std::string& mapId, const Table& object) {
  Entity npc = standing(Cell::of(object), firstFacing(object.get("range"_n).text()));
  npc.set("id"_n, idOf(mapId, object));
  npc.set("def"_n, object);
  npc.set("spriteId"_n, object.get("sprite"_n));
  return npc;
}

Entity makePlayer(const Table& data, Cell cell, Direction facing) {
  Entity player = standing(cell, facing);
  player.set("surfing"_n, false);
  player.set("stepFrames"_n, FieldDefaults::world(data, "stepFrames"_n));
  player.set("spriteId"_n, FieldDefaults::fieldValue(data, "playerSprites"_n, "walk"_n));
  return player;
}

}  // namespace kirvane
