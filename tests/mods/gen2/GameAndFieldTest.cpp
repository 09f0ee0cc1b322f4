/*
 * Plays the part of older mods: Lua that asks for modules by their old names runs against a
 * second-generation game, and its answers are compared as words, nil and refusals included. The
 * tests go from the coverage lists through the game, collision, boxes and people to the world API
 * that each mod gets for itself. State carries over from row to row within a test, so the order of
 * rows matters. Walks, warps and scripts need frames from step, walk or settle before their
 * outcome can be read.
 */
#include "mods/gen2/Facaded.h"
#include "world/gen2/WorldAPI.h"

namespace kirvane::gen2 {
namespace {

// Lists and coverage rows are handed out as copies: two calls of modules() give tables that are
// not equal, and setting members.new to 1 leaves the next reading at backed. A member without an
// entry has the status nil, which is not the same as absent. ADAPTERS holds a function for Game,
// whose result is the very face that resolve gives, and a module name for BoxMenu.
TEST_F(Facaded, CoverageIsPublishedInCopiesWithTheWeakerStatus) {
  expect({{"local all = Compat.modules() return #all, all[1], all[15], all == Compat.modules()",
           "15 src.battle.BattleState src.world.WorldAPI false"},
          {"Compat.memberStatus('src.world.Map', 'cellTile'), Compat.memberStatus('src.world.Map', 'renderer'), "
           "Compat.memberStatus('src.world.Map', 'DELTA'), Compat.memberStatus('src.world.Map', 'x')",
           "warned absent backed nil"},
          {"local name = 'src.script.Commands' return Compat.serves(name), Compat.coverage(name), Compat.resolve(name)",
           "false nil nil"},
          {"Compat.coverage('src.world.NPC').members.new = 1 local row = Compat.coverage('src.world.NPC') "
           "return row.members.new, row.kind, row.target",
           "backed alias src.world.gen2.Npc"},
          {"Compat.resolve('src.core.Game') == Compat.ADAPTERS['src.core.Game'](), Compat.ADAPTERS['src.ui.BoxMenu']",
           "true src.ui.gen2.PcMenu"}});
}

// The name is taken several times over before the call, yet the warning lists old and older once,
// in the order they came, and the empty id leaves no trace.
TEST_F(Facaded, AWarningNamesEveryModThatHasTakenTheName) {
  for (const char* id : {"old", "older", "old", ""}) Gen2Compat::resolve("src.world.Collision", id);
  take({"src.world.Collision"});
  expect({{"Collision.load({})", "nil", "[old, older] Collision.load: Orvo has no data.field.tilePairs"}});
}

// The facade keeps no game of its own but asks the bound function at the time of the call. The
// same Game table, taken at the start, must therefore answer without a game and then from the real
// one.
TEST_F(Facaded, TheGameAnswersFromWhatIsLiveAtTheCall) {
  take({"src.core.Game"});
  hasGame = false;
  // Without a game the bound function gives an empty table: the speed falls back to 1 and the rest
  // is nil. The x written here is not kept for later, as game.x is still nil further down.
  expect({{"Game.x = 1 return Game:logicSpeed(), Game.data, Game.applyOptions, Game.save, Game.writeOptions()",
           "1 nil nil nil"}});
  hasGame = true;
  // These stubs do no more than tell their name, whether self was the real game, and their
  // argument. What changes beyond that, such as the saved speed of 3 after applyOptions, is the
  // facade's doing.
  game.lua(R"(for _, name in ipairs{'applyOptions', 'persistOptions', 'continueGame', 'say'} do
                game[name] = function(self, given) tell(name, self == game, given) end end)");
  // Names that differ between the generations are mapped for reading and writing: data.sprites
  // reads gen2Sprites, and writes to icons and overworld land in gen2Icons and world. data.field
  // is written through but reads as nil with a warning. A speedOverride of '0.5' makes the speed
  // 1, neither the half asked for nor the saved 3.
  expect({{"Game == game, next(Game), Game.save == game.save, game.x, Game.overworld", "false nil true nil nil"},
          {"Game.step", "nil", "[old] Game.step has no Gen 2 backing: Orvo's logic tick"},
          {"Game.linkNet", "nil", "[old] Game.linkNet is not on the Gen 2 service owner"},
          {"Game.data == Game.data, Game.data.sprites == game.data.gen2Sprites, Game.data.moves == game.data.moves",
           "true true true"},
          {"Game.data.field = 7 return Game.data.field, game.data.field", "nil 7", "game.data.field is Gen 1 only"},
          {"Game.data.icons = 8 return game.data.gen2Icons", "8"},
          {"Game.overworld = 9 return game.world", "9"},
          {"Game:applyOptions{speed = 3} return Game.logicSpeed(), game.save.options.speed", "3 3"},
          {"Game.speedOverride = '0.5' return Game.logicSpeed()", "1"}});
  // Empties the record, which already holds the applyOptions call from the rows above.
  told();
  // Whether the mod passes the facade or the game, the function must get the real game as self.
  // restoreSave arrives as continueGame and writeOptions as persistOptions; the second argument of
  // restoreSave gets no further than a warning.
  game.lua("Game:say('a') Game.say(game, 'b') Game:restoreSave('c', 'backup') Game:writeOptions()");
  EXPECT_EQ(told(), "say true a, say true b, continueGame true c, persistOptions true nil");
  EXPECT_EQ(timesLogged("Game:restoreSave's `recovered`"), 1);
}

// A refusal comes with its reason as a second result: bounds, tile or entity. A hook on
// movement.collision is asked after the facade has reached its own verdict and may overturn it.
TEST_F(Facaded, AStepIsJudgedAsThePlayersOwnAndModsHaveTheLastWord) {
  // Cell (1, 0) can be entered from the left but not left to the right, (3, 0) is water, (0, 1) is
  // solid and the boy stands on (2, 1), so this small map yields all three reasons.
  addMap("YARD", {".|.~", "#..."}, "objects = {{x = 2, y = 1, sprite = 'SPRITE_BOY'}}");
  begin("YARD", {0, 0});
  take({"src.world.Collision", "src.world.Map"});
  // The mover is a bare table with a cell and a surfing flag and not a person of the world, so
  // these fields must be enough for a verdict.
  game.lua(R"(function can(x, y, way, surfing)
                return Collision.canMove(world.map, world.entities, {cellX = x, cellY = y, surfing = surfing}, way) end)");
  // Collision and Map share one direction table: an unknown way leaves 3 4 as it is, until
  // Map.DELTA.sideways = {2, 0} turns it into 5 4. The water at (3, 0) is passable once the last
  // argument or the surfing flag is true.
  expect({{"can(0, 0, 'right')", "true"},
          {"can(0, 0, 'up')", "false bounds"},
          {"can(0, 0, 'down')", "false tile"},
          {"can(1, 0, 'right')", "false tile"},
          {"can(2, 0, 'right')", "false tile"},
          {"can(2, 0, 'right', true)", "true"},
          {"can(2, 0, 'down')", "false entity"},
          {"Collision.target(3, 4, 'sideways')", "3 4"},
          {"Map.DELTA.sideways = {2, 0} return Collision.target(3, 4, 'sideways')", "5 4"},
          {"local def, set = world.map.def, world.map.tileset return Map.defIsWaterCell(def, set, 3, 0), "
           "Map.defPassable(def, set, 3, 0), Map.defPassable(def, set, 3, 0, true), Map.isOutside(def), "
           "Map.new(def, set):isWalkableCell(0, 1)",
           "true false true true false"}});
  // Wrapped after the plain answers have been read, since it turns verdicts around: down into the
  // solid cell becomes true, and right becomes false with the reason that the hook has put into
  // step.
  wrap("movement.collision", "function(next, allowed, step) step.reason = 'mod' return not allowed end");
  expect({{"can(0, 0, 'down')", "true"}, {"can(0, 0, 'right')", "false mod"}});
}

// Defaults such as 16 frames to a step and 8 on the bicycle are given, and constants in the data
// passed come before them. For the other keys the answer is nil with a warning, so a mod must be
// ready for nil: walk has a sprite to offer, but surf and the whole playerSprites table do not.
TEST_F(Facaded, OnlyTheDefaultsThatHoldOnBothGenerationsAreAnswered) {
  take({"src.world.FieldDefaults"});
  expect({{"FieldDefaults.world(nil, 'stepFrames'), FieldDefaults.constant({}, 'world').bikeStepFrames", "16 8"},
          {"FieldDefaults.world({constants = {world = {stepFrames = 9}}}, 'stepFrames')", "9"},
          {"FieldDefaults.world({}, 'poisonDamage')", "nil", "FieldDefaults.world(poisonDamage): Orvo's step"},
          {"FieldDefaults.fieldValue({}, 'playerSprites', 'walk')", "SPRITE_TOVAL"},
          {"FieldDefaults.fieldValue({}, 'playerSprites', 'surf')", "nil", "has no data.field playerSprites.surf"},
          {"FieldDefaults.fieldValue({}, 'playerSprites')", "nil", "returns the whole Gen 1 table"},
          {"FieldDefaults.field({}, 'rods')", "nil", "FieldDefaults.field(rods)"},
          {"FieldDefaults.seed({})", "nil", "src.world.FieldDefaults.seed has no Gen 2 backing"}});
}

// A deposit starts at the current box and goes on past the last to the first. Its result is the
// number of the box used, or nil when none has room, and the current box stays the same.
TEST_F(Facaded, ARecordIsDepositedInTheNextBoxWithRoom) {
  take({"src.kirvane.Boxes"});
  game.lua("save = {currentBox = 20, party = {}} mon = {species = 'PECKIT', hp = 1}");
  // ensure brings the currentBox of 20 down to 14. Twenty deposits fill box 14, so the next lands
  // in box 1, and moving it back fails because 14 is still full. With 20 + 1 + 259 = 280 records,
  // which is 14 times 20, all places are taken and one more deposit gives nil.
  expect({{"#Boxes.ensure(save), save.currentBox, #Boxes.ensure(), Boxes.active(), Boxes.COUNT", "14 14 0 nil 14"},
          {"for _ = 1, 20 do Boxes.deposit(save, {}) end return Boxes.deposit(save, mon), save.boxes[1][1] == mon",
           "1 true"},
          {"Boxes.isFull(save), Boxes.count(save, 1), Boxes.move(save, 1, 1, 14)", "true 1 false The BOX is full."},
          {"for _ = 1, 259 do Boxes.deposit(save, {}) end return Boxes.deposit(save, {}), #Boxes.active(save)",
           "nil 20"}});
}

// The mod itself puts the person it has built into world.npcs, and from then on the world must
// move and draw him like its own people.
TEST_F(Facaded, SomebodyMadeInTheOldWayWalksAmongThePeopleUntilTheMapIsLeft) {
  addMap("YARD", {"....", "....", "....", "...."});
  begin("YARD", {0, 0});
  take({"src.world.NPC"});
  // NPC.update is replaced after the guest has been made and inserted, so a count above 0 shows
  // that the world looks the function up at the time of the call.
  game.lua(R"(
    function make(fields) return NPC.new(game.data, 'YARD', fields) end
    guest = make{index = 9, sprite = 'SPRITE_OF_OLD', x = 2, y = 2, movement = 'WALK', range = 'UP_DOWN'}
    table.insert(world.npcs, guest)
    local update = NPC.update
    updates = 0
    function NPC.update(...) updates = updates + 1 return update(...) end)");
  // Old fields are translated: WALK with UP_DOWN becomes the pacing movement with a radius of 3,
  // and the old sprite comes out as SPRITE_TOVAL. The second person stands at (3, 0) looking left
  // and turns down to face a player at (3, 1).
  expect({{"guest.spriteId, guest.def.radius.y, guest.def.movement == NPC.MOVE.PACE_UP_DOWN", "SPRITE_TOVAL 3 true"},
          {"local one = make{movement = 'STAY', range = 'LEFT', sprite = 'SPRITE_BOY', x = 3, y = 0} "
           "local first = one.facing one:facePlayer{cellX = 3, cellY = 1} return first, select(4, one:pose())",
           "left down 0 false false"}});
  run("say 'Hello'");
  // The loop waits until he has changed rows. Its limit of 2000 frames makes a guest who stands
  // still fail the check below instead of hanging the run.
  for (int steps = 0; steps < 2000 && answer("guest.cellY") == "2"; steps++) step();
  expect({{"guest.cellX, guest.cellY ~= 2, updates > 0", "2 true true"}});

  // A wrapper that shifts by 0 must leave the picture as it was, so wrapping alone disturbs
  // nothing. With a shift of 5 the picture must change, which proves that he is drawn through
  // NPC.draw.
  const PixelData plain = picture();
  game.lua("local draw = NPC.draw function NPC.draw(self, x, y) draw(self, x + shift, y) end shift = 0");
  EXPECT_TRUE(picture() == plain);
  game.lua("shift = 5");
  EXPECT_FALSE(picture() == plain);

  // Warping to the map he is already on still gathers the people anew, and as YARD has no objects
  // of its own here, none are left.
  game.lua("world:warpToMapId('YARD', 1, 1)");
  settle();
  EXPECT_EQ(answer("#world.npcs"), "0");
}

// Sprite, condition and wrapped update are set before the first frame, since the follower comes
// out by itself once the condition holds. After two steps to the right the player is at (2, 0) and
// the follower one cell behind at (1, 0).
TEST_F(Facaded, TheFollowerComesOutForAModThatMayWrapItsSteps) {
  addMap("YARD", {"....", "...."});
  begin("YARD", {0, 0}, Direction::right);
  take({"src.world.BramblitFollower", "src.core.Game"});
  game.lua(R"(Follower = BramblitFollower
    Follower.SPRITE = 'SPRITE_BOY'
    Follower.setShouldSpawn(function(_, ow) return ow.map.id == 'YARD' end)
    local update = Follower.update
    function Follower.update(...) updated = true return update(...) end)");
  step();
  walk("rr");
  // With keepBramblit the same follower stays and moves to the player's column, 2. Without it
  // first is no longer the current one, so a mod must ask again after a change of map.
  expect({{"first = Follower.current(world) return updated, first.spriteId, Follower.at(world, 1, 0) == first",
           "true SPRITE_BOY true"},
          {"Follower.onMapEntered(Game, world, {keepBramblit = true}) return Follower.current() == first, first.cellX",
           "true 2"},
          {"Follower.onMapEntered(game, world) return Follower.current() == first", "false"},
          {"world.bramblitTrail == world.followerTrail, Follower.talk()", "true false"}});
}

// Gives one game two separate world APIs, mine and theirs, so that tests can tell what belongs to
// a mod from what is shared. No world is begun here, which lets a test ask before there is one.
class SecondModWorld : public Facaded {
 protected:
  SecondModWorld() {
    for (const char* id : {"mine", "theirs"}) game.globals.set(Value(id), Held<WorldAPI>::make(game, id).face());
    addMap("POND", {"..", ".."});
    // The boy hangs on event flag 900: hiding him sets it, and clearing it brings him back.
    addMap("YARD", {"..\"~", ".#.."},
           "objects = {{x = 2, y = 1, name = 'BOY', sprite = 'SPRITE_BOY', eventFlag = 900}}");
  }
};

// A mod may remove the person it has spawned, but not one spawned by another. Refusals come as nil
// with a reason and raise no error.
TEST_F(SecondModWorld, PeopleComeGoAndWalk) {
  expect({{"mine:current()", "nil no overworld"}});
  begin("YARD", {0, 0});
  expect(
      {{"table.concat(mine:mapOverview().rows, '/'), mine:current().mapId", "..\"~/.#.. YARD"},
       {"mine:spawnNpc('YARD', {sprite = 'SPRITE_BOY', x = 0, y = 1, scriptKey = {say 'New here'}})", "YARD_obj_2"}});
  EXPECT_EQ(talk(Direction::down), "New here");
  expect({{"theirs:removeNpc('YARD_obj_2')", "nil not this mod's object"},
          {"mine:removeNpc('YARD_obj_2'), #world.npcs", "true 1"},
          {"mine:toggleObject('POND', 'BOY', false)", "nil map is not active"},
          {"mine:toggleObject('YARD', 'BOY', false), #world.npcs, mine:getFlag(900)", "true 0 true"},
          {"mine:setFlag('EVENT_GOT_IT', true)", "nil Gen 2 event flags are numbers: EVENT_GOT_IT is none"},
          {"mine:setFlag(900, false)", "true"}});
  // Gives the world a frame after flag 900 was cleared, because the next row needs the boy on the
  // map again.
  step();
  // scriptMove starts the walk and returns at once, so the second call meets it under way and is
  // refused. The callback has run by the time settle returns, with the boy one cell on, at (3, 1).
  expect({{"boy = mine:npc('YARD', 1) return boy:scriptMove('right', 1, function() arrived = true end)", "true"},
          {"boy:scriptMove('left')", "nil a movement is already running"}});
  settle();
  expect({{"arrived, boy.npc.frozen, boy:position()", "true nil 3 1"},
          {"mine:warpTo('POND', 5, 5)", "nil outside the map"},
          {"mine:warpTo('POND', 1, 1)", "true"}});
  settle();
  EXPECT_EQ(where(), "POND 1 1");
  // The handle outlasts the boy's map and must say so rather than give his old cell.
  expect({{"boy:position()", "nil no longer on the map"}});
}

// An unknown command is treated in two ways. queueScript looks through the list first and runs
// none of it, which is why flag 901 stays unset, whereas the script of a spawned person leaves out
// the unknown command and goes on with the rest.
TEST_F(SecondModWorld, AQueuedScriptRunsWholeOrNotAtAllAndWhoeverIsBroughtSkipsWhatNobodyKnows) {
  // The mod's own command gets a context first and then the argument from its row. The amounts 2
  // and 3 from the two scripts add up to the 5 checked at the end.
  game.lua("game.data.commands = {count = function(ctx, by) counted = (counted or 0) + by end}");
  begin("YARD", {0, 0});
  expect(
      {{"mine:queueScript{{'set_flag', 901}, {'give_item', 'POTION'}}",
        "nil unsupported script command in a Gen 2 game: give_item"},
       {"mine:queueScript{{'show_text', 'Off we go'}, {'warp', 'POND', 1, 0, 'left'}, {'set_flag', 902}, {'count', 2},"
        "{'set_flag', 'mod:met'}, {'set_flag', 'mod:gone'}, {'clear_flag', 'mod:gone'}}",
        "true"}});
  EXPECT_EQ(settle(), "Off we go");
  EXPECT_EQ(where(), "POND 1 0");
  // A flag with the prefix mod: is kept in the save under the mod's id and without the prefix. The
  // flag gone was set and cleared again, so next comes upon met.
  expect({{"mine:getFlag(901), mine:getFlag(902), mine:current().facing, counted", "false true left 2"},
          {"next(game.save.modData.mine)", "met true"},
          {"mine:spawnNpc('POND', {sprite = 'SPRITE_BOY', x = 0, y = 0, scriptKey = {{'give_item', 'POTION'},"
           "{'show_text', 'Hi!'}, {'count', 3}}})",
           "POND_obj_1"}});
  EXPECT_EQ(talk(Direction::left), "Hi!");
  expect({{"counted", "5"}});
}

// theirs was made before the class was taken and patched, yet it gives the patched answer, so
// members are looked up on the class at the call. Ending the session must take the patch away from
// instances that live on.
TEST_F(SecondModWorld, APatchOfTheClassReachesEveryModsOwnUntilTheSessionEnds) {
  begin("YARD", {0, 0});
  game.lua("game.save.inventory.BICYCLE = 1");
  take({"src.world.WorldAPI"});
  expect({{"mine:availableFieldActions()[1].id, mine:useFieldAction('surf')", "bike nil field action unavailable"},
          {"WorldAPI.new(game, 'third'):useFieldAction('bike')", "true"},
          {"function WorldAPI.current() return 'patched' end return theirs:current()", "patched"}});
  settle();
  EXPECT_TRUE(world->isCycling());
  Gen2Compat::endSession();
  expect({{"theirs:current().mapId, theirs.new", "YARD nil"}});
}

}  // namespace
}  // namespace kirvane::gen2
