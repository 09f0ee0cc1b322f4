#pragma once
#include <functional>

#include "base/Value.h"
#include "host/Geometry.h"

namespace kirvane {

class Game;

// Prints a page (render/Printer.h) and tells the player how that went. The wording of a success is translated, and
// filled with the subject and the file's path.
void printAndTell(Game& game, const std::string& name, Size page, const std::function<void()>& draw,
                  const char* success, const Value& subject);

}  // namespace kirvane
