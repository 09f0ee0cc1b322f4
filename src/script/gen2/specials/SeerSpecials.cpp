// The third edition's seer, who reads where and when a monster was met.
#include "core/Strings.h"
#include "kirvane/gen2/Mon.h"
#include "script/gen2/Specials.h"
#include "systems/gen2/wild/Nests.h"

namespace kirvane::gen2 {

namespace {

// Reads a monster's caught data and turns it into a fortune: where it was met, when, at what level
// and how far it has grown since. The reading starts with a choice from the party and leaves early
// for no choice, an egg or a monster without a usable record. An event monster gets a shorter
// reading without place or time. The others are told as either traded or met by the player. Both
// kinds end with the growth advice, which picks the first text whose limit is not below the levels
// gained.
void adviseOnGrowth(const Special& special, const Monster& mon, int metAtLevel) {
  constexpr const char* MORE_CARE = Strings::source("One thing more…\fIt would bloom\nwith more care.");
  constexpr std::pair<int, const char*> ADVICE[] = {
      {9, MORE_CARE},
      {29, Strings::source("One thing more…\fIt's grown a bit.\n%s begins\vto trust itself.")},
      {59, Strings::source("One thing more…\f%s has\ngrown. I feel the\vstrength in it.")},
      {89, Strings::source("One thing more…\fSo many battles!\n%s is\vmighty, and knows\vit well.")},
      {100, Strings::source(
                "One thing more…\fSuch devotion!\n%s humbles\veven me.\fTo see %s\nfight would stir\vany heart.")},
      {255, MORE_CARE}};
  const std::string name = Mon::displayName(mon);
  for (const auto& [most, advice] : ADVICE)
    if (byteOf(int64_t{mon.level()} - metAtLevel) <= most) return special.vm.showRaw(Strings::get(advice, name, name));
}

// As on the cartridge, only the upper half of the id is looked at.
bool seemsTraded(const Save& save, const Monster& mon) {
  // A missing id counts as 0. Ids 0x12A0 and 0x12FF share the upper byte 0x12, so such a monster
  // passes as the player's own.
  return byteOf(mon.otId().value_or(0) >> 8) != byteOf(save.player().id().value_or(0) >> 8);
}

void consultSeer(const Special& special) {
  constexpr int EGG_LEVEL = 5;
  special.say(Strings::source("I see all.\nI know all…\fYes, even of your\nKIRVANE."));
  const Monster mon = special.selectMon().mon;
  if (mon.absent()) return special.say(Strings::source("I foresaw that you\nwould do nothing."));
  if (mon.isEgg()) return special.say(Strings::source("Ahem.\fThat is an EGG.\fYou can hardly say\nthat you've met."));
  // The two bytes are packed: the first holds the time in its top two bits and the level below,
  // the second holds the landmark.
  const auto [when, where] = Mon::packCaughtData(mon);
  const int landmark = where & Mon::CAUGHT_LOCATION_MASK;
  if ((!when && !where) || landmark == Mon::LANDMARK_GIFT)
    return special.say(Strings::source("What? Fog! I can't\ntell a thing!\fNow why should\nthat be?"));

  // An egg's stamp is a marker and not a level, so it is read as 5. A level of 0 means unknown and
  // is shown as question marks.
  const int stamped = when & Mon::CAUGHT_LEVEL_MASK, level = stamped == Mon::CAUGHT_EGG_LEVEL ? EGG_LEVEL : stamped;
  const std::string levelText = level ? std::to_string(level) : Strings::get("???");
  if (landmark == Mon::LANDMARK_EVENT) {
    special.vm.showRaw(Strings::get(
        "Odd… I cannot see\nwhere you met.\fBut it was at\nlevel %s.\fEven half blind,\nI'm quite a seer!", levelText));
    return adviseOnGrowth(special, mon, level);
  }

  constexpr const char* TIMES[] = {Strings::source("Unknown"), Strings::source("Morning"), Strings::source("Day"),
                                   Strings::source("Night")};
  const std::string unknown = Strings::get(TIMES[0]), name = Mon::displayName(mon);
  // Landmark 0 has no entry to look up. The empty table stands in for it, so the place reads as
  // unknown.
  std::string place = (landmark ? Nests::landmark(special.data(), landmark) : Table()).get("name"_n).text(unknown);
  // Landmark names may carry a line break meant for the map, which would upset the line layout of
  // the texts below.
  std::ranges::replace(place, '\n', ' ');
  if (seemsTraded(special.save(), mon)) {
    // The trainer's name is taken from the first of two fields that is filled, and reads as
    // unknown if neither is.
    const std::string trainer = mon.otName().value_or(mon.ot().value_or(unknown));
    special.vm.showRaw(Strings::get("Hm… %s\ncame from %s\vin a trade.\f%s\nis where %s\vmet %s!", name, trainer, place,
                                    trainer, name));
  } else {
    special.vm.showRaw(Strings::get("Hm… You met\n%s here:\v%s!", name, place));
  }
  // The shift and mask leave 0 to 3, which are exactly the indexes of TIMES. A first byte of 0x8C
  // gives index 2, Day.
  special.vm.showRaw(Strings::get("The time was\n%s!\fIts level was %s!\fWell? Am I not a\nwonder?",
                                  Strings::get(TIMES[when >> 6 & 3]), levelText));
  adviseOnGrowth(special, mon, level);
}

}  // namespace

void addSeerSpecials(Specials& list) {
  list.add("VoskSeer", consultSeer);
}

}  // namespace kirvane::gen2
