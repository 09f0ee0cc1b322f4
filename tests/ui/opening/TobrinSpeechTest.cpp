/*
 * Tests the speech that starts a new game, which runs a list of steps such as texts, pictures,
 * choices and functions. A test takes the built-in list or supplies its own through the build
 * hook, then reads on with B and answers with key strings. Events tell which step began, what was
 * answered and that the end was reached, while done counts the calls of the final callback. Many
 * tests play a mod that fails, answers nothing or goes on twice, and the speech must still end
 * exactly once.
 */
#include "ui/opening/TobrinSpeech.h"

#include "audio/Music.h"
#include "base/Logger.h"
#include "support/Lua.h"
#include "support/PlainArt.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"

namespace kirvane {
namespace {

class Speech : public WidgetTest {
 protected:
  // The map is where the game goes on afterwards, so its song is the one expected once the speech
  // is over.
  Speech() { game.lua("game.save.options.textSpeed = 1 game.save.player.map = 'CRESS_LANE'"); }
  ~Speech() override { Music::stop(); }

  void open() {
    game.stack().init();
    // The count is not reset here; a test that opens several speeches does so itself, as readOn
    // stops at once when it is not zero.
    speech = Screens::push(game, "TobrinSpeech", {action([this] { done++; })});
  }
  void open(const std::string& steps) {
    game.globals.set("steps"_n, record(steps));
    // Takes off the wrapper of an earlier call, so repeated openings do not pile up.
    game.hooks->removeOwner("test");
    // The wrapper never calls the next one, so the built-in steps are replaced altogether.
    game.hooks->wrap("intro.tobrin_speech.build", game.lua("return function() return steps end"), {}, "test");
    open();
  }
  void on(const std::string& event, const std::string& body) {
    game.events->on("intro.tobrin_speech." + event, game.lua("return function(e) " + body + " end"));
  }
  // Reads on until there is something to choose, or the end.
  void readOn() {
    // Only a menu has an index, so B is never pressed on a question. The limit ends the loop if
    // the speech hangs.
    for (int i = 0; i < 5000 && !done && !flag(top(), "index"_n); i++) press("B");
  }
  int step() { return speech.get("step"_n).integer(); }
  const SpeechStage& stage() { return objectOf<TobrinSpeech>(speech)->stage(); }

  Table speech;
  int done = 0;
};

TEST_F(Speech, NamesBothWithItsOwnWordsWhenTheDatasetHasNoneAndAModAnswersNothing) {
  // Removes the texts and the preset names, so whatever is shown or offered must come from the
  // speech itself.
  game.lua("game.data.text = {} game.data.field.boot.namePresets = {rival = {}}");
  wrap("intro.tobrin_speech.build", "function() end");
  open();
  EXPECT_EQ(Logger::history().back(), "[error] intro.tobrin_speech.build returned nil; keeping vanilla steps");
  EXPECT_EQ(Music::current(), "Music_MeadowRoute");
  readOn();
  // Chooses to type a name, moves to the second letter, enters it and confirms with start, which
  // gives "B".
  press("ArAS");
  EXPECT_EQ(step(), 6);  // a typed name needs no slide
  EXPECT_EQ(game.stack().count(), 2);
  readOn();
  press("uA");
  // A chosen name does need its slide: after 30 steps the speech is still at step 8, and the 31st
  // brings step 9.
  game.step(13 + 18 - 1);
  EXPECT_EQ(step(), 8);
  game.step();
  EXPECT_EQ(step(), 9);
  readOn();
  // "B" was typed and "ROOK" was taken from the list.
  EXPECT_EQ(game.lua("return game.save.player.name .. game.save.player.rival").text(), "BROOK");
  EXPECT_EQ(done + game.stack().count(), 1);
}

TEST_F(Speech, GivesModsTheAnswersToTheirQuestions) {
  on("answered", "said = ('%d %s %s'):format(e.index, e.label, tostring(e.value))");
  on("finished", "answers = e.answers");
  // The second value is missing, so that answer falls back on its label.
  const std::string choice = "kind = 'choice', choices = {'A', 'B', 'C'}, values = {10, nil, 30}";
  struct Case {
    std::string step, buttons, said, answers;
  };
  // B does nothing unless the choice is cancelable, and a cancelled one leaves no answer and sends
  // no event. Up from the first row wraps to the third. A choice without choices is passed over,
  // and a false value is stored as an answer like any other.
  for (const Case& c : {
           Case{choice, "BdA", "2 B B", "{k = 'B'}"},
           Case{choice + ", text = 'Well?'", "uA", "3 C 30", "{k = 30}"},
           Case{choice + ", cancelable = true", "B", "", "{}"},
           Case{"kind = 'choice'", "", "", "{}"},
           Case{"kind = 'yesno', text = 'So?', defaultNo = true", "A", "2 NO false", "{k = false}"},
           Case{"kind = 'yesno', text = 'So?', values = {'y', 'n'}", "A", "1 YES y", "{k = 'y'}"},
           Case{"kind = 'name', presets = {'PIP'}", "dA", "1 PIP PIP", "{k = 'PIP'}"},
       }) {
    SCOPED_TRACE(c.step);
    game.lua("said = ''");
    done = 0;
    open("{saveKey = 'k', " + c.step + "}");
    readOn();
    press(c.buttons);
    // A chosen name may still have to slide, so the end is waited for.
    EXPECT_TRUE(game.stepUntil([&] { return done == 1; }));
    EXPECT_EQ(game.lua("return said").text(), c.said);
    EXPECT_EQ(spelled(game.lua("return answers")), spelled(literal(c.answers)));
  }
}

TEST_F(Speech, NeverHangsOnABoxThatStays) {
  // Each kind of step that can follow, and none at all, must clear away the box that was told to
  // stay.
  for (const std::string next : {"", "{kind = 'shrink'}", "{kind = 'demo'}", "{text = 'B', stay = true}",
                                 "{text = 'B'}", "{kind = 'pic', pic = 'rival', reveal = 'spin'}"}) {
    SCOPED_TRACE(next);
    done = 0;
    open("{text = 'A', stay = true}, " + next);
    readOn();
    EXPECT_EQ(done, 1);
    EXPECT_EQ(game.stack().count(), 0);
  }
}

TEST_F(Speech, FollowsAListThatChangesAndSkipsWhatItCannotRun) {
  // Adds a fourth step while the speech is already using the list, so the length has to be read
  // anew as it goes.
  on("started", "table.insert(e.steps, {kind = 'pic', pic = 'PECKIT', cry = true})");
  on("step", "tell(e.index)");
  open("{kind = 'dance'}, {kind = 'fn'}, {kind = 'fn', run = function(speech, next) goOn = next end}");
  // Still the last entry although step 2 has been passed too: a function step without a function
  // is skipped silently.
  EXPECT_EQ(Logger::history().back(), "[warn] tobrin speech unknown step kind dance (id=nil); skipping");
  EXPECT_EQ(told(), "1, 2, 3");
  game.lua("goOn()");
  EXPECT_EQ(told(), "4, PECKIT");
  EXPECT_EQ(done, 1);
}

TEST_F(Speech, GoesOnAfterAModsStepThatFails) {
  on("step", "tell(e.index)");
  // The first function fails before it goes on, so the speech does that for it. The second has
  // already gone on when it fails, and a further advance would skip text A and tell 4. Level 0
  // keeps Lua from adding a position to the message.
  open(R"({kind = 'fn', id = 'oops', run = function() error('no luck', 0) end},
          {kind = 'fn', run = function(_, next) next() error('too late', 0) end}, {text = 'A'}, {text = 'B'})");
  EXPECT_EQ(told(), "1, 2, 3");
  EXPECT_THAT(Logger::history(), testing::Contains("[error] tobrin speech step failed (id=oops): no luck"));
}

TEST_F(Speech, StaysOverWhenAModGoesOnAfterItsEnd) {
  on("finished", "tell('finished')");
  const std::string waiting = "{kind = 'fn', run = function(_, next) goOn = next end}";
  open(waiting);
  // The first call ends the speech; the second must neither finish it again nor call back again.
  game.lua("goOn() goOn()");
  EXPECT_EQ(told(), "finished");
  EXPECT_EQ(done, 1);

  open(waiting + ", {text = 'A'}");
  game.lua("game.stack:clear() goOn()");  // as after a soft reset
  EXPECT_EQ(game.stack().count(), 0);
}

TEST_F(Speech, LendsModsItsOperationsAndUsesTheirs) {
  // The mod builds on the speech's own operations: it drops one default step, puts a function
  // before the demo and a text after it. Its sayText only tells the text, so no box is pushed and
  // the stack keeps a height of one.
  wrap("intro.tobrin_speech.build", R"(function(next, _, speech)
    local steps = speech.removeId(speech.defaultSteps(speech), 'welcome')
    speech.insertBefore(steps, 'demo', {id = 'mine', kind = 'fn', reveal = 'fade', run = function(_, done)
      local picture, mirrored = speech.resolvePic(game, {type = 'sprite', id = 'SPRITE_OXA', flip = true})
      tell(picture:getWidth(), mirrored, speech.resolvePic(game, 'NOBODY', speech))
      tell(#speech:lastPageLines('two'), speech:stepText({textKey = 'one'}))
      speech:afterReveal(steps[1], done)
    end})
    speech.sayText = function(_, text) tell(text) end
    return speech.insertAfter(steps, 'mine', {text = 'Hello'})
  end)");
  game.lua(R"(game.data.text = {one = 'ONE', two = 'a\fb\nc\vd'})");
  open();
  // The function runs at once, but its done waits for the fade, so "Hello" must not come before
  // the last of these steps. In the first line told, the three words after "true" are the results
  // of the picture that was not found.
  game.step(SpeechStage::FADE_STEPS - 1);
  EXPECT_EQ(told(), "16 true nil false false, 2 ONE");
  game.step();
  EXPECT_EQ(told(), "Hello");
  EXPECT_EQ(game.stack().count(), 1);
}

TEST_F(Speech, ShrinksAndLeavesFromUnderAListenersScreen) {
  // The listener pushes its screen while the speech is still on the stack, so the speech must
  // remove itself from beneath and not simply pop the top.
  on("finished", "tell('finished') game.stack:push({mine = true})");
  open("{kind = 'shrink'}");
  for (int step = 1; step <= 102; step++) {
    game.step();
    // The song is advanced by hand beside each step; it is gone from step 78, while the speech
    // ends only at step 103.
    Music::update(game.data());
    EXPECT_EQ(Music::current().empty(), step >= 78) << "the song's fade at step " << step;
  }
  EXPECT_EQ(told(), "Speech_Shrink");
  game.step();
  EXPECT_EQ(told(), "finished");
  EXPECT_EQ(spelled(game.stack().states()), spelled(literal("{{mine = true}}")));
  EXPECT_EQ(Music::mapSong(), "Music_CressLane");
}

TEST_F(Speech, KeepsItsPictureUnlessAStepNamesOneThatLoads) {
  const std::string first = "{kind = 'pic', pic = {type = 'kirvane', id = 'PECKIT', flip = true}}, ";
  struct Case {
    const char* pic;
    int width;
    bool mirrored;
  };
  open(first);
  // The width of the first picture, which the rows that load nothing must keep along with its
  // mirroring.
  const int kept = stage().picture.image.width();
  // A missing name, an unknown one and an unknown type keep the old picture. One that loads brings
  // its own mirroring: the image takes flip = 1 as true, while the trainer ignores its flip. A
  // player's picture with a bad path still shows one 56 wide.
  for (const Case& c : {Case{"nil", kept, true}, Case{"'NOBODY'", kept, true}, Case{"{type = 'film'}", kept, true},
                        Case{"{type = 'sprite', id = 'SPRITE_OXA'}", 16, false},
                        Case{"{type = 'image', path = 'assets/generated/title/oxa_version.png', flip = 1}", 80, true},
                        Case{"{type = 'trainer', id = 'OPP_ROWDEN', flip = true}", 56, false},
                        Case{"{type = 'player', path = 'nowhere.png'}", 56, false}}) {
    SCOPED_TRACE(c.pic);
    open(first + "{kind = 'pic', pic = " + c.pic + "}");
    EXPECT_EQ(stage().picture.image.width(), c.width);
    EXPECT_EQ(stage().picture.mirrored, c.mirrored);
  }
}

TEST_F(Speech, LooksRight) {
  const PlainArt art;
  std::vector<PixelData> pictures;
  const auto look = [&](int at, int later) {
    while (step() < at && !done) press(flag(top(), "items"_n) ? "dA" : "B");
    game.step(later);
    pictures.push_back(frame());
  };
  open();
  look(1, 16);
  look(2, 16);
  look(5, 18);
  look(11, 6);
  // The speech is already at step 11 in this call and the next, so nothing is pressed and the
  // waits add up to 6, 30 and 88 steps.
  look(11, 24);
  look(11, 58);
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/speech"));
}

TEST(SpeechSteps, AreEditedByTheirIds) {
  const Table steps = literal("{{id = 'a'}, {id = 'b'}, {id = 'a'}}");
  // Both insertions go by the first "a", which gives 2, a, 1, b, a. An unknown id appends at the
  // end, and removeId takes out both of the "a" steps.
  SpeechSteps::insertAfter(steps, "a", literal("{id = 1}"));
  SpeechSteps::insertBefore(steps, "a", literal("{id = 2}"));
  SpeechSteps::insertBefore(steps, "z", literal("{id = 3}"));
  SpeechSteps::insertAfter(steps, "z", literal("{id = 4}"));
  EXPECT_EQ(spelled(SpeechSteps::removeId(steps, "a")),
            spelled(literal("{{id = 2}, {id = 1}, {id = 'b'}, {id = 3}, {id = 4}}")));
}

}  // namespace
}  // namespace kirvane
