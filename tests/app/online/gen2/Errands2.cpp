/*
 * Plays the server for a round of errands: a rival, a capture, a nurse, a shop, the storage and a
 * lift, plus a session in which answers come late. Helpers that return a request leave it
 * unanswered, so that errands can settle it at once while lateness refuses it first or settles it
 * after the shop is closed. The record in ServedPlayer2 changes only when a request is granted,
 * and the answer is built afterwards from the new numbers. Captured monster, balls and money pass
 * from scene to scene.
 */
#include "app/online/gen2/Sessions2.h"
#include "support/peers/Encounter2.h"

namespace kirvane {

using Json = GatewayPeer::Json;

constexpr int PECKIT = 12, EMBLAMB = 155, TARNLET = 158;

// Somebody bars the bridge. The story leads into a battle, and out of it again.
static void meetRival(ServedPlayer2& player) {
  player.step("right");
  player.tellStory({"You. You got first"}, {"CONTINUE"}, {{"trigger", "server"}});
  const Json first = player.hearAnswer("CONTINUE");
  // The first answer is put off, so the game has to send it again. Flag and story revision wait
  // for the second answer, and the profile that tells of them goes out before it is resolved.
  player.resolve(first, "busy");
  const Json again = player.hearAnswer("CONTINUE");
  player.storyRevision++;
  player.flags["EVENT_HERON_WAY_DUEL"] = true;
  player.tellProfile();
  player.resolve(again);
  player.hearClose();

  Encounter2 battle(player, "trainer", Encounter2::fighter(EMBLAMB, 5, 18, 18),
                    Encounter2::trainer("RIVAL1:1", "RIVAL1", "SORREL"));
  battle.ask({Encounter2::text("SORREL wants\nto battle!")});
  battle.hear("move:BUMP");
  // The first move is turned down, and the game must choose another without being asked anew. The
  // enemy loses its HP only with the second move.
  battle.reject();
  battle.hear("move:SPLATTER");
  battle.enemy["hp"] = 0;
  // The win and the prize are in the profile before the battle ends.
  player.beaten.push_back("beat:00af");
  player.money += 80;
  player.tellProfile();
  battle.end("win", {Encounter2::text("TARNLET used\nSPLATTER!"),
                     Encounter2::animation("player", "SPLATTER"),
                     Encounter2::hp("enemy", battle.enemy),
                     {{"kind", "faint"}, {"side", "enemy"}},
                     Encounter2::text("…It's the planks.\nThey put it off.")});

  // The binding fills the first {STRBUF} with a species number, here TARNLET, which leaves it to
  // the game to write the name. {PLAYER} has no binding.
  player.tellStory(
      {"{STRBUF} took to {PLAYER}", "New BALLS, I can smell"}, {"YES", "NO"},
      {{"trigger", "server"},
       {"bindings",
        Json::array({{{"token", "STRBUF"}, {"occurrence", 1}, {"binding_kind", "species"}, {"value", TARNLET}}})}});
  player.resolve(player.hearAnswer("YES"));
  player.awaitClose();
}

static void catchPeckit(ServedPlayer2& player) {
  player.appear("HERON_WAY", 5, 13, "left");
  player.step("left");
  Encounter2 battle(player, "wild", Encounter2::fighter(PECKIT, 3, 14, 14));
  // Offers the ball as a choice in this battle, which the item command heard next depends on.
  battle.pack = "VOSK_BALL";
  battle.ask({Encounter2::text("Wild PECKIT\nappeared!")});
  battle.hear("item:VOSK_BALL");
  player.balls["VOSK_BALL"]--;
  // The new monster goes to the end of the party, where deposit later takes it off.
  player.party.push_back(ServedPlayer2::monster(102, PECKIT, 3, 14, {{1, 32}}));
  player.seen = player.caught = {PECKIT, TARNLET};
  player.tellProfile();
  battle.end("caught", {Encounter2::text("Gotcha! PECKIT\nwas caught!")});
}

// Hurts the first monster and tells so before the player reaches the nurse, so that there is
// something to heal. Returns the request still open for the caller to refuse or grant.
static Json goToNurse(ServedPlayer2& player) {
  ServedPlayer2::setHp(player.party[0], 4);
  player.tellProfile();
  player.appear("ARDMOOR_VOSKCENTER", 3, 3, "up");
  player.awaitPress();
  player.open("voskcenter_heal", "ardmoor_nurse");
  return player.hearOperation("center_heal");
}

static void heal(ServedPlayer2& player, const Json& request) {
  ServedPlayer2::setHp(player.party[0], 19);
  ServedPlayer2::change(player.party[0]);
  player.settle(request);
}

// Reads the number of potions at the moment of the call. Call it after a change to tell the new
// count, and before it when nothing has been granted yet.
static Json termsOf(ServedPlayer2& player, int total, int delta) {
  return {{"mart_id", "ardmoor_mart"},
          {"variant_id", "usual"},
          {"item_number", 4001},
          {"unit_price", 300},
          {"total_price", total},
          {"money_delta", delta},
          {"remaining_amount", player.items["POTION"]}};
}

// Selling brings half the price, 150 against 300. The money delta is 0 because nothing has been
// paid at this point.
static Json hearDeal(ServedPlayer2& player, const std::string& action) {
  return player.hearOperation("mart_operation", {{"action", action}, {"item_key", "POTION"}, {"quantity", 1}},
                              termsOf(player, action == "buy" ? 300 : 150, 0));
}

// Completes a purchase by the player: the shop sells. Potion and money change first, so that
// termsOf tells the count with the new potion in it.
static void sell(ServedPlayer2& player, const Json& purchase) {
  player.items["POTION"]++;
  player.money -= 300;
  player.settle(purchase, termsOf(player, 300, -300));
}

static void goToMart(ServedPlayer2& player) {
  player.appear("ARDMOOR_MART", 3, 2, "left");
  player.awaitPress();
  const Json stock{{"item_key", "POTION"}, {"item_number", 4001}, {"display_name", "POTION"}, {"unit_price", 300},
                   {"quantity_limit", 99}, {"sold_out", false},   {"sellable", true}};
  // The amount is read when the shop opens: 4 in errands, where one of five balls went to PECKIT,
  // and 5 in lateness.
  const Json ball{{"item_key", "VOSK_BALL"},
                  {"item_number", 4021},
                  {"display_name", "VOSK BALL"},
                  {"unit_price", 200},
                  {"amount", player.balls["VOSK_BALL"]}};
  player.open("kirvane_mart", "ardmoor_mart",
              {{"mart",
                {{"contract_version", 1},
                 {"mart_id", "ardmoor_mart"},
                 {"mart_type", "standard"},
                 {"sell_enabled", true},
                 {"variant_id", "usual"},
                 {"stock", Json::array({stock})},
                 {"sell_items", Json::array({ball})}}}});
}

static void trade(ServedPlayer2& player) {
  goToMart(player);
  // A refusal costs nothing, so its terms still have a delta of 0 and the old count. The game then
  // sends the purchase again.
  player.refuse(hearDeal(player, "buy"), "backend_unavailable", termsOf(player, 300, 0));
  sell(player, hearDeal(player, "buy"));
  const Json sale = hearDeal(player, "sell");
  player.items["POTION"]--;
  // Buying and selling one potion leaves the count as it was and the player 150 poorer.
  player.money += 150;
  player.settle(sale, termsOf(player, 150, 150));
  player.awaitClose();
}

static void deposit(ServedPlayer2& player) {
  player.appear("ARDMOOR_VOSKCENTER", 9, 2, "up");
  player.awaitPress();
  player.open("kirvane_pc", "ardmoor_pc");
  const Json request = player.hearOperation("pc_transfer", {{"action", "deposit"}, {"kirvane_id", 102}});
  // Right only while number 102 is the last in the party, as catchPeckit left it.
  player.party.pop_back();
  player.storage = {ServedPlayer2::stored(102, PECKIT, 3, 6)};
  player.settle(request);
  player.awaitClose();
}

static void rideLift(ServedPlayer2& player) {
  player.appear("MERRICK_DEPT_STORE_ELEVATOR", 3, 1, "up");
  player.awaitPress();
  player.open(
      "elevator", "elevator:MERRICK_DEPT_STORE_ELEVATOR",
      {{"elevator",
        {{"building", "merrick"}, {"current_floor", "1f"}, {"floors", {"b1f", "1f", "2f", "3f", "4f", "5f", "6f"}}}}});
  // The floor comes with the closing of the menu. It must be one of the floors offered above and
  // fit the map on which the player appears next.
  player.awaitClose({{"elevator_floor", "2f"}});
  player.appear("MERRICK_DEPT_STORE_2F", 5, 5, "down");
}

// The shop puts the player off, and sells all the same once they have left. The nurse heals when she is asked again.
void sessions2::lateness(ServedPlayer2& player) {
  player.beVeteran();
  player.balls["VOSK_BALL"] = 5;
  player.admit();
  goToMart(player);
  const Json purchase = hearDeal(player, "buy");
  // The counter is compared before it is raised, so the calls give 0, 1 and 2, and the third ends
  // the wait. The lambda is mutable because it changes its own counter.
  player.game.hold([pings = 0](const auto&) mutable { return pings++ == 2; });  // only they come meanwhile
  player.refuse(purchase, "backend_unavailable", termsOf(player, 300, 0));
  player.awaitClose();
  // Settles the very request that was refused above, now that the shop is closed. That is why
  // purchase is kept.
  sell(player, purchase);

  player.refuse(goToNurse(player), "backend_unavailable");
  // Here the nurse's refused request is left alone, and a second one is heard and granted.
  heal(player, player.hearOperation("center_heal"));
  player.awaitClose();
  player.step("down");
}

// The monster, the starter record and the five balls have to be in place before the player is
// admitted. catchPeckit uses one of the balls, and deposit needs the monster caught with it.
void sessions2::errands(ServedPlayer2& player) {
  player.party = {ServedPlayer2::monster(101, TARNLET, 5, 19, {{1, 32}, {5, 28}})};
  player.starter = {
      {"choice_id", player.newId()}, {"species_id", TARNLET}, {"pending_delivery", false}, {"kirvane_id", 101}};
  player.seen = player.caught = {TARNLET};
  player.balls["VOSK_BALL"] = 5;
  player.stand("HERON_WAY", 13, 8, "right");
  player.admit();
  meetRival(player);
  catchPeckit(player);
  heal(player, goToNurse(player));
  player.awaitClose();
  trade(player);
  deposit(player);
  rideLift(player);
}

}  // namespace kirvane
