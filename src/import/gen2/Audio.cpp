// The sound programs stay as the cartridge has them, whole banks in one file; the module tells where each begins.
#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

namespace {

// These names are looked up among the effects that the manifest lists; one that it lacks is passed
// over.
constexpr const char* FANFARES[] = {"Sfx_CaughtMon",       "Sfx_Item",   "Sfx_DexFanfare2049", "Sfx_DexFanfare5079",
                                    "Sfx_DexFanfare80109", "Sfx_Fanfare"};
constexpr int CRY_HEADERS = 68;
// With these the cartridge chooses a map's song by rules of its own.
constexpr int CHOSEN_SONG = 100, FIRST_FLAGGED_SONG = 0x80;

Table soundProgram(RomPlace at) {
  return Table::make({{"bank"_n, at.bank}, {"address"_n, at.address}, {"generation"_n, 2}});
}

Table soundTable(const RomExtractorGen2& in, const char* label) {
  Table place = placeRecord(in.symbol(label));
  place.set("name"_n, label);
  return place;
}

// The banks lie one after another in the order of the list, which is also stored as `bankOrder`. A
// program at address A in the bank at index i, from 0, therefore begins at i * BANK_SIZE + A -
// BANK_SIZE in the file. Changing one order without the other would make the addresses point into
// the wrong bank.
std::string writeSoundBanks(const RomExtractorGen2& in, const std::vector<int>& banks) {
  std::string programs;
  for (int at = 0; at < count(banks); at++) {
    const ByteView bytes = in.bytes({banks[at], Rom::BANK_SIZE}, Rom::BANK_SIZE);
    programs.append(bytes.begin(), bytes.end());
    // The total has two steps more than there are banks, so that the stage isn't shown as done
    // before extractAudio has written the module.
    in.tick(at + 1, count(banks) + 2);
  }
  const std::string path = assetPath("audio/programs.bin");
  if (auto written = in.cache().writeUnflushed(path, programs); !written)
    throw Error("could not write audio programs: " + written.message());
  return path;
}

// A song's own symbol is preferred; without one, its place comes from the three-byte row of its
// number in the `Music` table. Music_Nothing gets no record.
Table readSongs(const RomExtractorGen2& in) {
  const RomPlace table = in.symbol("Music");
  Table songs = Table::make();
  for (const auto& [number, name] : in.manifest().music().entries())
    if (name != "Music_Nothing")
      songs.set(Value(name),
                soundProgram(in.hasSymbol(name) ? in.symbol(name) : farPointer(in.row(table, number, 3), 0)));
  return songs;
}

// Maps with number 0, with a number that is settled by other rules, or with a song that readSongs
// didn't record get no entry, so a reader must expect maps to be absent here.
Table songsOfMaps(const RomExtractorGen2& in, const Table& maps, const Table& songs) {
  Table chosen = Table::make();
  for (const auto& [id, map] : maps.entries()) {
    const int number = Table(map).get("music"_n).integer();
    if (number == 0 || number == CHOSEN_SONG || number >= FIRST_FLAGGED_SONG) continue;
    const Value name = in.manifest().music().find(number);
    if (!songs.get(name).absent()) chosen.set(id, name);
  }
  return chosen;
}

void addEffects(const RomExtractorGen2& in, Table audio) {
  const RomPlace table = in.symbol("SFX");
  Table effects = audio.ensure("sfx"_n), fanfares = audio.ensure("fanfares"_n);
  for (const auto& [number, name] : in.manifest().sounds().entries())
    effects.set(Value(name), soundProgram(farPointer(in.row(table, number, 3), 0)));
  // This loop looks the names up in the effects, so it must follow the one that fills them.
  for (const Value name : FANFARES) {
    Table effect = effects.table(name);
    if (effect.absent()) continue;
    effect.set("fanfare"_n, true);
    fanfares.set(name, true);
  }
}

// A species' row has three words: the number of a cry header, the pitch and the length. Species
// count from 1, so number 1 has row 0. Header 5 is the three-byte pointer at offset 15 of the
// headers.
Table readCries(const RomExtractorGen2& in) {
  const ByteView headers = in.table("Cries", 3 * CRY_HEADERS);
  const RomPlace table = in.symbol("KirvaneCries");
  Table cries = Table::make();
  for (const auto& [number, species] : in.manifest().species().entries()) {
    if (species == LETTER_SPECIES || species.starts_with("UNUSED")) continue;
    const ByteView row = in.row(table, number - 1, 6);
    // Only CRY_HEADERS pointers were read, so a higher number would reach past them; such a
    // species stays without a cry.
    if (word(row, 0) >= CRY_HEADERS) continue;
    cries.set(Value(species), Table::make({{"header"_n, soundProgram(farPointer(headers, 3 * word(row, 0)))},
                                           {"pitch"_n, word(row, 2)},
                                           {"length"_n, word(row, 4)}}));
  }
  return cries;
}

}  // namespace

// The songs are read before the module is filled, since `mapSongs` is checked against them. The
// third edition has one more bank of programs.
void extractAudio(const RomExtractorGen2& in, const Table& maps) {
  std::vector<int> banks{0x07, 0x33, 0x3A, 0x3B, 0x3C, 0x3D};
  if (in.thirdEdition()) banks.push_back(0x5E);
  const Table audio = moduleFrom("canonical Kirvane Orvo ROM sound programs (Gen 2 driver)");
  add(audio, {{"runtime"_n, true}, {"programFile"_n, writeSoundBanks(in, banks)}, {"bankOrder"_n, tableOf(banks)}});
  const Table songs = readSongs(in);
  addEffects(in, audio);
  add(audio, {{"music"_n, soundTable(in, "Music")},
              {"songs"_n, songs},
              {"musicOrder"_n, in.manifest().music().list()},
              {"mapSongs"_n, songsOfMaps(in, maps, songs)},
              {"sfxOrder"_n, in.manifest().sounds().list()},
              {"cries"_n, readCries(in)},
              {"waveBanks"_n, Table::make({{"1"_n, soundTable(in, "WaveSamples")}})},
              {"drumkits"_n, soundTable(in, "Drumkits")}});
  in.write("audio", audio);
  in.tick(count(banks) + 2, count(banks) + 2);
}

}  // namespace kirvane::gen2::stages
