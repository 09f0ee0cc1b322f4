#pragma once
#include <deque>
#include <memory>

#include "online/gen2/client/AuthoritativeClient2.h"
#include "online/gen2/client/Requests2.h"
#include "online/gen2/profile/ProfileView.h"
#include "online/gen2/world/OnlineWorld.h"

namespace kirvane::gen2 {

class Game2;

// What an online game shows, and who has the buttons meanwhile: the map, or one thing that stands over it. The server
// shows one at a time, once the player has read what is up already. The START menu gives way to it, as does a question.
class OnlineStage : public wire::Presentation {
 public:
  OnlineStage(Game2& game, wire::AuthoritativeClient2& client, const std::shared_ptr<wire::Requests2>& session,
              const wire::ProfileViews& profiles);
  ~OnlineStage();

  void step();               // a logic step of the game
  bool isMapInUse() const;   // by the player, with nothing over it
  void clear();              // down to the map
  void drawOverMap() const;  // the texts that stand on no stack, so that no mod can read them there

  void showPrologue() override;
  void showWorld(const wire::Snapshot& snapshot) override;
  bool canPresentStep(const wire::Snapshot& snapshot, Cell from, Direction direction) override;
  void openInteraction(const wire::Interaction& interaction) override;
  void endInteraction(int64_t interactionSeq) override;
  void showBattle(const wire::BattleState& battle) override;
  void endBattle(const std::string& encounterId, int64_t revision) override;
  void showSpectated(const wire::SpectatorState& duel) override;
  void endSpectated(const std::string& encounterId) override;
  void showFieldResult(const wire::FieldAction& asked, const wire::FieldResult& result,
                       const wire::FieldState& field) override;
  void showLoot(const wire::FieldLoot& loot) override;
  Asked askForDuel(const wire::DuelChallenge& challenge) override;
  void withdrawDuel(const std::string& challengeId) override;

 private:
  class Act;
  class Answer;
  class Speech;
  class Told;
  class Menu;
  class Question;
  class Fight;
  class Service;
  class Text;

  void namePlayer();
  void inTurn(std::function<void()> show);
  void takeTurns();
  void tell(const std::string& text);                              // an empty one only makes room
  void makeRoom();                                                 // raises when there is none
  Fight& fight(const std::string& encounterId, bool isSpectator);  // the open one, or a new one
  void endFight(const std::string& encounterId, const char* failure, const std::function<bool(const Fight&)>& mayEnd);
  void stepTop();  // whatever has the buttons
  void stepMap();
  template <class Kind>
  Kind* showing() const;

  Game2& game_;
  wire::AuthoritativeClient2& client_;
  const std::shared_ptr<wire::Requests2> session_;
  const wire::ProfileViews& profiles_;
  std::optional<wire::OnlineWorld> world_;
  std::shared_ptr<Act> act_;            // over the map
  std::shared_ptr<Question> question_;  // over that, or over the map
  std::deque<std::function<void()>> turns_;
};

}  // namespace kirvane::gen2
