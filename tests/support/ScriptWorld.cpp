/*
 * Puts a script machine between a save, a dataset and a set of noted functions. Hooks go on the
 * machine's face and services into its table of specials, and both are wrapped by the same
 * function, which writes down the call, finds an answer and hands it back. Answers laid out by a
 * test come first, then the function served, which often asks the player. When late is set,
 * callbacks wait in a queue that is emptied by the loop that runs the script, one a frame.
 */
#include "support/ScriptWorld.h"

#include "base/Tables.h"
#include "core/gen2/Data.h"
#include "core/gen2/FlagNames.h"
#include "host/Files.h"
#include "inventory/Bag.h"
#include "kirvane/gen2/Mon.h"
#include "script/gen2/SpecialHooks.h"
#include "support/Lua.h"
#include "systems/gen2/BugContest.h"
#include "systems/gen2/phone/PhoneContacts.h"

namespace kirvane::gen2 {

namespace {

// {a=X,[1]=2}
std::string briefly(const Value& value) {
  // Fields that hold functions are dropped. Spaces and quotes go too, even those inside a text,
  // and then the comma before each closing brace, so {a=X,} becomes {a=X}. Each search starts
  // afresh, as the erasing has moved the rest.
  if (value.kind() != Kind::table) return value.shown();
  Table data = Table::make();
  for (const auto& [key, field] : Table(value).entries())
    if (field.kind() != Kind::function) data.set(key, field);
  std::string text = spelled(data);
  std::erase_if(text, [](char c) { return c == ' ' || c == '"'; });
  for (size_t at; (at = text.find(",}")) != text.npos;) text.erase(at, 1);
  return text;
}

}  // namespace

// The machine is built from data and save, so both must stay declared ahead of vm in the class.
ScriptWorld::ScriptWorld(const Table& dataset, const Save& playthrough)
    : data(dataset),
      save(playthrough),
      vm(Held<Vm>::make(data.table("gen2Scripts"_n), Data(data).scriptText(), Vm::eventStore(save),
                        Table::make({{VmHooks::eventTables, Data(data).eventTables()},
                                     {VmHooks::commands, data.get("commands"_n)}}))) {
  // Starts empty, and offer fills it. The order beside it is what special looks names up in.
  vm->state().specials(Table::make());
  vm->state().specialOrder(Data(data).constants().table("specialOrder"_n));
}

// The function holds this world by pointer, so it must not be called once the world is gone. Each
// call is noted first and answered second, which keeps asked() in the order of the calls even when
// serving one leads to another.
Function ScriptWorld::noted(const std::string& name, Function::Native serve) {
  return Function([this, name, serve](const Values& given) {
    Function done;
    std::string shown, gap;
    for (const Value& argument : given) {
      if (argument.kind() == Kind::function) {
        // A callback is not shown among the arguments. If several are given, the last one gets the
        // answer.
        done = Function(argument);
      } else if (argument.absent()) {
        // Absent arguments are held back until a present one follows, so those at the end are not
        // shown. (1, nil, 2) gives "1,nil,2" and (nil, 3) gives "nil,3", but (1, nil) gives just
        // "1".
        gap += shown.empty() && gap.empty() ? "nil" : ",nil";
      } else {
        shown += shown.empty() && gap.empty() ? "" : std::exchange(gap, "") + ",";
        shown += briefly(argument);
      }
    }
    // These three only hand out what the world holds. They are answered like the rest, but noting
    // them would fill the trail with reads.
    if (name != "save" && name != "party" && name != "data")
      asked_ += (asked_.empty() ? "" : " ") + name + "(" + shown + ")";
    if (name == "showText") pages_.push_back(given[0].text());

    Values answer;
    // Each answer laid out serves one call, the oldest first. While some are left, the served
    // function doesn't run, and neither do its effects on the save.
    if (auto& laidOut = laidOut_[name]; !laidOut.empty()) {
      answer = laidOut.front();
      laidOut.pop_front();
    } else if (serve) {
      answer = serve(given);
    }
    // A screen brings its callback in its own table, the second argument: onDone, or onClose where
    // that is absent.
    if (name == "pushScreen") {
      const Table screen(given[1]);
      done = Function(screen.get(screen.get("onDone"_n).absent() ? "onClose"_n : "onDone"_n));
    }
    // Without a callback the answer is the result. With one the answer goes through it, now or
    // later, and the call itself gives true.
    if (done.absent()) return answer;
    if (late)
      waiting.emplace_back(done, answer);
    else
      done(answer);
    return Values{true};
  });
}

// The face knows a hook by its name with "Fn" behind it, except onFlagsChanged. The trail and
// layOut use the bare name in both cases.
void ScriptWorld::serve(const Name& hook, Function::Native serve) {
  const std::string name = hook.text();
  vm.face().set(Value(name == "onFlagsChanged" ? name : name + "Fn"), noted(name, std::move(serve)));
}

void ScriptWorld::offer(const Name& service, Function::Native serve) {
  vm->state().specials().set(service, noted(service.text(), std::move(serve)));
}

// An empty table stands for no answer, so { playSound = {} } makes a hook that is noted and gives
// nothing. An answer replaces the hook of that name, so call this after serveAll to change one of
// its hooks.
void ScriptWorld::answer(const std::string& hooks) {
  for (const auto& [key, always] : literal(hooks).entries()) {
    const bool nothing = always.kind() == Kind::table && Table(always).empty();
    const Function hook =
        noted(key.text(), [answer = nothing ? Value() : always](const Values&) { return Values{answer}; });
    vm.face().set(Value(key.text() == "onFlagsChanged" ? key.text() : key.text() + "Fn"), hook);
  }
}

// Adds to the end, so answers from several calls are used up in the order they were laid out.
void ScriptWorld::layOut(const std::string& name, std::initializer_list<Values> answers) {
  laidOut_[name].insert(laidOut_[name].end(), answers);
}

// Scripts name items and species by number; the bag and the data want the id that stands at that
// place in the order.
std::string ScriptWorld::idAt(const Name& order, const Value& number) const {
  return number.text(Data(data).constants().table(order).get(number).text());
}

void ScriptWorld::serveAll() {
  serveHooks();
  offerServices();
}

void ScriptWorld::serveHooks() {
  using H = VmHooks;
  // These have nothing to work out: they are noted, and answer nothing unless something is laid
  // out.
  for (const Name& hook :
       {H::showText,       H::waitButton,   H::facePlayer,    H::showPic,       H::hidePic,    H::showEmote,
        H::turnObject,     H::disappear,    H::appear,        H::applyMovement, H::moveObject, H::trainerApproach,
        H::onFlagsChanged, H::setScene,     H::openMart,      H::npcTrade,      H::cry,        H::playSound,
        H::playMusic,      H::specialSound, H::catchTutorial, H::warpTo,        H::reloadMap,  H::changeBlock,
        H::phoneCall,      H::hangUp,       H::hallOfFame,    H::credits,       H::healParty,  H::healAnim,
        H::openPc,         H::warpToSpawn,  H::nameRival,     H::showMoney,     H::showCoins,  H::writeVar,
        H::setMapScene,    H::giveVoskMail, H::earthquake,    H::faceObject,    H::addCell,    H::setSwarm,
        H::writeCmdQueue})
    serve(hook);
  // A yes is 1 out of 0 and 1. Without a player the choice is 0, which is a no.
  for (const Name& hook : {H::yesorno, H::addPhoneNumber, H::hasCell, H::fruitTreePicked, H::giveEgg, H::elevator})
    serve(hook, [this](const Values&) { return Values{choose(2) == 1}; });
  for (const Name& hook : {H::openMenu, H::getScene, H::getTimeOfDay, H::readVar, H::checkVoskMail})
    serve(hook, [this](const Values&) { return Values{choose(5)}; });
  // Of the four choices only 3 loses, so without a player each battle is won.
  serve(H::startBattle, [this](const Values&) { return Values{choose(4) == 3 ? "lose" : "win"}; });
  serve(H::getEngineFlag, [this](const Values& given) { return Values{save.engineFlag(given[0].integer())}; });
  serve(H::setEngineFlag, [this](const Values& given) {
    save.engineFlag(given[0].integer(), given[1].truthy());
    // Clearing this flag must also end the contest kept in the save, not just the flag.
    if (given[0].is(BugContest::ENGINE_BUG_CONTEST_TIMER) && !given[1].truthy()) BugContest(save).stop();
    return Values{};
  });

  const auto item = [this](const Values& given) { return idAt("itemOrder"_n, given[0]); };
  const auto species = [this](const Values& given) { return idAt("speciesOrder"_n, given[0]); };
  // Serves one function as hook and as service. Each is noted under its own name, so layOut for
  // the one doesn't reach the other if their names differ.
  const auto both = [this](const Name& hook, const Name& service, const Function::Native& run) {
    serve(hook, run);
    offer(service, run);
  };
  both(H::getItemName, SpecialHooks::itemName,
       [=, this](const Values& given) { return Values{Data(data).itemName(item(given))}; });
  both(H::getMonName, SpecialHooks::monName,
       [=, this](const Values& given) { return Values{Data(data).speciesName(species(given))}; });
  serve(H::getItemPocket, [=, this](const Values& given) { return Values{Bag(save, data).pocketOf(item(given))}; });
  serve(H::giveItem,
        [=, this](const Values& given) { return Values{Bag(save, data).add(item(given), given[1].integer())}; });
  both(H::hasItem, SpecialHooks::hasItem,
       [=, this](const Values& given) { return Values{Bag(save, data).has(item(given))}; });
  both(H::takeItem, SpecialHooks::takeItem, [=, this](const Values& given) {
    // All or nothing: with 2 in the bag and 3 asked for, the bag stays as it is and the answer is
    // false.
    const bool enough = Bag(save, data).count(item(given)) >= given[1].integer();
    if (enough) Bag(save, data).remove(item(given), given[1].integer());
    return Values{enough};
  });
  both(H::getMoney, SpecialHooks::money, [this](const Values& given) {
    // The first argument picks the purse: 0 is the player's money, any other number the savings
    // with mom. setMoney below goes by the same rule.
    return Values{given[0].integer() ? save.mom().savedMoney() : save.player().money()};
  });
  both(H::setMoney, SpecialHooks::setMoney, [this](const Values& given) {
    given[0].integer() ? save.mom().savedMoney(given[1].integer()) : save.player().money(given[1].integer());
    return Values{};
  });
  both(H::getCoins, SpecialHooks::coins, [this](const Values&) { return Values{save.player().coins()}; });
  serve(H::setCoins, [this](const Values& given) {
    save.player().coins(given[0].integer());
    return Values{};
  });
  serve(H::giveVosk, [=, this](const Values& given) {
    // With a full party nothing is made and nothing answered.
    if (save.party().full()) return Values{};
    const Monster mon = Mon::make(data, species(given), given[1].integer());
    save.party().append(mon);
    return Values{mon};
  });
}

void ScriptWorld::offerServices() {
  using S = SpecialHooks;
  // Only noted, like the plain hooks. A pushed screen still has its callback called, with no
  // values unless some are laid out.
  for (const Name& service : {S::healParty,
                              S::setPemmickNuttelQuantity,
                              S::setTamselBreak,
                              S::saveFileState,
                              S::mayReplaceSavedGame,
                              S::writeSave,
                              S::softReset,
                              S::playerCell,
                              S::rareWildMon,
                              S::surfStartStep,
                              S::fade,
                              S::reloadSprites,
                              S::updatePlayerSprite,
                              S::setPlayerPalette,
                              S::setObjectSprite,
                              S::toggleDecorationsVisibility,
                              S::toggleMaptileDecorations,
                              S::playSfxNamed,
                              S::currentMusic,
                              S::playMapMusic,
                              S::restartMapMusic,
                              S::fadeOutMusic,
                              S::stopMusic,
                              S::pushScreen,
                              S::renameMon,
                              S::dayCare,
                              S::playersHousePc,
                              S::setDayOfWeek,
                              S::gameCornerGame,
                              S::glyphidPuzzle,
                              S::magnetTrain,
                              S::showDiploma,
                              S::showGlyphidPrinter,
                              S::showPhotoStudio,
                              S::startTowerBattle,
                              S::hasCustomTrainer,
                              S::colorMode,
                              S::wallOpened,
                              S::openWall,
                              S::showWall})
    offer(service);
  for (const Name& service : {S::scriptMenu, S::bankOfMomAmount, S::chooseMoveToDelete})
    offer(service, [this](const Values&) { return Values{choose(3)}; });
  offer(S::setEngineFlag, [this](const Values& given) {
    // The service is handed the flag's name, where the hook of the same purpose gets its number.
    // The names are read from the game's files, so those must be open with an edition mounted.
    save.engineFlag(FlagNames::read(Files::game())->engineFlag(given[0].text()).value(), given[1].truthy());
    return Values{};
  });
  offer(S::phoneContact, [this](const Values& given) { return Values{PhoneContacts(data).row(given[0].integer())}; });
  offer(S::save, [this](const Values&) { return Values{save}; });
  offer(S::party, [this](const Values&) { return Values{save.party()}; });
  offer(S::data, [this](const Values&) { return Values{data}; });
  offer(S::monIndex,
        [this](const Values& given) { return Values{Data(data).species().table(given[0]).get("index"_n)}; });
  offer(S::itemIndex, [this](const Values& given) {
    // The position counts from 1.
    return Values{positionIn(Data(data).constants().table("itemOrder"_n), given[0])};
  });
  offer(S::selectPartyMon, [this](const Values&) {
    // One choice more than there are members: with a party of 3 it is 0 to 3, where 0 declines and
    // answers nothing, and the others are slots counted from 1.
    const int slot = choose(save.party().length() + 1);
    return slot ? Values{slot, save.party().at(slot)} : Values{};
  });
}

int ScriptWorld::play(const Value& script) {
  if (!vm->start(script)) throw Error("the script did not start");
  return finish();
}

// A frame either updates the machine or calls one waiting callback, never both. So with late set,
// each callback costs a frame of its own, and the machine stands still until the queue is empty.
int ScriptWorld::finish() {
  constexpr int PATIENCE = 100'000;
  int frames = 0;
  for (; vm->running(); frames++) {
    // Asked only while the script still runs, so one that ends after exactly 100,000 frames
    // passes. The error shows what the machine was waiting for.
    if (frames == PATIENCE) throw Error("the script does not end: " + spelled(vm->state().pending()));
    if (waiting.empty()) {
      vm->update();
      continue;
    }
    // Copied before the pop, which destroys the entry. Popping first also lets the callback queue
    // another.
    const auto [done, answer] = waiting.front();
    waiting.pop_front();
    done(answer);
  }
  return frames;
}

// Plays a script of two commands: the first puts the argument into the script variable, the second
// calls the special. Positions count from 1 and ids from 0, so the third name in the order is
// called with id 2. A position of 0 means the name isn't there.
int ScriptWorld::special(const char* name, int scriptVar) {
  const int place = positionIn(vm->state().specialOrder(), name);
  if (!place) throw Error(std::string("the cartridge has no ") + name);
  play(Table::list({Table::make({{"op"_n, "setval"}, {"args"_n, Table::list({scriptVar})}}),
                    Table::make({{"op"_n, "special"}, {"id"_n, place - 1}})}));
  return vm->state().scriptVar();
}

}  // namespace kirvane::gen2
