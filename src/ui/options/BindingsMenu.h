#pragma once
#include "ui/ListMenu.h"
#include "ui/options/Bindings.h"

namespace kirvane {

// The CONTROLS screen. A on a row takes the next key or pad button that is pressed and let go. Changes are written at
// once, but steer the game only when the screen closes, so nobody loses the way out halfway through.
class BindingsMenu : public ListMenu {
 public:
  explicit BindingsMenu(Game& game);
  void update(double step) override;
  void draw() override;
  void exit() override { endCapture(); }

 private:
  enum class Device { key, pad, joy };
  struct Trigger {
    Device device;
    std::string name;  // as it is stored
    bool operator==(const Trigger&) const = default;
  };
  static const ObjectClass& type();
  static Trigger triggerOf(Device device, const Value& value);
  Bindings bindings() const;

  void beginCapture(const ListMenuItem& item);
  void endCapture();
  void drainCapture();
  void hear(Device device, bool down, const Value& value);
  void storeBinding(const std::string& slot, const std::string& value);
  void clearBinding(const ListMenuItem& item);
  void confirmReset();
  void resetAnswered(bool yes);
  void commitBindings();
  void showBindings();
  void changed();

  std::optional<Trigger> pending_;  // pressed, and not yet let go
};

}  // namespace kirvane
