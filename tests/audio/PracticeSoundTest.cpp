/*
 * Checks the sounds of the practice data sets instead of ones made up for a test. The fixture
 * swaps its data and audio tables for those of an edition, and the tests then render through the
 * shared synth or play through Music and Sound. Some go through whole tables, so a newly added
 * sound or map is covered without a new test.
 */
#include "Listening.h"
#include "support/Practice.h"

namespace kirvane {
namespace {

using namespace hearing;

class PracticeSound : public Listening {
 protected:
  explicit PracticeSound(const std::string& edition = "oxa") {
    // The audio table belongs to the data set, so it has to be fetched after data has been
    // replaced.
    data = practice::dataset(edition);
    audio = data.table("audio"_n);
  }
  chip::ChipSynth& synth = ChipAudio::synth();
};

class EitherGamesSound : public PracticeSound, public testing::WithParamInterface<std::string> {
 protected:
  // GetParam() is static in GoogleTest, so it can be used here before the WithParamInterface base
  // has been constructed.
  EitherGamesSound() : PracticeSound(GetParam()) {}
};

// Measured from 20 ms before the end; a sound that is cut off above this clicks.
constexpr double FADED = 0.06;

// A peak of 1 is full scale, where clipping begins, so it has to stay below that. The 0.02 at the
// start catches a sound that renders as silence.
void expectWellMade(const SoundData& sound) {
  EXPECT_GT(loudness(sound), 0.02);
  EXPECT_LT(peak(sound), 1);
  EXPECT_LT(loudness(part(sound, sound.seconds() - 0.02, sound.seconds())), FADED);
  EXPECT_LT(sound.seconds(), 5);
}

TEST_P(EitherGamesSound, EffectsAndCriesAreHeardWithoutClippingAndFadeBeforeTheyEnd) {
  for (const auto& [label, effect] : audio.table("sfx"_n).entries()) {
    if (label.text().starts_with("Sfx_Spare")) continue;  // silent on purpose
    SCOPED_TRACE(label.text());
    expectWellMade(*synth.renderEffect(data, Table(effect)));
  }
  for (const auto& [species, record] : audio.table("cries"_n).entries()) {
    SCOPED_TRACE(species.text());
    const StartedSound cry = Sound::playCry(data, species.text());
    ASSERT_TRUE(cry);
    // The cast rounds down to whole samples, so the recording stops within the cry and its last 20
    // ms are not padded with silence.
    expectWellMade(SoundOutput::mix(static_cast<int>(cry.source()->duration() * SoundData::RATE)));
  }
}

TEST_P(EitherGamesSound, SongsAreAboutEquallyLoudAndNeverClip) {
  for (const auto& [label, song] : audio.table("songs"_n).entries()) {
    SCOPED_TRACE(label.text());
    // A song that loops has no end, so loops are turned off to get one round of it.
    const SoundData round = synth.newEngine(data, Table(song), {.allowLoops = false}).renderWhole({}, 1 << 23);
    EXPECT_LT(peak(round), 1);
    // Only the first eight seconds count for loudness, with 0.11 to 0.21 allowed; the peak is
    // checked over the whole round.
    EXPECT_NEAR(loudness(part(round, 0, 8)), 0.16, 0.05);
  }
}

// The edition becomes the end of the test's name, so it may hold only characters that GoogleTest
// allows there.
INSTANTIATE_TEST_SUITE_P(Practice, EitherGamesSound, testing::Values("oxa", "orvo"),
                         [](const auto& each) { return each.param; });

TEST_F(PracticeSound, EveryMapAndEveryMoveHasItsSound) {
  for (const auto& [map, record] : data.table("maps"_n).entries()) {
    // A map without a song keeps the one before, so without this stop a missing song would go
    // unnoticed.
    Music::stop();
    Music::playMap(data, map.text());
    EXPECT_GT(loudness(listen(30)), 0.05) << map.text();
  }
  for (const auto& [move, record] : data.table("moves"_n).entries())
    EXPECT_FALSE(audio.table("sfx"_n).get(Table(record).table("anim"_n).get("sound"_n)).absent()) << move.text();
}

TEST_F(PracticeSound, TheHomeTownsTuneBeginsWithItsWrittenNotes) {
  chip::Mix lead;
  // Silences the other three hardware channels, since pitch() needs a single voice.
  for (int hardware : {2, 3, 4}) lead.volumes.set(hardware, 0);
  chip::Engine song = synth.newEngine(data, audio.table("songs"_n).table("Music_WisketTown"_n));
  // A, C and F, a beat each at 108 a minute.
  for (double hertz : {440., 523.25, 698.46})
    EXPECT_NEAR(pitch(part(song.render(lead, chip::SAMPLE_RATE * 60 / 108).mono, 0.02, 0.3)), hertz, hertz * 0.004);
}

// Bars are told apart by loudness alone. The last check keeps that honest: the opening must differ
// from the second bar by more than twice the tolerance used for the match.
TEST_F(PracticeSound, TheRivalsThemeHasASecondBeginning) {
  Music::play(data, "Music_MeetTulm");
  listen(100);  // its first bar
  const double secondBar = loudness(listen(20));
  Music::play(data, "Music_MeetTulm", true, {.start = "rival"});
  EXPECT_NEAR(loudness(listen(20)), secondBar, 0.004);
  Music::play(data, "Music_MeetTulm");
  EXPECT_GT(std::abs(loudness(listen(20)) - secondBar), 0.008);
}

}  // namespace
}  // namespace kirvane
