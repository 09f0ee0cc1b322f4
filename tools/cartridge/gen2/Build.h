#pragma once
#include "Dialogue.h"
#include "Lz3.h"
#include "PictureFormats.h"
#include "Spelling.h"
#include "base/text/Ascii.h"
#include "core/gen2/WorldNumbers.h"
#include "gen2/Banks.h"
#include "gen2/Gallery.h"
#include "gen2/Names.h"

namespace kirvane::cartridge::gen2 {

inline constexpr uint8_t NEXT_LINE_OF_A_STRING = 0x4E;

// What all writers of the second-generation tables work from, and the cartridge that they fill.
class Build {
 public:
  Build(const Sources& from, Cartridge& into);

  const Sources& sources;
  Cartridge& cartridge;
  const bool third;  // the edition with a dialect, a second tile bank and much else of its own
  const Names names;
  const Charmap charmap;
  Gallery gallery;
  // By number, from 1; none for a gap or an id that is not described yet. With the lines that both games share.
  const std::vector<std::optional<Section>> species;

  std::vector<Section> read(const std::string& path) const { return sources.read("gen2/" + path); }
  Table constants() const { return cartridge.section("constants"); }
  // Writes a list's order anew, with UNUSED for what is not described.
  void setOrder(const std::string& key, const IdList& list,
                const std::function<bool(const std::string&)>& isDescribed) const;

  int number(const std::string& list, const Line& user, size_t word) const { return names[list].number(user, word); }
  // These must be described, since the manifest names no others.
  int speciesNumber(const Line& user, size_t word) const;
  int itemNumber(const Line& user, size_t word) const { return described("items", user, word); }
  int moveNumber(const Line& user, size_t word) const { return described("moves", user, word); }
  const Section* describing(const std::string& list, const std::string& id) const;  // an item or a move, or null
  Bytes mapBytes(const Line& user, size_t word) const;                              // group and number
  Bytes trainerBytes(const Line& user, size_t word) const;  // class and position, of a member's id
  const std::vector<Section>& classes() const { return classes_; }

  Bank& bank(int number) const { return cartridge.bank(number); }
  Bank& room(size_t size) const;
  void put(const std::string& table, const Bytes& bytes) const { room(bytes.size()).table(table).bytes(bytes); }
  // A square that is stored column by column, and compressed.
  Bytes packedPicture(const std::string& name, int side);
  // In the banks that a table reaches with a bank byte of its own; it may run on into the next. Gives the table's row.
  Bytes putBanked(const Bytes& packed);

  Bytes text(const std::vector<Line>& pages) const;
  // A line's words from one on, as a string of at most so many lines.
  Bytes paragraph(const Line& line, size_t from, size_t lines) const;
  Bytes paddedName(const Line& user, size_t word, size_t bytes) const;

 private:
  int described(const std::string& list, const Line& user, size_t word) const;

  std::map<std::string, std::map<std::string, Section>> rows_;  // of items and moves, by list and id
  std::vector<Section> classes_;
};

int numberAmong(std::span<const kirvane::gen2::NamedNumber> table, const Line& user, size_t word);
void putColors(Bank& bank, const Line& row, size_t from, size_t count);
// The lines that begin with ">" from a place on, without it. Moves the place past them; ">>" begins another text.
std::vector<Line> takePages(const std::vector<Line>& lines, size_t& at);

// Each fills its tables, and the part of the manifest that tells of them.
void writeColors(Build& build);
void writeWorld(Build& build);  // tilesets, maps and all scripts
void writeSprites(Build& build);
void writeLandmarks(Build& build);
void writeEventTables(Build& build);
void writeTexts(Build& build);
void writeSpecies(Build& build);
void writeSpeciesPictures(Build& build);
void writeMoves(Build& build);
void writeItems(Build& build);
void writeTrainers(Build& build);
void writeTower(Build& build);
void writeEncounters(Build& build);
void writeSound(Build& build);
void writeBattleAnimations(Build& build);
void writeScreenArt(Build& build);
void writeTitle(Build& build);

Table sharedItems(const Build& build);  // see online/gen2/protocol/SharedItems.h

}  // namespace kirvane::cartridge::gen2
