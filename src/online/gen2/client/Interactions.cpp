/*
 * Keeps the one open interaction from begin to ended, together with its close and the story
 * command under way. For a story event, command gives the message, takeCommandResult settles it,
 * and only a result that releases the scene lets close through. A refused close is remembered with
 * its floor and sent again by closeAgain.
 */
#include "online/gen2/client/Interactions.h"

#include "online/gen2/protocol/Outbound.h"

namespace kirvane::gen2::wire {

// Null also before the player has seen it and once its close is out, so no command can slip in
// then.
const Interactions::Open* Interactions::inUse(Interaction::Kind kind) const {
  const Open* found = open(kind);
  return found && found->presented && !found->closeSent ? found : nullptr;
}

void Interactions::begin(Interaction interaction) {
  open_ = Open{std::move(interaction)};
  closing_ = {};
  result_.reset();
}

void Interactions::ended() {
  open_.reset();
  result_.reset();
}

std::optional<Table> Interactions::close(int64_t interactionSeq, const std::optional<std::string>& floor) {
  if (!open_ || open_->interactionSeq != interactionSeq || !open_->presented || open_->closeSent) return std::nullopt;
  if (open_->kind == Interaction::Kind::storyEvent && !isStoryReleased()) return std::nullopt;
  // A floor is accepted only from an elevator that lists it.
  if (floor && (!open_->elevator || std::ranges::count(open_->elevator->floors, *floor) == 0)) return std::nullopt;
  open_->closeSent = true;
  closing_.floor = floor;
  return outbound::interactionClose(interactionSeq, floor);
}

void Interactions::closeRefused(double time) {
  if (!open_ || !open_->closeSent) return;
  // Taken back so that close, which closeAgain calls, passes its own check again.
  open_->closeSent = false;
  closing_.retry.refused(time);
}

std::optional<Table> Interactions::closeAgain(double time) {
  return open_ && closing_.retry.isDue(time) ? close(open_->interactionSeq, closing_.floor) : std::nullopt;
}

std::optional<Interactions::Asked> Interactions::command(const std::string& actionId) {
  const Open* scene = inUse(Interaction::Kind::storyEvent);
  if (!scene || result_ || (command_ && !command_->retryable)) return std::nullopt;
  const StoryEvent& story = *scene->story;
  if (std::ranges::count(story.actions, actionId, &StoryEvent::Action::actionId) == 0) return std::nullopt;
  // A repeat keeps the id of the first attempt.
  const StoryCommand asked{command_ ? command_->asked.operationId : nextOperationId(),
                           scene->interactionSeq,
                           story.stepRevision,
                           story.profileRevision,
                           story.storyRevision,
                           actionId};
  // A repeat must match the first attempt in every part; another action has to wait until that one
  // is settled.
  if (command_ && !(command_->asked == asked)) return std::nullopt;
  command_ = Command{asked};
  return Asked{asked.operationId, outbound::storyCommand(asked)};
}

void Interactions::takeCommandResult(const Value& message, const Profile* profile) {
  const std::string operation = Table(message).get("operation_id"_n).text();
  // Must come before the checks, as the first copy has already cleared the command.
  if (operation == decided_) return;  // it comes twice
  require(command_.has_value(), "unsolicited Gen 2 story command state");
  require(profile, "Gen 2 story command arrived before the private profile");
  const StoryCommandResult result =
      readStoryCommandResult(message, command_->asked, profile->revision, profile->story.revision);
  // Without a release the command stays open and may be repeated.
  if (!result.release()) {
    command_->retryable = true;
    return;
  }
  decided_ = operation;
  command_.reset();
  // A late result must not release an interaction that was opened since.
  if (open_ && open_->interactionSeq == result.interactionSeq) result_ = result;
}

bool Interactions::isStoryReleased() const {
  return open(Interaction::Kind::storyEvent) && result_;
}

}  // namespace kirvane::gen2::wire
