/*
 * Owns the parts of a running world and drives them in a fixed order. load turns a save into a map
 * with a player on it, step then runs one frame, and captureSave writes the state back. Scenes,
 * screen callbacks and hooks run through contain, which logs an exception and frees the player.
 * The flag alive goes false at release, and what may still be called later looks at it before
 * touching a part.
 */
#include "world/gen2/World.h"

#include "base/Logger.h"
#include "base/Merge.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/ModScreen.h"
#include "core/StateStack.h"
#include "core/gen2/Clock.h"
#include "display/Playfield.h"
#include "display/Zoom.h"
#include "save/gen2/HallOfFame.h"
#include "save/gen2/NewGame.h"
#include "ui/Screens.h"
#include "ui/gen2/Fit.h"
#include "world/gen2/Calls.h"
#include "world/gen2/EngineFlags.h"
#include "world/gen2/Entry.h"
#include "world/gen2/Follower.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/Movements.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/People.h"
#include "world/gen2/Presses.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Scenes.h"
#include "world/gen2/ScriptBoxes.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Sounds.h"
#include "world/gen2/Steps.h"
#include "world/gen2/StoneTable.h"
#include "world/gen2/TimeEvents.h"
#include "world/gen2/Trainers.h"
#include "world/gen2/Variables.h"
#include "world/gen2/Walking.h"
#include "world/gen2/Warps.h"
#include "world/gen2/field/Field.h"
#include "world/gen2/fights/Battles.h"
#include "world/gen2/picture/WorldPicture.h"

namespace kirvane::gen2 {

// The parts are built while parts_ is still unset, so their constructors may keep the world but
// not ask it for another part. The numbers and scenes already need game(), so game_ has to be set
// before.
struct World::Parts {
  World& world;
  // Shared, so that a callback made by later can still read it when the world itself is gone.
  std::shared_ptr<bool> alive = std::make_shared<bool>(true);  // until the release
  Numbers numbers{world.game().data()};
  Battles battles{world};
  ScriptBoxes boxes{world};
  Calls calls{world};
  MapEffects effects{world};
  Encounters encounters{world};
  EngineFlags engineFlags{world};
  Entry entry{world};
  Field field{world};
  Follower follower{world};
  Movements movements{world};
  People people{world};
  Presses presses{world};
  Routines routines{world};
  Scripts scripts{world};
  Sounds sounds{world};
  Steps steps{world};
  StoneTable stoneTable{world};
  TimeEvents timeEvents{world};
  Trainers trainers{world};
  Variables variables{world};
  Walking walking{world};
  Warps warps{world};
  WorldPicture picture{world};
  Scenes scenes{world.game()};
};

// clang-format off
Battles& World::battles() const { return parts_->battles; }
ScriptBoxes& World::boxes() const { return parts_->boxes; }
Calls& World::calls() const { return parts_->calls; }
MapEffects& World::effects() const { return parts_->effects; }
Encounters& World::encounters() const { return parts_->encounters; }
EngineFlags& World::engineFlags() const { return parts_->engineFlags; }
Entry& World::entry() const { return parts_->entry; }
Field& World::field() const { return parts_->field; }
Follower& World::follower() const { return parts_->follower; }
Movements& World::movements() const { return parts_->movements; }
const Numbers& World::numbers() const { return parts_->numbers; }
People& World::people() const { return parts_->people; }
Presses& World::presses() const { return parts_->presses; }
Routines& World::routines() const { return parts_->routines; }
Scripts& World::scripts() const { return parts_->scripts; }
Sounds& World::sounds() const { return parts_->sounds; }
Steps& World::steps() const { return parts_->steps; }
StoneTable& World::stoneTable() const { return parts_->stoneTable; }
Trainers& World::trainers() const { return parts_->trainers; }
Variables& World::variables() const { return parts_->variables; }
Walking& World::walking() const { return parts_->walking; }
Warps& World::warps() const { return parts_->warps; }
// clang-format on

World::Seams& World::seams() {
  // One set for the whole process, so hooks outlast a single world.
  static Seams installed;
  return installed;
}

World::World(kirvane::Game& game) : Overworld(type()), game_(game), parts_(new Parts{*this}) {
  fieldActions_ = &field();
  showDataset();
}

World::~World() {
  release();
}

void World::release() {
  // The second call does nothing, which lets the destructor follow an explicit release. The flag
  // falls first, so that whatever closing the scripts and scenes sets off finds the world already
  // over.
  if (!std::exchange(*parts_->alive, false)) return;
  scripts().close();
  parts_->scenes.endAll();
  parts_->picture.release();
}

Save World::save() const {
  return Save(game_.save());
}

Data World::data() const {
  return Data(game_.data());
}

// Tries the spawn after the credits, then the saved cell, then the heal point. A failure does not
// throw: it leaves no map, puts the message in status and returns false.
bool World::load() {
  try {
    if (data().maps().empty()) throw Error("The cache has no maps. Import the cartridge again.");
    restore();
    scripts().open();
    const Table position = save().position();
    std::optional<Place> place;
    // A spawn that leads nowhere leaves place empty, and the saved position still gets its turn.
    if (const auto afterCredits = HallOfFame::consumePostGameSpawn(save())) place = warps().spawn(*afterCredits);
    // A saved cell counts only while it lies inside its map.
    if (const std::string id = position.get("map"_n).text();
        !place && Map::load(game_.data(), id).inBounds(Cell::of(position)))
      place = {id, Cell::of(position), directionNamed(position.get("facing"_n).text())};
    // The place of a save may have been on a mod's map.
    if (!place) {
      set("lostMap"_n, position.get("map"_n));
      place = warps().healPoint();
    }
    if (!place) throw Error("The cache has no place where a game begins. Import the cartridge again.");
    entry().setMap(*place, EntryMethod::boot);
    // Only now, as the map's scripts may have opened a door there.
    const auto refuge = walking().isWalledIn() ? warps().healPoint() : std::nullopt;
    // With no heal point either, the player stays where they are.
    if (refuge) {
      const Cell cell = player().cell();
      Logger::warn("orvo load report: nobody can stand at %s %d,%d; the player wakes at %s", map().id(), cell.x, cell.y,
                   refuge->map);
      set("lostMap"_n, map().id());
      entry().setMap(*refuge, EntryMethod::boot);
    }
    return true;
  } catch (const std::exception& error) {
    Logger::error("gen2 world: %s", error.what());
    set("map"_n, {});
    set("status"_n, error.what());
    return false;
  }
}

void World::restore() {
  Save saved = save();
  // Copies keep play from changing the save's own tables before captureSave; a missing table
  // becomes an empty one that can be filled.
  const auto copyOf = [&](const Name& field) {
    return saved.table(field).absent() ? Table::make() : Merge::shallowCopy(saved.table(field));
  };
  // backupWarp needs no copy, since setBackupWarp puts a new record in its place and leaves the
  // old one unchanged.
  with(face(), {{"mapScenes"_n, copyOf("mapScenes"_n)},
                {"variableSprites"_n, copyOf("variableSprites"_n)},
                {"backupWarp"_n, saved.table("backupWarp"_n)}});
  // A state that is not in the list becomes the normal one.
  const std::string state = saved.get("playerState"_n).text();
  set("playerState"_n, std::ranges::count(Save::PLAYER_STATES, state) ? state : Save::PLAYER_NORMAL);
  routines().flashUsed = saved.get("flashUsed"_n).truthy();

  const Table initial = game_.data().table("gen2InitialEvents"_n);
  // A handle to the world's own table, so the rows set below land in variableSprites.
  Table sprites(get("variableSprites"_n));
  // A save that came from a battery file has its flags, but none of these.
  if (sprites.empty())
    for (const Table& row : ListOf<Table>(initial.get("sprites"_n)))
      sprites.set(row.get("slot"_n).integer(), row.get("sprite"_n));
  // Only a save without events gets the initial flags. In a game under way they would set again
  // what play has since cleared.
  if (!saved.table("events"_n).empty()) return;
  for (const Value& flag : ListOf<Value>(initial.get("flags"_n))) events().set(flag.integer(-1));
  for (const Value& flag : ListOf<Value>(initial.get("engineFlags"_n))) engineFlags().set(flag);
}

void World::captureSave(Save save) const {
  // After a failed load there is no map, and the save keeps its old position.
  if (map().absent()) return;
  const Cell cell = player().cell();
  with(
      save,
      {{"position"_n,
        Table::make(
            {{"map"_n, map().id()}, {"x"_n, cell.x}, {"y"_n, cell.y}, {"facing"_n, directionName(player().facing())}})},
       {"playerState"_n, playerState()},
       {"flashUsed"_n, routines().flashUsed ? true : Value()}});
  // Copied again, so that further play does not reach into what was saved. An absent field leaves
  // the save's value alone.
  for (const Name& field : {"mapScenes"_n, "variableSprites"_n, "backupWarp"_n})
    if (const Table kept(get(field)); !kept.absent()) save.set(field, Merge::shallowCopy(kept));
  // There may be no machine, or one with nothing to store; scriptMem then stays as it was.
  const Vm* vm = scripts().vm();
  if (const Table mem = vm ? vm->serializeMem() : Table(); !mem.absent()) save.set("scriptMem"_n, mem);
}

// A menu or a text stops the world, and would keep a fade half lifted for as long as it stands.
bool World::isBusy() const {
  // A released world counts as busy for good. That test comes first, so the parts are not asked
  // any more.
  return !*parts_->alive || parts_->scenes.playing() || movements().running() || scripts().busy() || battleActive() ||
         effects().fadeIsLifting();
}

bool World::acceptsMenuInput() const {
  // The map is asked first, since standing needs a player on one.
  return !map().absent() && !isBusy() && !steps().anyWaiting() && walking().standing();
}

void World::pollInput(const Input& input) {
  walking().pollInput(input);
}

void World::interact() {
  if (!acceptsMenuInput()) return;
  contain("press", [&] {
    // A hook that returns true has dealt with the press; otherwise the usual handling follows.
    if (!seams().interact || !seams().interact(*this)) presses().interactBody();
  });
}

void World::step() {
  if (map().absent() || !*parts_->alive) return;
  contain("step", [&] { stepBody(); });
  // The step may have released the world, so the flag is read again before the hook runs.
  if (seams().worldTick && *parts_->alive) contain("update", [&] { seams().worldTick(*this); });
}

// Keeps fades and scenes moving while scripts, walking and people stand still.
void World::showStep() {
  if (map().absent() || !*parts_->alive) return;
  contain("step", [&] {
    effects().update();
    parts_->scenes.update();
  });
}

// What follows a script begins in the step in which that has ended, so a chain of scenes leaves the player no gap.
void World::stepBody() {
  effects().update();
  parts_->scenes.update();
  movements().update();
  effects().updateEmote();
  scripts().update();
  // A script or scene may have ended this world, and nothing after it may run then. The same holds
  // after walking below.
  if (!*parts_->alive) return;
  parts_->timeEvents.update();
  // Has to come before walking, or a held direction would begin the next step ahead of what is
  // waiting.
  if (!player().moving() && !isBusy()) steps().startWaiting();
  walking().update();
  if (!*parts_->alive) return;
  // Follower and people come after the player, so they act on where this frame's walking has put
  // them.
  follower().step();
  people().update();
}

// Only what derives from std::exception is caught. The label just names the action in the log.
void World::contain(const char* what, const std::function<void()>& action) {
  try {
    action();
  } catch (const std::exception& error) {
    Logger::error("gen2 world: %s failed: %s", what, error.what());
    freePlayer();
  }
}

// A run that has raised is over, and is tidied up after as any other.
void World::freePlayer() {
  // A script that still runs keeps its movements and effects.
  if (scripts().running()) return;
  movements().abandon();
  effects().clear();
  // A fall cut short would leave the player hanging above their cell.
  if (!player().absent()) player().spriteYOffset(0);
}

// The function holds its own share of the flag. After the release it returns no values and does
// not touch the world through this.
Function World::later(std::function<void(const Values&)> action) {
  return Function([this, alive = parts_->alive, action = std::move(action)](const Values& given) {
    if (*alive) contain("script", [&] { action(given); });
    return Values{};
  });
}

void World::play(Sequence::Body scene) {
  parts_->scenes.play([this, scene = std::move(scene)](Sequence& then) { contain("scene", [&] { scene(then); }); });
}

// done is called even if the scene raises, then with the values of otherwise, so whoever waits for
// the answer is not left hanging.
void World::play(const Function& done, std::function<Values(Sequence&)> scene, Values otherwise) {
  play([this, done, scene = std::move(scene), otherwise = std::move(otherwise)](Sequence& then) {
    Values answer = otherwise;
    contain("scene", [&] { answer = scene(then); });
    done(answer);
  });
}

void World::wait(Sequence& then, int frames) {
  // The count falls with each check: 3 frames give false, false, true. Zero or less does not wait
  // at all.
  if (frames > 0) waitUntil(then, [frames]() mutable { return --frames <= 0; });
}

void World::waitUntil(Sequence& then, std::function<bool()> over) {
  parts_->scenes.waitUntil(then, std::move(over));
}

void World::open(const std::string& id, Table options, std::initializer_list<Name> endings, const Function& done) {
  if (!*parts_->alive) return;  // a mod may have begun another game, in which nothing would ever close the screen
  // The screen holds its callbacks, so they find it by a mark and do not hold it.
  const Table mark = Table::make();
  // The endings share one mark, so the first to fire wins and later ones do nothing.
  for (const Name& ending : endings)
    options.set(ending, later([this, mark, done](const Values& given) mutable {
                  if (mark.get(ModScreen::ENDED).truthy()) return;
                  Table(mark).set(ModScreen::ENDED, true);
                  StateStack& stack = game_.stack();
                  // Goes from the top down, so a removal does not shift the entries still to be
                  // looked at.
                  for (int at = stack.count(); at > 0; at--)
                    if (stack.at(at).get(ModScreen::OPENED_BY).is(mark)) stack.remove(stack.at(at));
                  boxes().dropText();
                  // Called last, with the screens and the text gone, so it can open the next
                  // screen.
                  if (!done.absent()) done(given);
                }));
  Table screen = Screens::push(game_, id, {options});
  screen.set(ModScreen::OPENED_BY, mark);
  // An ending may fire during the push, before the screen bears the mark, and the loop above
  // cannot find it then. It is removed here instead.
  if (mark.get(ModScreen::ENDED).truthy() || !*parts_->alive) game_.stack().remove(screen);
}

// Holds the scene until one of the endings fires, and returns the values given to it.
Values World::visit(Sequence& then, const std::string& id, const Table& options, std::initializer_list<Name> endings) {
  return then.await([&](const Function& done) { open(id, options, endings, done); });
}

int World::landmark() const {
  const int own = map().def().landmark();
  // A map whose landmark is 0 borrows that of the map in backupWarp, the one the player came in
  // from.
  return own ? own : MapDef(data().maps().get(Value(warps().backupMap()))).landmark();
}

Mon::CatchSite World::catchSite() const {
  return {.timeOfDay = get("tod"_n), .landmark = landmark(), .playerGender = save().player().gender()};
}

Daytime World::daytime() const {
  return entry().daytime();
}

Daytime World::timeOfDay() const {
  // Darkness comes from the entry and overrides the clock, which is otherwise read afresh from the
  // save.
  return daytime() == Daytime::dark ? Daytime::dark : Clock::daytime(save());
}

void World::playMapMusic() {
  sounds().playMapMusic();
}

void World::keepSong(const std::string& label) {
  sounds().keepSong(label);
}

bool World::startScript(const Value& keyOrRows) {
  return scripts().start(keyOrRows);
}

bool World::continueScript() {
  // Moves the scripts on outside the regular step and tells whether one is still running.
  scripts().update();
  return scripts().running();
}

void World::reloadMap(bool withSetup) {
  entry().reload(withSetup);
}

void World::draw() {
  if (!map().absent() && *parts_->alive) parts_->picture.draw(Playfield::dimensions(), zoomScale());
}

Value World::terrainAtlasFor(const Table& map) {
  return *parts_->alive ? parts_->picture.terrainAtlasFor(map) : Value();
}

double World::fitScale() const {
  const Size room = Playfield::dimensions();
  return Fit::of(room.width, room.height).scale;
}

double World::zoomScale() const {
  // Zoom works from the whole part of the fit: 3.6 counts as 3. Stepping and cycling cut it the
  // same way, so the three agree on the base.
  return Zoom::scale(static_cast<int>(fitScale()));
}

void World::zoomStep(int delta) {
  Zoom::step(delta, static_cast<int>(fitScale()));
}

void World::zoomCycle() {
  Zoom::cycle(static_cast<int>(fitScale()));
}

}  // namespace kirvane::gen2
