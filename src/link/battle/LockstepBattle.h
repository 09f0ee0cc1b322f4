#pragma once
#include <deque>

#include "base/Result.h"
#include "battle/BattleState.h"
#include "link/Handshake.h"
#include "link/Session.h"

namespace kirvane {

// A side's choice for one turn, or its pick after a faint.
class BattleMessage : public LinkMessage {
 public:
  using LinkMessage::LinkMessage;
  static constexpr const char *ACTION = "action", *REPLACE = "replace", *HASH = "hash", *FORFEIT = "forfeit",
                              *BYE = "bye";
  static constexpr const char *MOVE = "move", *STRUGGLE = "struggle", *LOCKED = "locked", *SWITCH = "switch",
                              *RUN = "run";
  std::string kind() const { return get("kind"_n).text(); }
  int slot() const { return get("slot"_n).integer(1); }    // among the battler's moves
  int index() const { return get("index"_n).integer(1); }  // in the party
};

// What all machines of one match must agree on before it begins.
struct MatchTerms {
  LinkVerdict verdict = LinkVerdict::full;
  bool strict = false;
  std::optional<int> forceLevel{}, seed{};
  std::optional<std::string> ruleset{};  // without one, each machine keeps its own

  void takeFromHost(const PartyMessage& hosts) {
    seed = hosts.seed();
    ruleset = hosts.ruleset();
  }
};

// A battle that several machines play alike, from the same copies of both parties, one seed and the same choices. This
// is all of it that players and onlookers share, and the only way in which a turn is resolved.
//
// It reads a side's next message only when it has nothing left to show, so a machine that lags still plays every turn
// that the others have played. What isn't its own stays in the session's inbox for the screen below.
class LockstepBattle : public BattleState {
 public:
  static Rng makeRng(std::optional<int> seed);

  void enter(const Values& arguments) override;
  void exit() override;
  void update(double seconds) override;
  void playerMonFainted() override { monFainted(true); }
  void enemyMonFainted() override { monFainted(false); }

  // The relay has moved on to another match, or to the tournament's end: nothing behind this message is for this one.
  static bool endsAMatch(const LinkMessage& message);
  bool wasCalledOff() const { return calledOff_; }  // that came while it still waited for a player

 protected:
  struct Team {
    std::string name;
    Party party;
  };
  LockstepBattle(Game& game, const Held<Session>& net, const MatchTerms& terms, const Team& near, const Team& far,
                 const char* restingPhase);

  // The steps of making one. Each fails with a text for the player, which is empty for a party that cannot fight.
  static Result<void> checkTerms(const Table& data, const MatchTerms& terms);
  using Refusal = std::function<std::string(const std::string& species, const std::string& reason)>;
  static Result<Party> unpackParty(const Table& data, const Table& packed, const MatchTerms& terms,
                                   const Refusal& text);

  virtual bool isWaiting() const = 0;           // between turns
  virtual bool hearNext() = 0;                  // false when there is no message of this match
  virtual void hearNoMore(bool linkEnded) = 0;  // and there will be none
  virtual void someoneRan(bool nearSide) = 0;
  virtual void switchedToFainted() = 0;
  virtual void turnPlayed() {}  // before anyone who has fainted is replaced
  virtual const char* resultWhenOut(bool nearSide) const = 0;
  virtual void replace(bool nearSide) { awaitReplacement(nearSide); }  // within a row

  // The near side is the battle's `player`. With both actions held, the turn is resolved.
  void hold(bool nearSide, const BattleMessage& action);
  void holdReplacement(bool nearSide, const BattleMessage& pick);
  void awaitReplacement(bool nearSide);
  void sendOut(bool nearSide, const Monster& monster);
  void endWith(std::string_view result, const std::string& text);

  Party partyOf(bool nearSide) const { return nearSide ? lineup().playerParty() : lineup().enemyParty(); }
  const std::string& nameOf(bool nearSide) const { return sides_[nearSide].name; }
  const Held<Session> net_;

 private:
  struct Seat {
    std::string name;
    BattleMessage action{};
    std::deque<int> replacements{};
  };
  void listenWhile(const std::function<bool()>& waits);
  void resolveLockstep();
  TurnAction decodeWireAction(bool nearSide, const BattleMessage& action) const;
  Monster memberAt(bool nearSide, int index) const;
  void monFainted(bool nearSide);

  Seat sides_[2];  // the far one first
  const char* restingPhase_;
  bool calledOff_ = false;
};

}  // namespace kirvane
