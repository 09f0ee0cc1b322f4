/*
 * Checks how the server's record of where a player stands is validated. One complete record is
 * read and its values compared, then single members are changed by path and the error for each is
 * expected by its exact text. Nested places have messages of their own, so a failure tells which
 * of them was at fault.
 */
#include "Messages.h"
#include "online/client/PlayerLocation.h"

namespace kirvane::online {
namespace {

// The record sits on a limit where it can: 250 repel steps are accepted here and 251 are refused
// below.
constexpr auto LOCATION =
    "{'world_id':'w','zone_id':'WISKET_TOWN','shard_id':'s-1','x':5,'y':6,'facing':'up','server_tick':9,"
    "'repel_steps':250,'travel_mode':'surf','last_outside':{'zone_id':'WISKET_TOWN','x':1,'y':2},"
    "'last_heal':{'zone_id':'OXAS_HOUSE','x':3,'y':4,'facing':'down','last_outside':{'zone_id':'WISKET_TOWN','x':1,'y':"
    "2}"
    "},'visited_zones':['WISKET_TOWN'],'field_story_flags':{'EVENT_A':true},'daycare_revision':2,'daycare_steps':7}";

TEST(PlayerLocation, IsReadWhole) {
  const PlayerLocation read = validatePlayerLocation(json(LOCATION));
  EXPECT_EQ(read.visible(), (VisibleLocation{"w", "WISKET_TOWN", "s-1", {5, 6}, Direction::up, TravelMode::surf}));
  EXPECT_EQ(read.lastHeal->lastOutside, read.lastOutside);
  EXPECT_EQ(read.daycareSteps, 7);

  std::string zones;
  // Builds 'Z0' to 'Z512', which are 513 different names, so the list is refused for its length
  // and not for a duplicate.
  for (int at = 0; at < 513; at++) zones += (at ? ",'Z" : "'Z") + std::to_string(at) + "'";
  constexpr auto INVALID = "authoritative player location is invalid";
  const auto validate = [](const Table& record) { validatePlayerLocation(record); };
  // An empty message means that the change must be accepted. The two Day Care members may be
  // absent together, but one without the other is an error. The second visited zone repeats the
  // first, and visited zones given as an object fail with a different message from a list with bad
  // contents.
  expectFailures(LOCATION, validate,
                 {{"daycare_revision=null; daycare_steps=null", ""},
                  {"last_heal=null; last_outside=null", ""},
                  {"more=1", "authoritative player location has an unexpected field: more"},
                  {"x=-1", INVALID},
                  {"y=1e9", INVALID},
                  {"repel_steps=251", INVALID},
                  {"travel_mode='fly'", INVALID},
                  {"last_outside.x=0.5", "authoritative last outside location is invalid"},
                  {"last_heal.facing='in'", "authoritative last heal location is invalid"},
                  {"last_heal.last_outside.zone_id=''", "authoritative heal outside location is invalid"},
                  {"visited_zones.2='WISKET_TOWN'", "authoritative visited zone list is invalid"},
                  {"visited_zones=[" + zones + "]", "authoritative visited zone list is invalid"},
                  {"visited_zones={'a':'A'}", "authoritative visited zone list is not an array"},
                  {"field_story_flags.EVENT_=true", "authoritative field story flags are invalid"},
                  {"daycare_steps=null", "authoritative Day Care location state is invalid"},
                  {"daycare_revision=null", "authoritative Day Care location state is invalid"}});
  expectToSurviveDamage(LOCATION, validate);
}

}  // namespace
}  // namespace kirvane::online
