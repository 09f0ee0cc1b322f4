/*
 * Takes one item use from the player's choice to a single request to the server. The item decides
 * the route: some need no further answer, while others first wait on the party menu and perhaps on
 * a choice of move. Each wait holds the sequence until the menu calls back, so the steps can be
 * written from top to bottom. Routes that reach the server end in `send`, which closes the bag
 * first; items that only show something go to ItemDispatch instead.
 */
#include "ui/field/bag/OnlineItems.h"

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/OnlineSession.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "kirvane/ItemClass.h"
#include "kirvane/Save.h"
#include "kirvane/rules/Experience.h"
#include "kirvane/rules/MoveDef.h"
#include "ui/Screens.h"
#include "ui/field/bag/BagMenu.h"
#include "ui/field/bag/ItemDispatch.h"
#include "ui/widgets/Sequence.h"

namespace kirvane {

namespace {

// One use, from the choice of the item until it has been sent.
class OnlineUse {
 public:
  OnlineUse(Sequence& then, Table bag, std::string item)
      : then_(then), game_(then.game()), bag_(std::move(bag)), item_(std::move(item)) {}

  void play() {
    const Item record = Item::of(game_.data(), item_);
    const ItemClass& known = ItemClass::of(item_);
    if (!record.machine().absent()) return teach(record.machine());
    // Balls skip the question of a target and are judged by their kind below.
    if (!ItemEffects::isBall(item_) && ItemEffects::needsTarget(item_, record)) return useOnMember(known);
    switch (known.kind) {
      case ItemClass::repel:
      case ItemClass::escape:
        return send([&](OnlineRequests& server) { return server.sendWorldItem(item_); });
      case ItemClass::flute:
        // The melody starts inside the request, so it is heard only after the bag was asked to
        // close and if there is a server to ask.
        return send([&](OnlineRequests& server) {
          Sound::play(game_.data(), "Flute_Melody");
          return server.sendFieldAction("vosk_flute");
        });
      case ItemClass::rod:
        return send([&](OnlineRequests& server) { return server.sendFieldAction("fish", item_); });
      case ItemClass::townMap:
      case ItemClass::itemFinder:
      case ItemClass::coinCase:
        return ItemDispatch::use(*objectOf<BagMenu>(bag_), item_);
      default:
        // Nothing is sent here, so the bag is not asked to close.
        then_.say(Strings::get("Online items are\nserver managed."));
    }
  }

 private:
  // For when the request goes out: the server may have changed the party since the monster was picked.
  int placeOf(const Monster& monster) const { return positionIn(Save(game_.save()).party(), monster); }

  // The menu gets `done` as its switch handler, and `await` holds the sequence until it is called.
  // The first value passed to it is the monster.
  Monster pickMember(Table options) {
    const auto picked = then_.await([&](const Function& done) {
      options.set("pickOnly"_n, true);
      options.set("onSwitch"_n, done);
      Screens::push(game_, "PartyMenu", {options});
    });
    return Monster(picked[0]);
  }

  // Which move to give up for this one; 0 when the player keeps them all.
  int askForOldMove(const Monster& monster, const std::string& move) {
    ask(bag_, "close"_n);
    const Values answer = then_.await([&](const Function& done) {
      Screens::push(game_, "MoveLearnMenu", {monster, move, done, Table::make({{"requestOnly"_n, true}})});
    });
    // The first value tells whether a move was given up, the second which one. Since 0 means none,
    // the slots have to count from 1.
    return answer[0].truthy() ? answer[1].integer() : 0;
  }

  void teach(const Item::Machine& machine) {
    const std::string move = machine.move();
    then_.say((machine.isHidden() ? Strings::get("Booted up an HM!") : Strings::get("Booted up a TM!")) + "\f" +
              Strings::get("It contained\n%s!", MoveDef::nameIn(game_.data(), move)));
    const Monster monster = pickMember(Table::make({{"tmhm"_n, machine}}));
    // Of a machine this only tells whether it would do.
    const ItemResult result = ItemDispatch::effectOf({.data = game_.data(),
                                                      .save = game_.save(),
                                                      .item = item_,
                                                      .target = monster,
                                                      .overworld = game_.face().table("overworld"_n)});
    if (result.outcome != ItemResult::learn && result.outcome != ItemResult::learnKept)
      return then_.say(asPages(result.messages));
    int forgotten = 0;
    // The player is asked only when the list of moves is full. A 0 is then a refusal and ends the
    // use with nothing sent; with a free slot `forgotten` stays 0 and goes out like that.
    if (monster.moves().length() >= Monster::MOST_MOVES && !(forgotten = askForOldMove(monster, move))) return;
    send([&](OnlineRequests& server) { return server.sendMachineTeach(item_, placeOf(monster), forgotten); });
  }

  void useOnMember(const ItemClass& known) {
    const Monster monster = pickMember(Table::make());
    const int moveSlot = ItemEffects::needsMove(item_) ? pickMove(monster) : 0;
    // Whoever keeps all moves has used the candy all the same.
    const std::string lesson = known.kind == ItemClass::candy ? lessonOfNextLevel(monster) : "";
    const int forgotten = lesson.empty() ? 0 : askForOldMove(monster, lesson);
    send([&](OnlineRequests& server) { return server.sendFieldItem(item_, placeOf(monster), moveSlot, forgotten); });
  }

  int pickMove(const Monster& monster) {
    // The second value is the list itself, which has to be closed here; the first is the chosen
    // entry, whose value is the move's slot.
    const Values chosen = then_.await([&](const Function& done) { BagMenu::askForMove(game_, monster, done); });
    ask(Table(chosen[1]), "close"_n);
    return ListMenuItem(chosen[0]).value().integer();
  }

  // The move for which an old one would have to go.
  std::string lessonOfNextLevel(const Monster& monster) const {
    // With a free slot nothing has to go, and at the highest level there is no next one. Otherwise
    // a monster at level 15 is checked against the moves of level 16, and the first it does not
    // know is returned, even if there are more.
    if (monster.level() >= Monster::HIGHEST_LEVEL || monster.moves().length() < Monster::MOST_MOVES) return "";
    for (const std::string& move : Experience::movesLearnedAt(monster.speciesIn(game_.data()), monster.level() + 1))
      if (!monster.knows(move)) return move;
    return "";
  }

  void send(const std::function<bool(OnlineRequests&)>& request) {
    // After `askForOldMove` this is the second time the bag is asked to close.
    ask(bag_, "close"_n);
    OnlineRequests* server = OnlineRequests::of(game_);
    // The request runs only if there is a server. A missing server and a request that returns
    // false end in the same message.
    if (!server || !request(*server)) then_.say(Strings::get(BagMenu::BUSY));
  }

  Sequence& then_;
  Game& game_;
  const Table bag_;
  const std::string item_;
};

}  // namespace

void OnlineItems::use(Game& game, BagMenu& bag, const std::string& item) {
  // Face and item are captured by value, so the sequence does not depend on the caller's
  // references while it waits for menus.
  Sequence::run(game, [face = bag.face(), item](Sequence& then) { OnlineUse(then, face, item).play(); });
}

}  // namespace kirvane
