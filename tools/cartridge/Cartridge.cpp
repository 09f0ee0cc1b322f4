/*
 * Fills banks with bytes and notes in the manifest where things lie. Content is appended to a
 * bank, a label records the place reached so far, and a pointer goes in as zeros with a note of
 * the label it wants. link() comes last, when all the labels are set: it puts the addresses in and
 * joins the banks. Labels are common to the whole cartridge, so banks can point at one another.
 */
#include "Cartridge.h"

#include "core/Data.h"

namespace kirvane::cartridge {

// Bank 3 with 0x10 bytes in it gives 0x4010, bank 0 with as many gives 0x0010.
Location Bank::here() const {
  return {number_, static_cast<int>((number_ == 0 ? 0 : SIZE) + bytes_.size())};
}

Bank& Bank::label(const std::string& name) {
  cartridge_.setLabel(name, here());
  return *this;
}

Bank& Bank::table(const std::string& name) {
  cartridge_.setTable(name, here());
  return *this;
}

Bank& Bank::byte(int value) {
  if (value < -128 || value > 255) throw Error(std::to_string(value) + " does not fit into a byte");
  if (room() == 0) throw Error("bank " + std::to_string(number_) + " is full");
  bytes_.push_back(static_cast<uint8_t>(value));
  return *this;
}

// Checked as a whole, so on an error nothing has been written; row() goes byte by byte and may
// stop halfway.
Bank& Bank::bytes(const Bytes& values) {
  if (room() < values.size()) throw Error("bank " + std::to_string(number_) + " is full");
  bytes_.insert(bytes_.end(), values.begin(), values.end());
  return *this;
}

Bank& Bank::row(std::initializer_list<int> values) {
  for (int value : values) byte(value);
  return *this;
}

// 0x1234 is stored as 34 12. The upper half goes through byte(), which refuses 65536 and more.
Bank& Bank::word(int value) {
  return row({value & 0xFF, value >> 8});
}

Bank& Bank::packedDecimal(int value, int length) {
  Bytes packed(length);
  int rest = value;
  // Two digits to a byte, filled from the end: 1234 in three bytes is 00 12 34. In one byte 12
  // would be left over, which raises the error below.
  for (int at = length - 1; at >= 0; at--, rest /= 100) packed[at] = rest / 10 % 10 << 4 | rest % 10;
  if (rest != 0) throw Error(std::to_string(value) + " has too many digits");
  return bytes(packed);
}

Bank& Bank::pointer(const std::string& label) {
  // Noted before the zeros are written, so that the offset is that of the first of them.
  references_.push_back({Reference::Kind::near, bytes_.size(), label});
  return word(0);
}

Bank& Bank::farPointer(const std::string& label) {
  references_.push_back({Reference::Kind::far, bytes_.size(), label});
  return word(0);
}

Bank& Bank::bankOf(const std::string& label) {
  references_.push_back({Reference::Kind::bank, bytes_.size(), label});
  return byte(0);
}

Bytes Bank::linked() const {
  // Works on a copy padded with zeros to the full size; the bank itself stays as it was.
  Bytes image = bytes_;
  image.resize(SIZE);
  for (const Reference& reference : references_) {
    Location target = cartridge_.locate(reference.label);
    if (reference.kind == Reference::Kind::bank) {
      image[reference.at] = target.bank;
      continue;
    }
    // A near pointer carries no bank. A far one stores just the address as well, so its bank has
    // to be written separately with bankOf().
    if (reference.kind == Reference::Kind::near && target.bank != number_ && target.bank != 0) {
      throw Error(reference.label + " cannot be reached from bank " + std::to_string(number_));
    }
    image[reference.at] = target.address & 0xFF;
    image[reference.at + 1] = target.address >> 8;
  }
  return image;
}

Cartridge::Cartridge(int bankCount) {
  // bank() hands out references into this vector, so nothing may be added to it later.
  for (int number = 0; number < bankCount; number++) banks_.emplace_back(*this, number);
}

Bank& Cartridge::bank(int number) {
  return banks_.at(number);
}

Bank& Cartridge::bankWithRoom(size_t size, int first, int last) {
  // The first fit, not the best: a small piece can still fill a gap in an early bank after a large
  // one has gone further on.
  for (int number = first; number <= last; number++) {
    if (bank(number).room() >= size) return bank(number);
  }
  throw Error("banks " + std::to_string(first) + " to " + std::to_string(last) + " are full");
}

Location Cartridge::locate(const std::string& label) const {
  auto found = labels_.find(label);
  if (found == labels_.end()) throw Error("nothing has the label " + label);
  return found->second;
}

void Cartridge::share(const std::string& table, const std::string& label) {
  setTable(table, locate(label));
}

void Cartridge::setLabel(const std::string& name, Location location) {
  if (!labels_.emplace(name, location).second) throw Error("the label " + name + " is set twice");
}

void Cartridge::setTable(const std::string& name, Location location) {
  setLabel(name, location);
  publish(name);
}

void Cartridge::publish(const std::string& label) {
  // The label must be set by now, unlike that of a pointer, because its place is copied at once.
  const Location location = locate(label);
  section("symbols").set(Value(label), Table::list({location.bank, location.address}));
}

Table Cartridge::section(std::string_view path) const {
  return Data(manifest_).ensure(path);
}

Bytes Cartridge::link() const {
  Bytes image;
  // Banks follow one another by number, each at full size: 0x4010 in bank 3 lies at 0xC010 of the
  // image.
  for (const Bank& one : banks_) {
    Bytes linked = one.linked();
    image.insert(image.end(), linked.begin(), linked.end());
  }
  return image;
}

Table listOf(const std::vector<std::string>& names) {
  Table list = Table::make();
  for (const std::string& name : names) list.append(name);
  return list;
}

Table recordOf(Location location) {
  return Table::make({{"bank"_n, location.bank}, {"address"_n, location.address}});
}

}  // namespace kirvane::cartridge
