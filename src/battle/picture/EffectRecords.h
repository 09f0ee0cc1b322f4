#pragma once
#include "base/Record.h"
#include "battle/picture/Animation.h"
#include "host/Geometry.h"
#include "render/color/Shades.h"

// What is going on in a battle's picture. These are records of the heap: mods and checkpoints read them.

namespace kirvane {

// An offset that holds for so many frames.
struct ShakeStep {
  int dx = 0, dy = 0, frames = 0;
};
using ShakeProgram = std::vector<ShakeStep>;

struct ShadeStep {
  ShadeMap map;
  int frames = 0;
};

// The battle's `fx`: what happens to the whole screen, and the blink and the fall of a battler.
class ScreenFx : public Record {
 public:
  using Record::Record;

  std::optional<ShadeMap> activeBgp() const;  // in force now: those of a running sequence, or else those that are held
  void holdShades(const std::optional<ShadeMap>& map);
  void playShades(const std::vector<ShadeStep>& steps);

  void shakeScreen(const ShakeProgram& program);
  void shakeEnemyHud(const ShakeProgram& program);
  Point screenOffset() const { return {get("shakeX"_n).finite(), get("shakeY"_n).finite()}; }
  double enemyHudOffset() const { return get("hudShakeX"_n).finite(); }

  void startWave();
  std::optional<int> wavePhase() const;

  // What stands in for an animation that cannot play.
  void startCoarseShake() { set("shake"_n, COARSE_SHAKE); }
  void startCoarseFlash() { set("flash"_n, COARSE_FLASH); }
  bool shakesCoarsely() const { return get("shake"_n).integer() > 0; }
  bool flashesCoarsely() const { return get("flash"_n).integer() > 0; }

  void startBlink(const Table& battler);
  bool blinks(const Table& battler) const;
  void startFaint(const Table& battler);
  int faintFramesLeft(const Table& battler) const;  // 0 unless it is sinking

  void advance();

 private:
  static constexpr int COARSE_SHAKE = 24, COARSE_FLASH = 16;
  void advanceShades();
};

enum class PicMotion { none, slideOff, slideHalf, slideUp, slideDown, slideDownHide, shakeBF, bounce, squish, blink };

// What an animation does to one battler's picture. An absent one is a picture at rest.
class PicFx : public Record {
 public:
  using Record::Record;
  static PicFx make();

  PicMotion motion() const;
  int elapsed() const { return get("t"_n).integer(); }
  void start(PicMotion motion);  // and shows the picture
  void stop();
  Point offset() const { return {get("ox"_n).finite(), get("oy"_n).finite()}; }
  void offset(Point by);
  bool hidden() const { return get("hidden"_n).truthy(); }
  void hidden(bool is) { set("hidden"_n, is ? Value(true) : Value()); }
  bool minimized() const { return get("minimized"_n).truthy(); }
  void minimized(bool is) { set("minimized"_n, is ? Value(true) : Value()); }
  std::optional<double> fade() const { return get("fade"_n).numeric(); }  // how much of it is seen
  void fade(std::optional<double> part) { set("fade"_n, part ? Value(*part) : Value()); }

  void advance(int outward);  // towards its own edge of the screen: -1 or 1
};

// A monster that grows out of its ball, or shrinks back.
class Sizing : public Record {
 public:
  using Record::Record;
  static Sizing of(const Table& battler) { return Sizing(Table::make({{"battler"_n, battler}, {"frame"_n, 0}})); }
  bool isOf(const Table& battler) const { return !absent() && get("battler"_n).is(battler); }
  int frame() const { return get("frame"_n).integer(); }
  void advance() { set("frame"_n, frame() + 1.0); }
};

enum class SlideSlot { foe, back, playerMon };  // the foe's trainer, the player, the player's monster

// A picture that walks in or out. It stays where it has arrived.
class Slide : public Record {
 public:
  using Record::Record;
  static constexpr int USUAL_STEP = 4;
  static Slide make(int from, int to, int step, std::optional<int> hold);
  double x() const { return get("x"_n).finite(); }
  void advance();
};

// The sprites of the closed ball that lies on the ground after a catch.
class LockedBall : public Record {
 public:
  using Record::Record;
  static LockedBall of(const AnimSprites& sprites);
  AnimSprites sprites() const;
};

// The fields of a battle that hold all this.
class EffectFields : public Record {
 public:
  using Record::Record;

  ScreenFx fx() const { return ScreenFx(get("fx"_n)); }
  ScreenFx ensureFx() { return ScreenFx(ensure("fx"_n)); }
  PicFx picFx(const Table& battler) const { return PicFx(table("picFx"_n).get(battler)); }
  PicFx picFxFor(const Table& battler);  // made when there is none; absent only without a battler
  std::vector<std::pair<Table, PicFx>> allPicFx() const;

  Sizing growIn() const { return Sizing(get("growIn"_n)); }
  void growIn(const Sizing& sizing) { set("growIn"_n, sizing); }
  Sizing shrinkOut() const { return Sizing(get("shrinkOut"_n)); }
  void shrinkOut(const Sizing& sizing) { set("shrinkOut"_n, sizing); }

  // A step in pixels, every `hold` frames.
  void slidePic(SlideSlot slot, int from, int to, int step = Slide::USUAL_STEP, std::optional<int> hold = std::nullopt);
  void clearSlide(SlideSlot slot);
  double picOffset(SlideSlot slot) const;
  void advanceSlides();

  LockedBall lockedBall() const { return LockedBall(get("lockedBall"_n)); }
  void lockedBall(const LockedBall& ball) { set("lockedBall"_n, ball); }

  bool alarmOn() const { return get("lowHealthAlarmOn"_n).truthy(); }
  void alarmOn(bool on) { set("lowHealthAlarmOn"_n, on); }
  bool alarmDisabled() const { return get("lowHealthAlarmDisabled"_n).truthy(); }
  void disableAlarm() { set("lowHealthAlarmDisabled"_n, true); }
};

}  // namespace kirvane
