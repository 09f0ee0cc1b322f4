#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

namespace kirvane {

class Game;

// How a setting goes from one value to the next, and what each is called.
struct SettingSteps {
  std::function<std::string(const Value& stored)> shown;
  std::function<Value(const Value& stored, int direction)> next;
};

// What acts on settings. Whoever does says so once, in its own source file:
//
//   const ActsOnSettings VOLUME{{.keys = {"sfxVol"_n}, .apply = Sound::applyOptions}};
struct SettingActor {
  std::vector<Name> keys;
  std::function<void(const Table& options)> apply = {};  // when a game begins, and after each step of these in one
  // In its place after a step. It also hears of those in the launcher, where there is no game.
  std::function<void(const Table& options, Game* game)> stepped = {};
  SettingSteps steps = {};             // for those that the table has none for
  std::function<bool()> offered = {};  // whether this device has any use for them
};
struct ActsOnSettings {
  ActsOnSettings(std::initializer_list<SettingActor> actors);
};

// One setting of the player's. SettingTable.cpp has them all, and the defaults of both generations, the rows of their
// options and those of the launcher follow from it.
struct Setting {
  // Where it has a row; what is SHARED is stored once for both generations.
  enum Place : unsigned { NOWHERE = 0, GAME_1 = 1, LAUNCHER_1 = 2, GAME_2 = 4, LAUNCHER_2 = 8, SHARED = 16 };

  Name key;  // in the options, and the id of its row
  const char* label;
  unsigned places;
  Value first, second;  // what the options of each generation begin with
  SettingSteps steps = {};
  const char* page = nullptr;  // of the first generation's options, where its row is folded in
  const char* (*lockedAs)(const Table& options) = nullptr;  // its word, for as long as the others leave it no choice
  void (*settle)(Table options) = nullptr;                  // after each step, whether or not it moved
  const SettingActor* actor = nullptr;

  static const std::vector<Setting>& all();  // in the order of their rows
  static Table defaults(int generation);
  static void applyAll(const Table& options, int generation);

  bool is(std::string_view name) const { return name == key.text(); }
  bool isOffered() const { return !actor || !actor->offered || actor->offered(); }
  std::string shownIn(const Table& options) const;
  // It takes effect at once, as far as that is possible without a game. False when it is locked.
  bool stepIn(Table options, int direction, Game* game = nullptr) const;
};

std::vector<Setting> settingTable();

}  // namespace kirvane
