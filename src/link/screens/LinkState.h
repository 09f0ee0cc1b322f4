#pragma once
#include "link/screens/LinkPage.h"
#include "link/screens/TradeFlow.h"

namespace kirvane {

// The door to link play: one player hosts and the other joins, on their own network or through the relay. Then the two
// games exchange their hellos, the host chooses between a trade and a battle, and the screen sees either to its end.
//
// Each stage is a row of `stageNamed`. Its face also has `peerName`, `verdict` and `noticeLines` once they are known,
// and answers `tradeStage()`.
class LinkState : public LinkPage {
 public:
  explicit LinkState(Game& game);
  static void provide();  // as the screen "LinkState", which the attendant opens, and for friends' invitations

  // Both push the screen, and skip its menus.
  static void newJoinOnline(Game& game, const std::string& code);
  // For whoever holds a paired transport, and has settled sides and mode. The screen closes it at its end.
  static Held<LinkState> newFromSession(Game& game, std::unique_ptr<LinkTransport> transport, const std::string& mode,
                                        LinkRole role, std::optional<int> forceLevel = {});

  void update(double seconds) override;
  void exit() override;

 private:
  struct Stage {
    enum Trait { outlivesLink = 1, bEnds = 2, seesItsEnd = 4 };
    std::string_view name;
    void (LinkState::*step)();
    int traits;
  };
  static const Stage* stageNamed(std::string_view name);
  static const ObjectClass& type();
  void drawStage() override;
  bool endIfBroken(int traits);
  Value tradeStage() const { return trade_ ? Value(trade_->trade().stageName()) : Value(); }
  bool isHost() const { return net()->getRole() == LinkRole::host; }

  // Until the two are paired.
  void stepMenu();
  void stepLanMenu();
  void stepOnlineMenu();
  void stepAddressEntry();
  void stepCodeEntry();
  void stepHosting();
  void stepJoining();
  void connect(LinkRole role, Net::Opened transport, std::string_view stage);
  void offerVanillaRestart();

  // Until they agree.
  void stepModeSelect();
  void stepWaitHello();
  void stepWaitMode();
  void stepAdopted();
  void stepNotice();
  void stepBattleOptions();
  bool hearHello();
  void forgetLastWords();
  void decideCompat();
  bool noticeExits() const { return !Handshake::tradeAllowed(verdict_) || pendingMode_ != Hello::TRADE; }

  // What they came for.
  void startMode();
  void updateTrade();
  void stepBattleWait();
  void stepBattleRunning();

  CodeEntry addr_, codeEntry_;
  bool discordCodeSet_ = false, adopted_ = false;
  std::string pendingMode_;
  double helloWait_ = 0;
  LinkVerdict verdict_ = LinkVerdict::refused;
  LevelRule forceLevel_ = ANY;
  PartyMessage myParty_;
  std::optional<TradeFlow> trade_;
  std::function<void()> showTrade_;  // once it is done
};

}  // namespace kirvane
