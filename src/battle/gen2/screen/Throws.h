#pragma once
#include "battle/gen2/Catching.h"
#include "battle/gen2/screen/BattleState.h"

namespace kirvane::gen2 {

// A ball, from the hand to the party or the box. Whoever takes it from the pack asks `whyNot` first.
class Throws : public BattleScreenPart {
 public:
  using BattleScreenPart::BattleScreenPart;

  std::string whyNot() const;
  std::optional<double> catchChance(const std::string& ball) const;
  void throwBall(const std::string& ball);

 private:
  CatchOptions optionsFor(const std::string& ball) const;
  void showThrow(const std::string& ball, bool caught, int wobbles);
  void missed(const std::string& ball, int wobbles);
  void adopt(Monster monster, const CatchOptions& options);
  void enterInCatalogue(const Monster& monster);
  const char* keep(const Monster& monster);  // gives where it has gone
  const char* keepForContest(const Monster& monster);
};

}  // namespace kirvane::gen2
