#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "base/Value.h"

namespace kirvane {

using Bytes = std::vector<uint8_t>;
using ByteView = std::span<const uint8_t>;

// A place in a cartridge as its own code names it. Bank 0 lies below 0x4000, every other one from there up to 0x8000.
struct RomPlace {
  int bank = 0;
  int address = 0;
  RomPlace operator+(int bytes) const { return {bank, address + bytes}; }
  bool operator==(const RomPlace&) const = default;
};

// What each byte of a cartridge's text prints. One that the map lacks stays visible, as {BYTE:4E}.
class Charmap {
 public:
  explicit Charmap(const Table& glyphs);  // "128" -> "A"
  const std::string& operator[](uint8_t byte) const { return glyphs_[byte]; }

 private:
  std::array<std::string, 256> glyphs_;
};

// The extraction's only view of a dump. A read that leaves its bank or the file raises Error, in words that players
// see.
class Rom {
 public:
  static constexpr int BANK_SIZE = 0x4000;
  static constexpr uint8_t END_OF_TEXT = 0x50;

  explicit Rom(std::string data) : data_(std::move(data)) {}
  static size_t offset(RomPlace at);
  size_t size() const { return data_.size(); }
  uint8_t byte(RomPlace at) const;
  int word(RomPlace at) const;  // little-endian
  // Only its start must lie in the bank: it runs on into the next one.
  ByteView bytes(RomPlace at, int length) const;
  // Where the pointer of this number, in a table of pointers into the table's own bank, leads.
  RomPlace pointer(RomPlace table, int number) const { return {table.bank, word(table + 2 * number)}; }

  struct String {
    std::string text;
    int length = 0;  // in the cartridge, with the stop byte
  };
  String readString(RomPlace at, const Charmap& charmap, int most = 4096, uint8_t stop = END_OF_TEXT) const;
  static std::string decodeText(ByteView bytes, const Charmap& charmap, uint8_t stop = END_OF_TEXT);
  static int bcd(ByteView bytes);  // two decimal digits a byte, the highest first

  // Both formats end by themselves; what follows them is not touched.
  struct Picture {
    Bytes tiles;   // two bits a pixel, row by row
    int side = 0;  // in tiles
  };
  static Picture decompressPic(ByteView stream);  // pictures of the first generation
  static Bytes decompressLz3(ByteView stream);    // nearly all graphics of the second

 private:
  std::string data_;
};

// Walks records whose length shows only as they are read.
struct RomCursor {
  const Rom& rom;
  RomPlace at;
  uint8_t byte() { return rom.byte(skip(1)); }
  int word() { return rom.word(skip(2)); }
  ByteView bytes(int length) { return rom.bytes(skip(length), length); }
  std::string string(const Charmap& charmap, int most);
  RomPlace skip(int length) { return {at.bank, (at.address += length) - length}; }  // gives where it stood
};

}  // namespace kirvane
