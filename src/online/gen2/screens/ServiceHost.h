#pragma once
#include "online/gen2/client/ProfileOperations.h"

namespace kirvane::gen2::wire {

// What the screens that the server opens ask of the session. They hold it weakly and in C++ alone, and each gets only
// its own kind of request: see ServiceDesk.
class ServiceHost {
 public:
  virtual const Profile* profile() const = 0;  // that the player has now; null before the first
  // Gives the change's id, or nothing when it can't be asked for now. One that the server couldn't store is asked for
  // again by the same call.
  virtual std::optional<std::string> change(const Operation::What& what, int64_t expectedRevision) = 0;
  virtual std::optional<ProfileOperations::Status> changeStatus(const std::string& operationId) const = 0;
  virtual bool giveUpChange() = 0;         // one that the server has put off; false while another's answer is awaited
  virtual std::string notice() const = 0;  // the session's last word for the player

 protected:
  ~ServiceHost() = default;
};

// The same for a scene that the server tells.
class StoryHost {
 public:
  virtual std::optional<std::string> sendStoryCommand(
      const std::string& actionId) = 0;                               // nothing while one is under way
  virtual std::optional<StoryCommandResult> storyResult() const = 0;  // of the open scene

 protected:
  ~StoryHost() = default;
};

}  // namespace kirvane::gen2::wire
