#pragma once
#include "base/Value.h"

namespace kirvane {

// What a rule has to say, a page each. The battle shows them.
using BattleLines = std::vector<std::string>;

// The texts of a list that a mod has answered; whatever else is in it is left out.
inline BattleLines linesOf(const Value& list) {
  BattleLines lines;
  const Table texts(list);
  for (int at = 1, count = texts.length(); at <= count; at++)
    if (const Value line = texts.get(at); line.kind() == Kind::text) lines.push_back(line.text());
  return lines;
}

inline Table listOf(const BattleLines& lines) {
  Table list = Table::make();
  for (const std::string& line : lines) list.append(line);
  return list;
}

// A line of the cartridge that tells a monster and a move by the names of its slots, in whichever order it has them.
// The fallback takes the monster first.
std::string monsterAndMoveLine(const Table& data, const std::string& label, std::string_view fallback,
                               const char* monsterSlot, const std::string& monster, const std::string& move);

}  // namespace kirvane
