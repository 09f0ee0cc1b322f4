#include "save/SaveScope.h"

#include <algorithm>

#include "base/text/Ascii.h"
#include "core/GameVersion.h"

namespace kirvane {

namespace {

constexpr size_t LONGEST_CART_ID = 64;

}  // namespace

SaveScope SaveScope::edition(const std::string& id) {
  return {id.empty() ? GameVersion::active().id : id, false};
}

SaveScope SaveScope::cart(const std::string& id) {
  return {id, true};
}

SaveScope SaveScope::inPlay(const SaveState& state, const std::string& editionId) {
  return state.cart.empty() ? edition(editionId) : cart(state.cart);
}

bool SaveScope::isCartId(std::string_view id) {
  if (id.empty() || id.size() > LONGEST_CART_ID || !(isLetter(id[0]) || isDigit(id[0]))) return false;
  return std::ranges::all_of(id, [](char c) { return isNamePart(c) || c == '-' || c == '.'; });
}

bool SaveScope::isSlotId(std::string_view id) {
  return !id.empty() && std::ranges::all_of(id, [](char c) { return isNamePart(c) || c == '-'; });
}

bool SaveScope::known() const {
  return isCart_ ? isCartId(id_) : GameVersion::info(id_) != nullptr;
}

std::string SaveScope::flatFile() const {
  return "save" + (isCart_ ? "_" + key() : GameVersion::info(id_)->saveSuffix) + ".lua";
}

}  // namespace kirvane
