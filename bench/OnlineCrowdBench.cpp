/*
 * Times how a client takes in the movement of a crowd. Both benches give the protocol a full
 * snapshot at tick 0 and then changes to it, and bring the avatars in line with the snapshot that
 * results. One takes in a new change in every round; the other takes in a single one and then only
 * moves the render tick on.
 */
#include <benchmark/benchmark.h>

#include "base/text/Format.h"
#include "base/text/Json.h"
#include "online/client/OtherPlayers.h"
#include "online/protocol/AuthoritativeProtocol.h"
#include "support/Practice.h"
#include "support/TestWorld.h"

namespace kirvane::online {
namespace {

constexpr int CROWD = 200, STEP_TICKS = 4;

std::string arrivalOfTheCrowd() {
  std::string players;
  for (int id = 1; id <= CROWD; id++)
    players += formatText(
        R"(%s{"player_id":%d,"ack_seq":0,"x":4,"y":%d,"facing":"right","mode":"world","player_name":"PLAYER %d"})",
        id > 1 ? "," : "", id, id, id);
  return formatText(R"({"type":"snapshot","world":"w","zone":"z","shard":"s","route_epoch":1,"server_tick":0,)"
                    R"("players":[%s]})",
                    players);
}

// Everybody turns round and walks back.
std::string crowdSetsOut(int tick) {
  // Tick 4 gives 1, so all go from x 5 to 4 between ticks 4 and 8. Tick 8 gives 0, and they go
  // from 4 to 5 until tick 12. Each keeps to the row of their own id.
  const bool back = tick / STEP_TICKS % 2;
  std::string updates;
  for (int id = 1; id <= CROWD; id++)
    updates += formatText("%s[%d,70,0,%d,%d,[%d,%d,%d,%d,%d,%d,0]]", id > 1 ? "," : "", id, back ? 5 : 4, id, tick,
                          tick + STEP_TICKS, back ? 5 : 4, id, back ? 4 : 5, id);
  // The base is the tick of the message before: 4 builds on the arrival at 0, and 8 on 4. Callers
  // therefore have to raise the tick by STEP_TICKS each time.
  return formatText(
      R"({"type":"snapshot_delta","server_tick":%d,"base_tick":%d,"route_epoch":1,"player_updates":[%s]})", tick,
      tick - STEP_TICKS, updates);
}

// A logic step in which the server tells of the new paths of two hundred players at once, from its line to their
// avatars. It must take less than a millisecond.
void meetCrowd(benchmark::State& state) {
  TestWorld game(practice::dataset());
  AuthoritativeProtocol protocol;
  OtherPlayers players(game);
  protocol.acceptSnapshot(*Json::decode(arrivalOfTheCrowd()), 1);
  int tick = 0;
  for (auto _ : state) {
    // Keeps the writing of the server's line out of the measured time.
    state.PauseTiming();
    const std::string line = crowdSetsOut(tick += STEP_TICKS);
    state.ResumeTiming();
    protocol.acceptSnapshot(*Json::decode(line), 1);
    players.sync(*protocol.snapshot(), 1, tick + 1, true);
  }
  state.counters["players"] = players.drawPlayers().size();
}
BENCHMARK(meetCrowd)->Unit(benchmark::kMicrosecond);

// The steps between two snapshots.
void walkInCrowd(benchmark::State& state) {
  TestWorld game(practice::dataset());
  AuthoritativeProtocol protocol;
  OtherPlayers players(game);
  protocol.acceptSnapshot(*Json::decode(arrivalOfTheCrowd()), 1);
  protocol.acceptSnapshot(*Json::decode(crowdSetsOut(STEP_TICKS)), 1);
  players.sync(*protocol.snapshot(), 1, STEP_TICKS, true);
  // The path lasts from tick 4 to 8, so it takes 40,000 rounds of 0.0001 to cross it.
  double renderTick = STEP_TICKS;
  for (auto _ : state) players.sync(*protocol.snapshot(), 1, renderTick += 0.0001, false);
}
BENCHMARK(walkInCrowd)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace kirvane::online
