/*
 * Checks how a location, a finished step and a party that the server reports are held against what
 * the client already knows. The first two tests project a PlayerLocation into the game and read
 * the map, the save and the location fence. The others call completedStepLocationMatches and
 * requirePartyAfterBattle, which judge their arguments, starting from accepted values and changing
 * one thing at a time.
 */
#include "OnlineGame.h"
#include "core/Data.h"
#include "kirvane/Save.h"
#include "online/client/BattleEnd.h"
#include "online/client/LocationProjection.h"

namespace kirvane::online {
namespace {

struct LocationProjectionTest : OnlineGame {
  // Where the player stands, as a result would have it.
  PlayerLocation here() {
    PlayerLocation location;
    // Fills in the visible part of the location alone; the other members keep their defaults until
    // a test sets them. Tick 200 lies after the snapshot, which is of tick 100.
    static_cast<VisibleLocation&>(location) = VisibleLocation::of(*client.localPlayer(), *client.snapshot());
    location.serverTick = 200;
    return location;
  }
};

TEST_F(LocationProjectionTest, AWarpLoadsTheMapAndKeepsTheServersAnchors) {
  PlayerLocation location = here();
  location.zone = "OXAS_HOUSE";
  location.cell = {3, 4};
  location.facing = Direction::up;
  location.repelSteps = 7;
  location.lastOutside = OutsidePoint{{5, 6}, "WISKET_TOWN"};
  location.visitedZones = {"WISKET_TOWN", "NOWHERE"};
  projectPlayerLocation(client, location);
  EXPECT_EQ(game.where(), "OXAS_HOUSE 3,4 up");
  const auto saved = [&](const char* member) { return Json::encode(game.save().get(Value(member))); };
  EXPECT_EQ(saved("lastOutdoor"), R"({"id":"WISKET_TOWN","x":5,"y":6})");
  // NOWHERE is no map of this game and is left out without a failure. As a place to heal, further
  // down, the same name is refused.
  EXPECT_EQ(saved("visited"), R"({"WISKET_TOWN":true})");
  EXPECT_EQ(saved("repelSteps"), "7");
  const auto& fence = client.fence().location;
  // The fence remembers where the player was and the tick of the snapshot at that time, so that
  // older snapshots can be told from the new location.
  EXPECT_TRUE(fence && fence->beforeZone == "WISKET_TOWN" && fence->baselineTick == 100);

  location.lastHeal = HealPoint{{{1, 1}, "NOWHERE"}};
  // Both failures below have to come before the first write, as the save must read the same after
  // them.
  const std::string before = Json::encode(game.save());
  EXPECT_EQ(raised([&] { projectPlayerLocation(client, location); }),
            "authority location references an unavailable heal map");
  location.lastHeal.reset();
  location.cell = {99, 99};
  EXPECT_EQ(raised([&] { projectPlayerLocation(client, location); }),
            "authority location references an unavailable local map");
  EXPECT_EQ(Json::encode(game.save()), before);
}

TEST_F(LocationProjectionTest, ALocationOnAnotherShardIsSeenOnlyWithItsWelcome) {
  PlayerLocation location = here();
  location.zone = "OXAS_HOUSE";
  location.cell = {3, 4};
  location.repelSteps = 3;
  // With the handoff pending, the player stays on the old map on screen and in the save, while
  // counters such as the repel steps are taken over at once.
  projectPlayerLocation(client, location, {.handoffPending = true});
  EXPECT_EQ(game.where(), "WISKET_TOWN 5,6 down");
  EXPECT_EQ(Save(game.save()).player().spot().map, "WISKET_TOWN");
  EXPECT_EQ(game.save().get("repelSteps"_n).integer(), 3);
  EXPECT_TRUE(client.fence().location->handoffPending);
}

TEST_F(LocationProjectionTest, AStepMayEndOnItsCellOrWhereAWarpThereLeads) {
  Snapshot snapshot = *client.snapshot();
  PlayerState& player = snapshot.players[0];
  const Table warp = Data(game.data()).maps().table("WISKET_TOWN"_n).table("warps"_n).table(1);
  // The step goes up from the cell below onto the warp and takes ticks 100 to 104.
  const Cell door = Cell::of(warp), below = door.toward(Direction::down);
  player.x = below.x, player.y = below.y;
  player.movement = PlayerMovement{100, 104, player.x, player.y, 1.0 * door.x, 1.0 * door.y, {}};

  struct Landing {
    const char* zone;
    Cell cell;
    Direction facing;
    Tick tick;
    bool matches;
  };
  // Since the step ends on a warp, 1,1 is accepted on this map as well as in the house. The last
  // two fail because the player faces left, and because tick 103 comes before the step is over.
  for (const Landing& landing : {Landing{"WISKET_TOWN", door, Direction::up, 104, true},
                                 {"WISKET_TOWN", {1, 1}, Direction::up, 104, true},
                                 {"OXAS_HOUSE", {1, 1}, Direction::up, 104, true},
                                 {"WISKET_TOWN", door, Direction::left, 104, false},
                                 {"WISKET_TOWN", door, Direction::up, 103, false}}) {
    PlayerLocation location = here();
    location.zone = landing.zone, location.cell = landing.cell;
    location.facing = landing.facing, location.serverTick = landing.tick;
    EXPECT_EQ(completedStepLocationMatches(game.data(), snapshot, player, location), landing.matches)
        << landing.zone << landing.cell.x << landing.tick;
  }
  // The step now spans three cells, from one below the door to two above it. That is refused for a
  // walk, but a spinner may carry the player so far.
  player.movement->toY -= 2;  // farther than a step
  PlayerLocation onward = here();
  onward.cell = Cell{door.x, door.y - 2};
  EXPECT_FALSE(completedStepLocationMatches(game.data(), snapshot, player, onward));
  player.movement->forcedKind = PlayerMovement::Forced::spinner;
  EXPECT_TRUE(completedStepLocationMatches(game.data(), snapshot, player, onward));
}

TEST_F(LocationProjectionTest, ABattleMovesEveryMonsterOnByOneAndBringsAtMostOneMore) {
  const std::vector<ServerMon> before = client.holdings().roster().party;
  std::vector<ServerMon> after = before;
  for (ServerMon& mon : after) mon.runtimeRevision++;
  const auto check = [&](const std::vector<ServerMon>& party, const PartyOutcome& outcome = {}) {
    // Turns the exception into its text, so that an empty text means the party was accepted.
    return raised([&] { requirePartyAfterBattle(game.data(), before, party, outcome); });
  };
  EXPECT_EQ(check(after), "");
  EXPECT_EQ(check(before), "terminal battle Kirvane revision did not advance exactly once");
  EXPECT_EQ(check({after[0]}), "terminal battle removed a stable Kirvane identity");
  // One revision further isn't enough after a defeat: the party must also come back healed.
  EXPECT_EQ(check(after, {.lost = true}), "blackout party revision or healed state is invalid");

  ServerMon newcomer = after[0];
  newcomer.kirvaneId = 99;
  newcomer.runtimeRevision = 1;
  std::vector<ServerMon> more = after;
  more.push_back(newcomer);
  BattleMon enemy;
  // A new monster needs a caught enemy of the same species and level to account for it. Raising
  // the enemy's level by one below breaks the match.
  enemy.speciesId = newcomer.speciesId, enemy.level = newcomer.level;
  constexpr auto UNEXPECTED = "terminal battle introduced an unexpected Kirvane";
  EXPECT_EQ(check(more), UNEXPECTED);
  EXPECT_EQ(check(more, {.caught = enemy}), "");
  enemy.level++;
  EXPECT_EQ(check(more, {.caught = enemy}), UNEXPECTED);

  const EvolutionRecord evolution{after[0].kirvaneId, 1,   after[0].speciesId, after[0].speciesId + 1,
                                  after[0].level,     true};
  // The record claims an evolution while the party still has the old species. Further down it is
  // the other way round, and the two are accepted only together.
  EXPECT_EQ(check(after, {.evolutions = {evolution}}), "terminal battle conflicts with its evolution history");
  after[0].speciesId++;
  after[0].species = "KINDERELL";
  EXPECT_EQ(check(after), "terminal battle changed species without evolution proof");
  EXPECT_EQ(check(after, {.evolutions = {evolution}}), "");
}

}  // namespace
}  // namespace kirvane::online
