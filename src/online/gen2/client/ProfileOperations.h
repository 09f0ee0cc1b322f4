#pragma once
#include "online/gen2/protocol/Interaction.h"
#include "online/gen2/protocol/Operation.h"
#include "online/wire/Answered.h"

namespace kirvane::gen2::wire {

// What the player is told once: in the menu that they are in, or wherever they are.
struct Notice {
  enum class Place { menu, anywhere };
  Place place = Place::anywhere;
  std::string text;
};

// The player's profile as the server holds it, and the one change of it that is under way. The server answers with the
// whole new profile first, and then with whether it was done. What it couldn't store stays under way until the player
// asks for it again or gives it up, or a newer profile comes: that carries the change or rules it out, but for a
// starter. An answer to what is settled is passed over. Whatever raises Error has changed nothing, and ends the
// session.
class ProfileOperations {
 public:
  const std::optional<Profile>& profile() const { return profile_; }
  bool isPending() const { return pending_.has_value(); }
  void giveUpWhatWasPutOff();

  struct Asked {
    std::string operationId;
    Table message;
  };
  // For what the player sees of the profile at that revision. Nothing when it can't be done, or when another change is
  // under way; one that the server couldn't store is asked for again under its old id. `open` is the server's counter.
  std::optional<Asked> ask(const Operation::What& what, int64_t expectedRevision, const Interaction* open = nullptr);

  struct Status {
    bool pending = false, retryable = false;
    std::optional<OperationResult> result;  // also of one that may be tried again
  };
  // Of an operation for as long as no other of its kind has begun.
  std::optional<Status> status(std::string_view operationId) const;

  struct Session {
    PlayerId playerId = 0;
    std::string characterName;
    Starter starter;  // as the welcome had it
  };
  std::optional<Notice> takeProfile(const Value& message, const Session& session);
  std::optional<Notice> takeResult(const Value& message);

 private:
  struct Pending {
    Operation operation;
    bool retryable = false, profileApplied = false;
    // The player's view was outdated, and a profile of its own will say how.
    std::optional<int64_t> refreshRevision;
    std::optional<OperationResult> answer;
  };
  struct Settled {
    std::string operationId;
    OperationResult result;
  };
  template <class What>
  bool isPending() const {
    return pending_ && std::holds_alternative<What>(pending_->operation.what);
  }
  Notice end(const OperationResult& result);
  std::optional<Notice> endIfDecided();

  std::optional<Profile> profile_;
  std::optional<Pending> pending_;
  std::array<std::optional<Settled>, std::variant_size_v<Operation::What>> settled_;  // the last of each kind
  online::Answered answered_;
  std::vector<Operation> putOff_;  // starters, each of which may come all the same
};

}  // namespace kirvane::gen2::wire
