/*
 * Plays the server's side of three field moves in a row: cutting, fishing and flying. Each move
 * puts an offer into player.intents, lets the game see it, hears the request that names it through
 * hearIntent, and answers through apply. The order matters because hearIntent expects the map and
 * the revision from before the move, while apply raises the revision and sends the field as it
 * then stands.
 */
#include "app/online/gen2/Sessions2.h"
#include "support/peers/Encounter2.h"

namespace kirvane {

using Json = GatewayPeer::Json;

// What can be done where the player stands. `who` is false for an item.
static Json offer(ServedPlayer2& player, const std::string& action, const Json& who, const Json& target = false) {
  return {{"intent_id", player.newId()}, {"action", action}, {"kirvane_id", who},
          {"target_ref", target},        {"enabled", true},  {"reason", "available"}};
}

static Json hearIntent(ServedPlayer2& player, const Json& intent) {
  return player.game.hear("field_intent", {{"contract_version", 1},
                                           {"operation_id", "$" + player.newId()},
                                           {"expected_epoch", player.field()["epoch"]},
                                           {"expected_revision", player.fieldRevision},
                                           {"expected_map_id", player.zone},
                                           {"intent_id", intent["intent_id"]}});
}

// Nothing more is offered until the script says so.
static void apply(ServedPlayer2& player, const Json& request, const Json& intent, bool encounter = false) {
  // Both changes come before player.field() is read for the reply. Callers put edits or a new
  // place into the player before they call, for the same reason.
  player.intents = Json::array();
  player.fieldRevision++;
  player.game.say("field_result", {{"contract_version", 1},
                                   {"operation_id", request["operation_id"]},
                                   {"action", intent["action"]},
                                   {"applied", true},
                                   {"reason", "applied"},
                                   {"encounter_pending", encounter},
                                   {"outcome", false},
                                   {"server_tick", player.tick},
                                   {"field", player.field()}});
}

// A sapling across the way, over whose place one walks afterwards.
static void cut(ServedPlayer2& player) {
  const Json intent = offer(player, "cut", 101);
  player.intents = Json::array({intent});
  player.stand("ALDER_WOOD", 5, 17, "right");
  player.admit();
  const Json request = hearIntent(player, intent);
  // Set between request and reply. The step right from 5,17 leads to 6,17, and half of each
  // number, rounded down, gives block 3,8.
  player.edits = Json::array({{{"field_id", "cut:003:008"},
                               {"kind", "cut"},
                               {"block_x", 3},
                               {"block_y", 8},
                               {"replacement_ref", "block:02"}}});
  apply(player, request, intent);
  player.publish();
  player.step("right");
}

static void fish(ServedPlayer2& player) {
  constexpr int FINNOCK = 60;
  const Json intent = offer(player, "old_rod", false);
  // Drops the cut made on the map before, as the player now appears on another one.
  player.edits = Json::array();
  player.intents = Json::array({intent});
  player.appear("FERNWICK_TOWN", 4, 11, "down");
  apply(player, hearIntent(player, intent), intent, true);
  Encounter2 battle(player, "wild", Encounter2::fighter(FINNOCK, 5, 17, 17));
  battle.ask();
  battle.hear("run");
  battle.end("run", {Encounter2::text("Got away safely!")});
}

static void fly(ServedPlayer2& player) {
  const Json intent = offer(player, "fly", 101, "flypoint:51");
  player.intents = Json::array({intent});
  player.changeField();
  const Json request = hearIntent(player, intent);
  // Moved once the request is heard, since that must still name the map the player flies from.
  player.stand("ARDMOOR_CITY", 5, 12, "down");
  apply(player, request, intent);
  player.publish();
}

// The order is part of the script: fly changes the field without a call to appear, and so starts
// where fish left the player.
void sessions2::outdoors(ServedPlayer2& player) {
  player.beVeteran();
  player.items = {{"OLD_ROD", 1}};
  cut(player);
  fish(player);
  fly(player);
  player.step("right");
}

}  // namespace kirvane
