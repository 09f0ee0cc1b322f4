#pragma once
#include <map>

#include "link/battle/LockstepBattle.h"
#include "link/battle/StateSignature.h"

namespace kirvane {

struct LinkBattleOptions {
  LinkRole role;
  MatchTerms terms{};
  Table myParty, theirParty;  // packed
  std::string theirName = "FOE";
  std::optional<int> turnLimit{};  // seconds for each visit of the command menu
  bool keepNetOpen = false;
};

// A battle between two players, each of whom sees their own monster in front. Only choices travel, and after each turn
// a signature, by which a split is found. Nothing of it reaches the save; there are no items, and whoever runs makes it
// a draw. Once it has left the stack its `result` is "win", "lose" or "draw".
class LinkBattle : public LockstepBattle {
 public:
  static constexpr const char *WAIT_REMOTE = "waitRemote", *DRAW = "draw";
  // Fails with a text for the player, or an empty one. The caller pushes it.
  static Result<Held<LinkBattle>> make(Game& game, const Held<Session>& net, const LinkBattleOptions& options);
  LinkBattle(Game& game, const Held<Session>& net, const LinkBattleOptions& options, const Party& mine,
             const Party& theirs);

  void update(double seconds) override;
  void draw() override;
  void resolveTurn(const TurnAction& action) override;
  void resolveSwitch(const Monster& newMon) override;
  void openParty() override;
  void openItems() override;
  void tryRun() override;
  void finish() override;

 private:
  bool isWaiting() const override;
  bool hearNext() override;
  void hearNoMore(bool linkEnded) override;
  void someoneRan(bool nearSide) override;
  void switchedToFainted() override;
  void turnPlayed() override;
  const char* resultWhenOut(bool nearSide) const override;
  void replace(bool nearSide) override;

  void submit(const char* kind, std::initializer_list<std::pair<Name, Value>> fields = {});
  void chooseReplacement();
  void runClock(double seconds);
  void checkHashes();
  void report(int turn, const StateSignature::Mismatch& mismatch);

  std::optional<int> turnLimit_;
  std::optional<double> turnClock_;  // while it runs
  bool keepNetOpen_, linkEnded_ = false, parted_ = false;
  std::map<int, StateSignature> localHashes_, remoteHashes_;  // by turn, until they are compared
};

}  // namespace kirvane
