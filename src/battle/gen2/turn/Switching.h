#pragma once
#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

// How monsters come onto the field.
class Switching : public BattleSubject {
 public:
  using BattleSubject::BattleSubject;

  // Between turns, call Faints::resolveFaints next: spikes may have knocked the newcomer out.
  bool switchTo(int index);
  bool shiftSwitch(int index);  // as a trainer sends the next one: who leaves has no share in that one
  bool switchLocked() const;    // ask before offering a switch, but not after a faint

  // Each in the place of the one that stands there, which leaves all behind.
  void replaceEnemy(int index) { sendEnemy(index, true); }
  void rotateEnemy(int index) { sendEnemy(index, false); }
  void dragOut(Camp camp, int index);
  void passBaton(Camp camp, int index);  // but for this: the newcomer takes over

  void joinIn();  // the active monster of the player shares the next award, and its coin counts
  void checkAmuletCoin(const Monster& monster);
  void resetParticipants();
  void breakTrapsOnSend(const Monster& incoming);
  void spikesDamage(const Monster& monster);
  bool isPinned(const Monster& monster) const;

 private:
  Monster exchange(Camp camp, int index);  // gives the one that has left
  void sendEnemy(int index, bool afterFaint);
  BattleEvent tellSend(const Monster& monster, const std::string& text);
  void tellSwitched(const Monster& incoming, const Monster& previous);
  void arrive(const Monster& monster);
};

}  // namespace kirvane::gen2
