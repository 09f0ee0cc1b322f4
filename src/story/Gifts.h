#pragma once
#include "script/Scene.h"

// People who give an item once. A full bag leaves the gift with them.
namespace kirvane {

// The lines are labels. In each, {RAM:...} is the item's name.
struct Gift {
  std::string flag, item;
  std::string pre;  // may be empty, like `explain` and `already`
  std::string received, explain, noRoom;
  std::string already;  // for every later talk; without it they explain again
};
Scene::Body gift(Gift options);

// One of the professor's aides, who wants to see so many species owned. His flag is EVENT_GOT_ and the item.
Scene::Body aide(int threshold, std::string item, std::string explain);

// Fills every slot that begins so, whatever stands before its closing brace.
std::string withSlots(std::string line, std::string_view start, const std::string& value);

int countOwned(const Save& save);

}  // namespace kirvane
