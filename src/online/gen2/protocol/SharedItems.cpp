/*
 * Loads the item tables from a file of the game's package and answers questions about single
 * items. The "items" table gives each item its identity; the held and field tables only add to
 * items already there, so it must be read first. Lookups go by key, and the cartridge's numbers
 * lead to a key through heldKeys_.
 */
#include "online/gen2/protocol/SharedItems.h"

#include "base/text/Json.h"
#include "host/Files.h"
#include "kirvane/gen2/Medicine.h"
#include "online/gen2/protocol/Wording.h"

namespace kirvane::gen2::wire {

namespace {

constexpr auto NOT_A_LIST = "its items are no list";
constexpr int HIGHEST_ITEM = 250;

Schema<SharedItem> identity() {
  using I = SharedItem;
  return Schema<I>::open("an item is no record")
      .field("item_key"_n, &I::key, gameKey(MAX_NAME_BYTES, "an item has no key"))
      .field("item_number"_n, &I::number, whole(1, Whole<int>::HIGHEST, "an item has no number"));
}

template <class Read>
void eachRow(const Table& tables, const Name& name, Read read) {
  for (const Value& row : ListOf<Value>(denseList(tables.get(name), ANY_SIZE, NOT_A_LIST))) read(row);
}

template <size_t COUNT>
bool isAmong(const medicine::PlainItem (&family)[COUNT], std::string_view key) {
  return std::ranges::any_of(family, [&](const medicine::PlainItem& one) { return one.item == key; });
}

}  // namespace

bool SharedItem::canDiscard() const {
  return stackable && !isKeyItem && pocket != "TM_HM";
}

// The medicine lists are asked by key before the machine kind, so an item found in one of them
// keeps that kind. Of the vitamins only the one for HP counts; an item that fits nowhere has none.
std::optional<KirvaneItemKind> SharedItem::kirvaneItemKind() const {
  for (const medicine::Vitamin& vitamin : medicine::VITAMINS)
    if (vitamin.stat == Stat::hp && vitamin.item == key) return KirvaneItemKind::hpUp;
  if (isAmong(medicine::LEVEL_CANDIES, key)) return KirvaneItemKind::rareCandy;
  if (isAmong(medicine::STONES, key)) return KirvaneItemKind::stone;
  return machineKind.empty() ? std::nullopt : std::optional(KirvaneItemKind::machine);
}

// The try spans the whole body, so an Error from any row becomes a Failure that names the file,
// and a half-filled table is never returned.
Result<SharedItems> SharedItems::read(FileStore& package) try {
  using I = SharedItem;
  const auto written = package.read(FILE_IN_PACKAGE);
  if (!written) return written.failure();
  const auto decoded = Json::decode(*written);
  if (!decoded) return Failure{std::string(FILE_IN_PACKAGE) + ": " + decoded.message()};
  const Table tables(*decoded);

  const auto identified =
      identity()
          .field("display_name"_n, &I::displayName, text(1, MAX_NAME_BYTES, "an item has no name"))
          .field("pocket"_n, &I::pocket, oneOf({"ITEM", "BALL", "KEY_ITEM", "TM_HM"}, "an item has no pocket"))
          .field("key_item"_n, &I::isKeyItem, flag("an item may be a key item or not"))
          .field("stackable"_n, &I::stackable, flag("an item may be stackable or not"))
          .optional("machine_kind"_n, &I::machineKind, oneOf({"TM", "HM"}, "no such machine"));
  const auto held = identity().field("native_item_id"_n, &I::nativeId,
                                     whole(1, HIGHEST_ITEM, "a held item has no number of the cartridge"));
  // Every kind but "move" counts as used on the monster. Neither result is none, which the
  // duplicate test for field items relies on.
  const auto isOnMove = [](const Value& kind) { return kind.text() == "move" ? I::Use::onMove : I::Use::onMonster; };
  const auto used = identity().field("target_kind"_n, &I::fieldUse, isOnMove);

  SharedItems items;
  std::set<int> numbers;
  eachRow(tables, "items"_n, [&](const Value& row) {
    SharedItem item = identified(row);
    require(numbers.insert(item.number).second && items.items_.emplace(item.key, item).second,
            "duplicate generated Gen-2 item identity");
  });
  // Finds the item that a later row adds to. Key and number must both agree: a row with number 13
  // for a key listed with 12 raises.
  const auto known = [&](const SharedItem& row) -> SharedItem& {
    const auto found = items.items_.find(row.key);
    require(found != items.items_.end() && found->second.number == row.number, "an item has no identity");
    return found->second;
  };
  eachRow(tables, "heldItems"_n, [&](const Value& row) {
    const SharedItem item = held(row);
    known(item).nativeId = item.nativeId;
    require(items.heldKeys_.emplace(*item.nativeId, item.key).second, "duplicate generated Gen-2 held-item identity");
  });
  eachRow(tables, "fieldItems"_n, [&](const Value& row) {
    const SharedItem item = used(row);
    // The old use is swapped out and must have been none, so a second row for the same item
    // raises.
    require(std::exchange(known(item).fieldUse, item.fieldUse) == I::Use::none, "duplicate generated Gen-2 field item");
  });
  return items;
} catch (const Error& error) {
  return Failure{std::string(FILE_IN_PACKAGE) + ": " + error.what()};
}

const SharedItems& SharedItems::all() {
  // Read at the first call and then kept unchanged, so pointers that find gives out from this
  // table stay good.
  static const SharedItems items = [] {
    Result<SharedItems> own = read(Files::game());
    if (!own) refuse(own.message());
    return std::move(*own);
  }();
  return items;
}

const SharedItem* SharedItems::find(std::string_view key) const {
  const auto found = items_.find(key);
  return found == items_.end() ? nullptr : &found->second;
}

// Null for a number that no held row has named.
const SharedItem* SharedItems::findHeld(int nativeId) const {
  const auto found = heldKeys_.find(nativeId);
  return found == heldKeys_.end() ? nullptr : find(found->second);
}

}  // namespace kirvane::gen2::wire
