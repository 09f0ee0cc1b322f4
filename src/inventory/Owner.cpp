/*
 * Picks who carries out changes to party and bag: the online session's owner if it has one, or
 * else an object that writes straight to the save and answers at once.
 */
#include "inventory/Owner.h"

#include "core/Game.h"
#include "core/OnlineSession.h"
#include "inventory/Bag.h"

namespace kirvane {

namespace {

class SaveAsOwner : public Owner {
  Answer reorder(Party party, int member, int target) override {
    const Monster moved = party.at(member);
    if (moved.absent()) return Answer::gone;
    // `moved` was read beforehand, since this overwrites its position.
    party.set(member, party.at(target));
    party.set(target, moved);
    return Answer::done;
  }

  Answer discard(const Game& game, const std::string& item, int count) override {
    Bag(game.save(), game.data()).remove(item, count);
    return Answer::done;
  }
};

}  // namespace

Owner& Owner::of(const Game& game) {
  // One object serves all games, as it has no state of its own.
  static SaveAsOwner save;
  Owner* server = game.online() ? game.online()->owner() : nullptr;
  return server ? *server : save;
}

}  // namespace kirvane
