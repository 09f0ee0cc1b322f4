/*
 * Runs elevator cars whose floors are not listed but found, by looking for maps with a warp into
 * the car. On entry the car's exits are pointed at the floor the player came from. The panel
 * offers the floors, plays the shake, and then repoints the exits or, online, asks the server for
 * the move.
 */
#include "story/Elevator.h"

#include <algorithm>

#include "base/Tables.h"
#include "core/Data.h"
#include "core/OnlineSession.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "ui/widgets/ListMenu.h"
#include "world/ElevatorShake.h"

namespace kirvane {

namespace {

struct ElevatorFloor {
  std::string map, token;
  int warpIdx;

  // Reads the first run of digits, so that 2F sorts before 11F, which plain text order would
  // reverse. A token without digits gives 0.
  double number() const {
    double value = 0;
    for (size_t at = token.find_first_of("0123456789"); at < token.size() && std::isdigit(uint8_t(token[at])); at++)
      value = value * 10 + (token[at] - '0');
    return value;
  }
};

std::vector<ElevatorFloor> elevatorFloors(const Table& data, const std::string& car) {
  std::vector<ElevatorFloor> floors;
  for (const auto& [id, def] : Data(data).maps().entries()) {
    const Table warps = Table(def).table("warps"_n);
    for (int at = 1; at <= warps.length(); at++) {
      if (warps.table(at).get("destMap"_n).text() != car) continue;
      // The token is what follows the last underscore: "BIG_STORE_11F" gives "11F". An id without
      // one is used whole, since npos + 1 wraps to 0.
      const std::string map = id.text();
      floors.push_back({map, map.substr(map.rfind('_') + 1), at});
      // The first warp into the car is enough; going on would list a map with two such warps
      // twice.
      break;
    }
  }
  // The map id settles equal numbers, so the order does not depend on how the maps are stored.
  std::ranges::sort(floors, {}, [](const ElevatorFloor& floor) { return std::pair(floor.number(), floor.map); });
  return floors;
}

void elevatorSetExit(const Overworld& world, const ElevatorFloor& floor) {
  for (Table warp : recordsOf(world.map().def().table("warps"_n))) {
    warp.set("destMap"_n, floor.map);
    warp.set("destWarp"_n, floor.warpIdx);
  }
}

void elevatorSeedExit(Scene& scene, const std::string& fromMapId) {
  const std::vector<ElevatorFloor> floors = elevatorFloors(scene.data(), scene.world().map().id());
  if (floors.empty()) return;
  const auto from = std::ranges::find(floors, fromMapId, &ElevatorFloor::map);
  // When the player came from a map that is not one of the floors, the first floor serves, so the
  // exits still lead somewhere.
  elevatorSetExit(scene.world(), from == floors.end() ? floors.front() : *from);
}

void elevatorPanel(Scene& scene, const Elevator& car) {
  if (car.keyGate && !scene.has(car.keyGate->item)) return scene.say(car.keyGate->text);
  const std::vector<ElevatorFloor> floors = elevatorFloors(scene.data(), car.map);
  Table items = Table::make();
  // Appended in the order of floors, because the index chosen in the menu is used on that list
  // below.
  for (const ElevatorFloor& floor : floors) items.append(ListMenuItem::make(floor.token));
  const auto chosen = scene.pickOnce(Strings::source("WHICH FLOOR?"), items);
  if (!chosen) return;
  scene.await([&](const Function& done) {
    const Table options =
        Table::make({{"preFrames"_n, car.preFrames ? Value(*car.preFrames) : Value()}, {"onDone"_n, done}});
    scene.game().stack().push(Held<ElevatorShake>::make(scene.game(), scene.world(), options));
  });
  const ElevatorFloor& floor = floors.at(*chosen);
  OnlineRequests* server = OnlineRequests::of(scene.game());
  // Offline only the exits change, and the player still walks out through the door.
  if (!server) return elevatorSetExit(scene.world(), floor);
  // It takes the player there, or says why not.
  if (!server->sendFieldMove("elevator", 0, floor.map)) scene.say("The elevator route\nis busy.\fPlease try again.");
}

}  // namespace

// The panel's handler takes its own copy of car, as it runs long after the caller's reference may
// have ended.
void elevator(const Elevator& car) {
  PlaceScripts(car.map)
      .onEnter(elevatorSeedExit)
      .talk(car.panel, [car](Scene& scene) { elevatorPanel(scene, car); })
      .set("onlineTalks"_n, Table::list({car.panel}));
}

}  // namespace kirvane
