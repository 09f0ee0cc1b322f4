/*
 * Plays the server while the player manages monsters and items in the menus: reordering the party,
 * using items, tossing some and giving one to hold. Each scene hears an operation, makes the
 * change in the player's record and then settles the request. change does this for a single
 * monster and serves both useItems and giveBerry. belongings prepares a weakened monster and a bag
 * with enough of each item before admitting the player.
 */
#include "app/online/gen2/Sessions2.h"

namespace kirvane {

using Json = GatewayPeer::Json;

constexpr int FIRST = 101, SECOND = 102, THIRD = 103;
constexpr int DOELET = 190, PETALHIND = 191, BUBBLEBEAM = 29, BERRY = 90;

// The server couldn't store it at first. It is the same change when the player asks again.
static void reorder(ServedPlayer2& player) {
  // Called twice, so the game must ask for the same order again after the refusal. The party is
  // swapped only after the second request, which is the one settled.
  const auto hear = [&] { return player.hearOperation("party_reorder", {{"party_order", {SECOND, FIRST, THIRD}}}); };
  player.refuse(hear(), "backend_unavailable");
  const Json request = hear();
  std::swap(player.party[0], player.party[1]);
  player.settle(request);
}

// What is asked for a member of the party, who is a revision further afterwards.
static void change(ServedPlayer2& player, int member, const std::string& type, Json asked,
                   const std::function<void(Json& state)>& effect, const Json& told = Json::object()) {
  Json& entry = player.member(member);
  // The expected revision is read before the entry is changed further down; taken afterwards, it
  // would no longer match what the game knew when it asked.
  asked.update({{"kirvane_id", member}, {"expected_runtime_revision", entry["runtime_revision"]}});
  const Json request = player.hearOperation(type, asked);
  effect(entry["gen2"]);
  // Species and level are kept both in gen2 and on the entry itself, so the copies follow after
  // each effect, as when LEAF_STONE changes the species.
  for (const char* key : {"species_id", "level"}) entry[key] = entry["gen2"][key];
  ServedPlayer2::change(entry);
  // The item used up is named by item_key, or by incoming_item_key when a monster is given
  // something to hold. One of the two must be in asked. A count that reaches 0 stays in the bag as
  // an entry.
  player.items[asked.value("item_key", asked.value("incoming_item_key", ""))]--;
  player.settle(request, told);
}

static void useItems(ServedPlayer2& player) {
  const auto useOnMap = [&](const char* item, int move, const std::function<void(Json&)>& effect) {
    change(player, FIRST, "use_field_item", {{"item_key", item}, {"move_slot", move}}, effect);
  };
  const auto use = [&](const char* item, int member, const std::function<void(Json&)>& effect) {
    change(player, member, "use_kirvane_item", {{"item_key", item}, {"selection_slot", 0}}, effect);
  };
  useOnMap("POTION", 0, [](Json& state) { state.update({{"current_hp", 19}, {"hp_percent", 100}}); });
  // Slots count from 1 in the request and from 0 in the list, so slot 2 is moves[1]. POTION, which
  // is for no single move, sends 0.
  useOnMap("ETHER", 2, [](Json& state) { state["moves"][1]["pp"] = 15; });
  // Relies on POTION having come first: HP is full at 19, and both numbers rise to 20.
  use("HP_UP", FIRST, [](Json& state) {
    state["stat_exp"]["hp"] = 2560;
    state.update({{"current_hp", 20}, {"max_hp", 20}});
  });
  use("RARE_CANDY", FIRST, [](Json& state) { state.update({{"level", 6}, {"experience", 216}}); });
  use("TM_BUBBLEBEAM", FIRST, [](Json& state) {
    state["moves"].push_back({{"move_id", BUBBLEBEAM}, {"pp", 14}, {"pp_ups", 0}});
  });
  use("LEAF_STONE", THIRD, [](Json& state) { state["species_id"] = PETALHIND; });
}

static void toss(ServedPlayer2& player) {
  const Json request = player.hearOperation("discard_item", {{"item_key", "NUGGET"}, {"quantity", 2}});
  player.items["NUGGET"] -= 2;
  player.settle(request);
}

static void giveBerry(ServedPlayer2& player) {
  change(player, FIRST, "held_item_change", {{"action", "give"}, {"incoming_item_key", "BERRY"}},
         [](Json& state) { state["held_item_id"] = BERRY; }, {{"held_item_id", BERRY}});
}

void sessions2::belongings(ServedPlayer2& player) {
  player.beVeteran();
  // Low HP and PP give POTION and ETHER something to restore.
  ServedPlayer2::setHp(player.member(FIRST), 5);
  player.member(FIRST)["gen2"]["moves"][1]["pp"] = 5;
  player.party.push_back(ServedPlayer2::monster(THIRD, DOELET, 10, 30, {{1, 32}}));
  player.items = {{"BERRY", 1},  {"ETHER", 1},  {"HP_UP", 1},      {"LEAF_STONE", 1},
                  {"NUGGET", 3}, {"POTION", 2}, {"RARE_CANDY", 1}, {"TM_BUBBLEBEAM", 1}};
  player.admit();
  reorder(player);
  useItems(player);
  toss(player);
  giveBerry(player);
  player.step("right");
}

}  // namespace kirvane
