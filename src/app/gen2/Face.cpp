// What mods and drivers call on a second-generation game, besides what they call on any.
#include "app/gen1/StackQueries.h"
#include "app/gen2/Game2.h"
#include "app/gen2/Scene.h"
#include "base/Merge.h"
#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "mods/sandbox/EngineModules.h"
#include "ui/gen2/ItemUse.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::gen2 {

namespace {

// An operation that is a function of the game and then of these arguments.
template <class Answer, class Owner, class... Given>
ObjectClass::Method onGame(Answer (*operation)(Owner&, Given...)) {
  // The argument types are deduced from the operation's own signature, so callWith can unpack
  // whatever a mod passes without a list written by hand. The cast to Game2 is unchecked, so a
  // method made here belongs only in the class of objects that are a Game2. An operation may take
  // its owner as Game or as Game2, since both bind to the same object.
  return [operation](Object& game, const Values& arguments) {
    return callWith<Given...>(arguments,
                              [&](const auto&... given) { return operation(static_cast<Game2&>(game), given...); });
  };
}

void say(Game& game, const std::string& text, const Value& onDone, const Table& options) {
  TextBox::show(game, text, onDone, options);
}

Value currentLandmark(Game& game) {
  return orAbsent(Context(game).currentLandmark());
}

void consumeItem(Game& game, const std::string& itemId) {
  Context(game).consumeItem(itemId);
}

bool hotkey(Game2& game, const std::string& key) {
  return game.hotkeys().take(key);
}

// Gives two answers in a fixed order, the top screen and then the world. With an empty stack and a
// waiting player both are the world's face, since Gen2Hotkeys lets it stand for the top screen.
// Without a map both are what an empty Gate holds.
Values pipelineGate(Game2& game) {
  const auto gate = game.hotkeys().pipelineGate();
  return {gate.top, gate.overworld};
}

// Six numbers by position: scale, x and y of the picture in units of the given size, then the
// vertical dpi and the pixel width and height. The last three come from the real viewport, not
// from the given size, so asking about another size changes only the first three.
Values frameFit(Game&, int width, int height) {
  const FrameRects rects = Frame::rectsOf({width, height});
  const Placed& picture = rects.letterbox;
  return {picture.scale, picture.rect.x, picture.rect.y, rects.dpi.y, rects.pixels.width, rects.pixels.height};
}

Table viewport(Game&, int width, int height) {
  return Frame::rectsOf({width, height}).gameRecord();
}

// This is in window units per console pixel. It leaves out the dpi, so at a scale of 3 and a dpi
// of 2 the answer is 3, not 6.
double pixelScale(Game&, int width, int height) {
  return Frame::rectsOf({width, height}).letterbox.scale;
}

}  // namespace

// The wrapper and the table are made inside this function, so the list of names is the single
// place that decides what can be called on a second-generation game by name.
const ObjectClass& Game2::type() {
  // Online these lead to no other game, and answer false.
  const auto offline = [](auto operation) -> ObjectClass::Method {
    // The operation runs online too, and only its answer is replaced. The launch is asked about
    // after the run, so the answer goes by the state that the operation leaves behind.
    return [run = method(operation)](Object& game, const Values& given) {
      const Values answer = run(game, given);
      return static_cast<Game2&>(game).isOnlineLaunch() ? Values{false} : answer;
    };
  };
  // Built on a thread's first call and kept as long as the thread, so the reference given out
  // stays valid that long and threads share no table. The names are what mods call and need not
  // match the C++ ones: persistOptions runs writeOptions. An entry that leaves the present game
  // for another goes through offline, and a new one of that sort needs the same wrapping.
  static thread_local const ObjectClass shown({{"startWorld"_n, method(&Game2::startWorld)},
                                               {"applyOptions"_n, method(&Game2::applyOptions)},
                                               {"persistOptions"_n, method(&Game2::writeOptions)},
                                               {"showCopyright"_n, method(&Game2::showCopyright)},
                                               {"showHarbek"_n, method(&Game2::showHarbek)},
                                               {"showIntro"_n, method(&Game2::showIntro)},
                                               {"showTitle"_n, method(&Game2::showTitle)},
                                               {"showMainMenu"_n, offline(&Game2::showMainMenu)},
                                               {"showTobrinSpeech"_n, method(&Game2::showTobrinSpeech)},
                                               {"showOptions"_n, method(&Game2::showOptions)},
                                               {"softReset"_n, offline(&Game2::softReset)},
                                               {"returnToTitle"_n, offline(&Game2::returnToTitle)},
                                               {"newGame"_n, offline(&Game2::newGame)},
                                               {"startNewGame"_n, offline(&Game2::startNewGame)},
                                               {"continueGame"_n, offline(&Game2::continueGame)},
                                               {"snapshotSave"_n, method(&Game2::snapshotSave)},
                                               {"update"_n, method(&Game2::update)},
                                               {"inFillBoot"_n, method(&Game2::inFillBoot)},
                                               {"cameraInputAllowed"_n, method(&Game2::cameraInputAllowed)},
                                               {"hotkey"_n, onGame(hotkey)},
                                               {"pipelineGate"_n, onGame(pipelineGate)},
                                               {"draw"_n, method(&Game2::draw)},
                                               {"frameFit"_n, onGame(frameFit)},
                                               {"viewport"_n, onGame(viewport)},
                                               {"pixelScale"_n, onGame(pixelScale)},
                                               {"textboxPaper"_n, onGame(Scene::textboxPaper)},
                                               {"openStartMenu"_n, method(&Game2::openStartMenu)},
                                               {"openStartMenuItem"_n, method(&Game2::openStartMenuItem)},
                                               {"useSelectItem"_n, method(&Game2::useSelectItem)},
                                               {"runDoziriveCall"_n, method(&Game2::runDoziriveCall)},
                                               {"say"_n, onGame(say)},
                                               {"currentLandmark"_n, onGame(currentLandmark)},
                                               {"consumeItem"_n, onGame(consumeItem)},
                                               {"learnMoveOn"_n, onGame(learnMoveOn)},
                                               {"useFieldItem"_n, onGame(useFieldItem)},
                                               {"usePartyItem"_n, onGame(usePartyItem)}},
                                              &GameOwner::type());
  return shown;
}

// A mod's copy of the class: it may call what is there on the game, but can make no second game.
void Game2::provideModules() {
  // The table is made inside the callback, so each run gives a fresh one and a mod that adds to it
  // leaves the class itself alone. The clock function takes a save and no game, hence it is
  // wrapped as a plain function instead of a method.
  EngineModules::provide("src.core.Game2", [] {
    Table module = Table::make({{"anchorNewGameClock"_n, plainFunction(anchorNewGameClock)}});
    // The owner's methods go in first and this class's after them, so where both have a name the
    // second generation's stays on top. Turning the order round would hand mods the general
    // version.
    for (const ObjectClass* each : {&GameOwner::type(), &type()}) Merge::layOver(module, each->methods());
    return module;
  });
  // The queries are added to an empty table, so this module holds nothing of the game class.
  EngineModules::provide(EngineModules::STACK_QUERIES, [] { return withStackQueries(Table::make()); });
}

}  // namespace kirvane::gen2
