/*
 * Numbers the parties of every trainer class. The constructor first takes the parties listed under
 * the classes and then goes through the trainers on the maps, checking the number a trainer names
 * or giving the party written there the first free position. The listed ones must come first, as
 * they decide which positions are free. Afterwards the table is only read: one method lists a
 * class's parties in order, the other finds the number a trainer on a map has got.
 */
#include "Parties.h"

namespace kirvane::cartridge {

Parties::Parties(const std::vector<Section>& classes, const std::map<std::string, MapLayout>& maps) {
  for (const Section& section : classes) {
    OfClass& parties = classes_[section.name()];
    int number = 1;
    for (Line line : section.lines) {
      // With two parties listed, "from 5" lets the next be number 5 and leaves 3 and 4 to the
      // maps. The lower bound stops the count from going back over numbers already given.
      if (line.word(0) == "from") number = parties.skippedTo = line.number(1, number);
      if (line.word(0) != "party") continue;
      // The word "party" is dropped, so the line starts with the levels and species. Its file and
      // place are kept.
      line.words = line.from(1);
      parties.byNumber[number++] = line;
    }
  }
  for (const auto& [id, map] : maps) {
    for (const MapObject& object : map.objects) {
      if (!object.trainerClass.empty()) add(object);
    }
  }
}

// A wrong number would show only when the battle begins.
void Parties::add(const MapObject& trainer) {
  const auto found = classes_.find(trainer.trainerClass);
  if (found == classes_.end()) trainer.party.fail("there is no class " + trainer.trainerClass);
  auto& [byNumber, skippedTo] = found->second;
  if (trainer.trainerParty > 0) {
    const auto named = byNumber.find(trainer.trainerParty);
    // A number may name only a party from the classes' own list. Those placed from maps move when
    // maps change.
    if (named == byNumber.end() || named->second.file.starts_with("maps/"))
      trainer.party.fail("there is no such party");
    return;
  }
  // The first gap is taken, so the numbers depend on the order of the maps' ids and of the objects
  // on each.
  int number = 1;
  while (byNumber.contains(number)) number++;
  if (skippedTo > 0 && number > skippedTo) trainer.party.fail("no position is left for this party");
  byNumber[number] = trainer.party;
}

std::vector<Line> Parties::of(const std::string& trainerClass) const {
  std::vector<Line> listed;
  const std::map<int, Line>& byNumber = classes_.at(trainerClass).byNumber;
  for (const auto& [number, party] : byNumber) {
    // Fills the gap before this party: with numbers 1, 2 and 5 the list has two entries on
    // reaching 5 and is stretched to four. The numbers ascend, so this never cuts anything off.
    listed.resize(number - 1, byNumber.begin()->second);
    listed.push_back(party);
  }
  return listed;
}

int Parties::numberOf(const MapObject& trainer) const {
  for (const auto& [number, party] : classes_.at(trainer.trainerClass).byNumber) {
    // The table holds copies, so a party is recognised by where it was written. Nothing matches
    // for a trainer who names a number, and that number is the answer.
    if (party.file == trainer.party.file && party.place == trainer.party.place) return number;
  }
  return trainer.trainerParty;
}

}  // namespace kirvane::cartridge
