#pragma once
#include "online/protocol/StoryState.h"

namespace kirvane::online {

// Writes the server's story into the save, where scripts and maps look for it. Flags that it doesn't name stay as they
// are, but for those of the prologue; the towns one may fly to are its alone. Raises Error, having changed nothing, for
// an object that the dataset's maps don't have.
void projectOnlineStory(const Table& data, Table save, std::optional<int> starterSpeciesId, const StoryState& story);

}  // namespace kirvane::online
