#pragma once
#include "save/BattleLooks.h"

namespace kirvane {

class Game;

// One key of the options, with the values that it steps through. The row's id is that key.
struct OptionSetting {
  static const OptionSetting& of(std::string_view key);  // those that the launcher offers as well; raises for another
  using Rungs = std::vector<std::pair<Value, std::string>>;  // stored, shown
  // A value that is on no rung counts as the first.
  static OptionSetting ladder(Name key, const char* label, const Rungs& rungs, const Value& whenAbsent);
  std::string shownIn(const Table& options) const;
  bool stepIn(Table options, int direction) const;  // false when it is locked

  Name key;
  const char* label;
  std::function<std::string(const Value& stored)> shown;
  std::function<Value(const Value& stored, int direction)> next;
  std::function<void(Game& game, const Value& stored)> apply = {};
  const char* (*lockedAs)(BattleLooks) = nullptr;  // its word, for as long as the others leave it no choice
  void (*settle)(Table options) = nullptr;         // after each step, whether or not it moved
};

// Gathers the rows of either generation's options screen.
class OptionRowList {
 public:
  using Settings = const OptionSetting& (*)(std::string_view key);
  OptionRowList(const Game& game, Settings settings) : game_(game), settings_(settings) {}

  void add(const OptionSetting& setting);
  void addAll(std::initializer_list<const char*> keys);
  void addOpening(const char* id, const char* label, std::string (*shown)(const Table& options), void (*open)(Game&));
  void addWorldView();  // from the tilt to what lies beyond the map
  void addModsAndControls();
  void addTouch();  // where the device wants a pad

  Table rows = Table::make();

 private:
  const Game& game_;
  Settings settings_;
};

// The built-in rows of the first generation's options, with those of mods' render pipelines, as one flat list. Each
// shows the live options and makes a change take effect at once; writing the file is left to the menu.
Table buildOptionRows(const Game& game);

}  // namespace kirvane
