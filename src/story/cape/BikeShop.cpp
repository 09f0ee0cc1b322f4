/*
 * Runs the talks of the bicycle shop. The clerk looks first for a bicycle or its flag, then for a
 * voucher to exchange, and otherwise shows the price. That choice sells nothing: both answers end
 * with the same farewell, and the player's money is not looked at.
 */
#include "core/Flags.h"
#include "story/Talks.h"
#include "story/cape/BikeShopWindow.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

void exchangeVoucher(Scene& scene) {
  scene.say("_BikeShopVoucherText");
  // The bicycle is given before the voucher is taken, so someone without room keeps the voucher
  // and can come back.
  if (!scene.give("BICYCLE")) return scene.say("_BikeShopNoRoomText");
  scene.bag().remove("BIKE_VOUCHER");
  Flags::set(scene.save(), "EVENT_GOT_BICYCLE");
  scene.sayWithJingle("_BikeShopExchangedText", "Get_Keepsake");
}

// The question closes by itself, and leaves its words standing in the window beneath it.
void showPrice(Scene& scene) {
  const std::string question = scene.line("_BikeShopQuestionText");
  // `done` goes to the window and not to the text box, so the scene waits for the choice and not
  // for the question to close. The window's one argument arrives as buys[0].
  const Values buys = scene.await([&](const Function& done) {
    scene.open(Held<BikeShopWindow>::make(scene.game(), question, done).face());
    TextBox::show(scene.game(), question, {}, Table::make({{"auto"_n, Table::make({{"delay"_n, 0}})}}));
  });
  if (buys[0].truthy()) scene.say("_BikeShopTooDearText");
  scene.say("_BikeShopComeAgainText");
}

void bikeClerk(Scene& scene) {
  if (scene.has("BICYCLE") || scene.flag("EVENT_GOT_BICYCLE")) return scene.say("_BikeShopHowIsItText");
  if (scene.has("BIKE_VOUCHER")) return exchangeVoucher(scene);
  scene.say("_BikeShopClerkText");
  showPrice(scene);
}

}  // namespace

void addBikeShop() {
  PlaceScripts("MERROW_BIKE_SHOP")
      .talk("TEXT_BIKE_SHOP_CLERK", bikeClerk)
      .talk("TEXT_BIKE_SHOP_WOMAN", plainLine("_BikeShopWomanText"))
      .talk("TEXT_BIKE_SHOP_BOY", itemBranch("BICYCLE", "_BikeShopBoyText", "_BikeShopBoyAdmiresText"))
      .onInteract(hiddenReading({{1, 0}, {2, 1}, {1, 2}, {3, 2}, {0, 4}, {1, 5}}, "_NewBicycleText"));
}

}  // namespace kirvane
