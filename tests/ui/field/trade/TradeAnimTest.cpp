/*
 * Plays the trade animation from start to end with B pressed throughout, takes a picture at six
 * chosen moments and checks what was told along the way, ending with the closing callback.
 */
#include "support/PartyTest.h"
#include "support/PlainArt.h"

namespace kirvane {
namespace {

using TradeFilm = PartyTest;

TEST_F(TradeFilm, RunsToItsEndWhateverIsPressed) {
  const PlainArt art;
  const Table film =
      open("TradeAnim", {with(record("enemyName = 'TRAINER', enemyOtId = 777, playerOt = 'ARLO', playerOtId = 1234"),
                              {{"sent"_n, monster("PECKIT")},
                               {"received"_n, monster("COBBIN", 10, "nickname = 'DOORSTOP', ot = 'TRAINER'")},
                               {"onDone"_n, teller("done")}})});
  std::vector<PixelData> pictures;
  for (const auto& [beat, step] : {std::pair{1, 9}, {2, 9}, {3, 40}, {4, 20}, {5, 30}, {8, 9}}) {
    while (game.stack().count() == 1 && !(film.get("beat"_n).is(beat) && film.get("frame"_n).is(step))) press("B");
    pictures.push_back(frame());
  }
  ASSERT_TRUE(game.stepUntil([&] { return game.stack().count() == 0; }));
  EXPECT_EQ(told(), "PECKIT, Ball_Poof, Tink, Trade_Machine, Trade_Machine, Tink, Ball_Poof, COBBIN, done @0");
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/trade"));
}

}  // namespace
}  // namespace kirvane
