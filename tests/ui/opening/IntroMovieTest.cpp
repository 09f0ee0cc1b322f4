#include "ui/opening/IntroMovie.h"

#include "audio/Music.h"
#include "core/GameVersion.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"

namespace kirvane {
namespace {

class Movie : public WidgetTest {
 protected:
  // With these the splash lasts 318 steps and the fight 571, which gives the full length of 1069.
  static constexpr int SPLASH_BEGINS = 180, FIGHT_BEGINS = 498;
  // Music and version are global and would otherwise carry over into the next test.
  ~Movie() override {
    Music::stop();
    GameVersion::set("oxa");
  }

  IntroMovie& open() {
    game.stack().init();
    return *objectOf<IntroMovie>(Screens::push(game, "IntroMovie", {teller("done")}));
  }
  int stepsLeft() {
    // The limit lies well above 1069, so a movie that hangs gives a wrong length instead of an
    // endless loop.
    int steps = 0;
    for (; game.stack().count() > 0 && steps < 2000; steps++) game.step();
    return steps;
  }
  PixelData picturesAt(std::initializer_list<int> moments) {
    open();
    std::vector<PixelData> pictures;
    int now = 0;
    for (const int moment : moments) {
      // The moments count from the opening and must ascend: for 1 and 260 the game takes 1 step,
      // then 259.
      game.step(moment - std::exchange(now, moment));
      pictures.push_back(frame());
    }
    return sheetOf(pictures);
  }
};

TEST_F(Movie, PlaysEachSoundAtItsStepAndLeavesItsMusicOn) {
  const IntroMovie& movie = open();
  std::string heard;
  for (int step = 1; step <= 1069; step++) {
    // Looks before the step is taken, so these are the places after 1038 steps.
    if (step == FIGHT_BEGINS + 541) {
      EXPECT_EQ(movie.fight().ghost().at, (Point{24, 56}));
      EXPECT_EQ(movie.fight().horned().at, (Point{44, 51}));
    }
    game.step();
    // Times are relative to the fight, so -254 is step 244, within the splash. The cut turns
    // "Opening_Star" into "Star"; "done @0" has no underscore, and since npos + 1 is 0 it stays
    // whole.
    if (const std::string now = told(); !now.empty())
      heard += std::to_string(step - FIGHT_BEGINS) + " " + now.substr(now.find('_') + 1) + ", ";
  }
  EXPECT_EQ(heard,
            "-254 Star, 84 Hip, 109 Hop, 144 Hip, 169 Hop, 224 Raise, 262 Crash, 278 Hip, 401 Hip, 426 Hop, 521 Lunge, "
            "571 done @0, ");
  EXPECT_EQ(Music::current(), "Music_Opening");
}

TEST_F(Movie, IsSkippedOnlyAtTheRightMoments) {
  struct Case {
    int step;
    const char* button;
    int length;
  };
  // The splash can be skipped from step 244 to step 457 and leads straight into the whole fight:
  // 244 + 571 = 815 and 457 + 571 = 1028. A skipped fight ends seven steps after the press. The
  // other rows come too early, too late or with B, and keep the full 1069.
  for (const Case& c : {Case{100, "A", 1069}, Case{SPLASH_BEGINS + 63, "S", 1069}, Case{SPLASH_BEGINS + 64, "A", 815},
                        Case{SPLASH_BEGINS + 277, "S", 1028}, Case{SPLASH_BEGINS + 278, "A", 1069},
                        Case{FIGHT_BEGINS + 1, "A", FIGHT_BEGINS + 8}, Case{600, "B", 1069}, Case{1065, "A", 1069}}) {
    SCOPED_TRACE(c.step);
    open();
    // The press itself is step number c.step, hence one step less here.
    game.step(c.step - 1);
    press(c.button);
    EXPECT_EQ(c.step + stepsLeft(), c.length);
  }
}

TEST_F(Movie, EndsOnceAndAtOnceWhenTheDatasetSkipsIt) {
  game.lua("game.data.field.intro.skip = 1");
  IntroMovie& movie = open();
  // Keeps the movie alive once the stack has let go of it, since finish is called again below.
  const Table kept = movie.face();
  EXPECT_EQ(stepsLeft(), 1);
  movie.finish();
  EXPECT_EQ(told(), "done @0");
}

TEST_F(Movie, LooksRight) {
  EXPECT_TRUE(looksLike(picturesAt({1, SPLASH_BEGINS + 80, SPLASH_BEGINS + 105, SPLASH_BEGINS + 206, FIGHT_BEGINS + 290,
                                    FIGHT_BEGINS + 550}),
                        "ui/movie"));
}

TEST_F(Movie, SpellsTheThirdEditionsYears) {
  game.lua("game.data.field.title.nine = {path = 'assets/generated/title/harbek_inc.png'}");
  const PixelData first = picturesAt({1});
  GameVersion::set("corsel");
  const PixelData third = picturesAt({1});
  const auto tile = [](const PixelData& card, int place) {
    std::vector<decltype(card.at(0, 0))> pixels;
    // Reads the 64 pixels of one tile row by row; place 3, for example, begins at x 40.
    for (int at = 0; at < 64; at++) pixels.push_back(card.at(16 + 8 * place + at % 8, 88 + at / 8));
    return pixels;
  };
  // Where the first edition's card has the same tile; the last is the picture that stands in for the nine.
  int place = 0;
  // The third edition's tile 3 must equal the first edition's tile 4, its tile 4 the first's tile
  // 1, and so on.
  for (const int same : {0, 1, 2, 4, 1, 2, 8}) EXPECT_TRUE(tile(third, place++) == tile(first, same)) << place;

  GameVersion::set("oxa");
  // With the version set back, the layout name alone has to bring the same card.
  game.lua("game.data.field.title.layout = 'corsel_bramblit'");
  EXPECT_TRUE(picturesAt({1}) == third);
}

TEST_F(Movie, LetsModsDrawItsPartsAndEndIt) {
  // Taken before anything is wrapped, as the measure for the wrapped movie's picture.
  const PixelData own = picturesAt({SPLASH_BEGINS + 206});
  open();
  // Drops what opening the movie told, so the list below starts with the first wrapped call.
  told();
  game.lua(R"(local movie = game.stack:top()
    for _, name in ipairs({'drawCopyPrefix', 'drawSplash', 'drawFight', 'startPhase', 'exitToTitle', 'finish'}) do
      local original = movie[name]
      movie[name] = function(...) tell(name) original(...) end
    end)");
  frame();
  game.step(SPLASH_BEGINS + 206);
  EXPECT_TRUE(frame() == own);
  press("A");
  frame();
  press("A");
  stepsLeft();
  EXPECT_EQ(told(),
            "drawCopyPrefix, drawCopyPrefix, drawCopyPrefix, startPhase, Opening_Star, drawSplash, startPhase, "
            "drawFight, exitToTitle, startPhase, finish, done @0");
}

TEST_F(Movie, GoesOnWithAStudiosOwnCardAndWithoutAnyPicture) {
  game.lua(R"(game.data.field.intro = {bigStar = {path = 'nowhere.png'},
    studio = {card = 'CAFé GAMES', credit = 'presents', logo = 'assets/generated/title/oxa_version.png'}})");
  EXPECT_TRUE(
      looksLike(picturesAt({1, SPLASH_BEGINS + 70, SPLASH_BEGINS + 206, FIGHT_BEGINS + 100}), "ui/movie-of-a-studio"));
}

}  // namespace
}  // namespace kirvane
