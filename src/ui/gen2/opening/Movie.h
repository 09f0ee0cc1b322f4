#pragma once
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// A page that runs by itself for so many frames. Each picture follows from the frame's number alone. A, B and START cut
// it short; `onDone` is told whether they did.
class Movie : public Page {
 public:
  void update(double) override;

 protected:
  Movie(Game& game, const Table& options, int length) : Page(game, options), length_(length) {}
  int frame() const { return frame_; }
  int length() const { return length_; }
  virtual void sound(int) {}  // what begins to sound in a frame
  void cry(const std::string& species) const;

 private:
  int length_, frame_ = 0;
  bool over_ = false;
};

}  // namespace kirvane::gen2
