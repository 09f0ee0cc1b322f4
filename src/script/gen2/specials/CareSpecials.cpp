// Those who look after one of the player's monsters: day care, deleter, name rater, barbers and photographer.
#include "core/Strings.h"
#include "core/gen2/Data.h"
#include "kirvane/gen2/Breeding.h"
#include "kirvane/gen2/Mon.h"
#include "script/gen2/Specials.h"
#include "systems/gen2/CommonText.h"

namespace kirvane::gen2 {

namespace {

void sayDayCareLine(const Special& special, const Monster& about, const char* label, const char* source) {
  // The buffer is filled first because the lines name the monster through {STRBUF}.
  special.vm.setStringBuffer(Mon::displayName(about));
  // A text found under the label is preferred; the source line, looked up through Strings, serves
  // only when there is none.
  special.vm.showRaw(CommonText::get(special.vm.state().texts(), label).value_or(Strings::get(source)));
}

// Any verdict that matches none of the four gets the curious text, so a new verdict needs a case
// of its own here.
const char* labelOfVerdict(std::string_view verdict) {
  return verdict == Breeding::COMPATIBILITY_BRIMMING   ? "_BreedBrimmingText"
         : verdict == Breeding::COMPATIBILITY_NONE     ? "_BreedNoInterestText"
         : verdict == Breeding::COMPATIBILITY_CARES    ? "_BreedDevotedText"
         : verdict == Breeding::COMPATIBILITY_FRIENDLY ? "_BreedFriendlyText"
                                                       : "_BreedCuriousText";
}

// Makes the handler that tells of one boarder and then how it gets on with the other. It captures
// the pointers and not the text behind them, so the arguments must outlive it, as string literals
// do.
Specials::Handler describingBoarder(const char* side, const char* otherSide, const char* label, const char* line) {
  return [=](const Special& special) {
    const Monster mon = Breeding::side(special.save(), side).mon(),
                  other = Breeding::side(special.save(), otherSide).mon();
    // An empty side says nothing at all, even if the other side is taken. The liking is reckoned
    // only when both are there.
    if (mon.absent()) return;
    sayDayCareLine(special, mon, label, line);
    if (const auto species = special.numberOf(mon)) special.vm.hook(VmHooks::cry)(*species);
    if (other.absent()) return;
    const int liking = Breeding::compatibility(special.data(), mon, other);
    sayDayCareLine(special, other, labelOfVerdict(Breeding::compatibilityText(liking)),
                   Breeding::compatibilityLine(liking));
  };
}

// Asks, picks a monster, picks a move and asks again. Nothing is changed until the last yes, so
// each way out before that leaves the moves as they were.
void deleteMove(const Special& special) {
  constexpr const char* DECLINED = Strings::source("Then forget it.\nDo come back.");
  if (!special.agrees(Strings::source("I am the MOVE\nDELETER. I think.\fI can make KIRVANE\nforget a move.\f"
                                      "Shall I help one\nof yours forget?")))
    return special.say(DECLINED);
  special.say(Strings::source("Which KIRVANE?"));
  const Monster mon = special.selectMon().mon;
  if (mon.absent()) return special.say(DECLINED);
  if (mon.isEgg()) return special.say(Strings::source("An EGG has nothing\nto forget. Lucky."));
  // The last move cannot be given up, so a monster is not left with none.
  if (mon.moves().length() <= 1) return special.say(Strings::source("It knows just one\nmove. That stays."));
  special.say(Strings::source("And which move is\nit to forget?"));
  const int slot = special.await(SpecialHooks::chooseMoveToDelete, {mon})[0].integer();
  // Slots count from 1. With four moves, 1 to 4 go on, while 0 and 5 are treated as a change of
  // mind.
  if (slot < 1 || slot > mon.moves().length()) return special.say(DECLINED);
  // The name is read before the move is removed; afterwards this slot no longer holds it.
  special.vm.setStringBuffer(Data(special.data()).moveName(mon.moves().idAt(slot)));
  if (!special.agrees(Strings::source("So it may forget\n{STRBUF}?"))) return special.say(DECLINED);
  mon.moves().remove(slot);
  special.soundAlone("Sfx_MoveDeleted", 97);
  special.say(Strings::source("There. Gone. What\nwas it again?"));
}

bool isAnothersMonster(const Save::Player& player, const Monster& mon) {
  // Either a different trainer name or a different id is enough. A name or id that the monster
  // lacks is not held against it, and without a player the answer is false.
  return !player.absent() && ((mon.ot() && mon.ot() != player.name()) || (mon.otId() && mon.otId() != player.id()));
}

void rateName(const Special& special) {
  constexpr const char* COME_AGAIN = Strings::source("As you like. Names\nkeep. Come again.");
  if (!special.agrees(Strings::source("Good day! I am the\nNAME RATER.\fI weigh names on\nmy tongue.\f"
                                      "May I try one of\nyour KIRVANE's?")))
    return special.say(COME_AGAIN);
  special.say(Strings::source("Whose name shall\nit be?"));
  Monster mon = special.selectMon().mon;
  if (mon.absent()) return special.say(COME_AGAIN);
  if (mon.isEgg()) return special.say(Strings::source("That is an EGG.\nHatch it first."));
  const std::string current = Mon::displayName(mon);
  special.vm.setStringBuffer(current);
  if (isAnothersMonster(special.save().player(), mon))
    return special.say(Strings::source("{STRBUF}! That\nwas well chosen.\f{STRBUF} it was,\nand so it stays."));
  if (!special.agrees(Strings::source(
          "{STRBUF}… Hm. It\nhas a fair ring.\fBut we might do\nbetter still.\fShall we find it\na new name?")))
    return special.say(COME_AGAIN);
  special.say(Strings::source("Splendid! What is\nit to be called?"));
  // When no name comes back, the current one stands in for it and the visit ends with the line for
  // an unchanged name.
  const std::string name = special.typedName(mon).value_or(current);
  // The current name may be just what is displayed for a monster without a nickname, so an
  // unchanged name is not written as one.
  if (name != current) mon.nickname(name);
  // The buffer still holds the old name, and the next line is to show the new one.
  special.vm.setStringBuffer(name);
  special.say(Strings::source("From this day it\nis {STRBUF}."));
  special.say(name != current ? Strings::source("Oh, that is much\nrounder. Bravo!")
                              : Strings::source("The very same, yet\nit sounds fresh!"));
}

struct Haircut {
  int weight;  // of 256; the last takes what is left
  const char* event;
};

// The script hears which it was, counted from 2.
Specials::Handler grooming(std::vector<Haircut> cuts) {
  return [cuts](const Special& special) {
    const Monster mon = special.selectMon().mon;
    // No choice and an EGG both answer 0, which cannot be mistaken for a haircut, and no happiness
    // is changed.
    if (mon.absent() || mon.isEgg()) return special.answer(0);
    mon.nickname() ? special.vm.setStringBuffer(*mon.nickname()) : special.nameMon(mon.species());
    size_t cut = 0;
    // Each weight that the roll reaches is taken off it and the next cut is tried. With weights
    // 76, 128 and 255, a roll of 210 leaves 134, then 6, and stops at the third cut, which answers
    // 4; rolls of 0 to 75 answer 2, and 76 to 203 answer 3. The last weight is not compared, so a
    // list with a single cut always gives that one.
    for (int roll = special.vm.dice.byte(); cut + 1 < cuts.size() && roll >= cuts[cut].weight;)
      roll -= cuts[cut++].weight;
    special.answer(2 + static_cast<int>(cut));
    Happiness::change(mon, cuts[cut].event);
  };
}

// No printer is ever attached.
void takePhoto(const Special& special) {
  special.say(Strings::source("Which of your\nKIRVANE will sit\vfor a portrait?"));
  const Monster mon = special.selectMon().mon;
  if (mon.isEgg()) return special.say(Strings::source("An EGG? It has no\ngood side yet."));
  // With no monster chosen the studio is skipped, and the visit ends with the same line as after a
  // portrait.
  if (!mon.absent()) {
    special.say(Strings::source("Chin up, and hold\nquite still…"));
    special.await(SpecialHooks::showPhotoStudio, {mon});
  }
  special.say(Strings::source("No print today,\nthen. Come again!"));
}

}  // namespace

void addCareSpecials(Specials& list) {
  for (const auto& [name, door] :
       {std::pair{"DayCareMan", "man"}, {"DayCareLady", "lady"}, {"DayCareManOutside", "outside"}})
    list.add(name, [side = Value(door)](const Special& special) {
      const Value answer = special.await(SpecialHooks::dayCare, {side})[0];
      // An integer from the hook is passed on as it is. Any other answer becomes 1 if it is true
      // and 0 if not.
      special.answer(answer.integer(answer.isTrue()));
    });
  // The two entries mirror each other: each names its own side first and the other's second, so
  // swapping them would describe the wrong boarder.
  list.add("DayCareMon1", describingBoarder("man", "lady", "_LeftWithManText",
                                            Strings::source("It's {STRBUF},\nleft with the\vDAY-CARE MAN.")));
  list.add("DayCareMon2", describingBoarder("lady", "man", "_LeftWithLadyText",
                                            Strings::source("It's {STRBUF},\nleft with the\vDAY-CARE LADY.")));
  list.add("MoveDeletion", deleteMove);
  list.add("NameRater", rateName);
  list.add("OlderHaircutBrother", grooming({{76, "OLDERCUT1"}, {128, "OLDERCUT2"}, {255, "OLDERCUT3"}}));
  // The first two weights take 230 of the 256 rolls, 0 to 153 and 154 to 229, which leaves 230 to
  // 255 for the third cut.
  list.add("YoungerHaircutBrother", grooming({{154, "YOUNGCUT1"}, {76, "YOUNGCUT2"}, {255, "YOUNGCUT3"}}));
  list.add("LorrelsGrooming", grooming({{255, Happiness::GROOMING}}));
  list.add("PhotoStudio", takePhoto);
}

}  // namespace kirvane::gen2
