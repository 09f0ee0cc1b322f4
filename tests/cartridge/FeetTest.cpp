#include "art/Feet.h"

#include <gtest/gtest.h>

namespace kirvane::cartridge {
namespace {

Picture drawn(const std::string& rows) {
  return readPicture(parseSource("f", "[figure]\n" + rows).at(0));
}

TEST(Feet, EveryPoseGivesUpTheSameTwoRowsThatNoneWillMiss) {
  const std::string below = "##......\n##......\n###.....\n###.....\n####....\n####....\n";
  const std::string lifted = "##......\n###.....\n####....\n####....\n........\n........\n";
  const auto twoPoses = [](const std::string& rows) {
    return drawn("#.......\n#.......\n" + rows + "#.......\n.......#\n" + rows);
  };
  Picture poses = twoPoses(below);
  liftFeet(poses);
  EXPECT_EQ(poses, twoPoses(lifted));
  liftFeet(poses);
  EXPECT_EQ(poses, twoPoses(lifted)) << "there is room already";
}

}  // namespace
}  // namespace kirvane::cartridge
