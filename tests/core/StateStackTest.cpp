/*
 * Checks the stack of screens when screens come from C++, from mods, or from C++ with parts
 * replaced by a mod. Screens and mod functions report to one shared list of lines, and the tests
 * compare that list with the expected order of events. The stack is also a Lua table named stack,
 * so mod code pushes, pops and even replaces its operations. The fixture installs the buses for
 * this and resets the runtime before they are destroyed.
 */
#include "core/StateStack.h"

#include <gmock/gmock.h>

#include "base/ModCode.h"
#include "base/SparseLog.h"
#include "core/ModScreen.h"
#include "hooks/EventBus.h"
#include "hooks/HookBus.h"
#include "hooks/Runtime.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> lines;

// A screen of ours.
class Box : public Screen {
 public:
  explicit Box(std::string name, bool opaque = false) : name_(std::move(name)) { set("isOpaque"_n, opaque); }
  void enter(const Values& given) override { tell(given.empty() ? "enters" : "enters with " + given[0].shown()); }
  void exit() override { tell("exits"); }
  void update(double) override { tell("updates"); }
  void draw() override { tell("draws"); }

 private:
  void tell(const std::string& what) { lines.push_back(name_ + " " + what); }
  std::string name_;
};

struct StateStackTest : testing::Test {
  StateStackTest() {
    lines.clear();
    Runtime::install(events, hooks, {});
    globals.set("tell"_n, Function([](const Values& given) {
                  lines.push_back(given[0].text());
                  return Values{};
                }));
    globals.set("stack"_n, stack.face());
  }
  ~StateStackTest() override { Runtime::reset(); }

  // The source is compiled as an expression and its first result returned. Statements therefore
  // have to be wrapped as "(function() ... end)()", which runs them at once.
  Value mod(const std::string& source) {
    return ModCode::run(Function::compile("return " + source, "=mod", globals), {})[0];
  }
  // A screen that a mod wrote.
  Table menu() {
    return Table(mod(R"({
      enter = function(self, row) tell('menu enters on row ' .. (row or 'none')) end,
      exit = function() tell('menu exits') end,
      update = function() tell('menu updates') end,
      draw = function() tell('menu draws') end,
    })"));
  }
  // Empties the list as it returns it, so a bare told() throws away the lines of the setup.
  std::vector<std::string> told() { return std::exchange(lines, {}); }

  std::shared_ptr<EventBus> events = std::make_shared<EventBus>();
  std::shared_ptr<HookBus> hooks = std::make_shared<HookBus>();
  StateStack stack;
  Table globals = Table::make();
};

TEST_F(StateStackTest, TellsEachScreenWhenItComesAndGoesAndThenTheMods) {
  events->on("screen.pushed", mod("function(e) tell('pushed, now ' .. #stack.states) end"));
  events->on("screen.popped", mod("function(e) tell('popped, now ' .. #stack.states) end"));
  stack.push(Held<Box>::make("map"), {"door"});
  // The new screen is counted already while its enter runs, but the push event comes only after
  // enter returns.
  mod("stack:push({enter = function(self, row) tell('list at ' .. #stack.states .. ', row ' .. row) end}, 3)");
  EXPECT_THAT(told(), ElementsAre("map enters with door", "pushed, now 1", "list at 2, row 3", "pushed, now 2"));
  stack.push(menu());
  stack.clear();
  EXPECT_THAT(told(), ElementsAre("menu enters on row none", "pushed, now 3", "menu exits", "popped, now 2",
                                  "popped, now 1", "map exits", "popped, now 0"));
  EXPECT_TRUE(stack.pop().absent());
  EXPECT_THAT(told(), IsEmpty());
}

TEST_F(StateStackTest, AModMayTakeEveryScreenAway) {
  const auto map = Held<Box>::make("map");
  map.face().set("isOverworld"_n, true);
  stack.push(map);
  stack.push(menu());
  told();
  mod("(function() while stack:top() do stack:pop() end end)()");
  EXPECT_THAT(told(), ElementsAre("menu exits", "map exits"));
}

TEST_F(StateStackTest, AScreenPushedWhileAnotherEntersLandsAboveIt) {
  events->on("screen.pushed", mod("function(e) tell(e.state.name) end"));
  stack.push(Table(mod("{name = 'below', enter = function() stack:push({name = 'above'}) end}")));
  // The inner push finishes first and so is told first, yet its screen ends up on top, because the
  // outer one took its place before its enter ran.
  EXPECT_THAT(told(), ElementsAre("above", "below"));
  EXPECT_EQ(stack.top().get("name"_n).text(), "above");
}

TEST_F(StateStackTest, OnlyTheTopUpdatesAndAllDrawFromTheHighestOpaqueOne) {
  stack.push(Held<Box>::make("map", true));
  stack.push(Held<Box>::make("battle", true));
  stack.push(menu());
  told();
  stack.update(1);
  stack.draw();
  EXPECT_THAT(told(), ElementsAre("menu updates", "battle draws", "menu draws"));

  // A mod that hides the battle shows the map behind it; hidden screens still run.
  Value unhide = hooks->wrap("screen.render_visible",
                             mod("function(next, screen) if screen == stack.states[2] then return false end end"));
  // The hook returns false for the battle alone and nothing for the others, which leaves them
  // visible. A hidden screen no longer covers what is below it, so drawing now starts at the map.
  stack.draw();
  EXPECT_THAT(told(), ElementsAre("map draws", "menu draws"));
  stack.pop();
  told();
  stack.update(1);
  stack.draw();
  EXPECT_THAT(told(), ElementsAre("battle updates", "map draws"));
}

TEST_F(StateStackTest, AFieldThatIsNamedLikeAnOperationIsData) {
  stack.push(Table(mod("{enter = 12, exit = 'north', update = true, draw = {}}")));
  stack.update(1);
  stack.draw();
  EXPECT_EQ(stack.pop().get("enter"_n).integer(), 12);
}

TEST_F(StateStackTest, ModsKeepReplaceAndPushOurScreensAgain) {
  stack.push(Held<Box>::make("map"));
  mod("(function() kept = stack:pop() end)()");
  // The stack has let go of the screen, and only the mod's variable still holds it. It must
  // survive the collector to be pushed again.
  collectAllGarbage();
  mod("(function() kept.update = function() tell('mod updates') end stack:push(kept) end)()");
  stack.update(1);
  EXPECT_THAT(told(), ElementsAre("map enters", "map exits", "map enters", "mod updates"));
}

TEST_F(StateStackTest, TakesAScreenOutFromBelow) {
  Table below = menu();
  stack.push(below);
  stack.push(Held<Box>::make("box"));
  told();
  EXPECT_TRUE(stack.remove(below));
  EXPECT_FALSE(stack.remove(below));
  EXPECT_THAT(told(), ElementsAre("menu exits"));
  EXPECT_EQ(stack.count(), 1);
}

TEST_F(StateStackTest, AModsScreenThatFailsIsClosedAndOursTakesOver) {
  // Indexing the missing field raises an error in Lua. In the last case the screen has popped
  // itself before that, so it must not be told to exit a second time.
  const std::string FAILS = "return self.nothing.there end";
  const std::pair<const char*, std::string> cases[] = {
      {"enter", FAILS}, {"update", FAILS}, {"draw", FAILS}, {"update", "stack:pop() " + FAILS}};
  for (const auto& [operation, body] : cases) {
    SCOPED_TRACE(operation + body);
    const LogWatch log;
    stack.push(Held<Box>::make("map"));
    Table screen = menu();
    screen.set(Value(operation), mod("function(self) " + body));
    // Called when the mod's screen fails, to put one of ours in its place. What it returns is kept
    // in this same field, which the check on the top screen relies on.
    screen.set(ModScreen::STAND_IN, Function([this](const Values&) {
                 const auto own = Held<Box>::make("own");
                 stack.push(own);
                 return Values{own.face()};
               }));
    told();
    stack.push(screen);
    stack.update(1);
    stack.draw();
    stack.update(1);
    EXPECT_TRUE(stack.top().is(screen.get(ModScreen::STAND_IN)));
    EXPECT_EQ(stack.count(), 2);
    const auto heard = told();
    EXPECT_EQ(std::ranges::count(heard, "menu exits"), 1);
    // A failing enter puts our screen in place before either update, so it gets both. In the other
    // cases the first update still goes to the mod's screen.
    EXPECT_EQ(std::ranges::count(heard, "own updates"), operation == std::string("enter") ? 2 : 1);
    EXPECT_THAT(log.lines(), ElementsAre(testing::HasSubstr(std::string("a mod's screen failed in ") + operation)));
    stack.clear();
    // The next round may log the same message, which would otherwise be held back as a repeat.
    SparseLog::forget();
  }
}

TEST_F(StateStackTest, AModsScreenThatHasFailedComesBackWhenItIsPushedAgain) {
  events->on("screen.pushed", mod("function() tell('pushed') end"));
  events->on("screen.popped", mod("function() tell('popped') end"));
  Table screen = menu();
  screen.set("update"_n, mod("function() stack:pop() error('too late') end"));
  // A failure must not stick to the screen: the round after a failed enter has to run in full
  // again. When enter fails, the push is still announced, so that the pop has its counterpart.
  for (const bool failsAtOnce : {false, false, true, false}) {
    SCOPED_TRACE(failsAtOnce);
    screen.set("enter"_n, mod(failsAtOnce ? "function() error('no') end" : "function() tell('enters') end"));
    stack.push(screen);
    if (!failsAtOnce) stack.update(1);
    if (failsAtOnce)
      EXPECT_THAT(told(), ElementsAre("pushed", "menu exits", "popped"));
    else
      EXPECT_THAT(told(), ElementsAre("enters", "pushed", "menu exits", "popped"));
    EXPECT_EQ(stack.count(), 0);
  }
}

TEST_F(StateStackTest, OursIsDrawnWhenAModsWayOfDrawingItFailsAndWhatOursRaisesIsNotHidden) {
  struct Broken : Box {
    using Box::Box;
    void update(double) override { throw Error("our fault"); }
  };
  const auto box = Held<Box>::make("box");
  box.face().set("draw"_n, mod("function(self) tell('mod draws') error('oops') end"));
  stack.push(box);
  // The failed function belongs to a mod but the screen is ours, so our own draw follows and the
  // screen stays. An error raised by our own code, as below, reaches the caller instead.
  stack.draw();
  EXPECT_THAT(told(), ElementsAre("box enters", "mod draws", "box draws"));
  EXPECT_EQ(stack.count(), 1);
  stack.push(Held<Broken>::make("broken"));
  EXPECT_THAT([&] { stack.update(1); }, testing::ThrowsMessage<Error>("our fault"));
}

TEST_F(StateStackTest, AModSeesEveryPushButCannotKeepTheStackFromBeingCleared) {
  Function::compile(R"(local push = stack.push
                       function stack:push(screen, word) tell('push') push(self, screen, word .. '!') end
                       function stack:pop() tell('refused') end)",
                    "=mod", globals)({});
  stack.push(Held<Box>::make("A"), {"hi"});
  EXPECT_TRUE(stack.pop().absent());
  // The mod's pop is asked first and refuses, which is the second "refused". As the screen is
  // still there, the stack then removes it itself, so exit runs and clearing comes to an end.
  stack.clear();
  EXPECT_THAT(lines, ElementsAre("push", "A enters with hi!", "refused", "refused", "A exits"));
}

}  // namespace
}  // namespace kirvane
