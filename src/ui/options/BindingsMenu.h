#pragma once
#include "ui/options/Bindings.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {

// The CONTROLS screen. A on a row takes the next key or pad button that is pressed and let go. Changes are written at
// once, but steer the game only when the screen closes, so nobody loses the way out halfway through.
class BindingsMenu : public ListMenu {
 public:
  explicit BindingsMenu(Game& game);
  void update(double step) override;
  void draw() override;
  void exit() override { endCapture(); }

  static const ObjectClass& type();

 private:
  Bindings bindings() const;

  void beginCapture(const ListMenuItem& item);
  void endCapture();
  void drainCapture();
  void captureKey(const std::string& key);
  void capturePad(const std::string& button) { hearPress("pad", button); }
  void captureJoy(int number);
  void captureKeyRelease(const std::string& key) { hearRelease("key", key); }
  void capturePadRelease(const std::string& button) { hearRelease("pad", button); }
  void captureJoyRelease(int number);
  void refuseHotkey();  // one that would never reach the eight buttons
  void hearPress(const char* slot, const std::string& value, bool raw = false);  // `pending` until it is let go
  void hearRelease(const char* slot, const std::string& value);

  void storeBinding(const std::string& slot, const std::string& value);
  void clearBinding(const ListMenuItem& item);
  void confirmReset();
  void resetAnswered(bool yes);
  void commitBindings();
  void showBindings();
  void changed();

  std::pair<std::string, std::string> said_;  // above how to cancel, while it listens
};

}  // namespace kirvane
