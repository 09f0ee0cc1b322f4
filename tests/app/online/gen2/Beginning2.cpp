/*
 * Plays the server for a new game: choosing a starter, walking out of town, picking up an item and
 * winning a first wild battle. beginning admits the player without a party, and giveStarter fills
 * it from the choice that the game sends. Later scenes build on that party and on the profile
 * revision, which moves on as changes are told. Each change is made in ServedPlayer2 and told as a
 * profile before the message that confirms it.
 */
#include "app/online/gen2/Sessions2.h"
#include "support/peers/Encounter2.h"

namespace kirvane {

using Json = GatewayPeer::Json;

static void offerStarters(ServedPlayer2& player) {
  player.awaitPress();
  player.open("starter_choice", "ferrands_lab_starters",
              {{"species_ids", {152, 155, 158}}, {"suggested_species_id", 158}});
}

// The second time at the table.
static void giveStarter(ServedPlayer2& player) {
  // The first offer is closed without a choice, so the claim comes from the second talk and must
  // carry interaction_seq 2.
  constexpr int TARNLET = 158;
  GatewayPeer& game = player.game;
  offerStarters(player);
  player.awaitClose();
  offerStarters(player);
  // The game makes up the operation id, so a placeholder takes it. The heard message is kept
  // because the starter record needs that id as its choice_id.
  const Json claim =
      game.hear("starter_choice", {{"operation_id", "$claim"}, {"interaction_seq", 2}, {"species_id", TARNLET}});

  player.party = {ServedPlayer2::monster(101, TARNLET, 5, 19, {{1, 32}, {5, 28}})};
  player.starter = {
      {"choice_id", claim["operation_id"]}, {"species_id", TARNLET}, {"pending_delivery", false}, {"kirvane_id", 101}};
  player.seen = player.caught = {TARNLET};
  // Comes after party, starter and caught list are complete, and before the confirmation, which
  // quotes the player's revision.
  player.tellProfile();
  game.say("starter_choice_state", {{"operation_id", "$claim"},
                                    {"interaction_seq", 2},
                                    {"species_id", TARNLET},
                                    {"kirvane_id", 101},
                                    {"applied", true},
                                    {"idempotent", false},
                                    {"starter_required", false},
                                    {"prologue", {{"state", "complete"}}},
                                    {"profile_revision", player.revision},
                                    {"reason", "applied"}});
  player.closes();
}

static void pickUpPotion(ServedPlayer2& player) {
  // The ball lies at x 29 and the player is put at x 28 facing right, so the next press is aimed
  // at it.
  player.objects = {
      {{"object_id", "HERON_WAY_obj_6"}, {"kind", "item_ball"}, {"x", 29}, {"y", 16}, {"sprite_ref", "obj:6"}}};
  player.appear("HERON_WAY", 28, 16, "right");
  player.awaitPress();
  player.items["POTION"]++;
  player.tellProfile();
  // The objects are emptied before changeField, and the message below reads the field's epoch and
  // revision after it. Its expected_revision is one less than the profile reached, which allows
  // for the single tellProfile above; a second one in between would break that.
  player.objects = Json::array();
  player.changeField();
  player.game.say("field_loot_state", {{"contract_version", 1},
                                       {"operation_id", player.newId()},
                                       {"expected_revision", player.reached.profile - 1},
                                       {"source", "visible"},
                                       {"map_id", "HERON_WAY"},
                                       {"field_epoch", player.field()["epoch"]},
                                       {"field_revision", player.fieldRevision},
                                       {"item_key", "POTION"},
                                       {"quantity", 1},
                                       {"applied", true},
                                       {"reason", "applied"},
                                       {"profile_revision", player.reached.profile}});
}

// While the player still reads of the last thing. The game may send many inputs before it has heard of that.
static void meetNibbin(ServedPlayer2& player) {
  constexpr int NIBBIN = 14, INPUTS = 50;
  // Counted from the input held now: with number 7, the battle starts no earlier than number 57.
  const int wanted = player.game.held().number + INPUTS;
  player.game.hold([wanted](const GatewayPeer::Held& held) { return held.number >= wanted; });
  Encounter2 battle(player, "wild", Encounter2::fighter(NIBBIN, 2, 12, 12));
  battle.ask();
  battle.hear("move:BUMP");
  battle.end("win", {Encounter2::text("TARNLET used\nBUMP!")});
}

void sessions2::beginning(ServedPlayer2& player) {
  player.stand("FERRANDS_LAB", 7, 4, "up");
  player.standing = {
      {{"object_id", "FERRANDS_LAB_obj_1"}, {"x", 4}, {"y", 2}, {"facing", "up"}, {"sprite_ref", "obj:1"}},
      {{"object_id", "FERRANDS_LAB_obj_2"}, {"x", 7}, {"y", 7}, {"facing", "left"}, {"sprite_ref", "obj:2"}}};
  player.admit();
  giveStarter(player);

  // These two belong to the lab, so they are removed before the player appears in town.
  player.standing.clear();
  player.appear("FERNWICK_TOWN", 18, 8, "right");
  player.step("right");
  player.stepTo("right", "HERON_WAY", 0, 14, "connection");
  for (const char* way : {"right", "right", "right", "up"}) player.step(way);
  player.read("HERON WAY");
  pickUpPotion(player);
  meetNibbin(player);
  player.step("left");
}

}  // namespace kirvane
