/*
 * Plays small lists of Gen 2 script rows in a ScriptWorld and compares three results with a table:
 * the hooks the commands called with their arguments, the script variable afterwards and the
 * frames spent. check() builds a fresh world for each case, so nothing carries over between them.
 * A hook that a case does not name is not recorded, and the command then falls back on its own
 * default, which many cases test on purpose. The final test checks movement bytes and the small
 * calculations around them without running a script.
 */
#include "script/gen2/Movement.h"
#include "support/Lua.h"
#include "support/Rolls.h"
#include "support/ScriptWorld.h"

namespace kirvane::gen2 {
namespace {

constexpr int KEPT_VAR = 77;  // what the script variable holds before each case

// hooks holds Lua fields that name each hook and its answer, and asked lists the expected calls in
// order. The defaults mean that the variable is untouched and no frame passes.
struct CommandCase {
  const char *rows, *hooks, *asked;
  int scriptVar = KEPT_VAR, frames = 0;
};

// A row is written as its command, then its bytes and named fields. 'yes' sets the variable to 9.
void check(std::initializer_list<CommandCase> cases) {
  // Puts a setval of 77 in front, then moves the first element of each row to op and the rest to
  // args. The positional entries are cleared from the back, leaving the named fields in place:
  // {'loadvar', 3, 7} becomes op 'loadvar' with args {3, 7}.
  const Function toRows = Function::compile(R"(
    local rows = ...
    table.insert(rows, 1, { 'setval', 77 })
    for _, row in ipairs(rows) do
      row.op, row.args = row[1], { unpack(row, 2) }
      for at = #row, 1, -1 do row[at] = nil end
    end
    return rows)",
                                            "=rows");
  for (const auto& [rows, hooks, asked, scriptVar, frames] : cases) {
    SCOPED_TRACE(rows);
    ScriptWorld world(literal(R"({
      gen2Scripts = { yes = { { op = 'setval', args = { 9 } }, { op = 'endall' } }, movements = { m = { 12 } },
                      wall = { { op = 'jumptext', text = 'b' } } },
      gen2Text = { a = 'A', b = 'B {STRBUF}{STRBUF}', seen = 'S', won = 'W' },
      gen2EventTables = { decorations = { DOLL = { script = 'wall' },
        DECODESC_POSTER = { script = 'wall', posters = { { decoration = 4, script = 'yes' } } } } } })"));
    // Object 6 is what the commands may substitute for 254, so a 6 in the expected calls shows
    // that the substitution took place.
    world.vm->state().lastTalked(6);
    world.vm->state().trainerObject(
        literal("{ class = 2, member = 3, event = 40, seenText = 'seen', winText = 'won', scriptKey = 'yes' }"));
    world.answer(std::string("{") + hooks + "}");
    EXPECT_EQ(world.play(toRows({literal(std::string("{") + rows + "}")})[0]), frames);
    std::string got = world.asked();
    // Text line breaks are written as '/' in the tables. Spaces are dropped from both sides, so
    // the tables can be laid out freely but do not check spacing.
    std::ranges::replace(got, '\n', '/');
    std::string expected = asked;
    for (std::string* text : {&got, &expected}) std::erase(*text, ' ');
    EXPECT_EQ(got, expected);
    EXPECT_EQ(world.vm->state().scriptVar(), scriptVar);
    // A misspelt command in a table row fails here instead of passing as a row that does nothing.
    EXPECT_TRUE(world.vm->state().unknownOps().empty());
  }
}

TEST(Gen2Commands, EndsLeaveOneListAndBranchesAreJumps) {
  // After scall the caller goes on, 9 + 1 = 10, even though 'yes' closes with endall; after sjump
  // it does not, leaving 9. A missing script is passed over, and addval wraps at a byte: 77 + 255
  // = 332, less 256 is 76. The comparisons are strict, so 77 is neither greater nor less than 77.
  check({{"{'scall', script='yes'}, {'addval', 1}", "", "", 10},
         {"{'sjump', script='yes'}, {'addval', 1}", "", "", 9},
         {"{'scall', script='lost'}, {'memcall'}, {'addval', 255}", "", "", 76},
         {"{'jumpstd'}, {'addval', 1}", "", ""},
         {"{'memjump'}, {'addval', 1}", "", ""},
         {"{'credits'}, {'addval', 1}", "", ""},
         {"{'halloffame'}, {'addval', 1}", "hallOfFame={}", "hallOfFame()"},
         {"{'iftrue', script='yes'}, {'addval', 1}", "", "", 9},
         {"{'iffalse', script='yes'}, {'ifnotequal', value=77, script='yes'}", "", ""},
         {"{'ifgreater', value=77, script='yes'}, {'ifless', value=77, script='yes'}", "", ""},
         {"{'ifgreater', value=76, script='yes'}", "", "", 9},
         {"{'ifless', value=78, script='yes'}", "", "", 9},
         {"{'ifequal', value=77, script='yes'}", "", "", 9}});
}

TEST(Gen2Commands, WaitsTakeTheirFrames) {
  // pause and showemote count two frames per unit, so 60 gives 120 and 30 gives 60. wait counts
  // six, so 10 gives 60, and deactivatefacing adds its 3 for 63. An earthquake lasts its value
  // modulo 64: 80 gives 16 and 64 gives none.
  check({{"{'pause', frames=0}, {'wait', 0}, {'earthquake', 64}", "earthquake={}", "earthquake(64,0)"},
         {"{'pause', frames=60}", "", "", KEPT_VAR, 120},
         {"{'wait', 10}, {'deactivatefacing', 3}", "", "", KEPT_VAR, 63},
         {"{'earthquake', 80}", "earthquake={}", "earthquake(80,16)", KEPT_VAR, 16},
         {"{'showemote', 1, 254, 30}", "showEmote={}", "showEmote(1,254,30)", KEPT_VAR, 60},
         {"{'specialsound'}", "playSound={}", "playSound(1)", KEPT_VAR, 1},
         {"{'writetext', text='a'}, {'playsound', id=300}", "playSound={}", "playSound(300)", KEPT_VAR, 1}});
}

TEST(Gen2Commands, FlagsVariablesAndMemory) {
  // Two-byte arguments come low byte first: 9, 1 is flag 265 and 1, 2 is address 513. Event and
  // engine flags are separate sets, so setflag 9 leaves event 9 clear. A writeMem hook answering
  // false leaves the value to the script's own memory, where readmem finds 5, while true means the
  // hook took it and readmem gives 0. Results are cut to a byte: 300 becomes 44 and 256 becomes 0.
  // checktime takes a bit mask, so 7 covers times 0 to 2 but not 3.
  check({{"{'setevent', event=9}, {'checkevent', event=9}", "onFlagsChanged={}", "onFlagsChanged()", 1},
         {"{'setflag', 9, 1}, {'checkflag', flag=265}", "onFlagsChanged={}", "", 1},
         {"{'setflag', flag=9}, {'checkevent', event=9}", "", "", 0},
         {"{'setflag', flag=9}, {'clearflag', flag=9}, {'checkflag', flag=9}", "", "", 0},
         {"{'clearflag', flag=9}", "setEngineFlag={}", "setEngineFlag(9,false)"},
         {"{'checkmapscene', 2, 3}", "getMapScene={}", "getMapScene(2,3)", 255},
         {"{'checkscene'}", "", "", 0},
         {"{'loadvar', 3, 7}, {'writevar', var=4}", "writeVar={}", "writeVar(3,7) writeVar(4,77)"},
         {"{'loadmem', 1, 2, 5}, {'readmem', 1, 2}", "writeMem=false", "writeMem(513,5)", 5},
         {"{'writemem', 1, 2}, {'readmem', 1, 2}", "writeMem=true", "writeMem(513,77)", 0},
         {"{'loadmem', 1, 2, 5}, {'readmem', 1, 2}", "readMem=300", "readMem(513)", 44},
         {"{'callasm', 3, 1, 2}", "callAsm={}", "callAsm(nil,3,513)"},
         {"{'callasm', label='X'}", "callAsm=256", "callAsm(X,0,0)", 0},
         {"{'checktime', 7}", "getTimeOfDay=3", "getTimeOfDay()", 0},
         {"{'checktime', 4}", "getTimeOfDay=2", "getTimeOfDay()", 1},
         {"{'checksave'}", "", "", 1},
         {"{'checksave'}", "checkSave=false", "checkSave()", 0},
         {"{'random', 0}", "", "", 0}});
  ScriptWorld world;
  // check() has no way to set the dice, so this case builds its own world, and a roll of 2 comes
  // out as the result of random 3.
  const Rolls highest{2};
  world.vm->dice = highest;
  world.play(literal("{ { op = 'random', args = { 3 } } }"));
  EXPECT_EQ(world.vm->state().scriptVar(), 2);
}

TEST(Gen2Commands, TextsNamesAndMenus) {
  // A text followed by yesorno is shown with true so that it stays up during the question. Without
  // a yesorno hook the answer is 0. A missing text shows as '...', and a waitbutton straight after
  // a text asks for no second press. repeattext acts only on 255, 255 and only once there is a
  // text to repeat. The string buffer replaces both marks literally, so its own '%s' and {STRBUF}
  // are not expanded again.
  check(
      {{"{'writetext', text='a'}, {'yesorno'}", "showText={}, yesorno=true", "showText(A,true) yesorno()", 1},
       {"{'writetext', text='x'}, {'waitbutton'}, {'yesorno'}", "showText={}, waitButton={}", "showText(...,false)", 0},
       {"{'voskpic', 4}, {'waitbutton'}, {'closevoskpic'}, {'waitbutton'}", "waitButton={}", "waitButton()"},
       {"{'rawtext', text='R', stay=true, hold=30}", "showText={}", "showText(R,true,60)"},
       {"{'repeattext', 255, 255}, {'writetext', text='a'}, {'repeattext', 255, 254}, {'repeattext', 255, 255}",
        "showText={}", "showText(A,false) showText(A,false)"},
       {"{'jumptextfaceplayer', text='b'}, {'addval', 1}", "showText={}, facePlayer={}",
        "facePlayer() showText(B {STRBUF}{STRBUF},false)"},
       {"{'getstring', string='%s{STRBUF}'}, {'jumptext', text='b'}", "showText={}",
        "showText(B %s{STRBUF}%s{STRBUF},false)"},
       {"{'getnum'}, {'getlandmarkname', 2}, {'getmonname', 1}",
        "setStringBuffer={}, getLandmarkName={}, getMonName={}",
        "setStringBuffer(77) getLandmarkName(2) getMonName(1) setStringBuffer()"},
       {"{'getname', 1, 5}, {'getname', 4, 6}", "getName='N', getItemName='I'", "getName(1,5) getItemName(6)"},
       {"{'loadmenu', 1, 2}, {'_2dmenu'}", "openMenu=3", "openMenu({address=513},2d)", 3},
       {"{'verticalmenu'}", "", "", 0}});
}

TEST(Gen2Commands, ObjectsMapsAndSounds) {
  // disappear and turnobject turn 254 into the last talked object, 6, while appear and
  // applymovement pass 254 on. An unknown movement is not passed on at all. loademote 255 takes
  // the variable, 77. changeblock halves its coordinates, 7 and 3 giving 3 and 1. A warp to group
  // 0 asks badWarp, and reloadMap only when that hook is missing. A poster runs the script for the
  // decoration in its slot, here 4, or else the general one.
  check({{"{'disappear', 254}, {'appear', 254}, {'turnobject', object=254, facing=6}",
          "disappear={}, appear={}, turnObject={}", "disappear(6) appear(254) turnObject(6,left)"},
         {"{'applymovement', object=254, movement='m'}, {'applymovement', movement='x'}, {'setlasttalked'},"
          "{'applymovementlasttalked', movement='m'}",
          "applyMovement={}", "applyMovement(254,{[1]=12}) applyMovement(1,{[1]=12})"},
         {"{'loademote', 255}, {'follow', 2, 0}", "loadEmote={}, follow={}", "loadEmote(77) follow(2,0)"},
         {"{'musicfadeout', 1, 1, 0x90}", "fadeOutMusic={}", "fadeOutMusic(257,16)"},
         {"{'changeblock', 7, 3, 9}, {'changemapblocks', 8, 1, 2}", "changeBlock={}, changeMapBlocks={}",
          "changeBlock(3,1,9) changeMapBlocks(8,513)"},
         {"{'warpfacing', 5, 1, 2, 3, 4}, {'warp', 1, 2, 3, 4}, {'warp', 0, 2}", "warpTo={}, badWarp={}, reloadMap={}",
          "warpTo(1,2,3,4,up) warpTo(1,2,3,4) badWarp()"},
         {"{'warp', 0}, {'refreshmap'}, {'reloadmap'}", "reloadMap={}", "reloadMap() reloadMap(false) reloadMap(true)"},
         {"{'writecmdqueue', queue={type=2}}, {'delcmdqueue', 2}", "writeCmdQueue={}, delCmdQueue=true",
          "writeCmdQueue(0,{type=2}) delCmdQueue(2)", 0},
         {"{'delcmdqueue', 2}", "", "", 1},
         {"{'elevator', floors={1}}", "elevator={floor=1}", "elevator({[1]=1})", 1},
         {"{'elevator'}", "elevator={floor=1}", "", 0},
         {"{'describedecoration', decorationName='DECODESC_POSTER'}", "decorationSlot=4",
          "decorationSlot(DECODESC_POSTER)", 9},
         {"{'describedecoration', decorationName='DECODESC_POSTER'}, {'addval', 1}", "showText={}",
          "showText(B {STRBUF}{STRBUF},false)"}});
}

TEST(Gen2Commands, WhatThePlayerOwns) {
  // Money bytes come high byte first and coin bytes low byte first, so both spellings of 0x0bb8
  // mean 3000. The checks give 0 for more than the amount, 1 for exactly that and 2 for less.
  // Totals stay in range: 999994 + 10 stops at 999999 and 50 - 100 at 0. givevosk asks about a
  // nickname only when no name is given. verbosegiveitemvar reads item 255 as the variable, which
  // plain giveitem does not. A tree is marked as picked only if the item could be given.
  check({{"{'checkmoney', 1, 0, 0x0b, 0xb8}", "getMoney=3000", "getMoney(1)", 1},
         {"{'checkcoins', 0xb8, 0x0b}", "getCoins=3001", "getCoins()", 0},
         {"{'checkcoins', 1}", "", "", 2},
         {"{'givemoney', 0, 0, 0, 10}", "getMoney=999994, setMoney={}", "getMoney(0) setMoney(0,999999)"},
         {"{'takecoins', 100}", "getCoins=50, setCoins={}", "getCoins() setCoins(0)"},
         {"{'givecoins', 100}", "setCoins={}", ""},
         {"{'giveegg', 7}", "giveEgg=true", "giveEgg(7,5)", 2},
         {"{'checkvoskmail', 1}", "checkVoskMail='x'", "checkVoskMail(1)", 2},
         {"{'givevosk', 1, 9, 0, 1, name='N', otName='O'}", "giveVosk={species='X'}, yesorno={}",
          "giveVosk(1,9,0,{nickname=N,otName=O})"},
         {"{'givevosk', 1}", "giveVosk={species='X'}, yesorno=false, showText={}",
          "giveVosk(1,5,0) showText(Give a nickname to/the X you/received?,true) yesorno()"},
         {"{'itemnotify'}, {'giveitem', 255}", "giveItem={}, showText={}", "giveItem(255,1)", 1},
         {"{'takeitem', 3}", "takeItem=true", "takeItem(3,1)", 1},
         {"{'verbosegiveitemvar', 255, 2}",
          "readVar=3, giveItem=true, getItemPocket='KEY_ITEM', specialSound={}, showText={}",
          "readVar(2) giveItem(77,3) showText({PLAYER} received/?.,false) specialSound(77) getItemPocket(77)"
          "showText({PLAYER} put the/? in/the KEY POCKET.,false)",
          1},
         {"{'verbosegiveitem', 4}", "giveItem=false, specialSound={}, showText={}",
          "giveItem(4,1) showText({PLAYER} received/?.,false) showText(The ITEM POCKET/is full…,false)", 0},
         {"{'fruittree', 2}, {'addval', 1}", "fruitTreeItem=8, fruitTreeReset={}, fruitTreePicked=true, giveItem={}",
          "fruitTreeItem(2) fruitTreeReset() fruitTreePicked(2)", 8},
         {"{'fruittree', 2}", "giveItem=false, fruitTreePick={}", "giveItem(0,1)", 0},
         {"{'fruittree', 2}", "giveItem=true, fruitTreePick={}, playSound={}",
          "giveItem(0,1) fruitTreePick(2) playSound(1)", 1},
         {"{'voskmart', 1, 2, 1}", "openMart={}", "openMart(1,258)"}});
}

TEST(Gen2Commands, BattlesAndCalls) {
  // startbattle uses up the loaded opponents, so the second call passes none. randomwildmon drops
  // the loaded trainer. 'draw' gives 2 and 'caught' gives 0, like a win. scripttalkafter jumps to
  // the trainer's script, so addval is skipped. For a phone number, 0 means added, 1 means that
  // yes was answered but the number was not added, and 2 means declined. swarm with three
  // arguments moves the first to the end, and with two it passes 0 there.
  check({{"{'loadwildmon', 1, 2}, {'loadtemptrainer'}, {'startbattle'}, {'startbattle'}", "startBattle='draw'",
          "startBattle({class=2,member=3},{level=2,species=1}) startBattle()", 2},
         {"{'loadtrainer', 1, 2}, {'randomwildmon'}, {'startbattle'}", "startBattle='caught'", "startBattle()", 0},
         {"{'endifjustbattled'}, {'startbattle'}, {'reloadmapafterbattle'}, {'checkjustbattled'}, "
          "{'endifjustbattled'}, {'addval', 1}",
          "", "", 1},
         {"{'trainertext', 1}, {'winlosstext'}, {'trainertext', 1}, {'trainertext', 0}", "showText={}",
          "showText(W,false) showText(...,false) showText(S,false)"},
         {"{'trainerflagaction', 1}, {'trainerflagaction', 2}", "", "", 1},
         {"{'setevent', event=40}, {'trainerflagaction', 3}, {'checkevent', event=40}", "", "", 0},
         {"{'encountermusic'}, {'scripttalkafter'}, {'addval', 1}", "encounterMusic={}", "encounterMusic(2)", 9},
         {"{'swarm', 4, 5}, {'swarm', 1, 4, 5}", "setSwarm={}", "setSwarm(4,5,0) setSwarm(4,5,1)"},
         {"{'loadbramblitdata'}, {'catchtutorial', 3}",
          "autoInputStream={}, catchTutorial={}, stopAutoInput={}, reloadMap={}",
          "autoInputStream(CATCH_TUTORIAL) catchTutorial({level=5,species=25},3) stopAutoInput() reloadMap(true)"},
         {"{'askforphonenumber', 5}", "yesorno=true, addPhoneNumber=true", "yesorno() addPhoneNumber(5)", 0},
         {"{'askforphonenumber', 5}", "yesorno=true", "yesorno()", 1},
         {"{'askforphonenumber', 5}", "addPhoneNumber=true", "", 2},
         {"{'specialphonecall', 0, 1}, {'checkphonecall'}", "", "", 0},
         {"{'specialphonecall', 5}, {'checkphonecall'}", "", "", 1},
         {"{'specialphonecall', 5}, {'checkphonecall'}", "getSpecialCall=0", "getSpecialCall()", 0},
         {"{'hangup'}", "playSound={}, showText={}, hangUp={}", "playSound(107) showText(Click!,false) hangUp()"}});
}

TEST(Gen2Movement, BytesAtTheEdgesOfTheirFamilies) {
  using enum MovementAction::Kind;
  // Bytes that carry a direction hold it in their low two bits, in the order down, up, left,
  // right, so 0x1f steps right and 0x2d jumps up. Sleeps grow by 16 frames per byte from 0x3e:
  // 0x46 is eight further on, and 9 * 16 = 144.
  const std::pair<int, MovementAction> cases[] = {{0x03, {turn, Direction::right}},
                                                  {0x04, {step}},
                                                  {0x1f, {step, Direction::right}},
                                                  {0x20, {step, Direction::down, true}},
                                                  {0x2b, {step, Direction::right, true}},
                                                  {0x2d, {jump, Direction::up}},
                                                  {0x37, {jump, Direction::right}},
                                                  {0x38, {sliding}},
                                                  {0x3b, {.kind = fixFacing, .on = true}},
                                                  {0x3d, {nop}},
                                                  {0x3e, {.kind = sleep, .frames = 16}},
                                                  {0x46, {.kind = sleep, .frames = 144}},
                                                  {0x48, {end}},
                                                  {0x4f, {nop}},
                                                  {0x4d, {.kind = teleportTo, .frames = 48}},
                                                  {0x56, {.kind = treeShake, .frames = 24}}};
  for (const auto& [byte, action] : cases) EXPECT_EQ(Movement::decodeByte(byte), action) << byte;
  EXPECT_EQ(Movement::forcedMovementBytes(Direction::left), (std::array{0x4f, 0x10, 0x26, 0x4f, 0x10, 0x02, 0x47}));
  EXPECT_EQ(Movement::stepByte(Direction::right), 0x0f);
  // The values follow a sine with a period of 64 and an amplitude of 96, centred on -96 and
  // rounded down. At height 8 that is -96 + 67.9 = -28.1, hence -29.
  for (const auto& [height, offset] : {std::pair{0, -96}, {8, -29}, {16, 0}, {32, -96}, {33, -106}, {48, -192}})
    EXPECT_EQ(Movement::teleportYOffset(height), offset) << height;
  // Each pose lasts four frames, but the count starts one frame ahead: frame 3 gives (3 + 1) / 4 =
  // 1, and frame 15 gives 4, which wraps to pose 0.
  for (const auto& [frame, pose] : {std::pair{2, 0}, {3, 1}, {14, 3}, {15, 0}})
    EXPECT_EQ(Movement::treeShakeIndex(frame), pose);
}

}  // namespace
}  // namespace kirvane::gen2
