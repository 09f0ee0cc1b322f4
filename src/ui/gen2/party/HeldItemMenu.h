#pragma once
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// Gives a party member something to hold, or takes it. Options: save, slot, onClose; and readOnly where a
// game server keeps both: see served/ServedMenus.h.
class HeldItemMenu : public Conversation {
 public:
  HeldItemMenu(Game& game, const Table& options) : Conversation(game, options, "onClose"_n) {}

  // With the question before a swap, and the letter that stationery asks for. False when this item or this member
  // won't do, and another may be tried.
  static bool give(Dialogue& then, int slot, const std::string& item);

 protected:
  static bool mayReplace(Dialogue& then, const Monster& member);  // asks, if it holds something

  // What the player does here, which the save takes at once.
  virtual void offerItems(Dialogue& then, const Monster& member);
  virtual void take(Dialogue& then, const Monster& member);

 private:
  Value converse(Dialogue& then) override;
};

}  // namespace kirvane::gen2
