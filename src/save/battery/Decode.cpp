// From a battery image to a save.
#include <algorithm>

#include "base/text/Format.h"
#include "inventory/Badges.h"
#include "save/battery/GenSave.h"
#include "save/battery/NamedFlags.h"
#include "save/battery/Records.h"

namespace kirvane::battery {

namespace {

// The steps read fields through `image_` and gather them in one save. Two orders matter:
// `readPlaces` adds the spot to the player that `readPlayer` has set, and `readItems` sets the
// inventory before the badges go into it. The bytes and the crosswalks are borrowed and must
// outlive the object; nothing here writes to the bytes.
class Decoder {
 public:
  Decoder(std::string& bytes, const CrosswalkSet& set) : image_(bytes), set_(set) {}

  GenSave::Decoded run() {
    readPlayer();
    readItems();
    readMonsters();
    readFlags();
    readObjects();
    readPlaces();
    return {save_, warnings_};
  }

 private:
  int number(Field field) const { return image_[field].number(); }

  void readPlayer() {
    save_.set("meta"_n, Table::make({{"format"_n, "gen1_import"}}));
    save_.set("player"_n, Table::make({{"name"_n, decodeName(image_[OFFSETS.playerName], set_)},
                                       {"rival"_n, decodeName(image_[OFFSETS.rivalName], set_)},
                                       {"id"_n, number(OFFSETS.playerId)}}));
    save_.money(image_[OFFSETS.money].bcd());
    save_.coins(image_[OFFSETS.coins].bcd());
    save_.set("voskdex"_n, Table::make({{"owned"_n, marked(OFFSETS.voskdexOwned, set_.dex, 1)},
                                        {"seen"_n, marked(OFFSETS.voskdexSeen, set_.dex, 1)}}));
    // Hours and minutes are joined first, then turned to seconds with the frames as a fraction: 1
    // h 2 min 3 s and 30 frames give 62 minutes, then 3723.5 seconds.
    const int minutes = number(OFFSETS.playTimeHours) * 60 + number(OFFSETS.playTimeMinutes);
    save_.set("playTime"_n, minutes * 60 + number(OFFSETS.playTimeSeconds) +
                                number(OFFSETS.playTimeFrames) / double{FRAMES_A_SECOND});
    if (set_.hasFollower()) save_.set("bramblitHappiness"_n, number(OFFSETS.bramblitHappiness));
  }

  // Only raised bits get an entry, so a missing name means a cleared bit. `firstNumber` is the
  // number that bit 0 stands for: with 1, row 10 is bit 9, the second bit of the second byte. A
  // row whose bit lies outside the field raises.
  Table marked(Field flags, const Crosswalk& names, int firstNumber) const {
    Table marks = Table::make();
    for (const auto& [index, name] : names.rows())
      if (image_[flags].flag(index - firstNumber)) marks.set(name, true);
    return marks;
  }

  void readItems() {
    const ItemList bag = decodeItemList(image_[OFFSETS.bagItems], set_);
    const ItemList stored = decodeItemList(image_[OFFSETS.pcItems], set_);
    save_.set("inventory"_n, bag.counts);
    save_.set("bagOrder"_n, bag.order);
    save_.set("pcItems"_n, stored.counts);
    save_.set("pcOrder"_n, stored.order);
    size_t bit = 0;
    // The place in the list is the bit. A save keeps badges among the items, so they join the
    // inventory set above; `writeItems` of the encoder takes them out again.
    for (const Table& badge : Badges::list())
      if (image_[OFFSETS.badges].flag(bit++)) save_.inventory().set(Badges::itemFor(badge), 1);
  }

  // Absent monsters are skipped and the later ones close up. The list of species and its end mark
  // are not consulted.
  Table monstersOf(Field place, Region layout) const {
    const ImageView region = image_[place];
    Table monsters = Table::make();
    // The count can be any byte. Past the capacity `record` would run into the owners' names, so a
    // count of 255 in a party still reads six slots.
    const size_t count = std::min<size_t>(region[layout.count()].number(), layout.capacity);
    for (size_t slot = 0; slot < count; slot++) {
      Monster monster = decodeMon(region[layout.record(slot)], set_);
      if (monster.absent()) continue;
      monster.set("ot"_n, decodeName(region[layout.ot(slot)], set_));
      const std::string name = decodeName(region[layout.nickname(slot)], set_);
      // A nickname equal to the species' name is left out; the encoder's `nameOf` fills it in
      // again.
      if (name != speciesName(set_, monster.species())) monster.nickname(name);
      monsters.append(monster);
    }
    return monsters;
  }

  void readMonsters() {
    save_.set("party"_n, monstersOf(OFFSETS.partyData, PARTY_REGION));
    // The high bit is no part of the number, and the rest counts from zero: 0x83 is box 4. A
    // number that is too high becomes the last box.
    const int current = std::min((number(OFFSETS.currentBoxNum) & ~BOXES_IN_USE) + 1, Boxes::COUNT);
    // Empty boxes are appended too, since a box is found by its place in the list.
    for (int box = 1; box <= Boxes::COUNT; box++)
      save_.ensure("boxes"_n).append(
          monstersOf(box == current ? OFFSETS.curBoxData : OFFSETS.storedBox(box), BOX_REGION));
    save_.set("currentBox"_n, current);
  }

  void readFlags() {
    Table flags = marked(OFFSETS.eventFlags, set_.events, 0);
    for (const auto& [name, field, bit] : NAMED_FLAGS)
      if (image_[field].flag(bit)) flags.set(Value(name), true);
    // One bit of the cartridge answers to two names in a save, so both are set here.
    if (flags.get(Value(VOUCHER_IN_TABLE)).isTrue()) flags.set(Value(VOUCHER_IN_SCRIPTS), true);
    save_.set("flags"_n, flags);
  }

  void readObjects() {
    // A raised bit hides the object, hence the negation.
    for (const ToggleRow& row : set_.toggles)
      save_.ensure("objectToggles"_n).ensure(row.map).set(row.object, !image_[OFFSETS.toggleObjectFlags].flag(row.bit));
    if (set_.tables.hiddenItems.absent()) return;
    Table taken = save_.ensure("hiddenTaken"_n);
    for (size_t bit = 0; bit < set_.hiddenKeys.size(); bit++)
      if (image_[OFFSETS.hiddenItemFlags].flag(bit)) taken.set(set_.hiddenKeys[bit], true);
  }

  void readPlaces() {
    Table visited = save_.ensure("visited"_n);
    for (int town = 0; town < TOWNS; town++)
      if (const Value id = set_.maps.id(town); !id.absent() && image_[OFFSETS.townVisited].flag(town))
        visited.set(id, true);
    // An unknown map leaves the player without a spot, coordinates included. The encoder then
    // leaves the position in the image as it is.
    if (const Value id = set_.maps.id(number(OFFSETS.curMap)); !id.absent())
      save_.player().spot({id.text(), number(OFFSETS.xCoord), number(OFFSETS.yCoord)});
    else
      warnings_.push_back(formatText("unknown map index %d, defaulting spawn", number(OFFSETS.curMap)));
    if (const Value id = set_.maps.id(number(OFFSETS.lastMap)); !id.absent())
      save_.set("lastOutdoor"_n, Table::make({{"id"_n, id}}));
  }

  const ImageView image_;
  const CrosswalkSet& set_;
  Save save_{Table::make()};
  std::vector<std::string> warnings_;
};

}  // namespace

std::optional<bool> GenSave::mainChecksumValid(std::string_view bytes) {
  if (bytes.size() < OFFSETS.mainChecksum.end()) return std::nullopt;
  // A view needs a string that it may write to, so the head is copied.
  std::string head(bytes.substr(0, OFFSETS.mainChecksum.end()));
  const ImageView image(head);
  return image[OFFSETS.checksummed].checksum() == image[OFFSETS.mainChecksum].number();
}

GenSave::Decoded GenSave::decode(std::string bytes, const CrosswalkSet& set) {
  if (bytes.size() != SAVE_SIZE) throw Error("expected a 32768-byte save");
  Decoded decoded = Decoder(bytes, set).run();
  // The size check above guarantees that there is an answer to dereference. A mismatch is only a
  // warning, put before those of the decoder.
  if (!*mainChecksumValid(bytes)) decoded.warnings.insert(decoded.warnings.begin(), CHECKSUM_WARNING);
  // The whole image stays with the save, as the template that a later `encode` writes over.
  decoded.save.set("rawImport"_n, bytes);
  return decoded;
}

}  // namespace kirvane::battery
