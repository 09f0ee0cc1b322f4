/*
 * Translates the numbers in scripts into dataset ids, labels and records. `idIn` tries the order
 * list first and falls back to a search through the records by their `index`, which is how added
 * records are found.
 */
#include "world/gen2/Numbers.h"

namespace kirvane::gen2 {

namespace {

std::string idWithIndex(const Table& records, const Value& number) {
  for (const auto& [id, record] : records.entries())
    if (Table(record).get("index"_n).is(number)) return id.text();
  return "";
}

}  // namespace

// What a mod has added is in none of the cartridge's lists.
std::string Numbers::idIn(const Name& order, const Table& records, const Value& number) const {
  if (number.absent()) return "";
  // Text is taken for an id already and skips the list.
  const Value id = number.kind() == Kind::text ? number : Data(data_).constants().table(order).get(number);
  // An id counts only if it has a record; otherwise the search by `index` decides.
  return !id.absent() && !records.table(id).absent() ? id.text() : idWithIndex(records, number);
}

std::string Numbers::labelIn(const Name& order, const Value& number) const {
  // These numbers start at 0 and the list at 1, so number 0 reads entry 1.
  return number.text(data_.table("audio"_n).table(order).get(Value(number.number(-1) + 1)).text());
}

std::string Numbers::map(int group, const Value& number) const {
  const Table maps = Data(data_).maps();
  // An id needs no group, so `group` is ignored here.
  if (number.kind() == Kind::text) return maps.table(number).absent() ? "" : number.text();
  for (const auto& [id, def] : maps.entries())
    if (Table(def).get("group"_n).is(group) && Table(def).get("map"_n).is(number)) return id.text();
  return "";
}

Table Numbers::sprite(const Value& number) const {
  const Table sprites = Data(data_).sprites();
  return sprites.table(Value(idIn("spriteOrder"_n, sprites, number)));
}

Table Numbers::trainerClass(const Value& number) const {
  const Table classes = Data(data_).trainers().table("classes"_n);
  return number.absent() ? Table() : classes.table(Value(number.text(idWithIndex(classes, number))));
}

Value Numbers::standardScript(const std::string& label) const {
  return data_.table("gen2StdScripts"_n).table("scripts"_n).table(Value(label)).get("key"_n);
}

}  // namespace kirvane::gen2
