#pragma once
#include "base/Value.h"

namespace kirvane {

class Game;

// Where the player is and what goes on there, as the game's events tell it and as friends read it.
class Whereabouts {
 public:
  void mapEntered(const Game& game, const Table& event);
  void battleStarted(const Game& game, const Table& event);
  void battleEnded(const Game& game, const Table& event);
  void screenPushed(const Game& game, const Table& event);

  bool inBattle() const { return activity_ == Activity::battle; }
  std::string details() const;  // the first line
  std::string state() const;    // the second

 private:
  enum class Activity { menu, exploring, battle };
  void recallMap(const Game& game);

  Activity activity_ = Activity::menu;
  std::optional<std::string> mapId_;
  std::string location_ = "Title screen", battleLabel_;
};

std::string locationName(const Game& game, const std::string& mapId);

}  // namespace kirvane
