/*
 * Compares the objects that a server's snapshot lists with the cartridge's generated tables, and
 * fails on the first that doesn't match. check has one rule each for people who stand, people who
 * pace and field objects; checkStarterTable applies the rule for standing people to the balls in
 * the starter lab. The rules ask MapOf about cells, ground and the cartridge's own record of the
 * object. They then tie the sprite's number to its name, picture and place in the ROM through
 * hasSheet or hasMonsterIcon.
 */
#include "online/gen2/world/ListedObjects.h"

#include "import/Gen2Dataset.h"
#include "map/gen2/Permissions.h"
#include "online/gen2/protocol/AgreedNames.h"

namespace kirvane::gen2::wire {

namespace {

// Compared with the number under `type` in the tables, so the order counts: person is 0, itemBall
// 1 and trainer 2.
enum ObjectType { person, itemBall, trainer };

// Both ends of a range belong to it: sheets are 1 to 95 and monster icons 128 to 162. A number
// above 240 names a variable sprite's slot instead.
constexpr int NO_FLAG = 0xFFFF, LAST_SHEET = 95, FIRST_ICON = 128, LAST_ICON = 162, VARIABLE_SPRITES = 240;
constexpr int BALL = movementType("STILL"), ROCK = movementType("ROCK"), BOULDER = movementType("BOULDER");
constexpr const char* ITEM_BALL_SPRITE = "SPRITE_VOSK_BALL";

struct Pose {
  int movement;
  Direction facing;
};
// Who never leaves their place, nor turns.
constexpr Pose STANDING[] = {{movementType("STILL"), Direction::down},
                             {movementType("FACE_DOWN"), Direction::down},
                             {movementType("FACE_UP"), Direction::up},
                             {movementType("FACE_LEFT"), Direction::left},
                             {movementType("FACE_RIGHT"), Direction::right}};

// Everybody but the rocks has a way to stand that a picture can show.
bool canPose(int movement) {
  return movement != ROCK && movement != BOULDER &&
         std::ranges::any_of(MOVEMENT_TYPES, [=](const NamedNumber& known) { return known.number == movement; });
}

// A missing number becomes -1, which none of the rules accept, so an incomplete record fails
// instead of passing for 0.
int numberOf(const Table& record, const Name& key) {
  return record.get(key).integer(-1);
}

// No flag and 0xFFFF mean the same on either side.
bool hasFlag(const ObjectDef& object, std::optional<int> flag) {
  return object.eventFlag().value_or(NO_FLAG) == flag.value_or(NO_FLAG);
}

// Where the import puts the picture of "SPRITE_GIRL" or "ICON_BIRD".
std::string picturePath(const std::string& folder, const std::string& name) {
  // Drops everything up to the first underscore: "SPRITE_VOSK_BALL" in "sprites" gives
  // "assets/generated/sprites/vosk_ball.png". A name without an underscore stays whole, since npos
  // + 1 is 0.
  return "assets/generated/" + folder + "/" + lowerCase(name.substr(name.find('_') + 1)) + ".png";
}

bool isAlwaysThere(const ObjectDef& object) {
  const Table hours = object.hours();
  return hours.length() == 2 && hours.get(1).integer() == -1 && hours.get(2).integer() == -1;
}

}  // namespace

// A map of the cartridge, with what stands on each of its cells.
class ListedObjects::MapOf {
 public:
  MapOf(const Tables& tables, const std::string& id) : def_(tables.maps.get(Value(id))) {
    tileset_ = tables.tilesets.table(def_.tileset());
    // The record must bear the id it was looked up by. The tileset has to exist because ground
    // reads the collisions from it.
    require(def_.id() == id && !tileset_.absent(), "Quenvik Gen 2 map is unknown to this cartridge.");
  }

  const MapDef& def() const { return def_; }
  ObjectDef object(int event) const {
    const ObjectDef found = def_.objects().at(event);
    // The record must carry the number of its own place in the list. Otherwise an empty one is
    // given, which the rules turn down.
    return found.index() == event ? found : ObjectDef();
  }
  bool holds(Cell cell) const {
    // The map's size is in blocks of 2 by 2 cells: 10 by 9 blocks hold x from 0 to 19 and y from 0
    // to 17.
    return cell.x >= 0 && cell.y >= 0 && cell.x < 2 * def_.width() && cell.y < 2 * def_.height();
  }
  // What the ground is. Nothing where the cartridge's tables don't tell.
  std::optional<int> ground(Cell cell) const {
    if (!holds(cell)) return std::nullopt;
    // Finds the block, then the quarter of it, both counted from 1. On a map 10 blocks wide, cell
    // (5, 3) is in entry 1 * 10 + 2 + 1 = 13, and its quarter is 1 * 2 + 1 + 1 = 4.
    const int block = def_.blocks().get(cell.y / 2 * def_.width() + cell.x / 2 + 1).integer(-1);
    // Block 0 is void whatever the tileset says about it.
    if (block == 0) return collision("VOID");
    const Value byte = tileset_.table("collision"_n).table(block + 1).get(cell.y % 2 * 2 + cell.x % 2 + 1);
    return byte.kind() == Kind::number ? std::optional(byte.integer()) : std::nullopt;
  }
  bool isWarp(Cell cell) const {
    for (const WarpDef& warp : def_.warps())
      if (warp.cell() == cell) return true;
    // Ground that the tables don't tell is taken for a door, so nobody may stand on it.
    return Permissions::isWarp(ground(cell).value_or(collision("DOOR")));
  }
  int objectsAt(Cell cell) const {
    int count = 0;
    for (const ObjectDef& object : def_.objects()) count += object.cell() == cell;
    return count;
  }

 private:
  MapDef def_;
  Table tileset_;
};

ListedObjects ListedObjects::ofCache() {
  const auto load = &Gen2Dataset::loadGenerated;
  // The order must be that of the fields of Tables, as nothing here names them.
  return ListedObjects(
      {load("maps"), load("tilesets"), load("sprites"), load("constants"), load("icons"), load("initial_events")});
}

void ListedObjects::check(const Snapshot& snapshot) const {
  const MapOf map(tables_, snapshot.zone);
  const auto known = [](bool holds, const std::string& id) {
    require(holds, "Quenvik Gen 2 object " + id + " is not this cartridge's.");
  };
  for (const StaticObject& each : snapshot.staticObjects)
    known(isPerson(map, each.objectEvent, {each.cell, each.facing}), each.objectId);
  for (const MovingObject& each : snapshot.movingObjects) known(isWalker(map, each), each.objectId);
  for (const FieldObject& each : snapshot.field.objects) known(isFieldObject(map, each), each.objectId);
}

void ListedObjects::checkStarterTable() const {
  const MapOf lab(tables_, std::string(agreed::STARTER_LAB));
  for (const int event : STARTER_TABLE) {
    const ObjectDef ball = lab.object(event);
    // The balls are of type person, not itemBall. Each gives isPerson its own flag, so that any
    // flag will do while the rest of the rule still holds.
    require(numberOf(ball, "type"_n) == person && ball.movement() == BALL && ball.palette() == 0 &&
                ball.sprite().text() == ITEM_BALL_SPRITE && isPerson(lab, event, {ball.cell()}, ball.eventFlag()),
            "Quenvik Gen 2 starter table is not this cartridge's.");
  }
}

std::string ListedObjects::spriteName(int spriteId) const {
  return tables_.constants.table("spriteOrder"_n).get(spriteId).text();
}

// One of the walking figures, with the picture that the cartridge has under its number.
bool ListedObjects::hasSheet(const Table& object, int spriteId) const {
  const std::string name = spriteName(spriteId);
  const Table sprite = tables_.sprites.table(Value(name));
  // The ROM's list counts from 0 and the sprites from 1, so sprite 1 must come from
  // "ROM:OverworldSprites[0]".
  return spriteId >= 1 && spriteId <= LAST_SHEET && !name.empty() && sprite.get("id"_n).text() == name &&
         sprite.get("image"_n).text() == picturePath("sprites", name) &&
         sprite.get("source"_n).text() == "ROM:OverworldSprites[" + std::to_string(spriteId - 1) + "]" &&
         ObjectDef(object).palette() >= 0 && ObjectDef(object).palette() <= 15;
}

bool ListedObjects::hasMonsterIcon(int spriteId) const {
  if (spriteId < FIRST_ICON || spriteId > LAST_ICON) return false;
  const Table sprite = tables_.sprites.table(Value(spriteName(spriteId)));
  const Value name = sprite.get("icon"_n), image(picturePath("icons/gen2", name.text()));
  const Table icon = tables_.icons.table("icons"_n).table(name);
  // Sprite 130 must come from "ROM:SpriteMons[2]". The sprite names both an icon and a species,
  // and the icons' own table must give that species the same icon, with the same picture.
  return sprite.get("source"_n).text() == "ROM:SpriteMons[" + std::to_string(spriteId - FIRST_ICON) + "]" &&
         tables_.icons.table("species"_n).get(sprite.get("species"_n)).is(name) && sprite.get("image"_n).is(image) &&
         icon.get("image"_n).is(image) && numberOf(icon, "width"_n) == 16 && numberOf(icon, "height"_n) == 32 &&
         numberOf(icon, "frames"_n) == 2;
}

// Whom a variable sprite shows before any script has changed it. Where one of them can't be right, none is trusted.
std::optional<int> ListedObjects::firstSpriteOf(int slot) const {
  std::map<int, int> seeds;
  for (const Table& seed : ListOf<Table>(tables_.initialEvents.get("sprites"_n))) {
    const int of = numberOf(seed, "slot"_n), sprite = numberOf(seed, "sprite"_n);
    const bool isSound = of >= 1 && of <= 15 && sprite >= 1 && sprite <= LAST_SHEET;
    // emplace gives false for a slot that is already there, so a duplicate spoils the whole list
    // just as a number out of range does.
    if (!isSound || !seeds.emplace(of, sprite).second) return std::nullopt;
  }
  const auto found = seeds.find(slot);
  return found == seeds.end() ? std::nullopt : std::optional(found->second);
}

bool ListedObjects::isPerson(const MapOf& map, int event, const Stand& stand, std::optional<int> flag) const {
  const ObjectDef object = map.object(event);
  // The tables must know the ground, and a warp is no place to stand.
  if (object.absent() || object.cell() != stand.cell || !map.ground(stand.cell) || map.isWarp(stand.cell)) return false;
  const int type = numberOf(object, "type"_n), spriteId = numberOf(object, "spriteId"_n);
  const auto* pose = std::ranges::find(STANDING, object.movement(), &Pose::movement);
  // An object with a trainer's record must be of type trainer, and one without must be a person.
  // Its movement also fixes the facing: FACE_LEFT passes with left and with no other direction.
  return type == (object.trainer().absent() ? person : trainer) && pose != std::end(STANDING) &&
         pose->facing == stand.facing && hasFlag(object, flag) && isAlwaysThere(object) &&
         map.objectsAt(stand.cell) == 1 && hasSheet(object, spriteId) && object.sprite().text() == spriteName(spriteId);
}

// A walker passes only on a map without callbacks, with no event flag and at all hours. Its radius
// must lie wholly along the way it paces, with 0 across.
bool ListedObjects::isWalker(const MapOf& map, const MovingObject& walker) const {
  const ObjectDef object = map.object(walker.objectEvent);
  const int movement = walker.isVertical ? movementType("PACE_UP_DOWN") : movementType("PACE_LEFT_RIGHT");
  const Cell radius = walker.isVertical ? Cell{0, walker.radius} : Cell{walker.radius, 0};
  const int spriteId = numberOf(object, "spriteId"_n);
  if (object.absent() || !map.def().callbacks().empty() || object.cell() != walker.home ||
      numberOf(object, "type"_n) != person || object.movement() != movement || object.radius() != radius ||
      !hasFlag(object, {}) || !isAlwaysThere(object) || !hasSheet(object, spriteId) ||
      object.sprite().text() != spriteName(spriteId))
    return false;
  // Goes over the whole path, home included: from x = 5 with radius 2 that is x = 3 to 7. Each
  // cell must be land without a warp. The comparison with (step == 0) asks for exactly one object
  // at home, the walker itself, and none elsewhere.
  for (int step = -walker.radius; step <= walker.radius; step++) {
    const Cell cell = walker.home.toward(walker.isVertical ? Direction::down : Direction::right, step);
    const auto ground = map.ground(cell);
    if (!ground || !Permissions::isLand(*ground) || map.isWarp(cell) || map.objectsAt(cell) != (step == 0))
      return false;
  }
  return true;
}

bool ListedObjects::isFieldObject(const MapOf& map, const FieldObject& listed) const {
  using Thing = FieldObject::Kind;
  const ObjectDef object = map.object(listed.objectEvent);
  const int type = numberOf(object, "type"_n), movement = object.movement(), number = numberOf(object, "spriteId"_n);
  // The listed cell only has to be on the map. It isn't compared with the object's own, so a
  // boulder that has been pushed still matches.
  if (object.absent() || !map.holds(listed.cell)) return false;
  const bool isBall = type == itemBall && movement == BALL;
  // A story's person may be a ball or anybody with a pose. The kinds not named here must be
  // boulders.
  const bool fits = listed.kind == Thing::itemBall    ? isBall
                    : listed.kind == Thing::smashRock ? type == person && movement == ROCK
                    : listed.kind != Thing::storyNpc  ? type == person && movement == BOULDER
                                                      : isBall || (type != itemBall && canPose(movement));
  const bool isVariable = number > VARIABLE_SPRITES;
  if (!fits || (isVariable && listed.kind != Thing::storyNpc)) return false;
  // Number 243 means slot 3. A slot without a first sprite gives 0, which both hasSheet and
  // hasMonsterIcon turn down.
  const int spriteId = isVariable ? firstSpriteOf(number - VARIABLE_SPRITES).value_or(0) : number;
  // Only a story's person may have a monster's icon. The object's sprite name is compared for
  // fixed numbers alone, since a variable one is looked up under another number than the object's
  // own.
  return (hasSheet(object, spriteId) || (listed.kind == Thing::storyNpc && hasMonsterIcon(spriteId))) &&
         (!isBall || spriteName(spriteId) == ITEM_BALL_SPRITE) &&
         (isVariable || object.sprite().text() == spriteName(spriteId));
}

}  // namespace kirvane::gen2::wire
