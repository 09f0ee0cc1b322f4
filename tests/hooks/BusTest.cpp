/*
 * Checks how listeners and hooks written as Lua functions behave when the game tells an event or
 * runs a built-in action. Each test registers callbacks on an EventBus or HookBus, triggers them
 * mostly through Runtime, and compares the results, the number of built-in runs and the logged
 * lines. Events tell listeners one after another about a payload, while hooks stand around a
 * built-in function and reach it through the `next` they are given. Runtime must have the buses
 * installed before it is used, so tests that make a new HookBus install it again. Later tests
 * cover continuing after a hook has ended and scripts that wait inside one.
 */
#include <gmock/gmock.h>

#include "base/Fiber.h"
#include "hooks/AskMods.h"
#include "hooks/EventBus.h"
#include "hooks/HookBus.h"
#include "hooks/Runtime.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// The result is a function that runs the whole source when called, and the arguments of that call
// reach the source as `...`.
Function chunk(const std::string& source) {
  return Function::compile(source, "=mod");
}
// What a mod writes as a function.
Function mod(const std::string& source) {
  // Prefixing `return` turns the function expression into a chunk whose first result is the
  // function itself, so the chunk has to be run once here.
  return Function(chunk("return " + source)({})[0]);
}

// Installs new buses and an empty error table for each test and takes them out of Runtime
// afterwards. The members are initialised before the constructor body runs, so the buses exist by
// the time they are installed, although they are declared below it.
class Bus : public testing::Test {
 protected:
  Bus() { Runtime::install(events, hooks, errors); }
  ~Bus() override { Runtime::reset(); }

  std::shared_ptr<EventBus> events = std::make_shared<EventBus>();
  std::shared_ptr<HookBus> hooks = std::make_shared<HookBus>();
  Table errors = Table::make();
  LogWatch log;
};

// The higher priority hears first, and equal priorities keep the order in which they were added.
// Here 5 comes before the two at 0, and -3 comes last.
TEST_F(Bus, ListenersHearByPriorityAndThenInTheirOrder) {
  Table heard = Table::make();
  auto listener = [&](const char* name) {
    // The lambda holds its own Table handle, yet what it appends shows up in the outer `heard`,
    // because both refer to the same Lua table.
    return Function([heard, name](const Values&) mutable {
      heard.append(name);
      return Values{};
    });
  };
  events->on("map.entered", listener("low"), -3);
  events->on("map.entered", listener("first"));
  events->on("map.entered", listener("high"), 5);
  Function off = events->on("map.entered", listener("second"), 0);
  Runtime::emit("map.entered"_n, {});
  off({});
  // Taking a listener off twice must do no harm. The second round then lacks only "second".
  off({});
  Runtime::emit("map.entered"_n, {});
  EXPECT_EQ(chunk("return table.concat(..., ' ')")({heard})[0].text(), "high first second low high first low");
}

// The failing listener has priority 1 and runs first. It sets level to 7 before it raises, and the
// next one makes that 8, so changes made before a failure stay in the shared payload.
TEST_F(Bus, AFailingListenerIsLoggedAndTheOthersSeeTheSamePayload) {
  events->on("kirvane.before_give", mod("function(gift) gift.level = 7 error('no luck', 0) end"), 1, "modA");
  events->on("kirvane.before_give", mod("function(gift) gift.level = gift.level + 1 end"));
  Table gift = Table::make({{"level"_n, 5}});
  events->emit(std::string("kirvane.before_give"), gift);
  EXPECT_EQ(gift.get("level"_n).integer(), 8);
  EXPECT_THAT(log.lines(), ElementsAre("[error] [modA] event kirvane.before_give: no luck"));
}

// A round tells the listeners that were there when it began, whatever is added or taken off
// meanwhile. The first emit starts an outer round, and the once-listener at priority 9 starts a
// second one inside it. `stays` is taken off in the inner round but is counted in both, which
// gives 2.
TEST_F(Bus, ListenersComeAndGoWhileAnEventIsTold) {
  int late = 0, once = 0, stays = 0;
  auto counter = [](int& count) {
    return Function([&count](const Values&) {
      count++;
      return Values{};
    });
  };
  Function off;
  events->on("game.ready", Function([&](const Values&) {
               off({});
               events->on("game.ready", counter(late));
               return Values{};
             }));
  off = events->on("game.ready", counter(stays));
  events->once("game.ready", Function([&](const Values&) {
                 // A once-listener has to be off the bus before it is called. Otherwise the emit
                 // below would reach it again and recurse without end.
                 once++;
                 Runtime::emit("game.ready"_n, {});
                 return Values{};
               }),
               9);
  Runtime::emit("game.ready"_n, {});
  EXPECT_EQ(once, 1);
  EXPECT_EQ(stays, 2);  // it was there when both rounds began
  EXPECT_EQ(late, 0);
  Runtime::emit("game.ready"_n, {});
  EXPECT_EQ(stays, 2);
  // The first listener ran in both earlier rounds and added one counter each time. Both are heard
  // now, while the third, added during this round, has to wait for the next.
  EXPECT_EQ(late, 2);

  off = events->once("game.ready", counter(once));
  Runtime::emit("game.ready"_n, {});
  EXPECT_EQ(once, 2) << "taken off only after this round began";
}

// Asking first whether anybody listens lets a caller skip work, so the answer must turn to no when
// the last listener goes, whether by its own off function or by the removal of its owner.
TEST_F(Bus, QuestionsAnswerNoOnceNobodyIsLeft) {
  EXPECT_FALSE(Runtime::wants("game.ready"_n));
  Function off = events->on("game.ready", mod("function() end"), {}, "modA");
  EXPECT_TRUE(Runtime::wants("game.ready"_n));
  off({});
  EXPECT_FALSE(Runtime::wants("game.ready"_n));
  events->on("game.ready", mod("function() end"), {}, "modA");
  // The empty owner matches only listeners registered under that name, so the one of modA stays.
  events->removeOwner("");
  EXPECT_TRUE(Runtime::wants("game.ready"_n));
  events->removeOwner("modA");
  EXPECT_FALSE(Runtime::wants("game.ready"_n));

  Function out = hooks->wrap("battle.damage", mod("function(next) return 0 end"), {}, "modA");
  out({});
  EXPECT_TRUE(Runtime::wantsHook("battle.damage"_n));  // until somebody sweeps
  auto builtIn = [](const Values&) { return Values{1}; };
  // The removed link would have answered 0. The 1 shows that it no longer takes part, even though
  // its chain was still reported just before.
  EXPECT_EQ(Runtime::call("battle.damage"_n, builtIn, {})[0].integer(), 1);
  // modB owns no links here, yet after this removal the emptied chain is gone too.
  hooks->removeOwner("modB");
  EXPECT_FALSE(Runtime::wantsHook("battle.damage"_n));
  // The off functions can outlive the buses, since a mod may keep them. Calling them after both
  // buses are gone must do nothing instead of reaching freed memory.
  hooks.reset();
  events.reset();
  Runtime::reset();
  off({});
  out({});
}

// Both buses check the name and the callback in the same way and differ only in the first word of
// the message. The number 5 is refused as a name, so it is not turned into text.
TEST_F(Bus, WrongNamesAndCallbacksAreRefused) {
  struct Case {
    Value name, callback;
    const char* message;
  };
  for (const Case& c : {Case{"", mod("print"), "name is required"}, Case{5, mod("print"), "name is required"},
                        Case{"x", 5, "callback must be a function"}}) {
    SCOPED_TRACE(c.message);
    // Returns the text of the Error that the call raises, or an empty string when it raises none,
    // which then fails the comparison.
    auto message = [&](auto add) -> std::string {
      try {
        add();
      } catch (const Error& error) {
        return error.what();
      }
      return "";
    };
    EXPECT_EQ(message([&] { events->on(c.name, c.callback); }), std::string("event ") + c.message);
    EXPECT_EQ(message([&] { events->once(c.name, c.callback); }), std::string("event ") + c.message);
    EXPECT_EQ(message([&] { hooks->wrap(c.name, c.callback); }), std::string("hook ") + c.message);
  }
  // A refused wrap must not leave an empty chain behind under the name it was given.
  EXPECT_TRUE(hooks->chains().all().empty());
}

// Each chain stands around a built-in behaviour that returns its first argument plus one, or raises it when it is text.
TEST_F(Bus, LinksChangeReplaceAndRepeatTheBuiltInBehaviour) {
  struct Case {
    std::vector<const char*> links;  // the outermost first
    Value given;
    std::string expected;  // the results, or what was raised
    int runs;
    std::vector<std::string> log;
  };
  // Calling `next()` without arguments hands on those that the link itself was given. With two
  // such links around 1, the built-in makes 2 and the links make it 3 and then 4.
  const char* plusOne = "function(next) return next() + 1 end";
  const char* passes = "function(next, ...) return next() end";
  // Level 0 makes Lua leave the source position out of the message, so the logged text can be
  // compared exactly.
  const char* failsFirst = "function(next) error('oops', 0) end";
  const char* failsAfter = "function(next) next() error('late', 0) end";
  const char* catches = "function(next) local ok, why = pcall(next) return 'caught ' .. why end";
  const char* raisesItsOwn = "function(next) pcall(next) error('mine', 0) end";
  // In the second case the outer link adds 10 * 1 to what the inner one gets for 7, so 8 becomes
  // 18. The third shows that `next(5)` does not change what a later `next()` hands on. A link that
  // fails before `next` is skipped, and one that fails afterwards leaves the result from further
  // in. An error of the built-in itself passes through unlogged unless a link catches it. Once the
  // built-in has run, a failing link never causes a second run.
  for (const Case& c :
       {Case{{plusOne, plusOne}, 1, "4", 1, {}},
        Case{{"function(next, x) return next(x) + 10 * x end", "function(next, x) return next(7) end"}, 1, "18", 1, {}},
        Case{{"function(next, x) next(5) return next() end"}, 1, "2", 2, {}},
        Case{{"function(next, ...) return select('#', ...) end"}, 1, "1", 0, {}},
        Case{{"function(next) return 0 end", plusOne}, 1, "0", 0, {}},
        Case{{"function(next) next(7) end"}, 1, "nil", 1, {}}, Case{{"function(next) return end"}, 1, "nil", 0, {}},
        Case{{failsFirst, plusOne}, 1, "3", 1, {"[warn] [m1] hook exp.gain failed: oops -- link skipped"}},
        Case{{plusOne, failsAfter},
             1,
             "3",
             1,
             {"[warn] [m2] hook exp.gain failed after next: late -- downstream result kept"}},
        Case{{passes, passes}, "bad", "raised bad", 1, {}}, Case{{passes, catches}, "bad", "caught bad", 1, {}},
        Case{{passes, raisesItsOwn},
             "bad",
             "raised mine",
             1,
             {"[warn] [m2] hook exp.gain failed: mine -- vanilla already ran, not retried"}},
        Case{{"function(next) next() return next() end",
              "function(next) if ran then ran = nil error('2nd', 0) end ran = 1 return next() end"},
             1,
             "2",
             1,
             {"[warn] [m2] hook exp.gain failed: 2nd -- vanilla already ran, not retried"}},
        Case{{plusOne, "function(next) return next('bad') end"}, 1, "raised bad", 1, {}}}) {
    SCOPED_TRACE(c.links[0] + std::string(" ") + c.expected);
    hooks = std::make_shared<HookBus>();
    Runtime::install(events, hooks, errors);
    log = LogWatch();
    // Falling priorities put the first link outermost, and the owners m1 and m2 tell in the log
    // which link failed.
    for (size_t i = 0; i < c.links.size(); i++)
      hooks->wrap("exp.gain", mod(c.links[i]), -static_cast<int>(i), "m" + std::to_string(i + 1));
    int runs = 0;
    auto builtIn = [&](const Values& given) {
      runs++;
      if (given[0].kind() == Kind::text) throw std::runtime_error(given[0].text());
      return Values{given[0].number() + 1};
    };
    std::string answer;
    try {
      answer = Runtime::call("exp.gain"_n, builtIn, {c.given})[0].shown();
    } catch (const std::exception& error) {
      answer = std::string("raised ") + error.what();
    }
    EXPECT_EQ(answer, c.expected);
    EXPECT_EQ(runs, c.runs);
    EXPECT_EQ(log.lines(), c.log);
  }
}

// askMods checks what mods hand on and what they answer. From 3 the built-in gives 6. `next(4)`
// gives 8, which also stands when the link then answers with a table. `next('four')` makes the
// built-in fail, so it runs a second time with the original 3. A link that answers wrongly without
// calling `next` leaves the one run to askMods.
TEST_F(Bus, AnAnswerThatEntersTheRulesIsOneTheyCanWorkWith) {
  const struct {
    const char* link;
    int answer, runs;
    const char* log;
  } cases[] = {{"function(next) return next(4) end", 8, 1, ""},
               {"function(next) return next('four') end", 6, 2, "failed on what a mod handed on: not a number"},
               {"function(next) next(4) return {} end", 8, 1, "the built-in answer counts"},
               {"function() return 'six' end", 6, 1, "answered six"},
               {"function() end", 6, 1, "answered nil"}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.link);
    hooks = std::make_shared<HookBus>();
    Runtime::install(events, hooks, errors);
    log = LogWatch();
    hooks->wrap("exp.gain", mod(c.link));
    int runs = 0;
    const auto twice = [&](const Values& given) {
      runs++;
      if (given[0].kind() != Kind::number) throw Error("not a number");
      return Values{given[0].number() * 2};
    };
    const auto isNumber = [](const Values& answer) { return answer[0].kind() == Kind::number; };
    EXPECT_EQ(askMods("exp.gain"_n, twice, {3}, isNumber)[0].integer(), c.answer);
    EXPECT_EQ(runs, c.runs);
    EXPECT_THAT(log.lines().empty() ? "" : log.lines().back(), HasSubstr(c.log));
  }
  // To a question, no answer is a no.
  for (const char* silent : {"function() end", "function() return nil end", "function(next) next() return end"}) {
    hooks = std::make_shared<HookBus>();
    Runtime::install(events, hooks, errors);
    hooks->wrap("evolution.check", mod(silent));
    // No check is passed here, so a missing answer is not replaced by the built-in one. The third
    // link even ran the built-in, which said true, and the result is still a no.
    EXPECT_FALSE(askMods("evolution.check"_n, [](const Values&) { return Values{true}; }, {})[0].truthy()) << silent;
  }
}

// A C++ exception crosses the Lua hook and must come out with its own type, so that callers can
// still catch it by that type. Trailing nils have to be counted as well: two arguments go in and
// three values come out.
TEST_F(Bus, AHookKeepsTheKindOfAFailureAndTheNumberOfValues) {
  hooks->wrap("save.write", mod("function(next, ...) return next(...) end"));
  struct DiskFull : std::runtime_error {
    using std::runtime_error::runtime_error;
  };
  auto fails = [](const Values&) -> Values { throw DiskFull("disk full"); };
  EXPECT_THROW(Runtime::call("save.write"_n, fails, {}), DiskFull);
  size_t given = 0;
  auto threeValues = [&](const Values& arguments) {
    given = arguments.size();
    return Values{1, 2, Value()};
  };
  EXPECT_EQ(Runtime::call("save.write"_n, threeValues, {1, Value()}).size(), 3u);
  EXPECT_EQ(given, 2u);
}

// The hook stores `next` in a global and a second chunk calls it later. That must raise an error
// and not run the built-in again, so the count stays at 1.
TEST_F(Bus, NextEndsWithItsHook) {
  hooks->wrap("core.update", mod("function(next) kept = next return next() end"));
  int runs = 0;
  auto builtIn = [&](const Values&) {
    runs++;
    return Values{};
  };
  Runtime::call("core.update"_n, builtIn, {});
  EXPECT_THAT(chunk("return pcall(kept)")({})[1].text(), HasSubstr("after its hook"));
  EXPECT_EQ(runs, 1);
}

// With callOrLater a hook may keep `next` and go on after it has returned, but only once: the
// second `kept()` gets the error about a call after its hook. In the second case both links keep
// theirs. Calling the outer one with REPEL runs the inner link, which overwrites `kept`, and the
// next `kept()` reaches the built-in with REPEL.
TEST_F(Bus, WhatMayWaitGoesOnLaterAndOnceOnly) {
  const char* keeps = "function(next, what) kept = next end";
  const struct {
    const char *inner, *later;
    std::vector<std::string> used;  // at once, and then later
  } cases[] = {{"function(next, what) next(what .. '!') end", "kept() return pcall(kept)", {"POTION!"}},
               {keeps, "local outer = kept outer('REPEL') kept() return pcall(kept)", {"REPEL"}},
               {"function(next, what) error('x', 0) end", "kept() return pcall(kept)", {"POTION"}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.inner);
    hooks = std::make_shared<HookBus>();
    Runtime::install(events, hooks, errors);
    hooks->wrap("item.use", mod(keeps), 1);
    hooks->wrap("item.use", mod(c.inner));
    std::vector<std::string> used;
    const auto use = [&](const Values& given) {
      used.push_back(given[0].text());
      return Values{};
    };
    hooks->callOrLater("item.use"_n, use, {"POTION"});
    // The outer link has priority 1 and only stores `next`, so neither the inner link nor the
    // built-in has run yet.
    EXPECT_THAT(used, ElementsAre());
    EXPECT_THAT(chunk(c.later)({})[1].text(), HasSubstr("after its hook"));
    EXPECT_EQ(used, c.used);
  }
}

// The built-in waits while Lua's pcall and the hook are still on the fiber's stack. The first
// resume stops there, and the second lets the 5 travel out through both.
TEST_F(Bus, AScriptWaitsInsideAHookAndEndsThere) {
  hooks->wrap("script.command", mod("function(next) local ok, result = pcall(next) return result end"));
  auto waits = [](const Values&) {
    Fiber::wait();
    return Values{5};
  };
  Value answer;
  auto body = [&] { answer = Runtime::call("script.command"_n, waits, {})[0]; };
  Fiber run(body);
  run.resume();
  EXPECT_TRUE(answer.absent());
  run.resume();
  EXPECT_EQ(answer.integer(), 5);
  answer = {};
  {
    // Destroying a fiber that still waits must end it through the hook's pcall, without giving an
    // answer and without logging a failure.
    Fiber dropped(body);
    dropped.resume();
  }
  EXPECT_TRUE(answer.absent());
  EXPECT_THAT(log.lines(), ElementsAre());
}

// The hook starts a fiber that waits inside `next` and then returns, so its call is over while the
// fiber is still in there. When the fiber goes on, its `next` has to fail with an error that pcall
// can catch.
TEST_F(Bus, NoOtherScriptWaitsInsideNextWhileTheHookEnds) {
  const Function start = mod("function(next) return pcall(next) end");
  std::optional<Fiber> script;
  Values answers;
  hooks->wrap("core.update", Function([&](const Values& given) {
                // `next` is copied into the fiber's function because `given` belongs to the hook
                // call, which ends before the fiber does.
                script.emplace([&, next = given[0]] { answers = start({next}); }).resume();
                return Values{};
              }));
  Runtime::call("core.update"_n, [](const Values&) { return Fiber::wait(), Values{}; }, {});
  script->resume();
  EXPECT_THAT(answers[1].text(), HasSubstr("another script"));
}

// Only failures of mods are collected: "base" and an empty owner add nothing to the table.
// Reporting must also work before anything is installed and after a reset, when there is no table
// to write to.
TEST(Runtime, ReportsFailuresOfModsOnly) {
  Runtime::reportError("modA", "nobody collects");
  Table errors = Table::make();
  Runtime::install(nullptr, nullptr, errors);
  Runtime::reportError("modA", "bad song");
  Runtime::reportError("base", "bad song");
  Runtime::reportError({}, "bad song");
  EXPECT_EQ(errors.length(), 1);
  EXPECT_EQ(errors.get(1).text(), "modA: bad song");
  Runtime::safeMode = true;
  Runtime::reset();
  // safeMode has to survive the reset. The exchange checks that and also puts the flag back to
  // false, since it is shared with the tests that follow.
  EXPECT_TRUE(std::exchange(Runtime::safeMode, false));
  Runtime::reportError("modA", "after the session");
  EXPECT_EQ(errors.length(), 1);
}

}  // namespace
}  // namespace kirvane
