#pragma once
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// What is only seen on the map. It counts the world's steps, and the picture reads it.
class MapEffects {
 public:
  static constexpr int FADE_FRAMES = 12;
  explicit MapEffects(World& world) : world_(world) {}
  void update();
  // Just before the script that waits for it counts, or a bubble would be left over under the text that follows.
  void updateEmote();
  void clear();

  // A fade that is down stays so until the next one, a reload of the map, or the end of its script.
  enum class Tint { white, black };
  void fadeOut(Tint tint);
  void fadeIn(Tint tint);
  bool liftFade();  // false when none is down
  bool fadeIsLifting() const { return fade_ > fadeGoal_; }
  Tint tint() const { return tint_; }
  double fadeLevel() const;  // from 0, clear, to 1

  void earthquake(int displacement, int frames);
  int shake() const;  // pixels by which the picture has moved down

  void poisonFlash() { poisonFrames_ = 4; }
  bool poisonFlashing() const { return poisonFrames_ > 0; }

  struct Emote {
    Npc over;
    int number = 0, frames = 0;  // the number is one of `emotes.order`, from 0
  };
  void showEmote(int number, const Npc& over, int frames) { emote_ = {over, number, frames}; }
  const Emote& emote() const { return emote_; }

  struct Healing {
    enum Machine { center, lab, hall };
    int machine = center, balls = 0;
    bool lit = true;
  };
  void playHealMachine(Sequence& then, int machine);
  const std::optional<Healing>& healing() const { return healing_; }

 private:
  World& world_;
  Tint tint_ = Tint::white;
  int fade_ = 0, fadeGoal_ = 0;
  int quakePixels_ = 0, quakeFrames_ = 0, poisonFrames_ = 0;
  Emote emote_;
  std::optional<Healing> healing_;
};

}  // namespace kirvane::gen2
