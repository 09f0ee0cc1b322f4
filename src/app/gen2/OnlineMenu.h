#pragma once
#include "online/gen2/client/Requests2.h"
#include "online/gen2/profile/ProfileView.h"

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
  // The rows of "Gen2PartyMenu", as they came with the option `authorityFieldIntents`.
  using Intents = std::vector<Table>;

  std::optional<wire::ProfileView> profile() const;  // none while there is none that can be shown
  bool openProfileRow(const std::string& row);
  void openParty(const wire::ProfileView& view);
  void openPack(const wire::ProfileView& view);
  Table fieldIntents() const;
  void askForTeleport();

  // These answer whether a request has gone out, or whether a screen has opened that may send one.
  bool act(const std::string& intentId, std::optional<wire::MonsterId> kirvane);
  bool reorder(const wire::ProfileView& shown, int slot, int other);
  bool pickWhereToFly(const wire::ProfileView& shown, const Intents& intents, const Value& kirvane,
                      const Monster& flyer);
  bool pickWhomToHeal(const wire::ProfileView& shown, const Intents& intents, const Value& kirvane);
  bool heal(const Intents& intents, const Value& kirvane, const std::string& target);
  Table flyRows(const Intents& intents) const;
  bool refuse(const std::string& text) const;  // false

  // As a screen's callback.
  using Ask = std::function<bool(OnlineMenu&, const Values&)>;
  Function asking(Ask ask);

  Game2& game_;
  const std::shared_ptr<wire::Requests2> session_;
  const wire::ProfileViews profiles_;
};

}  // namespace kirvane::gen2
