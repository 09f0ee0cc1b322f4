/*
 * Feeds short programs to the two readers and compares the events they give with a line of text,
 * then checks the arithmetic that turns an event into sound at a given sample. eventsOf mounts a
 * program at 0x4000, asks the reader for events until it ends, fails or has given eight, and
 * spells each through shown. The modulation and noise tests call their functions directly, without
 * a program.
 */
#include <gtest/gtest.h>

#include "Programs.h"
#include "audio/chip/Gen1Reader.h"
#include "audio/chip/Gen2Reader.h"
#include "audio/chip/Modulation.h"
#include "base/text/Format.h"

namespace kirvane::chip {
namespace {

// Channels 1 to 4 are read as a song's, 5 to 8 as an effect's.
struct Case {
  int channel;
  std::string program, events;
  PlayOptions options = {};
};

// Volume 12 without a fade is what a tone has until a program says otherwise, so it is left out.
std::string shown(Envelope envelope) {
  return envelope.volume == 12 && envelope.fade == 0 ? "" : formatText(" v%d,%d", envelope.volume, envelope.fade);
}

// As "705:12" for a register and its frames, with whatever is unusual about it.
std::string shown(const ChannelEvent& event) {
  const std::string frames = formatText(":%g", static_cast<double>(event.samples) / FRAME_SAMPLES);
  if (const auto* row = std::get_if<NoiseRow>(&event.sound))
    return formatText("n%02X", row->parameter) + frames + shown(row->envelope);
  if (const auto* hit = std::get_if<DrumHit>(&event.sound))
    return (hit->drum->empty() ? "mute" : formatText("d%02X", hit->drum->front().parameter)) + frames;
  const auto* tone = std::get_if<Tone>(&event.sound);
  if (!tone) return "rest" + frames;
  std::string text = formatText("%03X", tone->frequency) + frames + shown(tone->envelope);
  if (tone->duties != 0xAA) text += formatText(" duty %02X", tone->duties);
  if (tone->waveLevel != 1) text += formatText(" level %g", tone->waveLevel);
  if (const auto* slide = std::get_if<Slide>(&tone->modulation))
    text += formatText(" to %03X in %g", slide->target, slide->frames);
  if (std::holds_alternative<Sweep>(tone->modulation)) text += " sweep";
  if (std::holds_alternative<Vibrato>(tone->modulation)) text += " vibrato";
  return text;
}

template <class Reader>
std::string eventsOf(const Case& c) {
  // Bank 1 has two kits, whose first drums lie at 400C and 4010; the latter is the first generation's drum 12 too.
  Banks banks(bytesOf("04 40 08 40  00 00 0C 40  00 00 10 40  20 F1 11 FF  21 F1 22 FF  07 10 40"), {1});
  const auto blob = std::make_shared<const std::string>(bytesOf(c.program));
  banks.mountAsBankZero(blob);
  // The kit table at 0x4000 leads to kits at 0x4004 and 0x4008. Drum 12 has its header at 0x4014,
  // which points back to the row at 0x4010.
  const Library library{.drumHeaders = {{12, {1, 0x4014}}}, .drumkits = Location{1, 0x4000}};
  Ensemble ensemble{banks, Instruments(banks, library, {.own = OwnProgram{blob}})};
  Reader reader(ensemble, 0, {c.channel, BANK_START}, c.options);
  std::string events;
  for (int count = 0; count < 8;) {
    std::optional<ChannelEvent> event;
    // Caught here so that the events given before the failure stay in front of its message.
    const std::string failure = raised<BadProgram>([&] { event = reader.nextEvent(); });
    if (!failure.empty()) return events + failure;
    if (!event) return events + "end";
    // Events of no length are neither shown nor counted towards the eight.
    if (event->samples == 0) continue;
    events += shown(*event) + "; ";
    count++;
  }
  return events + "...";
}

TEST(Gen1Commands, BecomeEvents) {
  const PlayOptions once{.allowLoops = false};
  // A plain unit lasts 12 frames, so 33 is D sharp for 4 x 12 = 48. Registers have 11 bits: 7F0 +
  // FF = 8EF wraps to 0EF. A slide of 02 takes 12 - 2 = 10 frames, at least 1, and waits through a
  // rest for its tone. An endless loop in which no time passes ends the program. In the last case
  // the first row begins within the two plain frames and stays as written; the next gets 2 x 1.5 =
  // 3 frames and 700 + 16.
  for (const Case& c : std::vector<Case>{
           {1, "00 33 C1 FF", "705:12; 72D:48; rest:24; end"},
           {1, "E0 00 E7 00 E8 00 E8 00 FF", "7F0:12; 02C:12; 02D:12; 02C:12; end"},
           {1, "E0 00 FF", "0EF:12; end", {.frequencyOffset = 0xFF}},
           {1, "D6 AB 00 ED 00 80 00 FF", "705:6 v10,-3; 705:3 v10,-3; end"},
           {3, "D1 21 00 D1 01 00 FF", "705:1 level 0.5; 705:1 level 0; end"},
           {4, "D2 3F B2 0C FF", "mute:32; d22:6; end"},
           {1, "FC E4 00 EC 05 00 FF", "705:12 duty E4; 705:12 duty 55; end"},
           {1, "EA 00 10 EB 02 74 C0 00 00 EA 00 0F 00 FF",
            "rest:12; 705:12 to 1CA in 10; 705:12 vibrato; 705:12; end"},
           {1, "EB 14 74 00 FF", "705:12 to 1CA in 1; end"},
           {1, "EB 00 7C", "a slide leads to no note"},
           {1, "E9 EF 00 F0 00 00 F1 00", "705:12; end"},
           // Calls and loops
           {1, "FD 05 40 C0 FF 00 FF", "705:12; rest:12; end"},
           {1, "00 FE 02 00 40 C0 FE 02 00 40 FF", "705:12; 705:12; rest:12; 705:12; 705:12; rest:12; end"},
           {1, "C0 FE 00 00 40", "rest:12; rest:12; rest:12; rest:12; rest:12; rest:12; rest:12; rest:12; ..."},
           {1, "C0 FE 00 00 40", "rest:12; end", once},
           {1, "E4 FE 00 00 40", "end"},
           {1, "D0 F0 00 FE 00 02 40", "end"},
           {1, "C0 FD 00 70", "rest:12; audio read outside bank 00:7000"},
           // Effects
           {5, "10 11 25 F3 00 07 C1 30 C0", "700:6 v15,3 sweep; rest:2; end"},
           {6, "10 11 F8 30 FF", "72D:12; end"},
           {8, "20 C0 F0 FF", "n10:1; end", {.frequencyOffset = 0x20}},
           {5,
            "22 C0 00 07 21 C0 00 07 FF",
            "700:3; 710:3; end",
            {.frequencyOffset = 16, .frameTicks = 0x180, .plainFrames = 2}},
       })
    EXPECT_EQ(eventsOf<Gen1Reader>(c), c.events) << c.program;
}

TEST(Gen2Commands, BecomeEvents) {
  // Fractions of a frame are carried on: at half tempo, notes of one frame come out as 0, 1, 0, 1,
  // and setting the tempo drops the fraction. Likewise 6 x 2.25 = 13.5 gives 13, then 14. Tempo
  // FFFF plus 1 wraps to 0, so that note has no length. An effect's length keeps 8 bits: 32 x 9 =
  // 288 leaves 32. After FA 01 the test for 2 fails and the test for 1 jumps to 400C, from where
  // EA leads to 4010.
  for (const Case& c : std::vector<Case>{
           {1, "10 1F 05 C3 FF", "705:1; 705:16; rest:6; 77B:4; end"},
           {1, "D8 0C B7 13 DC C0 DB 01 10 DE E4 10 FF", "705:48 v11,7; 705:12 duty 55; 705:12 duty E4; end"},
           {1, "D7 10 D0 10 D4 D9 0C 10 D9 10 10 D9 0F D0 C0 FF", "02C:1; 7F0:1; 782:1; 60B:1; 600:1; end"},
           {1, "E6 FF FE 10 E0 01 41 13 FF", "703:1; 703:4 to 703 in 3; end"},
           {1, "DA 00 80 10 20 30 40 FF", "713:1; 72D:1; end"},
           {1, "DA 00 80 10 DA 00 80 20 30 FF", "720:1; end"},
           {1, "E9 FF 1F DA FF FF E9 01 1F FF", "705:15; end"},
           {4, "D8 02 10 E3 01 10 F0 10 F0 00 10 FF", "rest:2; d22:2; rest:2; d11:2; end"},
           {1, "E2 00 E5 00 E7 00 E8 00 EB 00 00 EE 00 00 EC ED F1 F9 10 FF", "705:1; end"},
           // Calls, loops and jumps
           {1, "FE 05 40 00 FF 10 FF", "705:1; rest:1; end"},
           {1, "10 FD 02 00 40 FD 00 00 40", "705:1; 705:1; end", {.allowLoops = false}},
           {1, "FA 01 FB 02 0C 40 00 FB 01 0C 40 01 EA 10 40 02 10 FF", "rest:1; 705:1; end"},
           {5, "00 C0 00 07 FC 00 40", "end", {.frameTicks = 0}},
           // Effects
           {5,
            "DD 11 07 C0 00 07 DF 10 FF",
            "6FF:12 sweep; 704:1 sweep; end",
            {.frequencyOffset = 0xFFFF, .frameTicks = 0x180}},
           {6, "05 C0 00 07 05 C0 00 07 FF", "700:13; 700:14; end", {.frameTicks = 0x240}},
           {6, "1F C0 00 07 FF", "700:32; end", {.frameTicks = 0x900}},
           {8, "30 C0 F0 FF", "n10:49; end", {.frequencyOffset = 0x20}},
       })
    EXPECT_EQ(eventsOf<Gen2Reader>(c), c.events) << c.program;
}

TEST(Modulation, MovesThePitchOfATone) {
  const auto frame = [](int number) { return number * FRAME_SAMPLES; };
  const Tone shaken{0x700, Vibrato{2, 3, 1}}, sliding{0x600, Slide{0x700, 10}};
  struct Moment {
    Tone tone;
    int sample;
    std::optional<double> frequency;
  };
  // A sweep of pace 1 steps after 1/128 s, or 344.5 samples. There 400 + 200 = 600 would fit, but
  // the sum after it, 900, passes 7FF, so the tone stops. Downwards at pace 2, 400 - 100 = 300 and
  // 300 - C0 = 240; the second step falls at 1378.1 and is heard from sample 1379.
  for (const auto& [tone, sample, frequency] : std::vector<Moment>{
           {shaken, frame(3) - 1, 0x700},
           {shaken, frame(3), 0x702},
           {shaken, frame(5), 0x700},  // the low byte borrows nothing
           {{0x710, Vibrato{2, 3, 1}}, frame(6), 0x70F},
           {shaken, frame(7), 0x702},
           {sliding, frame(5), 0x680},
           {sliding, frame(99), 0x700},
           {{0x400, Sweep{1, false, 1}}, 344, 0x400},
           {{0x400, Sweep{1, false, 1}}, 345, std::nullopt},
           {{0x7F0, Sweep{0, false, 1}}, 0, std::nullopt},
           {{0x7F0, Sweep{1, false, 0}}, 9999, 0x7F0},
           {{0x400, Sweep{2, true, 2}}, 1379, 0x240},
       })
    EXPECT_EQ(frequencyAt(tone, sample), frequency) << tone.frequency << " at " << sample;
}

TEST(Modulation, ChangesNothingBetweenTheSamplesThatItNames) {
  const Tone tone{0x100, Sweep{1, false, 7}, {0, -1}, 0xE4};
  const auto all = [&](int64_t at) {
    return std::tuple(frequencyAt(tone, at), volumeAt(tone.envelope, at), dutyAt(tone, at));
  };
  // Walks from change to change: the first and last sample of each stretch must agree, or
  // nextChange has skipped a change.
  for (int64_t at = 0; at < SAMPLE_RATE; at = nextChange(at)) ASSERT_EQ(all(at), all(nextChange(at) - 1)) << at;
  EXPECT_EQ(all(0), std::tuple(0x100, 0, 3));
  // The duty changes with each frame, highest two bits first: E4 is 3, 2, 1, 0, and frame 5 is the
  // second of the next round.
  EXPECT_EQ(dutyAt(tone, FRAME_SAMPLES * 5), 2);
  // Fifteen steps of 1/64 s take 10335.9 samples, so the last one falls between these two.
  EXPECT_EQ(volumeAt({15, 1}, 10335), 1);
  EXPECT_EQ(volumeAt({15, 1}, 10336), 0);
  EXPECT_EQ(volumeAt({0, -7}, SAMPLE_RATE), 9);
}

TEST(Noise, RepeatsAfterItsRegistersPeriod) {
  for (const auto& [shortMode, period] : {std::pair(true, 127), std::pair(false, 32767)}) {
    NoiseGenerator noise;
    std::string heard;
    for (int step = 0; step < 2 * period + 40; step++) heard += noise.advance(1, shortMode) ? '1' : '0';
    // Twenty bits are more than the register's fifteen, so a match means that the whole cycle has
    // come round.
    EXPECT_EQ(heard.find(heard.substr(20, 20), 21), 20 + period);
  }
  EXPECT_NEAR(NoiseGenerator::stepsPerSample(0x00), 11.89, 0.01);
  EXPECT_NEAR(NoiseGenerator::stepsPerSample(0x33), 0.2477, 0.0001);
  // A shift of 14, the high half of the byte, stops the generator.
  EXPECT_EQ(NoiseGenerator::stepsPerSample(0xE0), 0);
}

}  // namespace
}  // namespace kirvane::chip
