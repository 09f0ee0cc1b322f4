/*
 * Drives one online session as a state machine that the game steps. update() takes in messages,
 * notices a closed connection, watches for silence and then brings world and waiting screens up to
 * date; flushInput() sends the input once the screens have run. Errors raised on the way pass
 * through contained() into fail(), which ends the session. Texts and scenes wait in turns_, a
 * queue that takeTurns() works off while no box or reading is in the way.
 */
#include "online/client/AuthoritativeClient.h"

#include "base/Tables.h"
#include "core/StateStack.h"
#include "online/client/Dispatch.h"
#include "online/client/FailureText.h"
#include "online/launch/RuntimeHandoff.h"
#include "online/menus/Reading.h"
#include "ui/widgets/ScrolledByHand.h"

namespace kirvane::online {

namespace {

// What the diagnostics call each message, of those that they count.
constexpr std::pair<std::string_view, const char*> OBSERVED[] = {{"welcome", "admitted"},
                                                                 {"snapshot", "map"},
                                                                 {"snapshot_delta", "map"},
                                                                 {"shard_handoff", "handoff"},
                                                                 {"runtime_handoff_ready", "handoff"},
                                                                 {"battle_state", "battle"},
                                                                 {"pvp_spectate_state", "battle"},
                                                                 {"error", "error"}};
// In the order of State, whose value is the index: State::admitted is 2 and gives "admitted".
constexpr const char* STATE_NAMES[] = {"idle", "admitting", "admitted", "handoff", "failed", "closed"};

}  // namespace

// itself_ owns nothing, as its deleter does nothing. It is there to give out weak pointers, which
// expire with this object, so a scene that outlives the client can tell.
AuthoritativeClient::AuthoritativeClient(Game& game, std::function<double()> now)
    : game_(game), itself_(this, [](auto*) {}), pulse_(std::move(now)) {
  game_.setOnline(&requests_);
}

AuthoritativeClient::~AuthoritativeClient() {
  game_.setOnline(nullptr);
}

Result<void> AuthoritativeClient::connect(const JoinRequest& request) {
  ClientDiagnostics::shared().observe(trail_, "connect");
  try {
    connection_.join(request);
  } catch (const Error& failure) {
    connection_.close();
    error_ = failure.what();
    reportId();
    state_ = State::failed;
    return Failure{error_};
  }
  state_ = State::admitting;
  return {};
}

void AuthoritativeClient::update(double seconds) {
  if (isFailed() || state_ == State::closed) return;
  input_.beginStep();
  prediction().elapse(seconds);
  if (!contained([&] { connection_.receive([&](const Table& message) { handle(message); }); })) return;
  // Asked after the messages, so what came in before the end is still handled. A handler that
  // closes the connection on purpose, by way of handOver(), has left the active states by now and
  // isn't taken for a failure.
  if (isActive() && connection_.closed()) return fail(connection_.closedWhy());
  contained([&] {
    wait();
    sync(seconds);
  });
}

void AuthoritativeClient::wait() {
  // Beats in each call, even an inactive one, and goes by the clock given to the constructor, not
  // by the step's `seconds`.
  const double seconds = pulse_.beat();
  if (!isActive()) return;
  const bool isLeavingShard = fence_.location && fence_.location->handoffPending;
  // Between leaving a shard and the next welcome no ping goes out, and silence_ is told so.
  const bool isPinged = isAdmitted() && !isLeavingShard;
  silence_.pass(seconds, connection_.hasHeard(), isPinged);
  battles_.elapse(seconds);
  if (isPinged) input_.ping(seconds);
}

void AuthoritativeClient::handle(const Table& message) {
  const std::string type = message.get("type"_n).text();
  const auto observed = std::ranges::find(OBSERVED, type, &std::pair<std::string_view, const char*>::first);
  const auto observe = [&] {
    if (observed != std::end(OBSERVED))
      ClientDiagnostics::shared().observe(trail_, observed->second, diagnosticContext().zone);
  };
  if (type == "error") observe();  // it raises
  handleMessage(*this, message);
  // After the handler, so the zone on record is the one to which the message has led.
  observe();
}

void AuthoritativeClient::sync(double seconds) {
  takeTurns();
  // Asked after the turns, because a scene begun there can end the session. Once admitted there is
  // a snapshot, which the clock needs.
  if (isAdmitted()) {
    clock_.advance(seconds, *snapshot());
    world_.syncWorld();
  }
  followerIntent_.syncModFollowerSelection();
  followerIntent_.flushFollowerIntent(seconds);
}

void AuthoritativeClient::flushInput(double seconds) {
  if (isAdmitted()) contained([&] { input_.flushInput(seconds); });
}

// True says only that nothing was raised. `act` may still have changed the state, so update() asks
// for that again.
bool AuthoritativeClient::contained(const std::function<void()>& act) {
  try {
    act();
    return true;
  } catch (const std::exception& failure) {
    fail(failure.what());
    return false;
  }
}

void AuthoritativeClient::fail(const std::string& reason) {
  error_ = reason;
  // Reported while state_ is still the old one, so the diagnostics name the state in which it went
  // wrong, such as "admitted".
  reportId();
  state_ = State::failed;
  logFailure("Quenvik Gen-1 authority failed: %s", "QUENVIK_GEN1_ERROR_LOG", reason);
  connection_.close();
}

std::optional<std::string> AuthoritativeClient::reportId() {
  return ClientDiagnostics::shared().failure(
      trail_, {"oxa", STATE_NAMES[static_cast<size_t>(state_)], error_, diagnosticContext(), ""});
}

DiagnosticsReport::Context AuthoritativeClient::diagnosticContext() const {
  const PlayerState* player = localPlayer();
  const char* mode = !player ? "loading" : player->mode == PlayerState::Mode::world ? "world" : "encounter";
  // The player id is 0 until the first welcome. Up to then party size and starter are left out,
  // since an empty party would look like a known one.
  const auto ifLetIn = [this](auto known) { return playerId_ ? std::optional(known) : std::nullopt; };
  return {snapshot() ? snapshot()->zone : connection_.zone(), mode,
          ifLetIn(static_cast<int>(holdings_.roster().party.size())), ifLetIn(!holdings_.starterSpeciesId)};
}

void AuthoritativeClient::close() {
  connection_.close();
  state_ = State::closed;
  world_.leave();
  followerIntent_.resetFollowerIntentRoute();
}

// Needs an accepted snapshot, from which the clock starts. Offers, turns, ceremony and battles
// from before are dropped, so nothing left over runs on in the new admission.
void AuthoritativeClient::welcomed(PlayerId playerId, const std::string& playerName) {
  playerId_ = playerId;
  playerName_ = playerName;
  state_ = State::admitted;
  fence_.welcomed();
  offers_.withdrawAll();
  turns_.clear();
  ceremony_.breakOff();
  battles_.forget();
  clock_.start(*snapshot(), playerId_);
  world_.restart();
  followerIntent_.resetFollowerIntentRoute();
}

void AuthoritativeClient::handOver(const RuntimeHandoffBundle& bundle) {
  state_ = State::handoff;
  connection_.close();
  const auto launched = RuntimeHandoff::launchUe(bundle);
  if (launched) return;  // the game ends
  state_ = State::failed;
  error_ = launched.message();
  // say() takes the turn itself, which matters here: after a failure update() returns before it
  // reaches the queue.
  say("Could not start\nQuenvik UE.");
}

// The connection's user stays active but unadmitted, so neither input nor pings are sent until the
// next welcome. expectTakeover() lets that one come without a bootstrap.
void AuthoritativeClient::leftShard() {
  state_ = State::admitting;
  admission_.expectTakeover();
  input_.restart();
  world_.restart();
  followerIntent_.resetFollowerIntentRoute();
}

const Snapshot* AuthoritativeClient::snapshot() const {
  const auto& snapshot = connection_.protocol().snapshot();
  return snapshot ? &*snapshot : nullptr;
}

const PlayerState* AuthoritativeClient::localPlayer() const {
  return snapshot() ? snapshot()->player(playerId_) : nullptr;
}

// Building happens inside contained() too, so a message that can't be made ends the session just
// like one that can't be sent.
bool AuthoritativeClient::send(const std::function<Table()>& build) {
  bool isSent = false;
  contained([&] {
    const Table message = build();
    if (message.absent()) return;
    connection_.send(message);
    fence_.answered.forget(message.get("operation_id"_n).text());  // an offer's, if it has come again
    isSent = true;
  });
  return isSent;
}

void AuthoritativeClient::say(const std::string& text, const Holds& holds, const Table& options) {
  // box_ is set only when the turn begins. From then on takeTurns() holds back the rest for as
  // long as that box is on the stack.
  const auto show = [=, this] { box_ = TextBox::show(game_, scrolledByHand(text), {}, options).face(); };
  if (!text.empty()) turns_.push_back({show, holds});
  takeTurns();
}

void AuthoritativeClient::play(Sequence::Body scene, const Holds& holds) {
  const std::weak_ptr<AuthoritativeClient> client = itself_;
  // Does for a scene what the member contained() does for a step, but goes by the weak pointer,
  // since the scene may outlast the client.
  const auto contained = [client, scene = std::move(scene)](Sequence& then) {
    try {
      scene(then);
    } catch (const std::exception& failure) {
      if (const auto lasting = client.lock()) lasting->fail(failure.what());
    }
  };
  const auto isWanted = [client] {
    const auto lasting = client.lock();
    return lasting && lasting->isAdmitted();
  };
  turns_.push_back({[=, this] { Sequence::run(game_, contained, isWanted); }, holds});
  takeTurns();
}

void AuthoritativeClient::offer(const std::string& kind, const std::string& offerId, Sequence::Body scene) {
  offers_.open(kind, offerId);
  // The scene is skipped if idOf() names another offer of this kind when its turn comes: with 7
  // waiting and 8 open by then, 7 isn't shown.
  play(std::move(scene), [=, this] { return offers_.idOf(kind) == offerId; });
}

void AuthoritativeClient::takeTurns() {
  StateStack& stack = game_.stack();
  while (!turns_.empty() && !isListed(stack.states(), box_) && !isReading(stack)) {
    // Taken off the queue before it begins, because a turn may call say() or play() and so come
    // back here. One that no longer holds is dropped, and the next is tried at once.
    const Turn next = std::move(turns_.front());
    turns_.pop_front();
    if (!next.holds || next.holds()) next.begin();
  }
}

}  // namespace kirvane::online
