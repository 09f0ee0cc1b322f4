/*
 * Describes one entry of the battle queue as a record whose fields depend on its kind. The static
 * makers fill a row, QueueRunner asks type() and then reads the fields of that kind. A few flags
 * are written later, while the row plays, and tell how far it has come; they live in the row
 * itself and so stay with it when it is put back into the queue.
 */
#pragma once
#include "battle/records/BattleRecord.h"

namespace kirvane {

// One thing that a battle shows or does in its turn. Its kind is told by the field that it carries.
class QueueRow : public BattleRecord {
 public:
  using BattleRecord::BattleRecord;
  // A new kind needs a mark in the table of type() and a case in QueueRunner::begin, which has no
  // default and would pass over it. The order here does not decide which mark wins; the table
  // does.
  enum class Type { function, screen, drain, wait, soundWait, mimicChoice, animation, hit, text };
  Type type() const;  // a row of no kind is an empty text

  static QueueRow ofFunction(const Value& fn);
  static QueueRow ofScreen(const Value& factory, const Table& authorityChoice = {}, bool authorityPresentation = false);
  static QueueRow ofDrain(const Table& battler = {}, std::optional<int> stopAt = {});
  static QueueRow ofWait(int frames);
  static QueueRow ofSoundWait(const Value& getter);
  static QueueRow ofMimicChoice(const Table& mimicry);
  static QueueRow ofAnimation(std::string_view id, bool attackerIsPlayer, std::optional<int> shakes = {},
                              const std::optional<std::string>& ball = {});
  // Without a hit the row shows nothing, as QueueRunner::applyHit passes over an absent one.
  static QueueRow ofHit(const Table& hit = {});
  static QueueRow ofText(std::string_view text);
  static QueueRow ofAutoText(std::string_view text, int delay = 0);
  static QueueRow ofChoice(std::string_view text, const Value& onChoose, const Table& options = {});
  static QueueRow ofSoundedText(std::string_view text, const Value& startSound);

  Function fn() const { return Function(get("fn"_n)); }
  // Called when the row begins; its first result is the screen to push, and an absent one pushes
  // nothing.
  Function factory() const { return Function(get("ui"_n)); }
  Table battler() const { return table("battler"_n); }
  std::optional<int> stopAt() const { return optionalInteger("stopAt"_n); }
  int wait() const { return get("wait"_n).integer(); }
  Function soundGetter() const { return Function(get("waitSound"_n)); }
  Table mimicry() const { return table("mimicSelect"_n); }

  std::string anim() const { return get("anim"_n).text(); }
  bool attackerIsPlayer() const { return flag("attackerIsPlayer"_n); }
  Value shakes() const { return get("shakes"_n); }  // unchecked: the animation player refuses nonsense
  std::optional<std::string> ball() const { return optionalText("ball"_n); }
  bool animDelayed() const { return flag("animDelayed"_n); }  // the beat before it has been held
  void animDelayed(bool paid) { mark("animDelayed"_n, paid); }
  Table hit() const { return table("hit"_n); }
  // Adds a hit to an animation row, as ofAnimation() takes none. It must be set before the
  // animation starts, since the runner copies it to pendingHit at that moment.
  void hit(const Table& hit) { set("hit"_n, hit); }

  std::string text() const;
  bool isAuto() const { return flag("auto"_n); }
  int autoDelay() const { return get("autoDelay"_n).integer(); }
  Function choice() const { return Function(get("choice"_n)); }
  Table choiceOpts() const { return table("choiceOpts"_n); }
  bool choiceOpen() const { return flag("choiceOpen"_n); }
  void choiceOpen(bool open) { mark("choiceOpen"_n, open); }
  Function startSound() const { return Function(get("waitForLearningSfx"_n)); }
  bool soundStarted() const { return flag("soundStarted"_n); }
  void soundStarted(bool started) { mark("soundStarted"_n, started); }
};

}  // namespace kirvane
