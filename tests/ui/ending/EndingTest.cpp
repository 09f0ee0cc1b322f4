/*
 * Plays the hall of fame, the credits, the league computer and the diploma step by step and checks
 * how long phases last, in which order sounds, texts and callbacks come, and how it all looks. The
 * two helpers watch the bottom screen of the stack, which stays there while text boxes open above
 * it, so a test must open its screen before it calls them.
 */
#include "audio/Music.h"
#include "base/text/Format.h"
#include "render/Printer.h"
#include "support/PartyTest.h"
#include "support/PlainArt.h"
#include "ui/ending/Diploma.h"

namespace kirvane {
namespace {

class Ending : public PartyTest {
 protected:
  ~Ending() override { Music::stop(); }

  // "back 56, mons 300": how many steps each phase of the bottom screen lasts, up to this one.
  std::string phasesUpTo(const std::string& last) {
    const Table screen = game.stack().at(1);
    std::string all;
    // The limits end the loop if a phase never does: a stuck phase is given up at 1000, and the
    // outer loop stops once the text reaches 500 characters. steps goes up before each
    // game.step(), so a phase left by the 56th step counts as 56.
    for (std::string phase; (phase = screen.get("phase"_n).text()) != last && all.size() < 500;) {
      int steps = 0;
      while (screen.get("phase"_n).is(phase) && ++steps < 1000) game.step();
      all += formatText("%s%s %d", all.empty() ? "" : ", ", phase, steps);
    }
    return all;
  }
  void stepUntil(const std::string& condition) {
    const Function holds(game.lua("return function() local it = game.stack.states[1] return " + condition + " end"));
    // A failed ASSERT in a helper leaves only the helper; the test goes on.
    ASSERT_TRUE(game.stepUntil([&] { return holds({})[0].truthy(); }, 5000)) << condition;
  }
};

TEST_F(Ending, TheHallShowsEachMemberAndThenThePlayer) {
  party(Table::list({monster("QUIB")}));
  open("HallOfFame", {teller("done")});
  EXPECT_EQ(Music::current(), "Music_HallOfFame");
  EXPECT_EQ(phasesUpTo("player_dex"), "back 56, mons 300, fade 20, back 56, player 41, player_stats 120");
  EXPECT_EQ(told(), "QUIB");
  ASSERT_TRUE(game.stepUntil([&] { return game.stack().count() == 0; }));
  EXPECT_EQ(told(), "done @0");
}

TEST_F(Ending, APressEndsOneWaitOfTheHallButNoSweep) {
  party(several(2));
  const Table hall = open("HallOfFame");
  // 56 presses go by in the sweep of 'back' and 40 in that of 'mons'; neither is cut short. After
  // that each press ends one wait: for the banner, for the fade, for the next member.
  press(std::string(56 + 40, 'A'));
  EXPECT_FALSE(flag(hall, "showHofBanner"_n));
  press("A");
  EXPECT_TRUE(flag(hall, "showHofBanner"_n));
  press("A");
  EXPECT_EQ(hall.get("phase"_n).text(), "fade");
  press("A");
  EXPECT_EQ(hall.get("index"_n).integer(), 2);
}

TEST_F(Ending, TheRatingGoesByTensOrByTheSameShareOfAShorterCatalogue) {
  game.data().set("text"_n, record(R"(_HallTallyText = '{NUM:owned, 1, 3} of {NUM:seen}', _HallRatingText = 'So{COLON}',
    _HallRatingFrom0Text = 'few', _HallRatingFrom140Text = 'most', _HallRatingFrom150Text = 'all')"));
  // The data has no text for 10, so a built-in wording appears. In a catalogue of 151 the top rank
  // starts at 150. For 65, a factor of 150/64 takes 63 to about 147, still 'most', and 64 to 150,
  // 'all'.
  for (const auto& [all, owned, said] : {std::tuple{151, 0, "0 of 1|So:|few|"},
                                         {151, 10, "10 of 1|So:|Keep at it!|"},
                                         {151, 149, "149 of 1|So:|most|"},
                                         {151, 170, "170 of 1|So:|all|"},
                                         {65, 4, "4 of 1|So:|few|"},
                                         {65, 63, "63 of 1|So:|most|"},
                                         {65, 64, "64 of 1|So:|all|"}}) {
    game.data().table("constants"_n).set("dexSize"_n, all);
    game.lua(
        formatText("game.save.voskdex = {seen = {A = true}, owned = {}} for i = 1, %d do "
                   "game.save.voskdex.owned['S' .. i] = true end "
                   "for i = 1, %d do game.data.kirvane['S' .. i] = {dex = i} end",
                   owned, all));
    open("HallOfFame");
    stepUntil("it.phase == 'player_dex'");
    std::string texts;
    while (game.stack().count() == 2) texts += readText() + "|";
    EXPECT_EQ(texts, said);
  }
}

TEST_F(Ending, TheCreditsKeepTheirTimesWhateverIsPressed) {
  game.lua(R"(game.data.field.credits.screens = {{fade = true, mon = 'QUIB'}, {mon = 'NOBODY'}, {fade = true}})");
  Music::play(game.data(), "Music_HallOfFame");
  open("Credits", {teller("done"), teller("the end")});
  EXPECT_EQ(Music::current(), "");
  // The first screen fades for 20 and holds for 90, the second holds for the full 110; the third
  // has no `mon` and holds for 120 after its fade. NOBODY, an unknown species, still gets its
  // mon_prep and wipe.
  EXPECT_EQ(phasesUpTo("end_hold"),
            "white 100, intro 128, fade 20, hold 90, mon_prep 9, wipe 27, hold 110, mon_prep 9, wipe 27, fade 20, "
            "hold 120, end_blank 16, end_fade 20");
  EXPECT_EQ(Music::current(), "Music_Credits");
  press(std::string(600, 'A') + "...S");
  EXPECT_EQ(told(), "the end @1");
  press("B");
  EXPECT_EQ(told(), "done @0");

  game.lua("game.data.field.credits = nil");
  open("Credits");
  EXPECT_EQ(phasesUpTo("end_wait"), "white 100, intro 128, end_blank 16, end_fade 20, end_hold 600");
}

TEST_F(Ending, TheLeagueComputerLeafsThroughTheLastFiftyTeams) {
  // 60 teams are saved and the last fifty begin at 11. Its second member has no species and is
  // shown without a cry, so three presses lead past it to team 12. From there 48 presses reach 60
  // and the 49th closes the viewer.
  game.lua(R"(game.save.hallOfFame = {}
    for i = 1, 60 do game.save.hallOfFame[i] = {{species = 'QUIB', level = i}} end
    game.save.hallOfFame[11] = {{species = 'PECKIT', level = 3}, {level = 4}, {species = 'PECKIT', level = 5}})");
  const Table viewer = open("LeaguePC", {teller("done")});
  press("AAA");
  EXPECT_EQ(told(), "PECKIT, PECKIT, QUIB");
  EXPECT_EQ(viewer.get("teamIndex"_n).integer(), 12);
  press(std::string(49, 'A'));
  EXPECT_THAT(told(), testing::EndsWith("QUIB, done @0"));

  game.save().set("hallOfFame"_n, {});
  open("LeaguePC", {teller("done")});
  press("A");
  EXPECT_EQ(told(), "done @0");
}

TEST_F(Ending, TheDiplomaIsTheSameOnPaper) {
  open("Diploma", {teller("done")});
  const PixelData shown = TestWindow::draw([&] { game.stack().draw(); });
  const PixelData printed = TestWindow::draw(
      [&] {
        Graphics::scale(Printer::SCALE, Printer::SCALE);
        Diploma::render(game);
      },
      {640, 576});
  int differing = 0;
  // Each screen pixel is a block of 4 by 4 on paper; the sample is taken one pixel in from the
  // block's corner, off its edge.
  for (int y = 0; y < 144; y++)
    for (int x = 0; x < 160; x++) differing += shown.at(x, y) != printed.at(4 * x + 1, 4 * y + 1);
  EXPECT_EQ(differing, 0);
  press("SudB");
  EXPECT_EQ(told(), "done @0");
}

TEST_F(Ending, Looks) {
  const PlainArt art;
  party(Table::list({monster("SPRIGGORN", 57, "nickname = 'HEDGEMONY'")}));
  game.lua("game.save.playTime = 3725 game.save.hallOfFame = {{{species = 'KINDLET', level = 9}}}");
  std::vector<PixelData> hall, credits;
  open("HallOfFame");
  // `it` is the bottom screen, so the third moment asks stack:top() instead, for the text box
  // above it.
  for (const char* moment : {"it.scrollX == 60", "it.showHofBanner", "game.stack:top().done"}) {
    stepUntil(moment);
    hall.push_back(frame());
  }
  for (const char* id : {"LeaguePC", "Diploma"}) {
    open(id);
    hall.push_back(frame());
  }
  open("Credits");
  for (const char* moment : {"it.phase == 'fade' and it.timer == 15", "it.phase == 'wipe' and it.timer == 20",
                             "it.phase == 'hold' and it.screen.copyright", "it.phase == 'end_fade'"}) {
    stepUntil(moment);
    credits.push_back(frame());
  }
  EXPECT_TRUE(looksLike(sheetOf(hall), "ui/hall-of-fame"));
  EXPECT_TRUE(looksLike(sheetOf(credits), "ui/credits"));
}

}  // namespace
}  // namespace kirvane
