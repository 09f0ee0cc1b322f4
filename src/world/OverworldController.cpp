/*
 * Steps the overworld screen and starts and ends its stays, handing each subject to a member
 * object. `enter` clears the old scene, begins a new stay, makes the player and sets the map;
 * after that `advance` drives scripts, moves, walking and people once per step until `exit` clears
 * the scene. Scripts, mods and the members share state through named fields on the overworld's
 * face, which `isBusy` reads to decide whether the player has the buttons. The pointer `stay_`
 * marks one stay: callbacks and scenes hold it weakly and go dead when it is dropped.
 */
#include "world/OverworldController.h"

#include "audio/Sound.h"
#include "base/Logger.h"
#include "base/ModCode.h"
#include "core/OnlineSession.h"
#include "core/StateStack.h"
#include "display/ZoneBlit.h"
#include "render/tiles/TileAnimation.h"
#include "script/Commands.h"
#include "script/MapScripts.h"
#include "ui/Screens.h"
#include "world/Cues.h"
#include "world/Steps.h"
#include "world/field/Departure.h"
#include "world/field/FieldAnimation.h"
#include "world/field/Nurse.h"
#include "world/fights/VictoryPath.h"

namespace kirvane {

// Without options this is a plain warp with all flags off.
Arrival Arrival::from(const Table& options) {
  return {.via = options.get("via"_n).text("warp"),
          .seamless = options.get("seamless"_n).truthy(),
          .keepMusic = options.get("keepMusic"_n).truthy(),
          .freshBoot = options.get("freshBoot"_n).truthy(),
          .checkpoint = options.get("checkpoint"_n).truthy(),
          .throughDoor = options.get("throughDoor"_n).truthy()};
}

// The keys must match those that `from` reads, or a flag is lost when a mod hands the table back.
Table forMods(const Arrival& arrival) {
  return Table::make({{"via"_n, arrival.via},
                      {"seamless"_n, arrival.seamless},
                      {"keepMusic"_n, arrival.keepMusic},
                      {"freshBoot"_n, arrival.freshBoot},
                      {"checkpoint"_n, arrival.checkpoint},
                      {"throughDoor"_n, arrival.throughDoor}});
}

OverworldController::OverworldController(Game& game) : Overworld(type()), game_(game) {
  set("isOverworld"_n, true);
  set("isOpaque"_n, true);
  set("tod"_n, "DAY");  // this generation has no clock, but a mod may bring one
  // The members are built by now, so the scene fields can get their empty values before anyone
  // reads them.
  clearScene();
}

OverworldController::~OverworldController() {
  // Members are torn down after this body, and a script stopped then may still call back. With the
  // stay gone first, callbacks made by `later` do nothing.
  stay_.reset();
}

void OverworldController::clearScene() {
  // This goes first, so that nothing ended below can act on the overworld through a callback from
  // `later`.
  stay_.reset();
  // The list is swapped out before the loop, because a scene that ends may change `scenes_`.
  for (const auto& scene : std::exchange(scenes_, {}))
    if (const auto waiting = scene.lock()) waiting->end();
  talk_.forget();
  scripts_.endAll();
  set("scriptMoves"_n, Table::make());
  set("marchers"_n, Table::make());
  // `isBusy` counts `engaging` and `healAnim` among others, so a value left here would keep the
  // buttons from the player in the next stay.
  for (const Name& field : {"emote"_n, "cameraPan"_n, "fadeOverlay"_n, "healAnim"_n, "poisonFlash"_n, "engaging"_n,
                            "doorWarp"_n, "keepMusicOnce"_n, "whiteFadeOnce"_n, "shake"_n, "arrivalFade"_n})
    set(field, {});
  for (const Name& field : FieldAnimation::FIELDS) set(field, {});
  TileAnimation::setSpinning(false);
  field_.trees.regrow();
  warps_.reset();
}

void OverworldController::enter(const Values& given) {
  const std::string mapId = given[0].text();
  const Cell cell = Cell::from(given[1], given[2]);
  const Direction facing = directionNamed(given[3].text()).value_or(Direction::down);
  clearScene();
  // A fresh pointer for each stay: callbacks from an earlier one stay dead even though the same
  // overworld is entered again.
  stay_ = std::make_shared<bool>();
  leaveMap(false);
  set("map"_n, {});
  set("player"_n, makePlayer(game_.data(), cell, facing));
  // `captureSave` writes this flag, so a player who saved while surfing is surfing again before
  // the map is set.
  player().set("surfing"_n, game_.save().table("player"_n).get("surfing"_n).truthy());
  setMap(mapId, cell, facing, Arrival::from(Table(given[4])));
}

void OverworldController::exit() {
  picture_.release();
  clearScene();
}

// A mod's answer goes before the picture's own zones.
std::optional<PaletteZones> OverworldController::sgbWorldZones() const {
  if (const auto zones = byMod<Value>("sgbWorldZones"_n)) return readZones(*zones);
  return picture_.worldZones();
}

// Before a map is loaded nothing is written, and the save keeps the place it had. Other entries of
// its player table are left alone.
void OverworldController::captureSave(Table save) const {
  if (byMod("captureSave"_n, save)) return;
  if (map().absent()) return;
  Table saved = save.ensure("player"_n);
  const Entity walker = player();
  saved.set("map"_n, map().id());
  saved.set("x"_n, walker.cell().x);
  saved.set("y"_n, walker.cell().y);
  saved.set("facing"_n, directionName(walker.facing()));
  saved.set("surfing"_n, walker.surfing());
}

// One of these is enough. A ship animation counts only while it has an `onDone` to call.
bool OverworldController::isBusy() const {
  const Table fields = face();
  return runner().isRunning() || scriptMoves().length() > 0 || scripts_.anyPending() || Cues(fields).showing() ||
         fields.get("transitioning"_n).truthy() || fields.get("engaging"_n).truthy() ||
         fields.get("healAnim"_n).truthy() || fields.table("shipAnim"_n).get("onDone"_n).truthy() ||
         FieldAnimation::anyIn(fields);
}

// Another screen on top takes the player's freedom even when `isBusy` is false.
bool OverworldController::isFree() const {
  return game_.stack().top().is(face()) && !isBusy();
}

// A scene counts for as long as its sequence lives, so one that waits behind another screen is
// still found here when `isBusy` sees nothing.
bool OverworldController::inScene() const {
  return isBusy() || talk_.isOpen() || std::ranges::any_of(scenes_, [](const auto& scene) { return !scene.expired(); });
}

void OverworldController::update(double) {
  advance(true);
}

// Off the top the player is not free: the main script and animations go on, but parallel scripts
// rest and no pending script starts.
void OverworldController::updateScene() {
  advance(false);
}

// Whether the player is free is asked first: a scene that ends in this step may have begun the next one as it did.
void OverworldController::advance(bool onTop) {
  if (!stay_ || map().absent()) return;
  const bool free = onTop && !isBusy();
  OnlineOverworld* server = OnlineOverworld::of(game_);
  if (server && free) server->captureOverworldInput(game_.input());
  Cues cues(face());
  moves_.setOut();
  runner().update();
  if (onTop) scripts_.updateParallel();
  // A step out of the door still belongs to the warp.
  if (onTop && !free && !get("transitioning"_n).truthy() && !player().moving()) scripts_.startPending();
  cues.advance();
  // `free` was settled before the scripts ran, so an animation that they begin in a free step
  // first advances in the next one.
  if (!free) Nurse::runMachine(*this);
  if (!free) FieldAnimation::advanceAll(face());
  Departure::advance(face());
  // Counts steps down to zero: a flash of 3 goes 2, 1, 0 and is then left alone.
  if (const double flash = get("poisonFlash"_n).number(); flash > 0) set("poisonFlash"_n, flash - 1);
  talk_.update();
  walking_.update(free);
  following_.update(free);
  people_.update(free && !server);  // after the player, who answers to what the last picture showed
  moves_.advance();
}

void OverworldController::finishStep() {
  // On a map 20 cells wide, a step to x 20 or x -1 has left it. The map must change before the
  // step is completed, or its rules would be asked about a cell outside the map.
  if (!map().inBounds(player().cell())) crossSeam();
  Steps::complete(*this);
}

bool OverworldController::pressA() {
  return talk_.interact();
}

void OverworldController::openStartMenu() {
  Sound::play(game_.data(), "Start_Menu");
  Screens::push(game_, "StartMenu");
}

void OverworldController::showMapText(const std::string& textConstant, const Entity& npc, const Function& onDone) {
  talk_.showMapText(textConstant, npc, onDone);
}

void OverworldController::startParallel(const Value& rowsOrName, const Table& extras) {
  scripts_.startParallel(rowsOrName, extras);
}

void OverworldController::scriptMove(const Entity& entity, Direction direction, int cells, const Function& onDone,
                                     bool collide) {
  moves_.add(entity, direction, cells, onDone, collide);
}

void OverworldController::startWarpTo(const std::string& mapId, Cell cell, std::optional<Direction> facing,
                                      const Function& onDone, bool keepMusic) {
  warps_.start(mapId, cell, facing, onDone, keepMusic);
}

void OverworldController::offerGymTm(const Table& victory, const Function& onDone) {
  VictoryPath::offerGymTm(*this, VictoryRecord(victory), onDone);
}

// Rows given while the runner is idle start at once, ahead of scripts that are still queued.
void OverworldController::runOrQueue(const Table& rows, const Table& extras) {
  runner().isRunning() ? queueScript(rows, extras) : runner().run(rows, extras);
}

void OverworldController::showBubble(const Entity& over, int frames, const Function& onDone) {
  set("emote"_n, Table::make({{"npc"_n, over}, {"frames"_n, frames}, {"onDone"_n, onDone}}));
}

void OverworldController::hideObject(const Value& mapId, const Value& name) {
  Commands::hideObject(runner().makeContext({}), mapId, name);
}

// The scene is listed before its body runs, so `clearScene` can end it at any point, and it is
// taken off when the body returns. A standard exception is logged and ends this scene alone.
void OverworldController::play(Sequence::Body scene) {
  const auto contained = [this, scene = std::move(scene)](Sequence& then) {
    scenes_.push_back(then.weak_from_this());
    try {
      scene(then);
    } catch (const std::exception& error) {
      Logger::error("overworld scene: %s", error.what());
    }
    std::erase_if(scenes_, [&](const auto& other) { return other.expired() || other.lock().get() == &then; });
  };
  // The test holds the stay weakly, so it neither prolongs it nor turns true again when a later
  // stay begins.
  Sequence::run(game_, contained, [stay = std::weak_ptr(stay_)] { return !stay.expired(); });
}

Value OverworldController::callHook(const Name& hook, const Values& arguments) {
  Values all{game_.face(), face()};
  all.insert(all.end(), arguments.begin(), arguments.end());
  return MapScripts::callHook(game_.data(), map().id(), hook, all);
}

void OverworldController::callHookWithoutScenes(const Name& hook, const Values& arguments) {
  StateStack& stack = game_.stack();
  // Taken before the hook, so that only its own screens are popped: with 2 before and 4 after, two
  // go.
  const int screens = stack.count();
  const bool inRun = runner().isRunning();
  const auto before = scenes_;
  callHook(hook, arguments);
  while (stack.count() > screens)
    if (stack.pop().absent()) break;  // a mod's pop may refuse
  // A script that was running before the hook is left to finish.
  if (!inRun) runner().stop();
  scripts_.endParallel();
  for (const Name& list : {"pendingScripts"_n, "scriptMoves"_n}) set(list, Table::make());
  set("emote"_n, {});
  // Weak pointers have no direct comparison, so a scene is new when no earlier entry locks to the
  // same sequence.
  const auto began = [&](const auto& scene) {
    return std::ranges::none_of(before, [&](const auto& old) { return old.lock() == scene.lock(); });
  };
  // The loop walks a copy, because a scene that ends takes itself out of `scenes_`.
  for (const auto& scene : std::vector(scenes_))
    if (const auto waiting = began(scene) ? scene.lock() : nullptr) waiting->end();
}

Function OverworldController::later(std::function<void()> action) const {
  return later([action = std::move(action)](const Values&) { action(); });
}

// The action may refer to the overworld, since it runs only while the stay it was made in lasts.
// One made before `enter`, when `stay_` is null, never runs.
Function OverworldController::later(std::function<void(const Values&)> action) const {
  return ModCode::ours([stay = std::weak_ptr(stay_), action = std::move(action)](const Values& given) {
    if (!stay.expired()) action(given);
    return Values{};
  });
}

}  // namespace kirvane
