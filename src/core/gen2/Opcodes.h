#pragma once
#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

namespace kirvane::gen2 {

// The commands of event scripts, as one edition's cartridge numbers them: a byte, then so many bytes of operands.
class Opcodes {
 public:
  struct Row {
    std::string_view name;
    int size = 0;  // "givevosk" has four more when its fourth is not 0
  };

  // Has no byte in any edition, so only a mod can have written it.
  static constexpr std::string_view MOD_COMMAND = "modcommand";
  // After these a run of commands does not go on.
  static constexpr std::array<std::string_view, 16> TERMINATORS = {
      "sjump",        "farsjump", "memjump", "jumpstd",     "jumptext",  "farjumptext", "jumptextfaceplayer",
      "stopandsjump", "end",      "endall",  "endcallback", "reloadend", "fruittree",   "describedecoration",
      "halloffame",   "credits"};
  static bool isTerminator(std::string_view name);
  // Under which a script, a text or a movement is kept: "25:4a3c".
  static std::string key(int bank, int address);

  // The third edition has a dialect of its own; any other id gets the first. Which command has which byte from 0x2d to
  // 0x51 only the import manifest knows: `described` is its `opcodes`, 37 records of a `name` and, where the operands
  // are never read, a `size`. Raises Error when that is not so.
  static Opcodes forEdition(std::string_view edition, const Table& described);

  const Row* operator[](int byte) const;  // null for a free byte
  std::optional<int> byteOf(std::string_view name) const;
  int count() const { return static_cast<int>(rows_.size()); }

 private:
  std::vector<Row> rows_;
};

}  // namespace kirvane::gen2
