// What the pack's items do on the map.
#include "core/StateStack.h"
#include "core/Strings.h"
#include "inventory/Bag.h"
#include "map/gen2/Context.h"
#include "save/gen2/CoinCase.h"
#include "save/gen2/Decorations.h"
#include "ui/gen2/ItemUse.h"
#include "ui/widgets/TextBox.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/Presses.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Variables.h"
#include "world/gen2/Walking.h"
#include "world/gen2/field/Field.h"
#include "world/gen2/fights/Battles.h"

namespace kirvane::gen2 {

namespace {

constexpr NamedNumber REPEL_STEPS[] = {{"REPEL", 100}, {"SUPER_REPEL", 200}, {"MAX_REPEL", 250}};
constexpr NamedNumber TROPHY_BOXES[] = {{"HEAVY_CRATE", Decorations::FIRST_TROPHY_FLAG},
                                        {"LIGHT_CRATE", Decorations::SECOND_TROPHY_FLAG}};

// No value means that the item isn't in the table, so callers use the result both as the test and
// as the number.
std::optional<int> numberOfItem(std::span<const NamedNumber> table, std::string_view item) {
  const auto found = std::ranges::find(table, item, &NamedNumber::name);
  return found == table.end() ? std::nullopt : std::optional(found->number);
}

}  // namespace

// False means that the item has no use here at all. An item that is refused, such as a second
// repel, still gives true, as the player has been told why.
bool Field::useItem(const std::string& item) {
  const auto use = tryItem(item);
  if (use) tellItemUse(world_.game(), *use);
  return use.has_value();
}

// An item that has left the bag loses its registration here and is reported as not registered. One
// that is still there but does nothing on the map gives CANT_USE and stays registered.
Field::ItemUse Field::useSelectItem() {
  const std::string item = world_.save().get(REGISTERED_ITEM).text();
  if (!item.empty() && Bag(world_.save(), world_.game().data()).has(item))
    return tryItem(item).value_or(ItemUse{ItemUse::CANT_USE, item});
  world_.save().set(REGISTERED_ITEM, {});
  return {ItemUse::NOT_REGISTERED};
}

std::optional<Field::ItemUse> Field::tryItem(const std::string& item) {
  Game& game = world_.game();
  if (const auto steps = numberOfItem(REPEL_STEPS, item)) return useRepel(item, *steps);
  if (const auto trophy = numberOfItem(TROPHY_BOXES, item)) {
    Decorations(game.data()).giveFlag(world_.events(), *trophy);
    Context(game).consumeItem(item);
    return ItemUse{ItemUse::TROPHY_SENT, item};
  }
  // byMeans also finds moves, so byItem() is needed to keep a name such as DIG from starting a
  // move without a user.
  if (const FieldMoves::Action* action = FieldMoves::byMeans(item); action && action->byItem()) {
    // A refusal comes before begin, so nothing has been started when NOWHERE is returned.
    if (world_.isBusy() || verdict(action->id) != Verdict::available) return ItemUse{ItemUse::NOWHERE, item};
    begin(action->id, {});
  } else if (item == "WATERING_BOTTLE") {
    water();
  } else if (item == "COIN_CASE") {
    TextBox::show(game, Strings::get("Coins:\n%d", CoinCase::coins(world_.save())));
  } else if (item == "BLUE_CARD") {
    const int points = world_.variables().read(scriptVariable("VAR_BLUECARDBALANCE")).value_or(0);
    TextBox::show(game, Strings::get("Points:\n%d", points));
  } else {
    return std::nullopt;
  }
  return ItemUse{ItemUse::BEGUN, item};
}

// A repel that is still working refuses the next one before anything is consumed. With 37 steps
// left, a SUPER_REPEL stays in the bag and the count stays 37, not 200 or 237.
Field::ItemUse Field::useRepel(const std::string& item, int steps) {
  if (world_.save().repelSteps() > 0) return {ItemUse::REPEL_ACTIVE, item};
  world_.save().repelSteps(steps);
  Context(world_.game()).consumeItem(item);
  return {ItemUse::REPEL_USED, item};
}

// The tree's own script knows what it thinks of that.
void Field::water() {
  // The menus go first, so that the talk or the message appears on the map. For the caller both
  // count as begun.
  world_.game().stack().clear();
  if (world_.routines().run("CheckCanUseWateringBottle") == 1)
    world_.presses().talkTo(world_.npcAt(world_.player().facingCell()));
  else
    world_.play([](Sequence& then) { then.say(Strings::get("{PLAYER} sprinkled\nsome water.\fNothing minded.")); });
}

void Field::toggleBike(Sequence& then) {
  show_.play(then, Id::bike);
  // Whether the player is cycling is asked after the show, and the same call gets them on or off.
  world_.walking().setState(world_.isCycling() ? Save::PLAYER_NORMAL : Walking::BIKE);
}

void Field::findItems(Sequence& then) {
  // Counted in cells to either side, with the edge included: from (10, 10) an item at (15, 14) is
  // near and one at (16, 10) is not. The answer gives no direction.
  constexpr Cell REACH{5, 4};  // about what the console's screen shows
  const Cell here = world_.player().cell();
  const bool near = std::ranges::any_of(world_.presses().unfoundItems(), [&](const BgEvent& hidden) {
    return std::abs(hidden.cell().x - here.x) <= REACH.x && std::abs(hidden.cell().y - here.y) <= REACH.y;
  });
  if (!near) return then.say(Strings::get("The ITEMFINDER\nkeeps quiet."));
  show_.play(then, Id::itemfinder);
  then.say(Strings::get("The ITEMFINDER\nis sure of it:\vsomething's near!"));
}

void Field::fish(Sequence& then, const std::string& rod) {
  constexpr int EMOTE_OF_A_BITE = 0, BITE_FRAMES = 40;
  // Outlasts the rod that play holds for itself, so the player keeps it out through the messages
  // and the bite as well, until this method returns.
  const FieldShow::Rod heldOut(world_);
  // The show is the same for the three rods, so any of their ids would do. The rod's name matters
  // only for what is hooked.
  show_.play(then, Id::oldRod);
  const Encounters::Foe foe = world_.encounters().hooked(rod);
  if (!foe) return then.say(Strings::get("Not even a nibble."));
  world_.effects().showEmote(EMOTE_OF_A_BITE, world_.player(), BITE_FRAMES);
  world_.wait(then, BITE_FRAMES);
  then.say(Strings::get("Oh!\nIt's a bite!"));
  world_.routines().run("PutTheRodAway");
  // Starts a scene of its own, so this sequence doesn't wait for the outcome.
  world_.battles().meet(foe);
}

}  // namespace kirvane::gen2
