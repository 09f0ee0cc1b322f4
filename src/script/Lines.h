#pragma once
#include <string>

#include "base/Value.h"

namespace kirvane {

// What the engine's scenes say. A label that the dataset lacks is looked up among the built-in copies, which the build
// takes from the practice cartridge's texts and leaves in the game's package.
class Lines {
 public:
  // With the values in its slots, as core/RomText.h fills them. What is no label is given back as it is.
  static std::string get(const Table& data, const std::string& label, const Values& slots = {});
  // The dataset is asked for every one of them before a copy stands in.
  static std::string first(const Table& data, const std::vector<std::string>& labels);
};

}  // namespace kirvane
