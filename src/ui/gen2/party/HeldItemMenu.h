#pragma once
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// Gives a party member something to hold, or takes it. Options: save, slot, onClose. With `readOnly` a game server does
// it: authorityCanGive(item), and authorityChange(action, item) for "give", "take" and "swap".
class HeldItemMenu : public Conversation {
 public:
  HeldItemMenu(Game& game, const Table& options) : Conversation(game, options, "onClose"_n) {}

  // With the question before a swap, and the letter that stationery asks for. False when this item or this member
  // won't do, and another may be tried.
  static bool give(Dialogue& then, int slot, const std::string& item);

 private:
  Value converse(Dialogue& then) override;
  static void take(Dialogue& then, const Monster& member);
  void requestGift(Dialogue& then, const Monster& member);
};

}  // namespace kirvane::gen2
