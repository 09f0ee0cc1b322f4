#pragma once
#include "core/Game.h"
#include "core/OnlineSession.h"
#include "inventory/Owner.h"

namespace kirvane {

// An online session without a server, for the tests of earlier rooms: it notes what is sent, and takes it unless
// `accepts` is false. The game is online for as long as it lives.
//
//   TestSession session(game);
//   EXPECT_EQ(session.sent(), "discard POTION 2");
class TestSession : public OnlineSession, public OnlineOverworld, public OnlineRequests, public Owner {
 public:
  explicit TestSession(Game& game) : game_(game) { game.setOnline(this); }
  ~TestSession() override { game_.setOnline(nullptr); }
  TestSession(const TestSession&) = delete;
  std::string sent() { return std::exchange(sent_, {}); }  // since the last asking, with commas between

  bool isAdmitted() const override { return admitted; }
  OnlineOverworld* overworld() override { return this; }
  OnlineRequests* requests() override { return this; }
  Owner* owner() override { return this; }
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
  bool sendVuzedarure(int source, int target) override { return note("vuzedarure", {source, target}); }
  bool sendFieldAction(const std::string& action, const std::string& rod) override {
    return note("action", {action, rod});
  }
  bool sendFieldMove(const std::string& kind, int member, const std::string& targetMap) override {
    return note("move", {kind, member, targetMap});
  }

  Answer discard(const Game&, const std::string& item, int count) override { return asked("discard", {item, count}); }
  Answer reorder(Party, int member, int target) override { return asked("reorder", {member, target}); }

  bool admitted = true, accepts = true;
  std::vector<Table> players;

 private:
  bool note(std::string what, const Values& given) {
    for (const Value& value : given)
      if (!value.is("")) what += " " + value.shown();
    sent_ += (sent_.empty() ? "" : ", ") + what;
    return accepts;
  }
  Answer asked(const std::string& what, const Values& given) {
    return note(what, given) ? Answer::awaited : Answer::busy;
  }

  Game& game_;
  std::string sent_;
};

}  // namespace kirvane
