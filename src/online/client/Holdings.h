#pragma once
#include "core/Game.h"
#include "online/client/PlayerLocation.h"
#include "online/client/Roster.h"
#include "online/protocol/StoryState.h"

namespace kirvane::online {

// What a request is about, as menus and mods find it in the save.
struct Projected {
  std::string party;  // as text
  int money = 0, itemCount = 0;
  bool operator==(const Projected&) const = default;
};

// All that the server owns of the player's game. Menus, battles and maps read it in the save, as they do offline, but
// for the storage, which the save lacks; whoever changes it does so here, where both are written together. The server's
// words have passed their schema by then; what the dataset can't show raises Error before anything is changed.
class Holdings {
 public:
  static constexpr int MOST_COINS = 9999;  // of the game hall

  explicit Holdings(const Game& game) : game_(game) {}

  const Roster& roster() const { return roster_; }
  void keep(Roster roster);
  void keepParty(std::vector<ServerMon> party) { keep({std::move(party), roster_.storage}); }
  std::vector<ServerMon> readParty(const Value& entries) const;  // as results carry it, with each place in storage
  std::vector<ServerMon> readStorage(const Value& entries) const;

  int money() const;
  void keepMoney(int amount);
  int count(const std::string& item) const;
  Projected projected(const std::string& item) const;
  void keepItems(const std::vector<ServerItem>& counts);  // new ones go to the end of the bag
  void keepItem(const std::string& item, int amount) { keepItems({{item, amount}}); }

  void beginStory(const StoryState& story);  // of a welcome, whatever came before
  // Raises the failure for a story that is older than the one held.
  void advanceStory(const StoryState& story, std::string_view movedBackwards);
  void keepSafari(const SafariState& safari);

  std::optional<int> starterSpeciesId;  // none before the choice
  std::optional<LeagueState> league;
  std::optional<DaycareState> daycare;  // the save has no boarder online
  int64_t gameCornerRevision = 0;
  std::optional<PlayerLocation> location;  // the last that a result has brought since the welcome
  std::string presentedHeal;               // the operation of the last one that the player has read of

 private:
  const Game& game_;
  Roster roster_;
  int64_t storyRevision_ = 0;
};

}  // namespace kirvane::online
