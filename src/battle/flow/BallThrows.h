#pragma once
#include <optional>
#include <string>

namespace kirvane {

class BattleState;

// A ball, from the hand to the moment at which it holds or breaks.
class BallThrows {
 public:
  static constexpr const char* PLAIN_BALL = "VOSK_BALL";
  static constexpr int TOSS_PAUSE = 20;  // between the sound of the throw and its picture

  explicit BallThrows(BattleState& battle) : battle_(battle) {}

  std::optional<std::string> refusal() const;  // when what it caught would have nowhere to go
  void throwBall(const std::string& ball);
  bool isCatchable() const;

  // The pieces of a throw, which the safari and the catch demo share. All but the first are called within a row.
  void sayUsed(const std::string& ball);
  bool roll(const std::string& ball, std::optional<int> catchRate, int pause);  // and shows it; true when it holds
  void showOutcome(const std::string& tossAnim, bool caught, int shakes, const std::string& ball);
  void ballChain(const std::string& tossAnim, bool caught, int shakes, const std::string& ball);

  std::string tossAnimFor(const std::string& ball) const;
  bool ballFlicker(const std::string& ball) const;
  std::string ballMissMessage(int shakes) const;

 private:
  void blocked(const std::string& ball);
  void dodged(const std::string& ball);

  BattleState& battle_;
};

}  // namespace kirvane
