/*
 * Carries out one use of an item, from the request to the last text. The request is packed into
 * seven values and sent through the "item.use" hook, then unpacked and run as a scene within a
 * sequence. The scene gets the effect's result while it is being built, and then picks the steps
 * for its outcome: texts, taking one from the bag, closing lists, and giving the turn to the
 * battle. The bag list, the picker, the battle and the overworld may each be missing, so the steps
 * test for them.
 */
#include "ui/field/bag/ItemDispatch.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Logger.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "core/Flags.h"
#include "core/Game.h"
#include "core/OnlineSession.h"
#include "core/RomText.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "hooks/HookBus.h"
#include "hooks/Runtime.h"
#include "inventory/Bag.h"
#include "kirvane/BramblitFollower.h"
#include "kirvane/Evolution.h"
#include "kirvane/Save.h"
#include "map/Entity.h"
#include "map/FieldActions.h"
#include "map/Map.h"
#include "map/Overworld.h"
#include "ui/Screens.h"
#include "ui/field/bag/BagMenu.h"
#include "ui/field/bag/RunningBattle.h"
#include "ui/field/growth/EvolutionScene.h"
#include "ui/field/growth/Lessons.h"
#include "ui/field/growth/StatBox.h"
#include "ui/widgets/Sequence.h"

namespace kirvane {

namespace {

// One use, from the item's effect to the last text.
class ItemScene {
 public:
  // The effect is used here, in the last initializer; play only follows up its result. A scene
  // must therefore be built once per use.
  ItemScene(Sequence& then, ItemUse use, Table bag, Table picker)
      : then_(then),
        game_(then.game()),
        use_(std::move(use)),
        bagFace_(std::move(bag)),
        picker_(std::move(picker)),
        battle_(RunningBattle::of(use_.battle)),
        overworld_(Overworld::entered(game_)),
        result_(ItemDispatch::effectOf(use_)) {}

  void play() {
    switch (result_.outcome) {
      case ItemResult::fluteField:
        return playTune();
      // The sleep flag is cleared after the tune. lookAround reads the same flag to tell whether
      // the follower sleeps.
      case ItemResult::fluteWakeBramblit:
        playTune();
        if (overworld_) overworld_->face().set("bramblitBrennockSleepScene"_n, {});
        return;
      // The bag closes down to the map first, then the tune plays, and only then is the sleeper
      // woken.
      case ItemResult::fluteWake:
        closeBag();
        playTune();
        if (overworld_) overworld_->field().wakeSleeper(result_.mapId, Entity(result_.npc));
        return;
      case ItemResult::flute:
        closeList();
        playTune();
        return spendTurn();
      case ItemResult::consumedEscape:
        return escapeFromBattle();
      case ItemResult::bicycle:
        return mountOrDismount();
      case ItemResult::fish:
        return fish();
      case ItemResult::ball:
        return throwBall();
      case ItemResult::learn:
      // Both are taught alike; teach looks at the outcome again to decide whether the machine is
      // used up.
      case ItemResult::learnKept:
        return teach();
      case ItemResult::townMap:
        return openTownMap();
      case ItemResult::itemFinder:
        return dowse();
      case ItemResult::dozuzeVare:
        return leaveDungeon();
      case ItemResult::kept:
        return conclude();
      case ItemResult::consumed:
        return consume();
      case ItemResult::failed:
        showMessages();
        // The player may try the machine on another one.
        if (!pickerStays() || Item::of(use_.data, use_.item).machine().absent()) closePicker();
    }
  }

 private:
  BagMenu* bag() const { return objectOf<BagMenu>(bagFace_); }  // a mod's link may pass another list, or none
  std::string playerName() const { return Save(use_.save).player().name(); }
  // Being asked to stay is not enough: the picker must still be on the stack, or there is nothing
  // to animate or return to.
  bool pickerStays() const { return picker_.get("keepOpen"_n).truthy() && isListed(game_.stack().states(), picker_); }
  void closePicker() const { ask(picker_, "close"_n); }
  void closeList() const {
    // Marked before the list closes, so that a second answer during a battle is turned away in
    // ItemDispatch::use. Outside a battle the bag can be used again.
    if (bag()) bag()->isDone = battle_ != nullptr;
    ask(bagFace_, "close"_n);
  }
  // Without a BagMenu there is no START menu callback to run, so only the list is closed.
  void closeBag() const { bag() ? bag()->closeToMap() : closeList(); }
  void showMessages() { then_.say(asPages(result_.messages)); }
  void refuse() { then_.say(Strings::get("TOBRIN: %s!\nThis isn't the\ntime to use that!", playerName())); }
  void spendTurn() const {
    if (battle_) battle_->itemUsed({});
  }

  // Works on the save even when the list is not a BagMenu; only the refresh of the rows is skipped
  // then. When the last one has gone, the cursor returns to the top before the rows are rebuilt.
  void takeOne() const {
    Bag items(use_.save, use_.data);
    items.remove(use_.item);
    if (!bag()) return;
    if (!items.has(use_.item)) bag()->forgetCursor();
    bag()->rebuildRows();
  }

  void showUseMessages() {
    result_.useJingle ? then_.sayWithJingle(asPages(result_.messages), "Heal_Ailment") : showMessages();
    then_.say(asPages(result_.afterMessages));
  }

  void playTune() {
    Sound::play(use_.data, "Flute_Melody");
    showMessages();
  }

  // In a battle the list closes before the texts, and the turn is spent after them. On the map the
  // texts come first, and then the picker closes.
  void conclude() {
    if (battle_) closeList();
    showUseMessages();
    battle_ ? spendTurn() : closePicker();
  }

  void consume() {
    if (battle_ && result_.revived) battle_->revived(use_.target);
    // Taken before any text or animation is waited for. Evolving and levelling then leave through
    // their own branches and never reach conclude.
    takeOne();
    if (!result_.evolveTo.empty())
      return EvolutionScene::evolve(game_, use_.target, result_.evolveTo, {}, Evolution::ITEM);
    if (result_.leveledTo && !use_.target.absent()) return celebrateLevel(*result_.leveledTo);
    if (pickerStays() && result_.healedFrom && !use_.target.absent()) {
      then_.await([&](const Function& landed) {
        // If the picker can't animate, the callback is called at once; without that the wait would
        // not end.
        if (!ask(picker_, "animateTo"_n, {use_.target, *result_.healedFrom, landed})) landed({});
      });
    }
    conclude();
  }

  // Each step waits for the one before: the stat box, the moves of the new level, then a possible
  // evolution. The picker stays beneath them and closes last.
  void celebrateLevel(int level) {
    const Monster& target = use_.target;
    showMessages();
    then_.await([&](const Function& done) { game_.stack().push(Held<StatBox>::make(game_, target, done)); });
    Lessons::teachLevel(then_, target, level, Lessons::Occasion::item);
    then_.await([&](const Function& done) { EvolutionScene::request(game_, target, Evolution::levelUp(), done); });
    closePicker();
  }

  void teach() {
    // The payment is left to a callback that Lessons runs. In it `learn` takes the machine and
    // `learnKept` leaves it, while the happiness changes for both. The picker closes after the
    // lesson in either case.
    Lessons::teach(then_, use_.target, result_.move, Lessons::Occasion::item, [&] {
      if (result_.outcome == ItemResult::learn) takeOne();
      BramblitFollower::modifyHappiness(use_.save, BramblitFollower::Reason::usedTmHm, use_.target);
    });
    closePicker();
  }

  void throwBall() {
    if (!battle_) return refuse();
    // Both refusals come before takeOne, so a ball that can't be thrown stays in the bag.
    if (const auto line = battle_->ballRefusal()) return then_.say(*line);
    takeOne();
    closeList();
    battle_->throwBall(use_.item);
  }

  void escapeFromBattle() {
    if (!battle_) return refuse();
    takeOne();
    // The list is closed before the texts, and the battle is told of the escape only after them.
    closeList();
    showUseMessages();
    battle_->escapeByDoll();
  }

  void mountOrDismount() {
    if (battle_) return refuse();
    if (use_.save.get("forcedBike"_n).truthy()) return then_.say(Strings::get("You can't get off\nhere."));
    // With a server the request is all that happens here: the save, the music and the lists are
    // left alone. A request that is not accepted gets the busy line.
    if (OnlineRequests* server = OnlineRequests::of(game_)) {
      if (!server->sendFieldAction("bicycle")) then_.say(Strings::get(BagMenu::BUSY));
      return;
    }
    const bool mounts = !use_.save.get("onBike"_n).truthy();
    const std::string mapId = overworld_ ? overworld_->map().id() : "";
    // Only getting on depends on the map. Without an overworld the player can't get on, but can
    // still get off.
    if (mounts && !(overworld_ && overworld_->bikeAllowed(mapId)))
      return then_.say(Strings::get("No cycling\nallowed here."));
    closeBag();
    use_.save.set("onBike"_n, mounts);
    Music::playMap(use_.data, mapId, mounts);
    then_.say(mounts ? Strings::get("%s got on\nthe BICYCLE!", playerName())
                     : Strings::get("%s got off\nthe BICYCLE.", playerName()));
  }

  void fish() {
    if (battle_) return refuse();
    if (!overworld_ || !overworld_->field().facingIsShoreOrWater())
      return then_.say(Strings::get("No good! It's not\neven near water."));
    // The bag has to be out of the way before the field takes over. The rod is not taken from the
    // bag.
    closeBag();
    overworld_->field().goFishing(use_.item);
  }

  void leaveDungeon() {
    // All refusals come before the bag is closed and one is taken, so a use in the wrong place
    // costs nothing.
    if (battle_ || !overworld_ || !overworld_->map().canBeEscaped(use_.data)) return refuse();
    closeBag();
    takeOne();
    overworld_->field().beginTeleportOut();
  }

  void openTownMap() {
    // A town map that throws while it is being pushed is logged and replaced by a text, so the
    // sequence goes on.
    try {
      Screens::push(game_, "TownMap");
      return;
    } catch (const std::exception& failure) {
      Logger::error("the town map failed: %s", failure.what());
    }
    then_.say(Strings::get("The TOWN MAP is\nunreadable here."));
  }

  void dowse() {
    // Without an overworld the answer is the same as with nothing hidden.
    then_.say(overworld_ && overworld_->field().hasHiddenItemLeft()
                  ? romText(use_.data, "_TwigDipsText", "Yes! ITEMFINDER\nindicates there's\nan item nearby.")
                  : romText(use_.data, "_TwigStillText", "Nope! ITEMFINDER\nisn't responding."));
  }

  Sequence& then_;
  Game& game_;
  ItemUse use_;
  // The members from here on are initialised in this order, after use_. battle_ and result_ both
  // read use_, so it must stay declared before them.
  Table bagFace_, picker_;
  RunningBattle* battle_;
  Overworld* overworld_;
  ItemResult result_;
};

bool isBesidePlayer(const Table& overworld, const Entity& other) {
  const Entity player(overworld.get("player"_n));
  // Exactly one step: two entities for which stepsTo gives 0 are not beside each other.
  return !player.absent() && !other.absent() && player.cell().stepsTo(other.cell()) == 1;
}

// Gives an empty entity when the map has no sleeper, when its flag says it is beaten, when no
// entity bears its name, or when the player is not next to it. The first entity with the name
// decides.
Entity sleeperInTheWay(const ItemUse& use, const std::string& mapId) {
  const Table sleeper = Table(FieldDefaults::field(use.data, "dozmundRoutes"_n)).table(mapId);
  if (sleeper.absent() || Flags::get(use.save, sleeper.get("beatFlag"_n).text())) return {};
  for (const Entity& npc : ListOf<Entity>(use.overworld.get("npcs"_n)))
    if (sleeper.get("obj"_n).is(npc.name())) return isBesidePlayer(use.overworld, npc) ? npc : Entity();
  return {};
}

ItemUse::Around lookAround(const ItemUse& use) {
  const Table& overworld = use.overworld;
  const std::string mapId = Map(overworld.get("map"_n)).id();
  return {.surfing = Entity(overworld.get("player"_n)).surfing(),
          .followerSleeps = FieldDefaults::field(use.data, "followerSleepMap"_n).is(mapId) &&
                            overworld.get("bramblitBrennockSleepScene"_n).truthy() &&
                            isBesidePlayer(overworld, Entity(BramblitFollower::current(overworld))),
          .mapId = mapId,
          .sleeper = sleeperInTheWay(use, mapId)};
}

// (game, battle, item, target, list, move slot, picker), as the hook has them. Mods may have handed on others.
bool canBeDispatched(const Values& given) {
  const Game* game = objectOf<Game>(given[0]);
  const Monster target(given[3]);
  return game && given[2].kind() == Kind::text && (target.absent() || !target.speciesIn(game->data()).absent());
}

Values dispatchItem(const Values& given) {
  Game* game = objectOf<Game>(given[0]);
  const ItemUse use{game->data(),
                    game->save(),
                    given[2].text(),
                    Monster(given[3]),
                    BattleBasics(given[1]),
                    given[5].truthy() ? std::optional(given[5].integer()) : std::nullopt,
                    game->face().table("overworld"_n)};
  // The use and both tables are captured by value, so the scene does not depend on this function's
  // locals.
  Sequence::run(*game, [use, bag = Table(given[4]), picker = Table(given[6])](Sequence& then) {
    ItemScene(then, use, bag, picker).play();
  });
  return {};
}

}  // namespace

// Takes a copy because it fills in the surroundings itself. The sound and the cry start here,
// before the scene shows any text.
ItemResult ItemDispatch::effectOf(ItemUse use) {
  use.around = lookAround(use);
  ItemResult result = ItemEffects::use(use);
  if (!result.sound.empty()) Sound::play(use.data, result.sound);
  if (!result.cry.empty()) Sound::playCry(use.data, result.cry);
  return result;
}

void ItemDispatch::use(BagMenu& bag, const std::string& item, const Monster& target, std::optional<int> moveIndex,
                       const Table& picker) {
  if (bag.isDone) return;  // a mod's party menu may answer again
  const Table list = bag.face();
  // The order is what dispatchItem and canBeDispatched index by: the target is value 3, the move
  // slot 5 and the picker 6. A missing move slot travels as an empty value and becomes nullopt
  // again there.
  const Values asked{
      list.get("game"_n), list.get("battle"_n), item, target, list, moveIndex ? Value(*moveIndex) : Value(), picker};
  const auto hooks = Runtime::hooks();
  if (!hooks) return static_cast<void>(dispatchItem(asked));
  // A mod may put it off until the last one is gone.
  const auto whileLeft = [item, asked, game = list.table("game"_n)](const Values& given) {
    // Looked up anew in the game's present save when the call is finally made. If none is left,
    // nothing happens; if the values handed on can't be used, the ones first asked for are.
    if (!Bag(game.table("save"_n), game.table("data"_n)).has(item)) return Values{};
    return dispatchItem(canBeDispatched(given) ? given : asked);
  };
  hooks->callOrLater("item.use"_n, whileLeft, asked);
}

}  // namespace kirvane
