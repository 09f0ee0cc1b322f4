/*
 * Plays the server's side of a new player's beginning: a partner is offered in the lab, declined,
 * offered again and taken, and then the player walks out into town and over its edge. What the
 * client has to send is given by hear and what it is told by say, so the order of the calls is the
 * script. The player object holds the server's state and is changed before the message that
 * reports it.
 */
#include "app/online/Sessions.h"
#include "support/peers/ServedPlayer.h"

namespace kirvane::sessions {

using Json = GatewayPeer::Json;

// With MIRA, who walks past with her own partner behind her.
static void meetMira(ServedPlayer& player) {
  player.others.push_back({{"player_id", 9},
                           {"player_name", "MIRA"},
                           {"x", 14},
                           {"y", 13},
                           {"facing", "left"},
                           {"mode", "world"},
                           {"zone_id", "WISKET_TOWN"}});
  // The partner isn't part of MIRA's own entry. It is tied to her by player_id 9.
  player.more = {{"followers", Json::array({{{"player_id", 9}, {"species_id", 7}}})}};
}

void beginning(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  player.starter = 0;
  player.items = Json::object();
  player.flags = {{"EVENT_ESCORTED_TO_LAB", true}, {"EVENT_LAB_ARRIVAL_SEEN", true}, {"EVENT_STARTERS_OFFERED", true}};
  player.stand("TOBRINS_LAB", 6, 4, "up");
  player.redirect("home-2");

  player.awaitPress();
  const Json ball{{"action_id", "choose_kindlet"},
                  {"source_id", "TOBRINS_LAB_obj_2"},
                  {"map_id", "TOBRINS_LAB"},
                  {"species_id", 4},
                  {"level", 5}};
  std::string offer = player.newId();
  game.say("story_kirvane_offer", with(ball, {{"offer_id", offer}, {"money_cost", 0}}));
  game.hear("story_kirvane_choice", {{"offer_id", offer}, {"accept", false}});
  game.say("story_kirvane_offer_state",
           with(ball, {{"offer_id", offer}, {"accepted", false}, {"reason", "declined"}, {"money_cost", 0}}));

  player.awaitPress();
  // Declining has closed the first offer, so the second gets a new id, and the answer has to carry
  // that one.
  offer = player.newId();
  game.say("story_kirvane_offer", with(ball, {{"offer_id", offer}, {"money_cost", 0}}));
  game.hear("story_kirvane_choice", {{"offer_id", offer}, {"accept", true}});
  // The party, story and flags change before the state is sent, because partyEntries() and story()
  // are read as the message is built. The offer's id comes back in it as operation_id.
  player.party = {ServedPlayer::monster(101, 4, 5, 20, {{1, 32}, {10, 18}})};
  player.starter = 4;
  player.storyRevision++;
  player.flags["EVENT_HAS_PARTNER"] = true;
  player.visibility["TOBRINS_LAB_obj_2"] = false;
  game.say("story_kirvane_state", with(ball, {{"operation_id", offer},
                                              {"applied", true},
                                              {"delivered", true},
                                              {"consumed_items", Json::array()},
                                              {"party", player.partyEntries()},
                                              {"storage", Json::array()},
                                              {"story", player.story()},
                                              {"starter_species_id", 4},
                                              {"kirvane_entry", player.partyEntries()[0]}}));

  // To the door and through it.
  player.step("down");
  player.appear("TOBRINS_LAB", 5, 10, "down");
  // This step isn't finished in the lab: the player next appears in town at 12, 12.
  player.beginStep("down");
  game.hold("");
  meetMira(player);
  player.appear("WISKET_TOWN", 12, 12, "down");
  player.step("down");

  // North over the town's edge, where another shard takes over.
  player.others.clear();
  player.more = Json::object();
  player.appear("WISKET_TOWN", 10, 0, "up");
  player.beginStep("up");
  game.hold("");
  // The step off row 0 ends on row 27 of the next map, in the same column 10. handoff_pending
  // announces the change, and handOff follows it.
  player.commitStep("CRESS_LANE", 10, 27, {{"handoff_pending", true}});
  player.handOff("lane-1");
  player.step("up");
}

}  // namespace kirvane::sessions
