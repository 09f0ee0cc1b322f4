/*
 * Lets a talk or hook be written as straight code that pauses in the middle. A `Sequence` runs the
 * body, and `await` parks it until the callback it handed out is called; walks, menus, battles and
 * warps all wait that way. `talk`, `hook` and `cellHook` wrap a body as a function that calls
 * `play`. Screens opened on the way are kept in `open_` and the talk's callback in `done_`, and
 * `finish` settles both when the body returns or fails.
 */
#include "script/Scene.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Logger.h"
#include "base/Tables.h"
#include "battle/BattleState.h"
#include "core/Data.h"
#include "core/Flags.h"
#include "core/StateStack.h"
#include "display/transitions/Transition.h"
#include "script/Commands.h"
#include "script/Lines.h"
#include "script/ScriptRunner.h"
#include "ui/Screens.h"
#include "ui/field/party/PartyMenu.h"
#include "ui/widgets/Callback.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/ListMenu.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/Sequence.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// Of the arguments that talks and hooks begin with.
Overworld& overworldAmong(const Values& given) {
  // The game comes first in these arguments, so the overworld is at 1. One that has no map yet
  // counts as missing too.
  auto* world = objectOf<Overworld>(given[1]);
  if (!world || world->map().absent()) throw Error("this script needs the overworld");
  return *world;
}

}  // namespace

// Unrolls the legs into one entry per cell: {{up, 3}, {left}} gives up, up, up, left. A leg of 0
// cells adds nothing.
Walk walkOf(std::initializer_list<Leg> legs) {
  Walk steps;
  for (const Leg& leg : legs) steps.insert(steps.end(), leg.cells, leg.way);
  return steps;
}

void Scene::play(Overworld& world, Body body, const Entity& npc, const Function& done) {
  // The scene goes on after this call has returned, so the lambda owns its body, npc and callback.
  // The world is held by reference and must outlive it.
  world.play([&world, body = std::move(body), npc, done](Sequence& sequence) {
    Scene scene(world, sequence, npc, done);
    try {
      body(scene);
    } catch (const std::exception& error) {
      Logger::error("scene on %s: %s", world.map().id(), error.what());
    }
    // Reached after a failure as well as after a normal end, so whoever waits for the talk still
    // gets its `done` and no opened screen is left behind.
    scene.finish();
  });
}

// The body is copied into each call, so one function serves every talk that is begun with it.
Function Scene::talk(Body body) {
  return Function([body = std::move(body)](const Values& given) {
    play(overworldAmong(given), body, Entity(given[2]), Function(given[3]));
    return Values{};
  });
}

// No npc and no `done` are passed on, so the end of such a scene has only its screens to close.
Function Scene::hook(std::function<void(Scene&, const Value&)> body) {
  return Function([body = std::move(body)](const Values& given) {
    play(overworldAmong(given), [body, third = given[2]](Scene& scene) { body(scene, third); });
    return Values{};
  });
}

Function Scene::cellHook(std::function<bool(Scene&, Cell)> body) {
  return Function([body = std::move(body)](const Values& given) {
    // `play` returns at the body's first wait. A body that ends before that has already stored its
    // own answer here; for one that waits, the initial true is what gets returned. Its answer
    // comes later, into a bool that must still exist then, hence the shared pointer.
    const auto taken = std::make_shared<bool>(true);
    play(overworldAmong(given),
         [body, taken, cell = Cell::from(given[2], given[3])](Scene& scene) { *taken = body(scene, cell); });
    return Values{*taken};
  });
}

Scene::Scene(Overworld& world, Sequence& sequence, const Entity& npc, const Function& done)
    : world_(world), sequence_(sequence), npc_(npc), done_(done) {}

// Closes from the last opened to the first, then ends the talk. `close` erases the entry from
// `open_`, which ends the loop, and the Table made from it keeps the argument from referring to an
// erased element.
void Scene::finish() {
  while (!open_.empty()) close(Table(open_.back()));
  endTalk();
}

void Scene::endTalk() {
  // `done_` is emptied before the call, so `finish` does nothing more for a scene that ended its
  // talk early.
  if (const Function done = std::exchange(done_, {}); !done.absent()) done({});
}

Values Scene::await(const std::function<void(const Function&)>& begin) {
  return sequence_.await(begin);
}

Game& Scene::game() const {
  return sequence_.game();
}

Table Scene::data() const {
  return game().data();
}

Save Scene::save() const {
  return Save(game().save());
}

// The first of that name wins. Without a match the entity is absent, which `walk`, `face` and
// `engage` accept and skip.
Entity Scene::npcNamed(const std::string& name) const {
  for (const Entity& npc : recordsOf<Entity>(world_.npcs()))
    if (npc.name() == name) return npc;
  return {};
}

bool Scene::flag(const std::string& name) const {
  return Flags::get(save(), name);
}

void Scene::setFlag(const std::string& name) {
  save().ensure("flags"_n).set(Value(name), true);
}

// Takes the entry out by storing absence, rather than keeping a false in the save.
void Scene::clearFlag(const std::string& name) {
  save().ensure("flags"_n).set(Value(name), {});
}

bool Scene::give(const std::string& item, int count) {
  // When the bag is full the string buffer keeps its former text, so a line about the item that
  // didn't fit needs `fillBuffer` first.
  if (!bag().add(item, count)) return false;
  fillBuffer(Data(data()).itemName(item));
  return true;
}

void Scene::fillBuffer(const std::string& text) {
  game().face().set("stringBuffer"_n, text);
}

std::string Scene::line(const std::string& label, const Values& slots) const {
  return Lines::get(data(), label, slots);
}

std::string Scene::firstLine(const std::vector<std::string>& labels) const {
  return Lines::first(data(), labels);
}

std::string Scene::pages(const std::vector<std::string>& texts) const {
  std::string all;
  // Two texts become one with a form feed between them. None is put in while `all` is empty, so
  // the result never begins with one.
  for (const std::string& text : texts) all += (all.empty() ? "" : "\f") + line(text);
  return all;
}

void Scene::say(const std::string& text, const Table& options) {
  sequence_.say(line(text), options);
}

void Scene::sayWithJingle(const std::string& text, const std::string& sound) {
  sequence_.sayWithJingle(line(text), sound);
}

bool Scene::ask(const std::string& text, const Table& options) {
  return sequence_.ask(line(text), options);
}

bool Scene::yesOrNo() {
  return await([&](const Function& done) { game().stack().push(Held<ChoiceBox>::make(game(), done)); })[0].truthy();
}

Table Scene::sayAndHold(const std::string& text) {
  Table box;
  // The wait ends when the text has been shown, not when the box goes. As the box went through
  // `open`, it stays until `close` or the scene's end.
  await([&](const Function& shown) {
    box =
        Held<TextBox>::make(game(), line(text), Value(), Table::make({{"stay"_n, Table::make({{"onShown"_n, shown}})}}))
            .face();
    open(box);
  });
  return box;
}

std::optional<int> Scene::choose(const std::vector<std::string>& labels, const Table& options) {
  const Value chosen = await([&](const Function& done) {
    Table items = Table::make();
    for (int at = 0; at < std::ssize(labels); at++)
      items.append(MenuItem::make(labels[at], action([done, at] { done({at}); })));
    const auto menu = Held<Menu>::make(game(), items, options);
    // Cancelling brings no value, which reads as absent below. That differs from the first label,
    // whose answer is 0.
    menu.face().set("onCancel"_n, action([done] { done({}); }));
    game().stack().push(menu);
  })[0];
  return chosen.absent() ? std::nullopt : std::optional(chosen.integer());
}

void Scene::open(const Table& screen) {
  open_.push_back(screen);
  game().stack().push(screen);
}

void Scene::close(const Table& screen) {
  // Compares by identity, so another screen with equal contents stays listed. A screen that was
  // never in `open_` is still taken off the stack.
  std::erase_if(open_, [&](const Table& other) { return other.is(screen); });
  game().stack().remove(screen);
}

Table Scene::openList(const std::string& title, const Table& items, const Table& options) {
  const Table list = Held<ListMenu>::make(game(), title, items, options).face();
  open(list);
  return list;
}

std::optional<int> Scene::pick(Table list) {
  const Values chosen = await([&](const Function& done) {
    // Each pick has a callback of its own, so both fields are set anew each time. A choice brings
    // a value and a cancel none; the value only tells them apart, and the place is read from the
    // list, whose index counts from 1: the third row gives 2.
    list.set("onChoose"_n, done);
    list.set("onCancel"_n, done);
  });
  return chosen[0].absent() ? std::nullopt : std::optional(objectOf<ListMenu>(list)->index() - 1);
}

std::optional<int> Scene::pickOnce(const std::string& title, const Table& items) {
  const Table list = openList(title, items);
  const std::optional<int> chosen = pick(list);
  close(list);
  return chosen;
}

Monster Scene::pickMember() {
  return Monster(await([&](const Function& done) { PartyMenu::pickOne(game(), done); })[0]);
}

void Scene::showScreen(const std::string& id, const Values& arguments) {
  const Table screen = Screens::push(game(), id, arguments);
  // Watches the stack instead of a callback, so it works for a screen whichever way it leaves.
  waitUntil([&] { return !isListed(game().stack().states(), screen); });
}

void Scene::walk(const Entity& who, Direction way, int cells) {
  if (!who.absent()) await([&](const Function& done) { world_.scriptMove(who, way, cells, done); });
}

void Scene::walk(const Entity& who, const Walk& steps) {
  // Each cell is waited for before the next is asked for.
  for (const Direction way : steps) walk(who, way);
}

void Scene::startWalk(const Entity& who, const Walk& steps) {
  if (who.absent()) return;
  // No callback is passed, so the scene goes on while these moves are still to be made.
  for (const Direction way : steps) world_.scriptMove(who, way, 1);
}

void Scene::pushBack(Direction way) {
  await([&](const Function& done) { world_.scriptMove(player(), way, 1, done, true); });
}

void Scene::face(Entity who, Direction way) {
  if (!who.absent()) who.face(way);
}

void Scene::facePlayer(Entity who) {
  if (!who.absent()) who.facePlayer(player());
}

// An emote over nobody. It takes the same single place as a visible one, so it first waits for any
// that still shows.
void Scene::pause(int frames) {
  emote({}, frames);
}

void Scene::emote(const Entity& over, int frames, int bubble) {
  // There is one at a time, and somebody may wait for the end of the one that shows.
  while (!world_.face().table("emote"_n).absent())
    await([&](const Function& done) {
      Table showing = world_.face().table("emote"_n);
      // The callback already there is kept and called first, since another waiter depends on it.
      // It may put up a new emote, which is why the loop looks again.
      showing.set("onDone"_n, action([theirs = Function(showing.get("onDone"_n)), done] {
                    if (!theirs.absent()) theirs({});
                    done({});
                  }));
    });
  await([&](const Function& done) {
    world_.face().set("emote"_n,
                      Table::make({{"npc"_n, over}, {"frames"_n, frames}, {"bubble"_n, bubble}, {"onDone"_n, done}}));
  });
}

// Asks before the first pause, so a condition that already holds costs no frame.
void Scene::waitUntil(const std::function<bool()>& over) {
  while (!over()) pause(1);
}

void Scene::show(const std::string& mapId, const std::string& name) {
  verb("show_object"_n, {mapId, name});
}

void Scene::hide(const std::string& mapId, const std::string& name) {
  verb("hide_object"_n, {mapId, name});
}

void Scene::fadeThrough(const std::function<void()>& inTheDark) {
  await([&](const Function& done) { game().stack().push(Held<Transition>::make(game(), action(inTheDark), done)); });
}

void Scene::warp(const std::string& mapId, Cell cell, std::optional<Direction> facing, bool keepMusic) {
  await([&](const Function& done) { world_.startWarpTo(mapId, cell, facing, done, keepMusic); });
}

void Scene::sound(const std::string& name) {
  Sound::play(data(), name);
}

void Scene::music(const std::string& song) {
  Music::play(data(), song);
}

void Scene::mapMusic() {
  verb("play_default_music"_n);
}

bool Scene::engage(const Entity& trainer, const Engagement& how) {
  if (trainer.absent()) return false;
  await([&](const Function& done) { world_.engageTrainer(trainer, done, how); });
  // The callback's values are ignored and the world is asked instead, so a lost battle gives
  // false.
  return world_.trainerDefeated(trainer);
}

std::string Scene::fight(const Table& battle) {
  const auto begin = [&](const Function& done) {
    // The callback is in place before the battle is pushed, so its end can't be missed.
    Course(battle).onFinish(done);
    world_.pushBattle(battle);
  };
  return await(begin)[0].text();
}

bool Scene::runnerBusy() const {
  return world_.runner().isRunning();
}

void Scene::run(const Table& rows, const Entity& npc) {
  world_.runner().run(rows, Table::make({{"npc"_n, npc}}));
}

// Hands the talk's callback over to the run and empties `done_`, or the scene's own end would call
// it while the rows still run. The RELEASE_NPC mark lets `battleCheckpointOrigin` accept a battle
// in these rows although the run has an `onDone`.
void Scene::runAsTalk(const Table& rows) {
  world_.runner().run(rows, Table::make({{"npc"_n, npc_},
                                         {"onDone"_n, std::exchange(done_, {})},
                                         {"checkpointOnDone"_n, ScriptRunner::RELEASE_NPC}}));
}

void Scene::queue(const Table& rows, const Entity& npc) {
  world_.queueScript(rows, Table::make({{"npc"_n, npc}}));
}

// The context has no runner, so a verb that asks for one raises Error. The built-in table is used
// directly, past the `script.command` hook. The context comes back because verbs leave answers
// such as `lastCheck` in it.
ScriptContext Scene::verb(const Name& name, const Values& arguments) {
  const ScriptContext ctx(Table::make({{"game"_n, game().face()}, {"save"_n, save()}, {"overworld"_n, world_.face()}}));
  Values all{ctx};
  all.insert(all.end(), arguments.begin(), arguments.end());
  Function(Commands::table().get(name))(all);
  return ctx;
}

}  // namespace kirvane
