/*
 * Cuts a program file into 16 KiB banks and answers bounds-checked reads of bytes, words and
 * channel headers from them. All reading goes through byte(), so a bad location ends in BadProgram
 * whichever method was asked.
 */
#include "audio/chip/Banks.h"

#include "base/text/Format.h"

namespace kirvane::chip {

Banks::Banks(std::string programFile, const std::vector<int>& order) {
  constexpr size_t BANK_SIZE = 0x4000;
  const auto file = std::make_shared<const std::string>(std::move(programFile));
  std::string_view rest = *file;
  for (int number : order) {
    // The view points into the string that the bank owns with it. A file that ends early leaves
    // short or empty banks, and byte() refuses what they lack.
    banks_[number] = {file, rest.substr(0, BANK_SIZE)};
    rest.remove_prefix(std::min(rest.size(), BANK_SIZE));
  }
}

void Banks::mountAsBankZero(std::shared_ptr<const std::string> blob) {
  banks_[0] = {blob, *blob};
}

int Banks::byte(Location at) const {
  const auto found = banks_.find(at.bank);
  if (found == banks_.end()) throw BadProgram("uncached audio bank " + std::to_string(at.bank));
  const std::string_view bytes = found->second.bytes;
  if (at.address < BANK_START || at.address - BANK_START >= std::ssize(bytes))
    throw BadProgram(formatText("audio read outside bank %02X:%04X", at.bank, at.address));
  return static_cast<uint8_t>(bytes[at.address - BANK_START]);
}

std::vector<ChannelStart> Banks::header(Location at) const {
  // The top two bits hold the channel count less one, so 0xC0 starts four entries of three bytes
  // each.
  std::vector<ChannelStart> channels((byte(at) >> 6) + 1);
  for (ChannelStart& channel : channels) {
    channel = {(byte(at) & 0x0F) + 1, word({at.bank, at.address + 1})};
    at.address += 3;
  }
  return channels;
}

}  // namespace kirvane::chip
