#pragma once
#include "kirvane/gen2/NpcTrade.h"
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// The talk with somebody who offers a trade, and the trade. Options: save, trade (its id), onDone.
class TradeMenu : public Conversation {
 public:
  TradeMenu(Game& game, const Table& options) : Conversation(game, options, "onDone"_n) {}

 private:
  Value converse(Dialogue& then) override;
  std::string_view bargain(Dialogue& then, const NpcTradeRow& row);  // gives the dialog with which it ends
  // By a dialog of the row's set, or by a label.
  std::string lineOf(const NpcTradeRow& row, std::string_view key) const;
};

}  // namespace kirvane::gen2
