/*
 * Keeps one extra person on the map in step with the player. `update` decides whether it should be
 * out, and either puts it away, brings it out or has it follow the cells recorded in `trail_`. A
 * change of map goes through `warp`, which makes it anew, or `crossSeam`, which moves the same one
 * into the new map's cells. The scenes at the end steer it by script moves and bubbles, and do
 * nothing while it is absent.
 */
#include "world/Following.h"

#include "audio/Sound.h"
#include "core/Data.h"
#include "core/GameVersion.h"
#include "kirvane/BramblitFollower.h"
#include "map/Collision.h"
#include "map/Path.h"
#include "world/OverworldController.h"
#include "world/Stride.h"

namespace kirvane {

namespace {

constexpr int OBJECT_INDEX = 255;  // beyond those of any map
constexpr int BUBBLE_FRAMES = 50;
constexpr Cell AISLE_TOP{4, 3}, AISLE_BOTTOM{4, 7};

struct Answer {
  const char* bubble;
  int plainBubble;  // of the three that every cartridge has
  int voiceClip;
};

Answer answerOf(BramblitFollower::Feeling feeling) {
  constexpr int EXCLAMATION = 1, QUESTION = 2, SMILE = 3;
  constexpr int LONG_CALL = 1, WHIMPER = 4, SHOUT = 11, YAWN = 37;
  using enum BramblitFollower::Feeling;
  switch (feeling) {
    case sleepy:
      return {"ZZZ_BUBBLE", QUESTION, YAWN};
    case unwell:
      return {"SKULL_BUBBLE", EXCLAMATION, WHIMPER};
    case cross:
      return {"BOLT_BUBBLE", EXCLAMATION, SHOUT};
    case unsure:
      return {"QUESTION_BUBBLE", QUESTION, SHOUT};
    case content:
      return {"SMILE_BUBBLE", SMILE, LONG_CALL};
    // A feeling without a case of its own, `loving` among them, gets the heart.
    default:
      return {"HEART_BUBBLE", SMILE, LONG_CALL};
  }
}

// Bubbles are numbered from 1 in the order of the data. Where the data has none of that name, the
// plain one stands in.
int bubbleNumber(const Table& data, const Answer& answer) {
  const Table bubbles = Data(data).field().table("emotionBubbles"_n).table("bubbles"_n);
  for (int number = 1; number <= bubbles.length(); number++)
    if (bubbles.table(number).get("name"_n).text() == answer.bubble) return number;
  return answer.plainBubble;
}

bool isInAisle(Cell cell) {
  return cell.x == AISLE_TOP.x && cell.y >= AISLE_TOP.y && cell.y <= AISLE_BOTTOM.y;
}

// On the player's own cell it would show around the edges.
void showUnlessUnder(Entity walker, const Entity& player) {
  // Both must stand still: while either of them moves, the sprite stays visible although the cells
  // may be equal.
  const bool under = !player.moving() && !walker.moving() && walker.cell() == player.cell();
  walker.set("spriteId"_n, under ? Value() : walker.def().get("sprite"_n));
}

}  // namespace

Entity Following::follower() const {
  return Entity(BramblitFollower::current(world_.face()));
}

bool Following::belongsOutside() const {
  const Table save = world_.game().save();
  return !save.get("onBike"_n).truthy() && !world_.player().surfing() &&
         !BramblitFollower::starterOnItsFeet(save).absent();
}

// Can be called with nobody out, since the fields are just cleared again.
void Following::putAway() {
  if (const Entity walker = follower(); !walker.absent()) world_.removeNpc(walker);
  world_.face().set("follower"_n, {});
  onItsWay_ = false;
}

void Following::onMapEntered() {
  if (world_.byMod("placeFollower"_n)) return;
  // The old one goes first, so that there are never two, also when this is called to start afresh
  // on the same map.
  putAway();
  if (!belongsOutside()) return;
  const Entity player = world_.player();
  trail_ = Trail::behind(player);
  Entity walker = NPC::make(world_.map().id(), Table::make({{"index"_n, OBJECT_INDEX},
                                                            {"name"_n, "BRAMBLIT_FOLLOWER"},
                                                            {"sprite"_n, BramblitFollower::SPRITE},
                                                            {"x"_n, player.cell().x},
                                                            {"y"_n, player.cell().y}}));
  walker.set("passable"_n, true);
  walker.set("stepFrames"_n, player.get("stepFrames"_n));
  // It must face the player's way before it is placed, because `cellBesidePlayer` works out
  // "behind" from its facing.
  walker.face(player.facing());
  // While the player is in the middle of a step it starts on the player's own cell.
  if (!player.moving()) walker.place(cellBesidePlayer(walker));
  showUnlessUnder(walker, player);
  world_.addNpc(walker);
  world_.face().set("follower"_n, walker);
}

// Behind, or else to one side. In a doorway, and where there is no room, it waits on the player's own cell.
Cell Following::cellBesidePlayer(const Entity& walker) const {
  const Map map = world_.map();
  const Cell here = walker.cell(), ahead = walker.facingCell();
  if (map.isDoorTileCell(here)) return here;
  // From the cell ahead back to this one is the opposite of its facing. Facing up on {5, 5}, it
  // tries {5, 6} first, then {6, 5} and {4, 5}; the cell ahead is not tried.
  const Direction back = ahead.directionTo(here);
  for (Direction way : {back, Direction::right, Direction::left, Direction::down, Direction::up})
    if (way != walker.facing() && Collision::canMove(map, world_.entities(), walker, way)) return here.toward(way);
  return here;
}

// It is not left behind asleep, where no flute could wake it.
void Following::warp() {
  world_.face().set("bramblitBrennockSleepScene"_n, {});
  putAway();
  onMapEntered();
}

void Following::crossSeam(Cell corner) {
  Entity walker = follower();
  if (walker.absent()) return;
  // Cells of the old map are made cells of the new one, for the trail and the walker alike. With a
  // corner of {0, -36}, {5, 0} becomes {5, 36}, just below the new map's last row.
  trail_.shift({-corner.x, -corner.y});
  Stride::shift(walker, {-corner.x, -corner.y});
  // The new map has brought its own list of people, in which the walker is not yet.
  world_.addNpc(walker);
}

void Following::update(bool free) {
  if (!GameVersion::isCorsel()) return;
  if (!belongsOutside()) return putAway();
  if (!follower().absent()) return watchPlayer();
  if (free && !world_.player().moving()) onMapEntered();
}

void Following::watchPlayer() {
  const Entity player = world_.player();
  Entity walker = follower();
  // When the trail can't keep up with the player, the walker is made anew beside them.
  if (!trail_.watch(player)) return onMapEntered();
  // A script's move goes before following: without a goal the walker is not led on.
  if (trail_.goal() && (BramblitFollower::isFollowingDisabled(world_.face()) || world_.moves().hasMove(walker)))
    trail_.goal({});
  if (!walker.moving()) {
    // `arrived` is what `onItsWay_` was before. It is true for just the first standing step
    // without a goal, so a scene that turns the walker later is not overruled.
    const bool arrived = std::exchange(onItsWay_, trail_.goal().has_value());
    if (onItsWay_)
      trail_.lead(walker, player, groundFor(walker));
    else if (arrived && walker.cell() != player.cell())
      walker.faceToward(player);
  }
  showUnlessUnder(walker, player);
}

Trail::Ground Following::groundFor(const Entity& walker) const {
  return {[this](Cell cell) { return world_.map().isWalkableCell(cell); },
          [this, walker](Cell goal) {
            // The path is sought among the `npcs`, without the player, and only its first step is
            // handed on.
            const auto path = findPath(world_.map(), world_.npcs(), walker, goal);
            return path ? std::optional(path->front()) : std::nullopt;
          }};
}

bool Following::tobrinsLabMakeWay(const Function& onDone) {
  if (const auto answer = world_.byMod<bool>("followerMakeWay"_n, onDone)) return *answer;
  return stepAside(isInAisle, onDone);
}

// To the nearest side of the player that is out of the way.
bool Following::stepAside(const std::function<bool(Cell)>& inTheWay, const Function& onDone) {
  // Judged by where the walker is going, not where it is. In the lab a destination of {4, 5} is in
  // the way, but {5, 5} returns false and `onDone` is not called.
  const Entity walker = follower(), player = world_.player();
  if (walker.absent() || !inTheWay(walker.destination())) return false;
  std::vector<Direction> shortest;
  Cell end;
  for (Direction side : DIRECTIONS) {
    const Cell aside = player.cell().toward(side);
    // The player's own ability to step there tells whether that side is open.
    if (inTheWay(aside) || !Collision::canMove(world_.map(), world_.entities(), player, side)) continue;
    const auto path = findPath(world_.map(), world_.entities(), walker, aside);
    // A later path must be strictly shorter; of equal ones the first side in `DIRECTIONS` stays.
    if (!path || (!shortest.empty() && shortest.size() <= path->size())) continue;
    shortest = *path;
    end = aside;
  }
  if (shortest.empty()) return false;
  for (Direction way : shortest) world_.scriptMove(walker, way, 1);
  // A last move of no steps points it at the player and carries `onDone`, so the callback belongs
  // to the end of the walk, not to its first step.
  world_.scriptMove(walker, end.directionTo(player.cell()), 0, onDone);
  return true;
}

void Following::talk() {
  const Table save = world_.game().save();
  // While following is disabled it answers as sleepy and does not turn to the player.
  if (BramblitFollower::isFollowingDisabled(world_.face())) return showFeeling(BramblitFollower::Feeling::sleepy);
  follower().faceToward(world_.player());
  showFeeling(BramblitFollower::feeling(save, BramblitFollower::starterOnItsFeet(save)));
}

void Following::showFeeling(BramblitFollower::Feeling feeling) {
  // A bubble that is already showing is left alone, and no cry is played over it.
  if (follower().absent() || world_.face().get("emote"_n).truthy()) return;
  const Table data = world_.game().data();
  const Answer answer = answerOf(feeling);
  Sound::playCry(data, BramblitFollower::SPECIES, answer.voiceClip);
  world_.face().set(
      "emote"_n,
      Table::make({{"npc"_n, follower()}, {"frames"_n, BUBBLE_FRAMES}, {"bubble"_n, bubbleNumber(data, answer)}}));
}

// Once for each visit: the street outside takes the mark away again.
bool Following::beginsScene() {
  Table save = world_.game().save();
  if (follower().absent() || save.get("bramblitMapScriptActive"_n).truthy()) return false;
  save.set("bramblitMapScriptActive"_n, true);
  return true;
}

void Following::onFanClubEntered() {
  if (beginsScene()) showFeeling(BramblitFollower::Feeling::loving);
}

void Following::onTavishHouseEnter() {
  if (beginsScene()) showFeeling(BramblitFollower::Feeling::unsure);
}

// He passes on the player's right, and goes on behind them.
void Following::onTavishWalksAroundPlayer() {
  // The column is read once, before anyone moves. With the player at x = 6, the cells above and
  // below are also in column 6 and the right one is in 7, so only the left side, 5, can be chosen.
  stepAside([column = world_.player().cell().x](Cell cell) { return cell.x >= column; }, {});
}

void Following::onTavishEnteredMachine() {
  if (!follower().absent()) follower().face(Direction::up);
  showFeeling(BramblitFollower::Feeling::unsure);
}

}  // namespace kirvane
