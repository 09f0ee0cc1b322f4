#pragma once
#include "battle/records/BattleRecord.h"
#include "battle/records/BattleWords.h"

namespace kirvane {

// A battle's face as far as its course goes: what kind it is, where it stands, and how it ends.
class Course : public BattleRecord {
 public:
  using BattleRecord::BattleRecord;

  std::string kind() const { return get("kind"_n).text(); }
  void kind(std::string_view kind) { set("kind"_n, kind); }
  bool isWild() const { return kind() == BattleKind::WILD; }  // ghost, safari and demo too
  bool isTrainer() const { return kind() == BattleKind::TRAINER; }
  bool isLink() const { return kind() == BattleKind::LINK; }
  bool presentationOnly() const { return flag("presentationOnly"_n); }
  void presentationOnly(bool only) { mark("presentationOnly"_n, only); }
  bool headlessAuthority() const { return flag("headlessAuthority"_n); }
  bool dead() const { return flag("dead"_n); }  // the player had nobody to send out
  void dead(bool dead) { mark("dead"_n, dead); }

  std::string phase() const { return get("phase"_n).text(); }
  void phase(std::string_view phase) { set("phase"_n, phase); }
  std::optional<std::string> afterQueue() const { return optionalText("afterQueue"_n); }
  void afterQueue(std::optional<std::string_view> destination) { put("afterQueue"_n, destination); }
  // Lets the queue play, and goes there afterwards.
  void playQueue(std::string_view destination = AfterQueue::MENU) {
    phase(BattlePhase::MESSAGES);
    afterQueue(destination);
  }
  int frame() const { return get("frame"_n).integer(); }
  void frame(double count) { set("frame"_n, count); }

  bool decided() const { return flag("result"_n); }
  std::optional<std::string> result() const { return optionalText("result"_n); }
  void result(std::string_view result) { set("result"_n, result); }
  // The battle ends so once what is queued has played.
  void decide(std::string_view outcome) {
    result(outcome);
    afterQueue(AfterQueue::FINISH);
  }
  bool voskDollEscape() const { return flag("voskDollEscape"_n); }
  void voskDollEscape(bool escaped) { mark("voskDollEscape"_n, escaped); }
  bool evolutionsChecked() const { return flag("evolutionsChecked"_n); }
  void evolutionsChecked(bool checked) { mark("evolutionsChecked"_n, checked); }

  std::optional<std::string> musicKind() const { return optionalText("musicKind"_n); }
  void musicKind(std::string_view kind) { set("musicKind"_n, kind); }
  bool isGymLeader() const { return flag("isGymLeader"_n); }
  void isGymLeader(bool is) { set("isGymLeader"_n, is); }
  bool victoryMusicPlayed() const { return flag("victoryMusicPlayed"_n); }
  void victoryMusicPlayed(bool played) { mark("victoryMusicPlayed"_n, played); }

  // For whoever starts the battle, before it is pushed.
  std::string introText() const { return get("introText"_n).text(); }
  void introText(std::optional<std::string_view> text) { put("introText"_n, text); }
  Function onFinish() const { return Function(get("onFinish"_n)); }  // gets the result
  void onFinish(const Value& callback) { set("onFinish"_n, callback); }
  std::string endBattleText() const { return get("endBattleText"_n).text(); }  // what the beaten trainer says
  void endBattleText(const Value& text) { set("endBattleText"_n, text); }
  std::optional<std::string> endBattleSound() const { return optionalText("endBattleSound"_n); }
  void endBattleSound(const Value& sound) { set("endBattleSound"_n, sound); }
  Table checkpointOrigin() const { return table("checkpointOrigin"_n); }
  void checkpointOrigin(const Table& origin) { set("checkpointOrigin"_n, origin); }
  bool checkpointScriptContinuation() const { return flag("checkpointScriptContinuation"_n); }
  void checkpointScriptContinuation(bool marked) { mark("checkpointScriptContinuation"_n, marked); }
};

}  // namespace kirvane
