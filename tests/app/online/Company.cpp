/*
 * Plays the server's side of a player among others: a challenge that is declined, a duel fought, a
 * duel watched and, as a session of its own, a crowded town. Each challenge or duel gets a fresh
 * id that its messages repeat. company runs its parts in order on one player, so the duel puts the
 * party back before the next part begins.
 */
#include "app/online/Sessions.h"
#include "support/peers/Encounter.h"

namespace kirvane::sessions {

using Json = GatewayPeer::Json;

constexpr int MIRA = 9, TOMA = 10, PECKIT = 12;

static Json neighbour(int id, const char* name, int x, int y, const char* mode = "world") {
  return {{"player_id", id}, {"player_name", name}, {"x", x}, {"y", y}, {"facing", "left"}, {"mode", mode}};
}

// MIRA asks for it. The first of the player's two monsters faints, and the player picks the next.
static void fightMira(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  const std::string challenge = player.newId();
  game.say("pvp_challenge", {{"challenge_id", challenge},
                             {"challenger_player_id", MIRA},
                             {"challenger_name", "MIRA"},
                             {"expires_in_ms", 30000},
                             {"items_allowed", false},
                             {"battle_style", "legacy"}});
  game.hear("pvp_response", {{"challenge_id", challenge}, {"accept", true}, {"battle_style", "legacy"}});

  const std::vector<Json> before = player.party;  // a duel leaves no mark
  Encounter duel(player, Encounter::opponent(PECKIT, 4, 17), "link", "MIRA");
  duel.say("command");
  duel.hear({{"kind", "move"}, {"slot", 1}});
  // This doesn't undo the move. The client isn't asked for it again, and the duel goes on with the
  // next message.
  game.say("battle_rejected", {{"encounter_id", duel.id}, {"reason", "waiting_for_opponent"}});
  player.party[0]["gen1"]["current_hp"] = 0;
  duel.say("replacement", {{"messages", {"PECKIT used\nBUMP!", "KINDLET\nfainted!"}}},
           {{"awaiting_replacement", true}});
  duel.hear({{"kind", "switch"}, {"party_slot", 2}});
  // Slots count from one, so 2 is the second monster, 102. The server's side follows once the
  // client's choice has been heard.
  duel.active = 2;
  duel.say("command", {{"messages", {"Go! NIBBIN!"}}});
  duel.hear({{"kind", "move"}, {"slot", 1}});
  duel.enemy["hp"] = 0;
  duel.end("win", {{"messages", {"NIBBIN used\nBUMP!", "PECKIT\nfainted!"}}});
  // The first monster's HP was set to 0 for the duel and has to come back.
  player.party = before;
}

// One state of a watched duel. The turn runs one behind the revision, so revision 4 is turn 3. An
// hp of 0 for the enemy also adds the result, a win for the side given as player.
static Json watched(const std::string& encounter, int revision, const char* boundary, int hp) {
  Json view{{"revision", revision},
            {"boundary", boundary},
            {"turn", revision - 1},
            {"battle_kind", "link"},
            {"pvp", true},
            {"items_allowed", false},
            {"spectator", true},
            {"safari", false},
            {"party", Json::array()},
            {"host_name", "MIRA"},
            {"guest_name", "TOMA"},
            {"player", Encounter::opponent(PECKIT, 4, 17)},
            {"enemy", Encounter::opponent(14, 2, 14)}};
  view["enemy"]["hp"] = hp;
  if (hp == 0) view["result"] = "win";
  return {{"encounter_id", encounter}, {"kind", boundary}, {"view", view}, {"messages", Json::array()}};
}

// The first request comes too late.
static void watchADuel(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  const std::string duel = player.newId();
  player.others = {neighbour(MIRA, "MIRA", 14, 13, "encounter"), neighbour(TOMA, "TOMA", 15, 13, "encounter")};
  // Both carry the id of the same duel, which is how the client knows what to name in its request
  // to watch.
  for (Json& other : player.others) other["encounter_id"] = duel;
  player.appear("WISKET_TOWN", 12, 13, "right");

  game.hear("pvp_spectate_join", {{"encounter_id", duel}});
  game.say("pvp_spectate_rejected", {{"encounter_id", duel}, {"reason", "full"}});
  // Being refused as full leaves the client free to ask for the same duel again.
  game.hear("pvp_spectate_join", {{"encounter_id", duel}});
  Json first = watched(duel, 4, "command", 9);
  first["initial"] = true;
  game.say("pvp_spectate_state", first);
  // This state completes the duel, and the client then has to leave of its own accord.
  game.say("pvp_spectate_state", watched(duel, 5, "complete", 0));
  game.hear("pvp_spectate_leave", {{"encounter_id", duel}});
}

constexpr int CROWD = 99, NEWS_OF_SECONDS = 250;

void crowd(ServedPlayer& player) {
  player.party = {ServedPlayer::monster(101, 4, 5, 20, {{1, 32}, {10, 18}})};
  // Spreads the crowd over columns 0 to 19 with no two on one cell: the first stands at 1, 1, the
  // twentieth at 0, 2 and the last at 19, 5.
  for (int other = 1; other <= CROWD; other++)
    player.others.push_back(neighbour(100 + other, "MIRA", other % 20, 1 + other / 20));
  player.admit();
  // Repeats the same place 250 times amid the whole crowd. The step afterwards shows that the
  // client still follows.
  for (int news = 0; news < NEWS_OF_SECONDS; news++) player.appear("WISKET_TOWN", 12, 13, "down");
  player.step("down");
}

void company(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  // Two monsters are needed, since the first faints in the duel and the second has to replace it.
  player.party = {ServedPlayer::monster(101, 4, 5, 20, {{1, 32}, {10, 18}}),
                  ServedPlayer::monster(102, 14, 2, 14, {{1, 32}})};
  player.others = {neighbour(MIRA, "MIRA", 14, 13)};
  player.admit();

  game.hear("pvp_challenge", {{"target_player_id", MIRA}, {"battle_style", "experimental"}});
  // The id is made after the client's request, which names just the target and the style. The
  // server's two answers share it.
  const std::string challenge = player.newId();
  game.say("pvp_challenge_state", {{"status", "sent"}, {"challenge_id", challenge}, {"expires_in_ms", 30000}});
  game.say("pvp_challenge_state", {{"status", "declined"}, {"challenge_id", challenge}});
  player.awaitNod();
  fightMira(player);
  watchADuel(player);
  player.step("down");
}

}  // namespace kirvane::sessions
