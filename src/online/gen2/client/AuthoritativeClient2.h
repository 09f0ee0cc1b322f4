#pragma once
#include "online/gen2/client/FieldRequests.h"
#include "online/gen2/client/Fights.h"
#include "online/gen2/client/Heartbeat.h"
#include "online/gen2/client/HomeRecovery.h"
#include "online/gen2/client/Interactions.h"
#include "online/gen2/client/MovementPresentation.h"
#include "online/gen2/client/Presentation.h"
#include "online/gen2/client/PresentationClock.h"
#include "online/gen2/client/Projection.h"
#include "online/gen2/client/Steering.h"
#include "online/social/SocialLayer.h"
#include "online/wire/AuthoritativeNet.h"
#include "online/wire/Silence.h"
#include "services/diagnostics/ClientDiagnostics.h"

namespace kirvane::gen2::wire {

// The second generation's online session. It connects once, to a gateway on this machine, and the first thing that
// isn't as it should be ends it for good. It owns what the player has under way, hands each message to whoever awaits
// it, and then lets the game show what has come of it. No mod is ever handed any of this.
class AuthoritativeClient2 : public online::SocialAuthority {
 public:
  enum class State { idle, admitting, admitted, handoff, failed, closed };
  static constexpr const char* DEFAULT_ADDRESS = "127.0.0.1:7790";

  explicit AuthoritativeClient2(std::function<double()> now = monotonicSeconds) : pulse_(std::move(now)) {}
  ~AuthoritativeClient2();
  AuthoritativeClient2(const AuthoritativeClient2&) = delete;

  struct JoinRequest {
    std::string ticket;
    std::optional<std::string> address, zone, shard;
  };
  Result<void> connect(const JoinRequest& request);                         // waits for the gateway, 5 s at most
  void update(double seconds, Presentation& presentation);                  // once a frame, in real time
  void captureInput(const Input* input) { steering_.captureInput(input); }  // once a logic step; see Steering
  void close();

  State state() const { return state_; }
  bool isActive() const { return state_ == State::admitting || isAdmitted(); }
  bool isAdmitted() const override { return state_ == State::admitted; }
  bool isFailed() const { return state_ == State::failed; }
  void fail(const std::string& reason);
  const std::string& error() const { return error_; }
  std::optional<std::string> reportId();  // of the failure

  // For the classes of this folder, and for those that build requests.
  Protocol& protocol() { return protocol_; }
  ProfileOperations& operations() { return operations_; }
  Interactions& interactions() { return interactions_; }
  FieldRequests& field() { return field_; }
  Fights& fights() { return fights_; }
  HomeRecovery& recovery() { return recovery_; }
  Projection& projection() { return projection_; }
  PresentationClock& clock() { return clock_; }
  Heartbeat& heartbeat() { return heartbeat_; }
  const Welcome& welcome() const { return welcome_; }
  const Snapshot* snapshot() const;   // null before the first
  const Player* localPlayer() const;  // in it
  double time() const { return clock_.time(); }
  double renderTick() const { return clock_.renderTick(); }
  MovementPresentation& movement() { return movement_; }  // where the player sees themselves
  const std::shared_ptr<online::SocialLayer>& social() const { return social_; }

  void admit(const Welcome& welcome);
  // Of the request that is under way; raises the failure when there is none.
  std::string takeHandoffTarget(const char* unsolicited);
  void handOver(const Table& bundle);  // the player goes on in the separate 3D client

  // Something is under way that changes what the player has, or where they are. Then nothing else of that kind begins.
  bool isProfileChangePending() const;
  // The server has the player in a scene, a battle or a duel.
  bool isPresenting() const { return interactions_.open() || fights_.battle() || fights_.hasDuel(); }
  bool isWalkingFreely() const;

  // At once. False for nothing, and when it can't go out: then the session has failed.
  bool send(const std::optional<Table>& message);
  bool send(const std::function<std::optional<Table>()>& build);  // what that raises ends the session too
  bool requestRuntimeHandoff(const std::string& target);
  bool requestSocialSnapshot() override;
  bool sendFriendRequest(const std::string& name) override;
  std::optional<PlayerId> playerId() const override;

  void notify(const std::optional<Notice>& notice);
  void notifyInWorld(const std::string& text);
  const std::string& notice() const { return notice_; }  // the latest of all, for the screens
  std::optional<std::string> takeMenuNotice() { return std::exchange(menuNotice_, std::nullopt); }
  std::optional<std::string> takeWorldNotice() { return std::exchange(worldNotice_, std::nullopt); }

 private:
  void receive(Presentation& presentation);
  void presentMovement(double seconds, Presentation& presentation);
  void recoverFromHall();
  bool contained(const std::function<void()>& act);  // false when it has ended the session
  DiagnosticsReport::Context diagnosticContext() const;

  State state_ = State::idle;
  std::string error_;
  DiagnosticsTrail trail_;
  Welcome welcome_;
  std::string notice_;
  std::optional<std::string> menuNotice_, worldNotice_, handoffTarget_;

  online::Pulse pulse_;
  online::Silence silence_;
  online::AuthoritativeNet net_;
  Protocol protocol_;
  PresentationClock clock_;
  Heartbeat heartbeat_;
  ProfileOperations operations_;
  Interactions interactions_;
  FieldRequests field_;
  Fights fights_;
  HomeRecovery recovery_;
  Projection projection_{*this};
  Steering steering_{*this};
  MovementPresentation movement_;
  std::shared_ptr<online::SocialLayer> social_ = std::make_shared<online::SocialLayer>(*this);
};

}  // namespace kirvane::gen2::wire
