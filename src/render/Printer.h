#pragma once
#include <functional>
#include <string>

#include "base/Result.h"
#include "host/Geometry.h"

namespace kirvane {

// Where the cartridge printed a page, the game writes a picture of it into "prints" in the save folder.
class Printer {
 public:
  static constexpr int SCALE = 4;

  // `draw` draws the page at the origin, in the cartridge's pixels. Gives the file's path inside the save folder. Of
  // the name only letters, digits, "_" and "-" get into it: it may hold an id that a mod chose.
  static Result<std::string> save(const std::string& name, Size page, const std::function<void()>& draw);
};

}  // namespace kirvane
