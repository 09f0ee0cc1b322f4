#pragma once
#include <deque>

#include "carts/CartManifest.h"
#include "launcher/Requests.h"
#include "mods/loader/CartPlan.h"
#include "mods/releases/ModUpdate.h"

namespace kirvane::launcher {

class Launcher;

// Installs the mods that a cart pins and the player lacks, one after the other, each held to the cart's own hash. One
// that fails doesn't stop the rest.
class CartFill {
 public:
  explicit CartFill(Launcher& launcher) : launcher_(launcher) {}
  static std::vector<CartPin> cartFillRows(const CartReport& plan);

  void offerCartPins(const CartRecord& cart);
  void pressInstallCartMods(const std::string& edition);
  void update();

  Notice notice;
  std::vector<std::string> failures;

 private:
  void startPin();
  void takeReleases(const ReleaseFetch::Answer& answer);
  void install(const ReleaseRecord& release);
  void endPin(const Notice& outcome);

  Launcher& launcher_;
  std::deque<CartPin> pins_;  // the first is being worked on
  size_t count_ = 0;
  std::optional<ReleaseFetch> lookup_;
};

}  // namespace kirvane::launcher
