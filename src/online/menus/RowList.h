#pragma once
#include "ui/widgets/ListMenu.h"

namespace kirvane::online {

using Labels = std::vector<std::string>;
using RowChosen = std::function<void(ListMenu& list, int row)>;  // rows count from 0

// A silent full-screen list. It stays open until whoever is called closes it.
Table rowList(Game& game, const std::string& title, const Labels& labels, const RowChosen& choose,
              const Table& options = Table::make());

// One that the choice closes.
Table choiceList(Game& game, const std::string& title, const Labels& labels, const Value& onCancel,
                 const std::function<void(int row)>& choose);

void tell(Game& game, const std::string& text, const Value& next = {});  // in a text box; then `next` is called

}  // namespace kirvane::online
