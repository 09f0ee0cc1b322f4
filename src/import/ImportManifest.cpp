/*
 * Reads typed records out of a manifest's nested tables. Entry's getters, but for optionalText,
 * raise Error through lacks() where a field is missing or of another kind. The records' methods
 * use them for required fields and go straight to fields() where something may be absent. Lists in
 * the tables count from 1, the vectors made from them from 0.
 */
#include "import/ImportManifest.h"

#include "base/text/Format.h"

namespace kirvane::manifest {

namespace {

[[noreturn]] void lacks(const Name& key) {
  throw Error(formatText("ROM import metadata lacks %s", key.text()));
}

}  // namespace

std::string Entry::text(const Name& key) const {
  Value value = fields_.get(key);
  if (value.kind() != Kind::text) lacks(key);
  return value.text();
}

int Entry::number(const Name& key, int most) const {
  Value value = fields_.get(key);
  if (value.kind() != Kind::number) lacks(key);
  // Both ends are allowed: with the 2048 of pixels(), 0 and 2048 pass, while -1 and 2049 raise.
  if (value.number() < 0 || value.number() > most)
    throw Error(formatText("ROM import metadata has no usable %s: %s", key.text(), value.shown()));
  return value.integer();
}

Table Entry::table(const Name& key) const {
  Table value = fields_.table(key);
  if (value.absent()) lacks(key);
  return value;
}

std::vector<std::string> Entry::names(const Name& key) const {
  Table list = table(key);
  std::vector<std::string> names(list.length());
  for (size_t at = 0; at < names.size(); at++) names[at] = list.get(static_cast<int>(at) + 1).text();
  return names;
}

std::optional<std::string> Entry::optionalText(const Name& key) const {
  Value value = fields_.get(key);
  if (value.kind() != Kind::text) return std::nullopt;
  return value.text();
}

Table AnyManifest::symbols(const std::string& romSha1) const {
  Table merged = Table::make();
  // The revision comes last because set() replaces what the first layer put under the same label;
  // labels it does not mention keep their place.
  for (const Table& layer : {table("symbols"_n), revisions().table(Value(romSha1))})
    for (const auto& [label, place] : layer.entries()) merged.set(label, place);
  return merged;
}

bool AnyManifest::describes(const std::string& dump) const {
  return dump == romSha1() || !revisions().table(Value(dump)).absent();
}

std::optional<SpriteSheet> Sprites::surfBramblit() const {
  Table sheet = fields().table("surfBramblit"_n);
  if (sheet.absent()) return std::nullopt;
  return SpriteSheet(sheet);
}

int SlotSymbols::tiles(const std::string& symbol) const {
  // The row is wrapped as a SlotSymbols because number() is protected and can be called here only
  // through this type. Its default limit just holds two bytes: 255 * 256 + 255 = 0xFFFF.
  return SlotSymbols(table("symbols"_n).table(Value(symbol))).number("tiles"_n);
}

std::vector<std::string> Field::bubbles() const {
  const Table list = fields().table("emotionBubbles"_n).table("bubbles"_n);
  std::vector<std::string> names;
  for (int at = 1; at <= list.length(); at++) names.push_back(list.table(at).get("name"_n).text());
  return names;
}

TrashCans Field::trashCans() const {
  return TrashCans(Field(table("hiddenExtras"_n)).table("trashCans"_n));
}

std::vector<int> Audio::programBanks() const {
  Table list = fields().table("programBanks"_n);
  // A list that is there but empty gives no banks, not these.
  if (list.absent()) return {2, 8, 31};
  std::vector<int> banks(list.length());
  for (size_t at = 0; at < banks.size(); at++) banks[at] = list.get(static_cast<int>(at) + 1).integer();
  return banks;
}

std::optional<TrainerPic> ImportManifest::trainerPic(int number) const {
  Table pic = fields().table("trainerPics"_n).table(number);
  // Tests for empty, not just absent, so that a record without fields gives no picture instead of
  // raising later in label().
  if (pic.empty()) return std::nullopt;
  return TrainerPic(pic);
}

Table ImportManifest::partyOverride(const std::string& trainer) const {
  return fields().table("trainerPartyOverrides"_n).table(Value(trainer));
}

}  // namespace kirvane::manifest
