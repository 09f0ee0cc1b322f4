#pragma once
#include <map>
#include <string>

#include "Source.h"

namespace kirvane::cartridge {

// One practice cartridge, as the files that it ends up in hold it.
struct PracticeCartridge {
  std::string edition;
  std::string image;
  std::string sha1;
  std::string manifest;  // JSON, with a line for each table, text and map
  // What the package ships for it, by path: what its names stand for, copies of its lines, the names of its flags, the
  // items of online games, and colours that know its tiles and sprites by number.
  std::map<std::string, std::string> shipped;

  // That of the sources' edition. The same sources always give the same bytes.
  // Raises Error at the first mistake in them.
  static PracticeCartridge build(const Sources& sources);
};

}  // namespace kirvane::cartridge
