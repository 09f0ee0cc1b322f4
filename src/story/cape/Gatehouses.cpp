// The four gates of the company city, whose guards are thirsty; the underpass that goes round them; the dunes' gate.
#include "story/Gifts.h"
#include "story/Talks.h"

namespace kirvane {

namespace {

using enum Direction;

constexpr const char* DRINKS[] = {"FRESH_WATER", "SODA_POP", "LEMONADE"};  // the cheapest goes first
constexpr const char* GUARDS_HAVE_DRUNK = "EVENT_GUARDS_HAVE_DRUNK";

// One drink settles all four gates, since they share the flag. The search follows the order of
// DRINKS: with SODA_POP and LEMONADE in the bag, SODA_POP goes. Without a drink nothing changes.
bool takeGuardDrink(Scene& scene) {
  const auto drink = std::ranges::find_if(DRINKS, [&](const char* one) { return scene.has(one); });
  if (drink == std::end(DRINKS)) return false;
  scene.bag().remove(*drink);
  scene.setFlag(GUARDS_HAVE_DRUNK);
  return true;
}

// False when he stays thirsty.
bool askForDrink(Scene& scene) {
  if (!takeGuardDrink(scene)) return scene.say("_GuardThirstyText"), false;
  scene.say("_GuardParchedText");
  scene.say("_GuardGoOnText");
  return true;
}

// Talking to him can win passage too, but a refusal here does not move the player; the step
// handler does the pushing.
void gateGuard(Scene& scene) {
  if (scene.flag(GUARDS_HAVE_DRUNK)) return scene.say("_GuardThanksText");
  askForDrink(scene);
}

// One handler serves both kinds of gate: horizontal ones are crossed left and right, with triggers
// one above the other, the rest up and down, with triggers side by side. The lambda copies its
// settings because it runs after this call has returned.
void ostmereGate(const char* mapId, const char* guardText, std::array<Cell, 2> triggers, bool horizontal) {
  PlaceScripts(mapId).talk(guardText, gateGuard).onStep([=](Scene& scene, Cell cell) {
    if (!inCoords({triggers[0], triggers[1]}, cell) || scene.flag(GUARDS_HAVE_DRUNK)) return false;
    const Direction facing = scene.player().facing();
    // Sends a thirsty guard's visitor back the way he came: facing left in the west gate gives a
    // push to the right.
    if (!askForDrink(scene)) scene.pushBack(horizontal ? (facing == left ? right : left) : (facing == up ? down : up));
    return true;
  });
}

// Only a player facing up gets to look; from the other sides nothing is said.
void leftBinoculars(Scene& scene) {
  if (scene.player().facing() != up) return;
  scene.say(scene.flag("EVENT_PIER_ROAD_SLEEPER_BEATEN") ? "_DuneGateClearViewText" : "_DuneGateLeftBinocularsText");
}

}  // namespace

void addGatehouses() {
  ostmereGate("OSTMERE_NORTH_GATE", "TEXT_OSTMERE_NORTH_GUARD", {{{3, 3}, {4, 3}}}, false);
  ostmereGate("OSTMERE_SOUTH_GATE", "TEXT_OSTMERE_SOUTH_GUARD", {{{3, 2}, {4, 2}}}, false);
  ostmereGate("OSTMERE_WEST_GATE", "TEXT_OSTMERE_WEST_GUARD", {{{3, 3}, {3, 4}}}, true);
  ostmereGate("OSTMERE_EAST_GATE", "TEXT_OSTMERE_EAST_GUARD", {{{2, 3}, {2, 4}}}, true);
  PlaceScripts("UNDERPASS_NORTH_HOUSE").talk("TEXT_UNDERPASS_TRADER", inGameTrade(10, "EVENT_TRADE_10_MADE"));
  PlaceScripts("DUNE_GATE_2F")
      .talk("TEXT_DUNE_GATE_TRADER", inGameTrade(1, "EVENT_TRADE_1_MADE"))
      .talk("TEXT_DUNE_GATE_AIDE", aide(30, "ITEMFINDER", "_DuneGateAideText"))
      .talk("TEXT_DUNE_GATE_LEFT_BINOCULARS", leftBinoculars)
      .talk("TEXT_DUNE_GATE_RIGHT_BINOCULARS", binoculars("_DuneGateRightBinocularsText"));
}

}  // namespace kirvane
