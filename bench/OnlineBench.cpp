// What a game server tells of a busy map is read, checked and shown within 2 ms.
#include <benchmark/benchmark.h>

#include "app/gen2/Game2.h"
#include "base/text/Json.h"
#include "host/Window.h"
#include "online/gen2/protocol/Protocol.h"
#include "online/gen2/world/OnlineWorld.h"
#include "support/Practice.h"

namespace kirvane::gen2::wire {
namespace {

constexpr int PLAYERS = 100, PEOPLE = 40, WALKERS = 20, INTENTS = 20, ROWS = 40;
constexpr const char* LAKE = "SALTREACH_LAKE";

// Fills in a record once per copy: # becomes 101, 102 and so on, & a row from 0 to 39, and @ the
// map's name. Copy 45 gets 145 for # and 5 for &. Each search starts again from the front, and
// ends because no inserted text holds a marker.
Table listOfCopies(int count, std::string_view record) {
  Table list = Table::make();
  for (int at = 1; at <= count; at++) {
    std::string text(record);
    for (size_t slot; (slot = text.find('#')) != text.npos;) text.replace(slot, 1, std::to_string(100 + at));
    for (size_t slot; (slot = text.find('&')) != text.npos;) text.replace(slot, 1, std::to_string(at % ROWS));
    for (size_t slot; (slot = text.find('@')) != text.npos;) text.replace(slot, 1, LAKE);
    list.append(*Json::decode(text));
  }
  return list;
}

// Everybody is on the way somewhere.
std::string busyMap() {
  Table message(*Json::decode(
      R"({"type":"snapshot","world":"quenvik","game_version":"orvo","shard":"s","field":{"contract_version":1,
          "epoch":"0a1b2c3d-0000-4000-8000-00000000000a","revision":1,"travel_mode":"walk",
          "surfing":false,"flash_lit":false,"strength_active":false,"forced_movement":false,"block_edits":[],
          "objects":[]}})"));
  message.set("zone"_n, LAKE);
  message.table("field"_n).set("map_id"_n, LAKE);
  // A hundred players share forty rows, so two or three stand in each. Their steps end at tick
  // 1,000,000,000, far past the ticks that the loops below count, so nobody arrives.
  message.set("players"_n, listOfCopies(PLAYERS, R"({"player_id":#,"zone_id":"@","x":1,"y":&,"facing":"up",
      "mode":"world","travel_mode":"walk","ack_seq":0,"player_name":"Ida","movement":{"from_zone_id":"@",
      "to_zone_id":"@","from_x":1,"from_y":&,"to_x":2,"to_y":&,"facing":"right","transition":"step","start_tick":0,
      "end_tick":1000000000}})"));
  message.set("followers"_n, listOfCopies(PLAYERS, R"({"player_id":#,"species_id":25})"));
  message.set("static_objects"_n, listOfCopies(PEOPLE, R"({"object_id":"@_obj_#","x":#,"y":1,"facing":"up",
      "sprite_ref":"obj:#"})"));
  message.set("moving_objects"_n, listOfCopies(WALKERS, R"({"object_id":"@_obj_#","home_x":#,"home_y":5,"axis":"x",
      "radius":3,"sprite_ref":"obj:#","x":#,"y":5,"facing":"left","movement":false})"));
  // The three digits from # complete the twelve in the last group of the id.
  message.table("field"_n).set("intents"_n, listOfCopies(INTENTS, R"({"intent_id":
      "0a1b2c3d-0000-4000-8000-000000000#","action":"cut","kirvane_id":#,"target_ref":false,"enabled":true,
      "reason":"available"})"));
  return Json::encode(message);
}

// Decoding is timed as well, since taking in a line begins with it. The tick rises in every round,
// so each snapshot is newer than the one before. The 101 is the player_id of the first copy, so
// the reader is one of the crowd.
void readBusyMap(benchmark::State& state) {
  const std::string line = busyMap();
  Protocol protocol;
  int tick = 0;
  for (auto _ : state) {
    Table message(*Json::decode(line));
    message.set("server_tick"_n, ++tick);
    if (!protocol.acceptSnapshot(message, 101)) state.SkipWithError("the snapshot was dropped");
  }
}
BENCHMARK(readBusyMap)->Unit(benchmark::kMillisecond);

// Times the whole way from the line to the shown world, so decoding and checking are in this
// figure too.
void showBusyMap(benchmark::State& state) {
  if (auto opened = Window::open({.title = "bench", .size = {160, 144}, .verticalSync = false}); !opened)
    return state.SkipWithError(opened.message().c_str());
  practice::mount("orvo");
  Game2 game(/*developer=*/false, /*withoutOpening=*/true);
  game.load(Table::make());
  OnlineWorld shown(*objectOf<World>(game.face().get("world"_n)), ListedObjects::ofCache());
  Table crowd(*Json::decode(busyMap()));
  // Empties both lists of objects before the line is encoded again, which leaves the players and
  // their followers to be shown.
  for (const Name& people : {"static_objects"_n, "moving_objects"_n}) crowd.set(people, Table::make());
  const std::string line = Json::encode(crowd);
  Protocol protocol;
  int tick = 0;
  for (auto _ : state) {
    Table message(*Json::decode(line));
    message.set("server_tick"_n, ++tick);
    protocol.acceptSnapshot(message, 101);
    // The render tick keeps up with the server's, so each round asks for the crowd a little
    // further along its step.
    shown.show(*protocol.snapshot(), {.self = 101, .renderTick = static_cast<double>(tick)});
  }
  game.reset();
  Window::close();
}
BENCHMARK(showBusyMap)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kirvane::gen2::wire
