/*
 * Registers the record shapes of held items, phone contacts, decorations, nuttels, landmarks and
 * radio channels. Each registry gets a single spec with a shape and nothing more: no extra check,
 * reader or writer.
 */
#include "mods/catalogue/Catalogue.h"

namespace kirvane::schema {

namespace {

// Only "index" is required. A map, if given, has to be an id of the "maps" registry, while class,
// member, callee and caller are plain strings. In the two time fields 7 means all three times of
// day and 0 means none.
FieldType phoneContact() {
  const FieldType timesOfDay = integer(0, 7);  // a bit each for morning, day and night
  return fields({
      {"index", integer(0)},
      {"number", opt(byte)},
      {"class", opt(str)},
      {"member", opt(str)},
      {"map", opt(id("maps"))},
      {"calleeTime", opt(timesOfDay)},
      {"callerTime", opt(timesOfDay)},
      {"callee", opt(str)},
      {"caller", opt(str)},
      {"calleeKey", opt(str)},
      {"callerKey", opt(str)},
  });
}

}  // namespace

void Catalogue::addGen2Systems() {
  add("held_items", {.value = fields({{"heldEffect", str}, {"heldParameter", opt(byte)}})});
  add("phone_contacts", {.value = phoneContact()});
  add("decorations",
      {.value = fields(
           {{"type", integer(1, 6)}, {"name", str}, {"action", opt(str)}, {"flag", integer(0)}, {"sprite", byte}})});
  // The index starts at 1 here, while that of landmarks and phone contacts may be 0.
  add("nuttels",
      {.value = fields({{"nuttel", itemId}, {"ball", itemId}, {"event", integer(0)}, {"index", integer(1)}})});
  add("landmarks",
      {.value =
           fields({{"id", opt(str)}, {"name", str}, {"x", integer(0)}, {"y", integer(0)}, {"index", integer(0)}})});
  add("radio_channels", {.value = fields({{"channel", byte}, {"name", opt(str)}})});
}

}  // namespace kirvane::schema
