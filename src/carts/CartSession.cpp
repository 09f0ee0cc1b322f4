/*
 * Puts an installed cart into play for the lifetime of an object and takes it out again at the
 * end. The constructor applies the cart's options, speeds and seal only once the cart has been
 * read and its edition matches.
 */
#include "carts/CartSession.h"

#include "base/Logger.h"
#include "base/Tables.h"
#include "carts/CartStore.h"
#include "core/GameSpeed.h"
#include "save/CartInPlay.h"

namespace kirvane {

namespace {

void leaveCart() {
  CartInPlay().end();
  GameSpeed::setAllowed({});
}

}  // namespace

CartSession::CartSession(const std::string& cartId, const std::string& edition) {
  // Comes first so that the early returns below leave no earlier cart or speed limit in force.
  leaveCart();
  if (cartId.empty()) return;
  const Result<InstalledCart> installed = CartStore().get(cartId);
  // Its slots hold saves of its own edition.
  if (!installed || installed->cart.base != edition) {
    Logger::warn("playing without cart %s: %s", cartId, installed ? "it is for another game" : installed.message());
    return;
  }
  CartInPlay played;
  played.begin(cartId, installed->hash);
  played.seedOptions(installed->cart.options);
  GameSpeed::setAllowed(listFrom(installed->cart.speeds));
  played.adoptSeal();
}

CartSession::~CartSession() {
  leaveCart();
}

// Reads the store only, and starts no cart.
Result<PinnedMods> CartSession::pinsOf(const std::string& cartId) {
  const Result<InstalledCart> installed = CartStore().get(cartId);
  return installed ? Result<PinnedMods>(installed->cart) : installed.failure();
}

}  // namespace kirvane
