/*
 * Plays a server that speaks up unasked, with notices, offers and results, and waits each time for
 * the game's reply or for the player's nod. prompts prepares the player and then runs the scenes
 * in a fixed order on the same ServedPlayer, so money, items and revisions carry over from one to
 * the next. An offer gets a fresh id, the game's choice must name that id, and the server's
 * closing message repeats it. Where a result changes the player, the record is updated before the
 * message is built, because the message reads its totals from there.
 */
#include "app/online/Sessions.h"
#include "support/peers/ServedPlayer.h"

namespace kirvane::sessions {

using Json = GatewayPeer::Json;

namespace {

// Sends two kinds of message. Those sent with game.say alone are followed by no wait, as nothing
// is shown for them; those sent through tell must each be nodded away before the next is sent. A
// message moved from one kind to the other would leave the script waiting for a nod that doesn't
// come, or leave a nod unawaited.
void notices(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  const auto tell = [&](const char* type, const Json& members) {
    game.say(type, members);
    player.awaitNod();
  };
  // What isn't shown.
  game.say("battle_wait");
  game.say("input_rejected", {{"seq", 1}, {"reason", "busy"}});
  game.say("field_rejected", {{"reason", "busy"}});
  // The guide has a head start of one step, so his list is one longer than the player's: three
  // steps against two. Keep guy_steps at player_steps plus guy_head_start when changing the route.
  game.say("brennock_escort_state", {{"phase", "started"},
                                     {"map_id", "BRACKWELL_CITY"},
                                     {"source_id", "BRACKWELL_CITY_obj_5"},
                                     {"start_x", 34},
                                     {"start_y", 16},
                                     {"player_steps", {"left", "down"}},
                                     {"guy_steps", {"left", "left", "down"}},
                                     {"guy_head_start", 1},
                                     {"destination_x", 11},
                                     {"destination_y", 18}});

  tell("story_rejected", {{"reason", "commit_failed"}});
  // Both messages about this operation carry the same id and kind, which is how the rejection is
  // tied to the operation that was pending.
  const Json late{{"operation_id", player.newId()}, {"operation_kind", "story_action"}};
  // Stays set from before the pending message until the rejection has been nodded away, since the
  // operation is open for all of that time.
  player.isUnsettled = true;
  game.say("authority_pending", with(late, {{"reason", "backend_unavailable"}}));
  tell("authority_rejected", with(late, {{"reason", "backend_rejected"}}));
  player.isUnsettled = false;
  tell("request_rejected", {{"reason", "authority_operation_busy"}});
  tell("pvp_challenge_state", {{"status", "not_nearby"}});
}

// Two gyms, each with its own kind of prompt. The quiz needs an answer from the game before the
// server gives the result; the puzzle results come without any question.
void gym(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  player.appear("EMBERHOLM_GYM", 16, 17, "up");
  const std::string offer = player.newId();
  game.say("karsel_quiz_offer", {{"offer_id", offer},
                                 {"map_id", "EMBERHOLM_GYM"},
                                 {"machine_index", 1},
                                 {"source_id", "EMBERHOLM_GYM_QUIZ_1"},
                                 {"question_key", "_QuizQuestion1Text"}});
  // The wrong answer is expected here, and the state below reports it as not correct and starts no
  // trainer.
  game.hear("karsel_quiz_choice", {{"offer_id", offer}, {"answer_yes", false}});
  game.say("karsel_quiz_state",
           {{"offer_id", offer}, {"machine_index", 1}, {"correct", false}, {"trainer_started", false}});
  player.awaitNod();

  player.appear("DUNHAVEN_GYM", 5, 12, "up");
  // Gives the two outcomes of the same can: "first" opens the first lock, and "reset" closes it
  // again, with the door shut in both. The result is compared as a std::string because == on two
  // char pointers would compare addresses.
  for (const char* result : {"first", "reset"}) {
    game.say("field_puzzle_state", {{"puzzle", "portulan_trash"},
                                    {"zone_id", "DUNHAVEN_GYM"},
                                    {"can_index", 3},
                                    {"result", result},
                                    {"first_lock_open", result == std::string("first")},
                                    {"door_open", false}});
    player.awaitNod();
  }
}

// Buys coins once, then plays a machine twice, where the second spin is declined. The coins are a
// running total in the player's record, and the revision goes up with each applied result: 2 for
// the purchase and 3 for the spin.
void gameCorner(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  player.appear("TESSOCH_GAME_HALL", 4, 7, "up");
  const Json seller{{"map_id", "TESSOCH_GAME_HALL"}, {"source_id", "TESSOCH_GAME_HALL_obj_2"}};
  std::string offer = player.newId();
  // Books the coins before building the message, so game_corner holds the new total. The lambda
  // refers to offer itself and not to a copy, so offer must already hold the id of the current
  // round when this is called. It changes the record on each call, so call it once for each
  // result.
  const auto result = [&](const char* type, int revision, int delta, int payout, const Json& source) {
    player.coins += delta;
    return with(source, {{"operation_id", offer},
                         {"operation_type", type},
                         {"applied", true},
                         {"coin_delta", delta},
                         {"game_corner", {{"revision", revision}, {"coins", player.coins}}},
                         {"payout", payout},
                         {"delivered", false},
                         {"party", player.partyEntries()},
                         {"storage", Json::array()}});
  };
  game.say("game_corner_offer",
           with(seller,
                {{"offer_id", offer},
                 {"offer_kind", "buy_coins"},
                 {"options",
                  Json::array({{{"selection", 1}, {"selection_key", "BUY_50"}, {"cost", 1000}, {"label", "50"}}})}}));
  game.hear("game_corner_choice", {{"offer_id", offer}, {"selection", 1}});
  // Taken off before the state is built, which reads player.money. The 50 coins are added inside
  // result.
  player.money -= 1000;
  game.say("game_corner_state", with(result("buy_coins", 2, 50, 0, seller), {{"money", player.money}}));
  player.awaitNod();

  const Json machine{{"map_id", "TESSOCH_GAME_HALL"}, {"source_id", "TESSOCH_GAME_HALL_slot_4"}};
  // One list serves both spins. Selection, bet and cost are the same number, so selection 2 below
  // is a bet of 2 coins.
  Json bets = Json::array();
  for (const int bet : {1, 2, 3})
    bets.push_back({{"selection", bet}, {"bet", bet}, {"cost", bet}, {"label", "BET " + std::to_string(bet)}});
  offer = player.newId();
  game.say("game_corner_offer", with(machine, {{"offer_id", offer}, {"offer_kind", "spin"}, {"options", bets}}));
  game.hear("game_corner_choice", {{"offer_id", offer}, {"selection", 2}});
  // The delta is the payout less the bet: 15 - 2 = 13.
  game.say("game_corner_state", with(result("spin", 3, 13, 15, machine), {{"symbol", "CHERRIES"}}));
  player.awaitNod();

  offer = player.newId();
  game.say("game_corner_offer", with(machine, {{"offer_id", offer}, {"offer_kind", "spin"}, {"options", bets}}));
  // Selection 0 stands for declining. No result is booked, so coins and revision stay as they
  // were, and the answer is an offer state instead of a game state.
  game.hear("game_corner_choice", {{"offer_id", offer}, {"selection", 0}});
  game.say("game_corner_offer_state",
           {{"offer_id", offer}, {"offer_kind", "spin"}, {"accepted", false}, {"reason", "declined"}});
  player.awaitNod();
}

// Makes the same offer twice, first declined and then accepted. Each round has its own offer id,
// and the accepted one's id comes back as the operation_id of the result.
void drinks(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  player.appear("TESSOCH_STORE_ROOF", 5, 7, "up");
  const Json girl{{"map_id", "TESSOCH_STORE_ROOF"}, {"object_id", "TESSOCH_STORE_ROOF_obj_2"}};
  const Json options = Json::array({{{"selection", 1},
                                     {"action_id", "trade_fresh_water"},
                                     {"item_key", "TM_COLD_FEET"},
                                     {"consume_item_key", "FRESH_WATER"}}});
  std::string offer = player.newId();
  game.say("story_item_offer", with(girl, {{"offer_id", offer}, {"options", options}}));
  game.hear("story_item_choice", {{"offer_id", offer}, {"selection", 0}});
  game.say("story_item_offer_state", with(girl, {{"offer_id", offer}, {"accepted", false}, {"reason", "declined"}}));
  player.awaitNod();

  offer = player.newId();
  game.say("story_item_offer", with(girl, {{"offer_id", offer}, {"options", options}}));
  game.hear("story_item_choice", {{"offer_id", offer}, {"selection", 1}});
  // The last bottle is gone, so the entry is erased, in line with the remaining_amount of 0 below.
  // prompts puts exactly one in the bag.
  player.items.erase("FRESH_WATER");
  player.items["TM_COLD_FEET"] = 1;
  // Raised before player.story() is called for the message, so that the story sent there is the
  // one after the trade.
  player.storyRevision++;
  game.say("story_item_state", {{"operation_id", offer},
                                {"action_id", "trade_fresh_water"},
                                {"object_id", "TESSOCH_STORE_ROOF_obj_2"},
                                {"applied", true},
                                {"source_kind", "npc_gift"},
                                {"item_key", "TM_COLD_FEET"},
                                {"item_number", 5},
                                {"remaining_amount", 1},
                                {"consumed_items", Json::array({{{"item_key", "FRESH_WATER"},
                                                                 {"item_number", 6},
                                                                 {"requested_amount", 1},
                                                                 {"consumed_amount", 1},
                                                                 {"remaining_amount", 0}}})},
                                {"story", player.story()}});
  player.awaitNod();
}

// Shows a paid admission that the server reports without an offer, then an entry to the park and
// an exit from it, both of which the game has to accept.
void tickets(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  player.appear("BRACKWELL_MUSEUM", 11, 5, "up");
  // Money, revision and flag all change before the message, which takes both the money and the
  // story from the record. The 50 here must match money_cost and, with its sign turned,
  // money_delta.
  player.money -= 50;
  player.storyRevision++;
  player.flags["EVENT_MUSEUM_TICKET_BOUGHT"] = true;
  game.say("story_action_state", {{"operation_id", player.newId()},
                                  {"action_id", "museum_admission"},
                                  {"source_id", "BRACKWELL_MUSEUM_obj_1"},
                                  {"map_id", "BRACKWELL_MUSEUM"},
                                  {"applied", true},
                                  {"presentation_key", "museum_ticket"},
                                  {"consumed_items", Json::array()},
                                  {"money_cost", 50},
                                  {"money_delta", -50},
                                  {"money", player.money},
                                  {"story", player.story()}});
  player.awaitNod();

  player.appear("PARK_GATE", 3, 3, "up");
  // Runs one offer to its end, accepted. The offer shows the same fee, balls and steps for either
  // kind, and the arguments describe only the state afterwards. Whether the visit is active
  // follows from the balls: 30 on entry gives true, 0 on exit gives false.
  const auto ask = [&](const char* kind, int balls, int steps, const char* reason) {
    const std::string offer = player.newId();
    game.say("safari_offer", {{"offer_id", offer}, {"offer_kind", kind}, {"fee", 500}, {"balls", 30}, {"steps", 500}});
    game.hear("safari_choice", {{"offer_id", offer}, {"accept", true}});
    game.say("safari_state", {{"operation_id", offer},
                              {"active", balls > 0},
                              {"balls_remaining", balls},
                              {"steps_remaining", steps},
                              {"reason", reason}});
    player.awaitNod();
  };
  ask("entry", 30, 500, "admitted");
  ask("exit", 0, 0, "left_early");
}

void nickname(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  player.appear("NAME_RATERS_HOUSE", 5, 5, "up");
  const Json rater{{"map_id", "NAME_RATERS_HOUSE"}, {"source_id", "NAME_RATERS_HOUSE_obj_1"}};
  const std::string offer = player.newId();
  game.say("name_rater_offer", with(rater, {{"offer_id", offer}}));
  // The name is the game's to choose, so a placeholder stands in for it. The same object serves as
  // the expected request and as part of the answer.
  const Json wish{{"operation_id", offer}, {"offer_id", offer}, {"kirvane_id", 101}, {"nickname", "$nickname"}};
  game.hear("kirvane_rename", wish);
  // Has to come after the request is heard, since only then is there a name to fill in. The new
  // name and revision are in the record before partyEntries is read for the answer, whose
  // runtime_revision must be the same 2.
  player.party[0]["gen1"]["nickname"] = game.filled("$nickname");
  player.party[0]["runtime_revision"] = 2;
  game.say("kirvane_rename_state", with(with(rater, wish), {{"accepted", true},
                                                            {"applied", true},
                                                            {"reason", "applied"},
                                                            {"previous_revision", 1},
                                                            {"runtime_revision", 2},
                                                            {"party", player.partyEntries()}}));
  player.awaitNod();
}

}  // namespace

// Sets up what the scenes rely on before the player is admitted: the monster with id 101, which
// nickname renames, and the bottle that drinks trades away. The nod after the admission has to be
// taken first, or the waits in notices would be one behind.
void prompts(ServedPlayer& player) {
  player.party = {ServedPlayer::monster(101, 4, 5, 20, {{1, 32}, {10, 18}})};
  player.items["FRESH_WATER"] = 1;
  player.admit();
  player.awaitNod();
  notices(player);
  gym(player);
  gameCorner(player);
  drinks(player);
  tickets(player);
  nickname(player);
}

}  // namespace kirvane::sessions
