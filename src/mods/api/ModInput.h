#pragma once
#include <map>

#include "base/Value.h"
#include "input/Button.h"

namespace kirvane {

// The buttons that mods press. Each press is a source of its own, so letting go of it never takes a button from the
// player or another mod; and the holds are noted here, so they can be ended without the mod's help.
class ModInput {
 public:
  // Both raise Error without a running game, and for what is no button.
  void tap(const std::string& modId, const Value& game, const Value& button);
  Value press(const std::string& modId, const Value& game, const Value& button);  // gives the token of the hold
  bool release(const std::string& modId, const Value& token);                     // false unless that mod holds it

  void releaseAll(const std::string& modId);
  void releaseAll();

 private:
  struct Hold {
    Table input;
    Button button;
    std::string source;
    Table token = Table::make();
    void letGo() const;
  };
  struct Ledger {
    int seq = 0;
    std::vector<Hold> holds;
  };
  Hold take(const std::string& modId, const Value& game, const Value& button);

  std::map<std::string, Ledger> ledgers_;
};

}  // namespace kirvane
