/*
 * Keeps the map's runtime objects in step with the legendary events of a snapshot. An event that
 * is visible in the snapshot's zone gets one object, and an event that no longer is loses it. The
 * table from event id to object id links the two halves: it stops a repeated sync from adding a
 * second object, and leave() takes down what it still lists. Announcing runs apart from this and
 * has its own set of events already told.
 */
#include "online/client/LegendaryEvents.h"

#include "core/Data.h"
#include "core/StateStack.h"
#include "online/client/AuthoritativeClient.h"
#include "online/protocol/AgreedIds.h"
#include "world/OverworldController.h"

namespace kirvane::online {

namespace {

// Passed both when an object is added and when it is removed, so the two calls must keep naming
// the same owner.
constexpr const char* OWNER = "quenvik-authority";
constexpr auto ITS_CAVE = "MERROW CAVE";

const std::set<std::string>& legendaries() {
  static const std::set<std::string> all{"RIMESWAN", "SQUALLTERN", "PYREGRET", agreed::RAREST_SPECIES};
  return all;
}

bool inBattle(const StateStack& stack) {
  for (int at = 1; at <= stack.count(); at++)
    if (flag(stack.at(at), "isBattle"_n)) return true;
  return false;
}

Table objectFor(const Snapshot::LegendaryEvent& event) {
  return Table::make({{"name"_n, "QUENVIK_" + event.legendaryKey + "_" + event.eventId},
                      {"sprite"_n, "SPRITE_MONSTER"},
                      {"x"_n, event.x},
                      {"y"_n, event.y},
                      {"movement"_n, "STAY"},
                      {"range"_n, "NONE"},
                      {"kirvane"_n, event.legendaryKey},
                      {"level"_n, event.level}});
}

}  // namespace

void LegendaryEvents::announce(const Snapshot::LegendaryEvent& event) {
  const Game& game = client_.game();
  // The insert has to come last. An event met during a battle is then not marked as told, and a
  // sync after the battle can still announce it.
  if (event.legendaryKey != agreed::RAREST_SPECIES || inBattle(game.stack()) || !notified_.insert(event.eventId).second)
    return;
  client_.say(Data(game.data()).speciesName(agreed::RAREST_SPECIES) + " appeared in\n" + ITS_CAVE + "!");
}

void LegendaryEvents::syncLegendaryEvents(OverworldController& world, const Snapshot& snapshot) {
  world.serversMap().hideAuthorityStaticLegendaries(legendaries());
  std::set<std::string> visible;
  for (const Snapshot::LegendaryEvent& event : snapshot.legendaryEvents) {
    announce(event);
    // The announcement stands above this filter, so it is made for events in other zones too.
    if (!event.visibleOnMap || event.spawnZoneId != snapshot.zone) continue;
    visible.insert(event.eventId);
    if (!runtimeByEvent_.contains(event.eventId))
      runtimeByEvent_[event.eventId] = world.serversMap().addRuntimeObject(snapshot.zone, objectFor(event), OWNER);
  }
  // A change of zone empties the table of the old zone's objects as well, since their events no
  // longer get into the visible set.
  std::erase_if(runtimeByEvent_, [&](const auto& entry) {
    const bool isGone = !visible.contains(entry.first);
    if (isGone) world.serversMap().removeRuntimeObject(entry.second, OWNER);
    return isGone;
  });
}

void LegendaryEvents::leave(OverworldController& world) {
  for (const auto& [event, object] : runtimeByEvent_) world.serversMap().removeRuntimeObject(object, OWNER);
  runtimeByEvent_.clear();
}

}  // namespace kirvane::online
