#pragma once
#include "online/gen2/battle/BattleHost.h"
#include "online/gen2/client/AuthoritativeClient2.h"
#include "online/gen2/screens/ServiceHost.h"
#include "online/launch/RuntimeHandoffMenu.h"
#include "online/menus/NearbySession.h"

namespace kirvane::gen2::wire {

// What the player wants of the server, as the game and its screens ask for it. Whatever gives false or nothing hasn't
// gone out, and then nothing has happened; whoever asks tells the player. Answers come later, as the session's notices.
// Whoever owns the client owns this too, and screens hold it weakly.
class Requests2 : public StageAuthority,
                  public ServiceHost,
                  public StoryHost,
                  public BattleHost,
                  public online::NearbySession,
                  public online::HandoffAuthority {
 public:
  explicit Requests2(AuthoritativeClient2& client) : client_(client) {}
  Requests2(const Requests2&) = delete;

  // One of the nine changes of the profile, as the player saw it at that revision.
  std::optional<std::string> change(const Operation::What& what, int64_t expectedRevision) override;
  std::optional<std::string> sendStoryCommand(const std::string& actionId) override;
  bool closeInteraction(int64_t interactionSeq, const std::optional<std::string>& floor) override;
  // What the player can do on the map that they stand on; null while that isn't known.
  const FieldState* fieldHere() const;
  bool sendFieldIntent(const std::string& intentId);
  bool requestHomeRecovery();
  bool requestRuntimeHandoff(const std::string& target) override;

  bool sendBattleCommand(const std::string& encounterId, int64_t revision, const std::string& choiceId) override;
  bool closeBattle(const std::string& encounterId, int64_t revision) override;
  bool sendPvpChallenge(PlayerId target, const std::string& battleStyle) override;
  bool answerDuel(const std::string& challengeId, bool accepts, BattleStyle style) override;
  bool sendPvpSpectateJoin(const std::string& encounterId) override;
  bool sendPvpSpectateLeave(const std::string& encounterId) override;

  // Only duels can be watched: their ids are of another form than those of other fights.
  std::vector<Seen> playersInSight() const override;

  // What the session does and knows itself.
  online::SocialLayer* friends() { return client_.social().get(); }
  bool isAdmitted() const override { return client_.isAdmitted(); }
  bool isFailed() const override { return client_.isFailed(); }
  void fail(const std::string& reason) override { client_.fail(reason); }
  const std::string& playerName() const override { return client_.welcome().characterName; }
  const Profile* profile() const override;
  bool isProfileChangePending() const override { return client_.isProfileChangePending(); }
  bool giveUpChange() override;
  void captureInput(const Input* input) override { client_.captureInput(input); }
  std::string notice() const override { return client_.notice(); }
  std::optional<std::string> takeMenuNotice() override { return client_.takeMenuNotice(); }
  std::optional<std::string> takeWorldNotice() override { return client_.takeWorldNotice(); }
  bool prologueEnded() override { return isAdmitted() && client_.projection().prologueEnded(); }
  std::optional<ProfileOperations::Status> changeStatus(const std::string& operationId) const override {
    return client_.operations().status(operationId);
  }
  std::optional<StoryCommandResult> storyResult() const override { return client_.interactions().commandResult(); }

 private:
  const Player* playerInWorld() const;  // null while the server has them elsewhere
  bool isFree() const;                  // nothing is open, and no field work is under way or still to be shown
  bool isStandingFree() const;          // that, between two steps

  AuthoritativeClient2& client_;
};

}  // namespace kirvane::gen2::wire
