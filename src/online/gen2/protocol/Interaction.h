#pragma once
#include "online/gen2/protocol/Vocabulary.h"

namespace kirvane::gen2::wire {

struct Mart {
  enum class Type { standard, herb, bargain, pharmacy };
  struct Stock {
    std::string itemKey;
    int unitPrice = 0, quantityLimit = 0;
    bool soldOut = false, sellable = false;
  };
  struct SellItem {
    std::string itemKey;
    int unitPrice = 0, amount = 0;  // the full price, of which a sale brings half
  };
  std::string martId, variantId;
  Type type = Type::standard;
  bool sellEnabled() const { return type == Type::standard; }
  std::vector<Stock> stock;
  std::vector<SellItem> sellItems;
};

struct Elevator {
  std::string building, currentFloor;
  std::vector<std::string> floors;
};

// A scene that the server tells. Its texts are keys of the cartridge's own.
struct StoryEvent {
  enum class Trigger { action, server, resume };  // only the first by a press of the player's
  enum class Presentation { dialogue, phone, voskFlute };
  struct Binding {  // what fills a slot of the texts: its count-th of that token, over all of them
    enum class Token { text, number };
    enum class Kind { item, species, badge, number };
    Token token = Token::text;
    int occurrence = 0;
    Kind kind = Kind::item;
    std::string key;  // of an item or a badge
    int number = 0;   // itself, or the species'
  };
  struct Action {
    enum class Label { proceed, yes, no, play, cancel };
    std::string actionId;
    Label label = Label::proceed;
  };
  Trigger trigger = Trigger::action;
  Presentation presentation = Presentation::dialogue;
  int64_t stepRevision = 0, profileRevision = 0, storyRevision = 0;
  std::vector<std::string> textRefs;
  std::vector<Binding> bindings;
  std::vector<Action> actions;  // one, or a pair to choose from
};

// What the server has opened for the player. There is never more than one.
struct Interaction {
  enum class Kind { readOnlyText, kirvanePc, voskcenterHeal, kirvaneMart, starterChoice, elevator, storyEvent };
  int64_t interactionSeq = 0;
  std::optional<int64_t> inputSeq;  // of the press that opened it
  Kind kind = Kind::readOnlyText;
  std::string interactionId, mapId;

  // Each only for its kind.
  std::string textRef;
  std::optional<Mart> mart;
  int suggestedSpeciesId = 0;
  std::optional<Elevator> elevator;
  std::optional<StoryEvent> story;
};
Interaction readInteraction(const Value& message);

// An answer to a story event, held against the progress that the event was told for.
struct StoryCommand {
  std::string operationId;
  int64_t interactionSeq = 0, expectedStepRevision = 0, expectedProfileRevision = 0, expectedStoryRevision = 0;
  std::string actionId;
  bool operator==(const StoryCommand&) const = default;
};

struct StoryCommandResult {
  enum class Reason {
    applied,
    busy,
    staleProfile,
    staleStory,
    staleStep,
    notAtEvent,
    authorityLost,
    requirementsNotMet,
    inventoryFull,
    alreadyComplete
  };
  int64_t interactionSeq = 0;
  Reason reason = Reason::applied;
  bool applied() const { return reason == Reason::applied; }
  bool release() const { return reason != Reason::busy; }  // the interaction may be closed; a busy one is sent again
};
// The revisions are those of the profile that the client holds, and of its story.
StoryCommandResult readStoryCommandResult(const Value& message, const StoryCommand& pending, int64_t profileRevision,
                                          int64_t storyRevision);

}  // namespace kirvane::gen2::wire
