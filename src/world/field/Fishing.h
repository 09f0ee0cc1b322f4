#pragma once
#include "base/Value.h"

namespace kirvane {

class OverworldController;

// The rods.
class Fishing {
 public:
  explicit Fishing(OverworldController& world) : world_(world) {}

  bool facesWater() const;
  void cast(const std::string& rod);

 private:
  Table drawCatch(const std::string& rod) const;  // {species, level}, or absent

  OverworldController& world_;
};

}  // namespace kirvane
