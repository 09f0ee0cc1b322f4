#pragma once
#include <functional>

#include "base/Value.h"
#include "core/GameVersion.h"

namespace kirvane {

class GameOwner;

// One process may play several editions in turn. What belongs to one ends here, from the inside out: the game, then
// the edition's cache with all that was made of it, then the process.

// For as long as it lives an edition is the active one, and its cache shows in the game's files.
class MountedSession {
 public:
  explicit MountedSession(const EditionRecord& edition);  // raises Error when there is nothing to play from
  ~MountedSession();
  MountedSession(const MountedSession&) = delete;

  const Table& data() const { return data_; }  // the record for its dataset, which the game fills

 private:
  const EditionRecord& edition_;
  Table data_ = Table::make();
};

void endGameSession(GameOwner& game);
void endProcess();  // waits for the workers

// A step of an ending: when it fails that is logged, and the next one still runs.
void despiteFailure(const char* what, const std::function<void()>& step);

}  // namespace kirvane
