// The museum: a ticket at the rope, two skeletons, and amber for whoever finds the back door.
#include "core/StateStack.h"
#include "story/Talks.h"
#include "ui/widgets/PicBox.h"

namespace kirvane {

namespace {

constexpr int TICKET_PRICE = 50, ROPE_ROW = 4;

// False when the player has been offered a ticket and has none.
bool museumClerk(Scene& scene) {
  // The order of the tests matters: (13, 4) lies in the rope row too, so without the first test a
  // visitor at the clerk's back would be offered a ticket. The result is true there, as nobody has
  // to be sent back.
  const Cell cell = scene.player().cell();
  if (inCoords({{13, 4}, {12, 3}}, cell)) {
    scene.say(scene.ask("_MuseumClerkBackWayText") ? "_MuseumClerkRevivalText" : "_MuseumClerkAmberText");
    return true;
  }
  if (scene.flag("EVENT_MUSEUM_TICKET_BOUGHT")) return scene.say("_MuseumClerkEnjoyText"), true;
  if (cell.y != ROPE_ROW) return scene.say("_MuseumClerkOtherSideText"), true;

  // The sum is handed over as a function, so the text asks for it when it needs it. The wallet
  // keeps its own hold on the save and does not refer to the scene.
  const Function wallet([save = scene.save()](const Values&) { return Values{save.money()}; });
  const auto withMoney = [&] { return Table::make({{"money"_n, wallet}}); };
  if (!scene.ask("_MuseumClerkText", withMoney())) return scene.say("_MuseumClerkComeAgainText", withMoney()), false;
  // Exactly 50 is enough and leaves 0; with 49 nothing is taken and no flag is set.
  if (scene.save().money() < TICKET_PRICE) return scene.say("_MuseumClerkNoMoneyText", withMoney()), false;
  scene.save().money(scene.save().money() - TICKET_PRICE);
  scene.setFlag("EVENT_MUSEUM_TICKET_BOUGHT");
  scene.say("_MuseumClerkThanksText", withMoney());
  return true;
}

bool reachTheRope(Scene& scene, Cell cell) {
  // Both cells lie in the rope row and away from the clerk's back, so without a ticket the talk
  // goes straight to the offer.
  if (!inCoords({{9, ROPE_ROW}, {10, ROPE_ROW}}, cell) || scene.flag("EVENT_MUSEUM_TICKET_BOUGHT")) return false;
  // Whoever declines or cannot pay is moved down from the rope, and the next attempt asks again.
  if (!museumClerk(scene)) scene.pushBack(Direction::down);
  return true;
}

void amberKeeper(Scene& scene) {
  if (scene.flag("EVENT_AMBER_GIVEN")) return scene.say("_MuseumKeeperLaterText");
  scene.say("_MuseumKeeperText");
  // The flag and the vanishing amber wait for the gift to succeed, so a player without room can
  // come back for it.
  if (!scene.give("AMBER_LUMP")) return scene.say("_GiftNoRoomText");
  scene.setFlag("EVENT_AMBER_GIVEN");
  scene.hide("BRACKWELL_MUSEUM", "MUSEUM_AMBER");
  scene.sayWithJingle("_GiftReceivedText", "Get_Item1");
}

bool lookAtTheBones(Scene& scene, Cell cell) {
  // One skeleton is read from (2, 3) and the other from (2, 6), both facing up; otherwise the
  // press is left to others.
  const bool winged = cell == Cell{2, 3};
  if (scene.player().facing() != Direction::up || (!winged && cell != Cell{2, 6})) return false;
  const std::string picture = winged ? "fossilplumeron" : "fossilscuttlor";
  scene.game().stack().push(
      Held<PicBox>::make(scene.game(), "assets/generated/battle/front/" + picture + ".png",
                         scene.line(winged ? "_MuseumWingedPlaqueText" : "_MuseumShellPlaqueText")));
  return true;
}

}  // namespace

void addMuseum() {
  PlaceScripts("BRACKWELL_MUSEUM")
      .onStep(reachTheRope)
      .onInteract(lookAtTheBones)
      .talk("TEXT_MUSEUM_CLERK", [](Scene& scene) { museumClerk(scene); })
      .talk("TEXT_MUSEUM_AMBER", [](Scene& scene) { scene.say("_MuseumAmberText"); })
      .talk("TEXT_MUSEUM_KEEPER", amberKeeper)
      .talk("TEXT_MUSEUM_VISITOR", plainLine("_MuseumVisitorText"))
      .talk("TEXT_MUSEUM_SCIENTIST", plainLine("_MuseumScientistText"));
}

}  // namespace kirvane
