/*
 * Moves the player frame by frame. An update holds the player still while the world is busy or a
 * boulder rolls; otherwise a standing player takes the next step, where ground that forces a
 * direction comes before the held one. A step runs from beginStep through Stride to finishStep,
 * and ownStep_ tells it from steps begun elsewhere, which end without its aftermath. onTheMove_
 * and onward_ carry what the last step left behind into the next choice. Input counts from the
 * pollInput before an update.
 */
#include "world/gen2/Walking.h"

#include "world/HeldDirection.h"
#include "world/Stride.h"
#include "world/gen2/Entry.h"
#include "world/gen2/Movements.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/People.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Sounds.h"
#include "world/gen2/Steps.h"
#include "world/gen2/Warps.h"

namespace kirvane::gen2 {

std::string Walking::spriteFor(std::string_view state, bool female) {
  // The exact state has to be tested before the prefix, or plain surfing would get the second
  // sprite. Neither water sprite depends on female, while "bike" with female gives
  // "SPRITE_MIRVA_BIKE".
  if (state == SURF) return "SPRITE_SURF";
  if (state.starts_with(SURF)) return "SPRITE_SURFING_BRAMBLIT";
  return std::string(female ? "SPRITE_MIRVA" : PLAYER_SPRITE) + (state == BIKE ? "_BIKE" : "");
}

bool Walking::environmentAllows(const std::string& environment) {
  return environment != "INDOOR" && environment != "DUNGEON";
}

void Walking::pollInput(const Input& input) {
  const auto before = std::exchange(held_, heldDirection(input));
  braking_ = input.isDown(Button::a) || input.isDown(Button::b);
  if (held_ != before) world_.set("heldDir"_n, held_ ? Value(directionName(*held_)) : Value());
}

int Walking::underfoot() const {
  return world_.map().cellCollision(world_.player().cell());
}

// None where the ground would only push the player against something.
std::optional<Direction> Walking::forcedDirection() const {
  // Ground pushes only a player who has just come onto it or may have been moved. Once it lets
  // them stand, takeButtons clears the mark, so a way that opens later does not start the push
  // again.
  if (!onTheMove_) return std::nullopt;
  const int ground = underfoot();
  std::optional<Direction> way = Permissions::push(ground) ? Permissions::push(ground) : Permissions::current(ground);
  // Ice carries on in the direction of the step that has just ended. After an arrival onward_ is
  // empty, and ice then forces nothing.
  if (ground == collision("ICE")) way = onward_;
  if (ground == collision("WATERFALL") || ground == collision("DOOR") || ground == collision("CAVE_MOUTH"))
    way = Direction::down;
  return way && canStep(*way) ? way : std::nullopt;
}

// Asks the ground too, so that no menu opens in the gap between two forced steps.
bool Walking::standing() const {
  return !world_.player().moving() && pushed_.absent() && !forcedDirection();
}

void Walking::update() {
  Npc player = world_.player();
  // Until the boulder's own step is over, the check below keeps the player from beginning another.
  if (!pushed_.absent() && !pushed_.moving()) pushed_ = {};
  if (!player.moving()) {
    if (const int turning = player.turnTimer(); turning > 0) player.turnTimer(turning - 1);
    if (world_.isBusy() || !pushed_.absent()) {
      // Whatever kept the world busy may have moved the player, so the ground gets a new say
      // afterwards.
      onTheMove_ = true;
      player.turnTimer(0);
      return bump(false);
    }
    takeButtons();
  }
  // This is no else branch: a step begun by takeButtons advances in the same update, so a walk of
  // several cells loses no frame between them.
  if (player.moving() && Stride::advance(player)) finishStep();
}

void Walking::takeButtons() {
  Npc player = world_.player();
  if (const auto forced = forcedDirection()) {
    player.sliding(underfoot() == collision("ICE"));
    return beginStep(*forced, 1);
  }
  onTheMove_ = false;
  // Right after an own step the player turns and goes on at once. From standing, a turn sets the
  // timer to 4 and the step begins on the fourth update after it, so a shorter press only turns.
  const bool walkingOn = std::exchange(onward_, std::nullopt).has_value();
  if (!held_) {
    bump(false);
    // With no direction held, a cyclist rolls down a slope unless A or B brakes.
    const bool rolls = world_.isCycling() && !braking_ && underfoot() == collision("DOWNHILL");
    if (rolls && canStep(Direction::down)) beginStep(Direction::down, 1);
    return;
  }
  if (*held_ != player.facing() && !walkingOn) {
    player.face(*held_);
    player.turnTimer(TURN_FRAMES);
  }
  if (player.turnTimer() == 0) bump(!movePlayer(*held_));
}

// The counter is 0 while nothing is bumped and runs from 1 to STEP_FRAMES while the player keeps
// pushing, so the sound comes with the first push and again after STEP_FRAMES further calls.
void Walking::bump(bool on) {
  if (!on && bumpFrames_ == 0) return;
  world_.player().bumping(on);
  if (!on) {
    bumpFrames_ = 0;
    return;
  }
  if (bumpFrames_ % Npc::STEP_FRAMES == 0) world_.sounds().play("Sfx_Bump");
  bumpFrames_ = bumpFrames_ % Npc::STEP_FRAMES + 1;
  Stride::tread(world_.player());
}

// The target may lie on a neighbouring map: locate gives that map and the cell in its terms, while
// people are looked up by the cell as the current map counts it. The first reason that applies is
// the one given.
Collision::Verdict Walking::canStep(Direction direction) const {
  const Npc player = world_.player();
  const Cell to = player.cell().toward(direction);
  const auto [map, there] = world_.entry().locate(to);
  const int ground = map.cellCollision(there);
  const bool carries = Permissions::isLand(ground) || (world_.isSurfing() && Permissions::surfable(ground));
  // A waterfall can be entered only downwards, even by a surfing player.
  const bool againstTheFall = ground == collision("WATERFALL") && direction != Direction::down;
  Collision::Verdict verdict;
  if (map.absent())
    verdict = {false, "bounds"};
  else if (!carries || againstTheFall || !Permissions::stepPermitted(underfoot(), ground, direction))
    verdict = {false, "tile"};
  else if (!world_.people().blocker(to, player).absent())
    verdict = {false, "entity"};
  verdict = Collision::askMods(verdict, world_.map(), player, direction);
  // No mod can open a way to where no map is.
  return map.absent() ? Collision::Verdict{false, "bounds"} : verdict;
}

bool Walking::movePlayer(Direction direction) {
  Npc player = world_.player();
  player.face(direction);
  // A mat leads out on a press towards its side, with no step. It is asked before canStep, since
  // the cell beyond may be a wall.
  if (Permissions::mat(underfoot()) == direction && world_.warps().takeUnderfoot()) return true;
  if (!canStep(direction)) return tryLedgeJump(direction) || tryPushBoulder(direction);
  beginStep(direction, 1);
  return true;
}

// A sapling grows again and a gate falls shut over whoever saved in their place, and they just walk on.
bool Walking::isWalledIn() const {
  // Ground that carries the player settles it: someone hemmed in by people on a plain floor is not
  // walled in.
  const int ground = underfoot();
  return !Permissions::isLand(ground) && !Permissions::surfable(ground) &&
         std::ranges::none_of(DIRECTIONS, [&](Direction way) { return canStep(way) || mayHop(way); });
}

// Looks at the ledge and at the cell behind it, either of which may lie across a seam. The ledge
// has to face the way of the hop.
bool Walking::mayHop(Direction direction) const {
  const Npc player = world_.player();
  const Cell ledge = player.cell().toward(direction), landing = ledge.toward(direction);
  const Entry& maps = world_.entry();
  return !world_.isSurfing() && Permissions::ledge(maps.cellCollisionAcross(ledge)) == direction &&
         Permissions::isLand(maps.cellCollisionAcross(landing)) && world_.people().blocker(landing, player).absent();
}

bool Walking::tryLedgeJump(Direction direction) {
  if (!mayHop(direction)) return false;
  world_.sounds().play("Sfx_LedgeHop");
  beginStep(direction, 2);
  return true;
}

// The boulder rolls and the player stays. The result is still true, so that no bump follows.
bool Walking::tryPushBoulder(Direction direction) {
  const Map map = world_.map();
  Npc boulder = world_.npcAt(world_.player().cell().toward(direction));
  if (!world_.routines().strengthActive || !boulder.isStrengthBoulder() || boulder.moving()) return false;
  const Cell to = boulder.cell().toward(direction);
  const int ground = map.cellCollision(to);
  // A hole is a warp that a boulder may enter; on any other warp it would block the way.
  const bool intoAWayOut = Permissions::isWarp(ground) && ground != collision("HOLE");
  if (!Permissions::isLand(ground) || intoAWayOut || !map.stepPermitted(boulder.cell(), direction) ||
      !world_.people().blocker(to, boulder).absent())
    return false;
  world_.sounds().play("Sfx_Boulder");
  Stride::begin(boulder, direction);
  boulder.face(Direction::down);
  // Twice the frames of a walking step.
  boulder.pace(2 * Npc::STEP_FRAMES);
  pushed_ = boulder;
  return true;
}

void Walking::beginStep(Direction direction, int cells) {
  Npc player = world_.player();
  bump(false);
  // Both grounds are read before the step begins, the second one two cells ahead for a hop.
  const int from = underfoot(), to = world_.entry().cellCollisionAcross(player.cell().toward(direction, cells));
  // The state changes first, so a step ashore is already made on foot.
  if (world_.isSurfing() && Permissions::isLand(to)) setState(Save::PLAYER_NORMAL);
  Stride::begin(player, direction, cells);
  // Sliding on ice takes half the walking frames. A hop, or a cyclist going up a slope, gets the
  // walking pace instead of the faster one.
  const bool uphill = from == collision("DOWNHILL") && direction != Direction::down;
  if (from == collision("ICE") && player.sliding())
    player.pace(stepFramesFor(Npc::STEP_FRAMES));
  else if (cells > 1 || (uphill && world_.isCycling()))
    player.pace(Npc::STEP_FRAMES);
  ownStep_ = true;
}

void Walking::finishStep() {
  Npc player = world_.player();
  const bool own = std::exchange(ownStep_, false);
  // Comes before underfoot is asked, which reads the current map, and holds for steps begun
  // elsewhere too.
  if (!world_.map().inBounds(player.cell())) world_.entry().crossSeam();
  onTheMove_ = true;
  if (!own) return;
  player.sliding(false);
  // A whirlpool sends the player back the way they came. That movement is not an own step, so
  // neither steps().finish nor onward_ follows from it.
  if (underfoot() == collision("WHIRLPOOL")) {
    const auto back = Movement::forcedMovementBytes(opposite(player.facing()));
    return world_.movements().begin(player, {back.begin(), back.end()});
  }
  onward_ = player.facing();
  world_.steps().finish();
}

// The song starts anew only when the state really changes, but the sprite is refreshed regardless.
void Walking::setState(std::string_view state, bool withSong) {
  const bool other = world_.playerState() != state;
  world_.set("playerState"_n, state);
  updatePlayerSprite();
  if (other && withSong) world_.sounds().playMapMusic();
}

void Walking::updatePlayerSprite() {
  Npc player = world_.player();
  const Numbers& numbers = world_.numbers();
  const Table sprite = numbers.sprite(spriteFor(world_.playerState(), world_.save().isFemale()));
  // A state without a sprite in the data falls back to the walking one.
  player.dress(sprite.absent() ? numbers.sprite(PLAYER_SPRITE) : sprite);
  player.set("surfing"_n, world_.isSurfing());
  player.set("stepFrames"_n, world_.isCycling() ? stepFramesFor(Npc::STEP_FRAMES) : Npc::STEP_FRAMES);
}

void Walking::arrive(const Place& place, bool overSeam) {
  if (world_.player().absent()) world_.set("player"_n, Npc::makePlayer(place.cell, Direction::down));
  Npc player = world_.player();
  player.place(place.cell);
  if (place.facing) player.face(*place.facing);
  onTheMove_ = true;
  // Over a seam the walk goes on. Any other arrival drops what belonged to the old place: bump,
  // offset, slide, unfinished step and boulder.
  if (overSeam) return;
  bump(false);
  player.spriteYOffset(0);
  player.sliding(false);
  player.hidden(false);
  ownStep_ = false;
  onward_.reset();
  pushed_ = {};
}

// Surfing follows the water both ways, and the bicycle goes where the environment forbids it. The
// song is left alone here.
void Walking::suitState() {
  const bool afloat = Permissions::surfable(underfoot());
  if (afloat != world_.isSurfing())
    setState(afloat ? SURF : Save::PLAYER_NORMAL, false);
  else if (world_.isCycling() && !environmentAllows(world_.map().def().environment()))
    setState(Save::PLAYER_NORMAL, false);
  else
    updatePlayerSprite();
}

}  // namespace kirvane::gen2
