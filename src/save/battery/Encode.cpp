// From a save to a battery image.
#include <cmath>

#include "base/Merge.h"
#include "base/text/Format.h"
#include "base/text/Join.h"
#include "inventory/Badges.h"
#include "save/Options.h"
#include "save/battery/GenSave.h"
#include "save/battery/MapContext.h"
#include "save/battery/NamedFlags.h"
#include "save/battery/Records.h"

namespace kirvane::battery {

namespace {

// The limits of money, coins and hours follow their fields: three BCD bytes hold six digits, two
// hold four, and a plain byte ends at 255.
constexpr int MOST_MONEY = 999999, MOST_COINS = 9999, MOST_HOURS = 255, MOST_HAPPINESS = 255, FIRST_HAPPINESS = 90;
constexpr int TEXT_DELAY_MASK = 0x07, SET_STYLE = 0x40, NO_ANIMATIONS = 0x80;

// The limits are applied before the cast, because casting a double that an int cannot hold is
// undefined. A NaN becomes 0, and a fraction is dropped: 12.9 gives 12.
int capped(double number, int most) {
  return static_cast<int>(std::fmin(std::fmax(number, 0), most));
}

// Any length but the full one raises, since the layout's offsets hold for a whole image alone.
std::string startingBytes(const Save& save) {
  const Value raw = save.get("rawImport"_n);
  std::string bytes = raw.absent() ? std::string(SAVE_SIZE, '\0') : raw.text();
  if (bytes.size() != SAVE_SIZE) throw Error("the imported image is damaged");
  return bytes;
}

// Lays the save over the starting bytes, so that whatever no step writes stays as it was in the
// template. Monsters come before items, because the check for an empty party reads `stayedBehind_`
// while it can hold nothing but party members. The checksums come last, as any later write would
// make them stale.
class Encoder {
 public:
  Encoder(const Save& save, const CrosswalkSet& set) : save_(save), set_(set) {}

  Result<GenSave::Encoded> run() {
    writePlayer();
    writeClock();
    // With a template, its own options byte stays.
    if (!hasTemplate_) writeOptions();
    if (!save_.table("flags"_n).absent()) writeFlags();
    writeObjects();
    if (const auto written = writeMonsters(); !written) return written.failure();
    writeItems();
    if (const auto written = writePlaces(); !written) return written.failure();
    writeChecksums();
    return GenSave::Encoded{bytes_, stayedBehind_};
  }

 private:
  std::string playerName() const { return save_.player().get("name"_n).text("OXA"); }
  void writeName(ImageView field, const std::string& text) const { encodeName(field, text, !hasTemplate_, set_); }

  // Clears as well as sets: a name that is missing from `marks` lowers its bit. Bits without a row
  // keep what the template had.
  void writeMarks(Field flags, const Crosswalk& names, int firstNumber, const Table& marks) const {
    for (const auto& [index, name] : names.rows()) image_[flags].putFlag(index - firstNumber, marks.get(name).isTrue());
  }

  void writePlayer() const {
    writeName(image_[OFFSETS.playerName], playerName());
    writeName(image_[OFFSETS.rivalName], save_.player().get("rival"_n).text("TULM"));
    image_[OFFSETS.playerId].put(save_.player().id().value_or(0));
    image_[OFFSETS.money].putBcd(capped(save_.get("money"_n).number(), MOST_MONEY));
    image_[OFFSETS.coins].putBcd(capped(save_.get("coins"_n).number(), MOST_COINS));
    writeMarks(OFFSETS.voskdexOwned, set_.dex, 1, save_.owned());
    writeMarks(OFFSETS.voskdexSeen, set_.dex, 1, save_.seen());
    if (!set_.hasFollower()) return;
    const double happiness = save_.get("bramblitHappiness"_n).number(FIRST_HAPPINESS);
    image_[OFFSETS.bramblitHappiness].put(capped(happiness, MOST_HAPPINESS));
  }

  // The time is rounded to the nearest frame and then split. 3723.5 seconds are 223410 frames: 1
  // hour of 216000, 2 minutes of 3600, 3 seconds of 60, and 30 frames over. Beyond 255:59:59 and
  // 59 frames the clock stays there, and the uncapped value raises the maxed byte.
  void writeClock() const {
    constexpr int MINUTE = 60 * FRAMES_A_SECOND, HOUR = 60 * MINUTE, LAST_FRAME = (MOST_HOURS + 1) * HOUR - 1;
    const double played = std::floor(save_.get("playTime"_n).number() * FRAMES_A_SECOND + 0.5);
    const int frames = capped(played, LAST_FRAME);
    image_[OFFSETS.playTimeHours].put(frames / HOUR);
    image_[OFFSETS.playTimeMaxed].put(played > LAST_FRAME);
    image_[OFFSETS.playTimeMinutes].put(frames % HOUR / MINUTE);
    image_[OFFSETS.playTimeSeconds].put(frames % MINUTE / FRAMES_A_SECOND);
    image_[OFFSETS.playTimeFrames].put(frames % FRAMES_A_SECOND);
  }

  void writeOptions() const {
    const Options options = Options::of(save_);
    // The highest bit means that animations are off, so it is the reverse of the save's option.
    // Speed 3 with the set style and animations gives 0x43.
    image_[OFFSETS.options].put((options.textSpeed() & TEXT_DELAY_MASK) |
                                (options.get("battleStyle"_n).text() == "set" ? SET_STYLE : 0) |
                                (options.animations() ? 0 : NO_ANIMATIONS));
  }

  void writeItems() {
    // A copy, because the badges are blanked in it and the save must stay as it is. Left in, they
    // would be encoded as items although they have bits of their own.
    Table bag = Merge::shallowCopy(save_.inventory());
    size_t bit = 0;
    for (const Table& badge : Badges::list()) {
      image_[OFFSETS.badges].putFlag(bit++, Badges::held(save_, badge));
      bag.set(Badges::itemFor(badge), {});
    }
    // The count lies in a byte before the list, and is what the encoding of the list returns.
    image_[OFFSETS.numBagItems].put(
        encodeItemList(image_[OFFSETS.bagItems], {bag, save_.table("bagOrder"_n)}, set_, stayedBehind_));
    image_[OFFSETS.numPcItems].put(
        encodeItemList(image_[OFFSETS.pcItems], {save_.pcItems(), save_.table("pcOrder"_n)}, set_, stayedBehind_));
    // The field was capped in `writePlayer`; here the rest is reported. Of 1200000, 999999 are
    // stored and 200001 stay behind.
    if (const double money = save_.get("money"_n).number(); money > MOST_MONEY)
      stayedBehind_.push_back(formatText("¥%.0f", money - MOST_MONEY));
  }

  // Cleared too: a switch or a league run that the game has reset must not come back from the template.
  void writeFlags() const {
    const Table flags = save_.table("flags"_n);
    writeMarks(OFFSETS.eventFlags, set_.events, 0, flags);
    // Either name is enough to raise the shared bit. This must follow `writeMarks`, which lowers
    // the bit when only the scripts' name is set.
    if (const auto bit = set_.events.index(VOUCHER_IN_TABLE); bit && flags.get(Value(VOUCHER_IN_SCRIPTS)).isTrue())
      image_[OFFSETS.eventFlags].putFlag(*bit, true);
    for (const auto& [name, field, bit] : NAMED_FLAGS) image_[field].putFlag(bit, flags.get(Value(name)).isTrue());
  }

  // A cartridge has one bit for what a save keeps in three places.
  bool isShown(const ToggleRow& row) const {
    // The save's own toggle goes before the edition's first state. An object that is still shown
    // after that is hidden if its item was taken or its trainer beaten.
    const Value toggle = save_.objectToggles().table(row.map).get(row.object);
    if (!(toggle.absent() ? row.shownAtFirst : toggle.truthy())) return false;
    for (const Table& object : ListOf<Table>(set_.mapDef(row.map).get("objects"_n))) {
      if (object.get("name"_n).text() != row.object) continue;
      // Such keys are made of the map and the object's index, as in `somemap_obj_3`. The first
      // object of the right name decides; one that the map does not list stays shown.
      const Value key = row.map + "_obj_" + object.get("index"_n).shown();
      return !(object.get("item"_n).truthy() && save_.table("itemsTaken"_n).get(key).truthy()) &&
             !(object.get("kirvane"_n).truthy() && save_.defeatedTrainers().get(key).truthy());
    }
    return true;
  }

  void writeObjects() const {
    // A raised bit means hidden, as in the decoder.
    for (const ToggleRow& row : set_.toggles) image_[OFFSETS.toggleObjectFlags].putFlag(row.bit, !isShown(row));
    for (size_t bit = 0; bit < set_.hiddenKeys.size(); bit++)
      image_[OFFSETS.hiddenItemFlags].putFlag(bit, save_.table("hiddenTaken"_n).get(set_.hiddenKeys[bit]).truthy());
  }

  std::string nameOf(const Monster& monster) const {
    return monster.nickname().value_or(speciesName(set_, monster.species()));
  }

  // A species without a number would be an empty slot in the middle, which breaks a cartridge's list.
  std::vector<Monster> thoseWhoFit(const Table& list, Region layout) {
    // Keeps the order of the list. Those without a number take up no room, so a later monster can
    // still fit. Whoever is kept has a number, on which `writeRegion` relies.
    std::vector<Monster> monsters;
    for (const Monster& monster : ListOf<Monster>(list)) {
      if (monster.absent()) throw Error("a monster is not a record");
      if (set_.species.index(monster.species()) && monsters.size() < layout.capacity)
        monsters.push_back(monster);
      else
        stayedBehind_.push_back(nameOf(monster));
    }
    return monsters;
  }

  // Expects a list from `thoseWhoFit`, no longer than the capacity and with known species. Records
  // behind the last monster keep their old bytes; the count and the end mark cut them off.
  void writeRegion(Field place, Region layout, const std::vector<Monster>& monsters) const {
    const ImageView region = image_[place];
    region[layout.count()].put(monsters.size());
    for (size_t slot = 0; slot < monsters.size(); slot++) {
      const Monster& monster = monsters[slot];
      encodeMon(region[layout.record(slot)], monster, set_);
      region[layout.species(slot)].put(*set_.species.index(monster.species()));
      writeName(region[layout.ot(slot)], monster.ot().value_or(playerName()));
      writeName(region[layout.nickname(slot)], nameOf(monster));
    }
    // There is room for the mark even when the region is full: in a party of six it takes byte 7,
    // and the records start at byte 8.
    region[layout.species(monsters.size())].put(END_OF_LIST);
  }

  Result<void> writeMonsters() {
    const std::vector<Monster> party = thoseWhoFit(save_.party(), PARTY_REGION);
    // A party that was empty from the start passes; one that became empty because nobody fits is a
    // failure.
    if (party.empty() && !stayedBehind_.empty())
      return Failure{"the cartridge knows nobody in the party: " + joinedBy(", ", stayedBehind_)};
    writeRegion(OFFSETS.partyData, PARTY_REGION, party);

    const Boxes boxes = save_.boxes();
    const int current = boxes.current();
    const ImageView number = image_[OFFSETS.currentBoxNum];
    // Boxes count from zero here. The high bit is kept from a template and raised without one, so
    // box 4 becomes 0x83 on a fresh image.
    number.put((current - 1) | (hasTemplate_ ? number.number() & BOXES_IN_USE : BOXES_IN_USE));
    for (int box = 1; box <= Boxes::COUNT; box++) {
      const std::vector<Monster> monsters = thoseWhoFit(boxes.box(box), BOX_REGION);
      writeRegion(OFFSETS.storedBox(box), BOX_REGION, monsters);
      // The open box goes to its bank and to the working copy, which is the one that the decoder
      // reads.
      if (box == current) writeRegion(OFFSETS.curBoxData, BOX_REGION, monsters);
    }

    // A monster in the daycare and the one from the fossil are reported by name but not written.
    if (const Monster boarder(save_.table("daycare"_n).get("mon"_n)); !boarder.absent())
      stayedBehind_.push_back(nameOf(boarder));
    if (const Value fossil = save_.get("labFossilMon"_n); !fossil.absent())
      stayedBehind_.push_back(speciesName(set_, fossil.text()));
    return {};
  }

  Result<void> writePlaces() const {
    if (const Table visited = save_.table("visited"_n); !visited.absent())
      for (int town = 0; town < TOWNS; town++)
        image_[OFFSETS.townVisited].putFlag(town, visited.get(set_.maps.id(town)).truthy());
    if (const Value id = save_.lastOutdoor().get("id"_n); !id.absent())
      image_[OFFSETS.lastMap].put(set_.maps.index(id.text()).value_or(0));

    const Spot spot = save_.player().spot();
    // Without a spot the map, the coordinates and the window keep their bytes.
    if (spot.map.empty()) return {};
    // Must be read before the new position is written below.
    const Spot stored{set_.maps.id(image_[OFFSETS.curMap].number()).text(), image_[OFFSETS.xCoord].number(),
                      image_[OFFSETS.yCoord].number()};
    // A player who has not moved keeps the template's window byte for byte; any other spot, or an
    // image without a template, needs a new one.
    if (hasTemplate_ && spot == stored) return {};
    const auto window = MapContext::build(set_, spot);
    if (!window) return window.failure();
    for (const auto& [field, bytes] : window->writes) image_[field].putBytes(bytes);
    image_[OFFSETS.curMap].put(set_.maps.index(spot.map).value_or(0));
    image_[OFFSETS.xCoord].put(spot.x);
    image_[OFFSETS.yCoord].put(spot.y);
    return {};
  }

  // The sums lie outside the ranges that they cover, so their order among themselves does not
  // matter.
  void writeChecksums() const {
    image_[OFFSETS.mainChecksum].put(image_[OFFSETS.checksummed].checksum());
    for (const BoxBank& bank : OFFSETS.banks) {
      image_[bank.checksum()].put(image_[bank.boxes()].checksum());
      for (size_t box = 0; box < BoxBank::BOXES; box++)
        image_[bank.boxChecksum(box)].put(image_[bank.box(box)].checksum());
    }
  }

  const Save& save_;
  const CrosswalkSet& set_;
  const bool hasTemplate_ = !save_.get("rawImport"_n).absent();
  // Must be declared before `image_`, which is a view into it. The view of a copied encoder would
  // still point at the bytes of the first.
  std::string bytes_ = startingBytes(save_);
  const ImageView image_{bytes_};
  std::vector<std::string> stayedBehind_;
};

}  // namespace

Result<GenSave::Encoded> GenSave::encode(const Save& save, const CrosswalkSet& set) {
  return Encoder(save, set).run();
}

}  // namespace kirvane::battery
