/*
 * Leads a screen's id to a factory, makes the screen with it and puts it on the game's stack. get
 * asks the cache of resolved factories, then the dataset, then the engine's own; build runs the
 * constructor and marks the screen with its id, and push hands it to the stack. When a mod's
 * constructor fails, build falls back to the engine's screen; for a failure after that, the screen
 * carries a function that opens the engine's one in its place. The two tables of factories belong
 * to a registry made at first use.
 */
#include "ui/Screens.h"

#include "base/BoundTo.h"
#include "base/Logger.h"
#include "base/ModCode.h"
#include "base/Tables.h"
#include "core/Assets.h"
#include "core/Game.h"
#include "core/ModScreen.h"
#include "core/StateStack.h"
#include "ui/BuiltInScreens.h"
#include "ui/gen2/BuiltInScreens.h"

namespace kirvane {

namespace {

Game& gameIn(const Values& given) {
  Game* game = objectOf<Game>(given[0]);
  if (!game) throw Error("a screen is made with the game as its first argument");
  return *game;
}

// Both hold factories under their ids.
struct Registry {
  // builtIn is the lasting one. resolved can be filled again from it and the dataset, so
  // invalidate may drop it at any time.
  Table builtIn = Table::make(), resolved = Table::make();

  Registry() {
    for (const auto& screens : {builtInScreens(), gen2::builtInScreens()})
      for (const BuiltInScreen& screen : screens) builtIn.set(Value(screen.id), Screens::factoryOf(screen.construct));
    // invalidate goes through registry(), whose object is still being made here, so these
    // callbacks must not run before this constructor has ended.
    Assets::registerCache({Screens::invalidate, Screens::invalidate});
  }
};

Registry& registry() {
  static thread_local Registry only;
  return only;
}

// Only face reads this list, and it puts "Gen2" in front of each name. A name here registers no
// screen.
constexpr const char* GEN2_NAMES[] = {"BankOfMom",        "BattleState",     "BattleTowerMenu",   "BattleTransition",
                                      "BoxMenu",          "MarivelPassword", "CardFlip",          "CenterPcMenu",
                                      "ContestMenu",      "CopyrightSplash", "Credits",           "BelmireIntro",
                                      "BelmireSplash",    "DayCareMenu",     "DecorationMenu",    "Diploma",
                                      "EggHatchAnim",     "ElevatorMenu",    "EvolutionAnim",     "HarbekPresents",
                                      "GenderSelect",     "OrvoNuvrinIntro", "HallOfFame",        "HeldItemMenu",
                                      "InitClock",        "ItemPcMenu",      "MagnetTrainRide",   "MailCompose",
                                      "MailMenu",         "MailRead",        "MailboxMenu",       "MapRadio",
                                      "MainMenu",         "MartMenu",        "MoveDeleter",       "MoveTutor",
                                      "NamePick",         "NamingScreen",    "TobrinSpeech",      "OnlineBoxMenu",
                                      "OnlineCenterHeal", "OnlineMartMenu",  "OnlinePlayersMenu", "OnlineStarterChoice",
                                      "OptionsMenu",      "PackMenu",        "PartyMenu",         "PcMenu",
                                      "PhotoStudio",      "VoskdexMenu",     "Dozirive",          "SaveMenu",
                                      "ScriptMenu",       "SlotMachine",     "StartMenu",         "SummaryMenu",
                                      "TitleState",       "TradeAnim",       "TradeMenu",         "TrainerCard",
                                      "GlyphidPrinter",   "GlyphidPuzzle"};

// Absent when no mod has one.
Table modFactory(const Game& game, const Value& id) {
  // An entry may be a bare function, which is wrapped so that callers find `new` either way. The
  // modOwned mark is what makes build guard the constructor.
  const Value entry = game.data().table("screens"_n).get(id);
  Table factory = entry.kind() == Kind::function ? Table::make({{"new"_n, entry}}) : Table(entry);
  if (!factory.absent()) factory.set("modOwned"_n, true);
  return factory;
}

// The mod's entry stays in the dataset, so it is tried again the next time.
Table constructOrFallBack(const Table& factory, Game& game, const Value& id, const Values& arguments) {
  try {
    return Screens::construct(factory, game, arguments);
  } catch (const std::exception& error) {
    Logger::error("mod screen '%s' failed: %s -- using builtin", id, error.what());
  }
  // Without the cached factory the next get goes back to the dataset, and so finds an entry that
  // was replaced in the meantime.
  registry().resolved.set(id, {});
  // An id that only mods know has no engine screen, so builtIn raises here and the caller sees
  // that error.
  return Screens::construct(Screens::builtIn(id.text()), game, arguments);
}

// Pushes ours when a mod's screen has failed in its place: whoever opened that one may be waiting for its end, and
// knows it by a mark.
Function standInFor(Game& game, const std::string& id, const Values& arguments) {
  Table opening = Table::make({{"game"_n, game.face()}});
  // The count is kept apart from the table, since an absent argument leaves no entry by which to
  // tell how many there were.
  const int count = static_cast<int>(arguments.size());
  for (int at = 0; at < count; at++) opening.set(at, arguments[at]);
  return boundTo(opening, [id, count](const Values& given) {
    const Table held(given[0]), awaited = Table(given[1]).table(ModScreen::OPENED_BY);
    // The opener has its end already, so a second screen would answer nobody.
    if (awaited.get(ModScreen::ENDED).truthy()) return Values{};
    Values again;
    for (int at = 0; at < count; at++) again.push_back(held.get(at));
    Game& live = gameIn({held.get("game"_n)});
    // The new screen takes over the mark of the failed one, so its end is the one that the opener
    // is waiting for.
    const Table screen = with(Screens::construct(Screens::builtIn(id), live, again),
                              {{"screenId"_n, id}, {ModScreen::OPENED_BY, awaited}});
    live.stack().push(screen);
    return Values{screen};
  });
}

}  // namespace

Table Screens::builtIn(const std::string& id) {
  Table factory = registry().builtIn.table(Value(id));
  if (factory.absent()) throw Error(formatText("unknown engine screen '%s'", id));
  return factory;
}

Table Screens::construct(const Table& factory, Game& game, Values arguments) {
  const Function constructor(factory.look("new"_n));
  if (constructor.absent()) throw Error("it has no constructor");
  // The game goes in front of the arguments, where gameIn looks for it. The list is taken by
  // value, so the caller's stays as it was.
  arguments.insert(arguments.begin(), game.face());
  const Value screen = ModCode::run(constructor, arguments)[0];
  // Anything but a table counts as a failure, and its text becomes the message: a constructor that
  // gives back "no stock" raises "no stock".
  if (screen.kind() != Kind::table) throw Error(screen.shown());
  return Table(screen);
}

// The counterpart of construct: it takes the game off the front again, so the C++ constructor gets
// only the arguments behind it.
Table Screens::factoryOf(Constructor constructor) {
  const Function construct([constructor](const Values& given) {
    Game& game = gameIn(given);
    return Values{constructor(game, Values(given.begin() + 1, given.end()))};
  });
  return Table::make({{"new"_n, construct}});
}

void Screens::provide(const std::string& id, Constructor constructor) {
  registry().builtIn.set(Value(id), factoryOf(constructor));
  // Without this an id that was opened before would keep its old factory. A mod's entry still wins
  // at the next get.
  registry().resolved.set(Value(id), {});
}

bool Screens::exists(const Game& game, const std::string& id) {
  const Value key(id);
  return !registry().builtIn.get(key).absent() || !modFactory(game, key).absent();
}

Table Screens::get(const Game& game, const std::string& id) {
  const Value key(id);
  Table factory = registry().resolved.table(key);
  if (factory.absent()) factory = modFactory(game, key);
  if (factory.absent()) factory = builtIn(id);
  // The engine's factory is cached as well, so an entry that a mod adds after this is not seen
  // until the id is forgotten.
  registry().resolved.set(key, factory);
  return factory;
}

Table Screens::build(Game& game, const std::string& id, const Values& arguments) {
  const Table factory = get(game, id);
  // Only a mod's factory has a fallback. An error from the engine's own constructor goes straight
  // to the caller.
  Table screen = factory.get("modOwned"_n).truthy() ? constructOrFallBack(factory, game, id, arguments)
                                                    : construct(factory, game, arguments);
  if (!flag(screen, "screenId"_n)) screen.set("screenId"_n, id);
  // A screen with no Screen object behind it can still fail once it is open, so it takes along the
  // means to be replaced, provided that the engine has a screen of that id.
  if (!objectOf<Screen>(screen) && !registry().builtIn.get(Value(id)).absent())
    screen.set(ModScreen::STAND_IN, standInFor(game, id, arguments));
  // A value that the screen has set itself is kept, even when it is false.
  if (flag(factory, "isModOptions"_n) && screen.look("isModOptions"_n).absent()) screen.set("isModOptions"_n, true);
  return screen;
}

Table Screens::push(Game& game, const std::string& id, const Values& arguments) {
  const Table screen = build(game, id, arguments);
  game.stack().push(screen);
  // build leaves a function under this key. A table found there after the push is the screen that
  // came instead, and the caller gets that one.
  const Table instead = screen.table(ModScreen::STAND_IN);
  return instead.absent() ? screen : instead;
}

Table Screens::face() {
  const Function pushForMods([](const Values& given) {
    // The arguments begin behind the game and the id. The bound keeps the range valid for a
    // shorter call: with one value given it starts at the end and is empty.
    const Values arguments(given.begin() + std::min<size_t>(2, given.size()), given.end());
    return Values{push(gameIn(given), given[1].shown(), arguments)};
  });
  Table gen2Ids = Table::make();
  for (const char* name : GEN2_NAMES) gen2Ids.append(std::string("Gen2") + name);
  return Table::make({{"push"_n, pushForMods}, {"GEN2_IDS"_n, gen2Ids}});
}

void Screens::invalidate() {
  registry().resolved = Table::make();
}

}  // namespace kirvane
