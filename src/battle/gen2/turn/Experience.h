#pragma once
#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

// What the party earns when a foe falls, and the moves that it learns on the way.
class Experience : public BattleSubject {
 public:
  using BattleSubject::BattleSubject;

  void awardExperience(const Monster& loser);
  Monster caught(const Monster& monster);  // the enemy, unless given; pays only where a mod says so
  bool isOutsider(const Monster& monster) const;

  // The answers to "choose-forget". A move that is known already is refused.
  bool resolveForget(int index, int slot, const MoveEntry& entry, const std::string& moveName);
  void declineForget(int index, const std::string& moveName);

 private:
  struct Share {
    Monster loser;
    int count;  // among how many
    bool halved;
    bool silent = false;
  };
  void awardWithMods(const Monster& loser, const std::vector<int>& fighters, const std::vector<int>& holders,
                     const std::function<void()>& builtIn);
  int amountFor(const Monster& monster, const Share& share) const;
  void pay(int index, const Share& share);
  void offerMove(int index, const std::string& move);
  void tellLearned(const Monster& monster, const std::string& moveName);
};

}  // namespace kirvane::gen2
