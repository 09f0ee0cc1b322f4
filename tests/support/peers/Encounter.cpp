/*
 * Tells one player the course of a battle as `battle_state` messages, each with a view built anew
 * from the player's party. A script changes the party, the enemy or the active slot and then calls
 * `say`, so the next view shows the change; `hear` takes the commands in between. After anything
 * but a duel, `end` first revises the party and then tells the last boundary with what was
 * settled.
 */
#include "support/peers/Encounter.h"

namespace kirvane {

namespace {

using Json = GatewayPeer::Json;

// `at` throws for a number that isn't listed, so a script with another species needs an entry here
// first. The same goes for the moves.
const std::map<int, const char*> SPECIES{{1, "SPRIGGLE"}, {4, "KINDLET"}, {6, "KINDLUME"},
                                         {7, "RIPPLIN"},  {12, "PECKIT"}, {14, "NIBBIN"}};
const std::map<int, const char*> MOVES{{1, "BUMP"}, {4, "EMBER_PUFF"}, {10, "SAND_TOSS"}, {18, "SWAY"}, {44, "DIG"}};

Json fighter(int species, int level, int hp, int mostHp) {
  return {{"species_id", species},
          {"species_key", SPECIES.at(species)},
          {"name", SPECIES.at(species)},
          {"level", level},
          {"hp", hp},
          {"max_hp", mostHp}};
}

}  // namespace

Json Encounter::opponent(int species, int level, int hp) {
  return fighter(species, level, hp, hp);
}

Encounter::Encounter(ServedPlayer& player, Json enemy, std::string kind, std::string name)
    : player(player),
      game(player.game),
      id(player.newId()),
      kind(std::move(kind)),
      name(std::move(name)),
      enemy(std::move(enemy)) {}

Json Encounter::shown() const {
  Json party = Json::array();
  for (const Json& entry : player.party) {
    const Json& state = entry["gen1"];
    Json member = fighter(state["species_id"], state["level"], state["current_hp"], state["max_hp"]);
    if (state.contains("status")) member["status"] = state["status"];
    member["moves"] = Json::array();
    for (const Json& move : state["moves"])
      member["moves"].push_back({{"slot", member["moves"].size() + 1},
                                 {"move_id", move["move_id"]},
                                 {"key", MOVES.at(move["move_id"])},
                                 {"pp", move["pp"]},
                                 {"disabled", false}});
    // Read before the push, so slots count from 1: with two members in `party`, the third gets 3.
    member["party_slot"] = party.size() + 1;
    party.push_back(member);
  }
  return party;
}

void Encounter::say(const std::string& boundary, const Json& members, const Json& changes) {
  const bool isDuel = kind == "link";
  const Json party = shown();
  Json view{{"revision", ++revision}, {"boundary", boundary},       {"battle_kind", kind},         {"pvp", isDuel},
            {"safari", false},        {"items_allowed", !isDuel},   {"player", party[active - 1]}, {"enemy", enemy},
            {"party", party},         {"active_party_slot", active}};
  // The slot belongs to the entries of "party"; the copy shown as the player goes without it.
  view["player"].erase("party_slot");
  if (!name.empty()) view["opponent_name"] = name;
  if (!isDuel) view["evolution_history"] = evolutions;
  // Merged last, so that a boundary can replace any default above.
  view.update(changes);
  Json state{{"encounter_id", id}, {"kind", boundary}, {"pvp", isDuel}, {"view", view}};
  state.update(members);
  game.say("battle_state", state);
}

void Encounter::hear(const Json& command) {
  game.hear("battle_command", {{"encounter_id", id}, {"command", command}});
}

void Encounter::end(const std::string& result, const Json& members, const Json& caught) {
  Json settled = Json::object();
  if (kind != "link") {
    for (Json& entry : player.party) ServedPlayer::revise(entry);
    // Added after the loop, so the newcomer isn't revised, but before `partyEntries`, so it is
    // told.
    if (!caught.is_null()) player.party.push_back(caught);
    settled = {{"money", player.money}, {"party", player.partyEntries()}, {"voskdex", player.catalogue()}};
  }
  settled.update(members);
  say("complete", settled, {{"result", result}});
}

}  // namespace kirvane
