#pragma once
#include "link/battle/LinkBattle.h"
#include "link/battle/Spectator.h"
#include "link/screens/LinkPage.h"
#include "link/screens/TournamentMessage.h"

namespace kirvane {

// A knockout tournament through the relay, which keeps the bracket and plays it one match at a time. Two fight over the
// tournament's own connection while all others watch. The screen follows what the relay announces, one message at a
// time, each in the stage that the last one left. Its face also has `code`, `roster`, `spectatorRoster`, `bracket` and
// `champion`.
class Tournament : public LinkPage {
 public:
  static constexpr const char* MUSIC = "Music_ValdraPlateau";
  explicit Tournament(Game& game);
  static void newJoinOnline(Game& game, const std::string& code);  // pushes the screen, and skips its menu

  void enter(const Values&) override;
  void exit() override;
  void update(double) override;

 private:
  // A row of the rules screen, but for the last, which says whether the creator plays.
  struct Setting {
    const char* label;
    std::optional<int> TournamentRules::*value;
    std::vector<LevelRule> steps;
    std::string (*shown)(LevelRule);
  };
  static const std::vector<Setting>& settingRows();
  static std::string levelLabel(LevelRule level) { return level ? std::to_string(*level) : "ANY"; }

  void readButtons();
  void stepSettings();
  void startHosting();
  void startJoining(const std::string& code);
  void enrol(LinkRole role, Table request);

  void handleMessage(const TournamentMessage& message);
  void showRosters(const Table& players, const Table& spectators);
  void refuse(const TournamentMessage& refusal, bool asCreator);
  void enterMatch(const TournamentMessage& announcement);
  void beginMatchBattle();
  void fight(const PartyMessage& theirs);
  void noteWatchedParty(const SpectateMessage& copy);
  template <class Battle>
  void run(const Result<Held<Battle>>& battle, const char* stage, const std::string& otherwise);
  void leaveBattle();

  bool isCreator() const { return hasSession() && net()->getRole() == LinkRole::host; }
  bool battleRuns() const { return !get("activeBattle"_n).absent(); }
  bool mayStart() const { return isCreator() && roster().length() >= 2; }
  Table roster() const { return Table(get("roster"_n)); }
  Bracket bracket() const { return Bracket(get("bracket"_n)); }
  void drawStage() override;
  void drawSettings() const;
  void drawWaitingList() const;

  TournamentRules settings_;
  bool participating_ = true, started_ = false;
  CodeEntry codeEntry_;
  std::optional<LinkBattleOptions> pendingBattleOpts_;  // each from the announcement of a match on
  std::optional<SpectatorOptions> spectate_;
};

}  // namespace kirvane
