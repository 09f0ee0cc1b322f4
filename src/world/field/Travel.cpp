/*
 * Takes the player to a town, by FLY or by teleport. Both choose a landing spot and hand it to
 * `journey`, which plays the departure, warps, and ends with `arrive`. FLY needs a landing in the
 * dataset, while teleporting falls back step by step to the heal point itself.
 */
#include "world/field/Travel.h"

#include <algorithm>

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Logger.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "core/Timing.h"
#include "hooks/ModTag.h"
#include "world/OverworldController.h"
#include "world/field/FieldAnimation.h"

namespace kirvane {

std::optional<Spot> Travel::landingIn(const std::string& mapId) const {
  const Table landing = Table(FieldDefaults::field(world_.game().data(), "landings"_n)).table(mapId);
  if (landing.absent()) return std::nullopt;
  return Spot{mapId, Cell::of(landing).x, Cell::of(landing).y};
}

// Before the door of the healing house, in a town without a landing.
Spot Travel::healingTown() const {
  const Table point = world_.warps().healPoint(), door = point.table("outdoor"_n);
  // Without an outdoor door on record, the player goes to the heal point itself.
  if (door.absent()) return Spot::of(point);
  const std::string town = door.get("id"_n).text();
  if (const auto landing = landingIn(town)) return *landing;
  // One cell below the door, so that the player stands before it: a door at (5, 3) gives (5, 4).
  if (!door.get("x"_n).absent()) return {town, Cell::of(door).x, Cell::of(door).y + 1};
  // A save from a cartridge names no cell: in the doorway that leads to the heal point, or else in the first.
  const Spot healedAt = Spot::of(point);
  const auto warps = recordsOf(Data(world_.game().data()).maps().table(town).table("warps"_n));
  if (warps.empty()) return healedAt;
  // Looks for the town's warp whose destination is the heal point's map; the first warp serves if
  // none leads there.
  const auto own =
      std::ranges::find(warps, healedAt.map, [](const Table& warp) { return warp.get("destMap"_n).text(); });
  const Cell doorway = Cell::of(own == warps.end() ? warps.front() : *own);
  return {town, doorway.x, doorway.y};
}

void Travel::flyTo(const std::string& mapId) {
  if (world_.byMod("flyTo"_n, mapId)) return;
  if (const auto landing = landingIn(mapId)) return journey(*landing, true);
  // Nothing has been changed yet at this point, so the player just stays where they are.
  Logger::warn("%sfly: %s has no landing", ModTag::record(mapId), mapId);
}

void Travel::beginTeleportOut() {
  if (!world_.byMod("beginTeleportOut"_n)) journey(healingTown(), false);
}

void Travel::journey(const Spot& landing, bool byWing) {
  constexpr int FLIGHT_FRAMES = 72, MUSIC_FADE = 4;
  // `landing` is copied into the sequence, since both callers pass a spot that ends with their own
  // call.
  world_.play([=, this](Sequence& then) {
    const Table data = then.game().data();
    world_.loadMap(landing.map);  // raises before the player is gone
    {
      // Lives until the closing brace, past the warp, so the departure picture is gone before
      // `arrive` shows its own.
      Showing leaving(world_.face(), byWing ? FieldAnimation::FLY : FieldAnimation::TELEPORT);
      Music::fadeOut(MUSIC_FADE);
      Sound::play(data, byWing ? "Take_Wing" : "Vanish");
      leaving.play(then, byWing ? FLIGHT_FRAMES : Timing::FIELD_TELEPORT);
      // A journey out of the park ends the visit as well, without the farewell of `Park::showOut`.
      for (const Name& left : {"onBike"_n, "safari"_n}) then.game().save().set(left, {});
      world_.face().set("whiteFadeOnce"_n, true);
      then.await([&](const Function& done) {
        world_.startWarpTo(landing.map, {landing.x, landing.y}, Direction::down, done);
      });
    }
    arrive(then, byWing);
  });
}

void Travel::arrive(Sequence& then, bool byWing) {
  constexpr int ARRIVAL_FRAMES = 48;
  Sound::play(then.game().data(), byWing ? "Take_Wing" : "Reappear");
  Showing(world_.face(), FieldAnimation::ARRIVE)
      .play(then, ARRIVAL_FRAMES, byWing ? FieldAnimation::BY_WING : FieldAnimation::SPINNING);
}

}  // namespace kirvane
