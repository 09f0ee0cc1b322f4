#pragma once
#include "online/client/Dispatch.h"
#include "online/protocol/QuenvikKirvaneProjection.h"
#include "online/protocol/StoryState.h"

// What the committed steps of the story have in common, whether they give an item, a monster or neither.
namespace kirvane::online {

class AuthoritativeClient;

struct StoryStep {
  std::string operationId, actionId, presentationKey, reason;
  bool applied = false;
  std::vector<ServerItem> items;  // how many there are now
  std::optional<int> money;       // where the step has its price
  StoryState story;
};

template <class S>
Schema<S> storyStep(const std::string& label) {
  const auto id = text(0, ANY_SIZE, label + " identity is invalid");
  return Schema<S>::open()
      .field("operation_id"_n, &S::operationId, id)
      .field("action_id"_n, &S::actionId, id)
      .field("applied"_n, &S::applied, flag(label + " result is invalid"))
      .field("story"_n, &S::story, &validateStory)
      .custom("reason"_n, [](S& step, const Value& reason) { step.reason = reason.text(); });
}

struct ConsumedItem : ServerItem {
  int requested = 0, consumed = 0;
};
Rule<std::vector<ConsumedItem>> consumedItems(size_t most, const std::string& notList, const std::string& invalid);

// The money there is after a step of that price, which is paid only when the step was taken. A price of 0 is none.
std::optional<int> moneyAfter(const Table& message, int price, bool applied, const std::string& invalid,
                              const std::string& unexpected);

// What every step changes. Raises Error for a story that is older than the one held.
void commitStory(AuthoritativeClient& client, const StoryStep& step, std::string_view movedBackwards);

}  // namespace kirvane::online
