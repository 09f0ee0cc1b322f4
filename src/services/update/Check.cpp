/*
 * Fetches a repository's release list and compares it with the running version. start opens the
 * fetch; each call of state pumps it until an answer is there, stores the outcome in newer_ and
 * failed_ and drops the fetch, so later calls report from those two.
 */
#include "services/update/Check.h"

#include "base/Logger.h"
#include "base/text/PercentEncoded.h"
#include "host/net/Addresses.h"

namespace kirvane {

std::unique_ptr<Check> Check::ofGame() {
  const std::string repository = Addresses::current().releaseRepository;
  return repository.empty() ? nullptr : std::make_unique<Check>(repository);
}

void Check::start(bool force) {
  // One fetch at a time: a second start is ignored while one runs, even a forced one.
  if (fetch_) return;
  fetch_.emplace(repository_, "", force);
  fetch_->pump();
}

Check::State Check::state() {
  if (fetch_) {
    const ReleaseFetch::Answer* answer = fetch_->pump();
    if (!answer) return {Status::checking};
    // A stale list counts as a failure but is still compared below. A newer release found in it,
    // or kept from an earlier check, is reported ahead of the error.
    failed_ = !*answer || (*answer)->stale;
    if (*answer) {
      const ModUpdate::Status found = ModUpdate::statusFor(running_, (*answer)->list);
      newer_ = found.verdict == ModUpdate::Status::available ? found.best : std::nullopt;
    } else {
      Logger::warn("update check failed: %s", answer->message());
    }
    fetch_.reset();
  }
  if (newer_) return {Status::needsFull, newer_->version};
  return {failed_ ? Status::error : Status::idle};
}

// The page is ours to name: no address of an answer is ever opened.
std::optional<Check::Offer> Check::fullUpdateAction() const {
  if (!newer_) return std::nullopt;
  return Offer{"Get v" + newer_->version, releaseUrl() + "/tag/" + percentEncoded(newer_->tag)};
}

std::string Check::releaseUrl() const {
  return "https://" + Addresses::current().githubWeb + "/" + repository_ + "/releases";
}

}  // namespace kirvane
