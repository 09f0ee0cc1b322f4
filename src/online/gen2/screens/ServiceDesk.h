#pragma once
#include "base/Object.h"
#include "online/gen2/screens/ServiceHost.h"

namespace kirvane::gen2 {
class Dialogue;
}

namespace kirvane::gen2::wire {

// The option `authority` of a service's screen: the one kind of request that belongs there, and what has come of it.
// Its methods are for mods that put a screen of their own in the place of ours.
class ServiceDesk : public Object {
 public:
  // For "Gen2OnlineBoxMenu", "Gen2OnlineMartMenu", "Gen2OnlineCenterHeal" and "Gen2OnlineStarterChoice".
  ServiceDesk(Interaction::Kind service, std::weak_ptr<ServiceHost> host);
  static const ServiceDesk& of(const Table& screen);  // that it was opened with. Raises Error without one

  // Asks the server and shows the answer. While the server puts it off the player may ask again, or give it up. True
  // when it was done.
  bool settle(Dialogue& then, const Operation::What& what) const;

  // Without a revision it is meant for the profile as it is.
  std::optional<std::string> send(const Operation::What& what, std::optional<int64_t> expectedRevision = {}) const;
  std::optional<ProfileOperations::Status> status(const std::string& operationId = "") const;  // or else of the last
  std::string notice() const;
  void report(Dialogue& then) const;  // shows it

 private:
  std::weak_ptr<ServiceHost> host_;
  mutable std::string last_;
};

}  // namespace kirvane::gen2::wire
