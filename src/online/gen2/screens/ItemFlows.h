#pragma once
#include "online/gen2/profile/ProfileView.h"
#include "online/gen2/screens/ServiceHost.h"
#include "ui/gen2/served/Authority.h"

namespace kirvane::gen2 {
class Dialogue;
}

namespace kirvane::gen2::wire {

struct SharedItem;

// What the player does with items from the START menu, asked of the server. Nothing changes before its answer. Once a
// request has gone out, the menu that led to it closes.
class ItemFlows {
 public:
  // What can be done on the map, and how to ask for it.
  struct OnMap {
    std::function<const FieldState*()> state;  // null while it isn't known
    std::function<bool(const FieldIntent&)> ask;
  };
  // The view is the profile as these menus show it.
  ItemFlows(Game& game, std::weak_ptr<ServiceHost> session, const ProfileView& view, OnMap map)
      : game_(game), session_(std::move(session)), view_(view), map_(std::move(map)) {}

  Table packOptions() const;                 // of "Gen2PackMenu", all but `onClose`
  std::pair<Name, Value> heldItems() const;  // one of "Gen2PartyMenu"

 private:
  struct Refusals {
    const char *changed, *impossible, *busy;
  };
  static const Refusals ITEM_REFUSALS, HELD_ITEM_REFUSALS;

  // As a screen's callback. A mod may keep it for longer than the session, and even the game, lives.
  template <class Act>
  auto asking(Act act) const {
    return [flows = *this, act](const auto&... given) {
      return !flows.session_.expired() && std::invoke(act, flows, given...);
    };
  }
  const FieldIntent* fieldIntent(const std::string& item) const;
  bool canUse(const std::string& item) const;
  bool isCurrent(Dialogue& then, const Refusals& refusals) const;  // tells the player if not
  // These answer whether a request has gone out.
  bool useOn(Dialogue& then, const SharedItem& item, int slot) const;
  bool change(Dialogue& then, const SharedItem& item, const Monster& monster, const OperationTarget& target) const;
  bool request(Dialogue& then, const Operation::What& what, const Refusals& refusals) const;

  // What the menus ask for. These answer whether a request has gone out, or whether a dialogue has begun that may send
  // one.
  bool use(const std::string& item) const;
  bool useOnMap(const std::string& item) const;
  bool toss(const std::string& item, int quantity) const;
  bool changeHeldItem(int slot, const Monster&) const;

  // Runs over the menu on top, and closes that when `ask` answers true. True.
  bool overMenu(const std::function<bool(const ItemFlows&, Dialogue&)>& ask) const;
  OperationTarget targetAt(int slot) const;

  Game& game_;
  std::weak_ptr<ServiceHost> session_;
  ProfileView view_;
  OnMap map_;
};

}  // namespace kirvane::gen2::wire
