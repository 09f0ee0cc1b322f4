#pragma once
#include "online/gen2/client/Requests2.h"
#include "online/gen2/profile/ProfileView.h"
#include "ui/gen2/served/Authority.h"

namespace kirvane::gen2 {

class Game2;

// What START shows and does while a server owns the game. Its screens show the player's profile as it was when they
// were opened, and change nothing: what the player does there is asked of the server, and refused at once when the
// profile or the map has moved on since. The session holds it, and screens that outlive that do nothing.
class OnlineMenu : public std::enable_shared_from_this<OnlineMenu> {
 public:
  OnlineMenu(Game2& game, const std::shared_ptr<wire::Requests2>& session);

  const wire::ProfileViews& profiles() const { return profiles_; }
  Table startOptions() const;         // what "Gen2StartMenu" is told besides its callbacks
  bool open(const std::string& row);  // false for a row that is no different offline

 private:
  std::optional<wire::ProfileView> profile() const;  // none while there is none that can be shown
  bool openProfileRow(const std::string& row);
  void openParty(const wire::ProfileView& view);
  void openPack(const wire::ProfileView& view);
  authority::Intents fieldIntents() const;
  void askForTeleport();

  // These answer whether a request has gone out, or whether a screen has opened that may send one.
  bool act(const std::string& intentId, const Value& kirvane);
  bool reorder(const wire::ProfileView& shown, int slot, int other);
  bool pickWhereToFly(const wire::ProfileView& shown, const authority::Intents& intents, const Value& kirvane,
                      const Monster& flyer);
  bool pickWhomToHeal(const wire::ProfileView& shown, const authority::Intents& intents, const Value& kirvane);
  bool heal(const authority::Intents& intents, const Value& kirvane, const std::string& target);
  Table flyRows(const authority::Intents& intents) const;
  bool refuse(const std::string& text) const;  // false

  // As a screen's callback: does nothing once the session has ended.
  template <class Act, class... Bound>
  auto asking(Act act, const Bound&... bound) {
    return [menu = weak_from_this(), act, bound...](const auto&... given) {
      const auto live = menu.lock();
      return live && live->session_->isAdmitted() && std::invoke(act, *live, bound..., given...);
    };
  }

  Game2& game_;
  const std::shared_ptr<wire::Requests2> session_;
  const wire::ProfileViews profiles_;
};

}  // namespace kirvane::gen2
