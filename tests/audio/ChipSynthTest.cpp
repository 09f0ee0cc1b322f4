/*
 * Renders small sound programs, from a made-up cartridge file or from chipOf, and measures what
 * comes out: pitch, loudness, sides or length. The Synth fixture builds the file and the data that
 * points into it, and its helpers turn a definition into one measure. Expected lengths are built
 * on 735 samples, one frame, plus the one sample on which the end is found.
 */
#include <gmock/gmock.h>

#include "Programs.h"
#include "support/Hearing.h"

namespace kirvane::chip {
namespace {

using namespace hearing;
using testing::ElementsAre;
using testing::HasSubstr;

constexpr double SILENT = 0.002;

class Synth : public testing::Test {
 protected:
  // Bank 7 holds an effect on three channels at 4000, a song at 400E, a drum at 4013 and a bad one at 401A, then waves.
  Synth() {
    // The top two bits of 84 hold the number of channels less one and its low half the channel
    // less one: three channels, the first of them 5. The headers of the other two, 6 and 8, point
    // at the FF that ends the first one's program.
    const std::string bank = bytesOf(
        "84 09 40 05 0D 40 07 0D 40  2F F0 00 07 FF  02 11 40  0F FF"
        "  07 16 40 20 F2 22 FF  07 1D 40 30 00 00");
    // Five flat waves of 16 bytes, then the sixth: 16 samples at 15 and 16 at 0, as a byte holds
    // two.
    const std::string waves = std::string(80, 0) + std::string(8, '\xFF') + std::string(8, 0);
    EXPECT_TRUE(files.write("programs.bin", std::string(0x4000, 0) + bank + waves));
  }
  SoundData render(const Table& definition, double seconds) {
    return synth.newEngine(data, definition).render(synth.mix, static_cast<int>(seconds * SAMPLE_RATE)).mono;
  }
  int framesOf(const Table& definition, const PlayOptions& options = {}) {
    return synth.renderEffect(data, definition, options).value_or(SoundData()).frames();
  }
  static Table with(Table definition, const std::string& chipFields) {
    for (const auto& [key, value] : literal(chipFields).entries()) definition.table("chip"_n).set(key, value);
    return definition;
  }
  static std::string sidesOf(const SoundData& sound) {
    return std::string(loudness(sound, LEFT) > SILENT ? "L" : "") + (loudness(sound, RIGHT) > SILENT ? "R" : "");
  }

  MemoryStore files;
  ChipSynth synth{files};
  Table data = literal(R"({audio = {programFile = "programs.bin", bankOrder = {2, 7},
      waveBanks = {["1"] = {bank = 7, address = 0x4020}},
      noiseHeaders = {["1"] = {["1"] = {bank = 7, address = 0x4013}, ["2"] = {bank = 7, address = 0x401A}}}}})");
};

TEST_F(Synth, TonesSoundAtTheirRegistersFrequency) {
  const Table pulse = chipOf({{5, "2F F0 00 07 FF"}});
  // The register holds 0x700, which gives 131072 / (2048 - 1792) = 512 Hz. The wave channel below
  // gives half of that.
  EXPECT_NEAR(pitch(render(pulse, 0.25)), 512, 0.5);
  // A square from 0 to 1 at half scale, less what the smoothing takes.
  EXPECT_NEAR(loudness(part(render(pulse, 0.25), 0.05, 0.25)), 0.25, 0.005);
  // Every instrument from the sixth on is the sixth wave, the only one here that is not flat.
  EXPECT_NEAR(pitch(render(chipOf({{7, "D1 1F 2F F0 00 07 FF"}}), 0.25)), 256, 0.5);
  EXPECT_EQ(peak(render(chipOf({{7, "D1 14 2F F0 00 07 FF"}}), 0.25)), 0);

  synth.mix.pitches.set(1, 2);
  EXPECT_NEAR(pitch(render(pulse, 0.25)), 1024, 1);
  // A volume that is no number must silence the tone, not spread into the samples.
  synth.mix.volumes.set(1, NAN);
  EXPECT_EQ(peak(render(pulse, 0.25)), 0);
}

TEST_F(Synth, OwnWavesAreSamplesOrLevels) {
  const auto heard = [&](const std::string& low, const std::string& high) {
    const std::string wave =
        "(function(w) for i = 1, 32 do w[i] = i > 16 and " + low + " or " + high + " end return w end)({})";
    return loudness(part(render(with(chipOf({{3, "0F FF"}}), "{waves = {" + wave + "}}"), 0.3), 0.1, 0.3));
  };
  // Level n is the sample n / 8 - 1, so 15 is 0.875 and 0 is -1.
  EXPECT_EQ(heard("-1", "0.875"), heard("0", "15"));
  // Read as samples, 0 and 1 lie near levels 8 and 15, which are 7 apart like 0 and 7. Read as
  // levels they would be 1 apart and far quieter.
  EXPECT_NEAR(heard("0", "1"), heard("0", "7"), 0.001);
}

TEST_F(Synth, HowTheSamplesAreAskedForChangesNone) {
  // Both programs loop for good. The first takes 13 bytes, so the second begins at 0x400D, which
  // is where its loop leads.
  const Table song = chipOf({{1, "ED 00 13 EA 00 31 D5 A1 03 FE 00 03 40"}, {4, "D7 11 C2 FE 00 0D 40"}});
  const SoundData whole = render(song, 1);
  Engine engine = synth.newEngine(data, song);
  std::vector<int16_t> pieces;
  for (int count = 0; count < 300; count++)
    std::ranges::copy(engine.render({}, 147).mono.samples(), std::back_inserter(pieces));
  EXPECT_TRUE(std::ranges::equal(pieces, whole.samples()));
}

TEST_F(Synth, EffectsEndWithTheSampleOnWhichTheEndIsFound) {
  // Sixteen rows of ticks that are no whole samples.
  const Table rows = chipOf({{5, "20 F0 00 07 FE 10 00 40 FF"}});
  // A tick of 16/256 frame is 45.9375 samples; sixteen rows come to exactly 735, so no fraction
  // may get lost between rows.
  EXPECT_EQ(framesOf(rows, {.frameTicks = 16}), 735 + 1);
  EXPECT_EQ(framesOf(chipOf({{5, "C0 FF"}}), {.frameTicks = 154}), 442 + 1);
  // This would end after 439 samples, too short to give a sound at all; the 442 above are enough.
  EXPECT_EQ(framesOf(chipOf({{5, "C0 FF"}}), {.frameTicks = 153}), 0);
  EXPECT_EQ(framesOf(chipOf({{5, "C0 FE 00 00 40"}})), 735 + 1);
  // The jump back is not taken for an endless loop, so the limit of five seconds ends this one.
  EXPECT_EQ(framesOf(chipOf({{5, "CF C0 00 07 FC 00 40"}}, 2)), 5 * SAMPLE_RATE);

  // In the first generation a cry's row lasts (0x80 + length) / 256 frames, here half of one. The
  // second generation takes length / 256, so 0x300 turns 16 frames into 48. The first generation's
  // noise channel keeps its 16.
  EXPECT_EQ(framesOf(rows, {.cryLength = 0}), 8 * 735 + 1);
  EXPECT_EQ(framesOf(chipOf({{5, "0F F0 00 07 FF"}}, 2), {.cryLength = 0x300}), 48 * 735 + 1);
  EXPECT_EQ(framesOf(chipOf({{8, "2F F0 00 FF"}}), {.cryLength = 0}), 16 * 735 + 1);
}

TEST_F(Synth, OneChannelsTempoReachesTheOthersFromThenOnUnlessItIsLocked) {
  Table song = chipOf({{1, "C0 ED 00 80 FF"}, {2, "C0 C1 FF"}});
  // Channel 2 rests 12 frames at the usual tempo, then 24 at half their length, as channel 1 has
  // set a new tempo meanwhile.
  EXPECT_EQ(framesOf(song), (12 + 12) * 735 + 1);
  // A tempo in the definition locks it: 36 frames at double length are 72, whatever ED says.
  song.set("tempo"_n, 0x200);
  EXPECT_EQ(framesOf(song), 72 * 735 + 1);
  song.set("startChannels"_n, literal("{{number = 2, address = 0x4006}}"));
  EXPECT_EQ(framesOf(song), 48 * 735 + 1);
}

TEST_F(Synth, DrumsRingThroughRestsAndPastTheirChannelsEnd) {
  // One frame long as written, but it takes 30/64 s to fade. On the right only, for the tenth of a second of its note.
  const SoundData rung = render(chipOf({{4, "EE 7F D6 10 C0 FF"}}), 0.6);
  EXPECT_EQ(sidesOf(part(rung, 0, 0.1)), "R");
  EXPECT_EQ(sidesOf(part(rung, 0.1, 0.2)), "LR");
  EXPECT_EQ(sidesOf(part(rung, 0.44, 0.46)), "LR");
  EXPECT_EQ(sidesOf(part(rung, 0.5, 0.6)), "");
  // Drum 3 has no header here, and striking it cuts off the first drum's ringing.
  EXPECT_EQ(sidesOf(part(render(chipOf({{4, "D6 10 30 FF"}}), 0.3), 0.15, 0.3)), "");
  EXPECT_EQ(sidesOf(render(chipOf({{4, "D0 10 D6 C0 FF"}}), 0.1)), "LR");  // a note of no length strikes it too

  const Table own = with(chipOf({{4, "1F FF"}}), "{drums = {{{startSample = 4410, endSample = 8820, volume = 9}}}}");
  EXPECT_EQ(sidesOf(render(own, 0.1)), "");
  EXPECT_EQ(sidesOf(part(render(own, 0.2), 0.1, 0.2)), "LR");
}

TEST_F(Synth, SecondGenerationPanningFollowsTheStereoOptionUnlessItIsForced) {
  // The high half of the panning byte is the left side and the low half the right, with a bit for
  // each channel. So 21 puts channel 1 on the right, and 10 puts it on the left.
  for (const auto& [panning, mono, stereo] : {std::tuple("EF 21", "LR", "R"), std::tuple("E4 10", "L", "L")}) {
    const Table song = chipOf({{1, panning + std::string(" D8 0F F0 1F FF")}}, 2);
    const Takes takes = synth.newEngine(data, song).render({}, 8192);
    EXPECT_EQ(sidesOf(part(takes.mono, 0.1, 1)), mono) << panning;
    EXPECT_EQ(sidesOf(part(takes.stereo, 0.1, 1)), stereo) << panning;
  }
}

TEST_F(Synth, ProgramsOfModsAreFirstGenerationInEveryGameAndNeedNoCartridge) {
  data = literal("{audio = {generation = 2}}");
  Table effect = chipOf({{5, "21 F0 00 07 FF"}, {7, "20 F0 00 07 FF"}});
  // With no generation of its own, the effect still must not take the 2 of the data, by which 21
  // would last 34 frames.
  effect.set("generation"_n, {});
  EXPECT_EQ(framesOf(effect), 2 * 735 + 1);
}

TEST_F(Synth, TellsWhichChannelsAnEffectClaims) {
  EXPECT_THAT(*synth.effectChannels(data, literal("{bank = 7, address = 0x4000}")), ElementsAre(5, 6, 8));
  EXPECT_THAT(*synth.effectChannels(data, literal("{bank = 7, address = 0x400E}")), ElementsAre(3));
  EXPECT_THAT(*synth.effectChannels(data, chipOf({{7, "FF"}})), ElementsAre(7));
  EXPECT_FALSE(synth.effectChannels(data, literal("{file = 'beep.wav'}")));
  ASSERT_TRUE(files.remove("programs.bin"));
  // The bank is kept once it is read, so the file is not missed until invalidateBanks.
  EXPECT_TRUE(synth.effectChannels(data, literal("{bank = 7, address = 0x4000}")));
  synth.invalidateBanks();
  EXPECT_FALSE(synth.effectChannels(data, literal("{bank = 7, address = 0x4000}")));
  EXPECT_THAT(raised<BadProgram>([&] { render(literal("{bank = 7, address = 0x4000}"), 0); }),
              testing::StartsWith("could not read sound programs: "));
}

TEST_F(Synth, RefusesBadDefinitions) {
  const auto broken = [](const std::string& fields) { return with(chipOf({{4, "10 FF"}}), fields); };
  for (const auto& [definition, why] : std::vector<std::pair<Table, std::string>>{
           {literal("{bank = 9, address = 0x4000}"), "uncached audio bank 9"},
           {literal("{bank = 7, address = 0x3FFF}"), "audio read outside bank 07:3FFF"},
           {literal("{bank = 7, address = 0x4000, engine = 3}"), "no wave table"},
           {chipOf({{4, "20 FF"}}), "unsupported drum command 30 at 07:401D"},
           {broken("{blob = 1}"), "blob"},
           {broken("{blob = ('x'):rep(49153)}"), "longer than 49152"},
           {broken("{channels = {{number = 0, address = 0x4000}}}"), "number"},
           {broken("{channels = {{number = 1, address = 0/0}}}"), "address"},
           {broken("{waves = {{1, 2, 3}}}"), "32 finite numbers"},
           {broken("{drums = {{{startSample = 0, endSample = 1/0}}}}"), "endSample"},
           {broken("{drums = {7}}"), "drums"},
       })
    EXPECT_THAT(raised<BadProgram>([&] { render(definition, 0.1); }), HasSubstr(why));
}

}  // namespace
}  // namespace kirvane::chip
