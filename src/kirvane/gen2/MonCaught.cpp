/*
 * Fills in a monster's caught data and converts it to two bytes and back. setCaughtData passes
 * time, landmark and gender through the helpers that turn words or numbers into codes.
 * setGiftCaughtData instead computes the second byte and lets unpackCaughtData split it into the
 * same fields.
 */
#include <algorithm>

#include "base/text/Ascii.h"
#include "core/GameVersion.h"
#include "kirvane/gen2/Mon.h"

namespace kirvane::gen2 {

bool Mon::hasCaughtData(std::string_view edition) {
  const EditionRecord* record = edition.empty() ? &GameVersion::active() : GameVersion::info(edition);
  return record && record->engine == "belmire";
}

int Mon::caughtTimeOf(const Value& timeOfDay) {
  constexpr std::string_view WORDS[] = {"MORN", "DAY", "NITE", "DARK"};
  // Inputs count from 0 but codes from 1, as 0 means no known time. MORN gives 1 and NITE 3; DARK
  // would give 4, too much for two bits, and shares 3.
  for (int number = 0; number < std::ssize(WORDS); number++)
    if (timeOfDay.integer(-1) == number || timeOfDay.text() == WORDS[number]) return std::min(number + 1, 3);
  return 0;
}

std::optional<std::string> Mon::caughtGenderOf(const Value& gender) {
  const std::string word = lowerCase(gender.text());
  if (gender.isTrue() || word == "girl" || word == FEMALE) return "girl";
  if (gender.isFalse() || word == "boy" || word == MALE) return "boy";
  return std::nullopt;
}

int Mon::landmarkByte(const Value& landmark) {
  return landmark.integer() & CAUGHT_LOCATION_MASK;
}

void Mon::setCaughtData(Monster monster, const CatchSite& site) {
  if (monster.absent()) return;
  monster.caught({.time = caughtTimeOf(site.timeOfDay),
                  .level = std::max(site.level.value_or(monster.get("level"_n).integer()), 0),
                  .location = landmarkByte(site.landmark),
                  .byGender = caughtGenderOf(site.playerGender).value_or("boy")});
}

// The cartridge rotates the code into the byte, so a boy's low bit lands on the landmark and makes it the event's.
void Mon::setGiftCaughtData(Monster monster, std::string_view catcher) {
  if (monster.absent()) return;
  const auto found = std::ranges::find(CAUGHT_BY, lowerCase(catcher));
  const int code = found == CAUGHT_BY.end() ? 0 : static_cast<int>(found - CAUGHT_BY.begin());
  // A girl's 1 becomes 0x80 + 0x7E = 0xFE and reads back as a girl at LANDMARK_GIFT. A boy's 2
  // becomes 0x7F. An unknown catcher's 0 leaves 0x7E, which reads back as a boy. The first byte is
  // 0, so time and level are too.
  monster.caught(unpackCaughtData(0, (code >> 1 | (code & 1) << 7) + LANDMARK_GIFT));
}

std::array<int, 2> Mon::packCaughtData(const Monster& monster) {
  const Monster::Caught caught = monster.caught();
  const bool girl = caughtGenderOf(monster.get("caughtByGender"_n)) == "girl";
  // The masks keep each field out of its neighbour's bits: time 2 and level 40 pack into 0xA8.
  return {(caught.time.value_or(0) & 3) << 6 | (caught.level.value_or(0) & CAUGHT_LEVEL_MASK),
          (girl ? CAUGHT_GENDER_MASK : 0) | landmarkByte(caught.location.value_or(0))};
}

Monster::Caught Mon::unpackCaughtData(int first, int second) {
  return {.time = (first & CAUGHT_TIME_MASK) >> 6,
          .level = first & CAUGHT_LEVEL_MASK,
          .location = second & CAUGHT_LOCATION_MASK,
          .byGender = second & CAUGHT_GENDER_MASK ? "girl" : "boy"};
}

}  // namespace kirvane::gen2
