#pragma once
#include <array>
#include <map>
#include <set>

#include "base/Method.h"
#include "base/UntilModsRun.h"
#include "input/ButtonMap.h"
#include "input/Stick.h"

namespace kirvane {

// Turns every way of pressing into the eight buttons. Screens read two things of it: what is held, and what was newly
// pressed for this logic step. Each press names its source, and a button is held while any source holds it.
//
// Mods hold it as game.input, and read the stick of the pad in use as `stickAxis`. Scripts that drive the game may also
// write its fields `pressQueue` and `state`.
class Input : public Object {
 public:
  static constexpr int SOFT_RESET_FRAMES = 16;

  explicit Input(GamepadMap pads = {});
  void init();
  // A table that a tool puts into this game's field `input` is stepped and asked in our place. What it lacks, or fails
  // at, we answer; but without `softResetStep` there is no soft reset. Our own face goes on telling what the player
  // does.
  void serve(const Table& game) {
    game_ = game;
    standIn_ = {};
  }
  // The player's `bindings` from the options. Each adds a trigger; the defaults of its button stay.
  void applyBindings(const Table& overlay);
  void reset();      // lets go of everything
  void reconcile();  // after a reset: presses again what the player still holds

  // Turns the presses since the last step into this step's. One that was let go meanwhile still counts, once.
  void step();
  bool isDown(Button button) const;
  bool wasPressed(Button button) const;
  bool isTouchDown(Button button) const;

  void sourcePress(Button button, const std::string& source);
  void sourceRelease(Button button, const std::string& source);
  void overlayPressed(Button button);
  void overlayReleased(Button button);
  void keypressed(const std::string& key);
  void keyreleased(const std::string& key);
  // A controller by its `Joystick::id`, so that what one lets go another may still hold. 0 is a script's.
  void gamepadpressed(const std::string& button, int pad = 0);
  void gamepadreleased(const std::string& button, int pad = 0);
  void gamepadaxis(std::string_view axis, double value, int pad = 0);

  // Numbered buttons, axes and hats. Those of a gamepad or a motion sensor do nothing.
  void joystickpressed(const Joystick& joystick, int index);
  void joystickreleased(const Joystick& joystick, int index);
  void joystickaxis(const Joystick& joystick, int axis, double value);
  void joystickhat(const Joystick& joystick, int hat, std::string_view direction);
  // The same, of a device that is known to count.
  void rawPressed(int index, int pad = 0);
  void rawReleased(int index, int pad = 0);
  void rawAxis(int axis, double value, int pad = 0);
  void rawHat(int hat, std::string_view direction, int pad = 0);

  // For the screen that rebinds: while armed, keys and controller buttons are listed as {kind, phase, value}.
  void armCapture();
  void disarmCapture();
  bool captureArmed() const { return !captureEvents_.absent(); }
  Table takeCaptureEvents();  // absent unless armed

  // A headset's controllers. A mask has a bit for each button, the lowest for the first of `Button`.
  void applyVRState(unsigned mask);  // what is held now
  void setVRMoveAxis(double x, double forwards) { headset_.moveAxis = {x, -forwards}; }
  std::pair<double, double> vrMoveAxis() const { return headset_.moveAxis; }  // to the right and down
  void setVRNavigationEnabled(bool enabled);  // off while its pointer or chat takes the directions
  void consumeVRButton(Button button);        // the layer has used this press itself
  void suppressVRState(unsigned mask);        // these count again once they have been let go
  void resetForTransition();                  // a reset, through which no held control makes a press

  bool softResetHeld() const;
  bool softResetStep();  // once a step; true when the chord has been held long enough

  static const ObjectClass& type();

 private:
  const Table& standIn() const;
  std::optional<Values> askStandIn(const Name& method, const char* button = nullptr) const;
  void ownReset();
  void ownStep();
  bool ownIsDown(Button button) const;
  bool ownWasPressed(Button button) const;
  bool ownSoftResetStep();
  template <class Bindings, class Trigger>
  void trigger(const char* kind, const Bindings& bindings, const Trigger& which, bool down, int pad = 0);
  void pressWhatIsHeld(const Joystick& joystick);
  static std::string sourceOf(const std::string& trigger, int pad);
  void showStick(const Stick& stick, int pad);
  void hold(Button button, bool held);
  void unqueueUnlessHeld(Button button);
  auto& sourcesOf(Button button) { return sources_[static_cast<int>(button)]; }

  Table game_;
  mutable UntilModsRun<Table> standIn_, state_;
  bool stepped_ = false;
  GamepadMap pads_;
  ButtonMap map_;
  // An emptied set stays until the next step: it tells a press that was let go from one that a script only queued.
  std::array<std::optional<std::set<std::string>>, 8> sources_;
  std::array<bool, 8> pressed_{};                               // for this step
  std::map<int, Stick> sticks_;                                 // by their pad
  std::map<std::pair<int, int>, std::vector<Button>> hatDirs_;  // by their pad and number
  int padInUse_ = 0;
  struct {
    unsigned rawMask = 0, suppressed = 0;
    bool navigates = true;
    std::pair<double, double> moveAxis;
  } headset_;
  Table captureEvents_;
  int softResetFrames_ = SOFT_RESET_FRAMES;
};

}  // namespace kirvane
