#pragma once
#include <string>

namespace kirvane {

// One line that stands over the game for a moment. It is no screen: it takes no button and holds up no scene.
class Notice {
 public:
  void show(std::string line);
  void hide() { secondsLeft_ = 0; }
  void update(double realSeconds);
  void draw() const;

 private:
  std::string line_;
  double secondsLeft_ = 0;
};

}  // namespace kirvane
