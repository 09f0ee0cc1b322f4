#pragma once
#include "support/PartyTest.h"

namespace kirvane {

// For screens that talk much, in the engine's own wording.
class Reading : public PartyTest {
 protected:
  Reading() : cartridgeTexts(game.data().table("text"_n)) {
    game.data().set("text"_n, Table::make());
    party(Table::make());
  }

  // A new member of the party, whom Lua knows as `mon`.
  Monster join(const std::string& species, int level, const std::string& moves = "") {
    Monster member = monster(species, level);
    if (!moves.empty()) member.set("moves"_n, Table::make());
    for (const Value& move : ListOf<Value>(record(moves)))
      member.moves().append(Kirvane::freshSlot(game.data(), move.text()));
    party().add(member);
    game.globals.set("mon"_n, member);
    return member;
  }
  std::string topId() { return top().get("screenId"_n).text("unnamed"); }
  std::string shown(const std::string& expression) { return game.lua("return " + expression).shown(); }

  Table cartridgeTexts;
};

}  // namespace kirvane
