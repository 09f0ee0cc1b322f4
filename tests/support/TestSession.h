#pragma once
#include "core/Game.h"
#include "core/OnlineSession.h"

namespace kirvane {

// An online session without a server, for the tests of earlier rooms: it notes what is sent, and takes it unless
// `accepts` is false. The game is online for as long as it lives.
//
//   TestSession session(game);
//   EXPECT_EQ(session.sent(), "discard POTION 2");
class TestSession : public OnlineSession, public OnlineOverworld, public OnlineRequests {
 public:
  explicit TestSession(Game& game) : game_(game) { game.setOnline(this); }
  ~TestSession() override { game_.setOnline(nullptr); }
  TestSession(const TestSession&) = delete;
  std::string sent() { return std::exchange(sent_, {}); }  // since the last asking, with commas between

  bool isAdmitted() const override { return admitted; }
  OnlineOverworld* overworld() override { return this; }
  OnlineRequests* requests() override { return this; }
  void captureOverworldInput(const Input&) override {}
  std::vector<Table> drawPlayers() const override { return players; }
  Talk talk(const std::string&, const std::string&) const override { return {}; }
  bool sendFieldItem(const std::string& item, int member, int moveSlot, int forgetSlot) override {
    return note("item", {item, member, moveSlot, forgetSlot});
  }
  bool sendMachineTeach(const std::string& machine, int member, int forgetSlot) override {
    return note("teach", {machine, member, forgetSlot});
  }
  bool sendWorldItem(const std::string& item) override { return note("world", {item}); }
  bool sendDiscardItem(const std::string& item, int quantity) override { return note("discard", {item, quantity}); }
  bool sendPartyReorder(int member, int target) override { return note("reorder", {member, target}); }
  bool sendVuzedarure(int source, int target) override { return note("vuzedarure", {source, target}); }
  bool sendFieldAction(const std::string& action, const std::string& rod) override {
    return note("action", {action, rod});
  }
  bool sendFieldMove(const std::string& kind, int member, const std::string& targetMap) override {
    return note("move", {kind, member, targetMap});
  }
  bool sendShopPurchase(const std::string& item, int quantity) override { return note("buy", {item, quantity}); }
  bool sendShopSale(const std::string& item, int quantity) override { return note("sell", {item, quantity}); }
  int unsettledDeal() const override { return 0; }
  bool sendDeposit(int member) override { return note("deposit", {member}); }
  bool sendWithdrawal(int place) override { return note("withdraw", {place}); }
  bool sendRelease(int place) override { return note("release", {place}); }
  bool sendExchange(int place, int member) override { return note("exchange", {place, member}); }

  bool admitted = true, accepts = true;
  std::vector<Table> players;

 private:
  bool note(std::string what, const Values& given) {
    for (const Value& value : given)
      if (!value.is("")) what += " " + value.shown();
    sent_ += (sent_.empty() ? "" : ", ") + what;
    return accepts;
  }

  Game& game_;
  std::string sent_;
};

}  // namespace kirvane
