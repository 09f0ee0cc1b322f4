#pragma once

namespace kirvane {

// A minute on the waves, without its picture. The sea is the same in every ride, so a best score means something.
// Heights count upwards, angles anticlockwise in radians.
class SurfRide {
 public:
  static constexpr int STEPS = 3600, HOP_POINTS = 10, SPIN_POINTS = 100;
  enum class State { riding, flying, swimming };
  struct Buttons {
    bool hop = false;
    int spin = 0;  // 1 backwards, -1 forwards
  };

  static double surface(double x);
  static double slope(double x);

  void step(Buttons buttons);
  bool isOver() const { return steps_ >= STEPS && state_ != State::flying; }

  State state() const { return state_; }
  int stepsInState() const { return steps_ - since_; }
  int secondsLeft() const;
  double x() const { return x_; }
  double height() const { return height_; }
  double angle() const { return angle_; }
  int score() const { return score_; }
  int lastPoints() const { return lastPoints_; }  // of the last landing

 private:
  void enter(State state);
  void ride(bool hop);
  void fly(int spin);

  State state_ = State::riding;
  int steps_ = 0, since_ = 0, score_ = 0, lastPoints_ = 0;
  double x_ = 0, speed_ = 1, height_ = surface(0), climb_ = 0, angle_ = 0;
};

}  // namespace kirvane
