#pragma once
#include "base/Method.h"
#include "base/Result.h"
#include "input/touch/PadFingers.h"
#include "input/touch/PadPicture.h"

namespace kirvane {

class Game;

// The pad on the screen, or the skin that the player has put in its place. A game of either generation has one: it
// offers the pad each touch before anybody else, and draws it last. The layout editor has one without a game.
//
// Mods hold it as game.touchControls, with the fields active (this device wants a pad), enabled (so does the player),
// haptics, preview, controllerHidden, skinId, skinError and skinOpacity.
class TouchControls : public Object {
 public:
  static bool wantedByDevice();
  static TouchControls* of(const Game& game);

  TouchControls();
  ~TouchControls() override;
  void init(Game& game);             // from now on its skin places the game's picture
  void initPreview(int generation);  // it is drawn wherever we run, and presses nothing
  void end();                        // with its game: all is let go, and the handler forgotten
  void applyOptions(const Table& options);
  void setHotkeyHandler(const Function& handler);  // (action, pressed), for a skin's hotkeys

  bool active() const;
  bool enabled() const;
  void setEnabled(bool enabled);
  bool visible() const;
  bool ensureImages() { return picture_.ensureImages(); }
  Result<void> selectSkin(const std::string& id);  // empty, or one that fails, leaves the built-in pad

  // The arrangement for the way in which the window is held just now.
  PadLayout layout();
  PadBucket& currentBucket();
  void setControlCenter(PadControl control, Point middle);
  void clearPositions() { currentBucket() = {}; }
  double setScale(const Value& scale) { return currentBucket().scale = PadBucket::clampScale(scale); }
  double nudgeScale(double delta) { return setScale(currentBucket().scale + delta); }
  Table config() const;  // for the options

  bool touchpressed(const Value& id, double x, double y);  // true when that finger is the pad's until it lifts
  void touchmoved(const Value& id, double x, double y);
  void touchreleased(const Value& id, double x, double y);
  void reset();            // a touch that the system breaks off is never released
  void noteGamepad();      // the pad steps aside until the next touch
  void joystickremoved();  // and comes back when no controller is left
  void draw();

 private:
  static const ObjectClass& type();  // TouchControlsFace.cpp
  void begin(int generation);
  PadFingers::Outlets outlets();
  bool is(const Name& field) const { return face().get(field).truthy(); }
  bool hasArt() const { return skin_.active() || picture_.loaded(); }
  Value hitTest(double x, double y);

  Game* game_ = nullptr;
  int generation_ = 1;
  TouchControlsConfig layouts_;  // only its buckets count: the rest is in the face
  TouchSkin skin_;
  PadFingers fingers_{skin_, outlets()};
  PadPicture picture_;
  Function hotkeyHandler_;
};

}  // namespace kirvane
