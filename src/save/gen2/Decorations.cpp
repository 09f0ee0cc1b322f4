/*
 * Turns the choices of the bedroom menus into ids stored in the save, and those ids into what the
 * map shows. An id leads to a row, and the row's action string decides which slot apply fills or
 * empties. Ownership is read from event flags through the same rows, and the menus are built from
 * it. The visibility and tiles methods only read a placement, so they have to be asked again after
 * apply or clearOtherSide has changed one.
 */
#include "save/gen2/Decorations.h"

#include "core/gen2/Data.h"

namespace kirvane::gen2 {

namespace {

using DecorationSlot = Decorations::Slot;

// The value of a Slot is the index here, so the order must be that of the enum. A name moved alone
// would make in and put use another slot's field.
constexpr Name SLOTS[] = {"bed"_n,     "carpet"_n,  "plant"_n,        "poster"_n,
                          "console"_n, "bigDoll"_n, "leftOrnament"_n, "rightOrnament"_n};
constexpr int FIRST_BED = 2, FIRST_POSTER = 16;

// An ornament has no slot until the player has named a side.
struct ActionPair {
  std::string_view setUp, putAway;
  std::optional<DecorationSlot> slot;
};
// Both actions of a pair lead to one slot, and apply tells them apart by comparing with putAway.
constexpr ActionPair ACTIONS[] = {{"SET_UP_BED", "PUT_AWAY_BED", DecorationSlot::bed},
                                  {"SET_UP_CARPET", "PUT_AWAY_CARPET", DecorationSlot::carpet},
                                  {"SET_UP_PLANT", "PUT_AWAY_PLANT", DecorationSlot::plant},
                                  {"SET_UP_POSTER", "PUT_AWAY_POSTER", DecorationSlot::poster},
                                  {"SET_UP_CONSOLE", "PUT_AWAY_CONSOLE", DecorationSlot::console},
                                  {"SET_UP_BIG_DOLL", "PUT_AWAY_BIG_DOLL", DecorationSlot::bigDoll},
                                  {"SET_UP_DOLL", "PUT_AWAY_DOLL", std::nullopt}};

// By their variable sprite, with the flag that hides each.
constexpr std::pair<DecorationSlot, int> OBJECT_SLOTS[] = {{DecorationSlot::console, 1857},
                                                           {DecorationSlot::leftOrnament, 1858},
                                                           {DecorationSlot::rightOrnament, 1859},
                                                           {DecorationSlot::bigDoll, 1860}};

// A carpet is three blocks that follow one another in the tileset.
constexpr struct {
  DecorationSlot slot;
  // The offset is added to the sprite of the placed decoration. A carpet with sprite 8 gives 8 at
  // (0, 0), 9 at (0, 1), 10 at (1, 1) and 9 again at (2, 1).
  int x, y, offset = 0;
} BEDROOM_BLOCKS[] = {{DecorationSlot::bed, 0, 2},       {DecorationSlot::plant, 3, 2},
                      {DecorationSlot::poster, 3, 0},    {DecorationSlot::carpet, 0, 0},
                      {DecorationSlot::carpet, 0, 1, 1}, {DecorationSlot::carpet, 1, 1, 2},
                      {DecorationSlot::carpet, 2, 1, 1}};

// Null for an action that is in no pair, which callers take as a row that cannot be placed.
const ActionPair* pairWith(const std::string& action) {
  for (const ActionPair& pair : ACTIONS)
    if (action == pair.setUp || action == pair.putAway) return &pair;
  return nullptr;
}

DecorationSlot ornamentSlot(bool left) {
  return left ? DecorationSlot::leftOrnament : DecorationSlot::rightOrnament;
}

}  // namespace

int Decorations::Placement::in(Slot slot) const {
  return get(SLOTS[static_cast<int>(slot)]).integer();
}

void Decorations::Placement::put(Slot slot, int id) {
  set(SLOTS[static_cast<int>(slot)], id);
}

Decorations::Placement Decorations::state(const Save& save) {
  // Asked before the block is fetched, so that the answer is about the save as it came. A table
  // that is there but has empty slots is left alone, or a bed that was put away would come back.
  const bool unfurnished = !save.absent() && save.table("decorations"_n).absent();
  Placement placed(save.block("decorations"_n));
  if (unfurnished) {
    placed.put(Slot::bed, FIRST_BED);
    placed.put(Slot::poster, FIRST_POSTER);
  }
  return placed;
}

Decorations::Row Decorations::attributes(int id) const {
  const Value key = idFor(id);
  // The dataset's row wins as a whole. The built-in one is used only when the dataset has none,
  // and no fields are mixed.
  const Row merged(Data(data_).decorations().get(key));
  return merged.absent() ? Row(builtIn().byId().get(key)) : merged;
}

std::string Decorations::name(int id) const {
  const Row row = attributes(id);
  // A lambda, so that species are looked up only for the types whose row name is a species' id.
  const auto species = [&] { return Data(data_).speciesName(row.name()); };
  switch (row.type()) {
    case BED:
      return row.name() + " BED";
    case CARPET:
      return row.name() + " CARPET";
    case POSTER:
      return species() + " POSTER";
    case DOLL:
      return species() + " DOLL";
    case BIGDOLL:
      return "BIG " + species();
    default:
      return row.name();
  }
}

// A row without a flag, or an id without a row, counts as not owned.
bool Decorations::owns(const EventFlags& events, int id) const {
  const auto flag = attributes(id).flag();
  return flag && events.get(*flag);
}

// True means that the decoration has a flag, not that it is new: giving one twice is true both
// times.
bool Decorations::give(EventFlags events, int id) const {
  const auto flag = attributes(id).flag();
  if (flag) events.set(*flag);
  return flag.has_value();
}

bool Decorations::giveFlag(const EventFlags& events, int decoFlag) const {
  const auto id = idForFlag(decoFlag);
  return id && give(events, *id);
}

std::vector<Decorations::Category> Decorations::ownedCategories(const EventFlags& events) const {
  std::vector<Category> owned;
  for (const Category& category : CATEGORIES)
    if (!rows(events, category).empty()) owned.push_back(category);
  return owned;
}

// Both ends of the category's range count. With a range of 2 to 5 of which 2 and 4 are owned, the
// list is 2, 4, the category's id and 0. An empty list is what makes ownedCategories leave the
// category out.
std::vector<int> Decorations::rows(const EventFlags& events, const Category& category) const {
  std::vector<int> ids;
  for (int id = category.first; id <= category.last; id++)
    if (owns(events, id)) ids.push_back(id);
  if (!ids.empty()) ids.insert(ids.end(), {category.id, CANCEL});
  return ids;
}

// True for the row that puts ornaments away as well, since that too must know which side to empty.
bool Decorations::asksForSide(int id) const {
  const ActionPair* pair = pairWith(attributes(id).action());
  return pair && !pair->slot;
}

Decorations::Outcome Decorations::apply(Placement placed, int id, std::optional<Side> side) const {
  const std::string action = attributes(id).action();
  const ActionPair* pair = pairWith(action);
  // The empty outcome has no pages and reports no change, and the placement is still untouched
  // here.
  if (placed.absent() || !pair || (!pair->slot && !side)) return {};
  // The fallback is worked out even when the pair has a slot. Without a side it comes to the right
  // ornament, but then the check above has made sure that it is not used.
  const Slot slot = pair->slot.value_or(ornamentSlot(side == Side::left));
  // Read before either put below, because the texts name what was there before.
  const int before = placed.in(slot);

  if (action == pair->putAway) {
    placed.put(slot, 0);
    if (before == 0) return {false, {Strings::get("There's nothing to\nput away.")}};
    // Names the old decoration, for here the id is that of the menu's row.
    return {true, {Strings::get("Put away the\n%s.", name(before))}};
  }
  if (before == id) return {false, {Strings::get("That's already set\nup.")}};
  placed.put(slot, id);
  if (before == 0) return {true, {Strings::get("Set up the\n%s.", name(id))}};
  // With bed 2 in place and bed 3 chosen, the slot now holds 3, and the two pages name 2 and then
  // 3.
  return {true, {Strings::get("Put away the\n%s", name(before)), Strings::get("and set up the\n%s.", name(id))}};
}

void Decorations::clearOtherSide(Placement placed, int id, Side side) {
  // The test is for the right side so that the opposite slot comes out: a left side gives the
  // right ornament.
  const Slot other = ornamentSlot(side == Side::right);
  if (id != 0 && placed.in(other) == id) placed.put(other, 0);
}

std::vector<Decorations::Figure> Decorations::visibility(const Placement& placed) const {
  std::vector<Figure> figures;
  // The sprite number is the position in OBJECT_SLOTS, so reordering that table changes which
  // sprite shows which slot. An empty slot still gets its entry, without a byte, as does an id
  // that has no row.
  for (int sprite = 0; const auto& [slot, flag] : OBJECT_SLOTS) {
    const Row row = placed.in(slot) != 0 ? attributes(placed.in(slot)) : Row();
    figures.push_back({sprite++, flag, row.absent() ? std::nullopt : std::optional(row.sprite())});
  }
  return figures;
}

std::vector<Decorations::Block> Decorations::tiles(const Placement& placed) const {
  std::vector<Block> blocks;
  // An empty slot and a sprite of 0 both add no block.
  for (const auto& [slot, x, y, offset] : BEDROOM_BLOCKS)
    if (const int block = placed.in(slot) != 0 ? attributes(placed.in(slot)).sprite() : 0)
      blocks.push_back({x, y, block + offset});
  return blocks;
}

}  // namespace kirvane::gen2
