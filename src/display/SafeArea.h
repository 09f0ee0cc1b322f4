#pragma once
#include <functional>

#include "host/Geometry.h"

namespace kirvane {

// The part of the window that is clear of notches and rounded corners. On a desktop it is all of it.
class SafeArea {
 public:
  // A platform that has such a thing tells here how to ask for it; none takes that back.
  static void setQuery(std::function<Rect()> query);
  static Rect windowRect();
  static Rect rect();  // as the game viewport sees it
};

}  // namespace kirvane
