/*
 * Plays generated tones and judges the mixed result by pitch, loudness and position. The Output
 * fixture opens the output by hand, so sources move on as the tests call mix through listen or
 * heard; one test opens the machine's own output instead and waits in real time. Many tests run
 * the same steps over a clip held in memory and a stream that decodes WAV bytes, as both must
 * behave alike. Files in other formats are written with libsndfile and then read back both ways.
 */
#include "host/sound/Sound.h"

#include <gtest/gtest.h>
#include <sndfile.h>

#include <cmath>
#include <thread>

#include "support/Hearing.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

using namespace hearing;

// The root mean square of a sine with a peak of 0.25, about 0.177.
constexpr double SINE_LOUDNESS = 0.25 / 1.41421;

class Output : public testing::Test {
 protected:
  Output() { SoundOutput::openByHand(); }
  ~Output() override { SoundOutput::close(); }
  // Mixing is what moves the sources on, so some calls drop the result and serve only to let time
  // pass.
  static SoundData listen(double seconds) { return SoundOutput::mix(static_cast<int>(seconds * SoundData::RATE)); }
  // Past the moment in which the mixer glides to new settings.
  static SoundData heard() { return part(listen(0.1), 0.03, 0.1); }

  // 400 Hz and then 800 Hz, a second each.
  static SoundData twoTones() {
    SoundData both = sine(400, 2);
    // Stereo samples lie interleaved, so a second is RATE * 2 values and the 800 Hz tone replaces
    // the second half.
    std::ranges::copy(sine(800, 1).samples(), both.samples().begin() + SoundData::RATE * 2);
    return both;
  }
  static std::vector<std::unique_ptr<SoundSource>> clipAndStream() {
    std::vector<std::unique_ptr<SoundSource>> sources;
    sources.push_back(std::make_unique<SoundClip>(twoTones()));
    sources.push_back(std::move(*SoundStream::open(twoTones().wav())));
    return sources;
  }
};

TEST_F(Output, SoundsPauseGoOnAndEnd) {
  for (const auto& source : clipAndStream()) {
    EXPECT_DOUBLE_EQ(source->duration(), 2);
    ASSERT_TRUE(source->play());
    EXPECT_NEAR(pitch(listen(0.9)), 400, 2);
    source->pause();
    EXPECT_FALSE(source->playing());
    EXPECT_EQ(peak(heard()), 0);
    // The 0.1 seconds mixed during the pause must not count.
    EXPECT_NEAR(source->position(), 0.9, 0.001);

    source->play();
    // This steps from 0.9 over the change of tone at 1. The next 0.95 ends at 1.95, still playing,
    // and the 0.1 after it runs past the end at 2.
    listen(0.1);
    EXPECT_NEAR(pitch(listen(0.95)), 800, 2);
    EXPECT_TRUE(source->playing());
    listen(0.1);
    EXPECT_FALSE(source->playing());

    // Playing a source that has ended starts it from the beginning, hence 400 Hz again.
    source->play();
    EXPECT_NEAR(pitch(listen(0.5)), 400, 2);
    source->rewind();
    EXPECT_TRUE(source->playing());
    EXPECT_EQ(source->position(), 0);
    source->stop();
  }
}

TEST_F(Output, LoopsGoRoundWithoutAGap) {
  for (const auto& source : clipAndStream()) {
    source->setLooping(true);
    source->play();
    listen(1.99);
    // These 0.02 seconds reach from 1.99 to 2.01, across the seam, where a gap would lower the
    // loudness. The next 0.49 end at 2.5, which is position 0.5 in the second round.
    EXPECT_NEAR(loudness(listen(0.02)), SINE_LOUDNESS, 0.004);
    EXPECT_NEAR(pitch(listen(0.49)), 400, 2);
    EXPECT_NEAR(source->position(), 0.5, 0.001);
    SoundOutput::stopAll();
    EXPECT_FALSE(source->playing());
  }
}

TEST_F(Output, VolumePitchAndFilterChangeWhatIsHeard) {
  SoundClip clip(sine(4000, 5));
  clip.play();
  // Even a volume of 3 lifts the peak of 0.25 only to 0.75, below full scale, so the loudness
  // stays in proportion.
  for (double volume : {1., 0.5, 3., 0.}) {
    clip.setVolume(volume);
    EXPECT_NEAR(loudness(heard()), volume * SINE_LOUDNESS, 0.005) << volume;
  }
  clip.setVolume(1);
  clip.setPitch(2);
  EXPECT_NEAR(pitch(heard()), 8000, 20);
  clip.setLowPass(0.16);
  EXPECT_LT(loudness(heard()), 0.2 * SINE_LOUDNESS);
  clip.setLowPass(1);
  EXPECT_NEAR(loudness(heard()), SINE_LOUDNESS, 0.005);
}

TEST_F(Output, AQueuePlaysWhatItIsGivenAndStopsWhenItRunsDry) {
  SoundQueue queue(2);
  EXPECT_FALSE(queue.play());
  EXPECT_TRUE(queue.push(sine(400, 0.2)));
  EXPECT_TRUE(queue.push(sine(800, 0.2)));
  // Both slots are taken, so a third piece is refused rather than replacing one.
  EXPECT_FALSE(queue.push(sine(100, 0.2)));
  queue.play();
  EXPECT_NEAR(pitch(listen(0.2)), 400, 3);
  EXPECT_NEAR(pitch(listen(0.1)), 800, 5);
  // After 0.3 seconds the first piece is used up and has given back its slot, while the second is
  // halfway through. Another 0.2 run past its end at 0.4.
  EXPECT_EQ(queue.freeSlots(), 1);
  listen(0.2);
  EXPECT_FALSE(queue.playing());

  // A queue that ran dry stays silent when it is filled again, until play is called.
  queue.push(sine(600, 0.2));
  EXPECT_EQ(peak(heard()), 0);
  queue.play();
  EXPECT_NEAR(pitch(heard()), 600, 5);
  queue.stop();
  EXPECT_EQ(queue.freeSlots(), 2);
}

TEST_F(Output, SourcesThatHaveEndedLeaveTheirVoicesToOthers) {
  std::vector<std::unique_ptr<SoundClip>> clips;
  // The vector keeps all 600 clips alive, so a voice has to come back when its clip ends and not
  // when it is destroyed. Mixing 64 goes past the end of a clip of 20.
  for (int count = 0; count < 600; count++) {
    ASSERT_TRUE(clips.emplace_back(std::make_unique<SoundClip>(SoundData(20)))->play()) << count;
    SoundOutput::mix(64);
  }
}

TEST_F(Output, WhatWasSoundingGoesOnWhereItWasOnAnotherDevice) {
  for (const auto& source : clipAndStream()) {
    source->setVolume(2);
    source->play();
    // At 1.5 the source is inside the 800 Hz half, so hearing 800 after reopening shows that it
    // did not start over. With the 0.1 of heard, the last 0.45 reach 2.05, past the end.
    listen(1.5);
    ASSERT_TRUE(SoundOutput::reopen());
    const SoundData after = heard();
    EXPECT_NEAR(pitch(after), 800, 5);
    EXPECT_NEAR(loudness(after), 2 * SINE_LOUDNESS, 0.005);
    listen(0.45);
    EXPECT_FALSE(source->playing());
  }
}

TEST_F(Output, NothingPlaysWithoutOne) {
  SoundClip clip(sine(400, 1));
  clip.play();
  SoundOutput::close();
  EXPECT_FALSE(clip.playing());
  EXPECT_FALSE(clip.play());
  EXPECT_FALSE(SoundOutput::reopen());
}

// With a card or without one.
TEST_F(Output, OnTheMachinesOwnSoundsEndByThemselves) {
  ASSERT_TRUE(SoundOutput::open());
  SoundClip clip(SoundData(500));
  // Nothing is mixed by hand here: the output itself has to carry the clip to its end, or the loop
  // below never finishes.
  ASSERT_TRUE(clip.play());
  while (clip.playing()) std::this_thread::yield();
}

TEST(SoundFiles, KeepTheirSamplesAndAreRefusedWhenTheyAreNone) {
  const SoundData mono = sine(440, 0.1, 0.9, 1);
  const Result<SoundData> decoded = SoundData::decode(mono.wav());
  ASSERT_TRUE(decoded) << decoded.message();
  EXPECT_EQ(decoded->channels(), 1);
  EXPECT_TRUE(std::ranges::equal(decoded->samples(), mono.samples()));
  // Thirty bytes stop within the WAV header, before any sample.
  for (const std::string& bad : {std::string(), std::string("not a sound at all"), mono.wav().substr(0, 30)}) {
    EXPECT_FALSE(SoundData::decode(bad));
    EXPECT_FALSE(SoundStream::open(bad));
  }
}

// 400 Hz in stereo.
std::string encoded(int format, double level, int seconds = 1) {
  TempFolder folder;
  SF_INFO info{.samplerate = 48000, .channels = 2, .format = format};
  std::vector<float> levels(seconds * info.samplerate * info.channels);
  // Halving the index gives the frame number, so left and right get the same value.
  for (size_t at = 0; at < levels.size(); at++)
    levels[at] = static_cast<float>(level * std::sin(2 * M_PI * 400 * static_cast<int>(at / 2) / info.samplerate));
  SNDFILE* file = sf_open(folder.pathOf("tone").c_str(), SFM_WRITE, &info);
  sf_write_float(file, levels.data(), std::ssize(levels));
  sf_close(file);
  return folder.read("tone").valueOr("");
}

TEST_F(Output, FilesOfEveryFormatSoundAsWrittenAndAreCutOffBeyondFullScale) {
  constexpr int VORBIS = SF_FORMAT_OGG | SF_FORMAT_VORBIS, OPUS = SF_FORMAT_OGG | SF_FORMAT_OPUS,
                FLAC = SF_FORMAT_FLAC | SF_FORMAT_PCM_24, MP3 = SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III,
                FLOATS = SF_FORMAT_WAV | SF_FORMAT_FLOAT;
  constexpr double CUT_OFF = 0.78;  // the loudness of a sine of 1.2 without its tips
  const struct {
    int format;
    double level, loudness;
  } cases[] = {{VORBIS, 0.25, SINE_LOUDNESS}, {OPUS, 0.25, SINE_LOUDNESS},   {FLAC, 0.25, SINE_LOUDNESS},
               {MP3, 0.25, SINE_LOUDNESS},    {FLOATS, 0.25, SINE_LOUDNESS}, {VORBIS, 1.2, CUT_OFF},
               {FLOATS, 1.2, CUT_OFF}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << std::hex << c.format << " at " << c.level);
    const std::string file = encoded(c.format, c.level);
    const Result<SoundData> whole = SoundData::decode(file);
    ASSERT_TRUE(whole) << whole.message();
    EXPECT_NEAR(pitch(part(*whole, 0.2, 0.8)), 400, 2);
    // Without the cut a sine of 1.2 would measure 1.2 / 1.414 = 0.85, well outside the tolerance
    // around 0.78.
    EXPECT_NEAR(loudness(part(*whole, 0.2, 0.8)), c.loudness, 0.015);

    const auto stream = std::move(*SoundStream::open(file));
    stream->setLooping(true);
    stream->play();
    // The file lasts one second, so what is measured next, from 2.3 to 2.8, lies in the third
    // round.
    listen(2.3);
    EXPECT_NEAR(pitch(listen(0.5)), 400, 2);
  }
}

TEST_F(Output, ALoopingFileThatBreaksOffPlaysWhatThereIsOfIt) {
  for (const int format : {SF_FORMAT_OGG | SF_FORMAT_VORBIS, SF_FORMAT_FLAC | SF_FORMAT_PCM_16}) {
    const std::string file = encoded(format, 0.25, 4);
    const auto stream = SoundStream::open(file.substr(0, file.size() * 9 / 10));
    ASSERT_TRUE(stream) << stream.message();
    (*stream)->setLooping(true);
    (*stream)->play();
    // The unbroken tone would last 4 seconds, so anything heard after 4.5 comes from a new round
    // of the shortened file.
    listen(4.5);
    EXPECT_NEAR(loudness(heard()), SINE_LOUDNESS, 0.01) << std::hex << format;
  }
}

}  // namespace
}  // namespace kirvane
