#pragma once
#include "online/gen2/client/BackOff.h"
#include "online/gen2/protocol/Interaction.h"
#include "online/gen2/protocol/Profile.h"

namespace kirvane::gen2::wire {

// What the server has opened for the player: a sign, a counter, a scene of the story. It is open until the server puts
// the player back into the world, which it does when it is asked to. The messages that are given are for the caller to
// send; nothing is given for what can't be asked for now.
class Interactions {
 public:
  struct Open : Interaction {
    bool presented = false, closeSent = false;
  };
  const Open* open() const { return open_ ? &*open_ : nullptr; }
  const Open* open(Interaction::Kind kind) const { return open_ && open_->kind == kind ? &*open_ : nullptr; }
  // The same, once the player sees it and for as long as it isn't being closed.
  const Open* inUse(Interaction::Kind kind) const;

  void begin(Interaction interaction);
  void presented() { open_->presented = true; }
  void ended();

  // With a floor only for a lift. The server may be busy: then the same goes out again after a while.
  std::optional<Table> close(int64_t interactionSeq, const std::optional<std::string>& floor = {});
  void closeRefused(double time);
  std::optional<Table> closeAgain(double time);

  // One of a scene's actions. The server decides each scene once.
  struct Asked {
    std::string operationId;
    Table message;
  };
  std::optional<Asked> command(const std::string& actionId);
  void takeCommandResult(const Value& message, const Profile* profile);
  bool isCommandPending() const { return command_.has_value(); }
  const std::optional<StoryCommandResult>& commandResult() const { return result_; }
  bool isStoryReleased() const;  // the scene has been decided, and may be closed

 private:
  struct Closing {
    std::optional<std::string> floor;
    Retry retry;
  };
  struct Command {
    StoryCommand asked;
    bool retryable = false;
  };

  std::optional<Open> open_;
  Closing closing_;
  std::optional<Command> command_;
  std::string decided_;                       // the last command's operation
  std::optional<StoryCommandResult> result_;  // of the open scene, once it has been decided
};

}  // namespace kirvane::gen2::wire
