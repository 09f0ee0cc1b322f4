// The guru who measures fish, and his sign.
#include <bit>

#include "base/Tables.h"
#include "base/text/Format.h"
#include "kirvane/gen2/Roles.h"
#include "script/gen2/Specials.h"

namespace kirvane::gen2 {

namespace {

// A divisor says how many steps of the word make one millimetre within that row.
struct LengthStep {
  int threshold, divisor;
};
constexpr LengthStep FENNOCK_LENGTHS[] = {{110, 1},     {310, 2},     {710, 4},     {2710, 20},   {7710, 50},
                                          {17710, 100}, {32710, 150}, {47710, 150}, {57710, 100}, {62710, 50},
                                          {64710, 20},  {65210, 5},   {65410, 2},   {65510, 1}};

// The cartridge compares only high bytes, and lets the difference wrap. That is what makes long fish rare.
int fishMillimetres(const Monster& fish) {
  // The cast keeps the low byte alone, so a whole id can be passed in and the turn stays within
  // eight bits.
  const auto turned = [](int byte, int by) { return std::rotr(static_cast<uint8_t>(byte), by); };
  // Two four-bit values share a byte, the first on top: 10 and 10 make 0xaa.
  const auto pair = [&](Stat high, Stat low) { return (fish.dvs()[high] & 15) << 4 | (fish.dvs()[low] & 15); };
  const int id = fish.otId().value_or(0);
  const int high = turned(id >> 8, 1) ^ turned(pair(Stat::attack, Stat::defense), 2);
  const int word = high << 8 | (turned(id, 1) ^ turned(pair(Stat::speed, Stat::special), 2));
  // The smallest words skip the table and give 190 to 199 mm.
  if (word < 10) return word + 190;
  // Rows count from 2 and supply the hundreds. A word of 100 has high byte 0 and stops at 310,
  // whose high byte is 1: the difference wraps to 65326, and halved it is 32663 before byteOf.
  for (int row = 2; const auto& [threshold, divisor] : FENNOCK_LENGTHS) {
    if (threshold >> 8 > high) return 100 * row + byteOf(((word - threshold) & 0xffff) / divisor);
    row++;
  }
  // Only a high byte of 255 gets here, so the result runs from 1370 mm for 65280 to 1625 mm for
  // 65535.
  return (word - std::rbegin(FENNOCK_LENGTHS)->threshold + 1600) & 0xffff;
}

constexpr Name FISH_RECORD{"fennockRecord"};

// This undoes the split made when a record is stored: 5 feet 3 is 63 inches.
int recordInches(const Save& save) {
  const Table record = save.table(FISH_RECORD);
  return byteOf(record.get("feet"_n).integer()) * 12 + byteOf(record.get("inches"_n).integer());
}

void tellLength(const Special& special, int inches) {
  special.vm.setStringBuffer(formatText("%d'%d\"", inches / 12, inches % 12));
}

void measureFish(const Special& special) {
  constexpr int NO_FISH = 0, CANCELLED = 1, TOO_SHORT = 2, NEW_RECORD = 3;
  const Monster fish = special.selectMon().mon;
  if (fish.absent()) return special.answer(CANCELLED);
  if (fish.species() != roles::MEASURED_FISH) {
    special.nameMon(fish.species());
    return special.answer(NO_FISH);
  }
  // An inch is 25.4 mm and the fraction is dropped, so 1600 mm gives 62.
  const int inches = byteOf(fishMillimetres(fish) * 10 / 254);
  // The length goes into the buffer before the comparison, so the script can quote it whether or
  // not it is a record.
  tellLength(special, inches);
  Save save = special.save();
  // Equalling the record is not enough.
  if (inches <= recordInches(save)) return special.answer(TOO_SHORT);
  // Without a save the answer is still a new record, but nothing is kept.
  if (!save.absent())
    save.set(
        FISH_RECORD,
        Table::make({{"feet"_n, inches / 12}, {"inches"_n, inches % 12}, {"name"_n, orAbsent(save.player().name())}}));
  special.answer(NEW_RECORD);
}

}  // namespace

void addFishSpecials(Specials& list) {
  list.add("CheckFennockLength", measureFish);
  // The sign reads the same record that measureFish writes.
  list.add("FennockHouseSign", [](const Special& special) { tellLength(special, recordInches(special.save())); });
}

}  // namespace kirvane::gen2
