#pragma once
#include "kirvane/Monster.h"

namespace kirvane {

class BattleState;

// What becomes of a monster that was caught: its page, its name, and its place in the party or a box.
class Captures {
 public:
  explicit Captures(BattleState& battle) : battle_(battle) {}

  bool hasRoom() const;
  void storeCaughtMon();
  bool offerNickname(Monster mon, const std::string& displayName);  // true when the player will be asked
  Table askNicknameUI(const Monster& mon, const std::string& displayName);
  std::string partyFullDestination(const Monster& mon) const;  // "box" or "mod"

 private:
  void showEntry(const Monster& mon, const std::string& name);
  std::string store(const Monster& mon, const std::string& name);

  BattleState& battle_;
};

}  // namespace kirvane
