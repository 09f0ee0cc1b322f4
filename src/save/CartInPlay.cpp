#include "save/CartInPlay.h"

#include "save/Slots.h"

namespace kirvane {

namespace {

constexpr Name CART_MODS{"cartMods"}, SEEDED{"cartOptionsSeeded"};

}  // namespace

bool CartInPlay::begin(const std::string& id, const std::string& hash) {
  if (id.empty() || id != state_.cart) end();
  if (!SaveScope::isCartId(id)) return false;
  state_.cart = id;
  state_.cartHash = hash;
  return true;
}

void CartInPlay::end() {
  state_.cart.clear();
  state_.cartHash.clear();
  state_.sealBroken = false;
}

bool CartInPlay::seedOptions(const Table& shipped) {
  if (id().empty() || shipped.absent()) return false;
  Options options = OptionsFile(state_).load();
  if (options.table(SEEDED).get(id()).truthy()) return false;
  const Table own = options.table("cartOptions"_n).table(id());
  for (const Name& key : OptionsFile::CART_KEYS)
    if (own.get(key).absent() && !shipped.get(key).absent()) options.set(key, shipped.get(key));
  options.ensure(SEEDED).set(id(), true);
  return static_cast<bool>(OptionsFile(state_).save(options));
}

void CartInPlay::breakSeal(Table save) {
  state_.sealBroken = true;
  if (!save.absent()) save.ensure("meta"_n).set("sealBroken"_n, true);
}

bool CartInPlay::adoptSeal() {
  const Slots slots(SaveScope::cart(id()), state_);
  if (!slots.sealBroken(slots.active().value_or(""))) return false;
  breakSeal();
  return true;
}

std::optional<bool> cartModEnabled(const Table& options, const std::string& cart, const std::string& mod) {
  const Value answer = options.table(CART_MODS).table(cart).get(mod);
  return SaveScope::isCartId(cart) && answer.kind() == Kind::boolean ? std::optional(answer.isTrue()) : std::nullopt;
}

bool setCartModEnabled(Table options, const std::string& cart, const std::string& mod, bool enabled) {
  if (options.absent() || !SaveScope::isCartId(cart) || mod.empty()) return false;
  options.ensure(CART_MODS).ensure(cart).set(mod, enabled);
  return true;
}

}  // namespace kirvane
