#pragma once
#include "core/gen2/Data.h"
#include "online/gen2/protocol/Interaction.h"

// What the server tells in words. It sends only keys of the texts that the player's own cartridge has, and what fills
// their slots, so each word is the cartridge's. These raise Error when any part is not there: none is shown without the
// rest.
namespace kirvane::gen2::wire {

std::string signText(const Data& data, const std::string& textRef);
std::string storyText(const Data& data, const std::string& playerName, const StoryEvent& story);

}  // namespace kirvane::gen2::wire
