#pragma once
#include <string>
#include <vector>

namespace kirvane {

// A few words that stand over the game for a moment. It is no screen: it takes no button and holds up no scene.
class Notice {
 public:
  void show(const std::string& lines);  // each line gives more time to read
  void hide() { secondsLeft_ = 0; }
  void update(double realSeconds);
  void draw() const;

 private:
  std::vector<std::string> lines_;
  double secondsLeft_ = 0;
};

}  // namespace kirvane
