#pragma once
#include "save/battery/CrosswalkSet.h"

namespace kirvane::battery {

// The codec between a battery image and a save. It is exact, judges nothing that it reads, and touches no file.
struct GenSave {
  // Nothing for bytes that end before the checksum; those behind it do not matter.
  static std::optional<bool> mainChecksumValid(std::string_view bytes);

  struct Decoded {
    Save save;  // only what the image tells, and the image itself as its `rawImport`
    std::vector<std::string> warnings;
  };
  static constexpr const char* CHECKSUM_WARNING = "main data checksum mismatch (importing anyway)";
  static Decoded decode(std::string bytes, const CrosswalkSet& set);  // raises for another length

  struct Encoded {
    std::string image;
    std::vector<std::string> stayedBehind;  // what the image cannot hold: the names of monsters and items, and money
  };
  // Over the save's `rawImport`, or else over zeros. Fails where no cartridge could continue the image, and raises for
  // a malformed save.
  static Result<Encoded> encode(const Save& save, const CrosswalkSet& set);
};

}  // namespace kirvane::battery
