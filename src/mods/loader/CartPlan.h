#pragma once
#include <map>

#include "mods/manifest/CartPin.h"

namespace kirvane {

// What a cart comes to with the mods that are installed. The launcher shows it, and the boot goes by it.
struct CartReport {
  std::string id, title;
  std::string seal = PinnedMods::SEALED;
  bool broken = false;  // the player has broken the seal for this playthrough
  bool refused = false;
  std::string message;        // all complaints in a line; empty without any
  std::vector<CartPin> pins;  // in the order of loading

  struct Shortfall {
    std::string id, version, source;  // as pinned; no version where any would do
    std::string installed;            // empty for one that is missing
  };
  std::vector<Shortfall> missing, mismatched;

  bool sealed() const { return seal != PinnedMods::OPEN; }
  bool enforced() const { return sealed() && !broken; }
  const CartPin* pinOf(const std::string& mod) const;
  int rank(const std::string& mod) const;  // from 1; mods that aren't pinned share the place after the last pin
  Table record() const;                    // for mods
};

using InstalledVersions = std::map<std::string, std::string>;  // by mod id
CartReport planCart(const PinnedMods* cart, const InstalledVersions& installed, bool broken);
// Whether the player's own switch decides about this pin.
bool pinTogglable(const CartReport& report, const CartPin& pin);

}  // namespace kirvane
