#pragma once
#include "base/Result.h"
#include "mods/manifest/CartPin.h"

namespace kirvane {

// For as long as it lives a cart is being played: with its own slots, settings, speeds and seal. Without an id, or with
// that of a cart that can't be read or is another edition's, the edition is played as it is.
class CartSession {
 public:
  CartSession(const std::string& cartId, const std::string& edition);
  ~CartSession();
  CartSession(const CartSession&) = delete;

  static Result<PinnedMods> pinsOf(const std::string& cartId);  // for the loader
};

}  // namespace kirvane
