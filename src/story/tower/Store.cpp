// The department store: its lift, a clerk's gift, and the drinks on its roof.
#include "base/text/Format.h"
#include "core/Data.h"
#include "core/Strings.h"
#include "story/Elevator.h"
#include "story/Gifts.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {

namespace {

// One row serves both the vending machines and the girl, so a drink's price, its reward and the
// flag that marks it as traded stay together.
struct RoofDrink {
  const char* item;
  int price;
  const char *machine, *flag, *thanks, *explanation;  // what the thirsty girl makes of it
};

// The order of the rows is the order on the machine's menu. `vendingMachine` uses the picked
// position as an index into this table, so 0 is FRESH_WATER and 2 is LEMONADE.
constexpr RoofDrink DRINK_PRICES[] = {
    {"FRESH_WATER", 200, "TM_COLD_FEET", "EVENT_WATER_TRADED", "_StoreRoofGirlWaterText",
     "_StoreRoofGirlWaterExplainText"},
    {"SODA_POP", 300, "TM_HOT_COALS", "EVENT_SODA_TRADED", "_StoreRoofGirlSodaText", "_StoreRoofGirlSodaExplainText"},
    {"LEMONADE", 350, "TM_LIVE_WIRE", "EVENT_LEMONADE_TRADED", "_StoreRoofGirlLemonadeText",
     "_StoreRoofGirlLemonadeExplainText"},
};

// Refusals come before any change: too little money or a full bag ends the sale with nothing
// taken. Exactly 200 is enough for FRESH_WATER and leaves 0.
void buyDrink(Scene& scene, const RoofDrink& drink) {
  Save save = scene.save();
  if (save.money() < drink.price) return scene.say(Strings::get("Not enough money.\nIt is unmoved."));
  if (!scene.bag().add(drink.item)) return scene.say(Strings::get("There's no room\nin the bag."));
  // Paid only once the bag has accepted the drink, so a failed `add` costs nothing.
  save.money(save.money() - drink.price);
  scene.say(Strings::get("Clunk! One\n%s.", Data(scene.data()).itemName(drink.item)));
}

// The same list stays open from one purchase to the next, and the loop ends when `pick` brings
// back no choice.
void vendingMachine(Scene& scene) {
  Table items = Table::make();
  for (const RoofDrink& drink : DRINK_PRICES)
    items.append(ListMenuItem::make(formatText("%s ¥%d", Data(scene.data()).itemName(drink.item), drink.price)));
  const Table list = scene.openList(Strings::source("VENDING MACHINE"), items);
  while (const auto chosen = scene.pick(list)) buyDrink(scene, DRINK_PRICES[*chosen]);
}

// She takes the drink first: if it was the last of its kind, that makes room for her machine.
void tradeDrink(Scene& scene, const RoofDrink& drink) {
  // Each drink has its own flag, so she trades once for each kind. This stands before the removal
  // so that a second drink of the same kind is not taken.
  if (scene.flag(drink.flag)) return scene.say("_StoreRoofGirlNotThirstyText");
  scene.say(drink.thanks);
  scene.bag().remove(drink.item);
  if (!scene.give(drink.machine)) return scene.say("_StoreRoofGirlNoRoomText");
  scene.setFlag(drink.flag);
  scene.sayWithJingle("_GiftReceivedText", "Get_Item1");
  const std::string explanation = scene.line(drink.explanation);
  // The result of `starts_with` becomes the start position: 1 skips one leading form feed, 0 keeps
  // the text whole.
  scene.say(explanation.substr(explanation.starts_with('\f')));
}

// `held` and `items` grow in step, leaving out what the player doesn't carry, so a picked position
// must be looked up in `held`. With only SODA_POP and LEMONADE in the bag, position 0 is SODA_POP,
// though row 0 of DRINK_PRICES is FRESH_WATER.
void thirstyGirl(Scene& scene) {
  std::vector<RoofDrink> held;
  Table items = Table::make();
  for (const RoofDrink& drink : DRINK_PRICES) {
    if (!scene.has(drink.item)) continue;
    held.push_back(drink);
    items.append(ListMenuItem::make(Data(scene.data()).itemName(drink.item)));
  }
  if (held.empty()) return scene.say("_StoreRoofGirlText");
  if (!scene.ask("_StoreRoofGirlAsksText")) return;
  scene.say("_StoreRoofGirlWhichText");
  // Leaving the menu without a choice trades nothing.
  if (const auto chosen = scene.pickOnce(Strings::source("DRINKS"), items)) tradeDrink(scene, held[*chosen]);
}

}  // namespace

void addStore() {
  elevator({.map = "TESSOCH_STORE_ELEVATOR", .panel = "TEXT_STORE_ELEVATOR_PANEL", .preFrames = 9});
  PlaceScripts("TESSOCH_STORE_3F")
      .talk("TEXT_STORE_GAMES_CLERK", gift({.flag = "EVENT_STORE_CLERK_GIFT_GIVEN",
                                            .item = "TM_TAKE_AIM",
                                            .pre = "_StoreGamesClerkText",
                                            .received = "_GiftReceivedText",
                                            .explain = "_StoreGamesClerkExplainText",
                                            .noRoom = "_StoreGamesClerkNoRoomText"}));
  PlaceScripts("TESSOCH_STORE_ROOF")
      .talk("TEXT_STORE_VENDING_MACHINE_1", vendingMachine)
      .talk("TEXT_STORE_VENDING_MACHINE_2", vendingMachine)
      .talk("TEXT_STORE_VENDING_MACHINE_3", vendingMachine)
      .talk("TEXT_STORE_ROOF_GIRL", thirstyGirl);
}

}  // namespace kirvane
