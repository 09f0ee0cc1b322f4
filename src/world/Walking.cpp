#include "world/Walking.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "input/Input.h"
#include "kirvane/BramblitFollower.h"
#include "kirvane/Save.h"
#include "world/Connections.h"
#include "world/HeldDirection.h"
#include "world/OverworldController.h"
#include "world/Stride.h"

namespace kirvane {

namespace {

constexpr int TOUCH_TURN_FACTOR = 2;  // a finger stays on glass longer than on a key

// The mascot has a board of its own where the cartridge draws one, if it is the first who knows how to surf.
Name surfSheet(const Game& game) {
  const Value board = FieldDefaults::fieldValue(game.data(), "playerSprites"_n, "surfMascot"_n);
  if (Data(game.data()).sprites().get(board).absent()) return "surf"_n;
  for (const Monster& member : Save(game.save()).party())
    if (member.knows("SURF")) return member.species() == BramblitFollower::SPECIES ? "surfMascot"_n : "surf"_n;
  return "surf"_n;
}

}  // namespace

void Walking::update(bool free) {
  const Entity player = world_.player();
  dress();
  if (player.ledByServer()) return passUnderWay(free);
  if (!player.moving()) {
    ownStep_ = false;
    free ? takeButtons() : bump(false);
    inStride_ = false;
  } else if (ownStep_) {
    earlyA_ |= world_.game().input().wasPressed(Button::a);
    earlyStart_ |= world_.game().input().wasPressed(Button::start);
  }
  if (!player.moving() || (!ownStep_ && world_.moves().isWalking(player))) return;
  if (!Stride::advance(player) || !std::exchange(ownStep_, false)) return;
  inStride_ = true;
  world_.finishStep();
  // What the step has begun takes the buttons: the press that closes its last text must not start a talk.
  if ((earlyA_ || earlyStart_) && !world_.isFree()) earlyA_ = earlyStart_ = false;
}

// A held direction leaves no moment between two steps, so the menu doesn't wait for one. A stops the player first.
void Walking::passUnderWay(bool free) {
  const Input& input = world_.game().input();
  earlyA_ |= input.wasPressed(Button::a);
  if (free && input.wasPressed(Button::start)) world_.openStartMenu();
}

void Walking::arrive(bool overSeam) {
  if (overSeam) return;
  bump(false);
  ownStep_ = inStride_ = earlyA_ = earlyStart_ = false;
  turnPause_ = 0;
  heldOver_ = true;
  dressedFor_.reset();
  dress();
}

// The bag puts the player on the bicycle by writing to the save.
void Walking::dress() {
  Entity player = world_.player();
  const std::pair now{world_.game().save().get("onBike"_n).truthy(), player.surfing()};
  if (dressedFor_ == now) return;
  dressedFor_ = now;
  const auto [riding, surfing] = now;
  const Table data = world_.game().data();
  player.set("onBike"_n, riding);
  player.set("stepFrames"_n, FieldDefaults::world(data, riding && !surfing ? "bikeStepFrames"_n : "stepFrames"_n));
  const Name sheet = surfing ? surfSheet(world_.game()) : riding ? "bike"_n : "walk"_n;
  player.set("spriteId"_n, FieldDefaults::fieldValue(data, "playerSprites"_n, sheet));
}

// As on the cartridge, a press in the middle of a step counts at its end if the button is still held.
bool Walking::takePress(Button button, bool& early) {
  const Input& input = world_.game().input();
  const bool kept = std::exchange(early, false) && input.isDown(button);
  return kept || input.wasPressed(button);
}

void Walking::takeButtons() {
  const bool start = takePress(Button::start, earlyStart_), a = takePress(Button::a, earlyA_);
  if (start || a) {
    bump(false);
    if (start) return world_.openStartMenu();
    if (world_.pressA()) return;
  }
  if (world_.game().online()) return bump(false);  // the server walks the player
  const auto direction = heldDirection(world_.game().input());
  if (!direction || world_.game().input().wasPressed(buttonOf(*direction))) heldOver_ = false;
  if (direction && !turns(*direction)) return walk(*direction);
  if (!direction) turnPause_ = 0;
  bump(false);
}

bool Walking::turns(Direction direction) {
  Entity player = world_.player();
  if (direction != player.facing()) {
    player.face(direction);
    const int frames = FieldDefaults::world(world_.game().data(), "turnFrames"_n).integer();
    const bool touch = world_.game().input().isTouchDown(buttonOf(direction));
    turnPause_ = inStride_ || bumping_ ? 0 : frames * (touch ? TOUCH_TURN_FACTOR : 1);
  }
  if (turnPause_ <= 0) return false;
  turnPause_--;
  return true;
}

void Walking::walk(Direction direction) {
  if (checkLedgeHop(direction)) return;
  Entity player = world_.player();
  const Map map = world_.map();
  const Cell here = player.cell(), ahead = here.toward(direction);
  if (!judge(direction)) {
    if (world_.field().boulders.checkBoulderPush(direction)) return bump(false);
    const Table mat = map.isWarpTileCell(here) ? Table() : map.warpAtCell(here);
    const bool leaves = !mat.absent() && !map.inBounds(ahead) && !heldOver_;
    bump(!leaves);
    if (leaves) world_.takeWarp(mat.table("def"_n));
    return;
  }
  bump(false);
  if (player.surfing() && map.isWalkableCell(ahead) && !map.isWaterCell(ahead)) {
    player.set("surfing"_n, false);
    Music::setSurfing(world_.game().data(), false);
    dress();
  }
  heldOver_ = false;
  ownStep_ = true;
  Stride::begin(player, direction);
}

Collision::Verdict Walking::judge(Direction direction) const {
  const Entity player = world_.player();
  const Map map = world_.map();
  const Cell ahead = player.cell().toward(direction);
  if (map.inBounds(ahead)) return Collision::canMove(map, world_.entities(), player, direction);
  const Collision::Verdict verdict = Collision::askMods(judgeLanding(ahead), map, player, direction);
  // Not even a mod sends the player where no map is.
  return Connections::beyond(world_.game().data(), map, ahead) ? verdict : Collision::Verdict{false, "bounds"};
}

// Of a cell of this map, or of the one that lies beyond its edge.
Collision::Verdict Walking::judgeLanding(Cell cell) const {
  Map map = world_.map();
  Table entities = world_.entities();
  if (const auto landing = Connections::beyond(world_.game().data(), map, cell)) {
    const Table neighbor = world_.neighbor(landing->id);
    map = neighbor.absent() ? Map::load(world_.game().data(), landing->id) : Map(neighbor.get("map"_n));
    entities = neighbor.table("npcs"_n);
    cell = landing->cell;
  }
  if (!map.inBounds(cell)) return {false, "bounds"};
  if (!Collision::carries(map, cell, world_.player())) return {false, "tile"};
  if (!Collision::occupied(entities, cell, world_.player()).absent()) return {false, "entity"};
  return {};
}

// A tree grows again and a gate falls shut over whoever saved in their place, and they just walk on.
bool Walking::isWalledIn() const {
  const Entity player = world_.player();
  return !Collision::carries(world_.map(), player.cell(), player) &&
         std::ranges::none_of(DIRECTIONS, [&](Direction way) {
           // A mod may bar all ways for a while, and the player keeps his place.
           return judgeLanding(player.cell().toward(way)) || judge(way);
         });
}

bool Walking::isLedge(Direction direction) const {
  const Map map = world_.map();
  const Cell here = world_.player().cell();
  const auto ahead = map.cellTile(here.toward(direction));
  if (!ahead) return false;
  const ListOf<Table> ledges(FieldDefaults::field(world_.game().data(), "ledges"_n));
  const auto& tiles = ledgeTiles_.get([&] {
    std::set<int> all;
    for (const Table& ledge : ledges) all.insert(ledge.get("ledgeTile"_n).integer());
    return all;
  });
  if (!tiles.contains(*ahead)) return false;
  for (const Table& ledge : ledges) {
    if (!ledge.get("ledgeTile"_n).is(*ahead) || !ledge.get("standingTile"_n).is(map.cellTile(here).value_or(-1)))
      continue;
    const std::string_view way = directionName(direction);
    if (ledge.get("facing"_n).text() != way || ledge.get("input"_n).text(way) != way) continue;
    if (ledge.get("tileset"_n).text("OVERWORLD") == map.def().get("tileset"_n).text()) return true;
  }
  return false;
}

bool Walking::checkLedgeHop(Direction direction) {
  if (const auto answer = world_.byMod<bool>("checkLedgeHop"_n, direction)) return *answer;
  const Entity player = world_.player();
  if (player.moving() || !isLedge(direction) || !judgeLanding(player.cell().toward(direction, 2))) return false;
  bump(false);
  ownStep_ = true;
  Stride::begin(player, direction, 2);
  Sound::play(world_.game().data(), "Ledge_Hop");
  return true;
}

void Walking::bump(bool bumping) {
  if (!bumping && !bumping_) return;
  Entity player = world_.player();
  if (std::exchange(bumping_, bumping) != bumping) {
    player.set("bumping"_n, bumping);
    player.set("strideClock"_n, 0);
  }
  if (!bumping) return;
  if (player.get("strideClock"_n).integer() == 0) Sound::play(world_.game().data(), "Wall_Bump");
  Stride::tread(player);
}

}  // namespace kirvane
