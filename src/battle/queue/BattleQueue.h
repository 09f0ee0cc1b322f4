#pragma once
#include "battle/records/QueueRow.h"

namespace kirvane {

class BattleState;

// A battle decides at once and shows slowly: whatever the player is to see and hear is a row of its queue, and plays
// when the rows before it have. `say`, `act` and `ui` add at the end. What is named "Next" goes right behind the row
// that is running, in the order of the calls.
//
// A lambda given here is bound to the battle, so it may capture the battle and its parts by reference. It must not
// capture the battle's face, nor a record that leads to it: that would keep both for ever.
class BattleQueue {
 public:
  using Step = std::function<void()>;
  using Getter = std::function<Value()>;  // gives a screen, or a sound (StartedSound::face)

  explicit BattleQueue(BattleState& battle) : battle_(battle) {}

  // A row knows no page breaks: a longer text is queued a page at a time. Empty pages are left out.
  static std::vector<std::string> pagesOf(std::string_view text);

  void append(const QueueRow& row);
  void say(const std::string& text);  // waits for a press
  void sayAuto(const std::string& text, int delay = 0);
  void sayChoice(const std::string& text, const Function& onChoose, const Table& options = {});
  void act(const Function& run);
  void act(Step run);
  void ui(const Function& factory);
  void ui(Getter factory);
  void wait(int frames);
  void waitSfx(Getter sound);

  QueueRow insert(const QueueRow& row);
  void sayNext(const std::string& text);
  void sayNextAuto(const std::string& text, int delay = 0);
  void sayNextWaitSfx(const std::string& text, const std::string& sound);  // it sounds over the typed page
  void actNext(const Function& run);
  void actNext(Step run);
  void uiNext(const Function& factory, const Table& authorityChoice = {}, bool authorityPresentation = false);
  void uiNext(Getter factory, const Table& authorityChoice = {}, bool authorityPresentation = false);
  void waitNext(int frames);
  void waitSfxNext(const Value& soundOrGetter);
  void waitSfxNext(Getter sound);
  void drainNext(const Table& battler = {}, std::optional<int> stopAt = {});  // both bars move; that one only so far
  QueueRow animNext(const std::string& id, bool attackerIsPlayer, std::optional<int> shakes = {},
                    const std::optional<std::string>& ball = {});
  // Whoever inserts from outside a running row, as a menu's callback does, calls this first.
  void insertAtHead();

  // About the animation that was queued when a move was announced: `moveAnimRow`.
  void animBeforeMove(const std::string& id, bool attackerIsPlayer);
  void cancelMoveAnim();

  Table buildScreen(const std::string& id, const Values& arguments = {});

 private:
  BattleState& battle_;
};

}  // namespace kirvane
