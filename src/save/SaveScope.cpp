/*
 * Turns an edition or a cart into the names of its files and the keys of its options. An id that
 * comes from outside has to pass known() first, since the file names are built from it unchecked.
 */
#include "save/SaveScope.h"

#include <algorithm>

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "core/GameVersion.h"

namespace kirvane {

namespace {

constexpr size_t LONGEST_CART_ID = 64;
constexpr Name PLAYTHROUGHS{"playthroughIds"};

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
  // The first character must be a letter or digit, so an id such as ".." is refused although dots
  // are allowed further on.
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
  // Looks up the edition without a null check, hence the need for known(). The cart "abc" gives
  // "save_cart_abc.lua".
  return "save" + (isCart_ ? "_" + key() : GameVersion::info(id_)->saveSuffix) + ".lua";
}

std::string SaveScope::playthroughIn(const std::string& slot, const Table& options) const {
  return options.table(PLAYTHROUGHS).table(key()).get(slot).text();
}

void SaveScope::bind(const std::string& slot, const std::string& playthrough, Table options) const {
  Table bound = options.ensure(PLAYTHROUGHS).ensure(key());
  // A playthrough that moves from the flat file into a slot must not stay bound to both. Clearing
  // comes first, so binding to FLAT itself still ends with the entry set.
  if (bound.get(FLAT).text() == playthrough) bound.set(FLAT, {});
  bound.set(slot, orAbsent(playthrough));
}

}  // namespace kirvane
