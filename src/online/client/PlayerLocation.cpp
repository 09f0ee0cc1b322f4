/*
 * Turns a location record into a PlayerLocation, or fails with wording that tells which part was
 * wrong. The whole schema is put together in locationFields from smaller ones for points and story
 * flags; validatePlayerLocation builds it on the first call and reuses it for later records. The
 * order of the members matters for the day care pair at the end.
 */
#include "online/client/PlayerLocation.h"

#include "online/protocol/Wording.h"
#include "online/wire/Schema.h"

namespace kirvane::online {

namespace {

constexpr std::string_view TRAVEL_MODES[] = {"walk", "surf", "bike"};

// Both point types share zone and coordinates; label and failure are passed in so that each
// reports under its own name.
template <class Point>
Schema<Point> mapPoint(const std::string& label, const std::string& invalid) {
  return Schema<Point>::exact(label)
      .field("zone_id"_n, &Point::zone, gameKey(ANY_SIZE, invalid))
      .field("x"_n, &Point::x, whole(0, FARTHEST_CELL, invalid))
      .field("y"_n, &Point::y, whole(0, FARTHEST_CELL, invalid));
}

Schema<OutsidePoint> outsidePoint(const std::string& label) {
  return mapPoint<OutsidePoint>(label, label + " is invalid");
}

Schema<HealPoint> healPoint() {
  const std::string label = "authoritative last heal location", invalid = label + " is invalid";
  return mapPoint<HealPoint>(label, invalid)
      .field("facing"_n, &HealPoint::facing, direction(invalid))
      .optional("last_outside"_n, &HealPoint::lastOutside, outsidePoint("authoritative heal outside location"));
}

Rule<std::map<std::string, bool>> fieldStoryFlags(size_t most) {
  constexpr auto INVALID = "authoritative field story flags are invalid";
  // The bare prefix isn't a name: "EVENT_" is refused where "EVENT_A" passes this test.
  const auto isEvent = [](std::string_view name) { return name.starts_with("EVENT_") && name != "EVENT_"; };
  return mapOf(where(gameKey(ANY_SIZE, INVALID), isEvent, INVALID), flag(INVALID), most, INVALID, INVALID);
}

Schema<PlayerLocation> locationFields() {
  using L = PlayerLocation;
  constexpr auto INVALID = "authoritative player location is invalid",
                 ZONES = "authoritative visited zone list is invalid",
                 DAY_CARE = "authoritative Day Care location state is invalid";
  constexpr size_t MOST_ZONES = 512, MOST_FLAGS = 32;
  constexpr int MOST_REPEL_STEPS = 250;
  // Kept as a rule of its own because x and y go into the nested cell, which a single member
  // pointer can't reach; hence the two custom steps below.
  const auto cell = whole(0, FARTHEST_CELL, INVALID);
  return Schema<L>::exact("authoritative player location")
      .field("world_id"_n, &L::world, text(1, ANY_SIZE, INVALID, isRouteCharacter))
      .field("zone_id"_n, &L::zone, gameKey(ANY_SIZE, INVALID))
      .field("shard_id"_n, &L::shard, text(1, ANY_SIZE, INVALID, isRouteCharacter))
      .custom("x"_n, [=](L& read, const Value& x) { read.cell.x = cell(x); })
      .custom("y"_n, [=](L& read, const Value& y) { read.cell.y = cell(y); })
      .field("facing"_n, &L::facing, direction(INVALID))
      .field("server_tick"_n, &L::serverTick, whole<Tick>(0, MAX_SAFE_INTEGER, INVALID))
      .field("repel_steps"_n, &L::repelSteps, whole(0, MOST_REPEL_STEPS, INVALID))
      .field("travel_mode"_n, &L::travelMode, word<TravelMode>(TRAVEL_MODES, INVALID))
      .optional("last_outside"_n, &L::lastOutside, outsidePoint("authoritative last outside location"))
      .optional("last_heal"_n, &L::lastHeal, healPoint())
      .field(
          "visited_zones"_n, &L::visitedZones,
          where(listOf(gameKey(ANY_SIZE, ZONES), MOST_ZONES, ZONES, "authoritative visited zone list is not an array"),
                distinct(std::identity()), ZONES))
      .field("field_story_flags"_n, &L::fieldStoryFlags, fieldStoryFlags(MOST_FLAGS))
      .optional("daycare_revision"_n, &L::daycareRevision, whole<int64_t>(1, MAX_SAFE_INTEGER, DAY_CARE))
      .custom("daycare_steps"_n, [=](L& read, const Value& steps) {
        // Revision and steps come together or not at all. With both absent this compares true with
        // false and passes; with a revision but no steps it's true against true, and fails. The
        // revision must have been read first.
        require(steps.absent() != read.daycareRevision.has_value(), DAY_CARE);
        // Without a revision the steps keep their default value.
        if (read.daycareRevision) read.daycareSteps = whole(0, INT32_MAX, DAY_CARE)(steps);
      });
}

}  // namespace

PlayerLocation validatePlayerLocation(const Value& record) {
  static const auto schema = locationFields();
  return schema(record);
}

}  // namespace kirvane::online
