/*
 * Sends the states of a battle, each built from the player's party, with the choices open to the
 * player. `ask` derives the choices from the active member's moves, the rest of the party and the
 * pack, while `askOf` takes them ready made. The first question also puts the player into battle
 * mode, which `end` undoes once the game has closed the battle. `hear` expects an answer to the
 * current revision, so it has to follow its question.
 */
#include "support/peers/Encounter2.h"

namespace kirvane {

namespace {

using Json = GatewayPeer::Json;

const std::map<int, const char*> SPECIES{{12, "PECKIT"},  {14, "NIBBIN"},   {25, "BRAMBLIT"}, {60, "FINNOCK"},
                                         {152, "FERNYX"}, {155, "EMBLAMB"}, {158, "TARNLET"}};
// With each name goes the most PP of the move, which a choice shows beside what is left.
const std::map<int, std::pair<const char*, int>> MOVES{
    {1, {"BUMP", 32}}, {5, {"SPLATTER", 28}}, {54, {"CUT", 24}}, {55, {"FLY", 12}}};

}  // namespace

Json Encounter2::fighter(int species, int level, int hp, int mostHp) {
  return {{"species_id", species},
          {"species_key", SPECIES.at(species)},
          {"name", SPECIES.at(species)},
          {"level", level},
          {"hp", hp},
          {"max_hp", mostHp},
          {"status", false},
          {"shiny", false},
          {"form", false}};
}

Json Encounter2::trainer(const std::string& id, const std::string& ofClass, const std::string& name) {
  return {{"trainer_id", id}, {"class_id", ofClass}, {"name", name}};
}

Encounter2::Encounter2(ServedPlayer2& player, const std::string& kind, Json enemy, Json trainer)
    : player(player),
      game(player.game),
      id(player.newId()),
      kind(kind),
      enemy(std::move(enemy)),
      foe(std::move(trainer)) {}

void Encounter2::say(const std::string& state, const std::string& prompt, const Json& choices, const Events& events,
                     const Json& result) {
  Json party = Json::array();
  for (const Json& entry : player.party) {
    const Json& own = entry["gen2"];
    party.push_back(fighter(own["species_id"], own["level"], own["current_hp"], own["max_hp"]));
  }
  // Copied before the slots are added, so "player" has neither "party_slot" nor "active".
  const Json shown = party[active - 1];
  for (size_t slot = 1; slot <= party.size(); slot++)
    party[slot - 1].update({{"party_slot", slot}, {"active", static_cast<int>(slot) == active}});
  last_ = {{"encounter_id", id}, {"encounter_kind", kind}, {"revision", revision}, {"kind", state},
           {"prompt", prompt},   {"trainer", foe},         {"player", shown},      {"enemy", enemy},
           {"party", party},     {"choices", choices},     {"events", events},     {"result", result}};
  game.say("battle_state", last_);
}

void Encounter2::ask(const Events& events) {
  Json choices = Json::array();
  // The reference points into `choices` and holds only until the next push, so the moves add their
  // PP to it at once.
  const auto offer = [&](const std::string& choice, const std::string& label, const char* group) -> Json& {
    choices.push_back(
        {{"choice_id", choice}, {"kind", "action"}, {"label", label}, {"enabled", true}, {"action_group", group}});
    return choices.back();
  };
  for (const Json& move : player.party[active - 1]["gen2"]["moves"]) {
    const auto& [name, mostPp] = MOVES.at(move["move_id"]);
    offer(std::string("move:") + name, name, "fight").update({{"pp", move["pp"]}, {"max_pp", mostPp}});
  }
  for (int slot = 1; slot <= static_cast<int>(player.party.size()); slot++)
    if (slot != active)
      offer("switch:" + std::to_string(slot), SPECIES.at(player.party[slot - 1]["species_id"]), "party");
  if (!pack.empty()) offer("item:" + pack, pack, "pack");
  if (kind == "wild") offer("run", "RUN", "run");
  askOf("action", choices, events);
}

void Encounter2::askOf(const std::string& prompt, const Json& choices, const Events& events) {
  revision++;
  say("active", prompt, choices, events);
  // Only the first question, which has just made the revision 1, goes on to enter the battle.
  if (revision > 1) return;
  // The game numbers its commands afresh in each battle, so the first one is expected to have 1
  // again.
  game.countAnew("battle_command");
  player.mode = "battle";
  player.encounter = id;
  player.publish();
}

// Sends the last state again under the same revision, so the next `hear` still expects an answer
// to that question. Its choices stay as they were; only the kind and the events change.
void Encounter2::reject() {
  last_["kind"] = "rejected";
  last_["events"] = Json::array({text("Not now!")});
  game.say("battle_state", last_);
}

void Encounter2::hear(const std::string& choice) {
  game.hear("battle_command", {{"encounter_id", id}, {"revision", revision}, {"choice_id", choice}});
}

void Encounter2::end(const std::string& result, const Events& events) {
  // The closing state has a number of its own, which the game's "battle_close" must repeat: after
  // three questions it is 4.
  revision++;
  say("complete", "complete", Json::array(), events, result);
  game.hear("battle_close", {{"encounter_id", id}, {"revision", revision}});
  player.mode = "world";
  player.encounter.clear();
  player.publish();
}

}  // namespace kirvane
