// The screens before play. Each stands alone on the stack.
#include "app/gen2/Game2.h"
#include "audio/Music.h"
#include "base/BoundTo.h"
#include "base/Tables.h"
#include "core/GameVersion.h"
#include "online/launch/OnlineRuntime.h"
#include "ui/Screens.h"

namespace kirvane::gen2 {

namespace {

bool hasOwnOpening() {
  return GameVersion::active().engine == "belmire";
}

// A step of the chain as what follows another.
std::function<void(Game2&, const Values&)> next(void (Game2::*show)()) {
  // What the screen hands over is dropped, since these steps take nothing. Where a step asks
  // byMod, it does so when it is reached, not when the callback is made.
  return [show](Game2& game, const Values&) { (game.*show)(); };
}

}  // namespace

Function Game2::whileRunning(std::function<void(Game2&, const Values&)> run) const {
  // The face is bound in front of what the caller gives: called with one value, given holds the
  // face and that value, and run gets only the latter. The game is looked up at each call, so
  // nothing runs once it is gone.
  return boundTo(face(), [run = std::move(run)](const Values& given) {
    if (auto* game = objectOf<Game2>(given[0])) run(*game, Values(given.begin() + 1, given.end()));
    return Values{};
  });
}

Function Game2::popping(int screens) const {
  // A mod may have left for the title meanwhile, or have opened them there.
  return whileRunning([screens, atTitle = inPhase(BOOT)](Game2& game, const Values&) {
    // Pops only if the game is on the same side of BOOT as when the callback was made. Made in
    // play with 2 screens and called at the title, it starts from 0 and pops none.
    for (int left = game.inPhase(BOOT) == atTitle ? screens : 0; left > 0; left--) game.stack().pop();
  });
}

void Game2::showInCinema(const char* screenId, const Table& options) {
  if (isOnlineLaunch()) return;  // the server's world stands
  // The screens leave while the world still stands, as they may have something to do with it on
  // their way out.
  stack().clear();
  dropWorld();
  face().set("phase"_n, BOOT);
  Screens::push(*this, screenId, {options});
}

void Game2::showCopyright() {
  if (byMod("showCopyright"_n)) return;
  showInCinema("Gen2CopyrightSplash",
               Table::make({{"title"_n, context().titleData()}, {"onDone"_n, whileRunning(next(&Game2::showHarbek))}}));
}

void Game2::showHarbek() {
  if (byMod("showHarbek"_n)) return;
  const auto ended = [](Game2& game, const Values& skipped) {
    // A splash that was skipped passes over the intro as well.
    skipped[0].truthy() ? game.showTitle() : game.showIntro();
  };
  showInCinema(hasOwnOpening() ? "Gen2BelmireSplash" : "Gen2HarbekPresents",
               Table::make({{"title"_n, context().titleData()},
                            {"tobrinSpeech"_n, context().speechData()},
                            {"onDone"_n, whileRunning(ended)}}));
}

void Game2::showIntro() {
  if (byMod("showIntro"_n)) return;
  showInCinema(hasOwnOpening() ? "Gen2BelmireIntro" : "Gen2OrvoNuvrinIntro",
               Table::make({{"onDone"_n, whileRunning(next(&Game2::showTitle))}}));
}

void Game2::showTitle() {
  if (byMod("showTitle"_n)) return;
  showInCinema("Gen2TitleState", Table::make({{"title"_n, context().titleData()},
                                              {"onContinue"_n, whileRunning(next(&Game2::showMainMenu))},
                                              {"onTimeout"_n, whileRunning(next(&Game2::showCopyright))}}));
}

void Game2::showMainMenu() {
  if (byMod("showMainMenu"_n)) return;
  const auto goOn = [](Game2& game, const Values& stored) { game.continueStored(Table(stored[0]), Table(stored[1])); };
  const auto options = [](Game2& game, const Values&) {
    // The options open above the main menu, and when they are done the menu is built anew, which
    // clears the stack beneath it.
    game.showOptions(game.whileRunning(next(&Game2::showMainMenu)));
  };
  showInCinema("Gen2MainMenu", Table::make({{"onNewGame"_n, whileRunning(next(&Game2::newGame))},
                                            {"onContinue"_n, whileRunning(goOn)},
                                            {"onOption"_n, whileRunning(options)},
                                            {"onExit"_n, face().get("onExit"_n)}}));
}

void Game2::showTobrinSpeech() {
  if (byMod("showTobrinSpeech"_n)) return;
  const auto ended = [](Game2& game, const Values&) {
    // startWorld clears no screens, so the speech has to go first. showInCinema has dropped any
    // earlier world, and a new one is made.
    game.stack().clear();
    game.startWorld();
  };
  showInCinema("Gen2TobrinSpeech", Table::make({{"data"_n, context().speechData()},
                                                {"font"_n, face().get("fontData"_n)},
                                                {"onDone"_n, whileRunning(ended)}}));
}

void Game2::showOptions(const Value& onDone) {
  if (byMod("showOptions"_n, onDone)) return;
  const auto ended = [then = Function(onDone)](Game2& game, const Values& edited) {
    // The edited options are in force and written before the follower runs, so a menu that it
    // opens already sees them.
    game.adoptOptions(Table(edited[0]));
    if (!then.absent()) then({});
  };
  // Pushed without showInCinema, so that the screens below, the world and the phase stay as they
  // are.
  Screens::push(*this, "Gen2OptionsMenu",
                {Table::make({{"options"_n, context().options()}, {"onDone"_n, whileRunning(ended)}})});
}

void Game2::softReset() {
  if (byMod("softReset"_n)) return;
  letGoOfButtons();
  if (isOnlineLaunch()) return endOnlineSession();
  Music::stop();
  // Goes back to the very start of the chain, where returnToTitle skips to the title.
  showCopyright();
}

void Game2::returnToTitle() {
  if (byMod("returnToTitle"_n)) return;
  if (isOnlineLaunch()) return endOnlineSession();
  Music::stop();
  showTitle();
}

// There is no local game to go back to.
void Game2::endOnlineSession() {
  closeAuthority();
  chat().close();
  online::OnlineRuntime::finish();
  Music::stop();
  dropWorld();
  // Set by hand, since showInCinema does nothing in an online launch. The farewell follows the
  // clearing of the stack, or that would take away whatever it puts there.
  with(face(), {{"phase"_n, FAILED}, {"status"_n, "Quenvik Gen 2 online session ended."}});
  stack().clear();
  onlinePlay_.showFarewell();
}

}  // namespace kirvane::gen2
