#pragma once
#include "core/Game.h"
#include "online/client/Admission.h"
#include "online/client/Battles.h"
#include "online/client/Ceremony.h"
#include "online/client/Connection.h"
#include "online/client/Fence.h"
#include "online/client/FollowerIntent.h"
#include "online/client/Friends.h"
#include "online/client/Holdings.h"
#include "online/client/InputPacing.h"
#include "online/client/Offers.h"
#include "online/client/RenderClock.h"
#include "online/client/Requests.h"
#include "online/client/WorldSync.h"
#include "online/wire/Silence.h"
#include "services/diagnostics/ClientDiagnostics.h"
#include "ui/widgets/Sequence.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::online {

struct RuntimeHandoffBundle;

// The first generation's online session. It lets the player in, orders what happens in a step, and ends the session at
// the first thing that isn't as it should be; each subject has a class of its own beside this one, and each type of
// message a handler (Dispatch.h). The game owns one. Rooms before this one reach it as `Game::online()`, and mods not
// at all.
class AuthoritativeClient {
 public:
  enum class State { idle, admitting, admitted, handoff, failed, closed };

  explicit AuthoritativeClient(Game& game, std::function<double()> now = monotonicSeconds);
  ~AuthoritativeClient();
  AuthoritativeClient(const AuthoritativeClient&) = delete;

  // For the game. `connect` waits for the gateway and needs neither dataset nor save; the welcome comes with an update,
  // and replaces all screens by the world.
  Result<void> connect(const JoinRequest& request);
  void update(double seconds);      // before the screens
  void flushInput(double seconds);  // after them
  void close();

  State state() const { return state_; }
  bool isActive() const { return state_ == State::admitting || isAdmitted(); }
  bool isAdmitted() const { return state_ == State::admitted; }
  bool isFailed() const { return state_ == State::failed; }
  const std::string& error() const { return error_; }  // for the log alone
  // Whatever can't go on ends the session here: it is reported, logged, and never shown in words.
  void fail(const std::string& reason);
  std::optional<std::string> reportId();  // of the failure

  // For the classes of this room.
  Game& game() const { return game_; }
  Connection& connection() { return connection_; }
  AuthoritativeProtocol& protocol() { return connection_.protocol(); }
  Holdings& holdings() { return holdings_; }
  Fence& fence() { return fence_; }
  Offers& offers() { return offers_; }
  RenderClock& clock() { return clock_; }
  InputPacing& input() { return input_; }
  FollowerIntent& followerIntent() { return followerIntent_; }
  Admission& admission() { return admission_; }
  Friends& friends() { return friends_; }
  Battles& battles() { return battles_; }
  Ceremony& ceremony() { return ceremony_; }
  Requests& requests() { return requests_; }
  WorldSync& world() { return world_; }
  LocalPrediction& prediction() { return world_.prediction(); }

  PlayerId playerId() const { return playerId_; }
  const std::string& playerName() const { return playerName_; }
  const Snapshot* snapshot() const;        // null until the server has shown the player one
  const PlayerState* localPlayer() const;  // in it

  void welcomed(PlayerId playerId, const std::string& playerName);
  void handOver(const RuntimeHandoffBundle& bundle);  // to the separate 3D client
  void leftShard();                                   // for another, whose welcome is awaited

  // Sends what `build` makes. False when that is nothing, and when it can't: then the session has failed.
  bool send(const std::function<Table()>& build);
  // What follows comes one after the other, once the player has read what is up already. What no longer holds by then
  // isn't shown.
  using Holds = std::function<bool()>;
  // A text box with TextBox's options; an empty text shows none.
  void say(const std::string& text, const Holds& holds = {}, const Table& options = {});
  // Questions and screens that follow one another. They go no further once the session has ended, and what they raise
  // ends it.
  void play(Sequence::Body scene, const Holds& holds = {});
  // Such a scene for an offer of the server's, which is open from now on.
  void offer(const std::string& kind, const std::string& offerId, Sequence::Body scene);

 private:
  void handle(const Table& message);
  void sync(double seconds);
  void wait();
  void takeTurns();
  bool contained(const std::function<void()>& act);  // false when it has ended the session
  DiagnosticsReport::Context diagnosticContext() const;

  Game& game_;
  State state_ = State::idle;
  std::string error_;
  PlayerId playerId_ = 0;
  std::string playerName_;
  std::shared_ptr<AuthoritativeClient> itself_;  // for what may outlive the session
  DiagnosticsTrail trail_;

  struct Turn {
    std::function<void()> begin;
    Holds holds;
  };
  std::deque<Turn> turns_;
  Table box_;  // the last that was said

  Pulse pulse_;
  Silence silence_;
  Connection connection_;
  Holdings holdings_{game_};
  Fence fence_;
  Offers offers_;
  RenderClock clock_;
  InputPacing input_{*this};
  FollowerIntent followerIntent_{*this};
  Admission admission_{*this};
  Friends friends_{*this};
  Battles battles_{*this};
  Ceremony ceremony_{*this};
  Requests requests_{*this};
  WorldSync world_{*this};
};

}  // namespace kirvane::online
