// The trainer classes of data/trainers.txt, with their parties.
#include "Build.h"

namespace kirvane::cartridge {
namespace {

constexpr size_t LONGEST_CLASS_NAME = 12;
constexpr int MONEY_BYTES = 3, STORED_MONEY_FACTOR = 100;
constexpr int LEVELS_DIFFER = 0xFF;

// "9 COBBIN 11 COBBARD". Where all have one level, it is stored only once.
void writeParty(Bank& bank, const Line& party, const Ids& ids) {
  int first = party.number(0, 1, 100);
  bool shared = true;
  // Levels stand at the even places. This pass also checks their range, so the next loop reads
  // them without one.
  for (size_t at = 0; at < party.size(); at += 2) shared = shared && party.number(at, 1, 100) == first;
  // The example above gives 255, 9, COBBIN, 11, COBBARD, 0; with level 9 for both it would be 9,
  // COBBIN, COBBARD, 0.
  bank.byte(shared ? first : LEVELS_DIFFER);
  for (size_t at = 0; at < party.size(); at += 2) {
    if (!shared) bank.byte(party.number(at));
    bank.byte(ids.species.number(party, at + 1));
  }
  bank.byte(0);
}

// The party of a class that has none in the cartridge stands in the manifest.
void writeOverride(Build& build, const Section& trainer) {
  const Line* party = trainer.find("override");
  // Word 0 is the key, so levels stand at the odd places here. A class without an override adds
  // nothing.
  for (size_t at = 1; party && at < party->size(); at += 2) {
    build.ids.species.number(*party, at + 1);
    build.cartridge.section("trainerPartyOverrides.OPP_" + trainer.name())
        .append(Table::make({{"level"_n, party->number(at, 1, 100)}, {"species"_n, party->word(at + 1)}}));
  }
}

// Classes may share a picture. Gives its table.
std::string writePicture(Build& build, const Section& trainer) {
  const Line* other = trainer.find("picture");
  std::string file = other ? other->word(1) : lowerCase(trainer.name());
  // The label comes from the class and not from the file, so classes that share a picture still
  // have a table each.
  std::string table = labelOf(trainer.name()) + "Picture";
  build.putCompressed(table, "battle/trainers/" + file);
  build.cartridge.section("trainerPics")
      .append(Table::make({{"label"_n, table},
                           {"imageBase"_n, file},
                           {"path"_n, "assets/generated/battle/trainers/" + file + ".png"}}));
  return table;
}

}  // namespace

void writeTrainers(Build& build) {
  std::vector<Section> source = build.sources.read("data/trainers.txt");
  for (const Section& trainer : source)
    trainer.allowOnly({"name", "money", "tactics", "picture", "party", "from", "override"});
  // The tables below list the classes in this order and store no class number, so an entry is
  // found by its place alone.
  std::vector<const Section*> classes = build.ids.trainers.match(source);

  Bank& bank = build.cartridge.bank(banks::TRAINERS).table(tables::TRAINER_NAMES);
  for (const Section* trainer : classes) bank.bytes(build.charmap.name(trainer->line("name"), 1, LONGEST_CLASS_NAME));
  bank.table(tables::TRAINER_PICS_AND_MONEY);
  for (const Section* trainer : classes) {
    bank.farPointer(writePicture(build, *trainer));
    // A money of 15 becomes 1500 and is stored as 00 15 00. The highest, 9999, becomes 999900 and
    // just fits the six digits of three bytes.
    bank.packedDecimal(trainer->line("money").number(1, 0, 9999) * STORED_MONEY_FACTOR, MONEY_BYTES);
  }
  bank.table(tables::TRAINER_AI_MODIFIERS);
  for (const Section* trainer : classes) {
    const Line* tactics = trainer->find("tactics");
    // Tactics run from 1 to 3, so the 0 that closes each list cannot be mistaken for one; a class
    // without tactics gets the 0 alone.
    for (size_t at = 1; tactics && at < tactics->size(); at++) bank.byte(tactics->number(at, 1, 3));
    bank.byte(0);
  }
  bank.table(tables::TRAINER_PARTIES);
  // All pointers come first so that they form one table. The parties of a class then follow its
  // label one after another, with no count stored.
  for (const Section* trainer : classes) bank.pointer(trainer->name() + ".parties");
  for (const Section* trainer : classes) {
    bank.label(trainer->name() + ".parties");
    for (const Line& party : build.parties.of(trainer->name())) writeParty(bank, party, build.ids);
  }
  for (const Section* trainer : classes) writeOverride(build, *trainer);
  bank.table(tables::TRAINER_AI);
  build.manifest.set("trainers"_n, listOf(build.ids.trainers.names()));
}

}  // namespace kirvane::cartridge
