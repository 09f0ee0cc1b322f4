// Walking on a server whose answers take their time.
#include <deque>

#include "OnlineGame.h"
#include "base/text/Format.h"

namespace kirvane::online {
namespace {

// It moves the player as a real one does: a cell in four ticks, and after each it lets go of the buttons and tells what
// the step has cost. Its lines, and those of the client, are `late` by so many logic steps.
struct FarServer : OnlineGame {
  static constexpr int TICK_STEPS = 3, WALK_TICKS = 4;
  int late = 0, now = 0, poisonSteps = 0, wallAtX = 1000;
  Tick tick = 100;
  int x = 5;
  int64_t ack = 0;
  std::optional<Direction> held;
  std::optional<Tick> arrival;
  std::deque<std::pair<int, Table>> toServer, toClient;

  void answer(const Table& message) { toClient.emplace_back(now + late, message); }

  void hear() {
    std::string lines = sent();
    for (size_t end; (end = lines.find('\n')) != lines.npos; lines.erase(0, end + 1))
      toServer.emplace_back(now + late, Table(*Json::decode(lines.substr(0, end))));
    for (; !toServer.empty() && toServer.front().first <= now; toServer.pop_front()) {
      const Table line = toServer.front().second;
      if (line.get("type"_n).text() != "input") continue;
      ack = static_cast<int64_t>(line.get("seq"_n).number());
      held = directionNamed(line.get("direction"_n).text());
    }
  }

  void finishStep() {
    x++;
    arrival.reset();
    held.reset();
    poisonSteps = (poisonSteps + 1) % 4;
    const std::string id = formatText("0a1b2c3d-0000-4000-8000-%012d", static_cast<int>(tick));
    Table result = changed(
        formatText("{'type':'field_poison_state','operation_id':'%s','applied':false,'money':3000,'repel_wore_off':"
                   "false,'poison_step_mod':%d,'bramblit':{'happiness':90,'mood':128,'walk_steps':0,'walking_bump':"
                   "false,'poison_faints':0},'intent_reset':true,'handoff_pending':false,'location':{'world_id':'w',"
                   "'zone_id':'WISKET_TOWN','shard_id':'s','x':%d,'y':6,'facing':'right','server_tick':%d,"
                   "'repel_steps':0,'travel_mode':'walk','visited_zones':[],'field_story_flags':{}}}",
                   id, poisonSteps, x, tick),
        "");
    result.set("party"_n, Table(json(WELCOME)).get("party"_n));
    answer(result);
  }

  void serve() {
    tick++;
    if (arrival == tick) finishStep();
    if (!arrival && held == Direction::right && x + 1 < wallAtX) arrival = tick + WALK_TICKS;
    const std::string movement =
        arrival ? formatText("[%d,%d,%d,6,%d,6,0]", *arrival - WALK_TICKS, *arrival, x, x + 1) : "";
    answer(
        changed(formatText("{'type':'snapshot_delta','server_tick':%d,'base_tick':%d,'route_epoch':1,"
                           "'player_updates':[[1,%d,%d,%d,3,%d%s%s]]}",
                           tick, tick - 1, arrival ? 106 : 42, arrival ? 0 : 64, x, ack, arrival ? "," : "", movement),
                ""));
  }

  // One logic step here and there. Gives where the player is drawn, in cells.
  double walk() {
    now++;
    hear();
    if (now % TICK_STEPS == 0) serve();
    for (; !toClient.empty() && toClient.front().first <= now; toClient.pop_front())
      EXPECT_EQ(raised([&] { handleMessage(client, toClient.front().second); }), "");
    step();
    EXPECT_EQ(client.error(), "");
    return game.world.player().px() / 16;
  }
};

TEST_F(FarServer, ThePlayerSetsOutAtOnceIsNeverDrawnBackAndNeverLeadsByMoreThanACell) {
  for (const int steps : {0, 3, 6}) {
    late = steps;
    wallAtX = x + 5;
    for (int i = 0; i < 20; i++) walk();
    game.hold(Button::right);
    double before = x;
    walk();
    for (int i = 0; i < 12 * 4; i++) {
      const double drawn = walk();
      EXPECT_GE(drawn, before) << late << " after " << i;
      EXPECT_LE(drawn, x + (arrival ? 2 : 1)) << late << " after " << i;
      if (i == 0) {
        EXPECT_GT(drawn, before) << late;
      }
      before = drawn;
    }
    for (int i = 0; i < 12 * 10; i++) walk();
    EXPECT_EQ(x, wallAtX - 1);
    game.release(Button::right);
    for (int i = 0; i < 20; i++) walk();
    EXPECT_EQ(game.world.player().px() / 16, x);  // a wall that only the server knows leads back
  }
}

}  // namespace
}  // namespace kirvane::online
