#pragma once
#include "mods/content/Registries.h"

namespace kirvane {

// A node is merged before those inside it, which would otherwise lose what they wrote; equals go by name.
std::vector<Registry*> mergeOrder(Registries& content);

// Puts all that was written into the dataset, and gives the records that had to be left out. `ownerRecord` says how a
// chain names a contributor: {modId, strict}.
ContentProblems mergeContent(Registries& content, const Table& data,
                             const std::function<Table(const std::string& owner)>& ownerRecord);

}  // namespace kirvane
