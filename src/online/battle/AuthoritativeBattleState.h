#pragma once
#include <deque>

#include "battle/BattleState.h"
#include "online/battle/BattleAuthority.h"
#include "online/battle/BattleView.h"
#include "online/battle/CommandMenu.h"

namespace kirvane::online {

// A battle that the server fights. It looks and sounds like any other, and mods see it as one, but none of its rules
// runs: each boundary brings the rows of a turn, which play in the battle's own queue, and then what the player may
// choose. Boundaries that come while one plays wait for their turn.
//
//   const auto battle = Held<AuthoritativeBattleState>::make(game, authority, encounterId);
//   game.stack().push(battle);
//   battle->apply(boundary);
//
// What `apply` raises ends the session, and so does, through the authority, whatever goes wrong later.
class AuthoritativeBattleState : public BattleState {
 public:
  using Authority = std::weak_ptr<BattleAuthority>;
  AuthoritativeBattleState(Game& game, const Authority& authority, const std::string& encounterId,
                           bool isSpectator = false);
  static const ObjectClass& type();

  void apply(const BattleBoundary& boundary);

  const std::string& encounterId() const { return encounterId_; }
  bool isSpectator() const { return isSpectator_; }
  bool awaitsAnswer() const { return pending_; }  // to a command
  void releaseCommand() { pending_ = false; }     // the server has refused it, and says no more about it
  void dismiss();  // the battle is over without an end: it leaves the stack from wherever it lies

  void enter(const Values&) override {}  // it waits for its first boundary
  void update(double seconds) override;
  void draw() override;
  void drawOnlineMenu(const TileBox& list) const override;
  bool fitsWideLayout() const override { return !view_.isBeyondUs(); }

  bool vrPointerEnabled() const;
  bool onVRPointer(double x, double y);

 private:
  void present();
  void beginBoundary(const BattleBoundary& boundary);
  void finishBoundary();
  void begin();
  void takeInput();
  void send(const std::optional<outbound::BattleCommand>& command);
  void leave(bool isOver);

  void drawMenu(int left) const;
  void drawWireMon(const std::optional<BattleMon>& mon, double y) const;

  const Authority authority_;
  const std::string encounterId_;
  const bool isSpectator_;
  BattleView view_;
  CommandMenu menu_;
  std::optional<BattleBoundary> message_;  // the last one that was begun
  std::deque<BattleBoundary> inboundBoundaries_;
  bool pending_ = false, presentationBusy_ = false, hasBegun_ = false, closing_ = false;
};

}  // namespace kirvane::online
