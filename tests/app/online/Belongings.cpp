/*
 * Takes one player through item, party and field actions, each a request that the client has to
 * send and the answer it gets. An operation_id such as $potion appears in both, so an answer
 * belongs to its request. The steps share the player and leave party and items changed for the
 * next, so their order matters: toss counts on the potions that heal leaves, and shareStrength on
 * the order that reorder makes.
 */
#include "app/online/Sessions.h"
#include "support/peers/ServedPlayer.h"

namespace kirvane::sessions {

using Json = GatewayPeer::Json;

namespace {

// A potion for the hurt one. The first answer is that nobody knows yet, so the same choice comes again.
void heal(ServedPlayer& player) {
  const Json use{
      {"operation_id", "$potion"}, {"item_key", "POTION"}, {"kirvane_id", 101}, {"move_slot", 0}, {"forget_slot", 0}};
  // Reads the amount left, the patient and the party from the player at the time of the call, so
  // whatever the potion changes has to be set before it. The caller's fields in more are merged
  // into the request's.
  const auto answer = [&](bool applied, int revision, const Json& more) {
    Json& patient = player.party[0];
    player.game.say("field_item_state", with(with(use, more), {{"item_number", 1},
                                                               {"previous_revision", revision},
                                                               {"runtime_revision", patient["runtime_revision"]},
                                                               {"species_id", 4},
                                                               {"level", 5},
                                                               {"applied", applied},
                                                               {"consumed", applied},
                                                               {"remaining_amount", player.amountOf("POTION")},
                                                               {"gen1", patient["gen1"]},
                                                               {"party", player.partyEntries()}}));
  };
  player.game.hear("use_field_item", use);
  answer(false, 1, {{"reason", "backend_unavailable"}, {"effect", Json::object()}});
  // The request comes again under the same $potion, so it is still one operation, and the potion
  // is counted once.
  player.game.hear("use_field_item", use);
  // The patient came in with 8, and 8 + 10 healed makes 18. The new HP and revise both come before
  // answer, which copies the patient's HP and runtime_revision.
  player.party[0]["gen1"]["current_hp"] = 18;
  ServedPlayer::revise(player.party[0]);
  player.items["POTION"] = 2;
  answer(true, 1, {{"effect", {{"healed_hp", 10}}}});
}

void spray(ServedPlayer& player) {
  const Json use{{"operation_id", "$spray"}, {"item_key", "REPEL"}};
  player.game.hear("use_world_item", use);
  // The last one is used up, so its entry is removed and not left at zero. The answer gives the
  // amount as 0.
  player.items.erase("REPEL");
  player.repelSteps = 100;
  player.game.say("world_item_state", with(use, {{"item_number", 2},
                                                 {"applied", true},
                                                 {"consumed", true},
                                                 {"remaining_amount", 0},
                                                 {"repel_steps", 100},
                                                 {"location", player.location()}}));
}

// The server is still busy with something else at first, and doesn't begin.
void toss(ServedPlayer& player) {
  const Json order{{"operation_id", "$toss"}, {"item_key", "POTION"}, {"quantity", 1}};
  // The rejection names no operation. The client asks again, and it is the request known as $toss
  // that gets applied, so the potions go from 2 to 1 and not to 0.
  player.game.hear("discard_item", with(order, {{"operation_id", "$refused"}}));
  player.game.say("request_rejected", {{"reason", "authority_mutation_pending"}});
  player.game.hear("discard_item", order);
  player.items["POTION"] = 1;
  player.game.say("discard_item_state", with(order, {{"applied", true}, {"remaining_amount", 1}}));
}

void reorder(ServedPlayer& player) {
  const Json order{{"operation_id", "$order"}, {"kirvane_id", 101}, {"target_kirvane_id", 102}};
  player.game.hear("party_reorder", order);
  // From here on 102 stands first and 101 second.
  std::swap(player.party[0], player.party[1]);
  player.game.say("party_reorder_state",
                  with(order, {{"applied", true}, {"reason", "applied"}, {"party", player.partyEntries()}}));
}

void lightUp(ServedPlayer& player) {
  // The action asked for is cut, and there is nothing to cut. Nothing about the player changes, so
  // the answer gives the place as it is.
  player.game.hear("field_action", {{"action", "cut"}});
  player.game.say("field_state", {{"seq", 1},
                                  {"action", "cut"},
                                  {"applied", false},
                                  {"reason", "nothing_to_cut"},
                                  {"zone_id", player.zone},
                                  {"x", player.x},
                                  {"y", player.y},
                                  {"surfing", false},
                                  {"on_bike", false},
                                  {"strength_active", false},
                                  {"flash_lit", false}});
}

void shareStrength(ServedPlayer& player) {
  const Json gift{{"operation_id", "$gift"}, {"source_kirvane_id", 102}, {"target_kirvane_id", 101}};
  player.game.hear("vuzedarure", gift);
  // reorder has put 102 first, which makes party[0] the source and party[1] the target named in
  // the request. Without that swap the HP would change on the wrong ones.
  Json &giver = player.party[0], &taker = player.party[1];
  // The giver pays a fifth of its full HP in whole numbers: 164 / 5 = 32. The taker goes from the
  // 18 that heal left it to 20.
  giver["gen1"]["current_hp"] = giver["gen1"]["current_hp"].get<int>() - giver["gen1"]["max_hp"].get<int>() / 5;
  taker["gen1"]["current_hp"] = 20;
  ServedPlayer::revise(giver);
  ServedPlayer::revise(taker);
  player.game.say("vuzedarure_state",
                  with(gift, {{"applied", true}, {"reason", "applied"}, {"party", player.partyEntries()}}));
}

// Home by the menu, since the player has lost the way.
void goHome(ServedPlayer& player) {
  const Json move{{"operation_id", "$home"}, {"move_kind", "home"}};
  player.game.hear("field_move", move);
  // The player is moved first, since location() is read for the answer and has to give the new
  // place.
  player.stand("WISKET_TOWN", 5, 6, "down");
  player.tick++;
  player.game.say("field_move_state",
                  with(move, {{"applied", true}, {"reason", "applied"}, {"location", player.location()}}));
  player.appear("WISKET_TOWN", 5, 6, "down");
}

}  // namespace

void belongings(ServedPlayer& player) {
  player.party = {ServedPlayer::monster(101, 4, 5, 20, {{1, 32}, {10, 18}}),
                  ServedPlayer::monster(102, 6, 50, 164, {{55, 24}, {54, 8}})};
  // Hurt before admit, so the client already knows of the 8 HP when it comes in and heal has
  // somebody to treat.
  player.party[0]["gen1"]["current_hp"] = 8;
  player.items["REPEL"] = 1;
  player.badges = {{"BOULDERBADGE", true}, {"TIDEBADGE", true}};
  player.stand("CRESS_LANE", 14, 10, "down");
  player.admit();
  heal(player);
  spray(player);
  toss(player);
  reorder(player);
  lightUp(player);
  shareStrength(player);
  goHome(player);
  player.step("down");
}

}  // namespace kirvane::sessions
