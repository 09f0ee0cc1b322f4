#include "inventory/Owner.h"

#include "core/Game.h"
#include "core/OnlineSession.h"
#include "inventory/Bag.h"
#include "inventory/Mart.h"
#include "kirvane/BramblitFollower.h"
#include "kirvane/Stats.h"

namespace kirvane {

namespace {

class SaveAsOwner : public Owner {
  Answer withdraw(const Game& game, int place) override {
    const Save save(game.save());
    Table box = save.boxes().active();
    const Monster monster(box.get(place));
    if (save.party().full()) return Answer::noRoom;
    if (monster.absent()) return Answer::gone;
    box.remove(place);
    Stats::ensure(monster.speciesIn(game.data()), monster);
    save.party().add(monster);
    return Answer::done;
  }

  Answer deposit(const Game& game, int member) override {
    const Save save(game.save());
    Boxes::Box box = save.boxes().active();
    const Monster monster = save.party().at(member);
    if (box.length() >= Boxes::CAPACITY) return Answer::noRoom;
    if (monster.absent()) return Answer::gone;
    save.party().remove(member);
    box.append(monster);
    BramblitFollower::modifyHappiness(save, BramblitFollower::Reason::deposited, monster);
    return Answer::done;
  }

  Answer release(const Game& game, int place) override {
    Boxes::Box box = Save(game.save()).boxes().active();
    if (box.at(place).absent()) return Answer::gone;
    box.remove(place);
    return Answer::done;
  }

  Answer reorder(Party party, int member, int target) override {
    const Monster moved = party.at(member);
    if (moved.absent()) return Answer::gone;
    party.set(member, party.at(target));
    party.set(target, moved);
    return Answer::done;
  }

  Answer discard(const Game& game, const std::string& item, int count) override {
    Bag(game.save(), game.data()).remove(item, count);
    return Answer::done;
  }

  Answer buy(const Game& game, const std::string& item, int count) override {
    return Mart(Save(game.save()), game.data()).buy(item, count);
  }

  Answer sell(const Game& game, const std::string& item, int count) override {
    return Mart(Save(game.save()), game.data()).sell(item, count) ? Answer::done : Answer::gone;
  }

  int unsettledDeal() const override { return 0; }
};

}  // namespace

Owner& Owner::of(const Game& game) {
  static SaveAsOwner save;
  Owner* server = game.online() ? game.online()->owner() : nullptr;
  return server ? *server : save;
}

}  // namespace kirvane
