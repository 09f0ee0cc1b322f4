/*
 * Asks the server to bring the player home, with one operation at a time. ask serves the player
 * and drive the automatic case; both work on the same pending operation, and take settles it or
 * marks it for a repeat under its old id. Settled ids are kept, so an answer that comes again is
 * dropped.
 */
#include "online/gen2/client/HomeRecovery.h"

#include "online/gen2/client/BackOff.h"
#include "online/gen2/protocol/Outbound.h"

namespace kirvane::gen2::wire {

namespace {

using Outcome = HomeRecoveryResult::Reason;

constexpr int MOST_REISSUES = 4;

}  // namespace

Table HomeRecovery::send(const std::string& operationId) {
  pending_ = Pending{operationId};
  return outbound::homeRecovery(operationId);
}

std::optional<Table> HomeRecovery::ask(double time) {
  if (!pending_) {
    if (automatic_) return std::nullopt;
    return send(nextOperationId());
  }
  if (!pending_->retryable) return std::nullopt;
  if (automatic_) {
    if (!automatic_->retryAt || time < *automatic_->retryAt) return std::nullopt;
    automatic_->retryAt.reset();
  }
  // Copied because send replaces the pending operation that holds the id.
  return send(std::string(pending_->operationId));
}

std::optional<Notice> HomeRecovery::take(const Value& message, double time) {
  const HomeRecoveryResult result = readHomeRecovery(message);
  if (answered_.has(result.operationId)) return std::nullopt;
  require(pending_.has_value(), "unsolicited Gen 2 home recovery state");
  require(result.operationId == pending_->operationId, "Gen 2 home recovery response changed its operation");
  const auto place = automatic_ ? Notice::Place::anywhere : Notice::Place::menu;  // nobody reads what they never asked
  if (result.reason == Outcome::backendUnavailable) {
    pending_->retryable = true;
    if (automatic_) automatic_->retryAt = time + backOff(++automatic_->retries);
    return Notice{place, "Teleport is still being checked. Please try again."};
  }
  pending_.reset();
  answered_.add(result.operationId);
  const bool applied = result.reason == Outcome::applied;
  if (automatic_) {
    automatic_->retryAt.reset();
    // Refusals are counted across new operations: the first four each lead to another try after a
    // wait, the fifth raises Error. A rejection by the backend raises it at once.
    const bool mayAskAnew = result.reason != Outcome::backendRejected && ++automatic_->reissues <= MOST_REISSUES;
    require(applied || mayAskAnew, "Quenvik Gen 2 home recovery requires a fresh connection.");
    if (!applied) automatic_->retryAt = time + backOff(automatic_->reissues);
  }
  if (applied) return Notice{Notice::Place::menu, "Returned safely to FERNWICK TOWN!"};
  return Notice{place, "Teleport is not possible now."};
}

void HomeRecovery::giveUpWhatWasPutOff() {
  if (!pending_ || !pending_->retryable || automatic_) return;
  answered_.add(pending_->operationId);
  pending_.reset();
}

std::optional<Table> HomeRecovery::begin(int reissues) {
  // ask starts nothing new while the automatic state stands, so that is cleared first and set
  // again with the count handed over. The time of 0 is never read on this path.
  automatic_.reset();
  const auto message = ask(0);
  automatic_ = Automatic{.reissues = reissues};
  return message;
}

std::optional<Table> HomeRecovery::drive(double time, bool isOut, bool isStranded) {
  // An operation under way keeps the automatic state, so its answer is still handled as one that
  // nobody asked for by hand.
  if (automatic_ && !pending_ && isOut) automatic_.reset();
  if (!isStranded) return std::nullopt;
  if (!automatic_) return pending_ ? std::nullopt : begin(0);
  if (pending_) return ask(time);
  // Once applied, the player is on the way out.
  const bool isDue = automatic_->retryAt && time >= *automatic_->retryAt;
  return isDue ? begin(automatic_->reissues) : std::nullopt;
}

}  // namespace kirvane::gen2::wire
