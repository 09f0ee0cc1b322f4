/*
 * Plays the server's side of two scripted sessions. A scene takes a message or a press from the
 * game, changes the ServedPlayer and only then answers with say, since money, amounts, party and
 * storage in the answer are read from the changed player. counters runs its five scenes on one
 * player, so a later scene finds what the earlier ones left behind. lateness is a session of its
 * own, about answers that come late, twice or as a rejection.
 */
#include "app/online/Sessions.h"
#include "host/Clock.h"
#include "support/peers/ServedPlayer.h"

namespace kirvane::sessions {

using Json = GatewayPeer::Json;

constexpr int POTIONS_PRICE = 160;

static Json purchaseOf(int potions) {
  return {{"operation_id", "$purchase"}, {"item_key", "POTION"}, {"quantity", potions}};
}

// Books the purchase on the player and builds the answer from the result, so each call without a
// refusal charges again. Two potions cost 2 * 160 = 320: money falls by 320, money_delta is -320
// and the potions rise by 2. With a refusal the count is 0 and so is the price, and the answer
// tells the unchanged money and amount.
static Json answerTo(ServedPlayer& player, const Json& purchase, const char* refusal = nullptr) {
  const int count = refusal ? 0 : purchase["quantity"].get<int>(), price = POTIONS_PRICE * count;
  player.money -= price;
  player.items["POTION"] = player.amountOf("POTION") + count;
  Json answer = with(purchase, {{"operation_type", "shop_purchase"},
                                {"map_id", "SORVALE_MART"},
                                {"source_id", "SORVALE_MART_obj_1"},
                                {"item_number", ServedPlayer::numberOf("POTION")},
                                {"unit_price", POTIONS_PRICE},
                                {"applied", !refusal},
                                {"money_delta", -price},
                                {"money", player.money},
                                {"remaining_amount", player.amountOf("POTION")}});
  // An answer has either a reason or the idempotent mark, never both.
  refusal ? answer["reason"] = refusal : answer["idempotent"] = true;
  return answer;
}

// Two potions. The first answer is that nobody knows yet, so the same purchase comes again.
static void shop(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  player.appear("SORVALE_MART", 7, 5, "left");
  // One object serves both rounds, since the repeat has to carry the same operation and quantity
  // as the first try.
  const Json purchase = purchaseOf(2);
  game.hear("shop_purchase", purchase);
  game.say("shop_state", answerTo(player, purchase, "backend_unavailable"));
  game.hear("shop_purchase", purchase);
  game.say("shop_state", answerTo(player, purchase));

  const Json sale{{"operation_id", "$sale"}, {"item_key", "POTION"}, {"quantity", 1}};
  game.hear("shop_sale", sale);
  // A potion sells for half of POTIONS_PRICE. The 80 is written out here, in unit_price and in
  // money_delta, and the three have to agree.
  player.money += 80;
  // A fixed number, repeated in remaining_amount below. It fits a player who came with three: 3 +
  // 2 bought - 1 sold = 4. Another quantity in the purchase above means another number here.
  player.items["POTION"] = 4;
  game.say("shop_sale_state", with(sale, {{"operation_type", "shop_sale"},
                                          {"map_id", "SORVALE_MART"},
                                          {"source_id", "SORVALE_MART_obj_1"},
                                          {"item_number", ServedPlayer::numberOf("POTION")},
                                          {"unit_price", 80},
                                          {"applied", true},
                                          {"money_delta", 80},
                                          {"money", player.money},
                                          {"remaining_amount", 4}}));
  player.step("down");
}

static void store(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  player.appear("SORVALE_VOSKCENTER", 3, 4, "up");
  // Serves one transfer of 102 in either direction. The operation_id is made from the action, so
  // "$deposit" and "$withdraw" stay apart. The lists of party and storage are taken after the move
  // and show the new places.
  const auto answer = [&](const char* action) {
    const Json transfer{{"operation_id", "$" + std::string(action)}, {"action", action}, {"kirvane_id", 102}};
    game.hear("pc_transfer", transfer);
    if (std::string(action) == "deposit") {
      // Copies the last of the party before pop_back removes it. That one has to be 102, the id
      // named in the transfer.
      player.storage = {player.party.back()};
      player.party.pop_back();
    } else {
      // Needs a deposit before it, as back() must find something in storage.
      player.party.push_back(player.storage.back());
      player.storage.clear();
    }
    game.say("pc_state", with(transfer, {{"applied", true},
                                         {"reason", "applied"},
                                         {"party", player.partyEntries()},
                                         {"storage", player.storageEntries()}}));
  };
  answer("deposit");
  answer("withdraw");
  player.step("down");
}

static void teach(ServedPlayer& player) {
  const Json lesson{{"operation_id", "$lesson"}, {"item_key", "TM_DIG"}, {"kirvane_id", 101}, {"forget_slot", 0}};
  player.game.hear("teach_machine", lesson);
  // A reference, so that the new move and the revision land in the player's own party and not in a
  // copy.
  Json& pupil = player.party[0];
  // Goes behind the two moves that 101 starts with, as its third; none is taken away for it.
  pupil["gen1"]["moves"].push_back({{"move_id", 44}, {"pp", 12}, {"pp_ups", 0}});
  pupil["runtime_revision"] = 2;
  player.items.erase("TM_DIG");
  player.game.say("machine_state", with(lesson, {{"item_number", ServedPlayer::numberOf("TM_DIG")},
                                                 {"machine_kind", "TM"},
                                                 {"move_id", 44},
                                                 {"move_key", "DIG"},
                                                 {"previous_revision", 1},
                                                 {"runtime_revision", 2},
                                                 {"remaining_amount", 0},
                                                 {"applied", true},
                                                 {"consumed", true},
                                                 {"moves", pupil["gen1"]["moves"]}}));
  player.step("left");
}

static void bePresented(ServedPlayer& player) {
  player.appear("TULMS_HOUSE", 7, 3, "up");
  player.awaitPress();
  player.items["TOWN_MAP"] = 1;
  // The revision and the flag change before story() is called for the message below.
  player.storyRevision++;
  player.flags["EVENT_MAP_GIVEN"] = true;
  player.game.say("story_item_state", {{"operation_id", player.newId()},
                                       {"action_id", "sisters_map"},
                                       {"object_id", "TULMS_HOUSE_obj_1"},
                                       {"applied", true},
                                       {"source_kind", "npc_gift"},
                                       {"item_key", "TOWN_MAP"},
                                       {"item_number", ServedPlayer::numberOf("TOWN_MAP")},
                                       {"remaining_amount", 1},
                                       {"consumed_items", Json::array()},
                                       {"story", player.story()}});
  player.step("down");
}

// The keeper takes in NIBBIN, at the second try, and gives it back grown.
static void board(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  player.appear("DAY_CARE", 2, 4, "up");
  const Json place{{"map_id", "DAY_CARE"}, {"source_id", "DAY_CARE_obj_1"}};
  // Makes one row of an offer. Species and level come from the entry's gen1 part, so growth has to
  // be written there before the row is made.
  const auto option = [](int selection, const Json& entry) {
    return Json{{"selection", selection},
                {"kirvane_id", entry["kirvane_id"]},
                {"species_id", entry["gen1"]["species_id"]},
                {"level", entry["gen1"]["level"]}};
  };
  // Starts from values that fit an answer which changes nothing, and lets more overwrite them: the
  // retrieval turns levels_grown from 0 into 1 and money_delta from 0 into -200. Money, day care,
  // party and storage are read when it is called, so the caller changes the player first.
  const auto answered = [&](const std::string& offer, const char* kind, int selection, const Json& more) {
    Json result{{"operation_id", offer},
                {"offer_id", offer},
                {"selection", selection},
                {"accepted", true},
                {"operation_type", kind},
                {"kirvane_id", 102},
                {"levels_grown", 0},
                {"money_delta", 0},
                {"money", player.money},
                {"daycare", player.daycare},
                {"party", player.partyEntries()},
                {"storage", player.storageEntries()}};
    result.update(place);
    result.update(more);
    game.say("daycare_state", result);
  };

  const std::string deposit = player.newId();
  // Both rounds use the same offer id. The first ends with a refusal while the party is still
  // whole. The second only takes the choice; its answer follows after the loop, once 102 has
  // changed places.
  for (const bool isKnown : {false, true}) {
    player.awaitPress();
    game.say("daycare_offer", with(place, {{"offer_id", deposit},
                                           {"offer_kind", "deposit"},
                                           {"daycare", player.daycare},
                                           {"options", {option(1, player.party[0]), option(2, player.party[1])}}}));
    game.hear("daycare_choice", {{"operation_id", deposit}, {"offer_id", deposit}, {"selection", 2}});
    if (!isKnown) answered(deposit, "deposit", 2, {{"applied", false}, {"reason", "backend_unavailable"}});
  }
  // A copy that outlives the pop_back below. It is what grows and later goes back into the party.
  Json boarder = player.party[1];
  const Json kept{{"kirvane_id", 102}, {"species_id", 14}, {"runtime_revision", 1}, {"gen1", boarder["gen1"]}};
  player.party.pop_back();
  player.daycare = {{"revision", 2},      {"active", true},       {"steps", 0}, {"levels_grown", 0},
                    {"deposit_level", 2}, {"projected_level", 2}, {"fee", 100}, {"kirvane", kept}};
  answered(deposit, "deposit", 2, {{"applied", true}, {"kirvane_entry", kept}, {"idempotent", true}});

  // It has grown by a level, as the keeper's next offer says.
  boarder["gen1"].update({{"level", 3}, {"max_hp", 16}, {"current_hp", 16}, {"experience", 27}});
  // One level grown, from 2 to 3, raises the fee from 100 to 200. The offer, the charge and the
  // last answer repeat that 200.
  player.daycare.update({{"steps", 300}, {"levels_grown", 1}, {"projected_level", 3}, {"fee", 200}});
  // The day care holds a copy of its own, so the growth is written there as well as to boarder.
  player.daycare["kirvane"]["gen1"] = boarder["gen1"];
  const std::string retrieval = player.newId();
  player.awaitPress();
  game.say("daycare_offer",
           with(place, {{"offer_id", retrieval},
                        {"offer_kind", "retrieve"},
                        {"daycare", player.daycare},
                        {"options", Json::array({with(option(1, boarder), {{"levels_grown", 1}, {"fee", 200}})})}}));
  game.hear("daycare_choice", {{"operation_id", retrieval}, {"offer_id", retrieval}, {"selection", 1}});
  // Has to come before push_back, which stores a copy that later changes to boarder would not
  // reach.
  boarder["runtime_revision"] = 2;
  player.party.push_back(boarder);
  player.money -= 200;
  player.daycare = {{"revision", 3}, {"active", false}, {"steps", 0}, {"levels_grown", 0}};
  // Index 1 is 102, just put back behind 101; without the push_back above there would be no such
  // entry.
  answered(retrieval, "retrieve", 1,
           {{"applied", true},
            {"fee", 200},
            {"levels_grown", 1},
            {"money_delta", -200},
            {"kirvane_entry", player.partyEntries()[1]}});
  player.step("down");
}

// The scenes rely on this order: 101 in front is the one that is taught, 102 at the end the one
// that is stored and boarded. The single TM_DIG is used up by the lesson.
static void beginInSorvale(ServedPlayer& player) {
  player.party = {ServedPlayer::monster(101, 4, 5, 20, {{1, 32}, {10, 18}}),
                  ServedPlayer::monster(102, 14, 2, 14, {{1, 32}})};
  player.flags = {{"EVENT_HAS_PARTNER", true},
                  {"EVENT_PARCEL_PICKED_UP", true},
                  {"EVENT_PARCEL_DELIVERED", true},
                  {"EVENT_HAS_VOSKDEX", true}};
  player.items["TM_DIG"] = 1;
  player.seen = player.caught = {4, 14};
  player.stand("SORVALE_CITY", 23, 14, "down");
  player.admit();
}

// The player buys a potion and has gone on before there is an answer, which then comes twice. Afterwards the server
// can't store something for a long time.
void lateness(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  beginInSorvale(player);
  player.appear("SORVALE_MART", 7, 5, "left");
  const Json purchase = purchaseOf(1);
  game.hear("shop_purchase", purchase);
  sleepSeconds(1);
  // Built once and sent twice, so the player pays 160 a single time. A call inside the loop would
  // book a second potion.
  const Json answer = answerTo(player, purchase);
  for (int times = 0; times < 2; times++) game.say("shop_state", answer);
  player.awaitNod();

  const Json healing{{"operation_id", player.newId()}, {"operation_kind", "heal_party"}};
  // Stays set from the pending message until after the rejection. Both messages name the same
  // operation, as both are made from healing.
  player.isUnsettled = true;
  game.say("authority_pending", with(healing, {{"reason", "backend_unavailable"}}));
  sleepSeconds(1);
  game.say("authority_rejected", with(healing, {{"reason", "backend_rejected"}}));
  player.isUnsettled = false;
  player.step("up");
}

// store has to give 102 back before board, which offers two of the party and takes the second.
void counters(ServedPlayer& player) {
  beginInSorvale(player);
  shop(player);
  store(player);
  teach(player);
  bePresented(player);
  board(player);
}

}  // namespace kirvane::sessions
