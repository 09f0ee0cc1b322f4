/*
 * Runs short scripts, written as Lua tables, through one Gen 2 script machine and checks the pages
 * shown, the flags and variable left behind, and the start and end events. The fixture publishes
 * the machine to Lua as vm, so a test replaces its callbacks or adds scripts from Lua while C++
 * starts, updates and closes the same object. The world answers the machine's requests, at once
 * or, with late set, when the test lets it. Reading pages, requests or heard events also empties
 * them, so each check sees just what came since the last one.
 */
#include "base/ModCode.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/Raised.h"
#include "support/ScriptWorld.h"
#include "support/TestGame.h"

namespace kirvane::gen2 {
namespace {

class Gen2Vm : public testing::Test {
 protected:
  Gen2Vm() {
    game.globals.set("vm"_n, world.vm.face());
    game.lua(R"(heard = {}
      vm.commands = {}
      function text(words) return { op = 'rawtext', text = words } end
      function set(flag) return { op = 'setevent', event = flag } end)");
    // A run leaves its kind at the start and its completed flag at the end: "script true" is a
    // finished run, "script false" one cut short.
    game.events->on("script.started", game.lua("return function(e) table.insert(heard, e.ctx.kind) end"));
    game.events->on("script.ended", game.lua("return function(e) table.insert(heard, tostring(e.completed)) end"));
    world.answer("{ showText = {} }");
  }
  Value rows(const std::string& source) { return game.lua("return {" + source + "}"); }
  // The listeners look up the global heard at each event, so they write on into the new table put
  // here.
  std::string heard() { return game.lua("local all = table.concat(heard, ' ') heard = {} return all").text(); }
  // The body sees next, ctx, op, args and row. Calling next without arguments keeps the operands
  // as they were.
  void link(const std::string& body) {
    game.hooks->wrap("script.command", game.lua("return function(next, ctx, op, args, row) " + body + " end"));
  }
  using Pages = std::vector<std::string>;

  TestGame game;
  ScriptWorld world;
  // Bound to the machine inside world, so world has to be declared before it.
  Vm& vm = *world.vm.operator->();
};

TEST_F(Gen2Vm, OneRunAtATimeAndTheDeferredOneAfterIt) {
  world.late = true;
  EXPECT_FALSE(vm.start("00:0000"));
  ASSERT_TRUE(vm.start(rows("{ op = 'sdefer', script = { text 'later' } }, text 'first'")));
  EXPECT_FALSE(vm.start(rows("text 'never'")));
  EXPECT_EQ(vm.state().pending().get("kind"_n).text(), "text");
  world.finish();
  EXPECT_EQ(world.pages(), (Pages{"first", "later"}));
  // The deferred script is a run of its own with its own two events; the refused starts emit
  // nothing.
  EXPECT_EQ(heard(), "script true script true");
}

TEST_F(Gen2Vm, ADoneAnswersOnceAndOnlyItsOwnRequest) {
  world.late = true;
  vm.start(rows("text 'a', text 'b', text 'c', text 'd'"));
  const Function first = world.waiting[0].first;
  // The first call moves the run from 'a' to 'b'. The second finds its request already answered,
  // so 'c' is not shown yet.
  first({});
  first({});
  EXPECT_EQ(world.pages(), (Pages{"a", "b"}));
  game.lua("vm:resume()");
  // Together, resume and the answer to 'b' move the run one step: 'c' is shown and 'd' is not.
  world.waiting[1].first({});
  EXPECT_EQ(world.pages(), Pages{"c"});
  vm.close();
  world.waiting[2].first({});
  EXPECT_EQ(world.pages(), Pages{});
  EXPECT_EQ(heard(), "script false");
}

TEST_F(Gen2Vm, ASoundThatNeverEndsIsWaitedForThreeSeconds) {
  world.answer("{ waitSfx = false }");
  EXPECT_EQ(world.play(rows("{ op = 'waitsfx' }")), 180);
}

TEST_F(Gen2Vm, NobodyIsWaitedForWhoseModHasFailed) {
  // Each callback raises before it could call its done function, so a machine that waited for it
  // would hang. Id 0 below picks the first name in specialOrder.
  game.lua(
      "for _, work in ipairs{'showText', 'catchTutorial', 'startBattle', 'healAnim'} do"
      "  vm[work .. 'Fn'] = function() error('out of order') end end vm.specialOrder = {'HealMachineAnim'}");
  ASSERT_TRUE(
      vm.start(rows("text 'a', { op = 'catchtutorial' }, { op = 'special', id = 0 }, set(5),"
                    "{ op = 'startbattle' }")));
  EXPECT_FALSE(vm.running());
  EXPECT_TRUE(vm.eventFlag(5));
  EXPECT_EQ(vm.state().scriptVar(), 2);  // and no battle is won
}

TEST_F(Gen2Vm, ACallbackLeavesTheWaitingRunAloneButForItsVariable) {
  // The callback sets the shared variable to 5 while this run pauses, and the run then adds 1,
  // which gives 6.
  vm.start(rows("{ op = 'pause', frames = 25 }, { op = 'addval', args = { 1 } }"));
  vm.update();
  EXPECT_TRUE(vm.runCallback(rows("{ op = 'setval', args = { 5 } }")));
  // pcall swallows the error raised by the attempt to show text, yet the callback must still be
  // given up before set(9).
  game.lua(
      "vm.commands.talk = function(ctx) pcall(ctx.vm.showRaw, ctx.vm, 'no') end  vm.scripts.chatty = { { 'talk' }, "
      "set(9) }");
  const LogWatch log;
  // The second call is made only because the first returns false. Both are abandoned, but the log
  // names 'chatty' once.
  EXPECT_FALSE(vm.runCallback("chatty") || vm.runCallback("chatty"));
  EXPECT_THAT(log.lines(),
              testing::ElementsAre(testing::HasSubstr("gen2 map callback 'chatty' blocked on 'text'; abandoned")));
  EXPECT_FALSE(vm.eventFlag(9));
  // The pause of 25 lasts 50 updates. One was made before the callbacks, and they used up none of
  // the other 49.
  EXPECT_EQ(world.finish(), 49);
  EXPECT_EQ(vm.state().scriptVar(), 6);
  EXPECT_EQ(world.pages(), Pages{});
  EXPECT_EQ(heard(), "script callback true callback false callback false true");
}

TEST_F(Gen2Vm, AnAnswerThatComesDuringACallbackCountsAfterIt) {
  // The sound callback answers the waiting text from inside the map callback and notes flag 9 at
  // that moment. It must still be clear, because the waiting run goes on only once the callback
  // has ended.
  game.lua(
      "vm.showTextFn = function(_, done) answer = done end  vm.playSoundFn = function() answer() early = "
      "vm.events:get(9) end");
  vm.start(rows("text 'a', set(9)"));
  EXPECT_TRUE(vm.runCallback(rows("{ op = 'playsound' }")));
  EXPECT_TRUE(game.lua("return early").isFalse());
  EXPECT_TRUE(vm.eventFlag(9) && !vm.running());
}

TEST_F(Gen2Vm, ALostBattleInsideACallSetsNoFlagAndStartsNothing) {
  world.answer("{ startBattle = 'lose' }");
  // The map reload runs a callback even after the loss, so flag 8 is set while 9, 10 and the
  // deferred 11 are not.
  game.lua("vm.reloadMapFn = function() vm:runCallback({ set(8) }) end");
  world.play(rows(R"({ op = 'sdefer', script = { set(11) } },
    { op = 'scall', script = { { op = 'startbattle' }, { op = 'reloadmapafterbattle' }, set(9) } }, set(10))"));
  EXPECT_TRUE(vm.eventFlag(8));
  EXPECT_FALSE(vm.eventFlag(9) || vm.eventFlag(10) || vm.eventFlag(11));
  // A loss belongs to its own run: the same command in a new run ends with true.
  world.play(rows("{ op = 'reloadmapafterbattle' }"));
  EXPECT_EQ(heard(), "script callback true false script callback true true");
}

TEST_F(Gen2Vm, AFailureReachesWhoeverResumedAndLeavesNothingBehind) {
  world.late = true;
  world.answer("{ stopAutoInput = {} }");
  // Marked as the program's own code, so its error passes through to the caller of finish, unlike
  // the Lua errors of a failed mod.
  vm.face().set("catchTutorialFn"_n, ModCode::ours([](const Values&) -> Values { throw Error("broken"); }));
  vm.start(rows("{ op = 'sdefer', script = { set(9) } }, text 'a', { op = 'catchtutorial' }"));
  EXPECT_EQ(raised([&] { world.finish(); }), "broken");
  EXPECT_EQ(world.asked(), "showText(a,false) stopAutoInput()");
  // An empty run shows that the machine can start again and that the deferred set(9) went with the
  // failed run.
  world.play(rows(""));
  EXPECT_FALSE(vm.eventFlag(9));
  EXPECT_EQ(heard(), "script false script true");

  world.answer("{ catchTutorial = {} }");
  vm.start(rows("{ op = 'catchtutorial' }"));
  // Closing during the tutorial also stops the automatic input, just as the failure did.
  vm.close();
  EXPECT_EQ(world.asked(), "catchTutorial() stopAutoInput()");
}

TEST_F(Gen2Vm, ClosedFromInsideAHookItLetsThatHookFinishAndRunsNoMore) {
  game.globals.set("close"_n, Function([this](const Values&) { return vm.close(), Values{}; }));
  game.lua(
      "vm.warpCheckFn = function() vm:runCallback({ { op = 'hangup' }, set(8) }) table.insert(heard, 'back') end "
      "vm.playSoundFn = function() close() end");
  // The pcall would swallow an error used to unwind the run, so closing has to stop the later rows
  // by other means.
  link("pcall(next)");
  vm.start(rows("{ op = 'sdefer', script = { set(10) } }, { op = 'warpcheck' }, set(9)"));
  EXPECT_FALSE(vm.running() || vm.eventFlag(8) || vm.eventFlag(9) || vm.eventFlag(10));
  EXPECT_EQ(world.pages(), Pages{});
  // Both runs report their end during close, innermost first, and only then does the hook get to
  // write 'back'.
  EXPECT_EQ(heard(), "script callback false false back");
  EXPECT_FALSE(vm.start(rows("")));
}

TEST_F(Gen2Vm, DeferredStartsAndAnswersAtOnceTakeNoStack) {
  // Each runs far more often than a stack has room for.
  game.lua(R"(left = 20000
    vm.showTextFn = function(_, done) done() end
    vm.readVarFn = function(id) if id == 1 then left = left - 1 return left end end
    vm.scripts.loop = { text 'a', { op = 'readvar', var = 1 }, { op = 'iftrue', script = 'loop' } }
    vm.scripts.again = { { op = 'readvar', var = 1 }, { op = 'iffalse' }, { op = 'sdefer', script = 'again' } })");
  // The text is answered inside its own request, 20000 times over. Handling each answer by a
  // nested call would exhaust the stack.
  world.play("loop");
  EXPECT_EQ(game.lua("local was = left left = 2000 return was").integer(-1), 0);
  // At zero, iffalse without a script ends the run before sdefer; otherwise left would go on to
  // -1.
  world.play("again");
  EXPECT_EQ(game.lua("return left").integer(-1), 0);
}

TEST_F(Gen2Vm, AMillionJumpsRunInConstantMemory) {
  // A ring of a thousand lists, with the memory read once a round.
  game.lua(R"(left = 1000
    vm.readVarFn = function(id)
      if id ~= 1 then return end
      left = left - 1
      if left == 990 or left == 0 then
        collectgarbage()
        early, late = late, collectgarbage('count')
      end
      return left
    end
    for at = 1, 999 do vm.scripts['ring' .. at] = { { op = 'sjump', script = 'ring' .. at + 1 } } end
    vm.scripts.ring1000 = { { op = 'readvar', var = 1 }, { op = 'iftrue', script = 'ring1' } })");
  world.play("ring1");
  EXPECT_EQ(game.lua("return left").integer(-1), 0);
  // Each reading moves the previous one to early, so this compares round 10 with round 1000. The
  // first ten rounds let one-time allocations settle, and some 990000 jumps follow.
  EXPECT_LT(game.lua("return late - early").number(), 16) << "kilobytes";
}

TEST_F(Gen2Vm, AScriptThatCallsItselfEnds) {
  link("return next()");
  game.lua("vm.scripts.self = { { op = 'scall', script = 'self' }, set(9) }");
  const LogWatch log;
  world.play("self");
  // The nesting limit ends the whole run, not just the innermost call: no level gets to set(9),
  // and one line is logged.
  EXPECT_THAT(log.lines(), testing::ElementsAre(testing::HasSubstr("calls nest deeper")));
  EXPECT_FALSE(vm.eventFlag(9));
  EXPECT_EQ(heard(), "script false");
}

TEST_F(Gen2Vm, WhatIsNoCommandIsCountedAndLoggedOnce) {
  link("if op == 'opentext' then return 'label' end return next()");
  const LogWatch log;
  world.play(rows(
      R"({ op = 'dance' }, { op = 'dance' }, {}, { op = 'opentext' }, { op = 'opentext' }, { 'm:none' }, { 'm:none' },
    { op = 'scall', script = { { op = 'unknown', code = 227 }, set(8) } }, set(9), { op = 'truncated' }, set(10))"));
  EXPECT_EQ(log.lines().size(), 3u);
  // The two counted repeats, dance and m:none, reach 2, while a bad jump target is only marked.
  // The empty row appears in no table.
  EXPECT_EQ(spelled(game.lua("return { vm.unknownOps, vm.badBytes, vm.badJumps, vm.unknownVerbs }")),
            spelled(literal("{ { dance = 2 }, { [227] = 1, truncated = 1 }, { label = true }, { ['m:none'] = 2 } }")));
  // The unknown code ends the called script before set(8), but its caller goes on to set(9). The
  // truncated row then ends the caller.
  EXPECT_TRUE(!vm.eventFlag(8) && vm.eventFlag(9) && !vm.eventFlag(10));
}

TEST_F(Gen2Vm, AVerbChoosesTheNextRowAndOneThatRaisesCostsOnlyItsOwn) {
  game.lua(R"(vm.commands['m:bad'] = { fn = function() error('oops', 0) end }
    vm.commands['m:go'] = function(ctx, to) return to end)");
  const LogWatch log;
  // Returning 4 from the second row passes over 'skipped'. 'end' leaves the called script, so 'b'
  // follows, and 0 ends the run before 'beyond'.
  world.play(rows(R"({ 'm:bad' }, { 'm:go', 4 }, text 'skipped', { 'm:bad' }, text 'a',
    { op = 'scall', script = { { op = 'modcommand', verb = 'm:go', args = { 'end' } }, text 'ended' } }, text 'b',
    { 'm:go', 0 }, text 'beyond')"));
  EXPECT_EQ(world.pages(), (Pages{"a", "b"}));
  EXPECT_EQ(spelled(game.modErrors), spelled(literal("{ 'm: m:bad: oops' }")));
  EXPECT_EQ(log.lines().size(), 1u);
}

TEST_F(Gen2Vm, ALinkChangesOperandsButNotTheRowAndCannotLoseAJump) {
  world.answer("{ readVar = 3 }");
  vm.state().lastTalked(4);
  // Nothing is returned from next, yet the jump must still happen. A failed assert would show up
  // in the log, which is checked to be empty.
  link("seen = seen or ctx assert(seen == ctx) if op == 'setval' then next(ctx, op, { 8 }, row) else next() end");
  const Table script(rows("{ op = 'setval', args = { 1 } }, { op = 'sjump', script = { text 'there' } }, text 'here'"));
  const LogWatch log;
  world.play(script);
  EXPECT_EQ(vm.state().scriptVar(), 8);
  EXPECT_EQ(ScriptRow(script.get(1)).byte(1), 1);
  EXPECT_EQ(world.pages(), Pages{"there"});
  // readVar answers 3 for both halves of the map id, and object is the lastTalked value set above.
  EXPECT_EQ(game.lua("return seen.mapId .. ' ' .. seen.object .. ' ' .. seen.generation").text(), "3:3 4 2");
  EXPECT_THAT(log.lines(), testing::IsEmpty());
}

TEST_F(Gen2Vm, MemoryIsSavedSparselyAndReadBackFromText) {
  vm.restoreMem(literal("{ ['100'] = '300', [2] = -1, [3] = 256, x = 1, [4] = {} }"));
  vm.restoreMem({});
  // Values wrap to a byte: 300 becomes 44 and -1 becomes 255. 256 becomes 0 and is left out, like
  // the entries that are not numbers. Restoring an empty table clears nothing.
  EXPECT_EQ(spelled(vm.serializeMem()), spelled(literal("{ [100] = 44, [2] = 255 }")));
}

TEST_F(Gen2Vm, SpecialsGoByTheCartridgesOrderAndAreEachMachinesOwn) {
  game.lua(R"(vm.specialOrder = { 'CloseLink', 'FailedLinkToPast', 'Nothing' }
    vm.SPECIALS.WaitForLinkedFriend = nil)");
  EXPECT_EQ(world.special("CloseLink", 7), 7);
  EXPECT_EQ(world.special("FailedLinkToPast", 7), 1);
  EXPECT_EQ(world.special("Nothing", 7), 7);
  // Ids count from 0, so 3 lies past the three names; it is still recorded as the last special.
  world.play(rows("{ op = 'special', id = 3 }"));
  EXPECT_EQ(game.lua("return vm.lastSpecial").integer(), 3);
  // Removing a handler from one machine must not change the table another machine starts with.
  EXPECT_FALSE(ScriptWorld().vm->state().specialHandlers().get("WaitForLinkedFriend"_n).absent());
}

}  // namespace
}  // namespace kirvane::gen2
