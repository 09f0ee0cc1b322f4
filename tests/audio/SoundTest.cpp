/*
 * Plays effects, cries, moves and loops through Sound and checks which of them sound, at what
 * pitch and for how long. The fixture builds a small program bank whose headers share and separate
 * channels on purpose, so that the rules of who gives way to whom can be tried in pairs. Modified
 * variants are known by label, such as low@0080, with the pitch in the first two hexadecimal
 * digits and the length in the last two.
 */
#include "Listening.h"
#include "core/Assets.h"
#include "core/GameVersion.h"

namespace kirvane {
namespace {

using namespace hearing;

class Effects : public Listening {
 protected:
  // In the bank: headers from 4003 on, a program at 4100 that sounds 512 Hz in rows of 16 frames, and one at 4110 that
  // is silent for as long.
  Effects() {
    // Headers consist of three-byte entries that end in a program's address, low byte first. Both
    // has two entries and band has four. A header's id is its distance from 4000 divided by three,
    // so high at 400C has id 4 and noise at 400F has id 5.
    std::string bank = bytesOf(
        "FF FF FF  04 00 41  44 00 41 07 10 41  04 00 41  07 10 41  C4 00 41 05 10 41 06 10 41 07 10 41  05 00 41");
    // Pads the headers so that the programs begin at exactly 4100, which the headers point to.
    bank.resize(0x100);
    bank += bytesOf("2F F0 00 07 2F F0 00 07 FF 00 00 00 00 00 00 00  CF FF");
    // Fills the file up to one whole bank of 16 KB.
    bank.resize(0x4000);
    put("programs.bin", bank);
    audio =
        literal(R"({programFile = "programs.bin", bankOrder = {8}, waveBanks = {["1"] = {bank = 8, address = 0x4200}},
        songs = {}, cries = {}, sfx = {}})");
    data.set("audio"_n, audio);
    for (const auto& [label, address] : {std::pair("low", 0x4003),
                                         {"both", 0x4006},
                                         {"high", 0x400C},
                                         {"noise", 0x400F},
                                         {"band", 0x4012},
                                         {"second", 0x401E}})
      define("sfx", label, Table::make({{"bank"_n, 8}, {"address"_n, address}}));
    put("beep.wav", sine(400, 0.5, 0.25, 1).wav());
  }
  void playMove(const std::string& label, int pitch = 0) {
    Sound::playMove(data, Table::make({{"sound"_n, label}, {"pitch"_n, pitch}}));
  }
  // 00 is the pitch that playMove() passes by default and 80 the length, so this finds only
  // unmodified moves.
  static bool movePlays(const std::string& label) { return Sound::isPlaying(label + "@0080"); }
  static Table toneCry() { return chipOf({{5, "2F F0 00 07 FF"}}); }
};

// The programs last 32 frames. High has had 35 when it is found to be over, while low, restarted
// after 15, has had only 20. The handle from low's first start still answers for the restarted
// sound, and the unknown label is not announced.
TEST_F(Effects, PlayOverOneAnotherAndRestart) {
  const auto played = record("sound.played");
  EXPECT_FALSE(Sound::play(data, "unknown"));
  const StartedSound low = Sound::play(data, "low");
  EXPECT_NEAR(loudness(heard()), 0.25 * 0.8, 0.01);
  Sound::setVolumeLevel(2);
  EXPECT_NEAR(loudness(heard()), 0.25 * 0.8 * 2 / 7, 0.005);
  const Value high = Sound::play(data, "high").face();
  listen(15);
  Sound::play(data, "low");
  EXPECT_TRUE(StartedSound::isPlaying(high));
  listen(20);
  EXPECT_FALSE(StartedSound::isPlaying(high));
  EXPECT_TRUE(low.isPlaying());
  Sound::stop();
  EXPECT_FALSE(low.isPlaying());
  EXPECT_EQ(played->size(), 3);
  EXPECT_EQ(played->front(), payload("{kind = 'sfx', name = 'low'}"));
}

// The last value has an isPlaying that raises an error when called; that too counts as ended and
// must not reach the caller.
TEST_F(Effects, WhatIsNoSoundHasEnded) {
  for (const Value& given : {Value(), Value(7), Value(Table::make()), Value(literal("{isPlaying = error}"))})
    EXPECT_FALSE(StartedSound::isPlaying(given));
}

TEST_F(Effects, AFileOfOneChannelSoundsInFullOnBothSidesAtItsOwnRate) {
  define("sfx", "beep", literal("{file = 'beep.wav', pitch = 2}"));
  Sound::play(data, "beep");
  EXPECT_EQ(hertz(), 800);
  // A sine of amplitude 0.25 has a loudness of 0.25 / √2, and effects play at 0.8 of that.
  EXPECT_NEAR(loudness(heard(), RIGHT), 0.8 * 0.25 / std::sqrt(2), 0.005);
}

// Within a round the failure is remembered and logged once. The flush forgets it, so the log grows
// by one a round, but the list of errors does not.
TEST_F(Effects, ABadOneIsReportedOnceUntilTheNextFlush) {
  define("sfx", "bad", literal("{pitch = 1}"));
  audio.set("_owners"_n, literal("{sfx = {bad = 'modA'}}"));
  for (int round : {1, 2}) {
    EXPECT_FALSE(Sound::play(data, "bad"));
    EXPECT_FALSE(Sound::play(data, "bad"));
    EXPECT_EQ(timesLogged("audio: bad sfx def \"bad\" (mod modA): no chip program and no file"), round);
    EXPECT_EQ(errors.length(), 1) << "which the mod manager lists once";
    Assets::invalidate();
  }
}

// Lower begins with the same letters as low but is another label, so its 400 Hz must be all that
// is left.
TEST_F(Effects, ForgettingALabelTakesItsVariantsAndNoOtherLabel) {
  define("sfx", "lower", "beep.wav");
  Sound::play(data, "lower");
  playMove("low");
  Sound::startLoop(data, "low");
  Sound::invalidate("low");
  EXPECT_FALSE(Sound::isLooping("low"));
  EXPECT_EQ(hertz(), 400);
}

TEST_F(Effects, InTheSecondGenerationTheEarlierInTheTableWins) {
  audio.set("sfxOrder"_n, literal("{'low', 'high', 'band'}"));
  for (const char* label : {"low", "high", "band"}) audio.table("sfx"_n).table(Value(label)).set("generation"_n, 2);
  // High starts first and is cut off by low, which stands earlier in sfxOrder. While low plays,
  // high is refused, except through playStereo().
  const StartedSound high = Sound::play(data, "high"), low = Sound::play(data, "low");
  EXPECT_FALSE(high.isPlaying());
  EXPECT_FALSE(Sound::play(data, "high"));
  EXPECT_TRUE(Sound::playStereo(data, "high").isPlaying());
  EXPECT_TRUE(low.isPlaying());
  Sound::waitSfxDone();
  EXPECT_FALSE(Sound::sfxBusy());
  EXPECT_TRUE(Sound::play(data, "high"));
  EXPECT_TRUE(Sound::sfxBusy());

  EXPECT_TRUE(Sound::ducksMusic(data, "band"));
  EXPECT_FALSE(Sound::ducksMusic(data, "low"));
  define("sfx", "Sfx_TextBeep2", "beep.wav");
  // Without a definition of its own, Press_AB borrows Sfx_TextBeep2 but is still known by the name
  // asked for. Its own definition then takes precedence.
  Sound::play(data, "Press_AB");
  EXPECT_TRUE(Sound::isPlaying("Press_AB"));
  define("sfx", "Press_AB", "beep.wav");
  EXPECT_EQ(Sound::resolve(data, "Press_AB"), "Press_AB");
}

// The header with the lower id wins a channel that both want: both has id 2 and noise id 5, so
// both keeps or takes the noise channel. Low and noise share no channel and sound together. A move
// that loses one channel is dropped on the others as well.
TEST_F(Effects, AMovesSoundIsDroppedWholeUnderAnEarlierOneAndTakesOverFromALaterOne) {
  for (const auto& [first, second, firstPlays, secondPlays] :
       {std::tuple("low", "both", true, false), std::tuple("both", "noise", true, false),
        std::tuple("noise", "both", false, true), std::tuple("low", "noise", true, true)}) {
    Sound::stop();
    playMove(first);
    playMove(second);
    EXPECT_EQ(std::pair(movePlays(first), movePlays(second)), std::pair(firstPlays, secondPlays)) << first << second;
  }
  // The same header takes over, with other modifiers too.
  playMove("low", 0x80);
  EXPECT_FALSE(movePlays("low"));
  EXPECT_EQ(hertz(), 1024);
}

TEST_F(Effects, ASoundThatLingersOnTheNoiseChannelKeepsAMovesModifiersOff) {
  // Ids 4 and 5 make 5, which is no battle sound; 4 alone is one.
  define("sfx", "Hit_Light", literal("{address = 0x4003}"));
  define("sfx", "Trainer_Appeared", literal("{address = 0x400C}"));
  // Noise lasts 16 frames and is still sounding after 10, so high starts without its pitch of 80,
  // at 512 Hz. When noise is over, the modifier takes effect and raises it to 1024 Hz.
  playMove("noise");
  listen(10);
  playMove("high", 0x80);
  EXPECT_TRUE(Sound::isPlaying("high@8080~7"));
  EXPECT_EQ(hertz(), 512);
  listen(10);
  EXPECT_EQ(hertz(), 1024);
}

// Pitch 40 has a recording of its own under beep@4080. For 41 there is none, so the plain file is
// played unbent.
TEST_F(Effects, AMoveWithAFileTakesTheOneMadeForItsModifiers) {
  put("bent.wav", sine(800, 0.5).wav());
  define("sfx", "beep", "beep.wav");
  define("sfx", "beep@4080", "bent.wav");
  playMove("beep", 0x40);
  EXPECT_EQ(hertz(), 800);
  Sound::stop();
  playMove("beep", 0x41);
  EXPECT_EQ(hertz(), 400);
}

// A has its own pitch, 80, and takes the length C0 from B, so neither of C's numbers is used. The
// 16 frames become 16 * (0xC0 + 0x80) / 0x100 = 20.
TEST_F(Effects, ACryBorrowsAProgramAndTheNearestModifiersWin) {
  define("cries", "C", Table::make({{"header"_n, toneCry()}, {"pitch"_n, 1}, {"length"_n, 2}}));
  define("cries", "B", literal("{base = 'C', length = 0xC0}"));
  define("cries", "A", literal("{base = 'B', pitch = 0x80}"));
  EXPECT_NEAR(Sound::playCry(data, "A").source()->duration(), 20. / 60, 0.001);
  EXPECT_EQ(hertz(), 1024);
  // 0x80 + 0x180 is 0x200, whose low byte is 0, so the tone is unbent. The next plain cry shows
  // that the move's pitch was not kept.
  Sound::playMoveCry(data, "A", 0x180);
  EXPECT_EQ(hertz(), 512);
  Sound::playCry(data, "A");
  EXPECT_EQ(hertz(), 1024);
}

// ROUND is its own base, so the search has to stop at a limit. FILE is a good cry by itself, but
// it has no program to lend.
TEST_F(Effects, ACryThatLeadsNowhereIsReported) {
  audio.set("cries"_n,
            literal("{ROUND = {base = 'ROUND'}, LOST = {base = 'X'}, FILE = 'beep.wav', OF = {base = 'FILE'}}"));
  for (const auto& [species, why] : {std::pair("ROUND", "cry base chain too deep"),
                                     {"LOST", "unknown base cry X"},
                                     {"OF", "base cry FILE is not a chip program"}}) {
    EXPECT_FALSE(Sound::playCry(data, species));
    EXPECT_EQ(timesLogged(formatText("audio: bad cry def %q (mod base): %s", species, why)), 1);
  }
  EXPECT_TRUE(Sound::playCry(data, "FILE"));
}

TEST_F(Effects, TheFollowerSpeaksItsRecordingsWithATrimOfItsOwn) {
  const auto played = record("sound.played");
  define("cries", "BRAMBLIT", toneCry());
  audio.set("bramCries"_n, 42);
  put("assets/generated/audio/bram_cries/cry_42.wav", sine(400, 1).wav());
  // Clip 50 is beyond the 42 there are, so the last one is played.
  Sound::playCry(data, "BRAMBLIT", 50);
  EXPECT_EQ(hertz(), 400);
  Sound::applyOptions(literal("{bramVol = 0}"));
  EXPECT_EQ(peak(heard()), 0);
  // There is no first clip, and only the third edition trims the chip's cry.
  GameVersion::set("corsel");
  Sound::playCry(data, "BRAMBLIT");
  EXPECT_EQ(peak(heard()), 0);
  GameVersion::set("oxa");
  Sound::playCry(data, "BRAMBLIT");
  EXPECT_EQ(hertz(), 512);
  EXPECT_EQ(played->front(), payload("{kind = 'cry', name = 'BRAMBLIT_PCM_42', species = 'BRAMBLIT'}"));
  EXPECT_EQ(played->back(), payload("{kind = 'cry', name = 'BRAMBLIT', species = 'BRAMBLIT'}"));
}

TEST_F(Effects, TheAlarmGoesOnBetweenTwoTonesUntilItIsStopped) {
  Sound::startLoop(data, "unknown");
  EXPECT_FALSE(Sound::isLooping("unknown"));
  Sound::startLoop(data, "Low_Health_Alarm");
  // The two tones take 16 and 14 frames, so 120 frames are four full rounds and the next recording
  // begins with the first tone. Starting the alarm again must not restart it, or the second
  // recording would hold the first tone.
  listen(120);
  EXPECT_NEAR(pitch(listen(16)), 744.7, 1);
  Sound::startLoop(data, "Low_Health_Alarm");
  EXPECT_NEAR(pitch(listen(14)), 478.4, 1);
  Sound::stopLoop("Low_Health_Alarm");
  EXPECT_EQ(peak(heard()), 0);
}

}  // namespace
}  // namespace kirvane
