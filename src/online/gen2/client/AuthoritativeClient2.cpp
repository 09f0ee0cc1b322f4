/*
 * Runs an online session from joining to its end. connect() sends the hello and moves idle to
 * admitting; from then on update() drives it: it takes in messages, watches for silence until
 * admit() has been called, and after that sends what is due and presents movement and world. Work
 * that may raise goes through contained(), which turns an exception into fail(). state_ decides
 * what may still run, and error_ keeps the reason for a failure.
 */
#include "online/gen2/client/AuthoritativeClient2.h"

#include "base/Logger.h"
#include "host/net/Endpoint.h"
#include "online/client/FailureText.h"
#include "online/gen2/client/Inbound.h"
#include "online/gen2/protocol/AgreedNames.h"
#include "online/gen2/protocol/Outbound.h"
#include "online/launch/RuntimeHandoff.h"

namespace kirvane::gen2::wire {

namespace {

// What the diagnostics call each message, of those that they count.
constexpr std::pair<std::string_view, const char*> OBSERVED[] = {{"welcome", "admitted"},
                                                                 {"snapshot", "map"},
                                                                 {"runtime_handoff_ready", "handoff"},
                                                                 {"battle_state", "battle"},
                                                                 {"pvp_spectate_state", "battle"},
                                                                 {"error", "error"}};
// Indexed by State, so the order must follow that enum.
constexpr const char* STATE_NAMES[] = {"idle", "admitting", "admitted", "handoff", "failed", "closed"};

// The wire isn't encrypted, so only a gateway on this machine may have the ticket.
bool isOnThisMachine(std::string_view address) {
  const Endpoint gateway = Endpoint::parse(address, 0);
  // The last colon splits off the port: "[::1]:7790" leaves "[::1]". Without a colon rfind() gives
  // npos, and min() then takes the whole address.
  const std::string host = lowerCase(address.substr(0, std::min(address.rfind(':'), address.size())));
  return gateway.port >= 1 && gateway.port <= UINT16_MAX &&
         (host == "127.0.0.1" || host == "localhost" || host == "[::1]");
}

bool hasWonLeague(const std::optional<Profile>& profile) {
  // Dereferences profile, so the return below tests that first.
  const auto isSet = [&](std::string_view flag) { return profile->story.flags.contains(std::string(flag)); };
  return profile && isSet(agreed::LEAGUE_WON) && (isSet(agreed::CEREMONY_OVER) || isSet(agreed::CEREMONY_CALL_DUE));
}

Table helloFor(const AuthoritativeClient2::JoinRequest& request) try {
  return outbound::joinTicketHello(request.ticket, request.zone, request.shard);
} catch (const Error&) {
  throw Error("Quenvik Gen 2 join ticket or route is invalid.");
}

}  // namespace

AuthoritativeClient2::~AuthoritativeClient2() {
  // Others may hold the layer through social() and outlive this client, to which it was given a
  // reference.
  social_->authorityEnded();
}

Result<void> AuthoritativeClient2::connect(const JoinRequest& request) {
  // Stands outside contained(), so a second call raises to its caller and doesn't end the running
  // session.
  require(state_ == State::idle, "Gen 2 authority client already started");
  ClientDiagnostics::shared().observe(trail_, "connect");
  const bool hasGone = contained([&] {
    const Table hello = helloFor(request);
    const std::string address = request.address.value_or(DEFAULT_ADDRESS);
    require(isOnThisMachine(address), "Quenvik Gen 2 authority must use the local secure gateway.");
    require(net_.connect(address) && net_.send(hello) && net_.flushAdmission(),
            net_.error().value_or("Quenvik Gen 2 server is unavailable."));
  });
  if (!hasGone) return Failure{error_};
  state_ = State::admitting;
  return {};
}

void AuthoritativeClient2::update(double seconds, Presentation& presentation) {
  if (!isActive()) return;
  clock_.elapse(seconds);
  contained([&] {
    receive(presentation);
    if (!isActive()) return;
    const double realSeconds = pulse_.beat();
    // Until admission only the silence watch runs, on the pulse's time and not on the seconds
    // passed in.
    if (!isAdmitted()) return silence_.pass(realSeconds, net_.hasHeard(), false);
    fights_.elapse(realSeconds);
    send(heartbeat_.beat(seconds));
    clock_.advance(seconds);
    presentMovement(seconds, presentation);
    projection_.project(presentation, true);
    send(interactions_.closeAgain(time()));
    send(fights_.closeAgain(protocol(), time()));
    recoverFromHall();
  });
}

// A slow line hands over in one piece what the server has told bit by bit. All the same, each message meets a game that
// shows what came before it; only of snapshots the last is enough.
void AuthoritativeClient2::receive(Presentation& presentation) {
  net_.update();
  // Raised only after the loop, so messages that are already in still count. If one of them ends
  // the session, as a hand-over does, this is never raised.
  const auto closedWhy = net_.error();
  for (const Table& message : net_.poll()) {
    const std::string type = message.get("type"_n).text();
    const auto observed = std::ranges::find(OBSERVED, type, &std::pair<std::string_view, const char*>::first);
    const auto observe = [&] {
      if (observed != std::end(OBSERVED))
        ClientDiagnostics::shared().observe(trail_, observed->second, diagnosticContext().zone);
    };
    // Of snapshot, snapshot, battle_state, only the last has a projection before it, which shows
    // the second snapshot. A closing run of snapshots is left to the projection in update().
    if (isAdmitted() && type != "snapshot") projection_.project(presentation, false);
    if (type == "error") observe();  // it raises
    handleMessage(*this, message);
    observe();
    if (!isActive()) return;
  }
  require(!closedWhy, closedWhy.value_or(""));  // after its last words
}

bool AuthoritativeClient2::isWalkingFreely() const {
  const Player* player = localPlayer();
  return isAdmitted() && !isPresenting() && !isProfileChangePending() && !field_.isBusy() &&
         !(player && player->mode == Player::Mode::battle);
}

void AuthoritativeClient2::presentMovement(double seconds, Presentation& presentation) {
  // isWalkingFreely() doesn't fail for a missing player, hence the first test. A player also
  // implies a snapshot, which is dereferenced below.
  if (!localPlayer() || !isWalkingFreely()) return movement_.reset();
  movement_.update({*snapshot(), *localPlayer(), renderTick(), steering_.presentedDirection()}, seconds,
                   [&](Cell from, Direction direction) {
                     return clock_.isFresh() && presentation.canPresentStep(*snapshot(), from, direction);
                   });
}

// After the league's ceremony nothing else leads out of its hall.
void AuthoritativeClient2::recoverFromHall() {
  const Player* player = localPlayer();
  if (!player || player->mode != Player::Mode::world || player->movement) return;
  const bool inHall = player->zoneId == agreed::HALL_OF_FAME;
  // Spelled out because isProfileChangePending() also counts recovery_, which would then be held
  // up by its own request.
  const bool isBusy = isPresenting() || interactions_.isCommandPending() || field_.isBusy() ||
                      operations_.isPending() || handoffTarget_;
  send(recovery_.drive(time(), !inHall, inHall && !isBusy && hasWonLeague(operations_.profile())));
}

void AuthoritativeClient2::close() {
  // The farewell has to be flushed before the connection closes. A failed session keeps its state,
  // so its error stays visible.
  if (isAdmitted() && net_.send(outbound::sessionClose())) net_.flushTx();
  net_.close();
  if (!isFailed()) state_ = State::closed;
  social_->authorityEnded();
}

void AuthoritativeClient2::fail(const std::string& reason) {
  // The first reason stands: a later failure changes nothing, nor does one after close().
  if (isFailed() || state_ == State::closed) return;
  error_ = reason;
  // Comes after error_ is set and before state_ changes, since the report reads both: a session
  // that breaks while admitted is reported as "admitted", not "failed".
  reportId();
  state_ = State::failed;
  online::logFailure("Quenvik Gen 2 authority failed: %s", "QUENVIK_GEN2_ERROR_LOG", reason);
  net_.close();
}

std::optional<std::string> AuthoritativeClient2::reportId() {
  return ClientDiagnostics::shared().failure(
      trail_, {"orvo", STATE_NAMES[static_cast<size_t>(state_)], error_, diagnosticContext(), ""});
}

DiagnosticsReport::Context AuthoritativeClient2::diagnosticContext() const {
  const Player* player = localPlayer();
  const auto& profile = operations_.profile();
  constexpr const char* MODES[] = {"world", "dialog", "battle"};  // as the diagnostics call each Player::Mode
  // The welcome's starter counts only once a welcome has given a player id, and only while there
  // is no profile.
  const auto welcomed = playerId() ? std::optional(welcome_.starter.required()) : std::nullopt;
  return {snapshot() ? snapshot()->zone : welcome_.zoneId,
          player ? MODES[static_cast<size_t>(player->mode)] : "loading",
          profile ? std::optional(static_cast<int>(profile->party.size())) : std::nullopt,
          profile ? profile->starter.required() : welcomed};
}

bool AuthoritativeClient2::contained(const std::function<void()>& act) {
  try {
    act();
    // A nested contained() swallows its exception, so act() can return normally although the
    // session has failed inside it.
    return !isFailed();
  } catch (const std::exception& failure) {
    fail(failure.what());
    return false;
  }
}

void AuthoritativeClient2::admit(const Welcome& welcome) {
  welcome_ = welcome;
  projection_.begin(welcome.starter.required());
  // Set last, so if begin() raises, the client was never admitted.
  state_ = State::admitted;
}

std::string AuthoritativeClient2::takeHandoffTarget(const char* unsolicited) {
  require(handoffTarget_.has_value(), unsolicited);
  return *std::exchange(handoffTarget_, std::nullopt);
}

void AuthoritativeClient2::handOver(const Table& bundle) {
  // Checked before anything changes, so a bad bundle raises while the connection is still open and
  // ends the session by way of contained().
  const auto checked =
      online::RuntimeHandoff::bundle("Gen 2 runtime handoff bundle does not match its request")(bundle);
  state_ = State::handoff;
  net_.close();
  const auto launched = online::RuntimeHandoff::launchUe(checked);
  if (launched) return;  // the game ends
  state_ = State::failed;
  error_ = launched.message();
  Logger::error("Quenvik Gen 2 runtime handoff failed: %s", online::boundedFailure(error_));
}

const Snapshot* AuthoritativeClient2::snapshot() const {
  const auto& snapshot = protocol_.snapshot();
  return snapshot ? &*snapshot : nullptr;
}

const Player* AuthoritativeClient2::localPlayer() const {
  return snapshot() ? snapshot()->player(welcome_.playerId) : nullptr;
}

std::optional<PlayerId> AuthoritativeClient2::playerId() const {
  return welcome_.playerId ? std::optional(welcome_.playerId) : std::nullopt;
}

bool AuthoritativeClient2::isProfileChangePending() const {
  return operations_.isPending() || handoffTarget_ || recovery_.isPending();
}

bool AuthoritativeClient2::send(const std::optional<Table>& message) {
  return message && contained([&] {
           require(net_.send(*message) && net_.flushTx(),
                   net_.error().value_or("Quenvik Gen 2 server is unavailable."));
         });
}

bool AuthoritativeClient2::send(const std::function<std::optional<Table>()>& build) {
  std::optional<Table> message;
  // The message is built in one contained() and sent in another. If build() raises, the session
  // fails and nothing goes out; if it returns nothing, the result is false and the session lives
  // on.
  return isAdmitted() && contained([&] { message = build(); }) && send(message);
}

bool AuthoritativeClient2::requestRuntimeHandoff(const std::string& target) {
  if (isProfileChangePending() || !send([&] { return outbound::runtimeHandoff(target); })) return false;
  // Noted only once the request is out, so a failed send leaves no target. Until
  // takeHandoffTarget() clears it, isProfileChangePending() holds.
  handoffTarget_ = target;
  return true;
}

bool AuthoritativeClient2::requestSocialSnapshot() {
  return send([] { return outbound::socialSnapshot(); });
}

bool AuthoritativeClient2::sendFriendRequest(const std::string& name) try {
  // The message is built outside contained(), so an Error over the name gives false and the
  // session goes on, unlike with the send() that takes a builder.
  return isAdmitted() && send(outbound::socialFriendRequest(name));
} catch (const Error&) {
  return false;
}

void AuthoritativeClient2::notify(const std::optional<Notice>& notice) {
  if (!notice) return;
  notice_ = notice->text;
  // A menu notice is kept twice: notice_ gives way to the next of any kind, while this one waits
  // for takeMenuNotice() or a newer menu notice.
  if (notice->place == Notice::Place::menu) menuNotice_ = notice->text;
}

void AuthoritativeClient2::notifyInWorld(const std::string& text) {
  notice_ = text;
  worldNotice_ = text;
}

}  // namespace kirvane::gen2::wire
