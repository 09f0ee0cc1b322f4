/*
 * Lays effects, cries, waves, drums and songs into the sound banks and notes in the manifest where
 * they landed. SoundWriter::write fixes the order, since each step goes on where the bank's last
 * one stopped and the effect headers must directly follow the opening row. The step put() turns
 * scores into headers and programs, while its callers choose the engine and the manifest key. The
 * names of waves and drums are read first, because scores refer to them by position.
 */
#include "sound/SoundBanks.h"

#include <algorithm>

#include "Banks.h"
#include "import/SpeciesNames.h"
#include "sound/Score.h"

namespace kirvane::cartridge {
namespace {

// Each sound bank is an engine of its own, counted from 1, with its own copy of the instruments.
constexpr int EFFECT_ENGINE = 2;
// The first is filled as long as a song fits, the second takes the rest.
constexpr std::array<int, 2> SONG_ENGINES = {1, 3};
constexpr int WAVES = 6, WAVE_LEVELS = 32;

std::vector<std::string> firstWords(const std::vector<Line>& lines) {
  std::vector<std::string> words;
  for (const Line& line : lines) words.push_back(line.word(0));
  return words;
}

class SoundWriter {
 public:
  SoundWriter(const Sources& sources, const Ids& ids, Cartridge& cartridge)
      : sources_(sources), ids_(ids), cartridge_(cartridge), instrumentLists_(sources.read("sound/instruments.txt")) {
    // The generation is left at its default of 1, so every score here is spelled with the first
    // command set.
    instruments_ = {firstWords(instrumentLines("waves")), firstWords(instrumentLines("drums"))};
  }

  void write() {
    // The sound id of an effect is the place of its header, and none has the id 0.
    bank(EFFECT_ENGINE).row({0xFF, 0xFF, 0xFF});
    writeEffects();
    writeCries();
    for (int engine = 1; engine <= std::ssize(banks::SOUND); engine++) {
      audio("programBanks").append(banks::SOUND[engine - 1]);
      writeWaves(engine);
      writeDrums(engine);
    }
    writeSongs();
    writeRoles();
  }

 private:
  Bank& bank(int engine) { return cartridge_.bank(banks::SOUND[engine - 1]); }
  Table audio(const std::string& key) { return cartridge_.section("audio." + key); }
  const std::vector<Line>& instrumentLines(const char* list) { return sectionNamed(instrumentLists_, list).lines; }

  // The headers side by side, then the programs. Gives the manifest's record of each.
  std::vector<Table> put(int engine, const std::vector<Score>& scores) {
    Bank& into = bank(engine);
    int address = into.here().address;
    // A header entry takes 3 bytes, so the programs start behind all of them: scores with 2 and 1
    // tracks put the first program 9 bytes on. Nothing else may write to this bank before the
    // programs follow, or these addresses are off.
    for (const Score& score : scores) address += 3 * std::ssize(score.tracks);
    std::vector<Table> records;
    Bytes programs;
    for (const Score& score : scores) {
      // The record is taken before the header is written, so it points at the header's first byte.
      Table& record = records.emplace_back(recordOf(into.here()));
      record.set("engine"_n, engine);
      Table secondStarts = Table::make();
      int moreChannels = std::ssize(score.tracks) - 1;  // only the first descriptor tells
      for (const Track& track : score.tracks) {
        // Effects use channels 5 to 8, so that they are told apart from the songs' 1 to 4.
        const int number = track.hardware + (score.kind == Score::Kind::effect ? 4 : 0);
        // The top two bits hold the number of further channels, the low ones the channel counted
        // from 0. An effect on the first three channels gives 0x84, 5 and 6; a song on all four
        // starts with 0xC0.
        into.byte(std::exchange(moreChannels, 0) << 6 | (number - 1)).word(address);
        if (track.secondStart)
          secondStarts.append(Table::make({{"number"_n, number}, {"address"_n, address + *track.secondStart}}));
        std::ranges::copy(track.placedAt(address), std::back_inserter(programs));
        address += std::ssize(track.bytes);
      }
      if (secondStarts.length() > 0) record.set("rivalStart"_n, secondStarts);
    }
    into.bytes(programs);
    return records;
  }

  void writeEffects() {
    std::vector<Score> effects;
    for (const auto& [list, path] :
         {std::pair(&ids_.fieldSounds, "sound/effects/field"), std::pair(&ids_.battleSounds, "sound/effects/battle")}) {
      const std::vector<Section> sections = sources_.readAll(path);
      for (const Section* section : list->match(sections, true))
        if (section) effects.emplace_back(*section, Score::Kind::effect, instruments_);
    }
    // All effects go through one call, which keeps their headers in one unbroken run; separate
    // calls would put programs between them and spoil the ids.
    const std::vector<Table> records = put(EFFECT_ENGINE, effects);
    for (size_t at = 0; at < effects.size(); at++) {
      audio("sfxHeaders").set(Value(effects[at].name), records[at]);
      audio("sfxOrder").append(effects[at].name);
    }
  }

  void writeCries() {
    const std::vector<Section> sections = sources_.read("sound/cries.txt");
    std::vector<std::string> names;
    for (const Section& section : sections) {
      if (section.name() == "species") continue;
      // A cry is found through its record and not by its place, so each can be put on its own, its
      // program right behind its header.
      const Table record = put(EFFECT_ENGINE, {Score(section, Score::Kind::effect, instruments_)})[0];
      audio("cryHeaders").set(Value(std::to_string(names.size())), record);
      names.push_back(section.name());
    }

    // The table comes after the loop because its rows name cries by their position in the finished
    // list.
    const Section& table = sectionNamed(sections, "species");
    table.allowOnly(ids_.species.names());
    cartridge_.section("audio").set("cryData"_n, recordOf(bank(EFFECT_ENGINE).here()));
    for (const std::string& species : ids_.species.names()) {
      // A name that is no species and has no line still gets a row of zeros, or the rows behind it
      // would slip out of step with the species' numbers.
      if (!isSpecies(species) && !table.find(species)) {
        bank(EFFECT_ENGINE).row({0, 0, 0});
        continue;
      }
      const Line& row = table.line(species);
      bank(EFFECT_ENGINE).row({row.choice(1, names), row.number(2), row.number(3)});
    }
  }

  void writeWaves(int engine) {
    const std::vector<Line>& waves = instrumentLines("waves");
    if (waves.size() != WAVES) throw Error("a sound engine has " + std::to_string(WAVES) + " waves");
    audio("waveBanks").set(Value(std::to_string(engine)), recordOf(bank(engine).here()));
    for (const Line& wave : waves) {
      if (wave.word(1).size() != WAVE_LEVELS) wave.fail("a wave has " + std::to_string(WAVE_LEVELS) + " levels");
      // Two hex digits make a byte, the earlier level in the high half: 8 and C give 0x8C. The 32
      // levels thus fill 16 bytes.
      for (int at = 0; at < WAVE_LEVELS; at += 2) bank(engine).byte(wave.numberIn("$" + wave.word(1).substr(at, 2)));
    }
  }

  // A drum is an effect of the noise channel.
  void writeDrums(int engine) {
    // Counts from 0 in the order of the list for every engine, which is the number TrackWriter
    // looks up for a drum's name.
    int number = 0;
    for (Line rows : instrumentLines("drums")) {
      const Line heading = rows;
      // The copy's first word, the drum's name, becomes the channel's name so that Score finds the
      // rows; the heading keeps the name itself.
      rows.words[0] = "drums";
      const Table record = put(engine, {Score({heading, {rows}}, Score::Kind::effect, instruments_)})[0];
      audio("noiseHeaders." + std::to_string(engine)).set(Value(std::to_string(number++)), record);
    }
  }

  void writeSongs() {
    const std::vector<Section> sections = sources_.readAll("sound/songs");
    for (const Section* section : ids_.songs.match(sections, true)) {
      if (!section) continue;
      const Score song(*section, Score::Kind::song, instruments_);
      // Each song asks anew, so a short one may still go into the first bank after a longer one
      // had to move on.
      const int engine = SONG_ENGINES[bank(SONG_ENGINES[0]).room() >= song.size() ? 0 : 1];
      audio("musicHeaders").set(Value(song.name), put(engine, {song})[0]);
    }
  }

  void writeRoles() {
    const std::vector<Section> roles = sources_.read("sound/roles.txt");
    // The number is dropped here and below: the lookup is a check of the name, and the manifest
    // stores names.
    for (const Line& line : sectionNamed(roles, "mapSongs").lines) ids_.maps.number(line, 0);
    for (const char* table : {"mapSongs", "special", "battle"}) {
      for (const Line& line : sectionNamed(roles, table).lines) {
        ids_.songs.number(line, 1);
        audio(table).set(Value(line.word(0)), line.word(1));
      }
    }
    for (const auto& [set, list] : {std::pair("outdoorSongs", &ids_.songs), std::pair("fanfares", &ids_.fieldSounds)}) {
      for (const Line& line : sectionNamed(roles, set).lines) {
        // Here every word of a line is a label and the table serves as a set, unlike the pairs
        // above.
        for (const std::string& label : line.words) {
          list->number(label, line);
          audio(set).set(Value(label), true);
        }
      }
    }
  }

  const Sources& sources_;
  const Ids& ids_;
  Cartridge& cartridge_;
  const std::vector<Section> instrumentLists_;
  Score::Instruments instruments_;
};

}  // namespace

void writeSound(const Sources& sources, const Ids& ids, Cartridge& cartridge) {
  SoundWriter(sources, ids, cartridge).write();
}

}  // namespace kirvane::cartridge
