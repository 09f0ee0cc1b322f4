#pragma once
#include "core/Game.h"
#include "core/gen2/Data.h"
#include "kirvane/gen2/Save.h"
#include "save/gen2/OptionsBlock.h"

namespace kirvane::gen2 {

class AutoInput;

// A running game of the second generation, as its world and its screens know it. It is a view, made where it is needed:
// each lookup reads the game's face as it is now, since a new game or a continue replaces the save and the world.
class Context {
 public:
  explicit Context(Game& game) : game_(game) {}
  Game& game() const { return game_; }
  StateStack& stack() const { return game_.stack(); }
  Input& input() const { return game_.input(); }

  Data data() const { return Data(game_.data()); }
  Save save() const { return Save(game_.save()); }
  OptionsBlock options() const { return OptionsBlock(game_.face().get("options"_n)); }  // the save's are the same
  Table world() const { return game_.face().table("world"_n); }  // its face; absent before play and after it
  Table titleData() const { return game_.face().table("titleData"_n); }
  Table speechData() const { return game_.face().table("tobrinSpeechData"_n); }

  // The game's and not the world's, so that a stream outlasts a change of map.
  AutoInput& autoInput() const;
  std::optional<std::string> currentLandmark() const;  // the id of the place where the player stands
  void consumeItem(const std::string& itemId) const;   // one of the pack's

 private:
  Game& game_;
};

}  // namespace kirvane::gen2
