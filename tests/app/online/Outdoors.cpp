/*
 * Plays the server through a walk outdoors: a wild battle that ends in a capture, two poisoned
 * steps and a heal. outdoors sets up the party and the place before it admits the player, then
 * runs the scenes in turn on one ServedPlayer, so each scene starts from what the last one left.
 * The battle leaves the poison and the 17 HP that the walk lowers to 16 and the nurse restores.
 * Scenes change the player's record first and then send the message that tells of it.
 */
#include "app/online/Sessions.h"
#include "support/peers/Encounter.h"

namespace kirvane::sessions {

using Json = GatewayPeer::Json;

constexpr int BUMP = 1, SAND_TOSS = 10, NIBBIN = 14;

// Presentation rows.
static Json text(int message) {
  return {1, message};
}
static Json hit(const char* move, int attacker) {
  // Side 0 is the player and side 1 the wild monster, so 1 - attacker is the target.
  return {2, move, attacker, 1 - attacker, attacker == 0 ? 1 : 4, 0, false};
}
static Json drain(int side, int hp) {
  return {3, side, hp};
}
static Json thrown(int shakes) {
  return {2, "TOSS_ANIM", 0, 1, 0, shakes, "VOSK_BALL"};
}

static void catchANibbin(ServedPlayer& player) {
  player.publishOwn({{"mode", "encounter"}});
  Encounter battle(player, Encounter::opponent(NIBBIN, 2, 14));
  battle.say("command",
             {{"messages", Json::array()}, {"presentation_version", 1}, {"presentation_events", Json::array()}});
  battle.hear({{"kind", "move"}, {"slot", 1}});
  // These values have to agree with the rows sent below: drain(1, 5) and drain(0, 17) repeat the
  // HP, and one use of BUMP leaves 31 of its 32 PP.
  battle.enemy["hp"] = 5;
  player.party[0]["gen1"]["current_hp"] = 17;
  player.party[0]["gen1"]["status"] = "PSN";
  player.party[0]["gen1"]["moves"][0]["pp"] = 31;
  battle.say("command",
             {{"messages", {"KINDLET used\nBUMP!", "Wild NIBBIN\nused NIP!"}},
              {"presentation_version", 1},
              {"presentation_events", {text(1), hit("BUMP", 0), drain(1, 5), text(2), hit("BUMP", 1), drain(0, 17)}}});

  battle.hear({{"kind", "ball"}, {"item_key", "VOSK_BALL"}});
  // The item_balance in the end message repeats this count by hand, so change both together.
  player.items["VOSK_BALL"] = 4;
  player.seen = player.caught = {4, NIBBIN};
  battle.end("caught",
             {{"messages", {"OXA threw a\nVOSK BALL!", "All right! NIBBIN\nwas caught!"}},
              {"presentation_version", 1},
              {"presentation_events", {text(1), thrown(3), text(2)}},
              {"item_balance", {{"item_key", "VOSK_BALL"}, {"amount", 4}}}},
             ServedPlayer::monster(102, NIBBIN, 2, 14, {{BUMP, 32}}));
  player.game.say("roster_state",
                  {{"reason", "capture"}, {"party", player.partyEntries()}, {"storage", Json::array()}});
  player.publishOwn({{"mode", "world"}});
}

// Poison bites on each fourth step.
static void walkPoisoned(ServedPlayer& player) {
  player.beginStep("left");
  player.game.hold("");
  player.commitStep();
  player.beginStep("left");
  player.game.hold("");
  // The bite belongs to the second step: HP drops from 17 to 16 before its commit, which carries
  // the reason.
  player.party[0]["gen1"]["current_hp"] = 16;
  ServedPlayer::revise(player.party[0]);
  player.commitStep({{"reason", "damaged"}});
}

static void seeTheNurse(ServedPlayer& player) {
  player.appear("SORVALE_VOSKCENTER", 7, 3, "up");
  player.awaitPress();
  Json& hurt = player.party[0];
  hurt["gen1"]["current_hp"] = hurt["gen1"]["max_hp"];
  hurt["gen1"]["moves"][0]["pp"] = 32;
  // The key is removed, not set to an empty status.
  hurt["gen1"].erase("status");
  ServedPlayer::revise(hurt);
  player.lastHeal = {{"zone_id", "SORVALE_CITY"}, {"x", 13}, {"y", 14}, {"facing", "down"}};
  player.game.say("heal_state", {{"operation_id", player.newId()},
                                 {"map_id", "SORVALE_VOSKCENTER"},
                                 {"source_id", "SORVALE_VOSKCENTER_obj_1"},
                                 {"applied", true},
                                 {"healed_count", 1},
                                 {"party", player.partyEntries()},
                                 {"location", player.location()}});
  player.publish();
}

void outdoors(ServedPlayer& player) {
  player.party = {ServedPlayer::monster(101, 4, 5, 20, {{BUMP, 32}, {SAND_TOSS, 18}})};
  player.seen = player.caught = {4};
  player.poisonSteps = 2;
  player.stand("CRESS_LANE", 14, 20, "left");
  player.admit();
  player.step("left");
  catchANibbin(player);
  walkPoisoned(player);
  seeTheNurse(player);
  player.step("down");
}

}  // namespace kirvane::sessions
