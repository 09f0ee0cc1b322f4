/*
 * Declares the player of queued battle events, with one private handler for each kind that needs
 * more than its text.
 */
#pragma once
#include "battle/gen2/screen/BattleState.h"

namespace kirvane::gen2 {

// Shows the events that wait, and answers their questions.
class EventShow : public BattleScreenPart {
 public:
  using BattleScreenPart::BattleScreenPart;

  // Comes back only when the queue is empty, including events that answers and switches have added
  // meanwhile.
  void showAll();
  // Slides the HP shown in the box; the monster's own HP stays as it is.
  void moveHpTo(Camp side, int hp);

 private:
  void show(const BattleEvent& event);
  void message(const BattleEvent& event);
  void move(const BattleEvent& event);
  void damage(const BattleEvent& event);
  void heal(const BattleEvent& event);
  void stageChange(const BattleEvent& event);
  void status(const BattleEvent& event);
  void faint(const BattleEvent& event);
  void send(const BattleEvent& event);
  void run(const BattleEvent& event);
  void transform(const BattleEvent& event);
  void trainerReturn(const BattleEvent& event);
  void winText(const BattleEvent& event);
  void experience(const BattleEvent& event);
  void level(const BattleEvent& event);
  void chooseForget(const BattleEvent& event);

  void animateIfWanted(const AnimView::Cue& cue);
  void fillExperienceBar();
  void offerShift(const BattleEvent& replacement);
  std::string ownSpeciesOf(const Monster& monster) const;
  bool isToCome(std::string_view kind, Camp side) const;

  // The party slot chosen in offerShift, kept until showAll has emptied the queue.
  std::optional<int> shiftTo_;
};

}  // namespace kirvane::gen2
