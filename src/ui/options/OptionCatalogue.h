#pragma once
#include "save/BattleLooks.h"

namespace kirvane {

class Game;

// One key of the options, with the values that it steps through. The row's id is that key.
struct OptionSetting {
  static const OptionSetting& of(std::string_view key);  // those that the launcher offers as well; raises for another
  std::string shownIn(const Table& options) const;
  bool stepIn(Table options, int direction) const;  // false when it is locked

  Name key;
  const char* label;
  std::function<std::string(const Value& stored)> shown;
  std::function<Value(const Value& stored, int direction)> next;
  std::function<void(Game& game, const Value& stored)> apply = {};
  const char* (*lockedAs)(BattleLooks) = nullptr;  // its word, for as long as the others leave it no choice
  void (*settle)(BattleLooks) = nullptr;           // after each step, whether or not it moved
};

// The built-in rows of the first generation's options, with those of mods' render pipelines, as one flat list. Each
// shows the live options and makes a change take effect at once; writing the file is left to the menu.
Table buildOptionRows(const Game& game);

}  // namespace kirvane
