#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "base/Value.h"

namespace kirvane::cartridge {

using Bytes = std::vector<uint8_t>;

struct Location {
  int bank = 0;
  int address = 0;  // as the processor sees it: below 0x4000 in bank 0, from there on in every other
};

class Cartridge;

// One bank, filled from its start. Whatever does not fit, into a byte or into the bank, raises Error.
class Bank {
 public:
  static constexpr size_t SIZE = 0x4000;

  Bank(Cartridge& cartridge, int number) : cartridge_(cartridge), number_(number) {}
  Location here() const;
  size_t room() const { return SIZE - bytes_.size(); }

  Bank& label(const std::string& name);  // names this place, for pointers
  Bank& table(const std::string& name);  // and lists it among the manifest's symbols as well
  Bank& byte(int value);                 // -128 to 255
  Bank& bytes(const Bytes& values);
  Bank& row(std::initializer_list<int> values);
  Bank& word(int value);  // little-endian
  Bank& packedDecimal(int value, int length);
  // These may name a label that is set later. A plain pointer must lead into this bank or bank 0.
  Bank& pointer(const std::string& label);
  Bank& farPointer(const std::string& label);
  Bank& bankOf(const std::string& label);

 private:
  friend class Cartridge;
  struct Reference {
    enum class Kind { near, far, bank } kind;
    size_t at;
    std::string label;
  };
  Bytes linked() const;

  Cartridge& cartridge_;
  int number_;
  Bytes bytes_;
  std::vector<Reference> references_;
};

// A cartridge while it is being built, together with the import manifest that tells where everything went.
class Cartridge {
 public:
  explicit Cartridge(int bankCount);
  Cartridge(const Cartridge&) = delete;

  Bank& bank(int number);  // see Banks.h for which is whose
  // The first bank of a range in which so many bytes still fit.
  Bank& bankWithRoom(size_t size, int first, int last);
  bool has(const std::string& label) const { return labels_.contains(label); }
  Location locate(const std::string& label) const;
  // Makes a table of the manifest that lies where something else does already.
  void share(const std::string& table, const std::string& label);
  void publish(const std::string& label);  // lists it among the manifest's symbols after all

  Table manifest() const { return manifest_; }
  // A record of the manifest, made when it is first asked for: section("audio"), section("text.pointers").
  Table section(std::string_view path) const;

  // The whole image, with every pointer filled in.
  Bytes link() const;

 private:
  friend class Bank;
  void setLabel(const std::string& name, Location location);
  void setTable(const std::string& name, Location location);

  std::vector<Bank> banks_;
  std::map<std::string, Location> labels_;
  Table manifest_ = Table::make();
};

Table listOf(const std::vector<std::string>& names);
Table recordOf(Location location);  // {bank, address}

}  // namespace kirvane::cartridge
