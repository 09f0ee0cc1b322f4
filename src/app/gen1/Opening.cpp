#include "app/gen1/Gen1Game.h"
#include "audio/Music.h"
#include "base/Logger.h"
#include "base/Tables.h"
#include "core/GameVersion.h"
#include "ui/Screens.h"
#include "ui/widgets/Callback.h"

namespace kirvane {

namespace {

constexpr const char *TITLE = "TitleState", *MOVIE = "IntroMovie";

// A mod may keep a screen's callback for longer than the game lives.
Function whileRunning(const Gen1Game& game, std::function<void(Gen1Game&)> run) {
  return action([face = game.face(), run = std::move(run)] {
    if (auto* running = objectOf<Gen1Game>(face)) run(*running);
  });
}

}  // namespace

std::string Gen1Game::bootScreen(const Name& role, const char* otherwise) const {
  return bootConfig().table("screens"_n).get(role).text(otherwise);
}

void Gen1Game::pushFirstScreen() {
  pushOpening(bootScreen("splash"_n, GameVersion::isCorsel() ? "CorselIntro" : MOVIE));
}

void Gen1Game::pushOpening(const std::string& screen) {
  const Table title = makeTitleState();
  Screens::push(*this, screen, {whileRunning(*this, [title](Game& game) { game.stack().push(title); })});
}

Table Gen1Game::makeTitleState() {
  if (const auto title = byMod<Table>("makeTitleState"_n); title && !title->absent()) return *title;
  const Table choices = Table::make({{"onNewGame"_n, whileRunning(*this, [](Game& game) { game.startNewGame({}); })},
                                     {"onContinue"_n, whileRunning(*this, &Gen1Game::continueGame)}});
  const std::string id = bootScreen("title"_n, TITLE);
  Table title;
  try {
    title = Screens::construct(Screens::get(*this, id), *this, {choices});
  } catch (const std::exception& failure) {
    Logger::error("mod screen '%s' failed: %s -- using builtin", id, failure.what());
    title = Screens::construct(Screens::builtIn(TITLE), *this, {choices});
  }
  // Others know the title by this id, whichever one has built it.
  if (!flag(title, "screenId"_n)) title.set("screenId"_n, TITLE);
  return title;
}

void Gen1Game::returnToTitle() {
  if (byMod("returnToTitle"_n)) return;
  closeAuthority();
  Music::stop();
  stack().clear();  // a screen may have something to save as it leaves
  playing_ = false;
  stack().push(makeTitleState());
}

void Gen1Game::softReset() {
  letGoOfButtons();
  returnToTitle();
}

// After the credits. A mod that hears of their end, or of their script's, may begin another game, and that one stays.
void Gen1Game::returnToOpening() {
  closeAuthority();
  const Table ended = save();
  Music::stop();
  if (save().is(ended)) stack().pop();
  if (save().is(ended)) world_.runner().stop();
  if (!save().is(ended)) return;
  stack().clear();  // a screen may have something to save as it leaves
  playing_ = false;
  try {
    pushOpening(MOVIE);
  } catch (const std::exception& failure) {
    Logger::error("the opening failed: %s", failure.what());
    returnToTitle();
  }
}

void Gen1Game::startNewGame(const Table& options) {
  if (byMod("startNewGame"_n, options)) return;
  stack().clear();
  beginWithBlankSave(false);
  enterWorld(Table::make({{"via"_n, "boot"}, {"freshBoot"_n, true}}));
  if (options.get("intro"_n).isFalse()) return;
  speech_ = Screens::push(*this, bootScreen("newGame"_n, "TobrinSpeech"), {action([] {})});
}

bool Gen1Game::inOpening() const {
  return !playing_ || isListed(stack().states(), speech_);
}

}  // namespace kirvane
