#pragma once
#include "kirvane/Party.h"

namespace kirvane {

class Game;

// Who keeps what the player owns: the save, which does at once what is wanted of it, or a server. That one is asked,
// and its answer, which comes later, changes the save and shows itself. Members and places in the storage are counted
// from 1.
class Owner {
 public:
  enum class Answer {
    done,
    awaited,
    busy,  // with something else: nothing has been asked for
    gone,  // whom or what it is about, 0 among the positions
    noMoney,
    noRoom
  };
  static Owner& of(const Game& game);

  virtual Answer withdraw(const Game& game, int place) = 0;
  virtual Answer deposit(const Game& game, int member) = 0;
  virtual Answer release(const Game& game, int place) = 0;
  virtual Answer reorder(Party party, int member, int target) = 0;  // they change places
  virtual Answer discard(const Game& game, const std::string& item, int count) = 0;
  virtual Answer buy(const Game& game, const std::string& item, int count) = 0;
  virtual Answer sell(const Game& game, const std::string& item, int count) = 0;
  // How many the deal with a shop is about that is still awaited, or 0. The same call once more asks for it again.
  virtual int unsettledDeal() const = 0;

 protected:
  ~Owner() = default;
};

}  // namespace kirvane
