#pragma once

namespace kirvane {

class Game;
class SyncEngine;

// A running game's side of save sync: it keeps the process's engine going, and tells it which save is being played.
// Without an engine it does nothing.
class SaveSync {
 public:
  SaveSync(Game& game, const bool& playing) : game_(game), playing_(playing) {}

  static void prepare();  // before any mod can see the options
  void update(double realSeconds) const;
  void beforeWrite() const;  // and before a mod gives a copy of the save, which alone would have a new name
  void afterWrite() const;
  void resumed() const;
  static void end();

 private:
  SyncEngine* engine() const;
  Game& game_;
  const bool& playing_;
};

}  // namespace kirvane
