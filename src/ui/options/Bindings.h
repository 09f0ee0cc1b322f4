#pragma once
#include <optional>
#include <string>

#include "base/Value.h"
#include "input/Button.h"

namespace kirvane {

// Which key and which pad button the player has given to each of the eight buttons: the options' `bindings`. Every
// change is a swap, so no button is ever left without either, and no two share one.
class Bindings {
 public:
  enum class Slot { key, pad };
  explicit Bindings(Table options) : options_(std::move(options)) {}

  static std::string defaultOf(Button button, Slot slot);
  std::string of(Button button, Slot slot) const;  // the player's, or else the default
  std::string shown(Button button) const;          // "ESC/START"

  void bind(Button button, Slot slot, const std::string& trigger);
  // The button that this one would leave without any on a controller whose buttons have only numbers.
  std::optional<Button> bereaved(Button button, const std::string& trigger) const;
  bool clear(Button button);  // back to its defaults; false when it had no entry
  void clearAll() { options_.set("bindings"_n, {}); }

 private:
  Value entry(Button button) const;
  void store(Button button, Slot slot, const std::string& trigger);
  Table options_;
};

}  // namespace kirvane
