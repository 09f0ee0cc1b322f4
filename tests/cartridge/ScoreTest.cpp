/*
 * Checks the bytes that songs and effects turn into. Short sources go through parseSource into a
 * Score, whose tracks are placed at 0x5000 and compared byte by byte, jump addresses included. The
 * same notation is tried for a second engine, and faulty sources must raise an Error that tells
 * what is wrong.
 */
#include "sound/Score.h"

#include <gmock/gmock.h>

namespace kirvane::cartridge {
namespace {

Score song(const std::string& lines) {
  return {parseSource("song.txt", "[Tune]\ntempo 150 4\nbar 4\n" + lines)[0], Score::Kind::song, {{"round"}, {"kick"}}};
}

TEST(Score, NamesTheOctaveAgainWhereverTwoWaysMeet) {
  const Score score = song("phrase up C5:2\nlead C4:4 loop ( D4:1 >up D4 | )2");
  // Addresses stand low byte first. The phrase begins 20 bytes in, at 0x5014, and both jumps back
  // lead to 0x5005, where the octave is named anew.
  EXPECT_THAT(score.tracks[0].placedAt(0x5000), testing::ElementsAre(0xED, 0x00, 0x80, 0xE5, 0x03,  // tempo, C4
                                                                     0xE5, 0x20, 0xFD, 0x14, 0x50,  // D4, the phrase
                                                                     0xE5, 0x20, 0xFE, 0x02, 0x05, 0x50,  // D4, twice
                                                                     0xFE, 0x00, 0x05, 0x50, 0xE4, 0x01, 0xFF));
}

TEST(Score, SpellsTheSameNotesForTheSecondEngine) {
  const auto bytes = [](const char* lines, Score::Kind kind) {
    return Score(parseSource("s.txt", lines)[0], kind, {{"round"}, {"kick"}, 2}).tracks[0].placedAt(0x5000);
  };
  EXPECT_THAT(bytes("[S]\ntempo 150 4\nlead voice=11,7 loop B4:4 -", Score::Kind::song),
              testing::ElementsAre(0xDA, 0, 0x80, 0xD8, 12, 0xB7, 0xD5, 0xC3, 0x03, 0xFD, 0, 0x06, 0x50));
  EXPECT_THAT(bytes("[S]\ntempo 150 4\ndrums kick:2", Score::Kind::song),
              testing::ElementsAre(0xDA, 0, 0x80, 0xD8, 12, 0xE3, 0, 0x11, 0xFF));
  // Lengths are stored less one, so 3 steps become 2, and voice=9,1 is packed into 0x91.
  EXPECT_THAT(bytes("[E]\ndrums voice=9,1 $45:3 -:2", Score::Kind::effect),
              testing::ElementsAre(2, 0x91, 0x45, 1, 0, 0, 0xFF));
  EXPECT_THAT([&] { bytes("[S]\ntempo 60 2\nlead C4:16", Score::Kind::song); },
              testing::ThrowsMessage<Error>(testing::HasSubstr("s.txt:3: at this tempo")));
}

TEST(Score, RefusesWhatWouldFallOutOfStep) {
  // In the second case the drums last 3 times 1 step against the lead's 4.
  for (const auto& [lines, why] : {std::pair("lead C4:4 | C4:3 |", "song.txt:4: a bar ends at step 7"),
                                   {"lead loop C4:4\ndrums loop ( kick:1 )3", "song.txt:5: this channel lasts 3 steps"},
                                   {"lead loop C4:4 C4\nbass C3:4 loop C3", "loops from step 4"},
                                   {"lead ( C4:4", "never closed"},
                                   {"lead C1:4", "no octave 1"},
                                   {"drums snare:4", "snare is none of: kick"}}) {
    EXPECT_THAT([&] { song(lines); }, testing::ThrowsMessage<Error>(testing::HasSubstr(why)));
  }
}

}  // namespace
}  // namespace kirvane::cartridge
