#pragma once
#include <memory>

#include "kirvane/rules/Battler.h"

namespace kirvane {

class BattleState;

// Who comes in for whom, on both sides, and the party menus that ask for it.
class Replacements {
 public:
  explicit Replacements(BattleState& battle) : battle_(battle) {}

  void openParty();
  void openReplacementMenu();  // for one that has fainted
  void resolveSwitch(const Monster& newMon);
  void sendNextEnemy(int position);  // after a faint, with the player's chance to shift
  std::string battleStyle() const;   // "shift" or "set"

  // Within a row. The first makes a member of the enemy's party its battler, still in its ball; the second queues the
  // line that sends it out, its growing and its cry.
  void bringInEnemy(int position);
  void announceEnemy() { announceEnemy(sentOutText()); }
  void announceEnemy(const std::string& text);
  std::string sentOutText() const;
  void growInEnemy();
  void markParticipant();  // the player's monster shares the next award

  // For battles with rules of their own. The second only makes a battler its side's, and tells the mods.
  Table partyMenu(bool forced, std::function<void(const Monster&)> picked);
  void seat(const Battler& incoming);

 private:
  using Wish = std::shared_ptr<Monster>;  // whom the player wants to shift to, once that is known

  std::optional<std::string> refusalOf(const Monster& pick) const;
  void offerShift(const std::string& nextName, const Wish& wish);
  Table shiftMenu(const Wish& wish);
  void swapFor(const Monster& mon, bool sharesAlone);
  void bringInPlayer(const Monster& mon, bool sharesAlone = false);
  void replace(const Battler& incoming);

  BattleState& battle_;
};

}  // namespace kirvane
