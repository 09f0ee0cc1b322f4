#pragma once
#include <string>

#include "base/Value.h"

namespace kirvane {

class Game;

// Opens screens by their id, as scripts, saves and mods name them. An entry of the dataset's `screens` wins over the
// engine's own screen, which stands in when a mod's constructor fails. Main thread only.
//
//   Screens::push(game, "ShopMenu", {stock, onQuit});
//
// The screens of this room are rows of a BuiltInScreens.cpp, one for each generation; a later room calls `provide` at
// its boot.
class Screens {
 public:
  using Constructor = Table (*)(Game& game, const Values& arguments);  // gives the screen's face
  static void provide(const std::string& id, Constructor constructor);

  static Table factoryOf(Constructor constructor);  // a record with `new(game, ...)`

  static bool exists(const Game& game, const std::string& id);
  // The factory: a record with `new`. This and the next two raise for an id that nobody knows.
  static Table get(const Game& game, const std::string& id);
  static Table build(Game& game, const std::string& id, const Values& arguments = {});
  static Table push(Game& game, const std::string& id, const Values& arguments = {});
  // For whoever falls back in a way of their own: the engine's factory whatever mods have, and one call of a factory's
  // constructor. Both raise.
  static Table builtIn(const std::string& id);
  static Table construct(const Table& factory, Game& game, Values arguments);

  static Table face();  // `push(game, id, ...)` and `GEN2_IDS`, for mods

  // Forgets what the ids led to. Assets::invalidate does it whenever the set of mods may have changed.
  static void invalidate();
};

}  // namespace kirvane
