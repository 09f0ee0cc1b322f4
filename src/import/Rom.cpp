/*
 * Turns bank and address pairs into positions in the dump and reads bytes, words, text and decimal
 * numbers from there. Reads of the dump pass through offset, which checks the bank's range, and
 * are then checked against the size of the data.
 */
#include "import/Rom.h"

#include "base/text/Format.h"

namespace kirvane {

Charmap::Charmap(const Table& glyphs) {
  // The table's keys are decimal text, while the fallback is hexadecimal: key "78" is byte 4E.
  for (size_t byte = 0; byte < glyphs_.size(); byte++)
    glyphs_[byte] = glyphs.get(Value(std::to_string(byte))).text(formatText("{BYTE:%02X}", byte));
}

size_t Rom::offset(RomPlace at) {
  if (at.bank == 0) {
    if (at.address < 0 || at.address >= BANK_SIZE)
      throw Error(formatText("ROM0 address out of range: $%04X", at.address));
    return at.address;
  }
  if (at.bank < 0 || at.address < BANK_SIZE || at.address >= 2 * BANK_SIZE)
    throw Error(formatText("bank %02X address out of range: $%04X", at.bank, at.address));
  // Bank 3 at $4010 gives 3 * 0x4000 + 0x10 = 0xC010.
  return static_cast<size_t>(at.bank) * BANK_SIZE + (at.address - BANK_SIZE);
}

uint8_t Rom::byte(RomPlace at) const {
  const size_t where = offset(at);
  if (where >= data_.size()) throw Error(formatText("ROM read past end at %02X:%04X", at.bank, at.address));
  return static_cast<uint8_t>(data_[where]);
}

int Rom::word(RomPlace at) const {
  const int low = byte(at);
  // The second byte is checked by itself, so a word that starts on the last address of a bank
  // raises Error.
  return low + 256 * byte(at + 1);
}

ByteView Rom::bytes(RomPlace at, int length) const {
  const size_t from = offset(at);
  // Comes after offset, so even an empty read needs a valid place.
  if (length == 0) return {};
  if (length < 0 || from + length > data_.size())
    throw Error(formatText("ROM read past end at %02X:%04X + %d", at.bank, at.address, length));
  return {reinterpret_cast<const uint8_t*>(data_.data()) + from, static_cast<size_t>(length)};
}

Rom::String Rom::readString(RomPlace at, const Charmap& charmap, int most, uint8_t stop) const {
  std::string text;
  for (int length = 0; length < most; length++) {
    const uint8_t code = byte(at + length);
    // The length counts the stop byte, and so does the limit: the stop must be among the first
    // `most` bytes.
    if (code == stop) return {text, length + 1};
    text += charmap[code];
  }
  throw Error(formatText("unterminated string at %02X:%04X", at.bank, at.address));
}

std::string Rom::decodeText(ByteView bytes, const Charmap& charmap, uint8_t stop) {
  std::string text;
  for (const uint8_t code : bytes) {
    if (code == stop) break;
    text += charmap[code];
  }
  return text;
}

int Rom::bcd(ByteView bytes) {
  int value = 0;
  // The bytes 0x12 0x34 give 12, then 12 * 100 + 34 = 1234.
  for (const uint8_t digits : bytes) value = value * 100 + (digits >> 4) * 10 + (digits & 15);
  return value;
}

std::string RomCursor::string(const Charmap& charmap, int most) {
  Rom::String read = rom.readString(at, charmap, most);
  // Moves on only after a successful read, past the stop byte to the next record.
  skip(read.length);
  return std::move(read.text);
}

}  // namespace kirvane
