#pragma once
#include <array>

#include "base/Value.h"
#include "host/graphics/Image.h"

namespace kirvane {

// The opening's fight between a ghost and a horned monster: a fixed list of beats, played one step at a time.
class IntroFight {
 public:
  struct Fighter {
    Point at;
    int pose = 1;  // 1 to 3
  };

  IntroFight() = default;
  explicit IntroFight(const Table& intro);  // the dataset's `field.intro`

  void step(const Table& data);
  bool over() const;
  void draw() const;

  const Fighter& ghost() const { return ghost_; }
  const Fighter& horned() const { return horned_; }

 private:
  std::array<Image, 3> ghostPoses_, hornedPoses_;
  Fighter ghost_{{104, 56}}, horned_{{-8, 72}};
  size_t beat_ = 0;
  int counter_ = 0;
  float fade_ = 0;
};

}  // namespace kirvane
