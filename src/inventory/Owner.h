#pragma once
#include "kirvane/Party.h"

namespace kirvane {

class Game;

// Who keeps party and bag: the save, which does at once what is wanted of it, or a server. That one is asked, and its
// answer, which comes later, changes the save and shows itself. Members are counted from 1.
class Owner {
 public:
  enum class Answer {
    done,
    awaited,
    busy,  // with something else: nothing has been asked for
    gone   // whom it is about, 0 among the positions
  };
  static Owner& of(const Game& game);

  virtual Answer reorder(Party party, int member, int target) = 0;  // they change places
  virtual Answer discard(const Game& game, const std::string& item, int count) = 0;

 protected:
  ~Owner() = default;
};

}  // namespace kirvane
