/*
 * Plays the server where other players matter: challenges and a duel, a duel to watch, a crowd in
 * town, and a champion's way home. company, crowd and homecoming are separate sessions that each
 * start from beVeteran and set up their surroundings before admitting the player. Within company
 * the order counts, as the declined challenge comes before the one that leads to a duel, and the
 * watched duel replaces the neighbours of the first part. Messages about one challenge or duel are
 * tied together by an id made once and repeated.
 */
#include "app/online/gen2/Sessions2.h"
#include "support/peers/Encounter2.h"

namespace kirvane {

using Json = GatewayPeer::Json;

constexpr int MIRA = 9, TOMA = 10, MIRAS_MON = 12, TOMAS_MON = 14;

// Describes another player in FERNWICK_TOWN. With a duel id the player is in battle and carries
// that id as encounter_id; without one the mode is world and the key is left out.
static Json neighbour(int id, const char* name, int x, const std::string& duel = "") {
  Json player{{"player_id", id},
              {"zone_id", "FERNWICK_TOWN"},
              {"x", x},
              {"y", 8},
              {"facing", "left"},
              {"mode", duel.empty() ? "world" : "battle"},
              {"ack_seq", 0},
              {"travel_mode", "walk"},
              {"movement", false},
              {"player_name", name}};
  if (!duel.empty()) player["encounter_id"] = duel;
  return player;
}

static void fightMira(ServedPlayer2& player) {
  const std::string challenge = player.newId();
  player.game.say("pvp_challenge", {{"challenge_id", challenge},
                                    {"challenger_player_id", MIRA},
                                    {"challenger_name", "MIRA"},
                                    {"expires_in_ms", 60000},
                                    {"items_allowed", false},
                                    {"battle_style", "legacy"}});
  player.game.hear("pvp_response", {{"challenge_id", challenge}, {"accept", true}, {"battle_style", "legacy"}});
  // The trainer's id is "player:" followed by the player id, here 9 for MIRA.
  Encounter2 duel(player, "pvp", Encounter2::fighter(MIRAS_MON, 4, 17, 17),
                  Encounter2::trainer("player:9", "BOY", "MIRA"));
  duel.ask();
  duel.hear("move:BUMP");
  // The move is in, but the duel goes on only after a spell of waiting, during which there is
  // nothing to choose.
  duel.askOf("wait", Json::array());
  // Set before the end is built, because the HP event reads duel.enemy and has to show 0.
  duel.enemy["hp"] = 0;
  duel.end("win", {Encounter2::text("TARNLET used\nBUMP!"), Encounter2::hp("enemy", duel.enemy)});
}

// Builds one state of a duel between MIRA as host and TOMA as guest. A result of false means that
// it is still going on; anything else makes it complete and changes the text. "win" is the host's
// result, as the text then names MIRA.
static Json watched(const std::string& duel, int revision, int hp, const Json& result) {
  const auto side = [](const char* id, const char* name, int species, int left) {
    return Json{{"trainer", Encounter2::trainer(id, "BOY", name)},
                {"active_kirvane", Encounter2::fighter(species, 4, left, 17)}};
  };
  Json state{{"encounter_id", duel},
             {"encounter_kind", "pvp"},
             {"revision", revision},
             {"kind", result == false ? "active" : "complete"},
             {"host", side("player:9", "MIRA", MIRAS_MON, 17)},
             {"guest", side("player:10", "TOMA", TOMAS_MON, hp)},
             {"events", Json::array({Encounter2::text(result == false ? "NIBBIN used\nBUMP!" : "MIRA has won!")})},
             {"result", result}};
  // Marks the first state a watcher gets. The 4 is the revision that watchADuel sends first, so
  // change them together.
  if (revision == 4) state["initial"] = true;
  return state;
}

// The first request comes too late.
static void watchADuel(ServedPlayer2& player) {
  const std::string duel = player.newId();
  // Both are in place with the duel's id before the player appears, so the game can name that duel
  // in its request.
  player.others = {neighbour(MIRA, "MIRA", 14, duel), neighbour(TOMA, "TOMA", 15, duel)};
  player.appear("FERNWICK_TOWN", 12, 8, "right");
  player.game.hear("pvp_spectate_join", {{"encounter_id", duel}});
  // The refusal leaves the duel as it is, and the game is expected to ask once more with the same
  // id.
  player.game.say("pvp_spectate_rejected", {{"encounter_id", duel}, {"reason", "full"}});
  player.game.hear("pvp_spectate_join", {{"encounter_id", duel}});
  player.game.say("pvp_spectate_state", watched(duel, 4, 9, false));
  player.game.say("pvp_spectate_state", watched(duel, 5, 0, "win"));
  player.game.hear("pvp_spectate_leave", {{"encounter_id", duel}});
}

constexpr int CROWD = 99, NEWS_OF_SECONDS = 250;

void sessions2::crowd(ServedPlayer2& player) {
  player.beVeteran();
  for (int other = 1; other <= CROWD; other++) {
    Json stranger = neighbour(100 + other, "MIRA", other % 20);
    // Gives each stranger a separate tile in rows of twenty: number 1 stands at (1, 1), number 20
    // at (0, 2) and number 99 at (19, 5).
    stranger["y"] = 1 + other / 20;
    player.others.push_back(stranger);
  }
  player.admit();
  // Sent one after another without hearing anything in between. The step afterwards shows that the
  // game still takes part.
  for (int news = 0; news < NEWS_OF_SECONDS; news++) player.publish();
  player.step("right");
}

void sessions2::company(ServedPlayer2& player) {
  player.beVeteran();
  player.others = {neighbour(MIRA, "MIRA", 14)};
  player.followers = {{{"player_id", MIRA}, {"species_id", MIRAS_MON}}};
  player.admit();
  // This challenge comes from the game and is declined. The duel itself starts from MIRA's own
  // challenge in fightMira.
  player.game.hear("pvp_challenge", {{"target_player_id", MIRA}, {"battle_style", "legacy"}});
  const std::string challenge = player.newId();
  player.game.say("pvp_challenge_state", {{"status", "sent"},
                                          {"challenge_id", challenge},
                                          {"target_player_id", MIRA},
                                          {"target_name", "MIRA"},
                                          {"expires_in_ms", 60000},
                                          {"battle_style", "legacy"}});
  player.game.say("pvp_challenge_state", {{"status", "declined"}, {"challenge_id", challenge}});
  player.awaitPress();
  fightMira(player);
  player.followers.clear();
  watchADuel(player);
  player.step("down");
}

// Whoever has won the league is brought home, at the third asking.
void sessions2::homecoming(ServedPlayer2& player) {
  player.beVeteran();
  player.flags = {{"EVENT_BEAT_LEAGUE", true}, {"ENGINE_CREDITS_SEEN", true}};
  player.stand("HALL_OF_FAME", 4, 4, "up");
  player.admit();
  // Hears one request for the way home and answers it under the same operation id. The first
  // refusal is followed by the same placeholder, so the same operation is asked for again; after
  // "busy" a new placeholder takes the next one.
  const auto answer = [&](const char* request, const char* reason) {
    player.game.hear("home_recovery", {{"operation_id", request}});
    player.game.say("home_recovery_state",
                    {{"operation_id", request}, {"applied", reason == std::string("applied")}, {"reason", reason}});
  };
  answer("$first", "backend_unavailable");
  answer("$first", "busy");
  answer("$second", "applied");
  // The player is moved only after the request has been applied. Both refusals leave the place
  // unchanged.
  player.stand("FERNWICK_TOWN", 5, 6, "down");
  player.changeField();
  player.step("down");
}

}  // namespace kirvane
