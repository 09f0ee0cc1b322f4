/*
 * Builds a small playable overworld and drives it step by step from a test. The constructor fills
 * the data and hands the world to Lua; objects and scripts are then added before enter() puts the
 * world on the stack. Walking and reading press buttons and step the game until isIdle() holds,
 * which is the common sign that the player is free again. What Lua reports through tell() gathers
 * in a global table until told() empties it.
 */
#include "support/TestWorld.h"

#include "core/FieldDefaults.h"
#include "script/MapScripts.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// A cell's tile is the code of its letter. The comma is ground at another height.
constexpr const char* SMALL_MAPS = R"(
local function tiles(letters) return {letters:byte(1, -1)} end
local data, blocks = game.data, {}
data.maps, data.tilesets, data.text, data.text_pointers = {}, {}, {}, {}
for _, id in ipairs({'OVERWORLD', 'HOME'}) do
  data.tilesets[id] = {blocks = blocks, walkable = tiles('.,DS'), doorTiles = tiles('D'), warpTiles = tiles('S'),
                       counterTiles = tiles('='), animation = 'TILEANIM_WATER'}
end
data.field = {
  ledges = {{facing = 'down', input = 'down', standingTile = ('.'):byte(), ledgeTile = ('_'):byte()}},
  tilePairs = {land = {{tileset = 'OVERWORLD', a = ('.'):byte(), b = (','):byte()}}},
  waterTiles = {OVERWORLD = tiles('~')}, bookshelves = {HOME = tiles('B')}, flyOrder = {'TOWN'},
  boot = {startMap = 'ATTIC', startX = 3, startY = 1},
}
local function map(id, tileset, plan, def)
  def.id, def.label, def.tileset, def.width, def.height = id, id, tileset, #plan[1] / 2, #plan / 2
  def.blocks, def.objects, def.signs = {}, {}, {}
  for y = 1, #plan, 2 do
    for x = 1, #plan[1], 2 do
      local function row(at) return (plan[at]:sub(x, x + 1):gsub('.', '%0%0')):rep(2) end
      table.insert(def.blocks, #blocks)
      table.insert(blocks, tiles(row(y) .. row(y + 1)))
    end
  end
  data.maps[id], data.text_pointers[id] = def, {}
end
local function warp(x, y, destMap, destWarp) return {x = x, y = y, destMap = destMap, destWarp = destWarp} end
map('ROUTE', 'OVERWORLD', {'######',
                           '#....#',
                           '#....#',
                           '##.###'}, {connections = {south = {map = 'TOWN', offset = -1}}})
map('TOWN', 'OVERWORLD', {'####..####',
                          '#........#',
                          '#.##D#...#',
                          '#........#',
                          '#.__..~~.#',
                          '#.....~~.#',
                          '#,,......#',
                          '##########'}, {connections = {north = {map = 'ROUTE', offset = 1}},
                                          warps = {warp(4, 2, 'HOUSE', 1)}})
map('HOUSE', 'HOME', {'B####S',
                      '......',
                      '.=....',
                      '......',
                      '......',
                      '......'}, {warps = {warp(2, 5, 'LAST_MAP', 1), warp(3, 5, 'LAST_MAP', 1), warp(5, 0, 'ATTIC', 1)}})
map('ATTIC', 'HOME', {'S...',
                      '....'}, {warps = {warp(0, 0, 'HOUSE', 3)}})
)";

// How many steps walk() keeps a button down while the world still looks idle, before it takes the
// way as blocked.
constexpr int LONGEST_TURN = 6;

}  // namespace

TestWorld::TestWorld(const Table& data, const Table& save) : TestGame(data.absent() ? Table::make() : data, save) {
  // The chunk makes a block of sixteen tiles from two by two letters, each letter filling two by
  // two tiles: '#.' becomes '##..##..', which is two rows of four. Block numbers start at 0,
  // because #blocks is read before the block is inserted.
  if (data.absent()) lua(SMALL_MAPS);
  // The parameter hides the method data(), hence `this`.
  FieldDefaults::seed(this->data());
  MapScripts::clear();
  use(world, world.face());
  globals.set("ow"_n, world.face());
  lua("told = {} function tell(what) table.insert(told, tostring(what)) end");
}

TestWorld::~TestWorld() {
  // The world is a member and dies before the stack in the base class, so the stack has to let go
  // of it here.
  stack().clear();
  MapScripts::clear();
}

void TestWorld::enter(const std::string& mapId, Cell cell, Direction facing, const Table& options) {
  stack().clear();
  stack().push(world.face(), {mapId, cell.x, cell.y, directionName(facing), options});
}

void TestWorld::addObject(const std::string& mapId, const std::string& fields) {
  // The fields are pasted in as Lua source, so strings need their own quotes. The index is worked
  // out before the insertion: after two objects the new one gets 3.
  lua("local all = game.data.maps." + mapId + ".objects table.insert(all, {index = #all + 1, movement = 'STAY', " +
      "range = 'DOWN', " + fields + "})");
}

void TestWorld::addScripts(const std::string& mapId, const std::string& fields) {
  MapScripts::attachBase(mapId, Table(lua("return {" + fields + "}")));
}

bool TestWorld::isIdle() {
  return stack().top().is(world.face()) && !world.isBusy() && !world.player().moving();
}

// Gives 0 when the world is idle already, and MOST when it never came to rest, which a test can
// tell from the result.
int TestWorld::settle() {
  constexpr int MOST = 2000;
  int steps = 0;
  for (; steps < MOST && !isIdle(); steps++) step();
  return steps;
}

void TestWorld::walk(std::string_view ways) {
  for (char way : ways) {
    // The letters stand in the order of the first four BUTTONS. Another letter is not found and
    // would index far outside them, so `ways` may hold just these four.
    const Button button = BUTTONS[std::string_view("udlr").find(way)];
    hold(button);
    // The world is still idle right after the press; this step lets it see the button before
    // idleness is asked about.
    step();
    stepUntil([&] { return !isIdle(); }, LONGEST_TURN);
    // Released before settling, or the player would go on into the next cell.
    release(button);
    settle();
  }
}

std::string TestWorld::read() {
  std::string lines, last;
  stepUntil(
      [&] {
        const auto* box = objectOf<TextBox>(stack().top());
        const std::string line = box ? box->currentLine() : "";
        // A line that stays up over several steps counts once. Without a box the line is empty and
        // resets `last`, so the same words in a later box count again: "Hi", "Hi", "", "Hi" gives
        // "Hi|Hi".
        if (!line.empty() && line != last) lines += (lines.empty() ? "" : "|") + line;
        last = line;
        // Asked before pressing, since one more A could start a new conversation with whatever the
        // player faces.
        if (isIdle()) return true;
        hold(Button::a);
        release(Button::a);
        return false;
      },
      5000);
  return lines;
}

std::string TestWorld::where() const {
  const Entity player = world.player();
  return world.map().id() + " " + std::to_string(player.cell().x) + "," + std::to_string(player.cell().y) + " " +
         std::string(directionName(player.facing()));
}

std::string TestWorld::told() {
  // tell() looks up the global `told` at each call, so it goes on with the new table.
  return lua("local all = table.concat(told, ' ') told = {} return all").text();
}

}  // namespace kirvane
