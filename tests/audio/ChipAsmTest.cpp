/*
 * Checks the way from tables of events to program bytes: the bytes of single events, the layout of
 * whole scores, the sound of the result and the messages for mistakes. Expected bytes are written
 * as hex text, and addresses count from 0x4000, where a blob begins. Tables are compared as text,
 * through spelled.
 */
#include "audio/ChipAsm.h"

#include <gtest/gtest.h>

#include "Programs.h"
#include "support/Hearing.h"

namespace kirvane {
namespace {

Table oneChannel(int hardware, const std::string& events) {
  return literal("{channels = {{hw = " + std::to_string(hardware) + ", program = {" + events + "}}}}");
}

std::string blobOf(const Table& assembled) {
  return assembled.table("chip"_n).get("blob"_n).text();
}

// Note lengths are stored less one: 'Db' with length 16 gives 1F. A negative fade sets the top bit
// of its half byte, so volume 10 and fade -3 give AB. A tempo has its high byte first, a frequency
// its low byte. In the last case the call and the loop take 3 + 4 bytes, so the label stands for
// 0x4007, where FF lies: an event with a label writes nothing, not even the note beside it.
TEST(ChipAsm, WritesEachEventAsItsCommand) {
  for (const auto& [hardware, events, bytes] : std::vector<std::tuple<int, std::string, std::string>>{
           {1, "{note = 'Db', len = 16}, {pitch = 11}, {rest = 3}, {rest = true, len = 2}", "1F B0 C2 C1 FF"},
           {1, "{notetype = {volume = 10, fade = -3}}, {octave = 8}, {octave = 1}", "DC AB E0 E7 FF"},
           {3, "{notetype = {speed = 6, waveLevel = 2, waveInstrument = 4}}", "D6 24 FF"},
           {4, "{notetype = {speed = 0}}, {drum = 10}, {drum = 11, len = 2}", "D0 A0 B1 0B FF"},
           {1, "{vibrato = {delay = 9, depth = 2, rate = 3}}, {slide = {len = 2, note = 'E'}}", "EA 09 23 EB 02 44 FF"},
           {1, "{duty = 1}, {dutyPattern = {3, 2, 1, 0}}, {tempo = 0x123}, {pan = 0xEF}",
            "EC 01 FC E4 ED 01 23 EE EF FF"},
           {1, "{perfectPitch = false}, {executeMusic = true}, {ret = true}", "E8 F8 FF"},
           {1, "{pitchSweep = {pace = 2, subtract = true, shift = 3}}", "10 2B FF"},
           {1, "{squareNote = {len = 3, volume = 15, fade = 1, frequency = 0x7C0}}", "22 F1 C0 07 FF"},
           {4, "{noiseNote = {volume = 9, parameter = 0x45}}", "20 90 45 FF"},
           {1, "{call = 'end'}, {loop = {count = 2, to = 1}}, {label = 'end', note = 'C'}", "FD 07 40 FE 02 00 40 FF"},
       })
    EXPECT_EQ(blobOf(ChipAsm::sfx(oneChannel(hardware, events))), bytesOf(bytes)) << events;
}

TEST(ChipAsm, LaysOutChannelsWithTheirSubroutines) {
  // The tempo takes three bytes ahead of the first channel's events, so that channel's loop goes
  // back to 0x4003. A loop without a count is endless and gets no FF behind it. Subroutine a is
  // laid at 0x400C, before b, though b is written first.
  const Table score = literal(R"({tempo = 256, drums = {[3] = {{}, {len = 2, volume = 7}}}, channels = {
      {program = {{rest = 4}, {loop = {to = 1}}}},
      {hw = 3, program = {{call = "b"}}, subroutines = {b = {{call = "a"}, {loop = {to = 1}}}, a = {{note = "E"}}}}}})");
  const Table song = ChipAsm::song(score), chip = song.table("chip"_n);
  EXPECT_EQ(blobOf(song), bytesOf("ED 01 00 C3 FE 00 03 40  FD 0E 40 FF  40 FF  FD 0C 40 FE 00 0E 40"));
  EXPECT_EQ(spelled(chip.get("channels"_n)),
            spelled(literal("{{number = 1, address = 0x4000}, {number = 3, address = 0x4008}}")));
  // The first row has no length and gets one frame, 735 samples; the second runs for two frames
  // from there.
  EXPECT_EQ(spelled(chip.table("drums"_n).table(3).get(2)),
            spelled(literal("{startSample = 735, endSample = 2205, volume = 7, fade = 0, parameter = 0}")));
  // An effect adds 4 to the channel numbers and leaves out the tempo, which moves the second
  // channel from 0x4008 to 0x4005.
  EXPECT_EQ(spelled(ChipAsm::sfx(score).table("chip"_n).get("channels"_n)),
            spelled(literal("{{number = 5, address = 0x4000}, {number = 7, address = 0x4005}}")));
}

TEST(ChipAsm, WhatItWritesSoundsAsWritten) {
  MemoryStore noCartridge;
  const Table song = ChipAsm::song(oneChannel(1, "{octave = 3}, {note = 'A', len = 4}"));
  EXPECT_NEAR(hearing::pitch(*chip::ChipSynth(noCartridge).renderEffect({}, song)), 440, 1);
  // On an effect's channel, executeMusic is needed for notes to be read as in a song.
  const Table effect = ChipAsm::sfx(
      oneChannel(1, "{executeMusic = true}, {notetype = {volume = 12}}, {octave = 3}, {note = 'A', len = 8}"));
  EXPECT_NEAR(hearing::pitch(*chip::ChipSynth(noCartridge).renderEffect({}, effect)), 440, 1);
}

TEST(ChipAsm, TellsWhereAMistakeIs) {
  // Event 0 stands for the score's own tempo. A subroutine is checked even if nothing calls it.
  // The last program has 16384 tempo events of 3 bytes, which fill the 49152 bytes exactly, so the
  // closing FF is one too many.
  for (const auto& [score, message] : std::vector<std::pair<Table, std::string>>{
           {oneChannel(4, "{note = 'C'}"), "channel 1 event 1: channel 4 plays drums, not notes"},
           {oneChannel(1, "{rest = 1}, {drum = 1}"), "channel 1 event 2: drums only play on channel 4"},
           {oneChannel(1, "{octave = 9}"), "channel 1 event 1: octave out of range 1-8: 9"},
           {oneChannel(1, "{slide = {len = 1.5}}"), "channel 1 event 1: slide len must be an integer, got 1.5"},
           {oneChannel(1, "{note = 'H'}"), "channel 1 event 1: unknown note \"H\""},
           {oneChannel(1, "{note = 3}"), "channel 1 event 1: note must be a name or an explicit pitch"},
           {oneChannel(1, "7"), "channel 1 event 1: event must be a table"},
           {oneChannel(1, "{len = 1}"), "channel 1 event 1: no command in event"},
           {oneChannel(1, "{loop = {to = 12}}"), "channel 1 event 1: loop target event 12 does not exist"},
           {literal("{channels = {{}, {subroutines = {riff = {{call = 'gone'}}}}}}"),
            "channel 2 subroutine \"riff\" event 1: unknown label \"gone\""},
           {literal("{tempo = -1, channels = {{}}}"), "channel 1 event 0: tempo out of range 0-65535: -1"},
           {literal("{channels = {{}, {}, {}, {}, {}}}"), "channel 5: hw must be 1-4"},
           {literal("{drums = {{{len = 17}}}}"), "drum 1 row 1: len out of range 1-16"},
           {literal(
                "{channels = {{program = (function(p) for i = 1, 16384 do p[i] = {tempo = 1} end return p end)({})}}}"),
            "channel 1: the program is longer than 49152 bytes"},
       })
    EXPECT_EQ(raised([&] { ChipAsm::song(score); }), "ChipAsm: " + message);
}

}  // namespace
}  // namespace kirvane
