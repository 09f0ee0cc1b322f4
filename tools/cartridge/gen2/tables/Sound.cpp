// Songs, effects and cries, from gen2/sound and from the first generation's scores that its sections [shared] name.
#include <algorithm>

#include "gen2/script/Assembler.h"
#include "sound/CommandSet.h"
#include "sound/Score.h"

namespace kirvane::cartridge::gen2 {
namespace {

// Turns written scores into channel headers and programs, spreads them over the sound banks and
// writes the tables that lead to them. The constructor collects the names of waves and drums
// first, since every Score is built with them. writeAll() handles songs and effects alike,
// writeCries() adds one row per species, and both store their scores through put(). Table places
// without a score point to one common silent entry.
constexpr size_t WAVE_SLOTS = 10, WAVE_BYTES = 16, CRY_SLOTS = 68;
constexpr int FIRST_EFFECT_CHANNEL = 4, SHORT_REST = 0x03, END_OF_PROGRAM = 0xFF;
constexpr auto SILENCE = "Silence";

class SoundTableWriter {
 public:
  explicit SoundTableWriter(Build& build)
      : build_(build), tables_(build.bank(banks::SOUND_TABLES)), lists_(build.sources.read("sound/instruments.txt")) {
    for (const Line& line : linesOf(lists_, "waves")) instruments_.waves.push_back(line.word(0));
    for (const Line& line : linesOf(lists_, "drums")) instruments_.drums.push_back(line.word(0));
    instruments_.generation = 2;
  }

  void write() {
    // A header of one channel followed by its program. The address is taken after the byte 0 is
    // written, so + 2 skips the word itself: with the label at 0x4000 the word lies at 0x4001 and
    // holds 0x4003, where the rest begins.
    tables_.label(SILENCE).byte(0).word(tables_.here().address + 2).row({SHORT_REST, END_OF_PROGRAM});
    writeAll("Music", "songs", "songs", Score::Kind::song);
    writeAll("SFX", "sounds", "effects", Score::Kind::effect);
    writeCries();
    writeWaves();
    writeDrums();
  }

 private:
  // The header, then the programs.
  static void put(Bank& bank, const std::string& label, const Score& score) {
    // Each descriptor takes three bytes, a channel and an address, so the first program starts 3 *
    // tracks after the label. The addresses are summed from the tracks' lengths, which is right
    // only if placedAt() keeps the length.
    int address = bank.label(label).here().address + 3 * std::ssize(score.tracks);
    int moreChannels = std::ssize(score.tracks) - 1;  // only the first descriptor tells
    for (const Track& track : score.tracks) {
      // Three tracks of a song on hardware 1 to 3 give the channel bytes 0x80, 0x01 and 0x02;
      // hardware 4 in an effect becomes channel 7. The count sits in the top two bits, so four
      // tracks are the most that fit.
      const int channel = track.hardware - 1 + (score.kind == Score::Kind::effect ? FIRST_EFFECT_CHANNEL : 0);
      bank.byte(std::exchange(moreChannels, 0) << 6 | channel).word(address);
      address += std::ssize(track.bytes);
    }
    for (const Track& track : score.tracks) bank.bytes(track.placedAt(bank.here().address));
  }

  Bank& bankFor(const Section& section, const Score& score) const {
    if (build_.third && section.heading.marked) return build_.bank(banks::THIRD_SONGS);
    if (score.kind == Score::Kind::effect) return build_.bank(banks::EFFECTS);
    // The first bank with enough room wins, so a short song can still fill a gap that a longer one
    // left in an earlier bank.
    for (int number : banks::SONGS) {
      if (build_.bank(number).room() >= score.size()) return build_.bank(number);
    }
    section.heading.fail("the banks of songs are full");
  }

  // One that has no score yet is silent.
  void writeAll(const char* table, const char* list, const std::string& folder, Score::Kind kind) {
    const IdList& ids = build_.names[list];
    const std::vector<Section> own = build_.sources.readAll("gen2/sound/" + folder);
    // The result is dropped: the lookup is made to check the id against the list.
    for (const Line& line : linesOf(own, "shared")) ids.number(line, 0);
    std::map<std::string, Section> scores = borrowSections(build_.sources, "sound/" + folder, linesOf(own, "shared"));
    for (const Section& section : own) {
      if (section.name() == "shared") continue;
      ids.number(section.heading, 0);
      // This also catches an id that is both borrowed under [shared] and written here.
      if (!scores.emplace(section.name(), section).second) section.heading.fail(section.name() + " is written twice");
    }
    for (const auto& [id, section] : scores) {
      const Score score(section, kind, instruments_);
      put(bankFor(section, score), id, score);
    }
    tables_.table(table);
    // The scores were stored in the order of the map, by id; the table follows the numbers of the
    // list instead, with a row for every id.
    for (const std::string& id : ids.names())
      tables_.bankOf(scores.contains(id) ? id : SILENCE).farPointer(scores.contains(id) ? id : SILENCE);
  }

  void writeCries() {
    std::vector<Section> scores = build_.read("sound/cries.txt");
    std::ranges::copy(build_.sources.read("sound/cries.txt"), std::back_inserter(scores));
    std::vector<std::string> used;
    tables_.table("KirvaneCries");
    for (const std::optional<Section>& species : std::span(build_.species).subspan(1)) {
      if (!species) {
        // Three empty words keep the rows of later species at their numbers.
        tables_.word(0).word(0).word(0);
        continue;
      }
      const Line& cry = species->line("cry");
      if (!findSection(scores, cry.word(1))) cry.fail("there is no cry " + cry.word(1));
      // Species may share a cry. Its number is its place in used, by first appearance, so it must
      // be added before choice() looks it up.
      if (!std::ranges::count(used, cry.word(1))) used.push_back(cry.word(1));
      // The mask stores a negative pitch as two's complement: -16 becomes 0xFFF0.
      tables_.word(cry.choice(1, used)).word(cry.number(2, -1024, 1024) & 0xFFFF).word(cry.number(3, 32, 1024));
    }
    if (used.size() > CRY_SLOTS) throw Error("there is room for 68 cries");
    for (const std::string& name : used)
      put(build_.bank(banks::EFFECTS), name + ".cry", {sectionNamed(scores, name), Score::Kind::effect, instruments_});
    tables_.table("Cries");
    for (size_t at = 0; at < CRY_SLOTS; at++) {
      const std::string label = at < used.size() ? used[at] + ".cry" : SILENCE;
      tables_.bankOf(label).farPointer(label);
    }
  }

  void writeWaves() {
    Bytes levels;
    for (const Line& wave : linesOf(lists_, "waves")) {
      // Two hex digits make one byte, so byte 3 comes from digits 6 and 7.
      for (size_t at = 0; at < WAVE_BYTES; at++) levels.push_back(wave.numberIn("$" + wave.word(1).substr(2 * at, 2)));
    }
    // Slots without a wave are filled with zeros, up to 160 bytes.
    levels.resize(WAVE_SLOTS * WAVE_BYTES);
    tables_.table("WaveSamples").bytes(levels);
  }

  // A drum is the rows of an effect of the noise channel. Pitch 0 of each kit is the rest.
  void writeDrums() {
    const std::vector<Line>& drums = linesOf(lists_, "drums");
    // Rounded up: one drum more than a full kit opens another, whose remaining places point to
    // NoDrum.
    const size_t kits = (drums.size() + DRUMS_OF_A_KIT - 1) / DRUMS_OF_A_KIT;
    tables_.table("Drumkits");
    for (size_t kit = 0; kit < kits; kit++) tables_.pointer("Drumkit" + std::to_string(kit));
    for (size_t at = 0; at < kits * DRUMS_OF_A_KIT; at++) {
      if (at % DRUMS_OF_A_KIT == 0) tables_.label("Drumkit" + std::to_string(at / DRUMS_OF_A_KIT)).pointer("NoDrum");
      tables_.pointer(at < drums.size() ? drums[at].word(0) + ".drum" : "NoDrum");
    }
    tables_.label("NoDrum").byte(END_OF_PROGRAM);
    for (const Line& drum : drums) {
      // The drum's name gives way to the word "drums" in a copy, so that Score reads the line as a
      // track, while the heading keeps the name. Only the track's bytes are stored, without a
      // channel header.
      Line rows = drum;
      rows.words[0] = "drums";
      tables_.label(drum.word(0) + ".drum")
          .bytes(Score({drum, {rows}}, Score::Kind::effect, instruments_).tracks[0].bytes);
    }
  }

  Build& build_;
  Bank& tables_;
  const std::vector<Section> lists_;
  Score::Instruments instruments_;
};

}  // namespace

void writeSound(Build& build) {
  SoundTableWriter(build).write();
}

}  // namespace kirvane::cartridge::gen2
