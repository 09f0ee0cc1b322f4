/*
 * Builds small maps from letters, starts a world on the save and plays it through button presses.
 * A map has to be added before the world begins on it, and a world must be loaded before anything
 * steps or walks. Walking, talking and running a script each set something off and then settle,
 * which keeps stepping and pressing until the player is free and returns the texts met on the way.
 * Sound, input, the top screen and the world all advance in the one step method.
 */
#include "support/Gen2WorldTest.h"

#include "core/FixedStep.h"
#include "display/GameViewport.h"
#include "display/Tilt.h"
#include "ui/gen2/Fit.h"
#include "world/HeldDirection.h"
#include "world/gen2/People.h"

namespace kirvane::gen2 {

namespace {

// Looked up with `at`, so a plan with a letter that is not listed here throws.
const std::map<char, int> PLAN_LETTERS{
    {'.', collision("FLOOR")},        {'#', collision("SOLID")},      {'"', collision("GRASS")},
    {'~', collision("WATER")},        {'@', collision("WHIRLPOOL")},  {'W', collision("WATERFALL")},
    {'c', collision("CURRENT_LEFT")}, {'i', collision("ICE")},        {'>', collision("PUSH_RIGHT")},
    {'v', collision("PUSH_DOWN")},    {'/', collision("DOWNHILL")},   {'_', collision("LEDGE")},
    {'|', collision("RAIL_RIGHT")},   {'=', collision("COUNTER")},    {'B', collision("BOOKSHELF")},
    {'D', collision("DOOR")},         {'m', collision("MAT_DOWN")},   {'S', collision("STAIRS")},
    {'O', collision("HOLE")},         {'P', collision("WARP_PANEL")}, {'t', collision("SAPLING")},
    {'T', collision("SHAKING_TREE")}};

constexpr const char* ROW_HELPERS = R"(
  local movements = game.data.gen2Scripts.movements
  return {
    say = function(text) return {op = 'rawtext', text = text} end,
    row = function(op, ...) return {op = op, args = {...}} end,
    move = function(object, ...)
      local key = 'test:' .. table.concat({...}, ' ')
      movements[key] = {...}
      return {op = 'applymovement', object = object, movement = key}
    end,
  })";

// Takes all pages at once from the box's table, whatever page it shows: pages of "Hello", "there"
// and of "Bye" give "Hello there Bye".
std::string wordsOf(const Table& box) {
  std::string words;
  for (const Table& page : ListOf<Table>(box.get("pages"_n)))
    for (const Value& line : ListOf<Value>(page)) words += (words.empty() ? "" : " ") + line.text();
  return words;
}

}  // namespace

Gen2WorldTest::Gen2WorldTest(const std::string& edition) : Gen2Test(edition) {
  for (const auto& [name, helper] : Table(game.lua(ROW_HELPERS)).entries()) game.globals.set(name, helper);
  context.options().set("textSpeed"_n, "FAST");
}

Gen2WorldTest::~Gen2WorldTest() {
  // The world goes first, while the game that it runs on still exists. Zoom and tilt are not held
  // by the world, so they are reset by hand or the next test would start with them.
  world.reset();
  Zoom::reset();
  Tilt::reset();
}

// Each block of the plan is one of a tileset of its own.
MapDef Gen2WorldTest::addMap(const std::string& id, const std::vector<std::string>& plan, const std::string& fields) {
  const Table model = context.data().tilesets().table("TILESET_NEVRA"_n);
  // Blocks count from 0 but these lists from 1, so both lists start with an entry for block 0,
  // which the plan does not use.
  Table blocks = Table::make(), kinds = Table::list({Table::make()}),
        tiles = Table::list({model.table("blocks"_n).get(1)});
  for (size_t y = 0; y < plan.size(); y += 2)
    for (size_t x = 0; x < plan[0].size(); x += 2) {
      // The four cells go in the order top left, top right, bottom left, bottom right. An odd
      // number of rows or columns makes `at` throw here.
      const auto kind = [&](int right, int down) { return PLAN_LETTERS.at(plan.at(y + down).at(x + right)); };
      // Read before the append: the first block gets 1, while its kinds land at position 2 of the
      // list, which is block 1 when counted from 0. A plan of 4 by 2 cells thus has blocks 1 and
      // 2.
      blocks.append(kinds.length());
      kinds.append(Table::list({kind(0, 0), kind(1, 0), kind(0, 1), kind(1, 1)}));
      tiles.append(tiles.get(1));
    }
  context.data().tilesets().set(
      Value(id), Table::make({{"image"_n, model.get("image"_n)}, {"blocks"_n, tiles}, {"collision"_n, kinds}}));

  MapDef def(Table::make({{"id"_n, id},
                          {"group"_n, 26},
                          {"map"_n, ++mapsAdded_},
                          {"width"_n, plan[0].size() / 2},
                          {"height"_n, plan.size() / 2},
                          {"blocks"_n, blocks},
                          {"tileset"_n, id},
                          {"environment"_n, "ROUTE"},
                          {"landmark"_n, 1}}));
  // After the defaults, so that a test's fields win over them.
  for (const auto& [key, value] : record(fields).entries()) def.set(key, value);
  for (int index = 0; ObjectDef object : def.objects()) object.set("index"_n, ++index);
  context.data().maps().set(Value(id), def);
  return def;
}

void Gen2WorldTest::begin(const std::string& map, Cell cell, Direction facing) {
  save().set("position"_n,
             Table::make({{"map"_n, map}, {"x"_n, cell.x}, {"y"_n, cell.y}, {"facing"_n, directionName(facing)}}));
  resume();
}

// Also replaces a running world: the new one reads its place from the save, and the game's face
// and the Lua global must both point to it, since the old one is gone.
void Gen2WorldTest::resume() {
  world = std::make_unique<World>(game);
  game.face().set("world"_n, world->face());
  game.globals.set("world"_n, world->face());
  if (!world->load()) throw Error(world->status());
  step();
}

Monster Gen2WorldTest::addToParty(const std::string& species, int level) {
  const Monster monster = Mon::make(game.data(), species, level);
  Mon::stampOT(save(), monster);
  save().party().append(monster);
  return monster;
}

// Sound and input move on in every step. A screen on top that answers its update keeps the step to
// itself: the world then neither sees the buttons nor moves.
void Gen2WorldTest::step(int times) {
  for (int i = 0; i < times; i++) {
    hear(FixedStep::STEP);
    game.input().step();
    if (ask(top(), "update"_n, {FixedStep::STEP})) continue;
    world->pollInput(game.input());
    if (game.input().wasPressed(Button::a)) world->interact();
    world->step();
  }
}

void Gen2WorldTest::hold(Button button, int steps) {
  game.hold(button);
  step(steps);
  game.release(button);
}

// If the player is already free this returns at once without a step, so callers press or start
// something first. With answers "yn" the first question gets A and the second is left to the B
// presses, as are those after the answers run out.
std::string Gen2WorldTest::settle(std::string_view answers) {
  std::string said;
  Table last;
  for (int patience = 5000; !(top().absent() && world->acceptsMenuInput()); patience--) {
    if (patience == 0) throw Error("the player does not come free at " + where() + ", after: " + said);
    const Table screen = top();
    // A box stays on top for many rounds, but its words are noted and an answer is used up only in
    // the round in which it appears.
    const bool isNew = !std::exchange(last, screen).is(screen);
    if (isNew && screen.get("isTextBox"_n).truthy()) said += (said.empty() ? "" : " / ") + wordsOf(screen);
    // Must be worked out before the letter is removed below, or the next question's answer would
    // be taken.
    const bool yes = !screen.get("labels"_n).absent() && answers.starts_with('y');
    if (isNew && !screen.get("labels"_n).absent() && !answers.empty()) answers.remove_prefix(1);
    if (yes && isNew) hold(Button::a, 1);
    // B is tapped every other round, so that a step with the button up lies between and the next
    // tap counts as a new press. With no screen there is nothing to tap away, and the world just
    // steps.
    screen.absent() || patience % 2 ? step() : hold(Button::b, 1);
  }
  return said;
}

// Each letter starts the answers from their beginning: walk("rr", "y") says yes to the first
// question after either step.
std::string Gen2WorldTest::walk(std::string_view ways, std::string_view answers) {
  std::string said;
  for (const char letter : ways) {
    // The place in "dulr" is the direction's number, so this text must keep the order of the enum.
    // Other letters are not allowed.
    const auto way = static_cast<Direction>(std::string_view("dulr").find(letter));
    step();
    // Turned directly, so the short press that follows is not needed for turning.
    world->player().face(way);
    hold(buttonOf(way), 1);
    const std::string now = settle(answers);
    said += (said.empty() || now.empty() ? "" : " / ") + now;
  }
  return said;
}

std::string Gen2WorldTest::talk(Direction facing, std::string_view answers) {
  step();
  world->player().face(facing);
  hold(Button::a, 1);
  return settle(answers);
}

std::string Gen2WorldTest::run(const std::string& rows, std::string_view answers) {
  if (!world->startScript(record(rows))) throw Error("the script does not start");
  return settle(answers);
}

std::string Gen2WorldTest::where() const {
  const Cell cell = world->player().cell();
  return world->map().id() + " " + std::to_string(cell.x) + " " + std::to_string(cell.y);
}

Npc Gen2WorldTest::object(int index) const {
  return world->people().objectEntity(index + 1);
}

PixelData Gen2WorldTest::picture(Size window) {
  return TestWindow::frame(window, [&] {
    GameViewport::begin(2);
    world->draw();
    {
      // Its block ends before the viewport is finished, so the fit holds for the stack alone.
      const Fit::Entered fit(Fit::of(window.width, window.height));
      game.stack().draw();
    }
    GameViewport::finish(game);
  });
}

}  // namespace kirvane::gen2
