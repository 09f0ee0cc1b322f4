// What the shell, mods and drivers call on a first-generation game.
#include "app/gen1/Gen1Game.h"
#include "app/gen1/StackQueries.h"

namespace kirvane {

namespace {

// Lays out what scripts can call on a game: a table of names bound to C++ methods, with the
// owner's class as parent. Most entries go straight to a method of the game, two to its hotkeys.
// The two functions here stand in where loose arguments must first be turned into typed ones. The
// recovered text counts only if it really is text, and freshBoot is read from the third argument.
Values restoreGiven(Object& game, const Values& given) {
  const auto recovered = given[1].kind() == Kind::text ? std::optional(given[1].text()) : std::nullopt;
  static_cast<Gen1Game&>(game).restoreSave({Save(given[0]), recovered}, Table(given[2]).get("freshBoot"_n).truthy());
  return {};
}

// Without a table as its argument, the game's current options are applied again.
Values applyGiven(Object& object, const Values& given) {
  auto& game = static_cast<Gen1Game&>(object);
  game.applyOptions(given[0].kind() == Kind::table ? Table(given[0]) : game.options());
  return {};
}

}  // namespace

const ObjectClass& Gen1Game::type() {
  // Built once for each thread, at the first call there. The casts in the functions above rely on
  // this class being given to Gen1Game objects alone.
  static thread_local const ObjectClass shown(
      {{"bootConfig"_n, method(&Gen1Game::bootConfig)},
       {"startNewGame"_n, method(&Gen1Game::startNewGame)},
       {"makeTitleState"_n, method(&Gen1Game::makeTitleState)},
       {"returnToTitle"_n, method(&Gen1Game::returnToTitle)},
       {"update"_n, method(&Gen1Game::update)},
       {"step"_n, method(&Gen1Game::step)},
       {"breakLink"_n, method(&Gen1Game::breakLink)},
       {"logicSpeed"_n, method(&Gen1Game::logicSpeed)},
       {"_resolveLogicSpeed"_n, method(&Gen1Game::speedOfCategory)},
       {"draw"_n, method(&Gen1Game::draw)},
       {"restoreSave"_n, restoreGiven},
       {"restoreCheckpointSave"_n, method(&Gen1Game::restoreCheckpointSave)},
       {"restoreCheckpointBattle"_n, method(&Gen1Game::restoreCheckpointBattle)},
       {"applyOptions"_n, applyGiven},
       {"zoomStep"_n, by(&Gen1Game::hotkeys_, &Gen1Hotkeys::zoomStep)},
       {"touchSkinHotkey"_n, by(&Gen1Game::hotkeys_, &Gen1Hotkeys::touchSkinHotkey)}},
      &GameOwner::type());
  // Must follow `shown`, whose method table it fills with the stack queries. Being static, it does
  // so once for each thread; only that effect matters, not the value.
  [[maybe_unused]] static thread_local const Table completed = withStackQueries(shown.methods());
  return shown;
}

}  // namespace kirvane
