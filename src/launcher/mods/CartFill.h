#pragma once
#include <deque>

#include "launcher/mods/Installs.h"

namespace kirvane::launcher {

// Installs the mods that a cart pins and the player lacks, one after the other, each held to the cart's own hash. One
// that fails doesn't stop the rest.
class CartFill {
 public:
  struct Uses {
    Tabs& tabs;
    Notices& notices;
    Questions& questions;
    Waits& waits;
    Carts& carts;
    Installs& installs;
    std::function<const IndexEntry*(const std::string& id)> listedMod;  // in the player's indexes
  };
  explicit CartFill(Uses uses) : uses_(std::move(uses)) {}
  static std::vector<CartPin> cartFillRows(const CartReport& plan);

  void offerCartPins(const CartRecord& cart);
  void pressInstallCartMods(const std::string& edition);  // asks first when that replaces a mod
  void update();

 private:
  void fill(const std::string& edition);
  void startPin();
  void takeReleases(const ReleaseFetch::Answer& answer);
  void install(const ReleaseRecord& release);
  void endPin(const Notice& outcome);

  Uses uses_;
  std::deque<CartPin> pins_;  // the first is being worked on
  size_t count_ = 0;
  std::vector<Notice> failures_;
  std::optional<ReleaseFetch> lookup_;
  Waits::Held wait_;
};

}  // namespace kirvane::launcher
