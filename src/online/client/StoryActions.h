#pragma once
#include <string>

#include "base/Value.h"

// The server commits every action of the story, and the player reads of it here. Each kind of action tells whose talks
// it answers for, and what is shown; an empty text is none.
namespace kirvane::online {

// Doors, switches, escorts, deliveries: neither an item nor a monster changes hands.
struct QuenvikStoryActions {
  static bool supports(const std::string& mapId, const std::string& textConstant);
  static std::string textFor(const Table& data, const std::string& presentationKey);
};

struct QuenvikStoryItemActions {
  static bool supports(const std::string& mapId, const std::string& textConstant);
  static std::string textFor(const Table& data, const std::string& presentationKey);
};

struct QuenvikStoryKirvaneActions {
  static bool supports(const std::string& mapId, const std::string& textConstant);
  static std::string offerText(const Table& data, const std::string& actionId);  // only a starter's
  // What they say when the server has nothing to offer, as the save tells. Otherwise its answer is awaited.
  static std::string textForProjectedState(const Table& data, const Table& save, const std::string& mapId,
                                           const std::string& textConstant);
};

}  // namespace kirvane::online
