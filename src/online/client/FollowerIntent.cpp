/*
 * Keeps the mods' choice under a revision number and sends it until it has been answered for the
 * current route. syncModFollowerSelection raises the revision when the choice changes.
 * flushFollowerIntent pairs that revision with the route and sends if the pair is not yet
 * acknowledged. answered then clears the one request in flight.
 */
#include "online/client/FollowerIntent.h"

#include "hooks/Runtime.h"
#include "online/client/AuthoritativeClient.h"

namespace kirvane::online {

namespace {

constexpr double FOLLOWER_INTENT_INTERVAL = 1;

std::string followerRouteKey(const Snapshot& snapshot) {
  // The zero character keeps neighbouring parts apart: without it, "ab" and "c" would give the
  // same key as "a" and "bc".
  const std::string cut(1, '\0');
  return snapshot.world + cut + snapshot.zone + cut + snapshot.shard + cut + std::to_string(snapshot.routeEpoch);
}

Values noChoice(const Values&) {
  return {};
}

}  // namespace

FollowerIntent::Choice FollowerIntent::modsChoice() const {
  // Mods name the very record, so that they see no identity.
  const Value selected = Runtime::call("online.follower_selection"_n, noChoice, {})[0];
  // The save's party counts from 1 and the roster from 0, so both are read in step.
  const Table party = client_.game().save().table("party"_n);
  const auto& members = client_.holdings().roster().party;
  for (size_t at = 0; at < members.size(); at++)
    if (selected.kind() == Kind::table && party.get(static_cast<int>(at) + 1).is(selected))
      return {members[at].kirvaneId, members[at].species};
  return {};
}

void FollowerIntent::syncModFollowerSelection() {
  const bool isWanted = Runtime::wantsHook("online.follower_selection"_n);
  // When the hook goes away, one more pass replaces the last choice with an empty one.
  if (!isWanted && !modsChoose_) return;
  modsChoose_ = isWanted;
  const Choice choice = isWanted ? modsChoice() : Choice{};
  if (choice_ == choice) return;
  choice_ = choice;
  revision_++;
}

void FollowerIntent::flushFollowerIntent(double elapsed) {
  cooldown_ = std::max(0.0, cooldown_ - elapsed);
  const Snapshot* snapshot = client_.snapshot();
  if (!client_.isAdmitted() || !snapshot || !choice_ || inFlight_ || cooldown_ > 0) return;
  const Sent now{revision_, followerRouteKey(*snapshot)};
  if (acknowledged_ == now) return;
  client_.connection().send(outbound::followerSelect(choice_->kirvaneId));
  inFlight_ = now;
  cooldown_ = FOLLOWER_INTENT_INTERVAL;
}

void FollowerIntent::resetFollowerIntentRoute() {
  inFlight_.reset();
  acknowledged_.reset();
  cooldown_ = 0;
}

void FollowerIntent::answered(bool isRateLimited) {
  require(inFlight_.has_value(), "follower selection state is invalid");
  const Snapshot* snapshot = client_.snapshot();
  // An answer for a route since left doesn't count for the new one.
  if (!isRateLimited && snapshot && followerRouteKey(*snapshot) == inFlight_->route) acknowledged_ = inFlight_;
  inFlight_.reset();
}

}  // namespace kirvane::online
