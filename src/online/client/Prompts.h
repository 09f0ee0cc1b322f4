#pragma once
#include <string>
#include <vector>

#include "ui/widgets/Sequence.h"

// What offers ask beyond yes and no. For the scenes that `AuthoritativeClient::play` runs.
namespace kirvane::online {

// From a list that fills the screen: the row, counted from 1; 0 when the player turned away.
int chooseRow(Sequence& then, const std::string& title, const std::vector<std::string>& labels);
int chooseMember(Sequence& then);  // of the party, in the same way

}  // namespace kirvane::online
