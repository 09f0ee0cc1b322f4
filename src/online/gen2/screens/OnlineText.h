#pragma once
#include "online/gen2/screens/ServiceHost.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::gen2::wire {

// A text that the server has the player read, over the world. It is never on the stack, where mods would see it come
// and go, and pages like a TextBox. The text must have no markup left.
class OnlineText {
 public:
  virtual ~OnlineText() = default;
  virtual bool update() = 0;  // once a step, with the buttons; true when the server may end it, but only once
  virtual void draw() = 0;
};

// A sign, or what somebody always says.
class OnlineInteractionText : public OnlineText {
 public:
  OnlineInteractionText(Game& game, const std::string& text);
  bool update() override;
  void draw() override;

 private:
  bool finished_ = false;
  Held<TextBox> box_;
};

// A scene of the story: on the spot, on the phone, or with the flute. The player's answer goes to the server, again and
// again while that is busy.
class OnlineStoryInteraction : public OnlineText {
 public:
  OnlineStoryInteraction(Game& game, std::weak_ptr<StoryHost> host, const StoryEvent& story, const std::string& text);
  bool update() override;
  void draw() override;
  bool authorityReleased() const;  // the server has taken an answer, and may end the scene; asks it at that moment

 private:
  enum class Stage { reading, choosing, answering, refused, over };
  void offerActions();
  void answer(size_t action);
  void awaitDecision();

  Game& game_;
  const std::weak_ptr<StoryHost> host_;
  StoryEvent story_;
  Stage stage_ = Stage::reading;
  std::string actionId_;
  int untilNextTry_ = 0;
  Held<TextBox> box_;
  struct Choice {
    Held<ChoiceBox> box;
    std::shared_ptr<std::optional<bool>> picked;
  };
  std::optional<Choice> choice_;
};

}  // namespace kirvane::gen2::wire
