#pragma once
#include "battle/gen2/screen/BattleState.h"

namespace kirvane::gen2 {

// What the player does between the events: from the menu through party and pack to the turn that it comes to.
class Commands : public BattleScreenPart {
 public:
  using BattleScreenPart::BattleScreenPart;

  void takeOne();  // it may come to nothing; what it leads to is queued

  enum class Switch { wanted, offered, forced };
  std::optional<int> pickFighter(Switch kind);
  void sayComeBack();

 private:
  std::optional<BattleMenu::Choice> awaitChoice(bool atMoves);
  void demonstrate();
  void takeTurn(const BattleAction& action);
  std::string whyNotToSend(int slot, Switch kind) const;
  void switchOut();
  void replace();

  void usePack();
  bool useItem(const std::string& item);  // false when the pack is to stay open
  bool useOnParty(const std::string& item);
  bool refuse(const std::string& text);

  std::function<void()> afterPack_;
};

}  // namespace kirvane::gen2
