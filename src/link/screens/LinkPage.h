#pragma once
#include <span>

#include "link/Handshake.h"
#include "link/Session.h"
#include "link/net/Net.h"
#include "link/screens/CodeEntry.h"
#include "ui/widgets/Page.h"

namespace kirvane {

// What the link screen and the tournament's share: one session, one way to end, and their look. Whatever takes such a
// page off the stack ends its link. Its face has `stage`, `index` (the row of a menu) and, once there is one, `net`.
class LinkPage : public Page {
 public:
  void exit() override;
  void draw() final;

 protected:
  explicit LinkPage(Game& game, const ObjectClass& type = Page::type());
  virtual void drawStage() = 0;

  const std::string& stage() const { return stage_; }
  void goTo(std::string_view stage, int index = 1);
  int index() const { return get("index"_n).integer(1); }
  bool moveIndex(int rows);  // by up and down, round the ends; true when one was pressed
  bool edit(CodeEntry& entry) const;

  // False when the transport could not be opened: the page has then ended, with the reason.
  bool openSession(LinkRole role, Net::Opened transport, std::string_view kind = "link");
  bool hasSession() const { return net_.has_value(); }
  const Held<Session>& net() const { return *net_; }
  bool endIfFailed();  // with the session's error

  void sendHello(const std::optional<std::string>& mode);
  bool pollHello();  // true when the peer's came just now
  LinkVerdict judgeHellos() const;
  Hello myHello_, peerHello_;

  // A party for a battle. The host's also has a new seed and its rule set.
  PartyMessage battleParty(LinkRole role) const;
  // Under a battle that is fought over the map, the page is out of sight until its next stage.
  void pushBattle(const Table& battle, std::string_view stage);

  // Raises "link.ended": "error" with a message and "bye" without, unless a reason is given. Shows the message.
  void exitWith(const std::optional<std::string>& message = {}, const char* reason = nullptr);
  void giveWay();  // to another link page, which the caller makes afterwards
  bool hasEnded() const { return ended_; }

  // The level at which a battle's monsters fight; ANY leaves each its own, and is absent on the wire.
  using LevelRule = std::optional<int>;
  static constexpr LevelRule ANY{}, FORCE_LEVEL_STEPS[] = {ANY, 50, 100};
  static std::string forceLevelLabel(LevelRule rule);
  static LevelRule stepped(std::span<const LevelRule> steps, LevelRule from, int by);  // round the ends

 private:
  void release(const char* reason);

  std::string stage_;  // the face only shows it: a stage relies on what those before it have made
  std::optional<Held<Session>> net_;
  bool ended_ = false;
};

}  // namespace kirvane
