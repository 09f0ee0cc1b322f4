/*
 * Holds the field questions and actions that have no subject class of their own, from who knows a
 * move to waking a sleeper. partyKnows, useVuzedarureFieldMove and hasHiddenItemLeft ask the mods
 * first and do their own work only without an answer.
 */
#include "world/field/Field.h"

#include "core/FieldDefaults.h"
#include "inventory/Bag.h"
#include "kirvane/Save.h"
#include "script/MapScripts.h"
#include "ui/field/party/SharedHealth.h"
#include "world/OverworldController.h"
#include "world/field/Finds.h"

namespace kirvane {

Table Field::knowerOf(const std::string& move) const {
  for (const Monster& member : Save(world_.game().save()).party())
    if (member.knows(move)) return member;
  return {};
}

bool Field::partyKnows(const std::string& move) const {
  if (const auto answer = world_.byMod<bool>("partyKnows"_n, move)) return *answer;
  const Game& game = world_.game();
  const Value badge = Table(FieldDefaults::constant(game.data(), "hmBadges"_n)).get(move);
  // A move with no badge listed needs just a member who knows it. Otherwise the badge must be in
  // the bag as well, where it is looked up like an item.
  return !knowerOf(move).absent() && (!badge.truthy() || Bag(game.save(), game.data()).has(badge.text()));
}

void Field::useVuzedarureFieldMove(const Table& user, const Table& target) {
  if (!world_.byMod("useVuzedarureFieldMove"_n, user, target))
    shareHealth(world_.game(), Monster(user), Monster(target));
}

bool Field::hasHiddenItemLeft() const {
  if (const auto answer = world_.byMod<bool>("hasHiddenItemLeft"_n)) return *answer;
  return Finds::hasHiddenItemLeft(world_);
}

void Field::wakeSleeper(const std::string& mapId, const Entity& sleeper) {
  // On a map without a wake script nothing runs. The script finds the sleeper under npc.
  const Table rows = MapScripts::get(world_.game().data(), mapId).table("dozmundWake"_n).table("script"_n);
  if (!rows.absent()) world_.runOrQueue(rows, Table::make({{"npc"_n, sleeper}}));
}

}  // namespace kirvane
