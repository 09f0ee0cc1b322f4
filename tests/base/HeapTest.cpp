/*
 * Exercises the border between C++ and Lua: values held from C++, native functions called by mod
 * code and the other way round, objects with a Lua face, and fibers that suspend with Lua frames
 * on their stack. The tests mostly compile a short chunk, hand it natives that capture local
 * counters, and read those counters afterwards. Errors are followed across the border in both
 * directions, as is the end of a dropped run, which must pass through handlers without looking
 * like an error. The heap and the class tables outlive a single test, so a test that changes a
 * class puts it back.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <thread>

#include "base/BoundForMods.h"
#include "base/BoundTo.h"
#include "base/Fiber.h"
#include "base/ModCode.h"
#include "base/Object.h"

namespace kirvane {
namespace {

// The leading = makes Lua show the chunk's name as it stands in messages, here "test".
Function chunk(const char* source) {
  return Function::compile(source, "=test");
}

// Counts its living instances through the pointer it is given, so a test can see when the
// collector destroys one; with null nothing is counted.
class Menu : public Object {
 public:
  explicit Menu(int* alive = nullptr) : Object(type()), alive_(alive) {
    if (alive_) ++*alive_;
    face().set("index"_n, 1);
  }
  ~Menu() override {
    if (alive_) --*alive_;
  }
  std::string draw() const { return "row " + face().get("index"_n).shown(); }
  static const ObjectClass& type() {
    // One class table per thread, because a heap value raises when another thread uses it.
    static thread_local const ObjectClass shown{
        {"draw"_n, [](Object& menu, const Values&) { return Values{static_cast<Menu&>(menu).draw()}; }}};
    return shown;
  }

 private:
  int* alive_;
};

TEST(Heap, ModCodeChangesTheRecordsThatTheEngineReads) {
  Table monster = Table::make({{"hp"_n, 12}});
  Table party = Table::list({monster});
  Values results =
      chunk("local party = ... party[1].hp = party[1].hp + 1 table.insert(party, {hp = 3}) return #party")({party});
  EXPECT_EQ(results[0].integer(), 2);
  EXPECT_EQ(monster.get("hp"_n).integer(), 13);
  // Removing item 1 moves the appended {hp = 3} down to index 1, which the next check reads.
  EXPECT_TRUE(party.remove(1).is(monster));
  EXPECT_EQ(party.table(1).get("hp"_n).integer(), 3);
}

TEST(Heap, ANumberAsAnIntegerIsRoundedDownOrRefused) {
  // 7 is the fallback for what is refused. Rounding goes towards minus infinity, so -2.1 gives -3,
  // and -2147483647.5 gives -2147483648, which still fits; 2^31 is one too large. Strings and
  // booleans are not converted.
  const std::pair<Value, int> cases[] = {{2.9, 2},    {-2.1, -3}, {-2, -2}, {-2147483647.5, INT32_MIN},
                                         {0x1p31, 7}, {NAN, 7},   {"3", 7}, {true, 7}};
  for (const auto& [value, expected] : cases) EXPECT_EQ(value.integer(7), expected) << value.shown();
}

TEST(Heap, CopiesShareOneValueUntilTheLastIsGone) {
  Value kept;
  {
    Table made = Table::make({{"name"_n, "first"}});
    kept = made;
  }
  collectAllGarbage();
  // New tables after the collection make it likely that the memory of a table freed too early is
  // reused, which would spoil the name checked below.
  for (int i = 0; i < 100; i++) Table::make({{"name"_n, i}});
  EXPECT_EQ(Table(kept).get("name"_n).text(), "first");
}

TEST(Heap, WhatModCodeRaisesEndsAtItsBorderAndWhatOursRaisesPasses) {
  const Function::Native fails = [](const Values&) -> Values { throw Error("our fault"); };
  // When passes is false, a direct call swallows the error and returns no results; when it is
  // true, the Error leaves the call. A native wrapped as a plain Function or by boundForMods
  // counts as mod code, one wrapped by ModCode::ours or boundTo as the engine's own.
  const struct {
    const char* callback;
    bool passes;
  } cases[] = {{"function() return nil + 1 end", false},
               {"error", false},
               {"coroutine.wrap(function() error() end)", false},
               {"function() ours() end", false},
               {"menu.draw", false},
               {"handed", false},
               {"handedBound", false},
               {"ours", true},
               {"oursBound", true}};
  Menu menu;
  const Table globals = globalNames();
  Table env = Table::make({{"menu"_n, menu.face()},
                           {"handed"_n, Function(fails)},
                           {"handedBound"_n, boundForMods(menu.face(), fails)},
                           {"ours"_n, ModCode::ours(fails)},
                           {"oursBound"_n, boundTo(menu.face(), fails)}});
  // Names that env lacks, such as error and coroutine, are looked up in the real globals.
  env.meta(Table::make({{"__index"_n, globals}}));
  for (const auto& c : cases) {
    SCOPED_TRACE(c.callback);
    // Running "return ours", for example, yields the function itself as first result, without
    // calling it.
    const Function callback(Function::compile(std::string("return ") + c.callback, "=mod", env)({})[0]);
    if (c.passes)
      EXPECT_THROW(callback({}), Error);
    else
      EXPECT_EQ(callback({}).size(), 0u);
    // ModCode::run raises in all these cases, whichever side the failure comes from.
    EXPECT_THROW(ModCode::run(callback, {}), Error);
  }
  // An empty Function can be called and gives no results.
  EXPECT_EQ(Function()({}).size(), 0u);
}

TEST(Heap, ACallerIsKnownThoughHisCallWasHisLastWord) {
  const Function whoCalls([](const Values&) { return Values{ModCode::caller()}; });
  const Function calls([](const Values& given) { return ModCode::run(Function(given[0]), {}); });
  const auto modNamed = [&](const std::string& id, const std::string& source) {
    const Table env =
        Table::make({{"whoCalls"_n, whoCalls}, {"calls"_n, calls}, {"pcall"_n, globalNames().get("pcall"_n)}});
    const Function chunk = Function::compile(source, "=" + id, env);
    ModCode::claim(chunk, id);
    return std::pair(chunk, env);
  };
  // This is a tail call, so the frame of "inner" is already gone when whoCalls runs, and the Lua
  // stack alone could not name it.
  const auto [inner, innerEnv] = modNamed("inner", "return whoCalls()");
  // Here pcall stands between the mod and the native, and must not hide the mod.
  const auto [plain, plainEnv] = modNamed("plain", "local ok, who = pcall(whoCalls) return who");
  const auto [outer, outerEnv] = modNamed("outer", "local who = calls(other) return who");
  EXPECT_EQ(ModCode::run(inner, {})[0].text(), "inner");
  EXPECT_EQ(ModCode::run(plain, {})[0].text(), "plain");
  // Globals are looked up while the chunk runs, so "other" can be filled in after compiling. The
  // innermost mod is the caller: outer calls a native that runs inner, and the answer is "inner".
  Table(outerEnv).set("other"_n, inner);
  EXPECT_EQ(ModCode::run(outer, {})[0].text(), "inner");
  // Called from the test itself, with no mod running, it gives an empty name.
  EXPECT_EQ(whoCalls({})[0].text(), "");
}

TEST(Heap, FailuresKeepTheirValueAndTheirTrace) {
  try {
    ModCode::run(chunk("local function deep() error({code = 9}) end deep()"), {});
    FAIL();
  } catch (const Error& error) {
    EXPECT_EQ(Table(error.value).get("code"_n).integer(), 9);
    EXPECT_THAT(error.trace, testing::HasSubstr("in function 'deep'"));
  }
  Function refuses([](const Values&) -> Values { throw Error("bad level"); });
  // pcall returns false and then the message, hence index 1.
  EXPECT_EQ(chunk("return pcall(...)")({refuses})[1].text(), "bad level");
  Function again = chunk("local f = ... return f(f)");
  // The recursion alternates between native and Lua: endless runs again, which calls f(f), which
  // is endless once more. Neither side's depth may grow until the process crashes.
  Function endless([&](const Values& arguments) { return ModCode::run(again, {arguments[0]}); });
  EXPECT_EQ(chunk("return pcall(...)")({endless, endless})[1].text(), "stack overflow");
  // A Table made without make holds no table, so writing to it raises.
  EXPECT_THROW(Table().set("hp"_n, 1), Error);
  EXPECT_THROW(Function::compile("x = = 1", "=bad"), Error);
  EXPECT_THROW(Function::compile("\x1bLJ", "=bytes"), Error);
}

TEST(Heap, ModCodeThatNeverStopsCallingItselfFailsAndEndsNothingElse) {
  // Each source returns the function to call and, where it needs one, its argument. The first ones
  // recurse through library functions that call back into Lua: gsub, coroutines, sort and
  // __tostring.
  const struct {
    const char* source;
    int times = 1;
  } CASES[] = {
      {"local function f() return (('a'):gsub('a', f)) end return f"},
      {"local function f() return (coroutine.wrap(f)()) end return f"},
      {"local function f() error(select(2, coroutine.resume(coroutine.create(f)))) end return f"},
      {"local function f() table.sort({1, 2}, f) end return f"},
      {"local t = setmetatable({}, {__tostring = function(t) return (('%s'):format(t)) end}) return tostring, t"},
      // What has run some dozens of times is compiled, and then fails in another way.
      {"local t = setmetatable({}, {__tostring = function(t) return 'x' .. tostring(t) end}) return tostring, t", 100},
      {"local t = setmetatable({}, {__tostring = function(t) return (tostring(t)) end}) return function() "
       "local _, why for _ = 1, 400 do _, why = xpcall(tostring, error, t) end error(why, 0) end"}};
  for (const auto& [source, times] : CASES) {
    const Values made = chunk(source)({});
    const auto fails = [&] {
      try {
        ModCode::run(Function(made[0]), {made[1]});
        ADD_FAILURE() << source;
      } catch (const Error& error) {
        EXPECT_THAT(error.what(), testing::HasSubstr("stack overflow")) << source;
      }
    };
    // Failing repeatedly also shows that the heap is still usable after each overflow. The last
    // failure happens inside a fiber, where the same error has to come out.
    for (int i = 0; i < times; i++) fails();
    Fiber(fails).resume();
  }
}

TEST(Heap, AValueUsedOnAnotherThreadRaises) {
  Table record = Table::make();
  bool raised = false;
  std::thread([&] {
    // The thread first makes a table of its own, so what raises next is the use of a foreign value
    // and not the lack of any heap here.
    Table::make();
    // Caught inside the thread, since an exception that leaves a thread's function ends the
    // process.
    try {
      record.get("hp"_n);
    } catch (const std::logic_error&) {
      raised = true;
    }
  }).join();
  EXPECT_TRUE(raised);
}

TEST(Objects, ModsReplaceAMethodOfOneOrOfAll) {
  Menu first, second;
  EXPECT_FALSE(first.replaced("draw"_n));
  // The replacement goes on this one face: old draws "row 4" from the new index and the mod adds
  // "!". The second menu keeps its method.
  chunk("local menu = ... menu.index = 4 local old = menu.draw menu.draw = function(self) return old(self) .. '!' end")(
      {first.face()});
  EXPECT_EQ(first.face().call("draw"_n, {})[0].text(), "row 4!");
  EXPECT_TRUE(first.replaced("draw"_n));
  EXPECT_FALSE(second.replaced("draw"_n));
  Table methods = Menu::type().methods();
  Value original = methods.get("draw"_n);
  // A change to the class table reaches second, which has no replacement of its own, and gives
  // "<row 1>".
  chunk("local class = ... local old = class.draw class.draw = function(self) return '<' .. old(self) .. '>' end")(
      {methods});
  EXPECT_EQ(second.face().call("draw"_n, {})[0].text(), "<row 1>");
  // The class table is shared by the whole thread, so the original goes back for later tests.
  methods.set("draw"_n, original);
  EXPECT_FALSE(second.replaced("draw"_n));
}

TEST(Objects, AMethodOfAnObjectThatIsGoneRaises) {
  Value kept;
  {
    Menu gone;
    // The face outlives its object here; calling a method on it must raise instead of touching the
    // destroyed Menu.
    kept = gone.face();
  }
  EXPECT_THROW(ModCode::run(Function(Menu::type().methods().get("draw"_n)), {kept}), Error);
}

TEST(Objects, AScreenLivesForAsLongAsAModKeepsIt) {
  int alive = 0;
  Table states = Table::make();
  // The temporary Held is gone after this statement, so from here on only Lua references keep the
  // menu alive.
  states.append(Held<Menu>::make(&alive).face());
  chunk("local states = ... kept = table.remove(states) collectgarbage() collectgarbage()")({states});
  EXPECT_EQ(alive, 1);
  states.append(chunk("return kept")({})[0]);
  ASSERT_TRUE(Object::of(states.get(1)));
  EXPECT_EQ(static_cast<Menu*>(Object::of(states.get(1)))->draw(), "row 1");
  // Both references, the one in states and the global kept, must go before a collection can
  // destroy the menu.
  states.remove(1);
  chunk("kept = nil")({});
  collectAllGarbage();
  EXPECT_EQ(alive, 0);
}

TEST(Fibers, WaitBelowModCodeThatProtectsItself) {
  int waited = 0;
  Function wait([&](const Values& arguments) {
    waited += arguments[0].integer();
    Fiber::wait();
    return Values{};
  });
  Function mod = chunk("local wait = ... return pcall(function() for i = 1, 3 do wait(i) end error({code = 7}) end)");
  for (int round = 0; round < 20; round++) {
    Values results;
    Fiber run([&] { results = mod({wait}); });
    int resumes = 0;
    // Three resumes each stop at a wait and the fourth runs to the error, which makes 4. Each
    // round adds 1 + 2 + 3, so 20 rounds give 120.
    for (; !run.done(); resumes++) {
      run.resume();
      // Collecting between resumes shows that values used only by a suspended run survive.
      collectGarbage(50);
    }
    EXPECT_EQ(resumes, 4);
    EXPECT_TRUE(results[0].isFalse());
    EXPECT_EQ(Table(results[1]).get("code"_n).integer(), 7);
  }
  EXPECT_EQ(waited, 120);
}

TEST(Fibers, ADroppedRunEndsWithoutBeingTakenForAFailure) {
  bool failed = false, cleanedUp = false;
  Function wait([](const Values&) {
    Fiber::wait();
    return Values{};
  });
  // This loop catches whatever wait raises and never returns by itself, so dropping the run has to
  // end it past the pcall.
  Function unwilling = chunk("local wait = ... while true do pcall(wait) end");
  {
    Fiber catches([&] {
      // A shared_ptr calls its deleter even for a null pointer, so this marks that the fiber's
      // stack was unwound.
      std::shared_ptr<void> cleanUp(nullptr, [&](void*) { cleanedUp = true; });
      try {
        Fiber::wait();
      } catch (const std::exception&) {
        failed = true;
      }
    });
    Fiber refuses([&] { unwilling({wait}); });
    catches.resume();
    refuses.resume();
  }
  EXPECT_TRUE(cleanedUp);
  EXPECT_FALSE(failed);

  std::unique_ptr<Fiber> dropsItself;
  bool wentOn = false;
  dropsItself = std::make_unique<Fiber>([&] {
    // A run that drops its own fiber goes on until its next wait, which ends it; the line after
    // that wait is never reached.
    dropsItself.reset();
    Fiber::wait();
    wentOn = true;
  });
  dropsItself->resume();
  EXPECT_FALSE(wentOn);

  // Mod code in which that happens finishes what it does.
  int calls = 0;
  // After drop the Lua expression still completes, so count runs twice, but the run ends when the
  // chunk returns to C++ and wentOn stays false.
  const Function drop([&](const Values&) { return dropsItself.reset(), Values{}; });
  const Function count([&](const Values&) { return Values{++calls}; });
  dropsItself = std::make_unique<Fiber>([&] {
    chunk("local drop, count = ... drop() return count() + count()")({drop, count});
    wentOn = true;
  });
  dropsItself->resume();
  EXPECT_EQ(calls, 2);
  EXPECT_FALSE(wentOn);

  // Ours between two calls of mod code must not take the end for a failure of the inner one.
  const Function end([&](const Values&) -> Values {
    dropsItself.reset();
    throw RunEnded{};
  });
  const Function between([&](const Values&) {
    // The catch takes std::exception, as ordinary engine code does, and must not see RunEnded on
    // its way out.
    try {
      ModCode::run(chunk("local stop = ... stop()"), {end});
    } catch (const std::exception&) {
      failed = true;
    }
    return Values{};
  });
  dropsItself = std::make_unique<Fiber>([&] { chunk("local call = ... call()")({between}); });
  dropsItself->resume();
  EXPECT_FALSE(failed);
}

TEST(Fibers, TwoRunsWaitWhileTheyHandleAFailure) {
  std::string handled;
  auto handles = [&](const char* text) {
    return [&handled, text] {
      try {
        throw Error(text);
      } catch (const Error& error) {
        // Suspends inside a catch block. The order one, two, one, two finishes the handlers in the
        // order they began, not nested, so each fiber needs its own record of the exception being
        // handled; otherwise what() could give the other's text.
        Fiber::wait();
        handled += error.what();
      }
    };
  };
  Fiber one(handles("one")), two(handles("two"));
  for (Fiber* run : {&one, &two, &one, &two}) run->resume();
  EXPECT_EQ(handled, "onetwo");
}

}  // namespace
}  // namespace kirvane
