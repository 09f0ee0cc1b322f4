/*
 * Plays the league's last battle, its win and the way home from the hall. The league record is at
 * stage 4 before the battle, at revision 2 with awaiting_hall set after it, and at revision 3 with
 * that cleared.
 */
#include "app/online/Sessions.h"
#include "support/peers/Encounter.h"

namespace kirvane::sessions {

using Json = GatewayPeer::Json;

void championship(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  player.party = {ServedPlayer::monster(101, 6, 50, 164, {{1, 32}, {4, 24}})};
  player.seen = player.caught = {4, 6};
  player.league["stage"] = 4;
  player.stand("CHAMPIONS_ROOM", 4, 4, "up");
  player.admit();
  player.awaitNod();

  Encounter last(player, Encounter::opponent(7, 50, 150), "trainer", "TULM");
  last.say("command");
  last.hear({{"kind", "move"}, {"slot", 2}});
  last.enemy["hp"] = 0;
  // League and place are set before last.end, whose message carries both.
  player.league = {{"revision", 2}, {"stage", 0}, {"completion_count", 1}, {"awaiting_hall", true}};
  player.visited.push_back("HALL_OF_FAME");
  player.stand("HALL_OF_FAME", 4, 7, "up");
  last.end("win", {{"messages", {"TULM was\ndefeated!"}}, {"league", player.league}, {"location", player.location()}});
  player.appear("HALL_OF_FAME", 4, 7, "up");

  // awaiting_hall stays set until the client reports the hall as done, and the way home comes
  // after that.
  game.hear("league_hall_complete");
  player.league["awaiting_hall"] = false;
  player.league["revision"] = 3;
  player.appear("WISKET_TOWN", 5, 6, "down");
  game.say("league_state", {{"league", player.league},
                            {"story", player.story()},
                            {"location", {{"zone_id", "WISKET_TOWN"}, {"x", 5}, {"y", 6}, {"facing", "down"}}}});
  player.step("down");
}

}  // namespace kirvane::sessions
